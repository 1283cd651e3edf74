/*
 * Opening and closing of menus over the running game. OpenMenu looks up a menu's shared traits in
 * its MenuRow and its maker in g_menuMakers, then builds the menu and what surrounds it. CloseAll
 * takes both away again. GoBack decides through FindWayBack whether back leads to another menu, to
 * practice, to a waiting script or to the game. Update is the frame step that drives
 * g_nControllerState from MenuOpening to Menu and from MenuClosed back to play, waiting for
 * animations in between. CloseAll leaves that state alone, so whoever calls it has to set the next
 * one.
 */
#include "adv/menu/MenuManager.h"

#include "adv/menu/MenuBg.h"
#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemCommand.h"
#include "adv/menu/save/SaveMenuManager.h"
#include "adv/scene/message/Choice.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageWindow.h"
#include "adv/scene/message/NameWindow.h"
#include "adv/scene/message/TimeGauge.h"
#include "adv/scene/sound/Voice.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Paths.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/party/BattleStatus.h"
#include "game/save/ConfigFile.h"
#include "state/BattleScene.h"
#include "state/GameData.h"
#include "state/InputState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "state/WaitHold.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/text/String.h"
#include "ui/widgets/MessageBox.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/ScrollBar.h"
#include "ui/widgets/TabBar.h"
#include "ui/widgets/TitleBar.h"

#include <algorithm>

std::vector<MenuCompanion> g_menuCompanions;

