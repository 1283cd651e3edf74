#pragma once

#include "engine/platform/MapData.h"

#include <deque>
#include <vector>

// A point in the story to which the player can go back.
struct HISTORYENTRY
{
    CMapData scene;          // the state map as it was
    std::vector<int> values; // what commands have read from outside since then, choices included
};

// The newest point is the last. Main thread only.
inline std::deque<HISTORYENTRY> g_rollbackHistory;
