#include "menu/camp/Camp.h"

#include "adv/menu/MenuManager.h"
#include "battle/mode/Practice.h"
#include "game/GameManager.h"
#include "game/party/BattleStatus.h"
#include "game/save/History.h"
#include "game/save/SaveSlots.h"
#include "menu/camp/CampField.h"
#include "menu/camp/HelpMenu.h"
#include "menu/camp/LocationSelectMenu.h"
#include "menu/camp/MainMenuWindow.h"
#include "menu/camp/PartyMenu.h"
#include "menu/camp/StatusMenu.h"
#include "menu/common/HelpInfoWindow.h"
#include "state/BattleScene.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"

using CBattleCommon::g_battleStatus;

namespace
{

int g_menuToReopen = MenuType::None;
const GlobalState kState(g_menuToReopen);

template <class Menu>
CObject* Make(int)
{
    return RegisterObject(std::make_unique<Menu>());
}

// The script hears the answer of the button that leaves the camp; not every camp has one.
void AnswerScript()
{
    const auto* menu = static_cast<const CPartyMenu*>(GetMenuObject(MenuType::Party).Get());
    CMainMenuWindow* const commands = menu ? menu->GetMainWindow() : nullptr;
    if (commands && commands->GetButton(CMainMenuWindow::Leave))
        commands->OnNotify(kButtonPressed + CMainMenuWindow::Leave, nullptr);
}

// Its menu is a camp, too. Field maps have places to save.
bool IsOnWalk()
{
    return g_battleMode == BattleMode::FreeAction;
}

// In a camp the back button leads back into practice, which ends with the camp. Elsewhere it ends with the menu.
void LeavePartyMenu(bool isAwaited)
{
    if (isAwaited)
        return AnswerScript();
    if (g_campStarted || !GetPractice())
        return;
    EndPractice();
    if (!IsFieldAwaited())
        g_nWaitWord = WaitWord::Run; // practice has taken the place of what the script waited for
}

} // namespace

MenuMaker GetCampMenuMaker(int type)
{
    switch (type)
    {
    case MenuType::Party:
        return {.type = type, .make = Make<CPartyMenu>, .leave = LeavePartyMenu};
    case MenuType::Status:
        return {.type = type, .make = Make<CStatusMenu>};
    case MenuType::Help:
        return {.type = type, .make = Make<CHelpMenu>};
    default:
        return {.type = MenuType::Location, .make = Make<CLocationSelectMenu>};
    }
}

void RebuildCamp()
{
    if (const CObjectPointer& map = GetMenuObject(MenuType::Location))
        map->Release();
    ReleaseHelpPage();
    g_scriptLoadPending = false;
    g_menuToReopen = g_nWaitWord != WaitWord::Stopped      ? MenuType::None
                     : g_campStarted                       ? MenuType::Party
                     : g_battleStatus.isLocationSelectOpen ? MenuType::Location
                                                           : MenuType::None;
}

void ReopenCamp()
{
    if (g_menuToReopen != MenuType::None && g_nControllerState != ControllerState::Loading)
        CMenuManager::GetInstance().OpenMenu(std::exchange(g_menuToReopen, MenuType::None), -1);
}

void SaveLeftCamp()
{
    const bool isInCamp = g_campStarted || g_battleStatus.isLocationSelectOpen;
    const bool isChallenge = g_gameMode == GameMode::Diravi;
    if (!(isInCamp || IsOnWalk()) || (g_gameMode != GameMode::Story && !isChallenge))
        return;
    if (g_questWindow)
        g_questWindow->Release();               // it has hidden the story's menus
    CMenuManager::GetInstance().CloseAll(true); // somebody may be choosing a leader
    if (isChallenge)
        GetGameManager().SaveSlot(SaveSlot::Session); // as its way back does
    else if (HasPartyChangedSinceSave())
        GetGameManager().AutoSave();
}
