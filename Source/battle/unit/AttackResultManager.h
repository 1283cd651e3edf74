#pragma once

#include "ui/ObjectPointer.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

class CBattleObject;
class CMeka;
class CMekaWazaGroup;
class CUnit;
struct ATTACKRESULT;
struct CEventHit;
struct GroupStatistics;
struct MoveStatistics;

// A count in three scopes: the running combo (or sequence of hits taken), all of them, and the best one.
struct ComboCount
{
    int combo = 0;
    int total = 0;
    int most = 0;

    void Add(int amount);
    void KeepMost();
};

// What one attack slot of a unit has done.
struct CAttackResultRecord
{
    // Objects that the move's works have registered, in order.
    void AddTouched(CBattleObject* object);
    int IndexOfTouched(const CBattleObject* object) const;
    void ForgetTouched(const CBattleObject* object);
    std::array<ComboCount*, 6> GetCounts()
    {
        return {&m_uses, &m_groundUses, &m_airUses, &m_hits, &m_damage, &m_kills};
    }

    std::vector<CObjectPointer> m_hitTargets; // units that reel from it in this combo
    std::vector<CObjectPointer> m_touched;
    std::shared_ptr<const CMekaWazaGroup> m_pWazaData; // null when the unit has no such move
    int m_nWazaNo = -1;
    int m_nCommandSlot = -1;   // -1 when the records follow the move list
    bool m_bPermission = true; // may be started (again) in this combo

    ComboCount m_uses;
    ComboCount m_groundUses;
    ComboCount m_airUses;
    ComboCount m_hits;
    ComboCount m_damage;
    ComboCount m_kills;
    int m_nComboPosition = 0;
    int m_nMoveCorrection = 0;
    int m_nEndCorrection = 0;
    bool m_bCounted = false; // as an attack that hit
};

// The bookkeeping of a fighting unit: its combo, the corrections that make long combos weaker, which commands
// it may still use, what it has dealt and taken. It also writes the permanent statistics.
//
// A unit record owns it; the live unit and everything that it fires point to it. Slots that name no record are
// ignored.
class CAttackResultManager
{
public:
    static constexpr int kAttackRunning = -1; // the engaged timer while an attack runs

    explicit CAttackResultManager(CUnit* record);

    // One record for each of the 21 command slots when `moveList` is 0 in a real battle, else one for each move.
    void Setup(CMeka* unit, int moveList, bool recordStatistics);
    // As it was made, but where it is: others point to it.
    void Renew();

    CMeka* GetUnit() const;
    CUnit* GetUnitRecord() const { return m_record; }
    CAttackResultRecord* GetRecord(int slot);
    const CAttackResultRecord* GetRecord(int slot) const;
    int GetRecordCount() const { return static_cast<int>(m_records.size()); }

    // Attacks.
    void Attack(int slot);
    void CloseAttack(int slot);
    bool GetPermissionFlag(int slot) const;
    void SetPermissionFlag(int slot, bool permitted); // a negative slot means all
    int CountAttackUses(int slot) const;
    // Percent; falls for a kind of command that is used again and again.
    int GetCorrectionRate(int slot) const;

    // Hits.
    void OnHit(CBattleObject& hitter, CBattleObject& target, int damage, const CEventHit& hit);
    void OnReceiveHit(CBattleObject& hitter, int damage, const CEventHit& hit);
    // Percent by which the next hit of a slot is weaker.
    int GetDamageCorrection(int slot) const;
    int SumCorrectionExcept(const CAttackResultManager* attacker) const;
    void EndHitSequence();
    bool IsComboShown() const;
    bool HasOpenTargets() const;

    // Defeats.
    void CountDefeatDealt(const CMeka& defeated);
    void CountDefeatTaken(CBattleObject& hitter);
    void OnDefeated(CBattleObject& defeater);
    void OnKill(int slot, CMeka& defeated);
    CMeka* GetLastDefeater() const;

    // Combos.
    void EndCombo();
    void ResetCombo(bool keepMaxima);
    void ResetTotals();
    void ResetAll();
    void ClearReceived();
    void ClearReceivedSequence();
    void ForgetTarget(const CBattleObject* unit);
    void PurgeReleasedTargets();

    // Calls for the partner in this combo.
    void AddSupportRequest(int kind, int slot);
    bool HasSupportRequest(int kind) const;
    int CountSupportRequests(int kind) const; // with different slots
    void ClearSupportRequests() { m_supportRequests.clear(); }

    int m_nHitFlag = 0;                   // 1 once the combo has hit
    int m_nEngagedTimer = kAttackRunning; // 0: the combo is over

    // These stay readable until the next combo begins.
    ComboCount m_attacks;
    ComboCount m_hits;
    ComboCount m_damage;
    ComboCount m_kills;
    // `combo` is the place of the running attack in its combo, 0 between combos.
    ComboCount m_attackCount;
    int m_nComboLength = 0;
    ComboCount m_hitsReceived;
    ComboCount m_damageReceived;

    // Percent of damage lost.
    int m_nStartCorrection = 0;
    int m_nFirstHitCorrection = 0;
    int m_nComboCorrection = 0;

    // The combo has set a new record.
    bool m_bNewMostHits = false;
    bool m_bNewMostDamage = false;
    bool m_bNewMostAttacks = false;

private:
    struct ReceivedCorrection
    {
        const CAttackResultManager* attacker; // only compared
        int sum;
    };
    struct RecoilCorrection
    {
        int rate = 100;
        bool hasHit = false;
    };
    struct SupportRequest
    {
        int kind;
        int slot;

        bool operator==(const SupportRequest&) const = default;
    };

    int GetCommandType(int slot) const;
    void UpdateCorrection(int commandType);
    void TrackTarget(CBattleObject& target, const CEventHit& hit, int timerBefore);
    void BookHit(CAttackResultRecord& record, CBattleObject& target, int damage, const CEventHit& hit);
    const CAttackResultManager* GetPartnerResults() const;

    // Where statistics go; null when they are not written. AttackStatistics.cpp.
    ATTACKRESULT* GetStatistics(bool partnerToo = false) const;
    MoveStatistics* GetMoveStatistics(const CAttackResultRecord& record) const;
    void WriteAttack(const CAttackResultRecord& record, bool onGround);
    void WriteRecordHit(CAttackResultRecord& record, int damage);
    void WriteHit(CBattleObject& target, int damage);
    void WriteReceivedHit(CBattleObject& hitter, int damage);
    void WriteKill(const CAttackResultRecord* record, const CMeka& defeated);
    void WriteComboLength();

    CUnit* m_record;
    TObjectPointer<CMeka> m_opUnit;
    bool m_bRecordStatistics = false;
    std::vector<CAttackResultRecord> m_records;
    std::vector<CObjectPointer> m_openTargets; // held in the combo
    std::vector<CObjectPointer> m_knockedTargets;
    std::vector<TObjectPointer<CMeka>> m_comboTargets; // hit by the running attack
    std::vector<int> m_usedSlots;
    std::vector<ReceivedCorrection> m_receivedCorrections;
    TObjectPointer<CMeka> m_opLastDefeater;
    std::array<RecoilCorrection, 8> m_recoilCorrections;
    std::vector<SupportRequest> m_supportRequests;
};

// Which of the eight recoil corrections a command type has; -1 none.
int GetCorrectionCategory(int commandType);
