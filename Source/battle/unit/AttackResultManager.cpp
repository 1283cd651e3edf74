/*
 * Keeps the books of one unit's attacks: counts, damage, corrections and targets, for the running
 * combo and in total. Setup builds the records; then Attack opens a move, OnHit books each hit
 * through TrackTarget and BookHit, and CloseAttack settles the corrections that had to wait for
 * the move's end. EndCombo closes the chain, while the Reset methods clear counters. Hits that the
 * unit takes run separately through OnReceiveHit and EndHitSequence. Records are found by slot,
 * and an unknown slot is left out of the per-move books.
 */
#include "battle/unit/AttackResultManager.h"

#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/Unit.h"
#include "battle/unit/WeakPoint.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "waza/event/fight/EventHit.h"
#include "waza/unit/MekaGroup.h"

#include <algorithm>
#include <utility>

namespace
{
// Frames for which a combo stays open.
constexpr int kEngagedAfterHit = 100;
// CloseAttack sets this even if a hit during the attack had set the longer time.
constexpr int kEngagedAfterAttack = 30;

// A hit with one of these flags lets its target go.
constexpr std::uint32_t kKnocksAway = 0x30;
// A unit with this status effect ends its combo with each attack.
constexpr std::uint32_t kNoCombos = 0x20;

// Of the recoil correction, in percent.
constexpr int kLowestRate = 25;
// The move used loses this much when its attack closes, and all other categories regain kRateGain.
// Later places of the chain also get it added on reading.
constexpr int kRateLoss = 30;
constexpr int kRateGain = 10;

// Adds in 64 bits and then limits the result, so a long count stops at the end of the range
// instead of wrapping round.
void AddTo(int& sum, int amount)
{
    sum = Saturate(std::int64_t{sum} + amount);
}

template <class Pointer, class Object>
void AddOnce(std::vector<Pointer>& list, Object* object)
{
    if (std::ranges::none_of(list, [&](const Pointer& entry) { return entry.Get() == object; }))
        list.emplace_back(object);
}

// Those that are gone go with it.
void Remove(std::vector<CObjectPointer>& list, const CObject* object)
{
    // With a null object this just clears out the entries that are gone, and some callers use it
    // for that.
    std::erase_if(list, [&](const CObjectPointer& entry) { return !entry || entry.Get() == object; });
}

// The places of the ground chain behind its first.
bool IsLaterInChain(int commandType)
{
    // Both ends are excluded: the first ground attack and GroundSingle are not later places.
    return commandType > CommandSlot::Ground && commandType < CommandSlot::GroundSingle;
}
} // namespace

// Leaves `most` alone, so KeepMost has to be called before the combo is set back to 0, or its
// maximum is lost.
void ComboCount::Add(int amount)
{
    AddTo(combo, amount);
    AddTo(total, amount);
}

void ComboCount::KeepMost()
{
    most = std::max(most, combo);
}

void CAttackResultRecord::AddTouched(CBattleObject* object)
{
    AddOnce(m_touched, object);
}

// The place in the list, or -1 if it is not there. Removing entries moves those behind them, so an
// index should not be kept across ForgetTouched or PurgeReleasedTargets.
int CAttackResultRecord::IndexOfTouched(const CBattleObject* object) const
{
    const auto found = std::ranges::find(m_touched, object, &CObjectPointer::Get);
    return found != m_touched.end() ? static_cast<int>(found - m_touched.begin()) : -1;
}

void CAttackResultRecord::ForgetTouched(const CBattleObject* object)
{
    Remove(m_touched, object);
}

int GetCorrectionCategory(int commandType)
{
    // Indexed by command type; several types may share a category, as 8 to 13 share 3. The result
    // is used as an index into m_recoilCorrections, which must have room for 0 to 7. Types outside
    // the table give -1, and callers test for that.
    constexpr int kCategories[] = {0, 0, 0, 0, 0, 0, 1, 2, 3, 3, 3, 3, 3, 3, 4, 5, 6, 7};
    return commandType >= 0 && commandType < std::ssize(kCategories) ? kCategories[commandType] : -1;
}

