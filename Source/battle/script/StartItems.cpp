/*
 * For each heroine without a weapon the table is walked once, and her rows are created, stored and
 * equipped. Equipment refers to an item by its id, so an item is equipped only when the storage
 * has taken it.
 */
#include "battle/script/StartItems.h"

#include "dressup/costume/CostumeManager.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/GameData.h"
#include "state/StartItemRow.h"

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kItemLevel = 1;

void Give(const StartItemRow& item)
{
    if (item.slot == StartItemRow::kWeapon)
    {
        const WeaponItem weapon = CreateWeaponItem(item.row, kItemLevel, false);
        if (GetItemStorage().AddWeapon(weapon))
            GetCostumeManager().SetHeroineWeapon(item.heroine, weapon.id);
    }
    else if (const CommandItem technique = CreateCommandItem(item.row, kItemLevel, false);
             GetItemStorage().AddCommand(technique))
    {
        g_battleStatus.SetEquipCommand(item.heroine, item.slot, technique.id);
    }
}

} // namespace

void GiveStartItems()
{
    DataTable<StartItemRow> table;
    if (!LoadTableFile("StartItem.dat", table))
        return;
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
    {
        // Once a row has given her a weapon, a second call passes her over.
        if (GetItemStorage().GetWeaponCount(heroine) > 0)
            continue;
        for (const StartItemRow& item : table)
            if (item.heroine == heroine)
                Give(item);
        // Recalculated once, after all her rows are in place.
        g_battleStatus.RecalcHeroine(heroine);
    }
}
