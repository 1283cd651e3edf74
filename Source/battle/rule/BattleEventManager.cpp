/*
 * Decides a battle from conditions that are registered first and then tested against reports. A
 * report reaches CheckCondition, which runs the test for its type on each unmet condition and
 * hands those that pass to Meet. Meet records the deciding condition and looks for an event whose
 * conditions are all met, then settles which of the two counts. Both are remembered as indexes
 * into the vectors, so removing, resetting and loading have to keep these in step. GetResult and
 * GetDecidingId read that decision without testing anything again.
 */
#include "battle/rule/BattleEventManager.h"

#include "battle/rule/BattleRoster.h"
#include "battle/stage/Map.h"
#include "battle/unit/Meka.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"
#include "state/BattleScene.h"
#include "state/GlobalState.h"

#include <algorithm>

namespace
{

const GlobalState kState([] { m_lpBattleEventManager.reset(); });

using Condition = CBattleEventManager::Condition;
using Test = bool (*)(const Condition& condition, int a, int b);

bool IsAtLeast(const Condition& condition, int a, int)
{
    return a >= condition.first;
}

bool IsAtMost(const Condition& condition, int a, int)
{
    return a <= condition.first;
}

bool IsSame(const Condition& condition, int a, int)
{
    return a == condition.first;
}

bool AreBothSame(const Condition& condition, int a, int b)
{
    return a == condition.first && b == condition.second;
}

bool HasFallenTo(const Condition& condition, int id, int value)
{
    // With P 3 and Q 50, a report of id 3 at 50 or less passes; id 4 fails at any value.
    return id == condition.first && value <= condition.second;
}

bool HasReached(const Condition& condition, int id, int value)
{
    return id == condition.first && value >= condition.second;
}

bool AreAllDefeated(const Condition&, int, int)
{
    return CBattleCommon::AreEnemiesDefeated(false);
}

// The trial reports itself only when it is completed.
bool IsReported(const Condition&, int, int)
{
    return true;
}

// Null for a report about another unit, which makes the calling test fail. It also keeps the tests
// below from measuring a unit that the condition does not name.
const CMeka* FindSubject(const Condition& condition, int id)
{
    return id == condition.first ? CBattleCommon::FindBattleUnitById(id) : nullptr;
}

// The reported value is ignored. The distance to the player, measured now, takes its place and
// goes to the comparison: HasFallenTo for near, HasReached for far. Without a player neither can
// pass.
template <Test Compare>
bool HasDistance(const Condition& condition, int id, int)
{
    const CMeka* unit = FindSubject(condition, id);
    const CMeka* player = GetPlayerUnit();
    return unit && player && Compare(condition, id, GetDistance(unit->m_nX - player->m_nX, unit->m_nY - player->m_nY));
}

bool IsInRange(const Condition& condition, int id, int)
{
    const CMeka* unit = FindSubject(condition, id);
    if (!unit || !m_opMap || condition.second < 0 || condition.second >= std::ssize(m_opMap->GetRanges()))
        return false;
    const Rect& range = m_opMap->GetRanges()[condition.second];
    // Ranges count rows downwards while the unit's Y has the opposite sign: Y -40 is row 40. All
    // four edges belong to the range.
    const int row = -unit->m_nY;
    return unit->m_nX >= range.left && unit->m_nX <= range.right && row >= range.top && row <= range.bottom;
}

// Indexed directly by the condition type, so the order must follow BattleCondition exactly. A new
// type needs its test at the same position.
constexpr Test kTests[BattleCondition::Count] = {
    IsAtLeast,                // StepsPassed
    IsSame,                   // Countdown
    HasFallenTo,              // UnitHp
    IsSame,                   // UnitRemoved
    IsSame,                   // UnitDown
    IsSame,                   // UnitDefeated
    AreAllDefeated,           // AllEnemiesDefeated
    IsAtMost,                 // EnemiesLeft
    IsSame,                   // UnitMotionA
    IsSame,                   // UnitMotionB
    IsSame,                   // ComboEnded
    HasDistance<HasFallenTo>, // UnitNear
    HasDistance<HasReached>,  // UnitFar
    AreBothSame,              // MoveUsed
    HasReached,               // ComboReached
    HasReached,               // GroundHitsReached
    IsReported,               // ComboTrialDone
    IsInRange,                // UnitInRange
    HasFallenTo,              // MapObjectHp
    IsSame,                   // MapObjectDestroyed
    AreBothSame,              // MapObjectDestroyedBy
    IsAtMost,                 // MapObjectsLeft
    IsSame,                   // Unreported
};

template <class T>
const T* FindAt(const std::vector<T>& list, int index)
{
    return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
}

} // namespace

