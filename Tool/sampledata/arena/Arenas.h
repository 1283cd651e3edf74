#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// Every source in Arenas/ as a battle map with the pictures of its layers.
void WriteArenas(const Sources& sources, Content& content);

// The table of all maps, as a part of the master data. Saves through SaveToolFile(); needs the moves.
void SaveMapTable(const Sources& sources, Content& content);

} // namespace sampledata
