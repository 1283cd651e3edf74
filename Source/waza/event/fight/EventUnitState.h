#pragma once

#include "waza/event/SubEvents.h"

#include <array>

// The events that change the unit, or what it plays next.

// Changes status parameters for a time: when its window begins, or of those whom a hit reaches.
struct CEventStatus : EventOf<CEventStatus>
{
    static constexpr const char* kTag = "Source\\event\\CEventStatus";
    static constexpr int kParameterCount = 18;

    enum Target : int
    {
        kSelf = 0x1,
        kUnitHit = 0x2,
        kPartner = 0x4,
    };

    // What happens when the unit has an equal change already.
    enum class Insert : int
    {
        Never = 0,
        Replace = 1,
        KeepOld = 2,
        Add = 3,
    };

    enum Slot
    {
        kEffect = 29, // CEventWazaSelect
    };

    std::array<bool, kParameterCount> uses{};
    std::array<int, kParameterCount> changes{};
    bool isOnHit = false;
    int targets = 0;
    Insert insertType = Insert::Never;

    // These go into each modifier of the unit's status.
    int endType = 0;
    int endTime = 0;
    int dataType = 0;
    int startTime = 0;
    int waitTime = 0;
    int priority = 0;
    int repeatType = 1;

    SubEvents sub;

    // Copied, but in no file.
    bool hasHighTension = false;
    int highTension = 0;
    bool hasRedBlock = false;
    int redBlock = 0;

    CEventStatus();
    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override { sub.RegisterAnvelt(kEffect, set); }
    void AdjustFrames() override { sub.FitWindows(GetInnerWindow()); }
    std::string GetDescription() const override;
};

// Puts another weapon into the unit's hand until the move ends.
struct CEventChangeWeapon : EventOf<CEventChangeWeapon>
{
    static constexpr const char* kTag = "Source\\event\\CEventChangeWeapon";

    int weapon = -1;

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

// Switches the unit between its two forms, once in every frame of the window.
struct CEventWazaToolParam : EventOf<CEventWazaToolParam>
{
    static constexpr const char* kTag = "Source\\event\\CEventWazaToolParam";
    static constexpr auto kUnset = static_cast<std::uint32_t>(-999);
    static constexpr std::uint32_t kToggle = 1;

    std::uint32_t formSwitch = kUnset;
    SubEvents sub;

    CEventWazaToolParam();
    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};
