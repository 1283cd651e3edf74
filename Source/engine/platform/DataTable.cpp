/*
 * Reads the column types at the head of a table and drops the unknown ones.
 */
#include "engine/platform/DataTable.h"

#include <algorithm>

ColumnTypes ReadColumnTypes(CFile& file)
{
    ColumnTypes types = file.ReadArray<ColumnType>(file.ReadCount(sizeof(ColumnType)));
    std::erase_if(types, [](ColumnType type) { return type < ColumnType::Text || type > ColumnType::Byte; });
    return types;
}
