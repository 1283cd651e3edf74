/*
 * Decides which costumes can be worn together, by comparing the body parts they cover. Changes are
 * made on a copied array of slots; Store writes it back and refreshes the heroine's units. Callers
 * can thus compare sums for a trial set and simply drop it.
 */
#include "menu/equip/costume/CostumeEquipSet.h"

#include "dressup/costume/CostumeManager.h"
#include "game/party/ItemAccess.h"
#include "game/party/ItemStorage.h"
#include "state/DataTables.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kFirstStatEffect = 10; // an effect for each Stat follows
constexpr int kDressSlots = 2;

// Both bits must be set: a mask of 0x1 is just an upper part.
bool IsOnePiece(int id)
{
    return (GetBodyParts(id) & BodyPart::OnePiece) == BodyPart::OnePiece;
}

} // namespace

const CostumeItem& FindAnyCostume(int id)
{
    return GetItemAccess().FindCostume(id, ItemPlace::Either);
}

int GetBodyParts(int id)
{
    const CostumeItem& costume = FindAnyCostume(id);
    // An id of 0 marks the empty record, which covers nothing.
    const CostumeRow* row = costume.id != 0 ? g_gameTables.costumes.Find(costume.row) : nullptr;
    return row ? row->typeMask & BodyPart::All : 0;
}

CCostumeEquipSet::CCostumeEquipSet(int heroine) : m_nCharNo(heroine)
{
    m_slots.fill(kNothing);
    if (IsHeroine(heroine))
        m_slots = g_battleStatus.heroines[heroine].costumes;
}

int CCostumeEquipSet::GetWorn(int slot) const
{
    if (slot < kDressSlots)
        for (int dress = 0; dress < kDressSlots; ++dress)
            if (IsOnePiece(m_slots[dress]))
                return m_slots[dress];
    return m_slots[slot];
}

void CCostumeEquipSet::SetSlot(int slot, int id)
{
    if (id < 0)
    {
        // Going by the worn id clears a one-piece even when it lies in the other dress slot.
        std::ranges::replace(m_slots, GetWorn(slot), kNothing);
        return;
    }
    const int parts = GetBodyParts(id);
    // A one-piece (0x3) takes off an upper (0x1) and a lower part (0x2). A costume already worn
    // overlaps itself, so it moves instead of being worn twice.
    for (std::int32_t& worn : m_slots)
        if (GetBodyParts(worn) & parts)
            worn = kNothing;
    m_slots[slot] = id;
    GetItemStorage().ClearNewFlag(id);
}

std::vector<int> CCostumeEquipSet::ListInTheWay(int slot, int id) const
{
    std::vector<int> costumes;
    // What is worn in the slot itself is left out, since replacing it is expected.
    for (const int worn : m_slots)
        if (worn != id && worn != GetWorn(slot) && GetBodyParts(worn) & GetBodyParts(id))
            costumes.push_back(worn);
    return costumes;
}

int CCostumeEquipSet::Sum(std::int32_t CostumeItem::*value) const
{
    int sum = 0;
    // Goes through the slots, not GetWorn, so a one-piece counts once.
    for (const int id : m_slots)
        sum += FindAnyCostume(id).*value;
    return sum;
}

int CCostumeEquipSet::GetToughness() const
{
    return Sum(&CostumeItem::toughness);
}

int CCostumeEquipSet::GetExtremeness() const
{
    return Sum(&CostumeItem::extremeness);
}

int CCostumeEquipSet::GetStatBonus(int stat) const
{
    int sum = 0;
    for (const int id : m_slots)
        for (const ItemEffect& effect : FindAnyCostume(id).effects)
            if (effect.id == kFirstStatEffect + stat)
                sum += effect.level;
    return sum;
}

void CCostumeEquipSet::Store() const
{
    if (!IsHeroine(m_nCharNo))
        return;
    // Written first, so the status already holds the new set when the units are refreshed.
    g_battleStatus.heroines[m_nCharNo].costumes = m_slots;
    GetCostumeManager().RefreshHeroineUnits(m_nCharNo);
}
