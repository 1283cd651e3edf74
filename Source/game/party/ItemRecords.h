#pragma once

#include <array>
#include <cstdint>

// Items as the inventory, the storage and the save slots hold them: plain records, little-endian, of
// fixed size. Item id 0 is an empty place.

namespace ItemKind
{
enum : int
{
    Weapon = 0,
    Command = 1, // a technique
    Costume = 2,
};
}

// Values of a power-up slot; anything above is the kind of power-up that was put in.
namespace PowerupSlot
{
enum : std::int32_t
{
    Closed = 0,
    Empty = 1,
};
}

struct ItemEffect
{
    std::int32_t id;     // row of the skill details; 0 or less: none
    std::int32_t points; // growth, 0 to 100
    std::int32_t level;  // the effect's level and value at once
    std::int32_t parameter;
};

// What all kinds have. Ids come from one counter and grow, so their order is that of acquisition.
struct ItemRecord
{
    static constexpr int kSlotCount = 10;

    std::int32_t id;
    std::int32_t rarity;          // 0 to 2
    std::int32_t conversionValue; // enigmatite that it is turned into
    std::array<std::int32_t, kSlotCount> slots;
    std::uint8_t isNew; // until it was looked at or equipped
    std::uint8_t unused[3];
    std::int32_t row; // of the weapons, techniques or costumes
};

struct WeaponItem : ItemRecord
{
    std::int32_t level;        // a heroine below it cannot carry the weapon
    std::int32_t capacity;     // for the costs of the techniques
    std::int32_t commandSlots; // ground chain
    std::int32_t subSlots;     // air chain
    std::array<ItemEffect, 1> effects;
};

struct CommandItem : ItemRecord
{
    std::int32_t cost;
    std::int32_t attack;
    std::array<ItemEffect, 5> effects;
};

struct CostumeItem : ItemRecord
{
    std::int32_t level;
    std::int32_t toughness;
    std::int32_t extremeness;
    std::array<ItemEffect, 5> effects;
};

static_assert(sizeof(WeaponItem) == 92);
static_assert(sizeof(CommandItem) == 148);
static_assert(sizeof(CostumeItem) == 152);
