/*
 * Keeps the lasting record of a fighter in step with the live unit that stands for it.
 * CreateLiveUnit makes that unit and HandOver prepares it, ending in ApplyAsLeader or
 * ApplyAsPartner, which choose the parameter values, recompute them, and load the result into the
 * live unit. Setters for hit points and force write the record and pass the change on to a live
 * unit, while their getters prefer the live unit's values. Save and Load walk the fields in one
 * fixed order, and Load builds the live unit from its group before reading that unit's own part.
 */
#include "battle/unit/Unit.h"

#include "battle/rule/BattleManager.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Tension.h"
#include "battle/unit/UnitStatus.h"
#include "engine/platform/file/File.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/GlobalState.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>
#include <utility>

std::vector<std::shared_ptr<CUnit>> g_unitRecords;

namespace
{
using CBattleCommon::g_battleStatus;

const GlobalState kState(g_unitRecords);

constexpr int kRecordVersion = 1;
constexpr int kPlayerSlots = 2;
constexpr int kLastTensionMode = 18;
constexpr int kEffectDuration = 20;
constexpr int kPartnerTrust = 6;
constexpr int kHeroineRadicalness = 50;
constexpr int kMoveListResults = 2; // CAttackResultManager::Setup

struct SizeEffect
{
    std::uint32_t effect;
    int percent;
};

// The later one wins.
constexpr SizeEffect kSizeEffects[] = {
    {UnitEffect::Large, 150}, {UnitEffect::Huge, 300}, {UnitEffect::Small, 75}, {UnitEffect::Tiny, 50}};

// Her stats are bases; what she has no stat for is neutral.
void TakeHeroineStats(CUnitStatus& status, int heroine)
{
    const HeroineStatus& own = g_battleStatus.heroines[heroine];
    // Negative stats count as 0. The defence bonus below is added after this limit, so a negative
    // bonus still lowers the sum.
    const auto stat = [&](int index) { return std::max(own.stats[index].GetValue(), 0); };

    // The loop below writes the whole base layer, so a parameter not named here loses the value
    // the unit group gave it.
    CUnitStatus::Layer base{};
    // This is the leader's value. ApplyAsPartner replaces it with kPartnerTrust after SetCharacter
    // has run.
    base[StatusParam::Trust] = g_battleStatus.GetPairAffinity(GetHeroineInBattle(0), GetHeroineInBattle(1)) +
                               g_battleStatus.GetSkillEffectValue(heroine, -1, SkillEffect::Trust);
    base[StatusParam::MaxHp] = stat(Stat::Stamina);
    base[StatusParam::Recovery] = stat(Stat::Healing);
    base[StatusParam::WeaponAttack] = stat(Stat::Strength);
    base[StatusParam::AbilityAttack] = stat(Stat::Ore);
    base[StatusParam::Evasion] = stat(Stat::Evasion);
    base[StatusParam::WeaponDefence] = base[StatusParam::AbilityDefence] = stat(Stat::Defence) + own.defenceBonus;
    base[StatusParam::Radicalness] = kHeroineRadicalness;
    for (int parameter = 0; parameter < StatusParam::Count; ++parameter)
        status.SetParam(StatusLayer::Base, parameter, base[parameter]);

    // An extra force stock counts as 1 whatever the skill's level, while the other two pass the
    // level on.
    for (const ItemEffect& skill : g_battleStatus.GetSkills(heroine))
    {
        if (skill.id == SkillEffect::ExtraForceStock)
            status.SetParam(StatusLayer::Heroine, StatusParam::ForceStocks, 1);
        else if (skill.id == SkillEffect::CounterAttack)
            status.SetParam(StatusLayer::Heroine, StatusParam::CounterAttack, skill.level);
        else if (skill.id == SkillEffect::Elation)
            status.SetParam(StatusLayer::Heroine, StatusParam::Elation, skill.level);
    }
}
} // namespace

