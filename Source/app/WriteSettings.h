#pragma once

// What "-b" does, by which the settings tool gets a settings file to work with: the player's own, or the
// defaults when there is none. False when the game's definition is missing or the file cannot be written.
bool WriteSettings();
