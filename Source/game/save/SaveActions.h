#pragma once

// What the player asks for in the save and load menus, on the save bar and in the backlog: rows of g_confirmedSteps,
// the row of PendingAction::Load, and the step of the frame in which a restored scene appears.

void ConfirmSaveFromStory();
void ConfirmSaveFromMenu();
void ConfirmLoadFromStory();
void ConfirmLoadFromMenu();
void ConfirmExchange();
void ConfirmDeletion();
void ConfirmNextChoice();

// `leftSlot`: the automatic slot that has the game from before it, which the player is then told; 0 without one.
void ConfirmStepBack(int leftSlot = 0);
void ConfirmBacklogLine(int leftSlot = 0);

// The slot or backup that g_nCurrentAction names.
bool LoadRequestedGame();

// A step of the frame.
void ShowLoadedScene();
