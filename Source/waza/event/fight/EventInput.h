#pragma once

#include "waza/event/SubEvents.h"
#include "waza/term/CpuCheckCollision.h"
#include "waza/term/TermChange.h"

#include <array>

// The events about buttons, warnings and contact.

enum class WazaKey : std::uint32_t
{
    A = 0,
    B = 1,
    C = 2,
    AB = 3,
    BC = 4,
};

// Presses buttons for a unit that the computer controls, by whether an opponent is inside an area.
struct CEventCpuButton : EventOf<CEventCpuButton>
{
    static constexpr const char* kTag = "Source\\event\\CEventCpuButton";

    enum Button : std::uint16_t
    {
        kAttack = 0x1,
        kBoost = 0x2,
    };

    CCpuCheckCollision area;
    std::uint16_t buttonsInside = 0;
    std::uint16_t buttonsOutside = 0;

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

// Warns the opponents inside an area, so that the computer can dodge.
struct CEventEscape : EventOf<CEventEscape>
{
    static constexpr const char* kTag = "Source\\event\\CEventEscape";

    enum Danger : std::uint32_t
    {
        kShortBlow = 0x1,
        kCharge = 0x2,
        kSingleShot = 0x4,
        kRapidFire = 0x8,
    };

    enum Slot
    {
        kDirection = 3, // CEventTerm
    };

    CCpuCheckCollision area;
    std::uint32_t dangers = 0;
    int priority = 8; // the lower number wins
    int angle = 90;   // degrees away from the direction
    SubEvents sub;

    CEventEscape();
    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

// The object's contact rules: nine for touching, five for pushing, and whether it meets the floor.
struct CEventTouch : EventOf<CEventTouch>
{
    static constexpr const char* kTag = "Source\\event\\CEventTouch";

    std::array<int, 15> rules = {1, 0, 0, 0, 2, 2, 2, 0, 2, 0, 0, 0, 0, 0, 1};

    void Fields(ToolFields& f) override;
};

// Keeps a press during its window, and delivers it in the frame after.
struct CEventPrecedeInput : EventOf<CEventPrecedeInput>
{
    static constexpr const char* kTag = "Source\\event\\CEventPrecedeInput";

    WazaKey key = WazaKey::B;

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

// The window in which the partner's key sets off a support attack.
struct CEventPartnerAttack : EventOf<CEventPartnerAttack>
{
    static constexpr const char* kTag = "Source\\event\\CEventPartnerAttack";

    WazaKey key = WazaKey::B;
    CTermChange change;

    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override { change.RegisterAnvelt(set); }
    std::string GetDescription() const override;
};
