#pragma once

#include "game/SceneSteps.h"

#include <vector>

// What the player asks for and the running scene cannot do itself: loading, going back, leaving for the title.
//
// A confirmation window asks first (g_pendingConfirmation). After a yes its row clears the scene and requests
// an action (g_pendingAction), which is carried out when the screen is dark. The program lists the rows of all
// floors once at start-up.
struct ConfirmedStep
{
    int confirmation; // PendingConfirmation
    void (*run)();    // after a yes; leaves the state word as it shall be
};

struct PendingActionStep
{
    int action;    // PendingAction
    bool (*run)(); // false when it cannot be done; the title comes instead
};

extern std::vector<ConfirmedStep> g_confirmedSteps;
extern std::vector<PendingActionStep> g_pendingActionSteps;

inline constexpr SceneReset kLeaveScene{.duration = 50, .fadeSounds = true, .clearRecords = true, .releaseField = true};

// Clears the scene and has a PendingAction carried out next. `actionCode`: see CurrentAction.
void RequestAction(int action, int actionCode = 0, const SceneReset& reset = kLeaveScene);

// Steps of the frame.
void CarryOutConfirmation();
void CarryOutPendingAction();

// Rows of the game manager.
void ConfirmTitle();
void ConfirmQuit();
void ConfirmDefaults();
void AnswerScript();
bool GoToTitle();
