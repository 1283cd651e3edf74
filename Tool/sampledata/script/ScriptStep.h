#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"
#include "sampledata/script/ScriptCompiler.h"

namespace sampledata
{

// Speakers and names from the data tables in Tables/.
ScriptWorld ReadScriptWorld(const Sources& sources);

// Everything in Scripts/; what lies in Scripts/Common/ belongs to all.
void WriteScripts(const Sources& sources, Content& content);

} // namespace sampledata
