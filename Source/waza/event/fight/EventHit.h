#pragma once

#include "waza/event/fight/EventNokezori.h"

// An attack: whom it can hit while its window lasts, how hard, and what follows for both sides.
struct CEventHit : EventOf<CEventHit>
{
    static constexpr const char* kTag = "Source\\event\\CEventHit";

    enum Side : std::uint16_t
    {
        kOtherTeams = 0x1,
        kOwnTeam = 0x2, // with another owner
        kSameOwner = 0x4,
    };

    enum TargetClass : std::uint16_t
    {
        kUnits = 0x1,
        kShots = 0x2,
        kMapObjects = 0x4,
    };

    enum Flag : std::uint32_t
    {
        kNoShapeTest = 0x1,
        kPhase5 = 0x2, // these three put the target into that phase
        kPhase6 = 0x4,
        kPhase8 = 0x8,
        kNoLockOn = 0x40,
        kOnlyInFront = 0x100,
        kGuardCrush = 0x200,
        kQuiet = 0x400,
        kGuardCrushInAir = 0x800,
        kNoExciteLoss = 0x1000,
        kCallsPartner = 0x2000,
        kSparesPartner = 0x4000, // and flashes in a colour of its own
        kOnlyLockOnTarget = 0x8000,
        kNoJustGuard = 0x10000,
        kBreaksWeakPoint = 0x20000,
        kHeavyVoice = 0x80000000,
    };

    static constexpr int kSparks = 0x2; // among the effect flags

    enum Slot
    {
        kPower = 9,         // CEventTerm
        kHitEffect = 21,    // CEventWazaSelect
        kRecoilGround = 22, // CEventNokezori
        kRecoilAir = 23,
        kRecoilGuard = 24,
        kRecoilDown = 25,
        kScreenZoom = 30,     // CEventValRandom
        kScreenShake = 32,    // CEventScreenYure
        kHitSe = 33,          // CEventSe
        kStatus = 38,         // CEventStatus
        kTargetPosition = 39, // CEventPosSpecial
    };

    std::uint16_t sides = kOtherTeams;
    std::uint16_t targetClasses = kUnits | kShots | kMapObjects;
    int resetsHitRecords = 1;
    std::uint32_t flags = 0;
    std::uint16_t shapeKind = 7; // of a model's attack shapes
    int type = 0;                // how it clashes with shots
    int level = 0;
    int hitCount = 1; // for each target; 0 or less: any number
    int hitInterval = 0;
    int moveCorrection = 0;
    int attackCorrection = 0;
    int endCorrection = 0;
    int minDamage = 1;
    int startCorrection = 0;
    int armourRate = 100; // percent, like the next two
    int chargeRate = 100;
    int downRate = 25;
    int weakPointDamage = 1000;
    int selfStopFrames = 0;
    int vanishFrames = 0;
    int hitStop = 0;
    int slowRate = 0; // above 100 a hit slows the battle down
    int slowExemptFrames = 20;
    int zoomFrames = 0;
    int shakeFrames = 0;
    int blurFrames = 0;
    int effectFlags = 7;
    int downFrames = 30;
    int flashFrames = 2;
    int cancelState = 1;
    SubEvents sub;

    CEventHit();

    // The slot whose recoil holds for one of the four recoil slots, and that recoil. -1 and null when a slot on the
    // way is empty or the "same as" types lead in a circle. A recoil of the type None is answered like any other.
    int ResolveRecoilSlot(int slot) const;
    const CEventNokezori* ResolveRecoil(int slot) const { return sub.Get<CEventNokezori>(ResolveRecoilSlot(slot)); }

    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override;
    void AdjustFrames() override;
    std::string GetDescription() const override;
};
