/*
 * Keeps, for each team slot, the objects that its members may lock on to, with a value for each,
 * and picks targets among them. AddSlot comes first, then AddTarget or SetTarget; the m_nTeamSlot
 * of an object says which list FindNearest and ChooseTarget search for it. The entries hold
 * pointers that can become empty, so the searches allow for that until PurgeDead takes them out.
 * Load rebuilds what Save wrote by looking the objects up by type and number.
 */
#include "battle/stage/Team.h"

#include "base/Random.h"
#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "battle/stage/BattleCommon.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"
#include "game/party/BattleStatus.h"
#include "state/GlobalState.h"

#include <algorithm>

namespace
{

const GlobalState kState([] { m_lpTeam.reset(); });

constexpr int kAlliesSpreadOut = 0x4; // bit of the party's options
constexpr int kWorstScore = -9999;

CBattleObject* AsBattleObject(const CObjectPointer& pointer)
{
    return static_cast<CBattleObject*>(pointer.Get());
}

bool CanBeSaved(ObjectType type)
{
    return type == ObjectType::Unit || type == ObjectType::MapObject;
}

// The lower the value, the nearer a target must be.
bool IsInReach(int value, int distance)
{
    // A value above 0 reaches any distance, 0 reaches 1000 pixels, and each point below takes off
    // 10, so -50 reaches 500. The clamp at -100 keeps the radius from falling below 0.
    return value > 0 || distance <= 1000 + 10 * std::max(value, -100);
}

bool IsBehind(const CBattleObject& object, const CBattleObject& target)
{
    const int degrees = ToWhole(object.GetDirection());
    return degrees >= 180 || degrees < 0 ? target.m_nX < object.m_nX : target.m_nX > object.m_nX;
}

// What the player has locked on to, when this unit should leave it to her.
const CBattleObject* GetTargetToAvoid(const CBattleObject& unit)
{
    const bool isAlly = unit.IsUnit() && unit.GetSide() == Side::Player && !unit.IsHeroine();
    if (!isAlly || !(CBattleCommon::g_battleStatus.options & kAlliesSpreadOut))
        return nullptr;
    for (const CBattleObject& player : GetObjectsOfType(ObjectType::Unit))
        if (player.IsHeroine())
            return player.GetTarget();
    return nullptr;
}

} // namespace

void CTeam::AddSlot(int side)
{
    m_slots.push_back({side, {}});
}

int CTeam::GetSide(int slot) const
{
    return HasSlot(slot) ? m_slots[slot].side : Side::None;
}

// Appends without a search, so an object can stand twice in a slot; SetTarget keeps it single.
void CTeam::AddTarget(int slot, CBattleObject* object, int value)
{
    if (HasSlot(slot) && object)
        m_slots[slot].targets.push_back({object, value});
}

void CTeam::SetTarget(int slot, CBattleObject* object, int value)
{
    if (!HasSlot(slot) || !object)
        return;
    for (Target& target : m_slots[slot].targets)
    {
        if (target.object.Get() == object)
        {
            target.value = value;
            return;
        }
    }
    AddTarget(slot, object, value);
}

bool CTeam::HasTarget(int slot, const CBattleObject* object) const
{
    return HasSlot(slot) && object && std::ranges::any_of(m_slots[slot].targets, [&](const Target& target) {
               return target.object.Get() == object;
           });
}

void CTeam::RemoveTarget(int slot, const CBattleObject* object)
{
    for (int i = 0; i < GetSlotCount(); ++i)
    {
        std::vector<Target>& targets = m_slots[i].targets;
        const auto found = std::ranges::find(targets, object, [](const Target& target) { return target.object.Get(); });
        if ((slot == i || slot == AllSlots) && found != targets.end())
            targets.erase(found);
    }
}

void CTeam::ClearSlot(int slot)
{
    for (int i = 0; i < GetSlotCount(); ++i)
        if (slot == i || slot == AllSlots)
            m_slots[i].targets.clear();
}

void CTeam::RemoveObject(const CBattleObject* object)
{
    for (Slot& slot : m_slots)
    {
        const auto found = std::ranges::find_if(
            slot.targets, [&](const Target& target) { return !target.object || target.object.Get() == object; });
        if (found != slot.targets.end())
            slot.targets.erase(found);
    }
}

// Dead means here that the pointer has become empty. An object that still exists stays, even when
// its IsDead() is true.
void CTeam::PurgeDead()
{
    for (Slot& slot : m_slots)
        std::erase_if(slot.targets, [](const Target& target) { return !target.object; });
}

CBattleObject* CTeam::FindNearest(const CBattleObject& object, int& distance, int limit) const
{
    return FindNearestWeighted(object, distance, limit, 0, true);
}

