// What the attack results write into the permanent statistics.
#include "battle/unit/AttackResultManager.h"

#include "battle/rule/BattleStep.h"
#include "battle/stage/BattleCommon.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "game/party/BattleStatus.h"
#include "waza/unit/MekaWazaGroup.h"

#include <algorithm>
#include <utility>

namespace
{
// Longer combos share the last entry of the per-length tables: a length of 20 is cut to 14 and
// lands on index 13.
constexpr int kLongestCountedCombo = 14;

// True when it has grown.
bool Raise(std::uint32_t& most, int value)
{
    // The value must not be negative: the cast would turn -1 into the largest unsigned number and
    // store it as the new maximum. An equal value is not growth.
    const bool grows = static_cast<std::uint32_t>(value) > most;
    if (grows)
        most = value;
    return grows;
}

// The tables grow with the numbers that are met.
template <class Row>
Row& GetRow(std::vector<Row>& table, int index)
{
    // The index must be zero or more. Index 7 in a table of three rows resizes it to eight.
    // Growing can move the rows, so a reference from an earlier call on the same table must not be
    // used after the next one.
    if (index >= std::ssize(table))
        table.resize(index + 1);
    return table[index];
}

// Only while statistics are written.
BATTLESTATUS::BattleTables& GetTables()
{
    return CBattleCommon::g_battleStatus.tables.at(CBattleCommon::g_statisticsTarget);
}

GroupStatistics& GetGroupRow(const CMeka& unit)
{
    return GetRow(GetTables().groups, unit.m_nMekaGroupNo);
}

int GetRecordId(const CBattleObject& object)
{
    const CUnit* record = object.GetUnitRecord();
    return record != nullptr ? record->m_nId : -1;
}
} // namespace

ATTACKRESULT* CAttackResultManager::GetStatistics(bool partnerToo) const
{
    // A partner counts only for callers that pass true, so attacks stay the player's alone while
    // hits and kills take in the partner's.
    const bool counts = m_opUnit && (m_opUnit->IsPlayerControlled() || (partnerToo && m_opUnit->IsPartner()));
    return m_bRecordStatistics && counts ? CBattleCommon::GetActiveStatistics() : nullptr;
}

MoveStatistics* CAttackResultManager::GetMoveStatistics(const CAttackResultRecord& record) const
{
    // The order matters: a result from GetStatistics proves that m_opUnit is set before
    // IsMainPlayer is called on it, and that statistics are being written before GetTables is
    // used.
    if (!record.m_pWazaData || GetStatistics() == nullptr || !m_opUnit->IsMainPlayer())
        return nullptr;
    return &GetRow(GetTables().moves, record.m_nWazaNo);
}

void CAttackResultManager::WriteAttack(const CAttackResultRecord& record, bool onGround)
{
    if (MoveStatistics* move = GetMoveStatistics(record))
    {
        ++move->uses;
        // The combo length must be at least 1 here, because the index is the length minus 1.
        ++move->usesByPlace[std::min(m_nComboLength, kLongestCountedCombo) - 1];
        ++(onGround ? move->groundUses : move->airUses);
    }
    if (ATTACKRESULT* all = GetStatistics())
    {
        ++all->attacks;
        // Unlike ||, the |= still calls Raise when the flag is already set, so the stored maximum
        // keeps up with a growing chain.
        m_bNewMostAttacks |= Raise(all->longestChain, m_attackCount.combo);
        ++(onGround ? all->groundAttacks : all->airAttacks);
        ++(record.m_pWazaData->attackType == 0 ? all->plainAttacks : all->specialAttacks);
        Raise(GetGroupRow(*m_opUnit).longestChain, m_attackCount.combo);
    }
}

void CAttackResultManager::WriteRecordHit(CAttackResultRecord& record, int damage)
{
    if (MoveStatistics* move = GetMoveStatistics(record))
    {
        ++move->hits;
        move->damage += damage;
        Raise(move->largestHit, damage);
        Raise(move->mostHits, record.m_hits.combo);
        Raise(move->mostDamage, record.m_damage.combo);
        // Reads m_bCounted before the exchange below sets it, so both totals see the same old
        // value. Three hits that start with the flag clear add 1, 0 and 0.
        move->usesThatHit += record.m_bCounted ? 0 : 1;
    }
    if (ATTACKRESULT* all = GetStatistics())
    {
        Raise(all->largestHit, damage);
        all->attacksThatHit += std::exchange(record.m_bCounted, true) ? 0 : 1;
    }
}

