/*
 * Sets up the recoil that a hit gives to a unit: timing, speed, gravity, bounces and the rebound
 * from walls. Plain values go to the tool's fields first, then the sub-events for direction, speed
 * type and knock angle. A recoil may also just refer to another slot of the hit; this code stores
 * and names that reference but does not follow it.
 */
#include "waza/event/fight/EventNokezori.h"

#include "waza/event/EventVal.h"
#include "waza/event/NameOf.h"
#include "waza/file/ToolFields.h"
#include "waza/term/TermObjects.h"

namespace
{

constexpr SlotRow kRows[] = {
    {CEventNokezori::kDirection, EventType::Angle, "のけぞり方向", SlotRow::kDefault | SlotRow::kKeeps},
    {CEventNokezori::kSpeedType, EventType::Param, "のけぞり速度タイプ", SlotRow::kKeeps},
    {CEventNokezori::kKnockAngle, EventType::Angle, "吹き飛び角度(上吹き飛び時無効)", SlotRow::kKeeps},
};
constexpr SlotTable kSlots{28, kRows};

// Indexed by Type, from Own (0) to None (5), so a new type needs its name at the same place.
constexpr const char* kTypeNames[] = {"指定：", "同じ：地上", "同じ：空中", "同じ：ガード", "同じ：ダウン", "なし"};

} // namespace

CEventNokezori::CEventNokezori() : sub(kSlots)
{
    // Unless changed, the unit reels along the movement angle of an object.
    sub.Open<CEventTerm>(kDirection).term.path = {kDirectionOfObject, kAngleMovement};
}

void CEventNokezori::Fields(ToolFields& f)
{
    f("タイプ", type);
    f("フラグ", flags);
    f("ストップ時間", stopFrames);
    f("ヒットバック時間", stunFrames);
    f("ヒットバック時間(のけぞり)", stunFramesWhileReeling);
    f("角度補正値", elevation);
    f("速度", speed);
    f("速度最小", minSpeed);
    f("減速率", deceleration);
    f("速度減衰開始フレーム", slowDownFrame);
    f("重力", gravity);
    f("重力開始時間", gravityFrame);
    f("バウンドLV", bounceCount);
    f("バウンド速度", bounceSpeed);
    f("吹き飛びタイプ", knockAwayType);
    f.Lenient("反射タイプ", rebound.type);
    f.Lenient("反射フラグ", rebound.flags);
    f("反射係数", rebound.rate);
    f("反射時速度開始フレーム", rebound.slowDownFrame);
    f("反射時最高速度", rebound.maxSpeed);
    f("反射時最低速度", rebound.minSpeed);
    f("反射時減速速度", rebound.deceleration);
    f("反射時重力開始フレーム", rebound.gravityFrame);
    f("反射時停止時間", rebound.stopFrames);
    f("反射可能回数", rebound.limit);
    f.Slots(sub);
}

std::string CEventNokezori::GetDescription() const
{
    // The direction is added for Own alone, since the other types name another recoil or none and
    // their own direction would mislead.
    return NameOf(kTypeNames, type) + (type == Type::Own ? sub.GetDescription(kDirection) : "");
}
