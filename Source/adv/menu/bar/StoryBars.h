#pragma once

#include "state/ControllerState.h"
#include "ui/widgets/Bar.h"

// The bars of the story screen. Whoever makes one puts it here.
inline TObjectPointer<CBar> g_controlBar;
inline TObjectPointer<CBar> g_autoBar;
inline TObjectPointer<CBar> g_skipBar;
inline TObjectPointer<CBar> g_quickBar;
inline TObjectPointer<CBar> g_saveBar;
inline TObjectPointer<CBar> g_slideshowBar;

// What buttons of the bars ask about. The bars keep still meanwhile.
inline constexpr int kStoryQuestions = PendingConfirmation::SaveFromStory | PendingConfirmation::LoadFromStory |
                                       PendingConfirmation::BackOneStep | PendingConfirmation::NextChoice;

// The script lets the player call the system's menus, and no movie plays.
bool AreBarsAllowed();

// Makes what belongs to every scene of the story, in the looks of the game's definition: bars, save slots and wait
// marks. Those of another definition go.
void CreateStoryControls();
