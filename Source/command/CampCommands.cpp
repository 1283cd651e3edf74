/*
 * Connects script commands to the chapter number, the menus, the questions and help pages, and the
 * state bits of locations. Opening a menu does not pause the script by itself: the functions that
 * must pause it set g_nWaitWord, to Menu or to Stopped, and OpenLocationSelect and
 * OpenCheckerStageSelect leave it alone. AddCampCommands binds each function to its number.
 */
#include "command/CampCommands.h"

#include "adv/command/CommandShape.h"
#include "adv/menu/CheckWindow.h"
#include "adv/menu/MenuManager.h"
#include "challenge/floors/DiraviChallenge.h"
#include "engine/script/CommandTable.h"
#include "game/GameManager.h"
#include "game/party/BattleStatus.h"
#include "game/save/History.h"
#include "game/save/SaveSlots.h"
#include "menu/camp/CampField.h"
#include "menu/camp/LocationStates.h"
#include "menu/common/HelpInfoWindow.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "state/StateKeys.h"
#include "ui/widgets/Notices.h"

using CBattleCommon::g_battleStatus;

namespace
{

void SetChapterNo(int chapter)
{
    g_battleStatus.chapter = chapter;
}

int GetChapterNo()
{
    return g_battleStatus.chapter;
}

// Menus, questions, help

void OpenMenu(int type, int argument = -1)
{
    CMenuManager::GetInstance().OpenMenu(type, argument);
}

void OpenLocationSelect(int argument)
{
    OpenMenu(MenuType::Location, argument);
}

void OpenCheckerStageSelect()
{
    OpenMenu(MenuType::CheckerStage);
}

void OpenLoadMenuFromScript()
{
    // Stays set until EndScriptLoad sees a menu opening or open.
    g_scriptLoadPending = true;
    OpenMenu(MenuType::Load);
    g_nWaitWord = WaitWord::Menu;
}

void StartCampMenu(int, int location)
{
    RefillTreasures();
    CPopupEffectManager::GetInstance().CloseAll();
    g_campStarted = true;
    // Set before the session is saved, so that the save knows the new location.
    g_battleStatus.fieldMap = location;
    if (g_gameMode == GameMode::Diravi)
    {
        // Saved before the challenge starts, so the slot holds the state from before it.
        GetGameManager().SaveSlot(SaveSlot::Session);
        StartDiraviChallenge(false);
    }
    g_nWaitWord = WaitWord::Stopped;
    OpenMenu(MenuType::Party);
    // Comes last, so the snapshot is taken with the wait word set and the party menu requested.
    TakeSessionSnapshot();
}

void ShowCheckWindow(std::string question)
{
    Ask(question);
    // Marks the answer as one the script is waiting for.
    g_pendingConfirmation = PendingConfirmation::ScriptQuestion;
    g_nWaitWord = WaitWord::Menu;
}

void ShowHelpInfoWindow(int page)
{
    // A replay only notes the page as seen, so it will not appear later; live, a page is shown if
    // it has not been seen.
    if (g_bStateReplay)
        g_battleStatus.SetHelpSeen(page);
    else if (!g_battleStatus.IsHelpSeen(page))
        ShowHelpPage(page, CHelpInfoWindow::Use::HoldsScript);
}

// Locations

void StopAtBaseSelect(CScript& script)
{
    OpenMenu(MenuType::Location);
    g_nWaitWord = WaitWord::Stopped;
    if (script.m_bComesAgain) // the player has jumped ahead to here
        ShowInfoMessage("拠点選択画面で停止しました");
}

void SetBaseMainFlag(int base)
{
    // Changes the Open bit alone; commands 746 and 747 reach the other bits.
    SetLocationBits(base, LocationBit::Open);
}

void ClearBaseMainFlag(int base)
{
    ClearLocationBits(base, LocationBit::Open);
}

bool GetBaseMainFlag(int base)
{
    return GetLocationState(base) & LocationBit::Open;
}

} // namespace

void AddCampCommands()
{
    // 449 and 450 share one template, which writes 0 to show the panels and 1 to hide them.
    AddCommands({
        {443, SetChapterNo},
        {444, GetChapterNo},
        {449, SetSwitch<key::PanelsHidden, 0>},
        {450, SetSwitch<key::PanelsHidden, 1>},
        {465, OpenLocationSelect},
        {466, ShowCheckWindow},
        {467, ShowHelpInfoWindow},
        {468, StartCampMenu},
        {743, StopAtBaseSelect},
        {744, SetBaseMainFlag},
        {745, ClearBaseMainFlag},
        {746, SetLocationBits},
        {747, ClearLocationBits},
        {748, GetBaseMainFlag},
        {825, OpenLoadMenuFromScript},
        {826, OpenCheckerStageSelect},
    });
}

void EndScriptLoad(bool)
{
    // Either bit is enough. With neither set, the load stays pending.
    if (g_nControllerState & (ControllerState::MenuOpening | ControllerState::Menu))
        g_scriptLoadPending = false;
}
