#pragma once

#include <string>

// Offers a newer version with what has changed in it. True when the player wants it.
bool ShowUpdate(const std::string& releaseNotes);

// Says that the check has failed, in the words of the game's definition, with a link to where help is.
void ShowUpdateFailure();
