/*
 * Passes the values of the events that move or place an object to the tool's fields, and builds
 * the descriptions of the height and position events. Those two keep further values as sub-events:
 * the constructor ties sub to a slot table, Fields hands over the plain values and then the slots,
 * and GetDescription takes its text from them.
 */
#include "waza/event/body/EventMovement.h"

#include "base/Format.h"
#include "waza/file/ToolFields.h"

namespace
{

constexpr SlotRow kHeightRows[] = {
    {CEventHeight::kMaxIncrement, EventType::ValNoSlowDouble, "最大増分(1=0.01)", SlotRow::kDefault},
    {CEventHeight::kHeightCorrection, EventType::ValNoSlow, "標的高度補正"},
};
constexpr SlotTable kHeightSlots{3, kHeightRows};

constexpr SlotRow kPosSpecialRows[] = {
    {CEventPosSpecial::kPosition, EventType::Pos, "位置", SlotRow::kDefault},
    {CEventPosSpecial::kDirection, EventType::Angle, "方向(XZ)", SlotRow::kDefault},
};
constexpr SlotTable kPosSpecialSlots{5, kPosSpecialRows};

} // namespace

void CEventMove::Fields(ToolFields& f)
{
    f.Term("from", from);
    f.Term("to", to);
    f("移動タイプ", jumpsAtEnd);
}

CEventHeight::CEventHeight() : sub(kHeightSlots) {}

void CEventHeight::Fields(ToolFields& f)
{
    f("実行タイプ", aim);
    f.Slots(sub);
}

std::string CEventHeight::GetDescription() const
{
    const std::string text = "増分:" + sub.GetDescription(kMaxIncrement);
    // The correction's row lacks kDefault, so an empty slot is expected here and adds no text.
    return sub.Get(kHeightCorrection) ? text + " 補正:" + sub.GetDescription(kHeightCorrection) : text;
}

CEventPosSpecial::CEventPosSpecial() : sub(kPosSpecialSlots) {}

void CEventPosSpecial::Fields(ToolFields& f)
{
    f("フラグ", flags);
    f("高さ", height);
    f("幅", distance);
    f.Slots(sub);
}

std::string CEventPosSpecial::GetDescription() const
{
    const std::string position = sub.Get(kPosition) ? sub.GetDescription(kPosition) + " " : "";
    // kOnGround is a marker, not a distance: -9998 shows as 地面, while 0 shows as the number 0.
    return position + "高さ:" + (height == kOnGround ? "地面 " : Format("%d ", height));
}

void CEventSlipHosei::Fields(ToolFields& f)
{
    f("最低速度(WazaVec)", minSpeed);
    f("最高速度(WazaVec)", maxSpeed);
    f("最低重力増分", minGravity);
    f("最高重力増分", maxGravity);
    f("攻撃終了時のフラグ", endFlags);
}