CAttackResultManager::CAttackResultManager(CUnit* record) : m_record(record) {}

// Puts everything but the unit's record back to the state after construction. The unit and the
// move records go as well, so Setup has to follow before attacks are counted.
void CAttackResultManager::Renew()
{
    *this = CAttackResultManager(m_record);
}

// The unit must not be null. The old move records are replaced, so pointers from GetRecord no
// longer hold afterwards.
void CAttackResultManager::Setup(CMeka* unit, int moveList, bool recordStatistics)
{
    m_opUnit.Set(unit);
    m_bRecordStatistics = recordStatistics;
    m_recoilCorrections = {};

    // In a HUD battle with move list 0, a record's index is a command slot; otherwise it is the
    // number of the move in the group. Slots passed to the other methods follow the same scheme.
    const bool bySlot = moveList == 0 && IsHudBattle();
    m_records.assign(bySlot ? int{CommandSlot::Count} : unit->m_pMekaGroup->GetWazaCount(), {});
    for (int index = 0; index < GetRecordCount(); ++index)
    {
        CAttackResultRecord& record = m_records[index];
        record.m_nWazaNo = index;
        if (bySlot)
        {
            const CommandSlotRecord* slot = CBattleCommon::FindCommandSlot(unit->m_nWeaponListNo, index);
            // An empty slot keeps its record, so that the indexes still match the slots.
            record.m_nWazaNo = slot != nullptr ? slot->move : -1;
            record.m_nCommandSlot = index;
        }
        record.m_pWazaData = unit->m_pMekaGroup->GetWaza(record.m_nWazaNo);
    }
}

CMeka* CAttackResultManager::GetUnit() const
{
    return m_opUnit.Get();
}

CAttackResultRecord* CAttackResultManager::GetRecord(int slot)
{
    return slot >= 0 && slot < GetRecordCount() ? &m_records[slot] : nullptr;
}

const CAttackResultRecord* CAttackResultManager::GetRecord(int slot) const
{
    return slot >= 0 && slot < GetRecordCount() ? &m_records[slot] : nullptr;
}

const CAttackResultManager* CAttackResultManager::GetPartnerResults() const
{
    return m_opUnit && m_opUnit->m_opPartner ? &m_opUnit->m_opPartner->GetResults() : nullptr;
}

// Opens an attack. The counters go up before anything else reads them, so the combo position
// stored below starts at 1.
void CAttackResultManager::Attack(int slot)
{
    CAttackResultRecord* record = GetRecord(slot);
    if (record == nullptr)
        return;
    m_attacks.Add(1);
    m_attackCount.Add(1);
    m_attackCount.KeepMost();
    ++m_nComboLength;
    // Holds until a hit or CloseAttack puts a number of frames in its place.
    m_nEngagedTimer = kAttackRunning;
    // Repeats are kept on purpose: CountAttackUses counts them to see whether a move comes again
    // in the combo.
    m_usedSlots.push_back(slot);

    const bool onGround = m_opUnit && m_opUnit->IsGrounded();
    record->m_uses.Add(1);
    (onGround ? record->m_groundUses : record->m_airUses).Add(1);
    record->m_nComboPosition = m_attackCount.combo;
    // The move stays barred until EndCombo or SetPermissionFlag permits it again.
    record->m_bPermission = false;
    if (record->m_pWazaData)
        WriteAttack(*record, onGround);

    // Starts a fresh list for CloseAttack, which marks the targets of this attack alone. An attack
    // of one's own also ends what earlier attackers had added up.
    m_comboTargets.clear();
    m_receivedCorrections.clear();
}

