/*
 * Turns the integer columns of a typed table into rows of numbers, row after row until the data
 * end.
 */
#include "engine/platform/file/IntTable.h"

#include "engine/platform/file/DataTable.h"

#include <algorithm>

bool CIntTable::Load(const CPack* pack, const std::string& name)
{
    m_rows.clear();
    CFile file;
    return file.OpenFromPack(pack, name) && Read(file);
}

bool CIntTable::Read(CFile& file)
{
    m_rows.clear();
    const ColumnTypes types = ReadColumnTypes(file);
    const auto columns = static_cast<std::uint32_t>(std::ranges::count(types, ColumnType::Int));
    // Without an integer column no bytes would be consumed and the loop would not end.
    while (columns > 0 && !file.IsAtEnd() && !file.HasFailed())
        m_rows.push_back(file.ReadArray<std::int32_t>(columns));
    if (file.HasFailed() && !m_rows.empty())
        m_rows.pop_back();
    return !file.HasFailed();
}
