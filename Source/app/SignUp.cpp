/*
 * Connects the subsystems by filling global tables and function hooks: the steps of a frame, of a
 * scene reset and of a scene rebuild, the script waits and commands, the menus, the battle modes,
 * the save parts and the answers to confirmations. SignUp calls one function for each of these
 * areas, and the entries it leaves behind are run later by whoever walks the tables. Small
 * adapters defined here put extra work around an entry, such as saving the running game before a
 * load replaces it. The look-ahead thread, the pending actions and the menu companions each have
 * two halves in these tables that have to be changed together.
 */
#include "app/SignUp.h"

#include "adv/balloon/BalloonManager.h"
#include "adv/balloon/NoticeManager.h"
#include "adv/command/MessageCommands.h"
#include "adv/command/SaveCommands.h"
#include "adv/command/SceneCommands.h"
#include "adv/command/SystemCommands.h"
#include "adv/command/UtilityCommands.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemCommand.h"
#include "adv/menu/backlog/BackLogManager.h"
#include "adv/menu/choice/SelectButtonManager.h"
#include "adv/menu/choice/SelectMenuManager.h"
#include "adv/menu/gallery/GalleryActions.h"
#include "adv/menu/save/SaveMenuManager.h"
#include "adv/menu/settings/ConfigMenu.h"
#include "adv/menu/settings/SettingsActions.h"
#include "adv/scene/BufferObject.h"
#include "adv/scene/CallObject.h"
#include "adv/scene/Movie.h"
#include "adv/scene/ObjectGroupRecord.h"
#include "adv/scene/Scene.h"
#include "adv/scene/SceneSteps.h"
#include "adv/scene/ScreenCopy.h"
#include "adv/scene/ScriptObjectRecord.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/ModeIcon.h"
#include "adv/scene/message/SceneTextEvents.h"
#include "adv/scene/sound/Bgm.h"
#include "adv/scene/sound/BgmName.h"
#include "adv/scene/sound/SceneSound.h"
#include "adv/scene/stand/StandRecord.h"
#include "battle/hud/GameHud.h"
#include "battle/hud/gauge/MoneyGauges.h"
#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleSetup.h"
#include "battle/mode/Practice.h"
#include "battle/rule/BattleManager.h"
#include "battle/script/AlgorithmCommands.h"
#include "battle/script/BattleSave.h"
#include "battle/script/ScriptManager.h"
#include "battle/script/ScriptMeka.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Camera.h"
#include "battle/work/Works.h"
#include "challenge/checker/CheckerRecords.h"
#include "challenge/checker/CheckerResult.h"
#include "challenge/checker/CheckerStageSelect.h"
#include "challenge/ranking/RankingMenu.h"
#include "command/BalloonCommands.h"
#include "command/CampCommands.h"
#include "command/CheckerCommands.h"
#include "command/FieldCommands.h"
#include "command/FloorCommands.h"
#include "command/QuestCommands.h"
#include "command/RewardCommands.h"
#include "command/battle/BattleCommands.h"
#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "engine/script/LookaheadThread.h"
#include "fieldmap/battle/FieldMapBattle.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/manager/FieldScene.h"
#include "fieldmap/talk/FreeAction.h"
#include "fieldmap/talk/MobTalk.h"
#include "game/FrameSteps.h"
#include "game/GameManager.h"
#include "game/MainWindow.h"
#include "game/PendingActions.h"
#include "game/SceneState.h"
#include "game/SceneSteps.h"
#include "game/ScriptWait.h"
#include "game/party/PartyRoles.h"
#include "game/save/ConfigFile.h"
#include "game/save/History.h"
#include "game/save/ProgressFiles.h"
#include "game/save/SaveActions.h"
#include "game/save/SaveParts.h"
#include "game/save/SaveSlots.h"
#include "game/save/SaveThumbnails.h"
#include "game/save/SaveWriter.h"
#include "menu/battle/BattleCharMenu.h"
#include "menu/battle/BattleMenu.h"
#include "menu/camp/Camp.h"
#include "menu/camp/LocationSelectMenu.h"
#include "menu/camp/TensionUpWindow.h"
#include "menu/common/HelpInfoWindow.h"
#include "menu/common/MenuCharManager.h"
#include "menu/equip/convert/AnveltizeMenu.h"
#include "menu/equip/costume/CostumeMenu.h"
#include "menu/equip/storage/StorageMenu.h"
#include "menu/equip/weapon/WeaponMenu.h"
#include "quest/QuestManager.h"
#include "quest/QuestMenu.h"
#include "reward/GameRewards.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"
#include "ui/ObjectSlots.h"
#include "ui/ScreenEffects.h"
#include "ui/Transition.h"

