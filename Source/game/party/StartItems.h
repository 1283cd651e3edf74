#pragma once

#include <cstdint>

// A row of "StartItems.dat": something that a heroine has equipped when a game begins.
struct StartItemRow
{
    static constexpr std::int32_t kWeaponSlot = -1;

    std::int32_t heroine = 0;
    std::int32_t slot = kWeaponSlot; // or a CommandSlot
    std::int32_t row = 0;            // of the weapons or the techniques

    void Fields(auto& columns) { columns(heroine, slot, row); }
};

// For a new party with an empty inventory. Scripts can give items but not equip them, so without this table nobody
// could strike before the first camp. Rows that name no heroine, slot or item are passed over.
void GiveStartItems();