namespace
{

constexpr int kHookCommands = 100'000; // more means that it never ends

// The party menu's help of the first visits, in this order.
constexpr int kPartyHelp[] = {7, 36, 41, 43, 46, 50, 52, 54, 22, 20};
constexpr int kFirstCampHelp = 5;
constexpr int kDiraviHelp = 28;
constexpr int kCheckerHelp = 27;
constexpr int kFirstCampTitle = 8;

// ShowPartyHelp tests the former state against the complement of this mask, so a way to the party
// menu from another menu does not count as a new visit.
constexpr int kMenuStates = ControllerState::MenuOpening | ControllerState::Menu | ControllerState::MenuClosed;

// OpenMenu falls back on this for a type outside the table. By MenuRow's defaults it has no title,
// help page or remembered scroll position, but it does get tabs and the menu sound.
const MenuRow kUnknownMenu{};

// Menus that lie under others.
bool IsBaseMenu(int type)
{
    return type == MenuType::Location || type == MenuType::GameOver || type == MenuType::Pause;
}

bool IsFirstCamp()
{
    return g_gameMode != GameMode::Diravi && g_gameMode != GameMode::Checker && !g_campStarted;
}

// Null stands for both "the game names no script" and "it could not be loaded". RunHook accepts
// null, so callers need not tell the two apart.
std::unique_ptr<CScript> LoadHook(const SystemData::Script& hook)
{
    auto script = std::make_unique<CScript>();
    const bool isLoaded = !hook.name.empty() && script->Load(ReplaceExtension(hook.name, "bin"), g_settingsPack.get());
    return isLoaded ? std::move(script) : nullptr;
}

// Runs the hook to its end within this one call, not spread over frames. The wait word and the
// flag for kept values belong to the story's script, so both are put back afterwards and the story
// goes on waiting for whatever it waited for.
void RunHook(CScript* script, int marker)
{
    if (!script || !script->JumpToMarker(marker))
        return;
    const int waitWord = g_nWaitWord;
    const bool keepsValues = std::exchange(g_bKeepsScriptValues, false);
    // The work is done in the condition: it stops when Execute returns false or the limit of
    // commands is reached.
    for (int i = 0; i < kHookCommands && script->Execute(); ++i)
    {
    }
    g_bKeepsScriptValues = keepsValues;
    g_nWaitWord = waitWord;
}

void ShowHelpPage(int page)
{
    if (g_unlockHelp && page >= 0)
        g_unlockHelp(page);
}

// The mode decides first, then the first camp. Only after these does the list of pages count, and
// then only when the player comes from outside the menus.
void ShowPartyHelp(int formerState)
{
    const auto& party = CBattleCommon::g_battleStatus;
    if (g_gameMode == GameMode::Diravi)
        ShowHelpPage(kDiraviHelp);
    else if (g_gameMode == GameMode::Checker)
        ShowHelpPage(kCheckerHelp);
    else if (IsFirstCamp())
        ShowHelpPage(kFirstCampHelp);
    else if (formerState & ~kMenuStates)
    {
        // One page for each visit: with 7 and 36 seen, 41 is next. When all have been seen,
        // nothing is shown.
        const auto page = std::ranges::find_if(kPartyHelp, [&](int number) { return !party.IsHelpSeen(number); });
        if (page != std::end(kPartyHelp))
            ShowHelpPage(*page);
    }
}

// True means that the menu has handled the step itself and stays open. False also covers a menu
// without a maker, without a stepBack or without an open object.
bool StepBackInMenu()
{
    const MenuMaker* maker = FindMenuMaker(g_currentMenuType);
    return maker && maker->stepBack && GetMenuObject(g_currentMenuType) && maker->stepBack();
}

// The menu may first step back within itself. Otherwise the change to practice is left as a
// pending action, and OnMenuClosed is not called, so the closing script does not run on this way.
void GoBackToPractice(CMenuManager& menus)
{
    if (StepBackInMenu())
        return;
    menus.CloseAll();
    g_nControllerState = ControllerState::PendingAction;
    g_pendingAction = PendingAction::EnterPractice;
    g_nWaitWord = WaitWord::Stopped;
}

// Beside the types of menus.
enum WayBack : int
{
    ToGame = MenuType::None, // all menus close
    // Negative, so that GoBack's test for way >= 0 does not take it for a menu type.
    ToPractice = -2,
    ToScript = -3, // it waits for the menu's answer
};

// Where back leads from the open menu: to another one, or to one of these.
int FindWayBack(bool isOverStory)
{
    const int type = g_currentMenuType;
    const bool isPractising = g_battleMode == BattleMode::Practice;
    // A popup may hold the wait word at the moment.
    const bool isCampAwaited = g_campStarted && CWaitHold::GetWordBelow() == WaitWord::Stopped;
    // The location menu lies beneath the party menu and is still open, so it comes before a
    // waiting script.
    if (type == MenuType::Party && GetMenuObject(MenuType::Location))
        return MenuType::Location;
    if (type == MenuType::Party)
        return isCampAwaited && !isPractising ? ToScript : ToGame;
    if (type == MenuType::Weapon && isPractising)
        return ToPractice;

    // These comparisons rely on the order of MenuType: backlog, save, load and settings lie side
    // by side, and so do the camp's menus from BattleCharacter to Location.
    const bool isOfSystem = type >= MenuType::Backlog && type <= MenuType::Settings;
    if (isOfSystem && GetMenuObject(MenuType::GameOver))
        return MenuType::GameOver;
    const bool isOverCamp = isCampAwaited || g_stateMap.GetInt(key::PanelsHidden) ||
                            CBattleCommon::g_battleStatus.fieldMap >= 0 || GetMenuObject(MenuType::Location);
    const bool isOfCamp = type >= MenuType::BattleCharacter && type <= MenuType::Location;
    const bool isOfChallenge = type == MenuType::Storage || type == MenuType::Ranking;
    const bool isBesideParty =
        isOfCamp || (isOfSystem && isOverCamp && !isOverStory) || (isOfChallenge && isCampAwaited);
    const bool canBeThere = FindMenuMaker(MenuType::Party) && !GetMenuObject(MenuType::Pause);
    // Status leads to the party menu as one of the camp's own. Save does so only over the camp:
    // opened from the story it leads to the game. Without a maker for the party menu, or with the
    // pause menu open, all of these lead to the game.
    return isBesideParty && canBeThere ? int{MenuType::Party} : int{ToGame};
}

// The slot is emptied at once although the object may still be moving out, so later tests see it
// as gone and a successor can be made meanwhile.
template <class Pointer>
void CloseSlot(Pointer& slot)
{
    if (slot)
        slot->Close();
    slot.Set(nullptr);
}

// They count and wait only while the story runs.
void ShowCountdowns(bool isShown)
{
    SetShown(g_voiceGauge, isShown);
    SetShown(g_autoGauge, isShown);
    SetShown(g_choiceMenu, isShown);
}

} // namespace

void CloseQuestWindow()
{
    CloseSlot(g_questWindow);
}

CMenuManager& CMenuManager::GetInstance()
{
    static CMenuManager manager;
    return manager;
}

// Runs at the first GetInstance, so g_systemData and g_settingsPack have to be ready by then.
// After a later change of them LoadScripts must be called again.
CMenuManager::CMenuManager()
{
    LoadScripts();
}

// Defined here because the header only declares CScript, and unique_ptr needs the complete type to
// delete it.
CMenuManager::~CMenuManager() = default;

void CMenuManager::LoadScripts()
{
    m_openScript = LoadHook(g_systemData.menuOpenScript);
    m_closeScript = LoadHook(g_systemData.menuCloseScript);
}

