/*
 * Works out how strong a hit is and how much of it a target takes. CalcAttackPower turns the power
 * term of a hit into a number, from the attacker's status or from the current hit points of either
 * side. CMeka::ModifyDamage takes a power through a chain of integer steps, each fed with the
 * result of the one before: side, level, party bonuses, attack and defence values, low health and
 * helplessness. GetComboRate and GetGuardRate give separate percentages that ModifyDamage does not
 * apply itself. Taking the result off the hit points is left to the callers.
 */
#include "battle/unit/Damage.h"

#include "battle/motion/DownMotions.h"
#include "battle/rule/BattleRoster.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitStatus.h"
#include "battle/unit/WeakPoint.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "waza/event/EventVal.h"
#include "waza/event/fight/EventHit.h"
#include "waza/unit/MekaStatus.h"
#include "waza/unit/MekaWazaGroup.h"

#include <algorithm>

namespace
{
using CBattleCommon::g_battleStatus;

constexpr int kBurstCategory = 1;
constexpr int kWeaponAttack = 0;
constexpr int kPiercingAttack = 3; // a burst move of this type counts as any other ability
// Percent of the power that is left for a target on any side but the enemy's: 200 becomes 60.
constexpr int kPlayerSideRate = 30;
constexpr int kLevelBand = 5;

// Percent of an enemy's attack on the two easiest difficulties.
constexpr int kEasyAttackRates[] = {35, 70};

// `percent` more, or with a negative number less.
int Raise(int value, int percent)
{
    // The sum is made in 64 bits so that a huge percentage cannot overflow. With -25 a value of
    // 200 becomes 150; below -100 the result would turn negative.
    return Percent(value, Saturate(std::int64_t{percent} + 100));
}

// Positive when the attacker is the higher one. The level is that of the unit acting through the
// object, so a work counts with its owner's level.
int GetLevelDifference(const CBattleObject& attacker, const CMeka& target)
{
    return CBattleCommon::GetUnitLevel(GetActingUnit(attacker)) - CBattleCommon::GetUnitLevel(&target);
}

// A partner's move stands for a place of her chain, which may be empty: then the first filled one counts.
int FindFilledPlace(int heroine, int slot)
{
    const auto isFilled = [&](int place) { return g_battleStatus.ResolveEquipSet(heroine, place) >= 0; };
    if (!IsChainSlot(slot) || isFilled(slot))
        return slot;
    // The search stays within the same chain, ground or air, but begins at its first place, so an
    // empty third place can be answered by the first. If the whole chain is empty, the slot comes
    // back unchanged.
    const int first = slot < CommandSlot::Air ? CommandSlot::Ground : CommandSlot::Air;
    for (int place = first; place < first + CommandSlot::ChainLength; ++place)
    {
        if (isFilled(place))
            return place;
    }
    return slot;
}

// Records with a heroine number take their attack from the equipped technique, others from the
// move's base attack scaled by level. Without a unit record it is 0.
int GetBaseAttack(const CBattleObject& attacker)
{
    const CUnit* record = attacker.GetUnitRecord();
    if (record == nullptr)
        return 0;
    if (record->m_nHeroine >= 0)
    {
        // A partner's command is a move record, which names the technique slot that it stands for.
        const auto waza = attacker.IsPartner() ? attacker.GetWazaData() : nullptr;
        const int slot =
            waza ? FindFilledPlace(record->m_nHeroine, waza->partnerEquipNo) : attacker.m_combat.commandSlot;
        return std::max(g_battleStatus.GetEquipSetRecord(record->m_nHeroine, slot).attack, 0);
    }
    const auto waza = attacker.GetWazaData();
    const int attack = waza ? ScaledAttackPower(waza->baseAttack, record->GetLevel()) / 100 : 0;
    const int difficulty = GetGameLevel();
    // The range check guards the table lookup. At difficulty 1 an enemy attack of 200 becomes 140;
    // from 2 upwards it stays whole.
    const bool isEased = !IsOfParty(attacker) && difficulty >= 0 && difficulty < std::ssize(kEasyAttackRates);
    return isEased ? Percent(attack, kEasyAttackRates[difficulty]) : attack;
}

// Charge, partnership and the kind of enemy.
int ApplyPartyBonuses(int damage, const CBattleObject& attacker, const CMeka& target)
{
    const int chargeBonus = IsOfParty(attacker) ? GetSkillOf(attacker, SkillEffect::ChargeDamage) : 0;
    // The bonus is itself a share of the charge: a charge of 50 with a skill of 40 gives 20
    // percent more, so 200 becomes 240.
    if (chargeBonus > 0 && attacker.GetChargeValue() > 0)
        damage = Raise(damage, Percent(attacker.GetChargeValue(), chargeBonus));

    const CMeka* owner = GetActingUnit(attacker);
    // The skill is read from the unit that the partner belongs with, not from the partner.
    if (owner != nullptr && owner->IsPartner() && owner->m_opPartner)
        damage = Raise(damage, owner->m_opPartner->GetSkill(SkillEffect::PartnerDamage));

    for (int effect = SkillEffect::FirstTypeDamage; effect <= SkillEffect::LastTypeDamage; ++effect)
    {
        // Bit n of the group flags goes with effect FirstTypeDamage + n. A target with several
        // bits set gets the bonuses on top of each other: two of 10 percent turn 100 into 121.
        if ((target.GetStatusData().groupFlags >> (effect - SkillEffect::FirstTypeDamage) & 1) != 0 &&
            IsOfParty(attacker))
            damage = Raise(damage, GetSkillOf(attacker, effect));
    }
    return damage;
}

int ApplyCommandBonus(int damage, const CBattleObject& attacker, int heroine)
{
    struct Bonus
    {
        int firstSlot;
        int lastSlot;
        int effect;
    };
    // The ranges overlap on purpose of the lookup: slot 10 gets both the chain and the air bonus,
    // slot 14 just the air one. A negative resolved slot matches no range.
    constexpr Bonus kBonuses[] = {
        {0, 5, SkillEffect::ChainDamage},           {6, 7, SkillEffect::SingleDamage},
        {8, 13, SkillEffect::ChainDamage},          {8, 15, SkillEffect::AirDamage},
        {16, 17, SkillEffect::DoubleDamage},        {18, 18, SkillEffect::FirstAbilityDamage},
        {19, 19, SkillEffect::SecondAbilityDamage}, {20, 20, SkillEffect::BurstDamage},
    };
    const int slot = g_battleStatus.ResolveEquipSet(heroine, attacker.m_combat.commandSlot);
    for (const Bonus& bonus : kBonuses)
    {
        if (slot >= bonus.firstSlot && slot <= bonus.lastSlot)
            damage = Raise(damage, GetSkillOf(attacker, bonus.effect));
    }
    return damage;
}

int ApplyAttackValues(int damage, const CBattleObject& attacker, const CMekaWazaGroup& waza, const CMeka& target)
{
    const CUnit* record = attacker.GetUnitRecord();
    if (record == nullptr)
        return damage;
    const bool isWeapon = waza.attackType == kWeaponAttack;
    const int attack = record->m_pStatus->GetFinal(isWeapon ? StatusParam::WeaponAttack : StatusParam::AbilityAttack);
    if (target.GetSide() == Side::Enemy)
    {
        // An attack value of 90 leaves the damage as it is.
        damage = Percent(damage, Saturate(std::int64_t{attack} + 10));
    }
    else if (target.GetSide() == Side::Player && isWeapon)
    {
        // Against the player side an attack value of 70 halves the damage: (70 + 30) / 200. The
        // correction for repeated commands is applied on top.
        damage = MulDiv(damage, Saturate(std::int64_t{attack} + 30), 200);
        if (const CMeka* owner = GetActingUnit(attacker))
            damage = Percent(damage, owner->GetResults().GetCorrectionRate(attacker.m_combat.commandSlot));
    }
    else if (target.GetSide() == Side::Player)
    {
        // A burst against the player side uses a fixed rate in place of the attack value; other
        // abilities use that value as a plain percentage.
        const int burstRate = target.GetRecord().HasFlag(UnitFlag::Elite) ? 200 : 600;
        damage = Percent(damage, waza.category == kBurstCategory ? burstRate : attack);
    }
    return IsOfParty(attacker) ? ApplyCommandBonus(damage, attacker, record->m_nHeroine) : damage;
}

int ApplyDefenceValues(int damage, const CBattleObject& attacker, const CMekaWazaGroup& waza, const CMeka& target)
{
    // The defence values are the percentage let through, so a lower number protects better. Weapon
    // attacks end here and skip the ability and burst steps.
    if (waza.attackType == kWeaponAttack)
        return Percent(damage, target.GetStatusParam(StatusParam::WeaponDefence));
    if (target.GetSide() == Side::Player)
        damage = Percent(damage, target.GetStatusParam(StatusParam::AbilityDefence));
    if (waza.category != kBurstCategory || waza.attackType == kPiercingAttack)
        return damage;

    if (target.GetSide() == Side::Enemy && target.GetRecord().HasFlag(UnitFlag::Elite))
        damage = Percent(damage, 75);
    if (target.IsHeroine())
        damage = Percent(damage, std::max(100 - GetSkillOf(attacker, SkillEffect::BurstDefence), 5));
    return damage;
}

int GetLevelRate(const CBattleObject& attacker, const CMeka& target)
{
    // The limit keeps the products below far from overflowing; the results are capped long before
    // it.
    const int lead = std::clamp(GetLevelDifference(attacker, target), -1000, 1000);
    if (target.GetSide() == Side::Player)
        return std::clamp(100 + 5 * lead, 100, 200);
    if (target.GetSide() != Side::Enemy)
        return 100;
    // Against an enemy, 5 levels below gives 90 percent, and from 13 below it stays at 75. 10
    // levels above gives 120 for an elite and 180 for others, with both caps reached at 25 levels.
    if (lead < 0)
        return std::max(100 + 2 * lead, 75);
    return target.GetRecord().HasFlag(UnitFlag::Elite) ? std::min(100 + 2 * lead, 150) : std::min(100 + 8 * lead, 300);
}

// Guts take more and more away below half of the hit points.
int ApplyPinchGuard(int damage, const CMeka& target)
{
    const int health = MulDiv(target.m_combat.hp, 100, target.m_combat.maxHp);
    if (health >= 50)
        return damage;
    // The cut grows as health falls: at 20 percent health with 60 guts it is 30 * 60 / 50 = 36
    // percent. The limit of 100 keeps damage from turning into healing.
    const int cut = std::min(MulDiv(50 - health, target.GetStatusParam(StatusParam::Guts), 50), 100);
    return Saturate(std::int64_t{damage} - Percent(damage, cut));
}

int ApplyHelplessness(int damage, const CBattleObject& attacker, const CEventHit& hit, const CMeka& target)
{
    // IsDown comes first because the down motion is read only for a unit that is down. During the
    // impact itself the target does not yet count as lying.
    if (target.IsDown() && target.GetMotion<CMotionDown>().m_nSubState != CMotionDown::Impact)
    {
        // A negative rate counts as 0, so such a hit does nothing to a lying unit.
        damage = Percent(damage, std::max(hit.downRate, 0));
        if (IsOfParty(attacker))
            damage = Raise(damage, GetSkillOf(attacker, SkillEffect::DownDamage));
        if (target.IsHeroine())
            damage = Percent(damage, std::max(100 - target.GetSkill(SkillEffect::DownDefence), 1));
    }
    if (target.m_spWeakPoint->GetState() == CWeakPoint::State::Broken && IsOfParty(attacker))
        damage = Raise(damage, GetSkillOf(attacker, SkillEffect::BrokenWeakPointDamage));
    if (target.IsBroken() && target.IsHeroine())
        damage = Percent(damage, std::clamp(100 - target.GetBaseSkill(SkillEffect::BrokenDefence), 0, 100));
    return damage;
}
} // namespace

