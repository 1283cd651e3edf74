#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// The faces beside messages that Tables/Character.tsv names: the head of each figure, 144 pixels square behind the
// definition's `faceFolder`, and half as large under the plain name for the backlog.
void WriteFaces(const Sources& sources, Content& content);

} // namespace sampledata
