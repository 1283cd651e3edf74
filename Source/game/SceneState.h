#pragma once

#include <utility>

class CMapData;

// Where the story stands: the main script's place and variables, and what it waits for. Steps of saving a game and
// of making its scene again.

// A history point and the commands since it. Later places are greater.
std::pair<int, int> GetPlace(const CMapData& scene);

// Writes it into the state map.
void StoreStory();

// The script stands behind the command at which it was stored.
void RebuildScript();
// Behind the message, which can make the script wait itself; before the windows that hold it.
void RebuildWaits();
