#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// The order in which parts of the screen change in transitions by rule, "Rule01.fil" and on: 255 first.
void WriteRules(const Sources& sources, Content& content);

} // namespace sampledata
