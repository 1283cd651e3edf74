#pragma once

// What the buttons of the settings menu do besides writing their setting: rows of the system actions
// (adv/menu/SystemActions.h). False when the action was refused; the player has been told why.

bool TurnToSettingsTab(int button);
bool AskForDefaults(int button);
// The row of PendingConfirmation::RestoreDefaults.
void ConfirmDefaultsInMenu();

bool ChooseWindowSize(int button);
bool ToggleCursorClipping(int button);
bool ToggleWindowFrame(int button);
bool ChooseCursor(int button);
bool RestoreBackdropColor(int button);

bool TogglePreview(int button);
bool StepFont(int button);
bool ChooseFontLook(int button);
bool ToggleAlternativeWindow(int button);
bool ToggleCommonColor(int button);

// The buttons of ButtonList::Ranges.
bool ToggleMascot(int button);
bool ChooseSystemVoice(int button);
bool PressColorButton(int button);
void OnColorSliderMoved(int button);
