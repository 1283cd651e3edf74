#pragma once

// What a press on a slot does in the save and load menus.
enum class SaveMenuMode
{
    Normal = 0, // saves or loads
    Move = 1,   // chooses g_slotChoice.moveSource, then where it goes
    Delete = 2,
    Comment = 3,
};

inline SaveMenuMode g_saveMenuMode = SaveMenuMode::Normal;

// Back to the normal mode; the notice that asked for a slot goes.
void EndSaveMenuMode();

// Rows of the system actions (adv/menu/SystemActions.h).
bool PressSaveSlot(int button);
bool TurnToSavePage(int button);
bool ToggleSaveMenuMode(int button);

// The other presses on a slot: cancel loads it from the save bar, the third button protects it.
void LoadFromSaveBar(int button);
void ToggleSlotProtection(int button);
