#pragma once

// What the buttons of the story screen's bars do: rows of the system actions (adv/menu/SystemActions.h). False when the
// action was refused; the player has been told why.

bool ToggleBarPin(int button);
bool HideWindows(int button);
bool ReplayVoice(int button);
bool AskToStepBack(int button);
bool OpenBacklog(int button);
bool StartAutoMode(int button);
bool EndAutoMode(int button);
bool StartSkipMode(int button);
bool EndSkipMode(int button);
bool AskToJumpAhead(int button);
bool OpenSaveOrLoadMenu(int button);
bool OpenSettingsMenu(int button);
