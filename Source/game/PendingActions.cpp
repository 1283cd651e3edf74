/*
 * Carries out what the player or the script has asked for, in steps that wait for their moment. A
 * confirmation is handled once its window has closed; its step may call RequestAction, which stops
 * the script and leaves an action that runs when no transition is active any more. Confirmations
 * and actions look up their step in a table, and GoToTitle is the way out when an action has none
 * or its step fails.
 */
#include "game/PendingActions.h"

#include "engine/platform/sound/SoundDevice.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "game/save/ConfigFile.h"
#include "state/ControllerState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/MouseCursor.h"
#include "ui/ObjectSlots.h"
#include "ui/Transition.h"

#include <algorithm>
#include <utility>

std::vector<ConfirmedStep> g_confirmedSteps;
std::vector<PendingActionStep> g_pendingActionSteps;

void RequestAction(int action, int actionCode, const SceneReset& reset)
{
    GetGameManager().ResetScene(reset);
    g_nCurrentAction = actionCode;
    g_pendingAction = action;
    g_nControllerState = ControllerState::PendingAction;
    g_nWaitWord = WaitWord::Stopped;
}

void CarryOutConfirmation()
{
    if (g_nControllerState != ControllerState::Confirming || g_checkWindow)
        return;
    // Cleared before the step runs, so that a step can leave a new confirmation behind.
    const int confirmation = std::exchange(g_pendingConfirmation, PendingConfirmation::None);
    const auto step = std::ranges::find(g_confirmedSteps, confirmation, &ConfirmedStep::confirmation);
    // A question of the script runs its step after a no as well; other steps need a yes.
    if (step != g_confirmedSteps.end() && (g_checkWindowAnswer || confirmation == PendingConfirmation::ScriptQuestion))
        step->run();
    else if (g_bMenuOpen)
        g_nControllerState = ControllerState::Menu;
    else
        GetGameManager().SelectPlayState();
}

void CarryOutPendingAction()
{
    if (g_nControllerState != ControllerState::PendingAction || g_activeTransition)
        return;
    const auto step = std::ranges::find(g_pendingActionSteps, g_pendingAction, &PendingActionStep::action);
    if (step == g_pendingActionSteps.end() || !step->run())
        GoToTitle();
}

void ConfirmTitle()
{
    RequestAction(PendingAction::ToTitle);
}

void ConfirmQuit()
{
    GetGameManager().SaveReadFlags();
    GetGameManager().Quit();
}

void ConfirmDefaults()
{
    // Restored and saved first, then applied: the calls below take their values from the settings.
    RestoreDefaultSettings();
    RestoreDefaultVoicesAndColors();
    SaveConfigFile();
    GetGameManager().ApplyKeySettings();
    GetGameManager().SetWindowMode();
    SetMasterVolume(GetVolume(g_settings.masterVolume));
    if (g_mouseCursor)
        g_mouseCursor->SetShape(g_settings.cursorShape);
    g_nControllerState = ControllerState::Menu;
}

void AnswerScript()
{
    g_mainScript->m_nRegisterA = g_checkWindowAnswer;
    GetGameManager().SelectPlayState();
    g_nWaitWord = WaitWord::Run;
}

bool GoToTitle()
{
    GetGameManager().ForgetGame();
    g_nControllerState = ControllerState::Play;
    // Set from the result, since LoadScript itself clears the flag when it succeeds.
    g_bReturningToTitle = GetGameManager().LoadScript(g_systemData.titleScript.name, g_systemData.titleScript.entry);
    g_nWaitWord = g_bReturningToTitle ? WaitWord::Run : WaitWord::Stopped;
    return g_bReturningToTitle;
}
