/*
 * Reads text parted by tabs and makes of it either the bytes of a typed table or a TableText of
 * cells to check. Lines hands out the lines that count and knows the number for the messages. The
 * titles come first, then the types where no record gives them, then the rows; a "@row" line goes
 * to SkipTo, which adds rows through the caller's own function. Mistakes are thrown, so a caller
 * gets a whole table or none.
 */
#include "sampledata/formats/Table.h"

#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"

#include <algorithm>
#include <charconv>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace sampledata
{

namespace
{

using Cells = std::vector<std::string_view>;

constexpr std::string_view kSkipToRow = "@row ";
// Bounds the number after "@row", so that a slip of the keyboard does not add rows without end.
// Rows that are written out are not held to it.
constexpr int kMostRows = 100'000;

// The lines that count, each with its number.
class Lines
{
public:
    explicit Lines(std::string_view source) : m_rest(source) {}

    // False at the end.
    bool Next(Cells& cells)
    {
        while (!m_rest.empty())
        {
            std::string_view line = TakeUntil(m_rest, '\n');
            ++m_number;
            // With CRLF line ends the '\r' would otherwise stay on the last cell and spoil its
            // number or title.
            if (line.ends_with('\r'))
                line.remove_suffix(1);
            // A line of nothing but tabs is passed over too, not read as a row of empty cells.
            // Passed lines still count in m_number.
            if (line.find_first_not_of(" \t") == line.npos || line.starts_with('#'))
                continue;
            cells.clear();
            // The tab is looked for before the cut, as the cut removes it. So "a" and a tab give
            // two cells, the second empty. At least one cell is added, which is why callers may
            // read cells[0] after true.
            for (bool more = true; more;)
            {
                more = line.find('\t') != line.npos;
                cells.push_back(TakeUntil(line, '\t'));
            }
            return true;
        }
        return false;
    }

    int GetNumber() const { return m_number; }

    [[noreturn]] void Fail(const std::string& what) const { throw LineMistake(m_number, what); }

private:
    static std::string_view TakeUntil(std::string_view& text, char end)
    {
        // Without the end mark, npos comes down to the size and the whole rest is taken, as in a
        // last line with no line break.
        const std::size_t length = std::min(text.find(end), text.size());
        const std::string_view taken = text.substr(0, length);
        text.remove_prefix(std::min(length + 1, text.size()));
        return taken;
    }

    std::string_view m_rest;
    int m_number = 0;
};

std::string Unescape(std::string_view cell)
{
    std::string text;
    for (std::size_t i = 0; i < cell.size(); ++i)
    {
        // A backslash at the very end stays. Before characters other than n and t it drops out, so
        // \x gives x.
        if (cell[i] != '\\' || i + 1 == cell.size())
            text += cell[i];
        else if (const char escaped = cell[++i]; escaped == 'n' || escaped == 't')
            text += escaped == 'n' ? '\n' : '\t';
        else
            text += escaped;
    }
    return text;
}

std::int64_t ParseNumber(std::string_view cell, const Lines& lines)
{
    while (cell.ends_with(' '))
        cell.remove_suffix(1);
    while (cell.starts_with(' '))
        cell.remove_prefix(1);
    const bool hexadecimal = cell.starts_with("0x");
    const std::string_view digits = cell.substr(hexadecimal ? 2 : 0);
    const char* const last = digits.data() + digits.size();
    std::int64_t number = 0;
    const auto [end, error] = std::from_chars(digits.data(), last, number, hexadecimal ? 16 : 10);
    // An empty cell, or one of blanks only, passes and leaves the 0 from above. Otherwise the
    // digits must reach the end: "12a" stops before the a and fails, and so does "-0x10", which
    // stops before the x.
    if (!cell.empty() && (error != std::errc() || end != last))
        lines.Fail("no number: " + std::string(cell));
    return number;
}

ColumnType ParseType(std::string_view cell, const Lines& lines)
{
    if (cell == "text")
        return ColumnType::Text;
    if (cell == "int")
        return ColumnType::Int;
    if (cell == "byte")
        return ColumnType::Byte;
    lines.Fail("no type: " + std::string(cell));
}

void WriteCell(CFile& file, ColumnType type, std::string_view cell, const Lines& lines)
{
    if (type == ColumnType::Text)
    {
        try
        {
            file.WriteString(ToSjis(Unescape(cell)));
        }
        catch (const std::runtime_error& error)
        {
            // The error from the conversion knows no line, so it is thrown anew with one.
            lines.Fail(error.what());
        }
        return;
    }
    const std::int64_t number = ParseNumber(cell, lines);
    const bool isByte = type == ColumnType::Byte;
    // An int may be signed or unsigned: -1 and 4294967295 both pass and give the same four bytes.
    if (isByte ? number < 0 || number > 0xFF : number < INT32_MIN || number > UINT32_MAX)
        lines.Fail("too large: " + std::string(cell));
    if (isByte)
        file.WriteByte(static_cast<std::uint8_t>(number));
    else
        file.WriteDword(static_cast<std::uint32_t>(number));
}

// Adds rows up to the one that "12" or "12 repeat 4" names: empty ones, or the last four again and again.
template <class Row>
void SkipTo(std::string_view text, const Lines& lines, const std::vector<Row>& rows, auto addRow)
{
    constexpr std::string_view kRepeat = " repeat ";
    const std::size_t repeat = text.find(kRepeat);
    // Without " repeat " the position is npos, and substr then takes the whole text.
    const std::int64_t next = ParseNumber(text.substr(0, repeat), lines);
    const std::int64_t repeated = repeat == text.npos ? 0 : ParseNumber(text.substr(repeat + kRepeat.size()), lines);
    if (next < 0 || next > kMostRows)
        lines.Fail("rows go from 0 to " + std::to_string(kMostRows));
    // A number equal to the row count is allowed and adds nothing.
    if (next < std::ssize(rows))
        lines.Fail("row " + std::to_string(next) + " is taken");
    if (repeated < 0 || repeated > std::ssize(rows))
        lines.Fail("there are not so many rows to repeat");
    // addRow must add one row a call, or this never ends. As the rows grow, the same distance from
    // the end walks through the repeated ones: with rows 0 to 2, "@row 7 repeat 2" adds copies of
    // 1, 2, 1, 2. Row() copies first, because growth may move the rows.
    while (std::ssize(rows) < next)
        addRow(repeated > 0 ? Row(rows[rows.size() - repeated]) : Row());
}

Bytes MakeRows(Lines& lines, const Cells& names, const ColumnTypes& types, bool onlyInts = false)
{
    if (names.size() != types.size())
        lines.Fail(std::to_string(names.size()) + " columns, not " + std::to_string(types.size()));
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    // The header is the column count and each column's type. No row count is written.
    file.WriteDword(static_cast<std::uint32_t>(types.size()));
    for (const ColumnType type : types)
        file.WriteDword(static_cast<std::uint32_t>(type));
    std::vector<Cells> rows;
    const auto writeRow = [&](Cells cells) {
        if (cells.size() > types.size())
            lines.Fail("more cells than columns");
        // Short rows are filled with empty cells, and the empty rows of SkipTo become full ones in
        // the same way.
        cells.resize(types.size());
        for (std::size_t i = 0; i < types.size(); ++i)
        {
            // With onlyInts the other columns keep their type in the header, but their cells are
            // neither written nor checked.
            if (!onlyInts || types[i] == ColumnType::Int)
                WriteCell(file, types[i], cells[i], lines);
        }
        // Kept for "@row" only: the size is the number of the next row, and the cells may be
        // repeated.
        rows.push_back(cells);
    };
    for (Cells cells; lines.Next(cells);)
    {
        if (!cells[0].starts_with(kSkipToRow))
        {
            writeRow(cells);
            continue;
        }
        SkipTo(cells[0].substr(kSkipToRow.size()), lines, rows, writeRow);
    }
    return {bytes.begin(), bytes.end()};
}

Bytes MakeTypedTable(std::string_view source, bool onlyInts)
{
    Lines lines(source);
    Cells names;
    Cells cells;
    // At the end of the source these leave their cells empty. Titles without a line of types then
    // fail in MakeRows, as the counts differ.
    lines.Next(names);
    lines.Next(cells);
    ColumnTypes types;
    for (const std::string_view cell : cells)
        types.push_back(ParseType(cell, lines));
    return MakeRows(lines, names, types, onlyInts);
}

// "count0..3" gives four titles.
std::vector<std::string> ExpandTitles(std::string_view titles)
{
    std::vector<std::string> result;
    std::istringstream words{std::string(titles)};
    for (std::string word; words >> word;)
    {
        const std::size_t dots = word.find("..");
        // A word that begins with dots, such as "...", stays as it is.
        if (dots == word.npos || dots == 0)
        {
            result.push_back(word);
            continue;
        }
        // Where the number before the dots begins: at 5 in "count0..3", so "count" is put before
        // 0, 1, 2 and 3.
        const std::size_t digits = word.find_last_not_of("0123456789", dots - 1) + 1;
        for (int i = std::stoi(word.substr(digits)); i <= std::stoi(word.substr(dots + 2)); ++i)
            result.push_back(word.substr(0, digits) + std::to_string(i));
    }
    return result;
}

void CheckTitles(const Lines& lines, const Cells& titles, std::vector<std::string> expected)
{
    // A last "..." lets further titles through; those before it must still match in order.
    const bool isOpen = !expected.empty() && expected.back() == "...";
    if (isOpen)
        expected.pop_back();
    for (std::size_t i = 0; i < expected.size(); ++i)
    {
        if (i >= titles.size())
            lines.Fail("column " + std::to_string(i + 1) + " is missing: " + expected[i]);
        if (titles[i] != expected[i])
            lines.Fail("column " + std::to_string(i + 1) + " is " + expected[i] + ", not " + std::string(titles[i]));
    }
    if (!isOpen && titles.size() > expected.size())
        lines.Fail("nothing reads the column " + std::string(titles[expected.size()]));
}

} // namespace

bool TableText::HasRow(std::int64_t number) const
{
    return number >= 0 && number < std::ssize(rows) && !rows[number].cells.empty();
}

TableText ReadTableText(std::string_view source, std::string_view titles, bool hasTypes)
{
    // Titles and cells are views into the source, which must outlive the result.
    Lines lines(source);
    TableText text;
    lines.Next(text.titles);
    CheckTitles(lines, text.titles, ExpandTitles(titles));
    Cells cells;
    if (hasTypes)
        lines.Next(cells);
    while (lines.Next(cells))
    {
        if (cells[0].starts_with(kSkipToRow))
        {
            SkipTo(cells[0].substr(kSkipToRow.size()), lines, text.rows, [&](TableText::Row row) {
                // A repeated row keeps the line where its cells are written, so messages point
                // there; an empty one gets the line of "@row".
                row.line = row.cells.empty() ? lines.GetNumber() : row.line;
                text.rows.push_back(std::move(row));
            });
            continue;
        }
        // MakeRows fills up short rows; here they are refused.
        if (cells.size() < text.titles.size())
            lines.Fail("the row has " + std::to_string(cells.size()) + " cells, not " +
                       std::to_string(text.titles.size()));
        text.rows.push_back({lines.GetNumber(), cells});
    }
    return text;
}

Bytes MakeTable(std::string_view source)
{
    return MakeTypedTable(source, false);
}

Bytes MakeIntTable(std::string_view source)
{
    return MakeTypedTable(source, true);
}

Bytes MakeTable(std::string_view source, const ColumnTypes& types)
{
    Lines lines(source);
    Cells names;
    lines.Next(names);
    return MakeRows(lines, names, types);
}

} // namespace sampledata