// Without a maker nothing is made, and an open menu marked Kept stays as it is. One marked Ignored
// is neither released nor closed before its maker is called again.
void CMenuManager::MakeMenu(const MenuRow& menu, int argument)
{
    const MenuMaker* maker = FindMenuMaker(menu.type);
    CObjectPointer& open = GetMenuObject(menu.type);
    if (!maker || (menu.existing == MenuRow::Existing::Kept && open))
        return;
    if (menu.existing == MenuRow::Existing::Released && open)
        open->Release();
    if (menu.existing == MenuRow::Existing::Closed && open)
        open->Close();
    open.Set(maker->make(argument));
    const MenuMaker::Scroll scroll = maker->getScroll ? maker->getScroll() : MenuMaker::Scroll{};
    // A bar that exists already is left alone, which covers makers that create their own. Position
    // 0 is a valid start of a list; only negative ones mean that no bar is wanted here.
    if (scroll.position >= 0 && !g_scrollBar)
        CreateScrollBar(scroll.position, scroll.page, scroll.total);
}

void CMenuManager::OpenMenu(int type, int argument)
{
    CloseHelpChip();
    // Read before it is overwritten below: both the story test and the party help need to know
    // where the player came from.
    const int formerState = g_nControllerState;
    // Decided only when leaving the running game. While the player moves from menu to menu the
    // answer stays, so back from the settings still knows that the story lies beneath.
    if (formerState & (ControllerState::Play | ControllerState::Auto | ControllerState::Skip))
        m_bOverStory = type <= MenuType::Settings && g_stateMap.GetInt(key::MenuShown);
    g_nControllerState = ControllerState::MenuOpening;
    g_currentMenuType = type;
    g_bMenuOpen = true;

    const MenuRow* known = FindMenuRow(type);
    const MenuRow& menu = known ? *known : kUnknownMenu;
    MakeMenu(menu, argument);
    type == MenuType::Party ? ShowPartyHelp(formerState) : ShowHelpPage(menu.helpPage);
    // Survives CloseAll(true), so a switch between menus does not build the background again.
    if (!m_background)
        m_background.Set(RegisterObject(std::make_unique<CMenuBg>()));
    for (const MenuCompanion& companion : g_menuCompanions)
        if (companion.menuOpened)
            companion.menuOpened(type);
    ShowBars(menu);

    // The bar may stand elsewhere than the remembered position, for example when the list has
    // become shorter. The bar's position wins, and the list is refreshed to match it.
    if (g_scrollBar && menu.scroll && *menu.scroll != g_scrollBar->GetPosition())
    {
        *menu.scroll = g_scrollBar->GetPosition();
        if (const CObjectPointer& open = GetMenuObject(type))
            open->Refresh();
    }
    GetSystemCommand().StartMenu();
    OnMenuOpened();
    if (type != MenuType::Backlog)
        StopCurrentVoice();
    if (menu.hasSound)
        PlaySystemSe(SystemSe::Menu);
}

void CMenuManager::OpenOverGame(int type)
{
    CloseInfoMessage();
    OpenMenu(type, -1);
}

// An existing title bar only gets a new number instead of being replaced. The tab bar is made anew
// after each switch, because CloseAll removes it even when the base stays; the system bar remains.
void CMenuManager::ShowBars(const MenuRow& menu)
{
    const int title = menu.type == MenuType::Party && IsFirstCamp() ? kFirstCampTitle : menu.title;
    if (title < 0)
        CloseSlot(g_titleBar);
    else if (g_titleBar)
        g_titleBar->m_nId = title;
    else
        g_titleBar.Set(RegisterObject(std::make_unique<CAnimeTitleBar>(title)));

    if (!menu.hasTabs)
    {
        CloseSlot(g_tabBar);
        if (g_systemBar)
            g_systemBar->Refresh();
        CloseSlot(g_systemBar);
    }
    else
    {
        if (!g_tabBar)
            g_tabBar.Set(RegisterObject(std::make_unique<CAnimeTabBar>()));
        if (!g_systemBar)
            g_systemBar.Set(RegisterObject(std::make_unique<CAnimeSystemBar>()));
        g_systemBar->Refresh();
    }
}

// Only the way to the party menu from another menu can end early as a step back. Otherwise the
// base stays during the change, and OpenMenu sets the new type and state.
void CMenuManager::SwitchMenu(int type, int argument)
{
    if (type == MenuType::Party && g_currentMenuType != MenuType::Party && StepBackInMenu())
        return;
    CloseAll(true);
    OpenMenu(type, argument);
}

void CMenuManager::ApplySettings()
{
    m_bSettingsChanged = false;
    // Either text may be missing at the moment. The colour is taken from the character number in
    // the state map.
    for (const TObjectPointer<CString>& text : {g_messageText, g_nameText})
    {
        if (!text)
            continue;
        text->SetColor(GetCharTextColorNo(g_stateMap.GetInt(key::Character)));
        text->Refresh();
    }
    RefreshSaveSlots();
    if (g_choiceMenu)
        g_choiceMenu->Refresh();
    SaveConfigFile();
}

