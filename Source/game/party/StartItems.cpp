/*
 * Walks through a table of start equipment, creates an item for each usable row and equips it by
 * its id only if the storage has taken it. The heroines' values are recalculated once, after the
 * last row.
 */
#include "game/party/StartItems.h"

#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/GameData.h"

using CBattleCommon::g_battleStatus;

namespace
{

void GiveWeapon(int heroine, int row)
{
    const WeaponRow* data = GetWeaponData(row);
    // The storage files a weapon under its row's owner, so another heroine would equip something
    // from a foreign shelf.
    if (!data || data->owner != heroine)
        return;
    if (const WeaponItem item = CreateWeaponItem(row, 1, false); GetItemStorage().AddWeapon(item))
        g_battleStatus.heroines[heroine].weapon = item.id;
}

void GiveTechnique(int heroine, int slot, int row)
{
    if (const CommandItem item = CreateCommandItem(row, 1, false); GetItemStorage().AddCommand(item))
        g_battleStatus.SetEquipCommand(heroine, slot, item.id);
}

} // namespace

void GiveStartItems()
{
    DataTable<StartItemRow> items;
    if (!LoadTableFile("StartItems.dat", items))
        return;
    for (int i = 0; i < items.GetCount(); ++i)
    {
        const auto [heroine, slot, row] = *items.Find(i);
        // Comes first because the number indexes the array of heroines.
        if (!IsHeroine(heroine))
            continue;
        if (slot == StartItemRow::kWeaponSlot)
            GiveWeapon(heroine, row);
        else if (slot >= 0 && slot < CommandSlot::Count)
            GiveTechnique(heroine, slot, row);
    }
    g_battleStatus.RecalcAllHeroines();
}
