#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// "CgSevenFriends.png": the drawings of Pictures/Figures/ in front of a painted evening.
void WriteFriends(const Sources& sources, Content& content);

} // namespace sampledata