void ReportBattleCondition(int type, int a, int b)
{
    if (m_lpBattleEventManager)
        m_lpBattleEventManager->CheckCondition(type, a, b);
}

void CBattleEventManager::AddCondition(int id, int order, int type, int first, int second, int result)
{
    m_conditions.push_back({id, order, type, first, second, result});
    // These two may already be true when they are registered, and no further report might come, so
    // they are tested at once. A unit that is not found leaves its HP condition waiting for a
    // report. The call tests all unmet conditions of the type, not only the new one.
    if (type == BattleCondition::AllEnemiesDefeated)
        CheckCondition(type);
    else if (const CMeka* unit = CBattleCommon::FindBattleUnitById(first); unit && type == BattleCondition::UnitHp)
        CheckCondition(type, first, unit->GetHpPercent());
}

void CBattleEventManager::AddEvent(int id, int order, int result, const std::array<int, 6>& conditions)
{
    m_events.push_back({id, order, result, conditions});
}

void CBattleEventManager::RemoveCondition(int id)
{
    const int index = FindCondition(id);
    if (index < 0)
        return;
    m_conditions.erase(m_conditions.begin() + index);
    // The erase moves later conditions down by one: if the first met was 4 and 2 goes, it is now
    // 3. If the deciding condition itself goes, the battle is open again.
    if (m_nFirstMet == index)
        ResetState();
    else if (m_nFirstMet > index)
        --m_nFirstMet;
    // An event that lists the removed id can no longer be fulfilled, so the index is searched
    // anew.
    m_nSuccessEvent = FindSuccessEvent();
}

void CBattleEventManager::ResetCondition(int id)
{
    const int index = FindCondition(id);
    if (index < 0)
        return;
    m_conditions[index].isMet = false;
    // Reopens the battle even if another condition had decided it. Other conditions keep their
    // isMet, and the state leaves Open only through the next call of Meet.
    ResetState();
    m_nSuccessEvent = FindSuccessEvent();
}

void CBattleEventManager::ResetState()
{
    m_state = State::Open;
    m_nFirstMet = -1;
    m_nSuccessEvent = -1;
}

void CBattleEventManager::Clear()
{
    *this = {};
}

void CBattleEventManager::CheckCondition(int type, int a, int b)
{
    // The type is checked here because it indexes kTests below.
    if (!IsHudBattle() || type < 0 || type >= BattleCondition::Count)
        return;
    // A met condition is not tested again until ResetCondition clears it. Several may be met by
    // one report, and each passes through Meet in turn.
    for (int i = 0; i < std::ssize(m_conditions); ++i)
        if (m_conditions[i].type == type && !m_conditions[i].isMet && kTests[type](m_conditions[i], a, b))
            Meet(i);
}

void CBattleEventManager::Meet(int index)
{
    m_conditions[index].isMet = true;
    // The lowest order wins regardless of when it was met. With equal orders the one met earlier
    // stays.
    if (m_nFirstMet < 0 || m_conditions[index].order < m_conditions[m_nFirstMet].order)
        m_nFirstMet = index;
    if (const int event = FindSuccessEvent(); event >= 0)
        m_nSuccessEvent = event;

    const Condition& condition = m_conditions[m_nFirstMet];
    const Event* event = GetSuccessEvent();
    // The condition decides if there is no event, or if it has the lower order and a result of its
    // own. Say the condition has order 2 and the event order 5: with result 30 the condition
    // decides, with result -1 the event does. At equal orders the event decides.
    m_state = !event || (event->order > condition.order && condition.result >= 0) ? State::ByCondition : State::ByEvent;
}

int CBattleEventManager::FindCondition(int id) const
{
    const auto found = std::ranges::find(m_conditions, id, &Condition::id);
    return found == m_conditions.end() ? -1 : static_cast<int>(found - m_conditions.begin());
}