void CAttackResultManager::CloseAttack(int slot)
{
    CAttackResultRecord* record = GetRecord(slot);
    if (record == nullptr)
        return;
    // kNoCombos does not touch a heroine or a unit that is showing off. For others with that
    // effect the timer is set to a single frame.
    const bool staysEngaged =
        (m_opUnit && (m_opUnit->IsShowingOff() || m_opUnit->IsHeroine())) || (m_record->m_nEffects & kNoCombos) == 0;
    m_nEngagedTimer = staysEngaged ? kEngagedAfterAttack : 1;

    // Both corrections wait until here, so they do not weaken the attack that brought them but do
    // count for the next. The exchange sets them to 0, so that none is added twice.
    AddTo(m_nComboCorrection, std::exchange(m_nFirstHitCorrection, 0));
    AddTo(m_nComboCorrection, std::exchange(record->m_nEndCorrection, 0));
    // Belongs to the running move alone, unlike the two sums above.
    record->m_nMoveCorrection = 0;

    // The present use is in the count already, so this means at least the second use in the combo.
    // Targets that have gone since are skipped.
    if (CountAttackUses(slot) > 1)
    {
        for (const TObjectPointer<CMeka>& target : m_comboTargets)
        {
            if (target && target->m_spWeakPoint->GetAmount() <= 0)
                ++target->m_nHitRepeat;
        }
    }
    m_openTargets.clear();
    // Has to come after the hits, as it goes by the hasHit marks that OnHit leaves.
    UpdateCorrection(GetCommandType(slot));
}

bool CAttackResultManager::GetPermissionFlag(int slot) const
{
    const CAttackResultRecord* record = GetRecord(slot);
    return record != nullptr && record->m_bPermission;
}

// A negative slot sets all records; one beyond the last sets none.
void CAttackResultManager::SetPermissionFlag(int slot, bool permitted)
{
    for (int index = 0; index < GetRecordCount(); ++index)
    {
        if (slot < 0 || index == slot)
            m_records[index].m_bPermission = permitted;
    }
}

int CAttackResultManager::CountAttackUses(int slot) const
{
    return static_cast<int>(std::ranges::count(m_usedSlots, slot));
}

// -1 for a unit that is neither a heroine nor a partner.
int CAttackResultManager::GetCommandType(int slot) const
{
    // A heroine's slot is the command type itself. A partner's slot is the number of a move, and
    // the type is read from that move's data.
    if (m_opUnit && m_opUnit->IsHeroine())
        return slot;
    const auto waza = m_opUnit && m_opUnit->IsPartner() ? m_opUnit->m_pMekaGroup->GetWaza(slot) : nullptr;
    return waza ? waza->partnerEquipNo : -1;
}

int CAttackResultManager::GetCorrectionRate(int slot) const
{
    const int commandType = GetCommandType(slot);
    const int category = GetCorrectionCategory(commandType);
    if (category < 0)
        return 100;
    // With a stored rate of 40 a later place in the chain gets 70, and a first one 40. The stored
    // rate can lie below 25, so the lower limit is applied here.
    return std::clamp(m_recoilCorrections[category].rate + (IsLaterInChain(commandType) ? kRateLoss : 0), kLowestRate,
                      100);
}

void CAttackResultManager::UpdateCorrection(int commandType)
{
    const int used = GetCorrectionCategory(commandType);
    // A category of 0 or more from GetCommandType implies that there is a unit, so m_opUnit may be
    // used behind that test. An attack that missed changes no rate, and the others do not recover
    // either.
    if (used < 0 || !m_recoilCorrections[used].hasHit || (m_opUnit->IsHeroine() && IsLaterInChain(commandType)))
        return;
    for (int category = 0; category < std::ssize(m_recoilCorrections); ++category)
    {
        RecoilCorrection& correction = m_recoilCorrections[category];
        const int change = category == used ? -kRateLoss : kRateGain;
        // Raised to 25 before the change: repeated use takes 100 to 70, 40, 10 and then -5, where
        // it stays. The next use of another category lifts -5 to 25 + 10 = 35. All hit marks are
        // cleared along with it.
        correction = {std::min(std::max(correction.rate, kLowestRate) + change, 100), false};
    }
}

