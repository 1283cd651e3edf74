#pragma once

#include "sampledata/script/ScriptCode.h"

namespace sampledata
{

// Refuses a marker whose lines can run out: the scene would stand still there, with its window open. Every way through
// them goes on elsewhere, by a command that does not come back or a function that always calls one, or has an `end`.
// Behind a walk among people an `end` does not count, since a loaded game goes on there.
void CheckEnds(const CompiledScript& script);

// The line behind which the marker stands still when nobody has called it, so that neither Return() nor `end` leads
// anywhere; 0 without one.
int FindEndWithoutCaller(const CompiledScript& script, const CompiledScript::Marker& marker);

// The line of a jump that the marker always comes to before it has called anything else; 0 without one.
int FindOnlyJump(const CompiledScript& script, const CompiledScript::Marker& marker);

} // namespace sampledata
