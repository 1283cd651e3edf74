#include "game/save/SaveActions.h"

#include "engine/platform/file/MapData.h"
#include "game/GameManager.h"
#include "game/PendingActions.h"
#include "game/save/History.h"
#include "game/save/SaveSlots.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/Notices.h"

namespace
{

// The player's slot.
void Save()
{
    if (GetGameManager().SaveSlot(g_slotChoice.slot))
        PlaySystemSe(SystemSe::Save);
}

void RefuseSlot(int slot)
{
    Refuse(GetSlotName(slot) + "のデータは壊れているためロードできません");
}

// False when there is nothing to load; the running game has not been touched then.
bool Load()
{
    const int slot = g_slotChoice.slot;
    if (!IsSlotGood(slot))
    {
        RefuseSlot(slot);
        return false;
    }
    RequestAction(PendingAction::Load, slot);
    return true;
}

// Where a load or a jump has led to, or where the game is from which a way back has led; empty when there is nothing to
// say.
std::string GetArrival()
{
    switch (g_nCurrentAction)
    {
    case CurrentAction::CrashBackup:
        return "バックアップから復帰しました";
    case CurrentAction::SetupScreen:
        return std::string("セットアップ画面") +
               (g_pendingAction == PendingAction::RestorePoint ? "に戻りました" : "で停止しました");
    case CurrentAction::StoppedReplay:
        return g_replayStop.empty() ? "" : g_replayStop + "で停止しました";
    }
    if (IsWayBack() && g_nCurrentAction >= SaveSlot::FirstAuto)
        return "戻る前のゲームは、" + GetSlotName(g_nCurrentAction) + "にあります";
    if (g_pendingAction == PendingAction::BackOneStep)
        return g_stateMap.GetString(key::BackToChoiceMessage);
    return g_pendingAction == PendingAction::Load ? GetSlotName(g_nCurrentAction) + "をロードしました" : "";
}

// What the game would have saved by itself on the way to the next choice, and there.
void SaveBehindJump()
{
    WritePassedSave();
    if (g_nWaitWord & (WaitWord::ChoiceMenu | WaitWord::ChoiceButtons))
        SaveAtChoice();
}

} // namespace

void ConfirmSaveFromStory()
{
    Save();
    GetGameManager().SelectPlayState();
}

void ConfirmSaveFromMenu()
{
    Save();
    g_nControllerState = ControllerState::Menu;
}

void ConfirmLoadFromStory()
{
    if (!Load())
        GetGameManager().SelectPlayState();
}

void ConfirmLoadFromMenu()
{
    if (!Load())
        g_nControllerState = ControllerState::Menu;
}

void ConfirmExchange()
{
    if (!ExchangeSlots(g_slotChoice.moveSource, g_slotChoice.slot))
        Refuse("データを移動できませんでした");
    g_nControllerState = ControllerState::Menu;
}

void ConfirmDeletion()
{
    if (!DeleteSlot(g_slotChoice.slot))
        Refuse("データを削除できませんでした");
    g_nControllerState = ControllerState::Menu;
}

void ConfirmStepBack(int leftSlot)
{
    KeepLeftGame();
    RequestAction(PendingAction::BackOneStep, leftSlot);
}

void ConfirmNextChoice()
{
    RequestAction(PendingAction::NextChoice, 0, {.duration = 50, .fadeSounds = true}); // the story goes on from here
}

void ConfirmBacklogLine(int leftSlot)
{
    KeepLeftGame();
    RequestAction(PendingAction::BacklogLine, leftSlot);
}

bool LoadRequestedGame()
{
    const bool isBackup = g_nCurrentAction == CurrentAction::CrashBackup;
    if (isBackup ? GetGameManager().RecoverFromBackup() : GetGameManager().LoadSlot(g_nCurrentAction))
    {
        g_nControllerState = ControllerState::Loading;
        return true;
    }
    if (!isBackup)
        RefuseSlot(g_nCurrentAction);
    return false;
}

void ShowLoadedScene()
{
    if (g_nControllerState != ControllerState::Loading)
        return;
    ForgetNewerRestorePoints();
    const bool isRefused = g_nCurrentAction == kNoWayBack;
    const bool isReplayed =
        g_pendingAction == PendingAction::NextChoice || g_pendingAction == PendingAction::BacklogLine;
    if (g_pendingAction != PendingAction::NextChoice)
        GetGameManager().EndReadingModes(); // he has gone there to read
    GetGameManager().RebuildScene(isReplayed && !isRefused);
    GetGameManager().SelectPlayState();
    if (g_pendingAction == PendingAction::NextChoice)
        SaveBehindJump();
    if (isRefused)
        Refuse("これ以上戻れません");
    else if (GetShownLoss().empty())
        ShowInfoMessage(GetArrival());
    if (g_nCurrentAction < 0)
        g_nCurrentAction = 0;                               // it is over: notices can be closed again
    g_stateMap.m_mapString.erase(key::BackToChoiceMessage); // it belonged to the point, not to the story from here on
}