void CMenuManager::CloseAll(bool keepsBase)
{
    GetSystemCommand().ClearFocus();
    // Done while the menus are still open, and also on a mere switch, so the settings are saved as
    // soon as the player leaves their menu.
    if (m_bSettingsChanged)
        ApplySettings();
    for (int type = 0; type < MenuType::Count; ++type)
        if (const CObjectPointer& menu = GetMenuObject(type); menu && !(keepsBase && IsBaseMenu(type)))
            menu->Close();
    CloseSlot(g_messageBox);
    for (const MenuCompanion& companion : g_menuCompanions)
        if (companion.menusClosed)
            companion.menusClosed(keepsBase);
    CloseSlot(g_scrollBar);
    CloseSlot(g_tabBar);
    // With another menu to follow, the current type and the open flag stay set, since OpenMenu
    // writes both anew.
    if (keepsBase)
        return;
    CloseSlot(m_background);
    CloseSlot(g_titleBar);
    CloseSlot(g_systemBar);
    g_currentMenuType = MenuType::None;
    g_bMenuOpen = false;
}

void CMenuManager::OnMenuOpened()
{
    HideGameWindows();
    ShowCountdowns(false);
    RunHook(m_openScript.get(), g_systemData.menuOpenScript.entry);
}

// Update also calls this when hidden windows come back, so the closing script runs then too. A
// message that is only heard keeps its windows hidden.
void CMenuManager::OnMenuClosed()
{
    if (!IsMessageOnlyHeard())
        ShowGameWindows();
    ShowCountdowns(true);
    RunHook(m_closeScript.get(), g_systemData.menuCloseScript.entry);
}

void CMenuManager::ShowGameWindows()
{
    ShowStoryWindows(true);
}

void CMenuManager::HideGameWindows()
{
    ShowStoryWindows(false);
}

// The choice menu counts as well, though it is not in the list of makers. Makers without an open
// object are not asked.
bool CMenuManager::IsMenuAnimating() const
{
    if (g_choiceMenu && g_choiceMenu->IsAnimating())
        return true;
    return std::ranges::any_of(g_menuMakers, [](const MenuMaker& maker) {
        return maker.isAnimating && GetMenuObject(maker.type) && maker.isAnimating();
    });
}

void CMenuManager::GoBack()
{
    // An open quest window takes the first back; the menu below it needs another one.
    if (g_questWindow)
        return CloseQuestWindow();
    const int way = FindWayBack(m_bOverStory);
    UseUpInput(); // who fights below the menu does not hear its keys
    if (way >= 0)
        return SwitchMenu(way);
    if (way == ToPractice)
        return GoBackToPractice(*this);
    // The maker hears whether a script waits. If so, nothing is closed here: the menu has to
    // answer the script or stay open.
    if (const MenuMaker* maker = FindMenuMaker(g_currentMenuType); maker && maker->leave)
        maker->leave(way == ToScript);
    if (way == ToScript)
        return;
    CloseAll();
    OnMenuClosed();
    // Control does not return to the game yet: Update waits in this state until the animations
    // have ended.
    g_nControllerState = ControllerState::MenuClosed;
}

bool CMenuManager::IsUnderPopup() const
{
    return g_nControllerState == ControllerState::Menu && g_nWaitWord == WaitWord::Show &&
           g_currentMenuType != MenuType::Quest;
}

void CMenuManager::Update()
{
    const InputState& input = g_inputState;
    const bool isCancelled = input.RightClick() || input.IsTriggered(InputBit::Cancel);
    // One state is handled per call, so a menu that has just finished opening hears cancel in the
    // next frame at the earliest.
    switch (g_nControllerState)
    {
    case ControllerState::Play:
        if (isCancelled && g_nWaitWord != WaitWord::ChoiceMenu) // an announcement takes cancel as its answer
            CloseQuestWindow();
        break;
    case ControllerState::WindowsHidden:
        if (isCancelled || input.LeftClick() || input.MiddleClick() || input.IsTriggered(InputBit::Decide) ||
            input.wheel)
        {
            UseUpInput();
            OnMenuClosed();
            GetGameManager().SelectPlayState();
        }
        break;
    case ControllerState::MenuOpening:
        if (!IsMenuAnimating())
            g_nControllerState = ControllerState::Menu;
        break;
    // The game over menu cannot be cancelled. While a message box, a comment being edited or a
    // popup is there, cancel is not meant for the menu.
    case ControllerState::Menu:
        if (isCancelled && !g_messageBox && !g_bEditingComment && g_currentMenuType != MenuType::GameOver &&
            !IsUnderPopup())
        {
            PlaySystemSe(SystemSe::Cancel);
            GoBack();
        }
        break;
    case ControllerState::MenuClosed:
        if (IsMenuAnimating())
            break;
        GetGameManager().SelectPlayState();
        // Only a script that waited for the menu is set running again; any other wait word stays.
        if (g_nWaitWord == WaitWord::Menu)
            g_nWaitWord = WaitWord::Run;
        break;
    }
}
