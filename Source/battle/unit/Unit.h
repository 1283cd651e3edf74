#pragma once

#include "ui/ObjectPointer.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CAttackResultManager;
class CFile;
class CMeka;
class CMekaGroup;
class CUnitStatus;
struct MekaStatusData;

// CUnit::m_nFlags. Saves hold the low 16 bits.
namespace UnitFlag
{
enum : std::uint32_t
{
    Created = 0x1,      // has made a live unit, and tells the battle when it is gone
    Temporary = 0x2,    // deleted when the battle is released
    Heroine = 0x4,      // under player control
    Elite = 0x8,        // a strong enemy, or one with a status effect
    StaysTarget = 0x10, // can still be locked on to when dead
    Transient = 0x20,   // no longer counts once it is dead, and is never removed
    Unarmed = 0x40,
};
}

// CUnit::m_nEffects.
namespace UnitEffect
{
enum : std::uint32_t
{
    Regenerates = 0x4000,
    Charges = 0x8000,
    Large = 0x10000,
    Huge = 0x20000,
    Small = 0x40000,
    Tiny = 0x80000,
    Revives = 0x100000,
    Effect21 = 0x200000,
    Any = 0x40000000,

    Addable = 0x1FFFFF,
    LastSilent = 0x1FFFFFFF, // with any flag above these the unit pulses
};
}

// The colour pulse of a unit with a status effect.
struct UnitBlink
{
    std::uint32_t color = 0;
    int period = 0;
    int phase = 0;
    int low = 0; // 256 is the whole colour
    int high = 0;
};

// The lasting record of one fighter. It outlives the live unit (CMeka) that stands for it on the field, and
// makes a new one when the battle needs it. Setters change record and live unit alike, and hit points and force are
// those of the live unit while there is one.
//
// g_unitRecords owns the records; whoever keeps one for later holds a UnitHandle. Main thread only.
class CUnit : public std::enable_shared_from_this<CUnit>
{
public:
    static constexpr int kNotSet = -999;
    static constexpr int kRelativeTension = 13; // the tension mode that follows the difficulty exactly
    static constexpr int kGroupExciteBase = 30000;

    // The two values that grow with the level, and the two timed effects.
    enum GrownStat : int
    {
        Experience = 0,
        Money = 1,
    };
    enum EffectTimer : int
    {
        Regeneration = 0,
        AutoCharge = 1,
    };

    // A new record at the end of the list.
    static CUnit* Create(int id, int teamSlot, int commandSet, int mekaGroup, int tensionMode);
    // Releases the live unit, leaves the list and empties every handle.
    void Delete();
    bool IsDeleted() const { return m_bDeleted; }
    ~CUnit();

    // Null when the unit group does not exist or the field is full. `facing` is in degrees.
    CMeka* CreateLiveUnit(int x, int y, int z, int facing);
    // Also takes away the picture that a beaten heroine has left.
    void ReleaseLiveUnit();
    CMeka* GetLiveUnit() const;

    // Once a battle step.
    void Update();

    int GetHp() const;
    int GetRecoverableHp() const;
    int GetForce() const;
    void SetHp(int hp);
    // Heals only out of the recoverable hit points.
    void AddHp(int delta);
    void SetRecoverableHp(int hp);
    void SetForce(int force);
    void SetBaseMaxHp(int hp);
    int GetMaxHp() const;
    int GetQvGaugeCount() const;
    int GetHpPercent() const;
    // What the live unit has left when it goes.
    void TakeBack(const CMeka& unit);

    bool HasFlag(std::uint32_t flags) const { return (m_nFlags & flags) != 0; }
    // With the leader's or the partner's in place of -1 and -2.
    int GetMekaGroupNo() const;
    // Of its unit group, whether that is loaded or not.
    const MekaStatusData& GetGroupStatus() const { return *m_groupStatus; }
    int GetSide() const;
    int GetLevel() const;
    std::string GetName() const;
    int GetGrownStat(GrownStat stat) const;
    // In hundredths of a percent; attacks read it as the unit's defence.
    int GetExciteStart() const;

    // Tension modes 0 to 7 are a level; 8 to 18 lie around the difficulty, 13 on it.
    int GetTensionLevel() const;
    // The mode as the live unit keeps it: how far it lies from 13.
    int GetTensionOffset() const;
    void SetTensionMode(int mode);
    void SetCpuAlgorithm(int algorithm);
    void SetBodyScalePercent(int percent);

