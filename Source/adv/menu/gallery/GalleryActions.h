#pragma once

// How the rest of the game reaches the extra mode.

// The script's command. `kind` and `tabs` have a bit for each gallery. While the play list has another scene or event,
// that is replayed instead.
void OpenExtraMode(int kind, int tabs);
// The row of WaitWord::ExtraMode. What the player has chosen is replayed then.
bool HasExtraModeEnded();
// When all menus close.
void CloseExtraMode(bool keepsBase);

// The buttons of its bars: a row of the system actions (adv/menu/SystemActions.h).
bool PressGalleryButton(int button);
