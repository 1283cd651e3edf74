#pragma once

#include "sampledata/script/ScriptCode.h"

namespace sampledata
{

// Refuses a marker whose lines can run out: the scene would stand still there, with its window open. Every way through
// them goes on elsewhere, by a command that does not come back or a function that always calls one, or has an `end`.
void CheckEnds(const CompiledScript& script);

} // namespace sampledata