std::shared_ptr<const MekaStatusData> CopyGroupStatus(int number)
{
    CMekaGroup* group = FindMekaGroup(number);
    if (group == nullptr)
        return std::make_shared<MekaStatusData>();
    group->LoadStatus();
    // The copy has to be taken between LoadStatus and ReleaseStatus. The record can then read its
    // group's values without keeping the group loaded.
    auto copy = std::make_shared<MekaStatusData>(*group->m_pStatusData);
    group->ReleaseStatus();
    return copy;
}

CUnit::CUnit(int id, int teamSlot, int commandSet, int mekaGroup, int tensionMode)
    : m_nId(id), m_nTeamSlot(teamSlot), m_nCommandSet(commandSet), m_nMekaGroupNo(mekaGroup),
      m_nTensionMode(tensionMode)
{
    m_groupStatus = CopyGroupStatus(GetMekaGroupNo());
    if ((m_groupStatus->flags & MekaFlag::Elite) != 0 && g_gameMode == GameMode::Story)
        m_nFlags |= UnitFlag::Elite;
    // A negative default becomes 0, the value that HandOver treats as possibly no algorithm.
    if (const CMekaGroup* group = FindMekaGroup(GetMekaGroupNo()))
        m_nCpuAlgorithm = std::max(group->GetDefaultCpuAlgorithm(), 0);
    // Comes after the group copy, because the status object receives this unit and GetGroupStatus
    // dereferences that copy.
    m_pStatus = std::make_unique<CUnitStatus>(this);
    m_nHp = m_pStatus->GetValue(StatusParam::MaxHp);
    for (std::unique_ptr<CAttackResultManager>& results : m_attackResults)
        results = std::make_unique<CAttackResultManager>(this);
}

CUnit::~CUnit() = default;

CUnit* CUnit::Create(int id, int teamSlot, int commandSet, int mekaGroup, int tensionMode)
{
    // The constructor is private, so std::make_shared cannot reach it. The list owns the record,
    // and the plain pointer returned is good only until the record is deleted.
    return g_unitRecords.emplace_back(new CUnit(id, teamSlot, commandSet, mekaGroup, tensionMode)).get();
}

void CUnit::Delete()
{
    // Holds the record until this function ends. The list may have the last other reference, and
    // erasing it would destroy the object while its own method is running.
    const std::shared_ptr<CUnit> self = shared_from_this();
    ReleaseLiveUnit();
    if (m_opVoice)
        m_opVoice->Release();
    for (CBattleObject& object : GetAllBattleObjects())
    {
        if (object.GetUnitRecord() == this)
            object.m_unitRecord.reset();
    }
    // Makes UnitHandle::Get return null from here on, even while someone, such as the local
    // pointer above, still shares ownership.
    m_bDeleted = true;
    std::erase(g_unitRecords, self);
}

CMeka* CUnit::GetLiveUnit() const
{
    return m_opMeka.Get();
}

void CUnit::ReleaseLiveUnit()
{
    if (m_opMeka)
        m_opMeka->Release();
    if (m_opFallen)
        m_opFallen->Release();
}

CMeka* CUnit::CreateLiveUnit(int x, int y, int z, int facing)
{
    // One record has at most one live unit, so the former one and a lying figure go first, even if
    // the creation below then fails.
    ReleaseLiveUnit();
    // A group number of -1 or -2 follows the leader or partner, so it may now resolve to another
    // group than at the last copy.
    m_groupStatus = CopyGroupStatus(GetMekaGroupNo());
    CMeka* unit = CreateMeka(*this, x, y, z, facing);
    if (unit == nullptr)
        return nullptr;
    // Must precede HandOver: the methods called there reach the new unit through m_opMeka, and
    // would change only the record if it were empty.
    m_opMeka.Set(unit);
    HandOver(*unit);
    m_nFlags |= UnitFlag::Created;
    return unit;
}