bool IsHeavy(const CEventHit& hit)
{
    return hit.level >= 2;
}

bool IsBurstMove(const CBattleObject& attacker)
{
    // Piercing moves of the burst category count here too, unlike in ApplyDefenceValues.
    const auto waza = attacker.GetWazaData();
    return waza && waza->category == kBurstCategory;
}

bool IsOfParty(const CBattleObject& object)
{
    return object.IsHeroine() || object.IsPartner();
}

LevelBand GetLevelBand(const CBattleObject& attacker, const CMeka& target)
{
    const int lead = GetLevelDifference(attacker, target);
    // A lead of exactly 5 is already Stronger and -5 already Weaker; -4 to 4 is Even.
    return lead >= kLevelBand ? LevelBand::Stronger : lead <= -kLevelBand ? LevelBand::Weaker : LevelBand::Even;
}

int CalcStatusAttackPower(int percent, const CBattleObject& attacker, const CBattleObject& receiver)
{
    const CMeka* unit = AsUnit(&receiver);
    // Defence is in hundredths of a percent: 2500 lets 75 percent pass, and at least 5 percent
    // gets through however high it is. A receiver that is not a unit has no defence, so a base
    // attack of 400 passes whole.
    const int passing = std::max((10000 - (unit != nullptr ? unit->m_nDefence : 0)) / 100, 5);
    return Percent(Percent(GetBaseAttack(attacker), passing), percent);
}

