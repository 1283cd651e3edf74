/*
 * Takes hit points from a unit hurt by the floor, and gives some back to the heroines when the
 * leader changes areas. TakeFloorDamage changes the battle record first, then has the leader speak
 * and starts the hit motion; Recover later reads the same record to choose between recovering and
 * lying down. A unit without a record goes through the motions but loses nothing. HealParty works
 * on g_battleStatus for all heroines and then turns to the leader's own record.
 */
#include "adv/scene/sound/Voice.h"
#include "base/Random.h"
#include "battle/unit/Damage.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitStatus.h"
#include "engine/platform/sound/WaveManager.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/Unit.h"
#include "game/party/BattleStatus.h"
#include "state/ControllerState.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace fieldmap
{
namespace
{

constexpr int kFloorDamage = 100;

// Files whose names differ in their last number.
struct Lines
{
    const char* stem;
    int first;
    int last;

    // Both ends are included: 33 to 36 gives Rand() % 4, so four files. The number is not padded,
    // so stems for numbers like 01 end in a 0 of their own and only work up to 9.
    std::string Draw() const { return stem + std::to_string(first + Rand() % (last - first + 1)); }
};

struct HurtLines
{
    Lines hurt;
    Lines collapsed;
};

// Indexed by heroine, so the rows must keep the order of the heroine numbers.
constexpr HurtLines kHurtLines[kHeroineCount] = {
    {{"Kogeki_Soriha_", 33, 36}, {"Kogeki_Soriha_", 46, 48}},
    {{"Kogeki_Miruse_", 26, 28}, {"Kogeki_Miruse_", 35, 36}},
    {{"Kogeki_Tavina_", 26, 28}, {"Kogeki_Tavina_", 35, 36}},
    {{"Kogeki_Yomeli_", 26, 28}, {"Kogeki_Yomeli_", 35, 36}},
    {{"Kogeki_Kaseri_", 26, 28}, {"Kogeki_Kaseri_", 35, 36}},
    {{"Kogeki_Rinoha_08_0", 1, 3}, {"Kogeki_Rinoha_12_0", 1, 2}},
    {{"Battle_uro_I_14_0", 1, 3}, {"Battle_uro_I_18_0", 1, 2}},
};
constexpr HurtLines kDiraviHurtLines{{"Kogeki_Tornis_", 20, 21}, {"Kogeki_Tornis_", 24, 25}};

// What the partner (row) calls when the leader (column) has collapsed.
constexpr const char* kCalls[][kHeroineCount] = {
    {nullptr, "Kogeki_Soriha_49", "Kogeki_Soriha_50", "Kogeki_Soriha_52", "Kogeki_Soriha_53", "Kogeki_Soriha_51",
     "Battle_soriha_I_08_01"},
    {"Kogeki_Miruse_37", nullptr, "Kogeki_Miruse_38", "Kogeki_Miruse_40", "Kogeki_Miruse_41", "Kogeki_Miruse_39",
     "Battle_miruse_I_07_01"},
    {"Kogeki_Tavina_37", "Kogeki_Tavina_38", nullptr, "Kogeki_Tavina_39", "Kogeki_Tavina_41", "Kogeki_Tavina_40",
     "Battle_Tavina_I_07_01"},
    {"Kogeki_Yomeli_37", "Kogeki_Yomeli_38", "Kogeki_Yomeli_39", nullptr, "Kogeki_Yomeli_41", "Kogeki_Yomeli_40",
     "Battle_yomeli_I_07_01"},
    {"Kogeki_Kaseri_37", "Kogeki_Kaseri_38", "Kogeki_Kaseri_40", "Kogeki_Kaseri_39", nullptr, "Kogeki_Kaseri_41",
     "Battle_kaseri_I_07_01"},
    {"Kogeki_Rinoha_13_01", "Kogeki_Rinoha_13_02", "Kogeki_Rinoha_13_04", "Kogeki_Rinoha_13_03", "Kogeki_Rinoha_13_05",
     nullptr, "Battle_rinoha_I_07_01"},
    {"Battle_uro_I_19_01", "Battle_uro_I_19_02", "Battle_uro_I_19_03", "Battle_uro_I_19_05", "Battle_uro_I_19_06",
     "Battle_uro_I_19_04", nullptr},
    {"Kogeki_Tornis_20", "Kogeki_Tornis_21", "Kogeki_Tornis_24", "Kogeki_Tornis_25", nullptr, nullptr, nullptr},
};

void Speak(int heroine, const std::string& line, CObject& at)
{
    if (g_fieldMapManager && IsVoiceSwitchedOn(CharNoFromHeroineIndex(heroine)))
        g_fieldMapManager->CreateSe(LoadSoundOggOrWav(line), &at, false);
}

} // namespace

void CUnit::TakeFloorDamage()
{
    ::CUnit* record = FindBattleRecord();
    if (record)
    {
        // The share is taken from the full damage, even when fewer hit points are left: at 60 the
        // unit drops to 0, not -40, but the recoverable part still counts 100.
        const int recoverable = GetRecoverableShare(kFloorDamage, record->m_pStatus->GetFinal(StatusParam::Recovery));
        record->SetHp(std::max(record->GetHp() - kFloorDamage, 0));
        record->SetRecoverableHp(record->GetRecoverableHp() + recoverable);
        KeepHp(*record);
    }
    // This has to follow the change of the record, since zero hit points choose the line for a
    // collapse.
    if (CheckUnitFlag())
        SpeakOfDamage(record && record->GetHp() == 0);
    // A hit motion that is already playing goes on, so repeated damage does not keep throwing it
    // back to its start.
    if (m_motion != Motion::Hit)
        PlayMotion(Motion::Hit);
    m_state = State::Hurt;
}

// Only here does a collapse become visible, after the hit. Without a record the unit always
// recovers.
void CUnit::Recover()
{
    const ::CUnit* record = FindBattleRecord();
    const bool hasCollapsed = record && record->GetHp() < 1;
    PlayMotion(hasCollapsed ? Motion::Down : Motion::Recover);
    m_state = hasCollapsed ? State::Down : State::Recovering;
}

void CUnit::SpeakOfDamage(bool hasCollapsed)
{
    const int heroine = m_lpStatus->m_nEnemyNo;
    if (!IsHeroine(heroine))
        return;
    const HurtLines& lines = g_gameMode == GameMode::Diravi ? kDiraviHurtLines : kHurtLines[heroine];
    Speak(heroine, (hasCollapsed ? lines.collapsed : lines.hurt).Draw(), *this);

    // The partner may be missing, which the range check catches, and null entries mean that there
    // is no call, as where partner and leader would be the same heroine. The call sounds from the
    // leader's place.
    const int partner = GetPartyHeroine(UnitKind::Partner);
    if (hasCollapsed && partner >= 0 && partner < std::ssize(kCalls) && kCalls[partner][heroine])
        Speak(partner, kCalls[partner][heroine], *this);
}

// Those who rest regain more.
void HealParty(const CUnit& leader)
{
    const int leading = leader.GetStatus().m_nEnemyNo;
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
    {
        const HeroineStatus& status = g_battleStatus.heroines[heroine];
        const bool rests = heroine != leading && heroine != GetPartyHeroine(UnitKind::Partner);
        // In whole numbers: a resting heroine with a recovery of 23 gets 23 / 5 + 5 = 9 on top of
        // the skill's value.
        const int amount = g_battleStatus.GetSkillEffectValue(heroine, -1, FieldSkill::HealOnTheWay) +
                           (rests ? status.recovery / 5 + 5 : 0);
        // A heroine without hit points is passed over, so walking on does not revive her.
        if (status.GetHp() > 0)
            g_battleStatus.TransferReserve(heroine, amount);
    }
    if (::CUnit* record = leader.FindBattleRecord(); record && record->GetHp() > 0)
        TakeHp(*record);
}

} // namespace fieldmap