bool CBattleEventManager::IsFulfilled(const Event& event) const
{
    // Slots of -1 are passed over, so an event with six of them counts as fulfilled. An id that is
    // not registered fails the event.
    return std::ranges::all_of(event.conditions, [this](int id) {
        const Condition* condition = FindAt(m_conditions, FindCondition(id));
        return id == -1 || (condition && condition->isMet);
    });
}

int CBattleEventManager::FindSuccessEvent() const
{
    // Takes the first fulfilled event in the order of registration; the order field is not
    // compared here.
    const auto found = std::ranges::find_if(m_events, [this](const Event& event) { return IsFulfilled(event); });
    return found == m_events.end() ? -1 : static_cast<int>(found - m_events.begin());
}

bool CBattleEventManager::IsSuccess(int id) const
{
    // Conditions are searched first, so an id used by both answers for the condition.
    if (const Condition* condition = FindAt(m_conditions, FindCondition(id)))
        return condition->isMet;
    if (const auto event = std::ranges::find(m_events, id, &Event::id); event != m_events.end())
        return IsFulfilled(*event);
    Trace("CBattleEventManager::IsSuccess ERROR:存在しないＩＤ(%d)", id);
    return false;
}

int CBattleEventManager::GetResult() const
{
    // The result is -1 while the battle is open, but also when what decided it has result -1.
    // GetState tells the two apart.
    if (m_state == State::ByCondition && GetFirstMetCondition())
        return GetFirstMetCondition()->result;
    return m_state == State::ByEvent && GetSuccessEvent() ? GetSuccessEvent()->result : -1;
}

int CBattleEventManager::GetDecidingId() const
{
    if (m_state == State::ByCondition && GetFirstMetCondition())
        return GetFirstMetCondition()->id;
    return m_state == State::ByEvent && GetSuccessEvent() ? GetSuccessEvent()->id : -1;
}

const CBattleEventManager::Condition* CBattleEventManager::GetFirstMetCondition() const
{
    return FindAt(m_conditions, m_nFirstMet);
}

const CBattleEventManager::Event* CBattleEventManager::GetSuccessEvent() const
{
    return FindAt(m_events, m_nSuccessEvent);
}

void CBattleEventManager::Save(CFile& file) const
{
    // Load reads the values back in exactly this order. The indexes stay valid because both lists
    // are written in their vector order.
    for (const int value : {static_cast<int>(m_state), m_nFirstMet, m_nSuccessEvent})
        file.WriteInt(value);
    file.WriteInt(static_cast<int>(m_conditions.size()));
    for (const auto& [id, order, type, first, second, result, isMet] : m_conditions)
        for (const int value : {id, order, type, first, second, result, int{isMet}})
            file.WriteInt(value);
    file.WriteInt(static_cast<int>(m_events.size()));
    for (const auto& [id, order, result, conditions] : m_events)
    {
        for (const int value : {id, order, result})
            file.WriteInt(value);
        for (const int condition : conditions)
            file.WriteInt(condition);
    }
}

void CBattleEventManager::Load(CFile& file)
{
    m_state = State{file.ReadInt()};
    m_nFirstMet = file.ReadInt();
    m_nSuccessEvent = file.ReadInt();
    m_conditions.resize(file.ReadCount(7 * 4));
    // Braces evaluate their elements from left to right, so the reads follow the order in which
    // Save wrote the fields. A call with parentheses would not guarantee that.
    for (Condition& condition : m_conditions)
        condition = {file.ReadInt(), file.ReadInt(), file.ReadInt(),     file.ReadInt(),
                     file.ReadInt(), file.ReadInt(), file.ReadInt() != 0};
    // Nine ints for each event: id, order, result and six condition ids.
    m_events.resize(file.ReadCount(9 * 4));
    for (Event& event : m_events)
    {
        event = {file.ReadInt(), file.ReadInt(), file.ReadInt()};
        for (int& condition : event.conditions)
            condition = file.ReadInt();
    }

    // Checked only now, since the indexes can be judged only against the loaded lists. Each must
    // be -1 or point at an existing entry.
    const bool isSound = m_state >= State::Open && m_state <= State::ByEvent &&
                         (m_nFirstMet == -1 || GetFirstMetCondition()) && (m_nSuccessEvent == -1 || GetSuccessEvent());
    if (!isSound)
        file.SetFailed();
    // After any failed read nothing half loaded remains: the manager is empty and open.
    if (file.HasFailed())
        Clear();
}
