#pragma once

#include "waza/event/SubEvents.h"
#include "waza/term/Term.h"

// The events that place and move an object, beside the plain position terms.

// Travels from one position to another over the window.
struct CEventMove : EventOf<CEventMove>
{
    static constexpr const char* kTag = "Source\\event\\CEventMove";
    static constexpr int kKeepCoordinate = -998; // as a fixed x or z

    CTerm from = CTerm(kTermPosition, {kPositionFixed});
    CTerm to = CTerm(kTermPosition, {kPositionFixed});
    int jumpsAtEnd = 0; // not 0: stays until the last moment

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override { return from.GetDescription() + to.GetDescription(); }
};

// Jumps towards the height of another object.
struct CEventHeight : EventOf<CEventHeight>
{
    static constexpr const char* kTag = "Source\\event\\CEventHeight";

    enum class Aim : int
    {
        Target = 0,
        Parent = 1,
    };

    // CEventValRandom.
    enum Slot
    {
        kMaxIncrement = 1, // hundredths
        kHeightCorrection = 2,
    };

    Aim aim = Aim::Target;
    SubEvents sub;

    CEventHeight();
    void Fields(ToolFields& f) override;
    void AdjustFrames() override { sub.FitWindows(GetInnerWindow()); }
    std::string GetDescription() const override;
};

// A position at a distance and a height from another.
struct CEventPosSpecial : EventOf<CEventPosSpecial>
{
    static constexpr const char* kTag = "Source\\event\\CEventPosSpecial";
    static constexpr int kOnGround = -9998; // as height

    // For the target point: who takes the object that was found as his target.
    enum Flag : std::uint16_t
    {
        kSetsOwnTarget = 0x1,
        kSetsOwnersTarget = 0x2,
    };

    // CEventTerm.
    enum Slot
    {
        kPosition = 0,
        kDirection = 2,
    };

    std::uint16_t flags = 0;
    int height = 0; // pixels
    int distance = 0;
    SubEvents sub;

    CEventPosSpecial();
    void Fields(ToolFields& f) override;
    void AdjustFrames() override { sub.FitWindows(GetInnerWindow()); }
    std::string GetDescription() const override;
};

// Limits the speed that is left when the move ends.
struct CEventSlipHosei : EventOf<CEventSlipHosei>
{
    static constexpr const char* kTag = "Source\\event\\CEventSlipHosei";

    double minSpeed = 0.0; // pixels a frame
    double maxSpeed = 8.0;
    int minGravity = 0;
    int maxGravity = 99999;
    std::uint32_t endFlags = 1;

    void Fields(ToolFields& f) override;
};
