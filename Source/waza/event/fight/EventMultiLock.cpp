/*
 * Sets up the three multi-lock events: one starts the lock area, one adds locks and one draws.
 * Their constructors tie sub to a slot table, and Fields hands over the plain values before the
 * slots. The descriptions show which object, direction or position is used, with a fixed text
 * where an optional slot is empty.
 */
#include "waza/event/fight/EventMultiLock.h"

#include "base/Format.h"
#include "waza/event/EventVal.h"
#include "waza/file/ToolFields.h"
#include "waza/term/TermObjects.h"

namespace
{

constexpr SlotRow kStartRows[] = {{CEventMultiLockStart::kStartObject, EventType::Pos, "開始OBJ", SlotRow::kDefault}};
constexpr SlotTable kStartSlots{3, kStartRows};

constexpr SlotRow kLockRows[] = {
    {CEventMultiLock::kObject, EventType::Pos, "OBJ", SlotRow::kDefault},
    {CEventMultiLock::kDirection, EventType::Angle, "方向", SlotRow::kDefault},
    {CEventMultiLock::kPosition, EventType::Pos, "位置", SlotRow::kDefault},
};
constexpr SlotTable kLockSlots{6, kLockRows};

constexpr SlotTable kDrawSlots{2, {}};

} // namespace

CEventMultiLockStart::CEventMultiLockStart() : sub(kStartSlots) {}

void CEventMultiLockStart::Fields(ToolFields& f)
{
    f("速度", speed);
    f("最大値", maxRange);
    f.Slots(sub);
}

std::string CEventMultiLockStart::GetDescription() const
{
    // An empty slot is described as the unit itself. With the default values the text goes on with
    // 速度 : 100% 最大値 : 200.
    const std::string middle = sub.Get(kStartObject) ? '(' + sub.GetDescription(kStartObject) + ')' : "設定なし(自分)";
    return middle + Format("速度 : %d%% 最大値 : %d", speed, maxRange);
}

CEventMultiLock::CEventMultiLock() : sub(kLockSlots)
{
    // A new lock event starts with its object term set to the target, although its type is still
    // None.
    sub.Open<CEventTerm>(kObject).term.object1Selection = {kPlaceTarget};
}

void CEventMultiLock::Fields(ToolFields& f)
{
    f.Lenient("ロックタイプ", type);
    f("フラグ", flags);
    f("ロック時減少量", exciteCost);
    f.Slots(sub);
}

std::string CEventMultiLock::GetDescription() const
{
    // Gives 未設定 for an empty slot, so the direction and position texts stay readable.
    const auto describe = [this](Slot slot) { return sub.Get(slot) ? sub.GetDescription(slot) : "未設定"; };
    // The type picks the one slot that is described; the other slots may be filled but do not
    // show.
    switch (type)
    {
    case Type::None:
        return "ロック無し";
    case Type::Object:
        return "OBJ：" + sub.GetDescription(kObject);
    case Type::Direction:
        return "角度：" + describe(kDirection);
    case Type::Position:
        return "位置：" + describe(kPosition);
    }
    // Reached for a number outside the four named types, which the enum can hold; the description
    // is then empty.
    return {};
}

CEventMultiLockDraw::CEventMultiLockDraw() : sub(kDrawSlots) {}

void CEventMultiLockDraw::Fields(ToolFields& f)
{
    f("エリア描画", drawsArea);
    f("カーソル描画", drawsCursors);
    f.Slots(sub);
}

std::string CEventMultiLockDraw::GetDescription() const
{
    // The first part is made a std::string because two plain literals cannot be joined with +.
    // With both switches off the text is empty.
    return std::string(drawsArea ? "エリア描画 " : "") + (drawsCursors ? "カーソル描画 " : "");
}
