#pragma once

#include "engine/platform/file/DataTable.h"
#include "sampledata/Content.h"

namespace sampledata
{

// Typed tables (".dat") from UTF-8 text: one line a row, cells parted by tabs.
//
//     name       price   isRare        names, for the reader
//     text       int     byte          types, when no record gives them
//     ランプ      120     0
//
// Lines that are empty or begin with '#' are passed over. An empty cell is 0 or no text. Numbers may be
// written 0x1F. In texts "\n" is a line break, "\t" a tab, "\\" a backslash. Throws std::runtime_error that
// names the line. "@row 12" adds empty rows, so that the next one is row 12; "@row 12 repeat 4" repeats
// the last four instead.
Bytes MakeTable(std::string_view source);

// The same source as a table that scripts load (IntTable.h), where only the numbers have bytes.
Bytes MakeIntTable(std::string_view source);

// The first for the rows of a record with Fields(), which gives the types; so the second line is a row.
Bytes MakeTable(std::string_view source, const ColumnTypes& types);

template <class Row>
Bytes MakeTable(std::string_view source)
{
    return MakeTable(source, GetColumnTypes<Row>());
}

// The same source as it stands there, for checks of what the cells say.
struct TableText
{
    struct Row
    {
        int line = 0;
        std::vector<std::string_view> cells = {}; // of the source; none in rows that "@row" has left empty
    };

    // Whether the source says anything of that row.
    bool HasRow(std::int64_t number) const;

    std::vector<std::string_view> titles;
    std::vector<Row> rows;
};

// Refuses other titles than these, and a row that lacks some of its cells. Blanks part the titles; "count0..3" stands
// for four, and a last one "..." for any others. `hasTypes` as in the first form of MakeTable.
TableText ReadTableText(std::string_view source, std::string_view titles, bool hasTypes = false);

// The rows as the game will read them.
template <class Row>
std::vector<Row> ReadRows(std::string_view source)
{
    const Bytes bytes = MakeTable<Row>(source);
    CFile file;
    file.OpenMemory({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    std::vector<Row> rows;
    ReadDataTable(file, rows);
    return rows;
}

} // namespace sampledata
