#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

#include <set>

namespace sampledata
{

// WAVE and Ogg Vorbis files that lie in Sounds/, as they are. Each takes the place of a written sound of its name.
void WriteOwnSounds(const Sources& sources, Content& content);

// Their names without the ending.
std::set<std::string> ListOwnSounds(const Sources& sources);

} // namespace sampledata
