/*
 * Prepares the party, storage, sprites and tables for tests of the weapon menus, and offers
 * helpers to store items, find their tiles and press buttons. The constructor has to run in its
 * order: content first, then tables, then a party with emptied slots. Tests change the shared
 * party and storage through the two references.
 */
#pragma once

#include "adv/menu/MenuFixture.h"
#include "game/SmallTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "menu/equip/items/ItemWindow.h"
#include "ui/widgets/AnimeButton.h"

#include <algorithm>

// Two heroines of level 1 with the small tables and no items, in a game that waits for a menu.
class WeaponFixture : public MenuFixture
{
protected:
    WeaponFixture()
    {
        WriteSprite("WeaponMenuParts");
        // The sprite has to be in the folder before the pack opens it and the system sprites are
        // loaded.
        g_contentPack->OpenFolder(m_game.folder / "");
        LoadSystemSprites();
        small::LoadTables();
        m_party.Initialize(true);
        m_items.Clear();
        for (HeroineStatus& status : m_party.heroines)
        {
            // The storage was just cleared, so ids left in these slots would point to items that
            // are gone.
            status.weapon = -1;
            status.commands.fill(-1);
        }
        m_party.heroines[0].isMember = m_party.heroines[1].isMember = true;
        // Sets all bits, so every help page counts as seen and none comes up in a test.
        std::ranges::fill(m_party.helpSeen, ~0u);
        g_nWaitWord = WaitWord::Stopped;
        g_nControllerState = ControllerState::Menu;
    }

    // `change` has the record before it is put away.
    template <class Change = void (*)(WeaponItem&)>
    int AddWeapon(
        int row, int level = 1, Change change = [](WeaponItem&) {})
    {
        WeaponItem item = CreateWeaponItem(row, level, false);
        change(item);
        EXPECT_TRUE(m_items.AddWeapon(item));
        return item.id;
    }

    template <class Change = void (*)(CommandItem&)>
    int AddCommand(
        int row, Change change = [](CommandItem&) {})
    {
        CommandItem item = CreateCommandItem(row, 1, false);
        change(item);
        EXPECT_TRUE(m_items.AddCommand(item));
        return item.id;
    }

    static CAnimeButton& GetTile(const CItemWindow& list, int item)
    {
        // A negative item means the entry for nothing, which is button 0 of the list.
        return *list.GetBody()->GetButton(item < 0 ? 0 : list.GetBody()->FindItemIndex(item));
    }

    // As the player does: the focus comes first.
    static void Press(CButton& button)
    {
        GetSystemCommand().SetFocus(button.m_nId);
        GetSystemCommand().ExecuteAction(button.m_nId);
    }

    BATTLESTATUS& m_party = CBattleCommon::g_battleStatus;
    ITEMSTORAGE& m_items = GetItemStorage();
};
