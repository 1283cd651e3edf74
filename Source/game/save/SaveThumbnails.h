#pragma once

#include "game/save/SaveFile.h"

// The scene as it is now, in the sizes that the game's definition gives for slots.
SaveThumbnails TakeThumbnails();

// Lets the pictures behind the scene show the small ones that are made for slots; the scene signs up.
inline void (*g_showThumbnailVisuals)(bool isOn) = [](bool) {};
