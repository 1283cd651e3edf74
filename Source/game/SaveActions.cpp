/*
 * Carries out what the player has confirmed about saves and about moving through the story.
 * Saving, exchanging and deleting act at once on g_slotChoice and then refresh the slots, while
 * loads and jumps only hand a request to RequestAction. LoadRequestedGame later fetches the data
 * of a load, and ShowLoadedScene builds the scene from it.
 */
#include "game/SaveActions.h"

#include "game/GameManager.h"
#include "game/History.h"
#include "game/PendingActions.h"
#include "game/SaveSlots.h"
#include "state/ControllerState.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/Notices.h"

namespace
{

// The player's slot.
void Save()
{
    const int slot = g_slotChoice.slot;
    if (GetGameManager().SaveSlot(slot))
        PlaySystemSe(SystemSe::Save);
    else
        Refuse(GetSlotName(slot) + "にセーブできませんでした");
    g_refreshSlots();
}

// False when there is nothing to load; the running game has not been touched then.
bool Load()
{
    const int slot = g_slotChoice.slot;
    // Checked before the request, because RequestAction clears the running scene and a refusal
    // would come too late.
    if (!IsSlotGood(slot))
    {
        Refuse(GetSlotName(slot) + "のデータは壊れているためロードできません");
        return false;
    }
    // The slot number travels as the action code: LoadRequestedGame loads it from
    // g_nCurrentAction, and GetArrival names it from there.
    RequestAction(PendingAction::Load, slot);
    return true;
}

// Where a load or a jump has led to; empty for a step back.
std::string GetArrival()
{
    switch (g_nCurrentAction)
    {
    case CurrentAction::CrashBackup:
        return "バックアップから復帰しました";
    case CurrentAction::SetupScreen:
        return g_pendingAction == PendingAction::RestorePoint ? "セットアップ画面に戻りました" : "セットアップ画面で停止しました";
    case CurrentAction::StoppedReplay:
        return g_replayStop + "で停止しました";
    default:
        return g_pendingAction == PendingAction::Load ? GetSlotName(g_nCurrentAction) + "をロードしました" : "";
    }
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
        PlaySystemSe(SystemSe::Fail);
    g_refreshSlots();
    g_nControllerState = ControllerState::Menu;
}

void ConfirmDeletion()
{
    if (!DeleteSlot(g_slotChoice.slot))
        PlaySystemSe(SystemSe::Fail);
    g_refreshSlots();
    g_nControllerState = ControllerState::Menu;
}

void ConfirmStepBack()
{
    RequestAction(PendingAction::BackOneStep);
}

void ConfirmNextChoice()
{
    // The fields left out stay false, so unlike with kLeaveScene the records and the field remain.
    RequestAction(PendingAction::NextChoice, 0, {.duration = 50, .fadeSounds = true}); // the story goes on from here
}

void ConfirmBacklogLine()
{
    RequestAction(PendingAction::BacklogLine);
}

bool LoadRequestedGame()
{
    CGameManager& game = GetGameManager();
    if (g_nCurrentAction == CurrentAction::CrashBackup ? !game.RecoverFromBackup() : !game.LoadSlot(g_nCurrentAction))
        return false;
    // Holds the main script still, and is the sign by which ShowLoadedScene knows that a scene is
    // due.
    g_nControllerState = ControllerState::Loading;
    return true;
}

void ShowLoadedScene()
{
    if (g_nControllerState != ControllerState::Loading)
        return;
    GetGameManager().RebuildScene();
    GetGameManager().SelectPlayState();
    ShowInfoMessage(GetArrival());
}
