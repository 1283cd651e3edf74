/*
 * Sets up what the camp menus reach through globals: sprites, menu makers, companions, the help
 * hook, a script and the party. A test changes the party or other state first, then opens a menu,
 * since menus read that state as they open. Time passes only through played input or frames that
 * are run.
 */
#pragma once

#include "adv/menu/MenuFixture.h"
#include "game/party/BattleStatus.h"
#include "menu/camp/Camp.h"
#include "menu/camp/LocationSelectMenu.h"
#include "menu/common/HelpInfoWindow.h"
#include "menu/common/MenuCharManager.h"
#include "state/StateMap.h"

#include <initializer_list>

// The camp's menus around a new party of one, for a player who knows all help. The figures have no models.
class CampFixture : public MenuFixture
{
protected:
    CampFixture()
    {
        for (const char* name : {"GameLevelButton", "LevelUpButton", "LocationSelect"})
            WriteSprite(name);
        g_contentPack->OpenFolder(m_game.folder / "");
        for (const int type : {MenuType::Party, MenuType::Status, MenuType::Help, MenuType::Location})
            g_menuMakers.push_back(GetCampMenuMaker(type));
        g_menuCompanions = {{"character bar", ArrangeCharacterBar, PutCharacterBarAway},
                            {"map of the coast", ReturnToLocationSelect, nullptr}};
        g_unlockHelp = UnlockHelp;
        g_mainScript = std::make_unique<CScript>();
        g_nWaitWord = WaitWord::Stopped;
        m_party.Initialize(true);
        // Each bit set marks a page as seen, so no help window comes up over the menu under test.
        // HelpTest clears them again.
        std::ranges::fill(m_party.helpSeen, ~0u);
    }

    // The companions and the hook are globals and would stay in force for tests that do not use
    // the camp.
    ~CampFixture() override
    {
        g_menuCompanions.clear();
        g_unlockHelp = nullptr;
    }

    void Join(std::initializer_list<int> heroines)
    {
        for (const int heroine : heroines)
            m_party.heroines[heroine].isMember = true;
    }

    // Turning the wheel by 0 changes nothing; the entry is there so that frames can pass.
    static void Wait(int frames) { Play("0 wheel 0", frames); }

    static void Open(int type)
    {
        CMenuManager::GetInstance().SwitchMenu(type, -1);
        Wait(20);
    }

    // The menu of this type must exist. A wrong Menu throws std::bad_cast instead of giving a bad
    // reference.
    template <class Menu>
    static Menu& Get(int type)
    {
        return dynamic_cast<Menu&>(*GetMenuObject(type));
    }

    BATTLESTATUS& m_party = CBattleCommon::g_battleStatus;
};
