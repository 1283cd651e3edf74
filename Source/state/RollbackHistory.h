#pragma once

#include "engine/platform/file/MapData.h"
#include "engine/platform/file/PackedBlock.h"

#include <deque>
#include <vector>

// A point in the story to which the player can go back.
struct HISTORYENTRY
{
    CMapData scene;          // the state map as it was
    std::vector<int> values; // what commands have read from outside since then, choices included

    // Packed as in a save, since most are never read again.
    CPackedBlock backlog;
    CPackedBlock gameData; // party, items and what else is no part of the scene
};

// The newest point is the last. Main thread only.
inline std::deque<HISTORYENTRY> g_rollbackHistory;