CBattleObject* CTeam::FindNearestWeighted(const CBattleObject& object, int& distance, int limit, int penalty,
                                          bool usesBothAxes) const
{
    distance = -1;
    if (!HasSlot(object.m_nTeamSlot))
        return nullptr;
    CBattleObject* nearest = nullptr;
    for (const auto& [pointer, value] : m_slots[object.m_nTeamSlot].targets)
    {
        CBattleObject* target = AsBattleObject(pointer);
        if (!target || (target->IsDead() && target->IsDown() && target->IsTransient()))
            continue;
        int away = GetDistance(target->m_nX - object.m_nX, usesBothAxes ? target->m_nY - object.m_nY : 0);
        if (!IsInReach(value - target->GetLockOnPenalty(), away))
            continue;
        // The penalty comes after the reach test, so it does not put a target out of reach. It
        // does count in the order, the limit and the reported distance.
        if (IsBehind(object, *target))
            away += penalty;
        if (distance != -1 && away >= distance)
            continue;
        // The distance is noted before the limit is tested. With limit 500 and targets at 800 and
        // then 300, the first sets only the distance, and the second also becomes the result.
        distance = away;
        if (limit < 0 || away < limit)
            nearest = target;
    }
    return nearest;
}

CBattleObject* CTeam::ChooseTarget(CBattleObject& unit) const
{
    CBattleObject* target = PickTarget(unit);
    unit.SetLink(Link::Target, target);
    return target;
}

CBattleObject* CTeam::PickTarget(const CBattleObject& unit) const
{
    if (!HasSlot(unit.m_nTeamSlot) || m_slots[unit.m_nTeamSlot].targets.empty())
        return nullptr;
    const std::vector<Target>& targets = m_slots[unit.m_nTeamSlot].targets;
    // A lone target is judged by its value alone: distance, lock-on penalty and the player's
    // target play no part.
    if (targets.size() == 1)
        return targets[0].value > 0 ? AsBattleObject(targets[0].object) : nullptr;

    const CBattleObject* avoided = GetTargetToAvoid(unit);
    const Target* chosen = nullptr;
    int bestScore = kWorstScore;
    for (const Target& entry : targets)
    {
        const CBattleObject* target = AsBattleObject(entry.object);
        if (target && target == avoided)
        {
            // Only one entry may be left out. With two or more in the list, `chosen` is therefore
            // set by the end of the loop and can be dereferenced.
            avoided = nullptr;
            continue;
        }
        // The first entry that is not left out is the fallback, whatever its value. If its pointer
        // is empty and nothing better follows, the result is null.
        chosen = chosen ? chosen : &entry;
        if (!target || (target->IsPartner() && !target->IsPartnerAttacking()))
            continue;
        const int value = entry.value - target->GetLockOnPenalty();
        // Every 100 pixels cost one point: value 50 at 2000 pixels scores 30 and loses to value 40
        // at 500 pixels, which scores 35.
        const int score = value - GetDistance(target->m_nX - unit.m_nX, target->m_nY - unit.m_nY) / 100;
        if (value <= 0 || score <= bestScore)
            continue;
        // The best score rises even if the draw below refuses the entry, so a weaker one later in
        // the list cannot replace it. The draw refuses about one time in value + 1: half the time
        // at 1, once in 100 at 99. The 64-bit sum keeps the largest int from overflowing.
        bestScore = score;
        if (Rand() % (std::int64_t{value} + 1) != 0)
            chosen = &entry;
    }
    return AsBattleObject(chosen->object);
}

void CTeam::Save(CFile& file)
{
    // Has to come first, because the predicate and the loop below dereference each pointer.
    PurgeDead();
    const auto canBeSaved = [](const Target& target) { return CanBeSaved(AsBattleObject(target.object)->GetType()); };
    file.WriteInt(GetSlotCount());
    for (const Slot& slot : m_slots)
    {
        file.WriteInt(slot.side);
        // The count precedes the entries, so it must leave out the same ones as the loop, or Load
        // would read out of step.
        file.WriteInt(static_cast<int>(std::ranges::count_if(slot.targets, canBeSaved)));
        for (const Target& target : slot.targets)
        {
            const CBattleObject& object = *AsBattleObject(target.object);
            const int type = static_cast<int>(object.GetType());
            if (!canBeSaved(target))
            {
                TraceDetail("メカやマップＯＢＪ以外のＯＢＪ(%s  ObjType %d)をロックしようとした！",
                            object.GetWazaName().c_str(), type);
                continue;
            }
            file.WriteInt(type);
            file.WriteInt(object.m_nId);
            file.WriteInt(target.value);
        }
    }
}

void CTeam::Load(CFile& file)
{
    m_slots.assign(file.ReadCount(8), {});
    for (Slot& slot : m_slots)
    {
        slot.side = file.ReadInt();
        for (std::uint32_t count = file.ReadCount(12); count > 0; --count)
        {
            // All three numbers are read before the entry is judged, so a dropped one leaves the
            // file at the start of the next.
            const int type = file.ReadInt();
            const int id = file.ReadInt();
            const int value = file.ReadInt();
            if (!CanBeSaved(ObjectType{type}))
                TraceDetail("メカやマップＯＢＪ以外のＯＢＪ(ObjID %d  ObjType %d)をロックしようとした！", id, type);
            else if (CBattleObject* object = CBattleCommon::FindBattleObjectById(type, id))
                slot.targets.push_back({object, value});
        }
    }
}
