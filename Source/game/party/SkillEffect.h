#pragma once

// Effects of weapons, costumes and techniques that battles look for: rows of "SkillDetail.dat". Their values
// come from BATTLESTATUS::GetSkillEffectValue; rates are percent.
namespace SkillEffect
{
enum : int
{
    GuardSupport = 5, // the partner answers a just guard
    FinishSupport = 6,
    PartnerCall = 7,
    ExtraForceStock = 8,
    BurstSupport = 9,
    Defence = 18,
    ExciteBase = 19,
    Trust = 20,

    // Damage dealt.
    ChainDamage = 21,
    AirDamage = 22,
    SingleDamage = 23,
    DoubleDamage = 24,
    FirstAbilityDamage = 25,
    SecondAbilityDamage = 26,
    BurstDamage = 27,
    ChargeDamage = 28,
    ArmourDamage = 29,
    BrokenWeakPointDamage = 30,
    CounterAttack = 31,
    DownDamage = 32,
    PartnerDamage = 33,
    FirstTypeDamage = 34, // against the unit types of the group flags, one effect for each bit
    LastTypeDamage = 54,

    // Damage taken.
    BurstDefence = 55,
    GuardDefence = 56,
    DownDefence = 57,
    BrokenDefence = 58,
    DamageThreshold = 59,

    // Hit points.
    Regeneration = 60,
    HealOnHit = 61,
    HealOnKill = 62,
    HealAfterBattle = 63,
    HealOnJustGuard = 64,
    HealOnPartnerCall = 65,
    BurstRegeneration = 66,
    HealOnPartnerHit = 67,

    // Excite gauge.
    ExciteOnHit = 68,
    ExciteOnPartnerHit = 69,
    ExciteOnKill = 70,
    ExciteInPinch = 71,
    ExciteOnJustGuard = 72,
    ExciteOnPartnerCall = 73,
    ExciteInBurst = 74,
    ExciteAtStart = 75,
    ExciteLossCut = 76,
    ExciteHold = 77,
    Elation = 78,
    ExciteRegeneration = 79,

    // Force gauge.
    ForceGain = 80,
    ForceOnPartnerCall = 82,
    ForceInBurst = 83,
    ForceAtStart = 84,

    // The partner's libido charge.
    LibidoSpeed = 85,
    LibidoOnKill = 86,
    LibidoInPinch = 87,
    LibidoInBurst = 88,
    LibidoAtStart = 89,

    // Cancels.
    AirBreak = 91,
    SingleCancel = 92,
    DoubleCancel = 93,
    AbilityCancel = 94,

    // Weak point and reactions.
    WeakPointStart = 95,
    WeakPointGain = 96,
    WeakPointKeep = 97,
    WeakPointExposure = 98,
    LongerHold = 99,
    LongerStun = 100,
    WeakPointBreakCut = 101,
    LockCount = 102,
    MoveArmour = 103,
    Graze = 104, // chance that a hit does 1 damage
    JustGuardWindow = 105,
    JustGuardInMove = 106,
    KeepBurst = 109,
    BurstTimeOnKill = 110,

    // Movement.
    JumpPower = 112,
    AirActions = 113,
    SearchDashGlide = 114,
    SearchDashSpeed = 115,
    AirSearchDashSpeed = 116,

    // Rewards.
    Experience = 117,
    PartnerExperience = 118,
    Money = 119,
    Libido = 120,

    SingleArmour = 127,
    RescueSupport = 138,       // the partner comes when her leader is broken
    ExperienceAlongside = 139, // what a partner learns from her leader's fights
};
} // namespace SkillEffect
