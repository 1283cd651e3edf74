#pragma once

#include "sampledata/Content.h"
#include "sampledata/formats/Table.h"

#include <map>
#include <string>

namespace sampledata
{

using TableTexts = std::map<std::string, TableText>; // by name

// Refuses a cell of a data table that names a row which another table lacks, or an item of somebody else; files that
// tables name are required of the content. `tables` are all of them.
void CheckReferences(const TableTexts& tables, Content& content);

} // namespace sampledata