void CAttackResultManager::OnHit(CBattleObject& hitter, CBattleObject& target, int damage, const CEventHit& hit)
{
    // A hit without damage is not counted, but its corrections and its target are still booked
    // below.
    if (damage > 0)
    {
        m_hits.Add(1);
        m_damage.Add(damage);
        // Asked after the hit is added, so the second hit already shows. A partner's hits appear
        // with her leader.
        if (m_opUnit && IsComboShown())
            GetBattleHud().OnComboGrown(m_opUnit->IsPartner() && m_opUnit->m_opPartner ? *m_opUnit->m_opPartner
                                                                                       : *m_opUnit);
    }
    m_nHitFlag = 1;
    // The old time is kept, as TrackTarget puts it back when the hit lets its target go.
    const int timerBefore = std::exchange(m_nEngagedTimer, kEngagedAfterHit);
    AddTo(m_nComboCorrection, hit.attackCorrection);
    // Kept aside for CloseAttack, so the opening attack itself does not suffer from it.
    if (m_attackCount.combo == 1 && m_hits.combo == 1)
        m_nFirstHitCorrection = hit.startCorrection;
    // Must run before BookHit: it may take the target out of all records, and BookHit then enters
    // it again for this move.
    TrackTarget(target, hit, timerBefore);

    // The slot comes from the hitter, which may be another object than the unit, so the hit goes
    // to the move that the hitter belongs to.
    const int slot = hitter.m_combat.commandSlot;
    if (CAttackResultRecord* record = GetRecord(slot))
        BookHit(*record, target, damage, hit);
    if (const int category = GetCorrectionCategory(GetCommandType(slot)); category >= 0)
        m_recoilCorrections[category].hasHit = true;
    m_hits.KeepMost();
    m_damage.KeepMost();
    if (damage > 0)
        WriteHit(target, damage);
}

// A hit that lets its target go does not keep the combo open.
void CAttackResultManager::TrackTarget(CBattleObject& target, const CEventHit& hit, int timerBefore)
{
    const bool letsGo = (hit.flags & kKnocksAway) != 0;
    const bool isShowingOff = m_opUnit && m_opUnit->IsShowingOff();
    CMeka* unit = AsUnit(&target);
    if (unit == nullptr)
    {
        if (target.GetType() == ObjectType::MapObject && letsGo && !isShowingOff)
            m_nEngagedTimer = timerBefore;
        return;
    }
    // Hitting oneself tracks nothing.
    if (unit == m_opUnit.Get())
        return;
    // While the unit is showing off, letting go of a helpless target does not cost it the longer
    // time.
    if (letsGo && (!unit->IsUncontrollable() || !isShowingOff))
        m_nEngagedTimer = timerBefore;
    // Units that can still act are not held by the combo.
    if (!unit->IsUncontrollable())
        return;

    // Takes the target out of the open list first, so that this hit leaves it only among the
    // knocked ones.
    if (letsGo)
        ForgetTarget(unit);
    AddOnce(letsGo ? m_knockedTargets : m_openTargets, unit);
    AddOnce(m_comboTargets, unit);
}

void CAttackResultManager::BookHit(CAttackResultRecord& record, CBattleObject& target, int damage, const CEventHit& hit)
{
    if (damage > 0)
    {
        record.m_hits.Add(1);
        record.m_damage.Add(damage);
    }
    // Adds up over the hits of the move, whereas the end correction below is replaced: -5, 0 and
    // -8 leave -8, as a 0 does not overwrite.
    AddTo(record.m_nMoveCorrection, hit.moveCorrection);
    if (hit.endCorrection != 0)
        record.m_nEndCorrection = hit.endCorrection;
    if (target.IsUnit() && &target != m_opUnit.Get() && target.IsUncontrollable())
        AddOnce(record.m_hitTargets, &target);
    if (damage > 0 && record.m_pWazaData)
        WriteRecordHit(record, damage);
}

