#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

namespace sampledata
{

// Sample/Fields/Name.txt becomes "FieldName.map"; all of them share the chip sheet, which is painted here.
void WriteFields(const Sources& sources, Content& content);

} // namespace sampledata
