#pragma once

#include "waza/event/SubEvents.h"

// Leaves afterimages: copies of the object that fade where they were made.
struct CEventBlink : EventOf<CEventBlink>
{
    static constexpr const char* kTag = "Source\\event\\CEventBlink";

    enum class Type : int
    {
        Normal = 0,
        Add = 1,
        BySubEvents = 2,
    };

    enum Flag : std::uint16_t
    {
        kTakesOwnersAttr = 0x1,
        kGrows = 0x2, // from the owner's scale to twice that
    };

    // CEventSpriteAttr: the two ends of each copy's fade.
    enum Slot
    {
        kStartAttr = 4,
        kEndAttr = 5,
    };

    Type type = Type::Normal;
    int period = 5; // a copy on every frame number that is a multiple of it
    int lifetime = 20;
    std::uint16_t flags = 0;
    SubEvents sub;

    CEventBlink();
    void Fields(ToolFields& f) override;
    void AdjustFrames() override { sub.FitWindows(GetInnerWindow()); }
    std::string GetDescription() const override;
};