void CUnit::HandOver(CMeka& unit)
{
    m_nForce = 0;
    ApplyStatusEffects();
    // Set before the player results are renewed, as RenewPlayerResults reads the list number from
    // the live unit.
    unit.m_nWeaponListNo = m_nCommandSet;
    // A new model does not have the record's scale yet. A size effect has just overwritten
    // m_nBodyScale, so it wins over a scale set earlier.
    if (m_bBodyScaled)
        SetBodyScalePercent(m_nBodyScale);
    m_attackResults[0]->Setup(&unit, kMoveListResults, false);
    RenewPlayerResults(unit);
    if (m_bPartner)
        ApplyAsPartner(m_nSlot);
    else
        ApplyAsLeader(m_nSlot);
    unit.m_nVoiceChar = m_nVoiceChar;
    // Only a unit outside the player slots gets its algorithm here; a partner's is chosen in
    // ApplyAsPartner.
    const bool hasAlgorithm = m_nCpuAlgorithm > 0 || unit.m_pMekaGroup->GetCpuEventCount() > 0; // 0 may stand for none
    if (m_nSlot < 0 && hasAlgorithm)
        unit.SelectCpuAlgorithm(m_nCpuAlgorithm);
}

void CUnit::RenewPlayerResults(CMeka& unit)
{
    m_attackResults[1]->Renew();
    m_attackResults[1]->Setup(&unit, unit.m_nWeaponListNo, true);
}

void CUnit::Update()
{
    // Modifiers advance before the recalculation, so the final values already reflect this step.
    m_pStatus->TickModifiers();
    m_pStatus->RecalcAll();
    // A default UnitBlink has period 0, and the lower limit of 1 keeps the remainder from dividing
    // by zero. With period 8 the phase runs from 0 to 7 and starts again.
    if (IsPulsing())
        m_blink.phase = (m_blink.phase + 1) % std::max(m_blink.period, 1);
    // The flag with an empty pointer means that the live unit has gone since the last step.
    // Clearing the flag first makes the battle hear of it once per live unit.
    if (HasFlag(UnitFlag::Created) && !m_opMeka)
    {
        m_nFlags &= ~UnitFlag::Created;
        if (m_opBattle)
            m_opBattle->OnUnitRecordReleased(*this);
    }
}

int CUnit::GetHp() const
{
    return m_opMeka ? m_opMeka->m_combat.hp : m_nHp;
}

int CUnit::GetRecoverableHp() const
{
    return m_opMeka ? m_opMeka->m_combat.recoverableHp : m_nRecoverableHp;
}

int CUnit::GetForce() const
{
    return m_opMeka ? m_opMeka->m_nForce : m_nForce;
}

void CUnit::TakeBack(const CMeka& unit)
{
    m_nHp = unit.m_combat.hp;
    // kNotSet is negative, so this fills the start value while it is unset; a value of 0 or more
    // stays through later calls.
    if (m_nStartHp < 0)
        m_nStartHp = m_nHp;
    m_nRecoverableHp = unit.m_combat.recoverableHp;
    m_nForce = unit.m_nForce;
}

void CUnit::SetHp(int hp)
{
    m_nHp = hp;
    if (m_opMeka)
        m_opMeka->SetHp(hp, true);
}

void CUnit::AddHp(int delta)
{
    int change = delta;
    if (delta > 0)
    {
        // Healing is paid from the recoverable points: with 300 left, a delta of 500 heals 300 and
        // leaves 0. Damage skips this and applies in full.
        change = std::clamp(m_nRecoverableHp, 0, delta);
        m_nRecoverableHp -= change;
    }
    // The sum is made in 64 bits and saturated, then held to the maximum. There is no lower limit
    // here, so the record's value can fall below 0.
    m_nHp = std::min(Saturate(std::int64_t{m_nHp} + change), GetMaxHp());
    if (m_opMeka)
        m_opMeka->AddHp(delta, true);
}

