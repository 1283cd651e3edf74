#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// Sample/Fields/Name.txt becomes "FieldName.map".
void WriteFields(const Sources& sources, Content& content);

} // namespace sampledata
