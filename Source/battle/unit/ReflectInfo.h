#pragma once

#include "battle/object/ObjectState.h"
#include "waza/event/fight/EventNokezori.h"

// How a unit that was knocked away bounces off walls: its own copy of what the last hit said.
struct ReflectInfo
{
    // Beside those of KnockBack::Flag.
    static constexpr std::uint32_t kKeptAfterBounce = 0x4;

    bool IsEnabled() const { return rules.type != 0; }

    WallRebound rules;
    BattleObjectPointer attacker;
    int cooldown = 0; // frames until the next bounce
};
