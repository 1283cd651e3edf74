/*
 * Sends a statement as part of an HTTP address and splits the answer into cells while it arrives.
 * ReadAnswer passes the bytes to Take, where a tab closes a cell and a line feed a row. Only the
 * ends of cells and rows are kept, since each one starts where the one before it ended, and
 * GetCell cuts its views out of m_text by them. A failure while reading clears everything, so half
 * an answer is never seen.
 */
#include "challenge/ranking/Sql.h"

#include "base/Format.h"
#include "base/Sjis.h"
#include "state/GlobalState.h"

#include <charconv>
#include <cstddef>

namespace
{

constexpr char kAgent[] = "Vostrel_NetRanking";
constexpr std::size_t kMaxAnswer = 16 << 20;
constexpr int kChunkBytes = 1024;
constexpr char kFailure = 0x0B; // at the start of a chunk
constexpr char kNull = 0x07;    // at the start of a cell
constexpr std::string_view kEscaped = "#&'+\\";

const GlobalState kState(CSql::s_nMilliseconds);

bool IsTrail(unsigned char byte)
{
    return byte >= 0x40 && byte <= 0xFC && byte != 0x7F;
}

bool IsPrintable(unsigned char byte)
{
    return (byte >= 0x20 && byte < 0x80) || (byte > 0xA0 && byte < 0xE0);
}

std::string PercentEncode(std::string_view text)
{
    std::string encoded;
    for (const unsigned char c : text)
    {
        const bool isPlain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_';
        // `c` is unsigned, so 0x83 becomes "%83" and not a longer, sign-extended number.
        encoded += isPlain ? std::string(1, char(c)) : Format("%%%02X", c);
    }
    return encoded;
}

// Where entry `index` begins, in a list of ends.
std::uint32_t GetStart(const std::vector<std::uint32_t>& ends, std::size_t index)
{
    // For the ends 3 and 5, entry 1 begins at 3. An index equal to the size is allowed and gives
    // the start of the entry still being filled.
    return index == 0 ? 0 : ends[index - 1];
}

} // namespace

CSql::CSql() : m_http(kAgent, s_nMilliseconds, kMaxAnswer) {}

// A first byte without its second one would swallow the backslash before a quote, so it is left out.
std::string CSql::Quote(std::string_view text)
{
    std::string quoted = "'";
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        // A pair is copied whole, because its second byte may be 0x5C, the backslash, which must
        // not be escaped by itself. `i++` hands over the old index and skips that second byte.
        if (sjis::IsLead(text[i]) && i + 1 < text.size() && IsTrail(text[i + 1]))
            quoted += text.substr(i++, 2);
        else if (kEscaped.find(text[i]) != kEscaped.npos)
            quoted += {'\\', text[i]};
        else if (IsPrintable(text[i]))
            quoted += text[i];
    }
    return quoted + "'";
}

bool CSql::Query(const std::string& statement)
{
    if (m_settings.host.empty())
        return false;
    if (!m_http.Open("http://" + m_settings.host + "/netranking/query.php?id=" + PercentEncode(m_settings.accessId) +
                     "&query=" + PercentEncode(statement)))
        return false;
    // Ends the life of the views that GetCell gave out for the last answer.
    Clear();
    if (ReadAnswer())
        return true;
    Clear();
    return false;
}

bool CSql::ReadAnswer()
{
    char chunk[kChunkBytes];
    while (const int count = m_http.Read(chunk, kChunkBytes))
    {
        // The failure byte counts at the start of any chunk, so the server can still refuse after
        // some rows have come.
        if (count < 0 || chunk[0] == kFailure)
            return false;
        for (int i = 0; i < count; ++i)
            Take(chunk[i]);
    }
    // Closes a last row without a line feed: after "1\t2" the 2 is still open text. An answer that
    // ends with a line feed gets no extra row.
    if (IsInCell() || m_cellEnds.size() > GetStart(m_rowEnds, m_rowEnds.size()))
        EndRow();
    return true;
}

void CSql::Take(char byte)
{
    if (byte == '\t')
        EndCell();
    else if (byte == '\n')
        EndRow();
    else
        m_text += byte;
}

bool CSql::IsInCell() const
{
    return m_text.size() > GetStart(m_cellEnds, m_cellEnds.size());
}

void CSql::EndCell()
{
    m_cellEnds.push_back(static_cast<std::uint32_t>(m_text.size()));
}

// An empty cell at the end of a row does not count.
void CSql::EndRow()
{
    // "a\tb" makes two cells and "a\t" one; an empty line becomes a row without cells.
    if (IsInCell())
        EndCell();
    m_rowEnds.push_back(static_cast<std::uint32_t>(m_cellEnds.size()));
}

void CSql::Clear()
{
    m_text.clear();
    m_cellEnds.clear();
    m_rowEnds.clear();
}

std::optional<std::string_view> CSql::GetCell(int row, int column) const
{
    if (row < 0 || row >= GetRowCount() || column < 0)
        return std::nullopt;
    const std::size_t cell = std::size_t{GetStart(m_rowEnds, row)} + column;
    // Keeps a column past the end of its row from reading the next row's cells.
    if (cell >= m_rowEnds[row])
        return std::nullopt;
    const std::uint32_t start = GetStart(m_cellEnds, cell);
    const std::string_view text = std::string_view(m_text).substr(start, m_cellEnds[cell] - start);
    return text.starts_with(kNull) ? std::nullopt : std::optional(text);
}

template <class Number>
Number CSql::GetNumber(int row, int column) const
{
    // from_chars leaves this -1 alone when the cell has no leading number or one too large for the
    // type; "12abc" gives 12.
    Number number = -1;
    if (const std::optional<std::string_view> cell = GetCell(row, column))
        std::from_chars(cell->data(), cell->data() + cell->size(), number);
    return number;
}

// The template's body is only known here, so another number type needs its own line.
template std::int32_t CSql::GetNumber(int, int) const;
template std::int64_t CSql::GetNumber(int, int) const;