void CAttackResultManager::OnReceiveHit(CBattleObject& hitter, int damage, const CEventHit& hit)
{
    if (damage > 0)
    {
        m_hitsReceived.Add(1);
        m_damageReceived.Add(damage);
        WriteReceivedHit(hitter, damage);
    }
    const CAttackResultManager* attacker = hitter.GetAttackResult();
    // One sum per attacker, so that SumCorrectionExcept can leave one out.
    auto entry = std::ranges::find(m_receivedCorrections, attacker, &ReceivedCorrection::attacker);
    // insert returns the place of the new entry, which is needed because the list may have moved
    // in memory.
    if (entry == m_receivedCorrections.end())
        entry = m_receivedCorrections.insert(entry, {attacker, 0});
    AddTo(entry->sum, hit.moveCorrection);
}

int CAttackResultManager::GetDamageCorrection(int slot) const
{
    const CAttackResultRecord* record = GetRecord(slot);
    // An unknown slot still gets the corrections of the combo. The sum is formed in 64 bits and
    // then limited.
    return Saturate(std::int64_t{m_nComboCorrection} + m_nStartCorrection +
                    (record != nullptr ? record->m_nMoveCorrection : 0));
}

// BookHit adds a hit's move correction to the attacker's own record too. Leaving the attacker out
// here keeps its share from being counted twice when both are put together.
int CAttackResultManager::SumCorrectionExcept(const CAttackResultManager* attacker) const
{
    int sum = 0;
    for (const ReceivedCorrection& entry : m_receivedCorrections)
    {
        if (entry.attacker != attacker)
            AddTo(sum, entry.sum);
    }
    return sum;
}

void CAttackResultManager::EndHitSequence()
{
    // The maxima must be taken before ClearReceivedSequence sets the running counts to 0.
    m_hitsReceived.KeepMost();
    m_damageReceived.KeepMost();
    m_receivedCorrections.clear();
    ClearReceivedSequence();
    m_nStartCorrection = 0;
}

bool CAttackResultManager::IsComboShown() const
{
    const CAttackResultManager* partner = GetPartnerResults();
    // Without a unit there is no partner either, so m_opUnit can be used here. On the player's
    // side one hit from each of the two is enough to show a combo.
    const bool countsPartner = partner != nullptr && m_opUnit->GetSide() == Side::Player;
    return m_hits.combo + (countsPartner ? partner->m_hits.combo : 0) >= 2;
}

bool CAttackResultManager::HasOpenTargets() const
{
    // Targets that are gone stay in the list as empty entries, so its size alone does not tell.
    return std::ranges::any_of(m_openTargets, [](const CObjectPointer& target) { return target.Get() != nullptr; });
}

void CAttackResultManager::OnKill(int slot, CMeka& defeated)
{
    m_kills.Add(1);
    m_kills.KeepMost();
    CAttackResultRecord* record = GetRecord(slot);
    // The kill counts for the unit even if the slot has no record; WriteKill then gets null.
    if (record != nullptr)
        record->m_kills.Add(1);
    WriteKill(record, defeated);
    if (ATTACKRESULT* all = slot == CommandSlot::Break ? GetStatistics(true) : nullptr)
        ++all->anveltFinishes;

    // The side is taken from the record, which is there even without a unit.
    if (m_record->GetSide() == Side::Player)
    {
        CBattleCommon::g_battleStatus.defeatedUnits.push_back({defeated.m_nMekaGroupNo, -1, -1});
        PushBattleUnitRecord(defeated);
    }
}

CMeka* CAttackResultManager::GetLastDefeater() const
{
    return m_opLastDefeater.Get();
}

