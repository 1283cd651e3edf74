#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// From Sample/Looks/ (docs/field.md): the chip sheet and the areas of all terrains, and each one's frame and edges.
void WriteLooks(const Sources& sources, Content& content);

} // namespace sampledata
