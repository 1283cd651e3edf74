#pragma once

#include <array>
#include <cstdint>

// A row of the item tables, and the level at which the item is made; below 0 there is none.
struct DefaultItem
{
    std::int32_t row = -1;
    std::int32_t level = 0;

    void Fields(auto& columns) { columns(row, level); }
};

// "DiraviDefaultItem.dat": its first row is what the dungeon-floor challenge is begun with, slot by slot.
struct DiraviDefaultItemRow
{
    DefaultItem weapon;
    std::array<DefaultItem, 21> commands;
    std::array<DefaultItem, 5> costumes;

    void Fields(auto& columns) { columns(weapon, commands, costumes); }
};