// Permits all moves again and drops the corrections and targets of the chain. The combo counts of
// hits and damage are left to ResetCombo.
void CAttackResultManager::EndCombo()
{
    for (CAttackResultRecord& record : m_records)
    {
        record.m_nMoveCorrection = record.m_nComboPosition = 0;
        record.m_hitTargets.clear();
        record.m_bPermission = true;
    }
    // Has to come before the length is set to 0 below.
    WriteComboLength();
    m_nStartCorrection = m_nFirstHitCorrection = m_nComboCorrection = 0;
    m_nHitFlag = m_attackCount.combo = m_nComboLength = 0;
    m_nEngagedTimer = kAttackRunning;
    m_bNewMostHits = m_bNewMostDamage = m_bNewMostAttacks = false;
    m_openTargets.clear();
    m_usedSlots.clear();
    m_supportRequests.clear();
    m_recoilCorrections = {};
}

// keepMaxima concerns the move records alone; the unit's own maxima are raised when the counts
// grow. Open targets and used slots stay as they are.
void CAttackResultManager::ResetCombo(bool keepMaxima)
{
    WriteComboLength();
    for (ComboCount* count : {&m_attacks, &m_hits, &m_damage, &m_attackCount, &m_kills})
        count->combo = 0;
    m_nComboLength = m_nComboCorrection = 0;
    m_recoilCorrections = {};
    m_supportRequests.clear();

    for (CAttackResultRecord& record : m_records)
    {
        for (ComboCount* count : record.GetCounts())
        {
            // Before the count is cleared in the next step, or the maximum would miss the running
            // combo.
            if (keepMaxima)
                count->KeepMost();
            count->combo = 0;
        }
        record.m_nComboPosition = record.m_nMoveCorrection = record.m_nEndCorrection = 0;
        record.m_bCounted = false;
    }
}

// Leaves the running combo counts, so ResetAll calls ResetCombo as well.
void CAttackResultManager::ResetTotals()
{
    for (ComboCount* count : {&m_attacks, &m_hits, &m_damage, &m_attackCount, &m_kills})
        count->total = count->most = 0;
    for (CAttackResultRecord& record : m_records)
    {
        for (ComboCount* count : record.GetCounts())
            count->total = count->most = 0;
    }
}

void CAttackResultManager::ResetAll()
{
    m_openTargets.clear();
    m_knockedTargets.clear();
    m_usedSlots.clear();
    ResetCombo(false);
    ResetTotals();
    m_hitsReceived = m_damageReceived = {};
}

// Clears total and maximum but keeps the running sequence; ClearReceivedSequence does the reverse.
void CAttackResultManager::ClearReceived()
{
    for (ComboCount* count : {&m_hitsReceived, &m_damageReceived})
        count->total = count->most = 0;
}

void CAttackResultManager::ClearReceivedSequence()
{
    m_hitsReceived.combo = m_damageReceived.combo = 0;
}

void CAttackResultManager::ForgetTarget(const CBattleObject* unit)
{
    Remove(m_openTargets, unit);
    // Null means that just the entries that are gone are removed here; the unit itself stays among
    // the knocked targets.
    Remove(m_knockedTargets, nullptr);
    for (CAttackResultRecord& record : m_records)
        Remove(record.m_hitTargets, unit);
}

void CAttackResultManager::PurgeReleasedTargets()
{
    for (CAttackResultRecord& record : m_records)
        Remove(record.m_touched, nullptr);
}

bool CAttackResultManager::HasSupportRequest(int kind) const
{
    return CountSupportRequests(kind) > 0;
}

int CAttackResultManager::CountSupportRequests(int kind) const
{
    int count = 0;
    for (auto request = m_supportRequests.begin(); request != m_supportRequests.end(); ++request)
    {
        // Counts a request only where it first occurs, since the search covers the entries before
        // it. Two equal requests and a different one of the same kind give 2.
        if (request->kind == kind && std::find(m_supportRequests.begin(), request, *request) == request)
            ++count;
    }
    return count;
}
