#pragma once

#include "waza/event/SubEvents.h"

// The events that move the camera, or start the lines and effects that cover the whole screen.

// Locks the camera on an object and moves it away from there; only in the moves of the player's unit.
struct CEventCamera : EventOf<CEventCamera>
{
    static constexpr const char* kTag = "Source\\event\\CEventCamera";

    // The camera no longer keeps the object's target in view too.
    static constexpr std::uint16_t kNoFraming = 0x1;

    enum Slot
    {
        kPosition = 0, // CEventTerm
        kDirection = 1,
        kDistance = 2, // CEventVal, pixels
        kHeight = 3,
    };

    std::uint16_t flags = 0;
    SubEvents sub;

    CEventCamera();
    void Fields(ToolFields& f) override;
    void AdjustFrames() override;
    std::string GetDescription() const override;
};

// What speed lines and radial lines look like.
struct LineLook
{
    int length = 200;
    int thickness = 5;
    int brightness = 96;
    int red = 255;
    int green = 255;
    int blue = 255;

    int GetColor() const { return (red & 0xFF) << 16 | (green & 0xFF) << 8 | (blue & 0xFF); }
};

// Lines that point at a position.
struct CEventRadialLine : EventOf<CEventRadialLine>
{
    static constexpr const char* kTag = "Source\\event\\CEventRadialLine";

    enum Slot
    {
        kCenter = 4, // CEventTerm, always there
    };

    int holdFrames = 0; // after the window
    int changeFrames = 30;
    int easing = 0;
    int count = 100;
    int distance = 0;
    int fadeFrames = 0;
    LineLook look;
    SubEvents sub;

    CEventRadialLine();
    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

// Parallel speed lines.
struct CEventScreenLine : EventOf<CEventScreenLine>
{
    static constexpr const char* kTag = "Source\\event\\CEventScreenLine";

    enum Slot
    {
        kDirection = 3, // CEventTerm, always there
    };

    int holdFrames = 30;
    int changeFrames = 30;
    int count = 100;
    int elevation = 0; // degrees
    int speed = 64;
    LineLook look;
    SubEvents sub;

    CEventScreenLine();
    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

struct CEventScreenEffect : EventOf<CEventScreenEffect>
{
    static constexpr const char* kTag = "Source\\event\\CEventScreenEffect";

    enum class Type : int
    {
        Speed = 0,
        Flame = 1,
        Explosion = 2,
    };

    enum Slot
    {
        kDirection = 4, // CEventTerm, always there
    };

    int holdFrames = 0;
    Type type = Type::Speed;
    int speed1 = 20;
    int speed2 = 0; // of the flame
    SubEvents sub;

    CEventScreenEffect();
    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};