void CUnit::SetRecoverableHp(int hp)
{
    m_nRecoverableHp = hp;
    if (m_opMeka)
        m_opMeka->m_combat.recoverableHp = hp;
}

void CUnit::SetForce(int force)
{
    m_nForce = force;
    if (m_opMeka)
        m_opMeka->m_nForce = force;
}

void CUnit::SetBaseMaxHp(int hp)
{
    m_pStatus->SetParam(StatusLayer::Base, StatusParam::MaxHp, hp);
}

int CUnit::GetMaxHp() const
{
    return m_pStatus->GetFinal(StatusParam::MaxHp);
}

int CUnit::GetQvGaugeCount() const
{
    return m_pStatus->GetFinal(StatusParam::ForceStocks);
}

int CUnit::GetHpPercent() const
{
    const int percent = MulDiv(GetHp(), 100, GetMaxHp());
    // A unit with any hit points left shows at least 1 percent: 1 of 10000 comes out as 0 and is
    // raised to 1.
    return percent == 0 && GetHp() >= 1 ? 1 : percent;
}

int CUnit::GetMekaGroupNo() const
{
    return CBattleCommon::ResolveCharNo(m_nMekaGroupNo);
}

int CUnit::GetSide() const
{
    return m_lpTeam ? m_lpTeam->GetSide(m_nTeamSlot) : Side::None;
}

int CUnit::GetLevel() const
{
    // The limits apply to the group's level only: a strength level of 0 gives 1, while a level set
    // on the record is returned as it is.
    return m_nLevel >= 0 ? m_nLevel : std::clamp(m_groupStatus->strengthLevel, 1, BATTLESTATUS::kMaxLevel);
}

std::string CUnit::GetName() const
{
    return m_name.empty() ? m_groupStatus->name : m_name;
}

int CUnit::GetGrownStat(GrownStat stat) const
{
    // Anything but Experience takes the group's ore. A stored value of 0 counts as the unit's own;
    // only a negative one falls back to the group.
    const int groups = stat == Experience ? m_groupStatus->experience : m_groupStatus->ore;
    return GrowByLevel(m_grownStats[stat] >= 0 ? m_grownStats[stat] : groups, 10, GetLevel()) / 100;
}

int CUnit::GetExciteStart() const
{
    if (m_nHeroine >= 0)
        return m_nExciteStart;
    // Each level above the first adds 100, one percentage point, for at most 75 levels. A base of
    // 2000 at level 11 gives 3000, and from level 76 on the addition stays at 7500.
    const int base = m_nExciteStart >= 0 ? m_nExciteStart : m_groupStatus->defence;
    return Saturate(std::int64_t{base} + 100 * std::min(GetLevel() - 1, 75));
}

int CUnit::GetTensionOffset() const
{
    // A mode outside 0 to 18 is treated as mode 0 and gives -13; mode 15 gives 2.
    const bool isKnown = m_nTensionMode >= 0 && m_nTensionMode <= kLastTensionMode;
    return (isKnown ? m_nTensionMode : 0) - kRelativeTension;
}

int CUnit::GetTensionLevel() const
{
    const int mode = GetTensionOffset() + kRelativeTension;
    // Modes below 8 are the level itself. Others shift twice the tension base: mode 15 with a base
    // of 2 gives 2 * 2 + 2 = 6.
    return mode < kTensionLevels ? mode : ClampTensionLevel(2 * GetTensionBase() + GetTensionOffset());
}

void CUnit::SetTensionMode(int mode)
{
    m_nTensionMode = mode;
    // The record's status must be adjusted before the live unit loads it below, or the unit would
    // take the values of the former mode.
    m_pStatus->ApplyDifficulty();
    if (CMeka* unit = GetLiveUnit())
    {
        unit->m_nTensionLevel = GetTensionOffset();
        unit->LoadUnitStatus();
    }
}

void CUnit::SetCpuAlgorithm(int algorithm)
{
    m_nCpuAlgorithm = algorithm;
    if (m_opMeka)
        m_opMeka->SelectCpuAlgorithm(algorithm);
}

