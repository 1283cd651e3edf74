#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// Whoever is drawn in Pictures/Figures/ can stand in a scene: Soriha.svg becomes "Soriha.spm". Its animations are the
// expressions that Tables/Character.tsv gives her, with their numbers in the list beside the drawings.
void WriteStands(const Sources& sources, Content& content);

} // namespace sampledata
