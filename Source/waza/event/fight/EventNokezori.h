#pragma once

#include "waza/event/SubEvents.h"

// How a unit that was knocked away rebounds from walls.
struct WallRebound
{
    static constexpr int kUnset = -999;

    int type = 0; // 0: it does not
    std::uint32_t flags = 0;
    int rate = 100; // percent
    int slowDownFrame = 0;
    int maxSpeed = kUnset;
    int minSpeed = kUnset;
    int deceleration = kUnset;
    int gravityFrame = kUnset;
    int stopFrames = kUnset;
    int limit = kUnset; // of rebounds
};

// How a unit reels when a hit lands; only ever a sub-event of the hit.
struct CEventNokezori : EventOf<CEventNokezori>
{
    static constexpr const char* kTag = "Source\\event\\CEventNokezori";
    static constexpr int kKeep = -999;       // as deceleration, gravity or bounce count
    static constexpr int kNoKnockBack = 999; // as speed

    // CEventHit::ResolveRecoil() follows the "same as" types.
    enum class Type : int
    {
        Own = 0,
        SameAsGround = 1,
        SameAsAir = 2,
        SameAsGuard = 3,
        SameAsDown = 4,
        None = 5,
    };

    enum Flag : std::uint16_t
    {
        kAddsAttackersMovement = 0x1,
        kSpeedIsLimit = 0x4,
        kLevelOnGround = 0x8,
    };

    // CEventTerm.
    enum Slot
    {
        kDirection = 5,
        kSpeedType = 7,
        kKnockAngle = 17,
    };

    Type type = Type::Own;
    std::uint16_t flags = 0;
    int stopFrames = 0;
    int stunFrames = 0;
    int stunFramesWhileReeling = 0;
    int elevation = 0; // degrees
    int speed = 10;    // pixels a frame
    int minSpeed = 0;
    int deceleration = 100; // percent of a pixel a frame
    int slowDownFrame = 0;
    int gravity = 50; // percent
    int gravityFrame = 0;
    int bounceCount = 0;
    int bounceSpeed = 0;
    std::uint32_t knockAwayType = 0xFFFFFFFF;
    WallRebound rebound;
    SubEvents sub;

    CEventNokezori();
    void Fields(ToolFields& f) override;
    void AdjustFrames() override { sub.FitWindows(GetInnerWindow()); }
    std::string GetDescription() const override;
};
