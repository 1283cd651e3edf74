#pragma once

#include "sampledata/formats/Table.h"
#include "state/DataTables.h"

#include <string>

// Fills a table with rows of a test's own: tabs between the cells, ASCII only.
template <class Row>
void LoadRows(DataTable<Row>& table, const std::string& rows)
{
    std::string names = "-";
    for (std::size_t column = 1; column < GetColumnTypes<Row>().size(); ++column)
        names += "\t-";
    const sampledata::Bytes made = sampledata::MakeTable<Row>(names + "\n" + rows);
    std::vector<std::uint8_t> bytes(made.begin(), made.end());
    CFile file(bytes);
    table.Read(file);
}