int CalcAttackPower(const CEventHit& hit, const CBattleObject& attacker, const CBattleObject& receiver, int rate)
{
    const CEventTerm* power = hit.sub.Get<CEventTerm>(CEventHit::kPower);
    if (power == nullptr)
        return 0;
    const int percent = power->term.GetValue(0);
    // A negative rate means that none is given; it then counts as 1 percent for status power but
    // 100 for the hit point kinds. Those use current, not maximum, hit points: 200 with 10 percent
    // and a rate of 50 gives 10. Other kinds give 0.
    switch (power->term.GetPathEntry(0))
    {
    case kPowerByStatus:
        return Percent(CalcStatusAttackPower(percent, attacker, receiver), rate >= 0 ? rate : 1);
    case kPowerByOwnHp:
        return Percent(Percent(attacker.m_combat.hp, percent), rate >= 0 ? rate : 100);
    case kPowerByTargetHp:
        return Percent(Percent(receiver.m_combat.hp, percent), rate >= 0 ? rate : 100);
    }
    return 0;
}

int GetComboRate(const CBattleObject& attacker, const CMeka& target)
{
    const CMeka* owner = GetActingUnit(attacker);
    if (owner == nullptr)
        return 100;
    const CAttackResultManager& results = owner->GetResults();
    // Adds the attacker's own correction to what other attackers have left on the target; its own
    // share there is excluded. 30 and 25 leave 45 percent, and the result stops at 0.
    const std::int64_t lost = std::int64_t{results.GetDamageCorrection(attacker.m_combat.commandSlot)} +
                              target.GetResults().SumCorrectionExcept(&results);
    return std::max(Saturate(100 - lost), 0);
}