void CUnit::SetBodyScalePercent(int percent)
{
    m_nBodyScale = percent;
    m_bBodyScaled = true;
    // A negative percentage is stored but leaves the model alone. Without a live unit the value
    // waits in the record until HandOver applies it.
    if (percent >= 0 && m_opMeka && m_opMeka->m_model.unit)
        m_opMeka->SetModelScale(1, percent / 100.0);
}

void CUnit::StartBlink()
{
    // This bit lies above LastSilent, so it alone makes IsPulsing true, whichever effects are set.
    m_nEffects |= UnitEffect::Any;
    m_nFlags |= UnitFlag::Elite;
    m_blink = {.color = 0x80FF, .period = 8, .phase = 0, .low = 0, .high = 256};
}

void CUnit::AddStatusEffects(std::uint32_t bits)
{
    // Bits outside Addable are dropped, Effect21 among them. Nothing changes size yet; that
    // happens in ApplyStatusEffects, which HandOver calls for each new live unit.
    m_nEffects |= bits & UnitEffect::Addable;
    if (m_nEffects != 0)
        StartBlink();
}

void CUnit::ApplyStatusEffects()
{
    for (const SizeEffect& size : kSizeEffects)
    {
        if ((m_nEffects & size.effect) != 0)
            SetBodyScalePercent(size.percent);
    }
    if ((m_nEffects & UnitEffect::Regenerates) != 0)
        m_effectDurations[Regeneration] = kEffectDuration;
    if ((m_nEffects & UnitEffect::Charges) != 0)
        m_effectDurations[AutoCharge] = kEffectDuration;
}

bool CUnit::IsEnemyEffectActive(std::uint32_t effect) const
{
    return m_opMeka && !HasFlag(UnitFlag::Heroine) && (m_nEffects & effect) != 0;
}

bool CUnit::IsEffectTimerRunning(EffectTimer timer) const
{
    if (m_effectDurations[timer] <= 0 || !m_opMeka)
        return false;
    // A unit without the Heroine flag has its duration multiplied by its recovery: 20 with a
    // recovery of 100 runs until the counter reaches 2000. The product is made in 64 bits so that
    // it cannot overflow.
    const int factor = HasFlag(UnitFlag::Heroine) ? 1 : m_pStatus->GetFinal(StatusParam::Recovery);
    return m_effectCounters[timer] < std::int64_t{m_effectDurations[timer]} * factor;
}

void CUnit::SetCharacter(int heroine)
{
    m_pStatus->ResetLayer3();
    // The former heroine decides whether group values must be restored. A unit that had none keeps
    // what it has, such as the values from InitFromEnemyTable.
    const int former = std::exchange(m_nHeroine, IsHeroine(heroine) ? heroine : -1);
    if (m_nHeroine < 0)
    {
        if (former >= 0)
            TakeGroupValues();
        return;
    }
    TakeHeroineStats(*m_pStatus, heroine);
    m_effectCounters = {};

    const HeroineStatus& own = g_battleStatus.heroines[heroine];
    const int start = MulDiv(g_battleStatus.GetSkillEffectValue(heroine, -1, SkillEffect::Defence) + own.excite, 20, 1);
    // In hundredths of a percent, held between 0 and 10000. A sum of 150 gives 3000, or 30
    // percent; 500 and above give 10000.
    m_nExciteStart = start > 9996 ? 10000 : std::max(start, 0);
    m_nExciteBase = g_battleStatus.GetSkillEffectValue(heroine, -1, SkillEffect::ExciteBase) + own.exciteBase;
}

// In place of a heroine's.
void CUnit::TakeGroupValues()
{
    m_pStatus->LoadBase();
    // A negative value makes GetExciteStart use the group's defence again.
    m_nExciteStart = -1;
    m_nExciteBase = kGroupExciteBase;
}

