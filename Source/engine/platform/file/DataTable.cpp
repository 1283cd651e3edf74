/*
 * Reads a table's column types and passes over single values that nobody wants.
 */
#include "engine/platform/file/DataTable.h"

ColumnTypes ReadColumnTypes(CFile& file)
{
    ColumnTypes types = file.ReadArray<ColumnType>(file.ReadCount(sizeof(ColumnType)));
    // With unknown types gone, the last branch of SkipColumn can only mean Byte.
    std::erase_if(types, [](ColumnType type) { return type < ColumnType::Text || type > ColumnType::Byte; });
    return types;
}

void SkipColumn(CFile& file, ColumnType type)
{
    if (type == ColumnType::Text)
        file.SkipString();
    else if (type == ColumnType::Int)
        file.ReadInt();
    else
        file.ReadByte();
}
