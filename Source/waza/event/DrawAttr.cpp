/*
 * Turns blending and shake types into renderer bits and into one-line descriptions. Types are
 * plain numbers underneath, so the lookups accept values outside the enums and answer with an
 * empty name or a zero bit. The descriptions show start and end values, or the end alone for a run
 * of one frame.
 */
#include "waza/event/DrawAttr.h"

#include "base/Format.h"
#include "waza/event/NameOf.h"

namespace
{

// Indexed by SpriteAttrType, 0 to 18, so the order must match the enum. The empty last row is the
// fallback and has to stay last.
constexpr AttrTypeInfo SpriteAttrTypeTable[] = {
    {"通常描画", true, false},
    {"塗りつぶし描画", false, true},
    {"モノトーン描画（未実装）", true, false},
    {"フィルム描画", false, true},
    {"メッシュ描画（未実装）", true, false},
    {"フェード描画", true, false},
    {"フラッシュ描画", true, false},
    {"半透明描画", false, false},
    {"アルファブレンド描画", true, false},
    {"加算描画", true, false},
    {"減算描画", true, false},
    {"フェード色指定描画", false, true},
    {"フラッシュ色指定描画", false, true},
    {"モノトーン色指定描画（未実装）", false, true},
    {"加算色指定描画", false, true},
    {"減算色指定描画（未実装）", false, true},
    {"ネガティブ描画（未実装）", false, false},
    {"ぼかし描画（未実装）", true, false},
    {"マスク描画", true, false},
    {"", false, false},
};

constexpr const char* kYureTypeNames[] = {"ランダム", "右", "左", "上", "下", "右回転", "左回転", "角度指定"};

int GetBit(int index)
{
    // The range test avoids an undefined shift, and the unsigned 1 lets index 31 be shifted as
    // well.
    return index >= 0 && index < 32 ? static_cast<int>(1u << index) : 0;
}

std::string DescribeValues(const AttrTypeInfo& type, const AttrValues& values)
{
    return type.isColor ? Format("(%3d:%3d:%3d)", values.red, values.green, values.blue)
                        : Format("%4d", values.strength);
}

} // namespace

const AttrTypeInfo& GetSpriteAttrInfo(SpriteAttrType type)
{
    constexpr std::size_t kLast = std::size(SpriteAttrTypeTable) - 1;
    // A negative type becomes a huge unsigned number here, so one comparison sends both kinds of
    // bad value to the fallback row.
    const auto row = static_cast<std::size_t>(type);
    return SpriteAttrTypeTable[row < kLast ? row : kLast];
}

int GetAttrFlags(SpriteAttrType type)
{
    // Normal gives index -1 and so 0, Fill gives 1, and Mask (18) gives bit 17, 0x20000.
    return GetBit(static_cast<int>(type) - 1);
}

std::string DescribeAttr(const AttrTypeInfo& type, const AttrValues& start, const AttrValues& end, int frameLength)
{
    if (!type.isColor && !type.hasStrength)
        return type.name;
    const std::string from = frameLength == 1 ? "" : DescribeValues(type, start) + " ⇒ ";
    // The parentheses make a std::string first; without them two character pointers would be
    // added, which does not compile.
    return type.name + (" : " + from) + DescribeValues(type, end);
}

int GetYureBit(YureType type)
{
    // No offset here, unlike GetAttrFlags: Random is 1 and Angle is 0x80.
    return GetBit(static_cast<int>(type));
}

std::string DescribeYure(YureType type, int startLevel, int endLevel, int period, int frameLength)
{
    const char* name = NameOf(kYureTypeNames, type);
    return frameLength == 1 ? Format("%s : %4d (周期 : %4d)", name, endLevel, period)
                            : Format("%s : %4d ⇒ %4d (周期 : %4d)", name, startLevel, endLevel, period);
}
