#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

#include <map>
#include <string>

namespace sampledata
{

// WAVE and Ogg Vorbis files that lie in Sounds/, as they are. Each takes the place of a written sound of its name.
void WriteOwnSounds(const Sources& sources, Content& content);

// Their paths, by the names without the ending.
std::map<std::string, std::string> FindOwnSounds(const Sources& sources);

} // namespace sampledata
