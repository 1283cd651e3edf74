#pragma once

#include <cstdint>

class CBattleObject;
class CMeka;
struct CCpuEvent;

// When a task of the computer may begin, and when it is over. Main thread.

// The event's chance of this frame, then CheckStart.
bool RollAndCheck(const CCpuEvent& event, CMeka& unit);
// The unit is in a state for it, and its level, hit points, target, range, angle and conditions fit.
bool CheckStart(const CCpuEvent& event, CMeka& unit);
// For the picks of reactions and defences.
int GetAttackWeight(const CCpuEvent& event, const CMeka& unit);

// One of the end conditions holds, of the unit or of its target.
bool IsEndConditionMet(const CCpuEvent& event, CMeka& unit);
// That, or the target is in the end range or beyond an end angle.
bool IsEnded(const CCpuEvent& event, CMeka& unit);

// Bits of CCpuEvent::Condition, asked of the unit that the object is or acts for. Without one all hold, and none does.
bool CheckConditionAll(std::uint32_t bits, const CBattleObject& object);
bool CheckConditionAny(std::uint32_t bits, const CBattleObject& object);

// Degrees between where the unit looks and the target, 0 to 180.
int GetRelativeAngle(const CMeka& unit, const CBattleObject& target);

// What the event is about; null without one.
CBattleObject* FindEventTarget(const CCpuEvent& event, CMeka& unit);
bool IsTargetedByPlayer(const CMeka& unit);
