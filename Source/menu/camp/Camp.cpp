#include "menu/camp/Camp.h"

#include "adv/menu/MenuManager.h"
#include "battle/mode/Practice.h"
#include "game/GameManager.h"
#include "game/party/BattleStatus.h"
#include "game/save/ConfigFile.h"
#include "game/save/History.h"
#include "game/save/LastSave.h"
#include "game/save/SaveSlots.h"
#include "game/save/SaveWriter.h"
#include "menu/camp/CampField.h"
#include "menu/camp/HelpMenu.h"
#include "menu/camp/LocationSelectMenu.h"
#include "menu/camp/MainMenuWindow.h"
#include "menu/camp/PartyMenu.h"
#include "menu/camp/StatusMenu.h"
#include "menu/common/HelpInfoWindow.h"
#include "state/BattleScene.h"
#include "state/GlobalState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/WaitHold.h"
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

void CloseMenus()
{
    const bool isAsked = g_stateMap.m_mapInt.contains(key::ShownQuestId); // by the script, and again after a load
    if (g_questWindow && !isAsked)
        g_questWindow->Release();               // it has hidden the story's menus
    CMenuManager::GetInstance().CloseAll(true); // somebody may be choosing a leader
}

// What was won is the player's, though he leaves before he has seen it all: the script goes on to where it waits next.
bool LeaveResult()
{
    if (!m_opBattle || !m_opBattle->SkipResult())
        return false;
    UpdateScript();
    return true;
}

// A command has the turn that no load runs again: a question, a menu, the floor select, a fight of the story.
bool IsCommandAwaited()
{
    constexpr int kCommands = WaitWord::Stopped | WaitWord::Menu | WaitWord::ExtraMode;
    return (g_nWaitWord | CWaitHold::GetWordBelow()) & kCommands;
}

// In the story's words, at a choice that the script wants saved, among people, or on a field map, whose fights begin
// again. What was won or bought, and what the script has asked to save, is kept in every other wait as well.
bool IsStoryKept(bool hasWon)
{
    constexpr int kMessages = WaitWord::Message | WaitWord::MessagePage | WaitWord::MessageAuto |
                              WaitWord::MessageVoice | WaitWord::VoicePosition;
    const int wait = CWaitHold::GetWordBelow();
    const bool isReading = wait & kMessages;
    const bool isAsked = wait & WaitWord::ChoiceMenu && g_stateMap.GetInt(key::ChoiceAutosave);
    const bool isAmongPeople = g_battleMode == BattleMode::FreeAction && g_nWaitWord == WaitWord::Stopped;
    return isReading || isAsked || isAmongPeople || HasFieldMap() ||
           (!IsCommandAwaited() && (hasWon || g_bAutosaveRequested || HasPartyChangedSinceSave()));
}

void SaveLeftStory(bool hasWon)
{
    if (GetMenuObject(MenuType::GameOver) || IsOnGeneratedFloor()) // lost after all; and no save holds such a floor
        return;
    if (!IsStoryKept(hasWon) || !HasPlayedSinceSave())
        return;
    CloseMenus();
    g_battleMode == BattleMode::FieldMap ? SaveBattleStart() : GetGameManager().AutoSave();
}

// The player has left it for a way back, and then the game itself before it has led there.
void GoOnWithSavedGame()
{
    if (!IsWayBack() || g_nCurrentAction < SaveSlot::FirstAuto)
        return;
    g_settings.lastSavedSlot = g_nCurrentAction;
    SaveConfigFileSoon();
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

void SaveLeftGame()
{
    if (g_nControllerState == ControllerState::PendingAction && g_pendingAction != PendingAction::EnterPractice)
        return GoOnWithSavedGame(); // its scene has gone
    const bool isChallenge = g_gameMode == GameMode::Diravi;
    if (g_gameMode == GameMode::Checker)
        LeaveResult(); // the script opens that of the stage, which counts
    if (!isChallenge && g_gameMode != GameMode::Story)
        return;
    const bool hasWon = !isChallenge && LeaveResult(); // a camp may follow
    if (!g_campStarted && !g_battleStatus.isLocationSelectOpen)
    {
        if (!isChallenge)
            SaveLeftStory(hasWon);
        return;
    }
    CloseMenus();
    if (isChallenge)
        GetGameManager().SaveSlot(SaveSlot::Session); // as its way back does
    else if (HasPartyChangedSinceSave())
        GetGameManager().AutoSave();
}

int SaveReplacedGame(int slot)
{
    const bool isDecided = m_opBattle && m_opBattle->IsDecided(); // the result may still bring something
    const bool beginsAgain = g_battleMode == BattleMode::FieldMap;
    if (!isDecided && !(beginsAgain ? HadUnsavedGainsBeforeFight() : HasUnsavedGains()))
        return SaveSlot::Session;
    g_saveWriter.Finish();
    const LastSave lastSave = g_lastSave;
    const bool isInBackup = lastSave.isLost && HasCrashBackup(); // to which つづきから leads
    const int lastSlot = std::exchange(g_settings.lastSavedSlot, SaveSlot::Session);
    SpareSlots({slot, lastSlot});
    SaveLeftGame();
    g_saveWriter.Finish();
    SpareSlots({});
    const int leftSlot = g_settings.lastSavedSlot;
    if (isInBackup && leftSlot != SaveSlot::Session)
        return leftSlot; // the game has its slot after all, and つづきから leads there
    g_lastSave = lastSave;
    g_settings.lastSavedSlot = lastSlot;
    if (leftSlot != SaveSlot::Session)
        RememberKeptParty();
    return leftSlot;
}