    void AddStatusEffects(std::uint32_t bits);
    // In the colour of m_blink.
    bool IsPulsing() const { return m_nEffects > UnitEffect::LastSilent; }
    void ApplyStatusEffects();
    bool IsEffect20Active() const { return IsEnemyEffectActive(UnitEffect::Revives); }
    bool IsEffect21Active() const { return IsEnemyEffectActive(UnitEffect::Effect21); }
    bool IsEffectTimerRunning(EffectTimer timer) const;

    // Takes the values of a heroine of the party; -1 gives them up.
    void SetCharacter(int heroine);
    // A row outside "EnemyUnitInfo.dat" only sets the level.
    void InitFromEnemyTable(int row, int level);
    // Slot 0 or 1 of the players; -1 hands the unit to the computer.
    void ApplyAsLeader(int slot);
    void ApplyAsPartner(int slot);
    void SetMechaGroup(int group);

    void Save(CFile& file) const;
    // Marks the stream as failed when the record is damaged.
    void Load(CFile& file);

    TObjectPointer<CMeka> m_opMeka;
    // By move for computer control, by command slot for the player.
    std::array<std::unique_ptr<CAttackResultManager>, 2> m_attackResults;
    std::unique_ptr<CUnitStatus> m_pStatus;
    CObjectPointer m_opVoice;  // the line that the unit speaks; released with the record
    CObjectPointer m_opFallen; // the picture of a beaten heroine, who lies there until she is back or the record goes

    std::uint32_t m_nFlags = 0;
    std::uint32_t m_nEffects = 0;
    int m_nId;
    int m_nSlot = -1; // of the players; -1 none
    bool m_bPartner = false;
    int m_nHeroine = -1;
    int m_nTeamSlot;
    int m_nCommandSet;
    int m_nMekaGroupNo;
    int m_nTensionMode;
    int m_nVoiceChar = 0;
    int m_nCpuAlgorithm = 0;

    int m_nStartHp = kNotSet;
    int m_nKillerId = -1;
    int m_nDefeaterId = -1;

    bool m_bBodyScaled = false;
    int m_nBodyScale = 100; // percent
    int m_nFlight = 0;      // above 0 it flies
    UnitBlink m_blink;

    // Own values in place of the unit group's; negative or empty for none.
    int m_nLevel = -1;
    std::string m_name;
    std::array<std::int32_t, 2> m_grownStats{-1, -1};
    int m_nExciteStart = -1;

    std::array<int, 2> m_effectCounters{};
    std::array<int, 2> m_effectDurations{};
    int m_nExciteBase = kGroupExciteBase;
    int m_nExciteRate = 100;

private:
    CUnit(int id, int teamSlot, int commandSet, int mekaGroup, int tensionMode);

    template <class Record, class Visit>
    static void VisitNumbers(Record& record, Visit visit);
    void TakeGroupValues();
    bool IsEnemyEffectActive(std::uint32_t effect) const;
    void StartBlink();
    void HandOver(CMeka& unit);
    void RenewPlayerResults(CMeka& unit);
    bool IsValid() const;

    // Between two live units.
    int m_nHp = 0;
    int m_nRecoverableHp = 0;
    int m_nForce = kNotSet;

    std::shared_ptr<const MekaStatusData> m_groupStatus;
    bool m_bDeleted = false;
};

// Refers to a record, and becomes empty when that is deleted.
class UnitHandle
{
public:
    UnitHandle() = default;
    UnitHandle(CUnit* record) : m_record(record != nullptr ? record->weak_from_this() : std::weak_ptr<CUnit>()) {}

    CUnit* Get() const
    {
        const std::shared_ptr<CUnit> record = m_record.lock();
        return record && !record->IsDeleted() ? record.get() : nullptr;
    }
    CUnit* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }

private:
    std::weak_ptr<CUnit> m_record;
};

// All records, in order of creation. Walk a copy when records may be deleted on the way.
extern std::vector<std::shared_ptr<CUnit>> g_unitRecords;

// A copy of a unit group's status record, which is read for it when nobody has it loaded; the defaults for a number
// that is no unit group.
std::shared_ptr<const MekaStatusData> CopyGroupStatus(int group);
