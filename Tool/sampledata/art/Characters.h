#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// The game's own characters, from Sample/Fonts/Characters.txt: one "Gaiji*.fil" for each, named by the character
// whose place it takes and its size. Texts show them with "@g".
void WriteCharacters(const Sources& sources, Content& content);

} // namespace sampledata
