#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// Sample/Aliases.tsv: file names that the game asks for, each served by a file that some step makes.
void WriteAliases(const Sources& sources, Content& content);

} // namespace sampledata
