#pragma once

#include <cstdint>
#include <string>
#include <vector>

class CFile;
class CPack;

// Numbers that scripts read by row and column. The file is a typed table (DataTable.h) of which only the
// integer columns have bytes in the rows.
class CIntTable
{
public:
    CIntTable() = default;
    CIntTable(const CPack* pack, const std::string& name) { Load(pack, name); }

    // Without a pack `name` is a file of the disk. False when it is missing or damaged; the rows that are whole
    // are there.
    bool Load(const CPack* pack, const std::string& name);
    bool Read(CFile& file);

    std::vector<std::vector<std::int32_t>> m_rows;
};
