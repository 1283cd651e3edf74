#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// Every source in Arenas/ as a battle map with the pictures of its layers, and the table of all maps.
void WriteArenas(const Sources& sources, Content& content);

} // namespace sampledata