void CUnit::InitFromEnemyTable(int row, int level)
{
    m_nLevel = level;
    const EnemyUnitInfoRow* enemy = FindEnemy(row);
    if (enemy == nullptr)
        return;
    SetCpuAlgorithm(enemy->variant);
    m_name = enemy->unitFile;
    m_nExciteStart = enemy->exciteStart;
    m_grownStats = enemy->stats;
    // At level 10, 500 points per level and a base of 2000 make 7000.
    SetBaseMaxHp(Saturate(std::int64_t{level} * enemy->hpPerLevel + enemy->baseHp));
    // GetMaxHp reads the final values, so they must be recomputed before the unit is filled up to
    // the new maximum.
    m_pStatus->RecalcAll();
    SetHp(GetMaxHp());
    SetRecoverableHp(0);
    if (CMeka* unit = GetLiveUnit())
    {
        unit->LoadUnitStatus();
        unit->LoadModel(m_name);
    }
}

void CUnit::ApplyAsLeader(int slot)
{
    if (slot >= kPlayerSlots)
        return;
    m_nSlot = slot;
    if (slot >= 0)
        SetCharacter(GetHeroineInBattle(0));
    m_pStatus->RecalcAll();
    if (slot >= 0 && g_gameMode == GameMode::Checker)
    {
        SetHp(GetMaxHp());
        SetRecoverableHp(0);
    }
    // The new character's maximum may be lower than the points carried over. Outside checker mode
    // the unit keeps its damage and is not refilled.
    m_nHp = std::min(m_nHp, GetMaxHp());

    CMeka* unit = GetLiveUnit();
    if (unit == nullptr)
        return;
    RenewPlayerResults(*unit);
    unit->SetControlType(slot >= 0 ? ControlType::Player : ControlType::Computer);
    unit->m_nInputSource = slot;
    m_nFlags = slot >= 0 ? m_nFlags | UnitFlag::Heroine : m_nFlags & ~UnitFlag::Heroine;
    if (slot >= 0)
    {
        // ApplyAsPartner does nothing for a slot whose entry here is empty, so the leader must
        // have a live unit before the partner is applied.
        g_playerUnits[slot].Set(unit);
        if (!IsHudBattle() && HasBattleRules())
            unit->RefreshGauge();
    }
    unit->LoadUnitStatus();
}

void CUnit::ApplyAsPartner(int slot)
{
    if (slot >= kPlayerSlots || (slot >= 0 && !g_playerUnits[slot]))
        return;
    m_nSlot = slot;
    m_bPartner = slot >= 0;
    if (slot >= 0)
    {
        SetCharacter(GetHeroineInBattle(1));
        // Has to follow SetCharacter, which writes the pair's affinity here, and precede
        // RecalcAll, which brings the change into the final values.
        m_pStatus->SetParam(StatusLayer::Base, StatusParam::Trust, kPartnerTrust);
    }
    m_pStatus->RecalcAll();
    // Unlike a leader, a partner starts with full hit points each time this runs.
    SetHp(GetMaxHp());
    SetRecoverableHp(0);

    CMeka* unit = GetLiveUnit();
    if (unit == nullptr)
        return;
    RenewPlayerResults(*unit);
    unit->SetControlType(slot >= 0 ? ControlType::Partner : ControlType::Computer);
    if (slot >= 0)
    {
        // The group lists an algorithm for each leading heroine; a negative entry leaves the
        // present one in place.
        if (const int leader = GetHeroineInBattle(0); IsHeroine(leader) && m_groupStatus->partnerCpu[leader] >= 0)
            SetCpuAlgorithm(m_groupStatus->partnerCpu[leader]);
        g_partnerUnits[slot].Set(unit);
        g_playerUnits[slot]->SetPartner(unit);
        SetNaviChar(m_nHeroine);
    }
    unit->LoadUnitStatus();
}

