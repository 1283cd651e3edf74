/*
 * Carries values between the party status, which outlasts a fight, and the units and records that
 * fight with them. Hit points are taken over by TakeHp and given back by KeepHp; experience goes
 * straight to the heroines through ShareExperience. The gains of a running battle are only summed
 * up here, in m_gains.
 */
#include "battle/unit/PartyInBattle.h"

#include "battle/rule/BattleManager.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpUnit.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"

#include <algorithm>

namespace
{
using CBattleCommon::g_battleStatus;

void Add(int& counter, int amount)
{
    // Adding in 64 bits first lets the sum saturate instead of overflowing.
    counter = Saturate(std::int64_t{counter} + amount);
}

int GetPlayersSkill(int effect)
{
    const CMeka* player = GetPlayerUnit();
    return player != nullptr ? player->GetSkill(effect) : 0;
}

void GiveExperience(int heroine, int amount, std::vector<int>& risen)
{
    const int before = g_battleStatus.heroines[heroine].level;
    g_battleStatus.AddExp(heroine, amount);
    // AddExp may raise several levels at once, and each needs its own growth: from level 3 to 5,
    // AddGrowth runs twice and the heroine is listed twice.
    for (int level = before; level < g_battleStatus.heroines[heroine].level; ++level)
    {
        g_battleStatus.AddGrowth(heroine);
        risen.push_back(heroine);
    }
}
} // namespace

void ApplyToUnit(CMeka* unit)
{
    if (unit == nullptr)
        unit = GetPlayerUnit();
    const int heroine = GetHeroineInBattle(0);
    if (unit == nullptr || !IsHeroine(heroine))
        return;
    const HeroineStatus::Assignment& kept = g_battleStatus.heroines[heroine].assignment;

    CUnit& record = unit->GetRecord();
    // The character comes first, because TakeHp finds the heroine by the record's m_nHeroine.
    record.SetCharacter(heroine);
    TakeHp(record);
    // A negative kept value means that there is none, and the unit's own stands; the same holds
    // for excite below.
    if (kept.force >= 0)
        record.SetForce(kept.force);
    unit->LoadUnitStatus();
    if (kept.excite >= 0)
        unit->SetExcite(kept.excite);
    if (unit->m_model.unit)
    {
        GetCostumeManager().ApplyCostume(*unit->m_model.unit, heroine);
        unit->ApplyDefaultBodyScale();
    }
}

void TakeHp(CUnit& record)
{
    if (!IsHeroine(record.m_nHeroine))
        return;
    const HeroineStatus& own = g_battleStatus.heroines[record.m_nHeroine];
    // A negative stored value stands for full health. Others are held between 1 and the maximum,
    // so a stored 0 comes back as 1.
    record.SetHp(own.currentHp < 0 ? record.GetMaxHp() : std::clamp(own.currentHp, 1, record.GetMaxHp()));
    record.SetRecoverableHp(own.GetRecoverableHp());
}

void KeepHp(const CUnit& record)
{
    // Full health is stored as -1 rather than as a number, so it stays full when the maximum
    // grows: 500 of 500 comes back as 550 of 550.
    const bool isWell = record.GetHp() >= record.GetMaxHp();
    g_battleStatus.SetHp(record.m_nHeroine, isWell ? -1 : record.GetHp(), record.GetRecoverableHp());
}

void ChangePlayer(CUnit& record, int charNo)
{
    record.SetMechaGroup(charNo);
    // Full health serves those for whom TakeHp does nothing: strangers, partners and records
    // without a slot.
    record.SetHp(record.GetMaxHp());
    record.SetRecoverableHp(0);
    if (record.m_nSlot >= 0 && !record.m_bPartner)
        TakeHp(record);
}

void ChangeHp(CUnit& record, int hp)
{
    record.SetHp(hp);
    // While a live unit exists, the party status is left alone.
    if (!record.GetLiveUnit() && !record.m_bPartner)
        KeepHp(record);
}

std::vector<int> ShareExperience(int heroine, int amount)
{
    std::vector<int> risen;
    if (amount < 1 || !IsHeroine(heroine))
        return risen;
    // Outside a fight and in practice the plain amount is given, without skills or a partner's
    // share.
    if (!IsHudBattle() || g_battleMode == BattleMode::Practice)
    {
        GiveExperience(heroine, amount, risen);
        return risen;
    }

    const auto skill = [](int owner, int effect) { return g_battleStatus.GetSkillEffectValue(owner, -1, effect); };
    GiveExperience(heroine, Percent(amount, 100 + skill(heroine, SkillEffect::Experience)), risen);
    const int partner = GetPartnerUnit() ? GetPartnerUnit()->GetHeroine() : -1;
    if (heroine != g_battleStatus.battleLeader || !IsHeroine(partner))
        return risen;
    // The partner's share is taken from the plain amount, not from the one the leader's skill has
    // raised. With a share of 10 percent, 5 points still give her 1.
    const int share = skill(heroine, SkillEffect::PartnerExperience) + skill(partner, SkillEffect::ExperienceAlongside);
    if (share > 0)
        GiveExperience(partner, std::max(Percent(amount, share), 1), risen);
    return risen;
}

void AddBattleGainWithTrust(int experience)
{
    if (!m_opBattle)
        return;
    // An affinity of 3 and a skill of 5 make 35 percent: of 100 points the leader gets 100 and the
    // partner 35.
    const int share = g_battleStatus.GetPairAffinity(GetHeroineInBattle(0), GetHeroineInBattle(1)) * 10 +
                      GetPlayersSkill(SkillEffect::PartnerExperience);
    Add(m_opBattle->m_gains.expLeader, experience);
    Add(m_opBattle->m_gains.expPartner, Percent(experience, share));
}

void AddBattleGainBoosted(int libido)
{
    // The skill comes on top of 100 percent, so without a player or the skill the amount is
    // unchanged.
    if (m_opBattle)
        Add(m_opBattle->m_gains.libido, Percent(libido, GetPlayersSkill(SkillEffect::Libido) + 100));
}

void AddBattleBonusPoints(int trust)
{
    if (m_opBattle && IsHeroine(GetHeroineInBattle(0)) && IsHeroine(GetHeroineInBattle(1)))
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
