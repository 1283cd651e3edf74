#pragma once

#include "waza/event/SubEvents.h"

// Fires other objects: bullets, lasers or plain effects, each with a move of its own. The sub-events say how they
// are fired and with what they begin.
struct CEventEffect : EventOf<CEventEffect>
{
    static constexpr const char* kTag = "Source\\event\\CEventEffect";

    enum class Mode : int
    {
        Plain = 0,
        Laser = 1,
        LaserChain = 2, // a laser fires its own segments
        LaserTrail = 3, // the same on every sub-step, as many as fill its way
    };

    enum Flag : std::uint32_t
    {
        kOnlyOnGround = 0x1,
        kPierces = 0x2, // lasers
        kListedWithWeapon = 0x4,
        kMirrorsWithOwner = 0x10,
        kNoFloorContact = 0x20,
        kRemembered = 0x80,
        kNotAtPartner = 0x100,
        kStepsThroughLocks = 0x200,
    };

    enum Slot
    {
        kMove = 3,
        kShotCount = 4,
        kMaxSegments = 5,
        kInterval = 6,
        kFirePosition = 7,
        kOffsetDirection = 8,
        kOffsetCorrection = 9,
        kOffsetDistance = 10,
        kOffsetHeight = 11,
        kFanAngle = 13,
        kDirectionOffset = 14,
        kFireSe = 15,
        kScale = 16,
        kScaleX = 17,
        kScaleY = 18,
        kScaleYSlow = 19,
        kShake = 20,
        kAttr = 21,
        kDirection = 22,
        kDirectionCorrection = 23,
        kDirectionSpeed = 24,
        kPosition = 25,
        kPositionSpread = 26,
        kTravel = 27,
        kTarget = 28,
        kVectorDirection = 29,
        kVectorCorrection = 30,
        kVectorTurnSpeed = 31,
        kSpeed = 32,
        kVectorHeight = 33,
        kGravity = 34,
        kMinimumHeight = 35,
        kInertia = 36,
        kVariable = 37,
        kCharge = 38,
        kShadowDensity = 39,
        kPriorityCorrection = 40,
        kDurability = 41,
    };

    int firesShots = 0; // 0: only for the eye
    Mode mode = Mode::Plain;
    std::uint32_t flags = 0;
    int rememberedCount = 0;
    int objectLimit = -1;  // nothing is fired while the battle has so many objects; negative: no limit
    int createMargin = -1; // pixels around the view; negative: anywhere
    int deleteMargin = -1;
    int angleEasing = 0; // one firing after another turns from the start angle to the end angle
    int angleCount = 1;
    int startAngle = 0;
    int endAngle = 0;
    std::string unitName; // the model of the fired objects; empty for none
    SubEvents sub;

    CEventEffect();
    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override;
    void AdjustFrames() override;
    std::string GetDescription() const override;
};

// Switches one of the object's two slash trails.
struct CEventSlashEffect : EventOf<CEventSlashEffect>
{
    static constexpr const char* kTag = "Source\\event\\CEventSlashEffect";

    enum class DrawType : int
    {
        Normal = 0,
        Hidden = 1,
    };

    int trail = 0;
    int lifetime = 1; // of its segments
    int width = 1;
    DrawType drawType = DrawType::Normal;

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};
