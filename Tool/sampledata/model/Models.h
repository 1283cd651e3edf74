#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// Models/ as the table of model types, the items with their parts and list, the unit files, and the sprites
// that show portraits of the bodies.
void WriteModels(const Sources& sources, Content& content);

} // namespace sampledata
