#pragma once

// What single keys do wherever the player is. CSystemCommand::OnHotkey looks for the keys.

// Between the window and the full-screen mode that the player had last.
void ToggleWindowMode();
// `mode`: WindowMode. The window's place is kept for its return.
void ChangeWindowMode(int mode);

// False when the game has no such sound.
bool PlayCheerVoice();
