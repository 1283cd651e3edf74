#pragma once

#include "sampledata/Content.h"
#include "sampledata/formats/Table.h"

#include <map>
#include <string>

namespace sampledata
{

// Refuses a cell of a data table that names a row which another table lacks; files that tables name are required of the
// content. `tables` are all of them, by name.
void CheckReferences(const std::map<std::string, TableText>& tables, Content& content);

} // namespace sampledata
