#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// Whoever is drawn in Pictures/Figures/ can stand in a scene: Soriha.svg becomes "Soriha.spm", with an animation for
// each expression of the list beside it, in its order.
void WriteStands(const Sources& sources, Content& content);

} // namespace sampledata