void CAttackResultManager::WriteHit(CBattleObject& target, int damage)
{
    ATTACKRESULT* all = GetStatistics(true);
    if (all == nullptr)
        return;
    ++all->hits;
    all->damage += damage;
    if (target.IsDead())
    {
        ++all->finishingHits;
        all->finishingDamage += damage;
    }
    const CAttackResultManager* partner = GetPartnerResults();
    // Player and partner build one combo here: 5 hits of one and 3 of the other are compared as 8.
    // The group rows further down use this unit's own counts.
    m_bNewMostHits |= Raise(all->mostComboHits, m_hits.combo + (partner != nullptr ? partner->m_hits.combo : 0));
    m_bNewMostDamage |=
        Raise(all->mostComboDamage, m_damage.combo + (partner != nullptr ? partner->m_damage.combo : 0));
    if (m_opUnit->IsGrounded())
        ++g_battleTimers.groundHits;

    if (!m_opUnit->IsPlayerControlled())
        return;
    if (const CMeka* unit = AsUnit(&target))
    {
        GroupStatistics& theirs = GetGroupRow(*unit);
        ++theirs.hitsReceived;
        theirs.damageReceived += damage;
        // These counts cover the attacker's whole combo, which may have struck other units too,
        // not just the hits on this one.
        Raise(theirs.mostHitsReceived, m_hits.combo);
        Raise(theirs.mostDamageReceived, m_damage.combo);
    }
    GroupStatistics& own = GetGroupRow(*m_opUnit);
    Raise(own.mostComboHits, m_hits.combo);
    Raise(own.mostComboDamage, m_damage.combo);
}

void CAttackResultManager::WriteReceivedHit(CBattleObject& hitter, int damage)
{
    ATTACKRESULT* all = GetStatistics();
    if (all == nullptr)
        return;
    ++all->hitsReceived;
    all->damageReceived += damage;
    Raise(all->mostHitsReceived, m_hitsReceived.combo);
    Raise(all->mostDamageReceived, m_damageReceived.combo);
    // A hit with no unit behind it is still in the totals above, but has no group to be booked on.
    if (const CMeka* attacker = GetActingUnit(hitter))
    {
        GroupStatistics& theirs = GetGroupRow(*attacker);
        ++theirs.hitsDealt;
        theirs.damageDealt += damage;
        Raise(theirs.mostHitsDealt, m_hitsReceived.combo);
        Raise(theirs.mostDamageDealt, m_damageReceived.combo);
    }
}

void CAttackResultManager::WriteKill(const CAttackResultRecord* record, const CMeka& defeated)
{
    // A null record skips the move's row, and the defeat still goes into the totals.
    if (MoveStatistics* move = record != nullptr ? GetMoveStatistics(*record) : nullptr)
    {
        ++move->defeatedUnits;
        Raise(move->mostDefeatedUnits, record->m_kills.combo);
    }
    ATTACKRESULT* all = GetStatistics(true);
    if (all == nullptr)
        return;
    const CAttackResultManager* partner = GetPartnerResults();
    ++all->defeatedUnits;
    Raise(all->mostDefeatedInCombo, m_kills.combo + (partner != nullptr ? partner->m_kills.combo : 0));
    if (m_opUnit->IsPlayerControlled())
    {
        ++GetGroupRow(defeated).timesDefeated;
        ++GetGroupRow(*m_opUnit).defeatedUnits;
    }
}

void CAttackResultManager::WriteComboLength()
{
    // A length of 0 writes nothing, which also keeps the index below from becoming -1.
    if (ATTACKRESULT* all = m_nComboLength >= 1 ? GetStatistics() : nullptr)
    {
        ++all->combos;
        ++all->combosByLength[std::min(m_nComboLength, kLongestCountedCombo) - 1];
    }
}

void CAttackResultManager::CountDefeatDealt(const CMeka& defeated)
{
    // Must run before CountDefeatTaken of the defeated unit, which sets DefeatCounted; after that
    // this adds nothing.
    if (ATTACKRESULT* all = defeated.HasFlag(ObjectFlag::DefeatCounted) ? nullptr : GetStatistics())
    {
        ++all->defeatsDealt;
        ++GetGroupRow(*m_opUnit).defeatsDealt;
    }
}

void CAttackResultManager::CountDefeatTaken(CBattleObject& hitter)
{
    // Stored ahead of the early return, so the id follows the latest hitter even when the defeat
    // is already counted. It is -1 for a hitter without a unit record.
    m_record->m_nDefeaterId = GetRecordId(hitter);
    if (!m_opUnit || m_opUnit->HasFlag(ObjectFlag::DefeatCounted))
        return;
    m_opUnit->SetFlag(ObjectFlag::DefeatCounted);
    if (ATTACKRESULT* all = GetStatistics())
    {
        ++all->defeatsSuffered;
        ++GetGroupRow(*m_opUnit).defeatsSuffered;
    }
}

void CAttackResultManager::OnDefeated(CBattleObject& defeater)
{
    // Set first because the comparison with m_opUnit below depends on it.
    m_opLastDefeater.Set(GetActingUnit(defeater));
    m_record->m_nKillerId = GetRecordId(defeater);
    if (ATTACKRESULT* all = GetStatistics())
    {
        ++all->timesDefeated;
        all->timesDefeatedByItself += m_opLastDefeater == m_opUnit ? 1 : 0;
        all->timesDefeatedByObject += defeater.GetAttackResult() == nullptr ? 1 : 0;
    }
}

void CAttackResultManager::AddSupportRequest(int kind, int slot)
{
    // Repeats are kept, so the size compared below counts calls, not different slots. The request
    // is stored whether or not statistics are written.
    m_supportRequests.push_back({kind, slot});
    if (ATTACKRESULT* all = GetStatistics())
    {
        ++all->supportRequests;
        Raise(all->mostSupportRequests, static_cast<int>(m_supportRequests.size()));
    }
}
