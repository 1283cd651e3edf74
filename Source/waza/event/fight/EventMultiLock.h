#pragma once

#include "waza/event/SubEvents.h"

// The events that drive a unit's multi-lock.

// Drops all locks and lets the lock area grow.
struct CEventMultiLockStart : EventOf<CEventMultiLockStart>
{
    static constexpr const char* kTag = "Source\\event\\CEventMultiLockStart";

    enum Slot
    {
        kStartObject = 0, // CEventTerm: the middle of the area
    };

    int speed = 100;    // percent
    int maxRange = 200; // pixels
    SubEvents sub;

    CEventMultiLockStart();
    void Fields(ToolFields& f) override;
    void AdjustFrames() override { sub.FitWindows(GetInnerWindow()); }
    std::string GetDescription() const override;
};

// Adds one lock in each frame.
struct CEventMultiLock : EventOf<CEventMultiLock>
{
    static constexpr const char* kTag = "Source\\event\\CEventMultiLock";

    // Any other value locks the next target inside the area.
    enum class Type : std::uint32_t
    {
        None = 0,
        Object = 1,
        Direction = 2,
        Position = 3,
    };

    enum Flag : std::uint32_t
    {
        kLocksAgain = 0x1,
        kCycles = 0x2, // through the locked targets, when there is no new one
    };

    // CEventTerm.
    enum Slot
    {
        kObject = 1,
        kDirection = 2,
        kPosition = 3,
    };

    Type type = Type::None;
    std::uint32_t flags = 0;
    int exciteCost = 5000; // of each lock
    SubEvents sub;

    CEventMultiLock();
    void Fields(ToolFields& f) override;
    void AdjustFrames() override { sub.FitWindows(GetInnerWindow()); }
    std::string GetDescription() const override;
};

struct CEventMultiLockDraw : EventOf<CEventMultiLockDraw>
{
    static constexpr const char* kTag = "Source\\event\\CEventMultiLockDraw";

    bool drawsArea = true;
    bool drawsCursors = true;
    SubEvents sub;

    CEventMultiLockDraw();
    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};