#include <algorithm>

namespace
{

// What was asked for in this frame is read from now on.
void StartLoaders()
{
    // The surface and wave loaders are started here and not where a file is asked for, so the
    // requests of one frame go out together. This step therefore stands in the frame list behind
    // the script and object steps, which can still ask for files.
    g_waveManager->GetLoader().StartIfPending();
    g_surfaceManager->StartLoader();
    g_splitSurfaceManager->StartLoader();
    PollBattleLoaders();
    CountMissingFrame();
}

// A recorded play waits for it, since it is the same every time.
void SettleAutomaticSave()
{
    // With g_loadsBesideGame set, Finish is called only once the writer reports that it is over,
    // so a save still being written does not hold up the frame. Without it, Finish is called in
    // every frame, however far the writer has come.
    if (!g_loadsBesideGame || g_saveWriter.IsOver())
        g_saveWriter.Finish();
}

// The lambdas fetch their manager or window when the step runs, not when the list is filled. That
// is why g_objectManager, for one, need not exist yet at sign-up.
void SignUpFrame()
{
    // The place of a row matters. A confirmation stands before the pending actions, so an action
    // it asks for can be carried out in the same frame. Battle hits come after the objects have
    // been updated, and new objects are flushed before dead ones. The loaders follow all of these,
    // and the saving steps come after the loaders.
    g_frameSteps = {
        {"skip level", UpdateSkipLevel},
        {"confirmation", CarryOutConfirmation},
        {"pending action", CarryOutPendingAction},
        {"loaded scene", ShowLoadedScene},
        {"loaded camp", ReopenCamp},
        {"hotkeys", [] { GetSystemCommand().UpdateHotkeys(); }},
        {"menus", [] { CMenuManager::GetInstance().Update(); }},
        {"mouse", [] { GetSystemCommand().FollowMouse(); }},
        {"auto and skip mode", UpdateMessageModes},
        {"message", UpdateMessage},
        {"system command", [] { GetSystemCommand().Update(); }},
        {"script", UpdateScript},
        {"screen effects", [] { GetScreenEffects().Step(); }},
        {"battle view", CBattleCommon::UpdateBattleView},
        {"objects", UpdateObjects},
        {"battle hits", CBattleCommon::RunBattlePostUpdate},
        {"script units", FollowScriptUnits},
        {"screen copy", DropScreenCopy},
        {"new objects", [] { g_objectManager->FlushNewObjects(); }},
        {"dead objects", [] { g_objectManager->FlushDeadObjects(); }},
        {"loaders", StartLoaders},
        {"automatic save", SettleAutomaticSave},
        {"settings file", WriteDueConfigFile},
        {"refused files", TellRefusedFiles},
        {"screen saver", [] { GetMainWindow().GetHostWindow().KeepAwake(g_settings.noScreenSaver); }},
    };
}

// Pairs each wait word with the function that is asked whether the wait is over. The functions are
// stored, not called. A new WaitWord needs a row here as well as its function.
void SignUpWaits()
{
    g_scriptWaits = {
        {WaitWord::Message, HasMessageEnded},
        {WaitWord::MessageBox, HasMessageBoxEnded},
        {WaitWord::Effect, HasEffectEnded},
        {WaitWord::Movie, HasMovieEnded},
        {WaitWord::Visual, HasVisualWaitEnded},
        {WaitWord::Stand, HasStandWaitEnded},
        {WaitWord::ScriptObject, HasObjectWaitEnded},
        {WaitWord::ChoiceMenu, HasChoiceMenuEnded},
        {WaitWord::ChoiceButtons, HasButtonChoiceEnded},
        {WaitWord::ScriptObjectGroup, HasGroupWaitEnded},
        {WaitWord::Se, HasSeWaitEnded},
        {WaitWord::LoopVoice, HasLoopVoiceWaitEnded},
        {WaitWord::Bgm, HasBgmWaitEnded},
        {WaitWord::ExtraMode, HasExtraModeEnded},
        {WaitWord::Time, HasTimePassed},
        {WaitWord::DrawnFrame, IsFrameDrawn},
        {WaitWord::SystemSe, HasSystemSeEnded},
        {WaitWord::SystemVoice, HasSystemVoiceEnded},
    };
}

// The commands are defined beside the code they drive; here only their Add functions are called. A
// new group of commands needs its header above and a call in this list.
void SignUpCommands()
{
    AddSystemCommands();
    AddSaveCommands();
    AddMessageCommands();
    AddJumpCommands();
    AddSwitchCommands();
    AddVisualCommands();
    AddTransitionCommands();
    AddScreenEffectCommands();
    AddPlaneCommands();
    AddStandCommands();
    AddObjectCommands();
    AddCallObjectCommands();
    AddChoiceCommands();
    AddBgmCommands();
    AddVoiceCommands();
    AddSoundCommands();
    AddGroupCommands();
    AddBufferCommands();
    AddStringCommands();
    AddFileCommands();
    AddMovieCommands();
    AddBalloonCommands();
    AddNoticeCommands();
    AddCampCommands();
    AddCheckerCommands();
    AddPartyCommands();
    AddBattleCommands();
    AddFieldCommands();
    AddTalkCommands();
    AddFloorCommands();
    AddRewardCommands();
    AddQuestCommands();
}

// Runs Stop or Resume on the look-ahead thread, given as a pointer to a member function. It does
// nothing when there is no such thread, so the reset and rebuild lists can name it without a check
// of their own.
void TellLookahead(void (CLookaheadThread::*operation)())
{
    if (g_lookahead)
        (*g_lookahead.*operation)();
}

// Sets the hooks of the scene and the two lists that take a scene down and build it up again. A
// part that holds something of the scene usually needs a row in both.
void SignUpScene()
{
    g_textEvents = std::make_unique<CSceneTextEvents>();
    g_completeSceneFades = CompleteSceneFades;
    g_showThumbnailVisuals = ShowThumbnailVisual;
    g_showBalloons = ShowBalloons;
    // The look-ahead is stopped in the first row, before the rows that release what belongs to the
    // scene, and is resumed in the last row of the rebuild list. Steps that have no use for the
    // SceneReset are wrapped in lambdas that drop it, since each row is called with one.
    g_sceneResetSteps = {
        {"look-ahead", [](const SceneReset&) { TellLookahead(&CLookaheadThread::Stop); }},
        {"menus", [](const SceneReset&) { CMenuManager::GetInstance().CloseAll(); }},
        {"help page", [](const SceneReset&) { ReleaseHelpPage(); }},
        {"tension up", [](const SceneReset&) { ReleaseTensionUp(); }},
        {"screen", CoverScene},
        {"quests", [](const SceneReset&) { CQuestManager::GetInstance().ReleaseWindows(); }},
        {"rewards", [](const SceneReset&) { ReleaseRewards(); }},
        {"checker result", [](const SceneReset&) { ReleaseCheckerResult(); }},
        {"music", FadeOutMusic},
        {"sounds", FadeOutSceneSounds},
        {"balloons", ReleaseBalloons},
        {"message", [](const SceneReset&) { CloseMessageScreen(); }},
        {"choice", [](const SceneReset&) { CloseButtonChoice(); }},
        {"called scripts", ReleaseCallObjects},
        {"floor select", ReleaseFloorSelect},
        {"field", fieldmap::ReleaseFieldScene},
        {"battle", ReleaseBattleScene},
        {"planes", ReleasePlanes},
        {"buffers", ReleaseBuffers},
        {"records", ClearSceneRecords},
    };
    // Definition and script stand first, ahead of everything that is shown or heard. The third
    // value tells for which kind of rebuild a row counts: these two are marked Story, the field is
    // marked Both, and a row without a value takes the default of SceneRebuildStep. The look-ahead
    // resumes last, when the rows above have put the scene back.
    g_sceneRebuildSteps = {
        {"definition", RebuildDefinition, SceneRebuildStep::Story},
        {"script", RebuildScript, SceneRebuildStep::Story},
        {"planes", RebuildPlanes},
        {"visuals", RebuildVisuals},
        {"stands", RebuildStands},
        {"script objects", RebuildObjects},
        {"object groups", RebuildObjectGroups},
        {"buffers", RebuildBuffers},
        {"called scripts", RebuildCallObjects},
        {"music", RebuildMusic},
        {"sounds", RebuildSceneSounds},
        {"fill", RebuildFill},
        {"message", RebuildMessageScreen},
        {"waits", RebuildWaits},
        {"choice menu", RebuildChoiceMenu},
        {"choice", RebuildButtonChoice},
        {"message wait", RebuildMessageWait},
        {"camp", RebuildCamp},
        {"experience", RebuildExperience},
        {"field", fieldmap::RebuildField, SceneRebuildStep::Both},
        {"battle", RebuildBattle},
        {"money", CAnveltGauge::SkipCounting},
        {"balloons", RebuildBalloons},
        {"notices", [] { CNoticeManager::GetInstance().Rebuild(); }},
        {"quest", RebuildQuestWindow},
        {"look-ahead", [] { TellLookahead(&CLookaheadThread::Resume); }},
    };
}

// The music follows the player when he leaves the window; his last word is spoken without menus.
class WindowEvents final : public MainWindowEvents
{
public:
    void OnSoundAllowed(bool isAllowed) override { isAllowed ? ResumeBgm() : PauseBgm(); }
    void OnQuit() override { SaveLeftGame(); }
    void OnQuitScript() override
    {
        // The check window may be absent, so it is tested before it is released. The controller
        // state is read after CloseAll: if closing the menus has already brought it back to Play,
        // OnMenuClosed is not called on top of that.
        CMenuManager& menus = CMenuManager::GetInstance();
        if (g_checkWindow)
            g_checkWindow->Release();
        menus.CloseAll();
        if (g_nControllerState != ControllerState::Play)
            menus.OnMenuClosed();
    }
};

void SignUpWindow()
{
    // The global keeps only a pointer, so the object is static and outlives this function.
    static WindowEvents events;
    g_mainWindowEvents = &events;
}

// Wraps a load so that the running game is saved before it is replaced. Load is a template
// argument, which makes each use a plain function without parameters that fits into the table of
// confirmed steps.
template <void (*Load)()>
void LeaveForSave()
{
    // Without a good slot there is nothing to load that would replace the running game, so nothing
    // is saved. Load is still called and deals with the slot itself.
    if (IsSlotGood(g_slotChoice.slot))
        SaveReplacedGame(g_slotChoice.slot);
    Load();
}

// Wraps a step back in the story: the running game is saved first, and the step is told which slot
// it went to.
template <void (*GoBack)(int leftSlot)>
void LeaveForWayBack()
{
    // A negative result, meaning no slot, is passed on as 0. So 3 stays 3, while -1 becomes 0.
    GoBack(std::max(SaveReplacedGame(), 0));
}

// The save has to come first, while the game that is being left is still the current one.
void LeaveForTitle()
{
    SaveLeftGame();
    ConfirmTitle();
}

void SignUpPendingActions()
{
    // Loads, the step back, the backlog line and the way to the title go through the wrappers
    // above, because they leave the running game. The other rows name their function directly and
    // save nothing extra here. For Quit, the window's OnQuit calls SaveLeftGame.
    g_confirmedSteps = {
        {PendingConfirmation::SaveFromStory, ConfirmSaveFromStory},
        {PendingConfirmation::LoadFromStory, LeaveForSave<ConfirmLoadFromStory>},
        {PendingConfirmation::SaveFromMenu, ConfirmSaveFromMenu},
        {PendingConfirmation::LoadFromMenu, LeaveForSave<ConfirmLoadFromMenu>},
        {PendingConfirmation::ExchangeSlots, ConfirmExchange},
        {PendingConfirmation::DeleteSlot, ConfirmDeletion},
        {PendingConfirmation::RestoreDefaults, ConfirmDefaultsInMenu},
        {PendingConfirmation::BackOneStep, LeaveForWayBack<ConfirmStepBack>},
        {PendingConfirmation::NextChoice, ConfirmNextChoice},
        {PendingConfirmation::BacklogLine, LeaveForWayBack<ConfirmBacklogLine>},
        {PendingConfirmation::ToTitle, LeaveForTitle},
        {PendingConfirmation::Quit, ConfirmQuit},
        {PendingConfirmation::ScriptQuestion, AnswerScript},
    };
    // These are the actions that the frame step "pending action" carries out, apart from the
    // confirmations, which have their own step and table. A new PendingAction needs a row here.
    g_pendingActionSteps = {
        {PendingAction::Load, LoadRequestedGame},        {PendingAction::ToTitle, GoToTitle},
        {PendingAction::RestorePoint, GoToRestorePoint}, {PendingAction::BackOneStep, GoBackOneStep},
        {PendingAction::NextChoice, GoToNextChoice},     {PendingAction::BacklogLine, GoToBacklogLine},
        {PendingAction::EnterPractice, EnterPractice},
    };
}

// The order is the order in the files: new parts go to the end of what is there, or to the place that
// older files already keep for them.
void SignUpSaveParts()
{
    // A part put between two others moves all that follow it. Placed before g_partyPart, for
    // example, it would shift the party and everything after it, and slots written earlier would
    // no longer match.
    g_slotParts = {
        g_questPart,       g_partyPart,  fieldmap::g_fieldPart,     g_itemStoragePart,
        g_storageDataPart, g_noticePart, fieldmap::g_talkAreasPart, fieldmap::g_mobTalksPart,
        g_battlePart,
    };
    // The party settings keep the first place, with the checker records behind them.
    g_settingsParts = {
        g_partyConfigPart,
        g_checkerRecordsPart,
    };
}

// Runs for whichever menu opens. A menu without a row in the table, or one whose row has no music
// title, leaves the screen as it is.
void ShowBgmTitleFor(int menu)
{
    const MenuRow* const row = FindMenuRow(menu);
    if (row && row->hasBgmTitle)
        ShowBgmTitleInMenu();
}

// Counterpart of the "keys" companion, which switches to the script keys when a menu opens. The
// keys of the current battle mode come back only if there is a battle and it is one with a HUD;
// otherwise the script keys stay.
void RestoreBattleKeys(bool)
{
    if (m_opBattle && IsHudBattle())
        CBattleCommon::SetDefaultKeyMap(g_battleMode);
}

// Notices are hidden when a menu opens, in whatever mode, but shown again only in free action. In
// other modes closing a menu does not bring them back.
void ShowNoticesInFreeAction(bool)
{
    if (g_battleMode == BattleMode::FreeAction)
        CNoticeManager::GetInstance().ShowAll();
}

void SignUpMenus()
{
    // Here the makers are fetched at once, unlike the managers in the lambdas. Saving and loading
    // share one manager and the four camp menus share one function, so the MenuType passed in is
    // what tells them apart.
    g_menuMakers = {
        CBackLogManager::GetMaker(),
        CSaveMenuManager::GetMaker(MenuType::Save),
        CSaveMenuManager::GetMaker(MenuType::Load),
        CBattleCharMenu::GetMaker(),
        CGameOverMenu::GetMaker(),
        CPauseMenu::GetMaker(),
        CConfigMenu::GetMaker(),
        CCheckerStageSelect::GetMaker(),
        CRankingMenu::GetMaker(),
        CCostumeMenu::GetMaker(),
        CAnveltizeMenu::GetMaker(),
        CStorageMenu::GetMaker(),
        CQuestMenu::GetMaker(),
        CWeaponMenu::GetMaker(),
        GetCampMenuMaker(MenuType::Party),
        GetCampMenuMaker(MenuType::Status),
        GetCampMenuMaker(MenuType::Help),
        GetCampMenuMaker(MenuType::Location),
    };
    g_onSlotChanged = RefreshSaveSlot;
    g_unlockHelp = UnlockHelp;
    // Each row has a function for the opening of a menu, which gets the menu's number, and one for
    // its closing, which gets a bool. Either may be nullptr when there is nothing to do on that
    // side. What the first one changes, the second has to put back, as with the battle HUD and the
    // music title.
    g_menuCompanions = {
        {"extra mode", nullptr, CloseExtraMode},
        {"battle HUD", [](int) { HideBattleHud(); }, [](bool) { ShowBattleHud(); }},
        {"notices", [](int) { CNoticeManager::GetInstance().HideAll(); }, ShowNoticesInFreeAction},
        {"script load", nullptr, EndScriptLoad},
        {"character bar", ArrangeCharacterBar, PutCharacterBarAway},
        {"map of the coast", ReturnToLocationSelect, nullptr},
        {"music title", ShowBgmTitleFor, [](bool) { CloseBgmTitle(); }},
        {"way back to practice", TellWayBackToPractice, nullptr},
        {"keys", [](int) { CBattleCommon::SetDefaultKeyMap(BattleMode::Script); }, RestoreBattleKeys},
    };
}

// Besides the modes, this sets hooks through which battle code reaches the field map and the
// quests. The HUD, the rewards, the works and the algorithm commands sign up through functions of
// their own.
void SignUpBattles()
{
    SignUpBattleHud();
    // A mode has to be in this list to be found among the battle modes, including the one that the
    // field map brings along.
    g_battleModes = {g_scriptBattleMode, g_adventureBattleMode,          g_practiceMode,
                     g_freeActionMode,   fieldmap::g_fieldMapBattleMode, g_checkerBattleMode};
    SignUpBattleRewards();
    // The camera is looked up at the time of the call and may be missing then. Locking it to
    // nullptr takes away the object it was following.
    g_freeBattleCamera = [] {
        if (m_opCamera)
            m_opCamera->LockObject(nullptr);
    };
    g_onPlayersChanged = fieldmap::FollowPlayers;
    fieldmap::g_takeQuestMapNo = TakeQuestMapNo;
    g_focusQuestAnswer = FocusQuestAnswer;
    g_forgetMob = [](int id) { GetFieldMobState().RemoveMob(id); };
    SignUpWorks();
    SignUpAlgorithmCommands();
}

} // namespace

// Has to run before the settings file is read, because the list of settings parts is filled here.
// The tables are assigned whole, so rows put into them earlier would be lost.
void SignUp()
{
    SignUpFrame();
    SignUpMenus();
    SignUpWaits();
    SignUpCommands();
    SignUpScene();
    SignUpWindow();
    SignUpPendingActions();
    SignUpSaveParts();
    SignUpBattles();
}
