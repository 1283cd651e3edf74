#pragma once

#include <cstdint>

// A row of "StartItem.dat": something that a heroine carries before the player has equipped her.
struct StartItemRow
{
    static constexpr int kWeapon = -1;

    std::int32_t heroine = 0;
    std::int32_t slot = kWeapon; // or a CommandSlot
    std::int32_t row = 0;        // of the weapons or the techniques

    void Fields(auto& columns) { columns(heroine, slot, row); }
};
