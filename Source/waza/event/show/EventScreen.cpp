/*
 * Lists the fields and builds the summary texts of the events that shake, tint and blur the
 * screen. Each holds a start and an end value, and the texts depend on the frame length of the
 * window as well.
 */
#include "waza/event/show/EventScreen.h"

#include "base/Format.h"
#include "waza/file/ToolFields.h"

namespace
{

// Indexed by CEventScreenAttr::Row, so the order must follow its values 0 to 7.
constexpr AttrTypeInfo ScreenAttrTypeTable[] = {
    {"フェード描画", true, false},         {"フラッシュ描画", true, false},    {"フェード色指定描画", false, true},
    {"フラッシュ色指定描画", false, true}, {"ネガティブ描画", false, false},   {"アルファ塗りつぶし描画", true, true},
    {"加算塗りつぶし描画", true, true},    {"減算塗りつぶし描画", true, true},
};

} // namespace

void CEventScreenYure::Fields(ToolFields& f)
{
    f.Term("direction", direction);
    f("ゆれタイプ", type);
    f("開始ゆれタイプ", startLevel);
    f("開始ゆれタイプ", endLevel); // the files repeat the label
    f("速度", period);
}

std::string CEventScreenYure::GetDescription() const
{
    return DescribeYure(type, startLevel, endLevel, period, GetFrameLength());
}

void CEventScreenAttr::Fields(ToolFields& f)
{
    f("属性タイプ", type);
    f("開始属性値", start.strength);
    f("開始属性R", start.red);
    f("開始属性G", start.green);
    f("開始属性G", start.blue); // the files repeat the label
    f("終了属性", end.strength);
    f("終了属性R", end.red);
    f("終了属性G", end.green);
    f("終了属性B", end.blue);
}

std::string CEventScreenAttr::GetDescription() const
{
    // GetRow has already removed kOnMap. A negative row turns into a huge unsigned number, so the
    // one comparison below catches both ends: 0x10000005 gives row 5 and the suffix "(MAP)", while
    // 9 gives no row text.
    const auto row = static_cast<std::size_t>(GetRow());
    const bool isKnown = row < std::size(ScreenAttrTypeTable);
    return (isKnown ? DescribeAttr(ScreenAttrTypeTable[row], start, end, GetFrameLength()) : "") +
           (IsOnMap() ? "(MAP)" : "");
}

void CEventBlur::Fields(ToolFields& f)
{
    f.Term("direction", direction);
    f("開始ブラー", start.blur);
    f("開始ズーム", start.zoom);
    f("開始速度", start.speed);
    f("終了ブラー", end.blur);
    f("終了ズーム", end.zoom);
    f("終了速度", end.speed);
}

std::string CEventBlur::GetDescription() const
{
    const auto describe = [](const Values& at) { return Format("%3d(%3d,%3d)", at.blur, at.zoom, at.speed); };
    // A window of one frame shows the end values alone, for example " 10(  5,  0)" for blur 10,
    // zoom 5 and speed 0.
    return GetFrameLength() == 1 ? describe(end) : describe(start) + " ⇒ " + describe(end);
}