int GetGuardRate(const CEventHit& hit, const CBattleObject& attacker, const CMeka& target)
{
    const LevelBand band = GetLevelBand(attacker, target);
    int rate = band == LevelBand::Stronger ? 20 : 0;
    // A heavy hit replaces the light rate rather than adding to it, and is the only kind with a
    // rate above 0 without a clear level lead.
    if (IsHeavy(hit))
        rate = band == LevelBand::Stronger ? 50 : band == LevelBand::Even ? 25 : 10;
    return Percent(rate, std::max(100 - GetSkillOf(attacker, SkillEffect::GuardDefence), 0));
}

int CMeka::ModifyDamage(int power, CBattleObject& attacker, const CEventHit& hit) const
{
    int damage = GetSide() == Side::Enemy ? power : Percent(power, kPlayerSideRate);
    // Each missing level takes one point, down to 1 at least: a power of 10 from 6 levels below
    // becomes 4. The test for positive damage keeps a power of 0 from being lifted to 1.
    if (const int lead = GetLevelDifference(attacker, *this); damage > 0 && lead < 0)
        damage = std::max(damage + lead, 1);

    if (IsBroken())
    {
        // The attacker's counter value needs its owner to be bursting, while the target's counter
        // defence applies to any hit on a broken unit.
        if (const CMeka* owner = GetActingUnit(attacker); owner != nullptr && owner->IsBursting())
            damage = Percent(damage, owner->GetStatusParam(StatusParam::CounterAttack));
        damage = Percent(damage, GetStatusParam(StatusParam::CounterDefence));
    }
    damage = ApplyPartyBonuses(damage, attacker, *this);
    // Without move data both steps are skipped, as they depend on its attack type and category.
    if (const auto waza = attacker.GetWazaData())
    {
        damage = ApplyAttackValues(damage, attacker, *waza, *this);
        damage = ApplyDefenceValues(damage, attacker, *waza, *this);
    }
    damage = Percent(damage, GetLevelRate(attacker, *this));
    damage = ApplyPinchGuard(damage, *this);
    return std::max(ApplyHelplessness(damage, attacker, hit, *this), 0);
}

int CMeka::HalveByRepeat(int value, int uses)
{
    // Three uses turn 800 into 200, while 0 or 1 leave it whole. Above 31 the answer is 0
    // directly, because the shifted divisor would no longer fit an int.
    return uses <= 1 ? value : uses > 31 ? 0 : value / (1 << (uses - 1));
}

int CMeka::BoostByPartnerAttacks(int value, int attacks)
{
    // No attacks count as one, and more than four as four: 50 becomes 200 at most.
    return MulDiv(value, std::clamp(attacks, 1, 4), 1);
}
