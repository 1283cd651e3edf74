#pragma once

#include "waza/event/SubEvents.h"

// Corrects a direction by a track of degrees.
struct CEventAngleEx : EventOf<CEventAngleEx>
{
    static constexpr const char* kTag = "Source\\event\\CEventAngleEx";

    enum Slot
    {
        kCorrection = 1, // CEventValRandom
    };

    // The correction leads upwards whichever way the object faces.
    static constexpr std::uint32_t kElevation = 0x1;

    std::uint32_t flags = 0;
    SubEvents sub;

    CEventAngleEx();
    void Fields(ToolFields& f) override;
    void AdjustFrames() override { sub.FitWindows(GetInnerWindow()); }
    std::string GetDescription() const override;
};
