#pragma once

// What the player asks for in the save and load menus, on the save bar and in the backlog: rows of g_confirmedSteps,
// the row of PendingAction::Load, and the step of the frame in which a restored scene appears.

void ConfirmSaveFromStory();
void ConfirmSaveFromMenu();
void ConfirmLoadFromStory();
void ConfirmLoadFromMenu();
void ConfirmExchange();
void ConfirmDeletion();
void ConfirmStepBack();
void ConfirmNextChoice();
void ConfirmBacklogLine();

// The slot or backup that g_nCurrentAction names.
bool LoadRequestedGame();

// A step of the frame.
void ShowLoadedScene();
