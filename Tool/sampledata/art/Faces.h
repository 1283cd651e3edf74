#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// The faces beside messages that Tables/Character.tsv names: 144 pixels square behind the definition's `faceFolder`,
// and half as large under the plain name for the backlog. They are cut out of the drawing that stands on the stage,
// unless Pictures/ has them.
void WriteFaces(const Sources& sources, Content& content);

} // namespace sampledata
