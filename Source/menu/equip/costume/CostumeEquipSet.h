#pragma once

#include "game/party/BattleStatus.h"

#include <array>
#include <cstdint>
#include <vector>

struct CostumeItem;

// Bits of a costume's type mask.
namespace BodyPart
{
enum : int
{
    Upper = 0x1,
    Lower = 0x2,
    OnePiece = Upper | Lower,
    Accessories = 0xFC,
    All = 0xFF,
};
}

// In the inventory or the storage; the empty record when it is in neither.
const CostumeItem& FindAnyCostume(int id);
// The body parts that it covers; none for an id that names no costume.
int GetBodyParts(int id);

// A copy of what a heroine wears, to try changes on. Nothing of hers changes before Store.
class CCostumeEquipSet
{
public:
    static constexpr int kNothing = -1;

    // For a number that names no heroine it is empty, and is never stored.
    explicit CCostumeEquipSet(int heroine);

    int GetSlot(int slot) const { return m_slots[slot]; }
    // What she wears there: a one-piece, in whichever of the two dress slots it lies, is worn in both.
    int GetWorn(int slot) const;
    // Whatever covers one of the costume's body parts is taken off; it is no longer new. A negative id only takes off
    // what she wears there.
    void SetSlot(int slot, int id);

    // What she wears elsewhere and SetSlot would take off for that costume.
    std::vector<int> ListInTheWay(int slot, int id) const;

    int GetToughness() const;
    int GetExtremeness() const;
    // What their effects add to a Stat.
    int GetStatBonus(int stat) const;

    // She wears it, wherever she is shown.
    void Store() const;

private:
    int Sum(std::int32_t CostumeItem::*value) const;

    int m_nCharNo;
    std::array<std::int32_t, HeroineStatus::kCostumeSlots> m_slots;
};