void CUnit::SetMechaGroup(int group)
{
    m_nMekaGroupNo = group;
    m_groupStatus = CopyGroupStatus(GetMekaGroupNo());
    // The base is reloaded from the new group before difficulty is applied to it. This also
    // overwrites a heroine's stats, which the last step puts back for a unit in a player slot.
    m_pStatus->LoadBase();
    m_pStatus->ApplyDifficulty();
    m_pStatus->ResetLayer3();
    m_bPartner ? ApplyAsPartner(m_nSlot) : ApplyAsLeader(m_nSlot);
}

// The numbers between the partner flag and the name, in the order of a save.
template <class Record, class Visit>
void CUnit::VisitNumbers(Record& record, Visit visit)
{
    // Save passes a const record and Load a writable one, so a single list keeps both in the same
    // order. Adding, removing or moving an entry changes the save layout.
    for (auto* number :
         {&record.m_nTeamSlot, &record.m_nCommandSet, &record.m_nMekaGroupNo, &record.m_nTensionMode,
          &record.m_nVoiceChar, &record.m_nCpuAlgorithm, &record.m_nHp, &record.m_nRecoverableHp, &record.m_nForce,
          &record.m_nStartHp, &record.m_nKillerId, &record.m_nDefeaterId, &record.m_nBodyScale, &record.m_nFlight,
          &record.m_nExciteBase, &record.m_nExciteRate, &record.m_nLevel})
        visit(*number);
}

void CUnit::Save(CFile& file) const
{
    file.WriteInt(kRecordVersion);
    file.WriteDword(m_nEffects);
    file.WriteInt(m_nId);
    file.WriteInt(m_nSlot);
    file.WriteBool(m_bPartner);
    VisitNumbers(*this, [&](int number) { file.WriteInt(number); });
    file.WriteString(m_name);
    for (const int stat : m_grownStats)
        file.WriteInt(stat);
    file.WriteInt(m_nExciteStart);
    file.WriteWord(static_cast<std::uint16_t>(m_nFlags));
    m_pStatus->SaveStatus(file);
    // Tells Load whether the live unit's own data follows.
    file.WriteInt(m_opMeka ? 1 : 0);
    if (m_opMeka)
        m_opMeka->Save(file);
}

void CUnit::Load(CFile& file)
{
    ReleaseLiveUnit();
    file.ReadInt();
    m_nEffects = file.ReadDword();
    // The pulse is not saved, so it starts over from the effect bits. The flags this sets are
    // replaced by the saved ones further down.
    if (m_nEffects != 0)
        StartBlink();
    m_nId = file.ReadInt();
    m_nSlot = file.ReadInt();
    m_bPartner = file.ReadBool();
    VisitNumbers(*this, [&](int& number) { number = file.ReadInt(); });
    m_bBodyScaled = m_nBodyScale != 100;
    file.ReadString(m_name);
    for (int& stat : m_grownStats)
        stat = file.ReadInt();
    m_nExciteStart = file.ReadInt();
    m_nFlags = file.ReadWord();
    m_pStatus->LoadStatus(file);
    const bool isLive = file.ReadInt() != 0;

    // Checked before anything is built from the values read. A damaged record and a failed read
    // leave by the same return, without a live unit.
    if (!IsValid())
        file.SetFailed();
    if (file.HasFailed())
        return;
    m_groupStatus = CopyGroupStatus(GetMekaGroupNo());
    if (!isLive)
        return;
    // The position is only provisional, as the unit then reads its own state. If none can be made,
    // its data would stay unread in the stream, so loading fails.
    if (CMeka* unit = CreateLiveUnit(0, 0, 0, 0))
        unit->Load(file);
    else
        file.SetFailed();
}

bool CUnit::IsValid() const
{
    // A negative slot is valid and means none. A unit whose team is missing has no side and fails
    // here.
    return m_nSlot < kPlayerSlots && FindMekaGroup(GetMekaGroupNo()) != nullptr && GetSide() != Side::None;
}
