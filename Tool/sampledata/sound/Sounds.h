#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// Plays every score of Sample/Sounds into the sound archive.
void WriteSounds(const Sources& sources, Content& content);

// Whether a source of Sample/Sounds has spoken lines, not scores.
bool HoldsVoices(const std::string& source);

} // namespace sampledata
