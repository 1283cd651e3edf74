#pragma once

#include "sampledata/Content.h"
#include "sampledata/master/MasterSources.h"

#include <climits>
#include <span>

class CCpuEventGroup;

namespace sampledata
{

// Units/ as the unit-group table with all parts, the partner list and the loader's costs; docs/master-data.md has the
// form. Saves through SaveToolFile(). Needs the group tables and the moves.
void WriteUnits(const Sources& sources, const MasterNames& names, Content& content);

// The lines below an `algorithm` line. In them Task.NAME is the number of a top-level task. `records` is how many move
// records the unit has.
void ReadAlgorithm(std::span<const SpriteLine> lines, const MasterNames& names, CCpuEventGroup& algorithm,
                   int records = INT_MAX);

} // namespace sampledata
