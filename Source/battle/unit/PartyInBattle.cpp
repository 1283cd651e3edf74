#include "battle/unit/PartyInBattle.h"

#include "battle/rule/BattleManager.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Meka.h"
#include "battle/unit/SkillEffect.h"
#include "battle/unit/Unit.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "game/party/BattleStatus.h"

#include <algorithm>

namespace
{
using CBattleCommon::g_battleStatus;

void Add(int& counter, int amount)
{
    counter = Saturate(std::int64_t{counter} + amount);
}

int GetPlayersSkill(int effect)
{
    const CMeka* player = GetPlayerUnit();
    return player != nullptr ? player->GetSkill(effect) : 0;
}
} // namespace

void ApplyToUnit(CMeka* unit)
{
    if (unit == nullptr)
        unit = GetPlayerUnit();
    if (unit == nullptr || !IsHeroine(g_battleStatus.leader))
        return;
    const HeroineStatus& own = g_battleStatus.heroines[g_battleStatus.leader];
    const HeroineStatus::Assignment& kept = own.assignment;

    CUnit& record = unit->GetRecord();
    record.SetCharacter(g_battleStatus.leader);
    const int hp = kept.hp >= 0 ? kept.hp : own.currentHp;
    record.SetHp(hp >= 0 ? std::clamp(hp, 1, record.GetMaxHp()) : record.GetMaxHp());
    record.SetRecoverableHp(std::max(own.reserveHp, 0));
    if (kept.force >= 0)
        record.SetForce(kept.force);
    unit->LoadUnitStatus();
    if (kept.excite >= 0)
        unit->SetExcite(kept.excite);
    if (unit->m_model.unit)
    {
        GetCostumeManager().ApplyCostume(*unit->m_model.unit, g_battleStatus.leader);
        unit->ApplyDefaultBodyScale();
    }
}

void AddBattleGainWithTrust(int experience)
{
    if (!m_opBattle)
        return;
    const int share = g_battleStatus.GetPairAffinity(g_battleStatus.leader, g_battleStatus.partner) * 10 +
                      GetPlayersSkill(SkillEffect::PartnerExperience);
    Add(m_opBattle->m_gains.expLeader, experience);
    Add(m_opBattle->m_gains.expPartner, Percent(experience, share));
}

void AddBattleGainBoosted(int libido)
{
    if (m_opBattle)
        Add(m_opBattle->m_gains.libido, Percent(libido, GetPlayersSkill(SkillEffect::Libido) + 100));
}

void AddBattleBonusPoints(int trust)
{
    if (m_opBattle && IsHeroine(g_battleStatus.leader) && IsHeroine(g_battleStatus.partner))
        Add(m_opBattle->m_gains.trust, trust);
}

void PushBattleResultItem(int id, int level)
{
    if (m_opBattle)
        m_opBattle->m_gains.items.push_back({id, level});
}

void PushBattleUnitRecord(const CMeka& defeated)
{
    // An enemy's algorithm and the pattern of its icon are one column of the enemy table.
    g_battleStatus.battleUnits.push_back({defeated.m_nMekaGroupNo, defeated.GetRecord().m_nCpuAlgorithm, -1});
}
