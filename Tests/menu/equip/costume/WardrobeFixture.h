/*
 * Sets up a small party, an empty storage and the makers of three menus, and gives tests the means
 * to create items, open menus and press their buttons. Items go straight into storage with chosen
 * values; menus are then opened through the menu manager and driven by scripted frames. Tests that
 * press at random draw from one generator and compare all items of the party's storage and the
 * separate store before and after.
 */
#pragma once

#include "adv/menu/MenuFixture.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/party/StorageData.h"
#include "menu/common/MenuCharManager.h"
#include "menu/equip/convert/AnveltizeMenu.h"
#include "menu/equip/costume/CostumeMenu.h"
#include "menu/equip/items/ItemWindow.h"
#include "menu/equip/storage/StorageMenu.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/ButtonList.h"

#include <algorithm>
#include <random>
#include <vector>

// The menus for costumes, conversion and storage around a party of two, who own nothing and know all help.
class WardrobeFixture : public MenuFixture
{
protected:
    // Rows of the sample's costumes.
    static constexpr int kJacket = 0;
    static constexpr int kTrousers = 44;
    static constexpr int kOnePiece = 88;
    static constexpr int kHat = 112;
    static constexpr int kScarf = 124;

    WardrobeFixture()
    {
        WriteSprite("WeaponMenuParts");
        // The pack opens the folder after the sprite was written there, and the system sprites are
        // loaded from it.
        g_contentPack->OpenFolder(m_game.folder / "");
        LoadSystemSprites();
        g_menuMakers = {CCostumeMenu::GetMaker(), CAnveltizeMenu::GetMaker(), CStorageMenu::GetMaker()};
        // The party menu is registered without an object, so the menus under test can be left for
        // it without building the real one.
        g_menuMakers.push_back({.type = MenuType::Party, .make = [](int) -> CObject* { return nullptr; }});
        g_menuCompanions = {{"character bar", ArrangeCharacterBar, PutCharacterBarAway}};
        g_nWaitWord = WaitWord::Stopped;
        m_party.Initialize(true);
        m_items.Clear();
        for (HeroineStatus& status : m_party.heroines)
        {
            // Storage is empty now, so the slots must not keep ids from the party's start.
            status.weapon = -1;
            status.commands.fill(-1);
            status.costumes.fill(-1);
        }
        m_party.heroines[1].isMember = true;
        // The slots were emptied directly, so the values derived from equipment have to be worked
        // out again.
        m_party.RecalcAllHeroines();
    }

    // The companions are global and would otherwise remain for tests that run after this one.
    ~WardrobeFixture() override { g_menuCompanions.clear(); }

    int AddCostume(int row, int level = 1, int toughness = 10)
    {
        // Created at level 1 and then overwritten, so that level and toughness are exactly what
        // the test asks for, whatever the table row says.
        CostumeItem item = CreateCostumeItem(row, 1, true);
        item.level = level;
        item.toughness = toughness;
        m_items.AddCostume(item);
        return item.id;
    }

    int AddWeapon(int row = 0)
    {
        const WeaponItem item = CreateWeaponItem(row, 1, true);
        m_items.AddWeapon(item);
        return item.id;
    }

    int AddCommand(int row = 0)
    {
        const CommandItem item = CreateCommandItem(row, 1, true);
        m_items.AddCommand(item);
        return item.id;
    }

    // Turning the wheel by 0 is an input without effect; it serves to let the given number of
    // frames pass.
    static void Wait(int frames) { Play("0 wheel 0", frames); }

    template <class Menu>
    static Menu& Open(int type)
    {
        // Everything open is closed first and given 20 frames to go, so a test may call this
        // repeatedly and gets a new menu each time. A menu of another class than asked for makes
        // the cast throw.
        CMenuManager::GetInstance().CloseAll();
        Wait(20);
        CMenuManager::GetInstance().OpenMenu(type, -1);
        Wait(20);
        return dynamic_cast<Menu&>(*GetMenuObject(type));
    }

    static void Focus(const CButton* button) { GetSystemCommand().SetFocus(button->m_nId); }

    static void Press(const CButton* button)
    {
        // The focus is set first, as a player would do it, since menus also react to the focused
        // button.
        Focus(button);
        GetSystemCommand().ExecuteAction(button->m_nId);
    }

    static CAnimeButton* FindTile(const CItemWindow& list, int item)
    {
        return list.GetBody()->GetButton(list.GetBody()->FindItemIndex(item));
    }

    // One of the open menu's buttons; every kind of them has the same chance.
    void PressAnything(int menuType)
    {
        std::vector<const CButton*> buttons;
        // Decides first between tiles and the other buttons, then picks evenly within that group.
        // With 40 tiles and 2 other buttons, a plain draw would hit the latter in about one of 20
        // presses. If the chosen group is empty, nothing is pressed.
        const bool wantsTile = m_random() % 2;
        // The list may have empty places, and buttons that are disabled, take no input or belong
        // to another menu are passed over.
        for (const CButton* button : g_buttonList)
            if (button && button->m_bEnabled && button->AcceptsInput() &&
                FindMenuRow(menuType)->kinds.Has(button->GetKind()) &&
                (button->GetKind() == ButtonKind::WindowLeft) == wantsTile)
                buttons.push_back(button);
        if (!buttons.empty())
            Press(buttons[m_random() % buttons.size()]);
    }

    // Of both places and all heroines, by id.
    std::vector<ItemRecord> ListAllItems() const
    {
        std::vector<ItemRecord> all;
        // Weapons and commands are kept per heroine. Shared commands and costumes have one shelf
        // for all and are added once after the loop, or they would be counted for every heroine.
        for (int heroine = 0; heroine < kHeroineCount; ++heroine)
        {
            for (int i = 0; i < m_items.GetWeaponCount(heroine); ++i)
                all.push_back(m_items.GetWeapon(heroine, i));
            for (int i = 0; i < m_items.GetCommandCount(heroine); ++i)
                all.push_back(m_items.GetCommand(heroine, i));
        }
        for (int i = 0; i < m_items.GetSharedCommandCount(); ++i)
            all.push_back(m_items.GetSharedCommand(i));
        for (int i = 0; i < m_items.GetCostumeCount(); ++i)
            all.push_back(m_items.GetCostume(i));
        const CStorageData& stored = GetStorageData();
        all.insert(all.end(), stored.ListWeapons().begin(), stored.ListWeapons().end());
        all.insert(all.end(), stored.ListCommands().begin(), stored.ListCommands().end());
        all.insert(all.end(), stored.ListCostumes().begin(), stored.ListCostumes().end());
        // Sorting by id makes two listings comparable even if items moved between the places; an
        // item present twice would still show up twice.
        std::ranges::sort(all, {}, &ItemRecord::id);
        return all;
    }

    std::vector<int> ListAllIds() const
    {
        std::vector<int> ids;
        for (const ItemRecord& item : ListAllItems())
            ids.push_back(item.id);
        return ids;
    }

    BATTLESTATUS& m_party = CBattleCommon::g_battleStatus;
    ITEMSTORAGE& m_items = GetItemStorage();
    // The fixed seed gives the same presses in each run, so a failing step can be repeated.
    std::mt19937 m_random{51};
};
