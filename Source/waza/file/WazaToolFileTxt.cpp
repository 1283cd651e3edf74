/*
 * Stores each value as two tokens, a label and the value, each closed by a comma. Writers end in
 * WriteToken(), which quotes where needed; readers go through ReadString(), which drops the label
 * and returns the token behind it. Single values are then parsed leniently, while the elements of
 * typed fields must be numbers from end to end or the file fails. Line breaks and tabs are layout
 * for people, and the reader skips them between tokens.
 */
#include "waza/file/WazaToolFileTxt.h"

#include "base/Format.h"

#include <algorithm>
#include <charconv>

namespace
{

constexpr const char* kTagExtension = ".cpp";

// Takes one sign from the front of the text; true for a minus.
bool TakeSign(std::string_view& text)
{
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+'))
        text.remove_prefix(1);
    return isNegative;
}

std::string_view SkipLeadingBlanks(std::string_view text)
{
    // A text of blanks alone gives npos, at which substr() would throw; its size gives an empty
    // view instead.
    return text.substr(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
}

// The digits that the text begins with, modulo 2^32; 0 without any.
std::uint32_t ParseLeniently(std::string_view text)
{
    text = SkipLeadingBlanks(text);
    const bool isNegative = TakeSign(text);
    std::uint32_t value = 0;
    for (std::size_t i = 0; i < text.size() && text[i] >= '0' && text[i] <= '9'; ++i)
        value = value * 10 + (text[i] - '0');
    // Unsigned negation wraps: "-1" becomes 0xFFFFFFFF, which is -1 again as an int.
    return isNegative ? 0 - value : value;
}

template <class Number>
bool ParseWhole(std::string_view text, Number& value)
{
    // from_chars() takes neither leading blanks nor a plus, so callers remove the sign first. "5x"
    // fails because the end is not reached, and an empty text fails too.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size();
}

// The largest number of a type; an unsigned type takes "-n" as n below its range's end.
std::uint32_t GetLimit(ToolType type, bool isNegative)
{
    // The limit holds for the digits behind the sign. Int allows one more after a minus, so that
    // -2147483648 can be read; Bool takes "-0" but not "-1".
    switch (type)
    {
    case ToolType::Long:
        return 0xFFFFFFFF;
    case ToolType::Short:
        return 0xFFFF;
    case ToolType::Bool:
        return isNegative ? 0 : 1;
    default:
        return isNegative ? 0x80000000 : 0x7FFFFFFF;
    }
}

bool ParseElement(std::string_view text, ToolType type, void* element)
{
    const bool isNegative = TakeSign(text);
    if (type == ToolType::Double)
    {
        double value = 0;
        // For a double, from_chars() accepts a minus of its own, so without the first test "--5"
        // would be read as 5.
        if (text.starts_with('-') || !ParseWhole(text, value))
            return false;
        value = isNegative ? -value : value;
        std::memcpy(element, &value, sizeof value);
        return true;
    }
    std::uint32_t value = 0;
    if (!ParseWhole(text, value) || value > GetLimit(type, isNegative))
        return false;
    value = isNegative ? 0 - value : value;
    // Copies the low bytes, which come first in little-endian memory: "-1" as a Short is
    // 0xFFFFFFFF here and arrives as 0xFFFF, 65535.
    std::memcpy(element, &value, GetSize(type));
    return true;
}

std::string PrintElement(ToolType type, const void* element)
{
    if (type == ToolType::Double)
    {
        double value = 0;
        std::memcpy(&value, element, sizeof value);
        // 17 significant digits are enough to get the same double back when the text is read.
        return Format("%.17g", value);
    }
    // Starts at 0 because a Short or Bool fills only its lowest bytes.
    std::uint32_t value = 0;
    std::memcpy(&value, element, GetSize(type));
    return type == ToolType::Int ? std::to_string(static_cast<int>(value)) : std::to_string(value);
}

std::string Quote(std::string_view token)
{
    // Only characters that would end or open a token call for quotes. A quote inside is doubled:
    // a"b becomes "a""b".
    if (token.find_first_of("\",\r\n") == std::string_view::npos)
        return std::string(token);
    std::string quoted = "\"";
    for (const char c : token)
        quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

} // namespace

int CWazaToolFileTxt::Write(std::string_view text)
{
    return static_cast<int>(m_stream.Write(text.data(), static_cast<std::uint32_t>(text.size())));
}

int CWazaToolFileTxt::WriteToken(std::string_view token)
{
    const char* gap = m_isLineStart ? "" : " ";
    m_isLineStart = false;
    return Write(gap + Quote(token) + ',');
}

int CWazaToolFileTxt::BreakLine(int depthChange)
{
    m_depth += depthChange;
    m_isLineStart = true;
    return Write("\r\n" + std::string(std::max(m_depth, 0), '\t'));
}

int CWazaToolFileTxt::BeginBlock(std::string_view tag, int version)
{
    // A block begins on a line of its own; no second break is written when the line is still
    // empty.
    int written = m_isLineStart ? 0 : BreakLine(0);
    written += WriteUInt(std::string(tag) + kTagExtension, version);
    return written + BreakLine(1);
}

int CWazaToolFileTxt::WriteInt(std::string_view label, int value)
{
    return WriteString(label, std::to_string(value));
}

int CWazaToolFileTxt::WriteUInt(std::string_view label, std::uint32_t value)
{
    return WriteString(label, std::to_string(value));
}

int CWazaToolFileTxt::WriteFloat(std::string_view label, float value)
{
    return WriteString(label, Format("%.9g", value));
}

int CWazaToolFileTxt::WriteString(std::string_view label, std::string_view value)
{
    const int written = WriteToken(label);
    return written + WriteToken(value);
}

int CWazaToolFileTxt::WriteArray(std::string_view label, ToolType type, const void* elements, std::size_t count)
{
    const int parts = type == ToolType::Pair ? 2 : 1;
    const ToolType partType = type == ToolType::Pair ? ToolType::Int : type;
    const char* next = static_cast<const char*>(elements);
    int written = 0;
    for (std::size_t i = 0; i < count; ++i)
    {
        // A single element has the bare label, while three under "X" become X0, X1 and X2. Both
        // ints of a Pair share one label, since the number counts elements and not parts.
        const std::string elementLabel = std::string(label) + (count == 1 ? "" : std::to_string(i));
        for (int part = 0; part < parts; ++part, next += GetSize(partType))
            written += WriteString(elementLabel, PrintElement(partType, next));
    }
    return written;
}

int CWazaToolFileTxt::NextByte()
{
    std::uint8_t byte = 0;
    // The byte is unsigned, so 0xFF reads as 255 and cannot be mistaken for the -1 that marks the
    // end.
    return m_stream.Read(&byte, 1) == 1 ? byte : -1;
}

bool CWazaToolFileTxt::TakeByte(char wanted)
{
    const int byte = NextByte();
    // Another byte is put back for the next read; at the end there is none to put back. `wanted`
    // has to be ASCII, as a char above 127 may be negative and would never match.
    if (byte >= 0 && byte != wanted)
        m_stream.Seek(-1, CFile::Origin::Current);
    return byte == wanted;
}

// A line feed without a CR in front of it is no blank, and the last byte of the data begins no token.
bool CWazaToolFileTxt::SkipBlank()
{
    for (;;)
    {
        const int byte = NextByte();
        if (m_stream.IsAtEnd())
            return false;
        if (byte == '\r')
        {
            TakeByte('\n');
        }
        else if (byte != ' ' && byte != '\t')
        {
            m_stream.Seek(-1, CFile::Origin::Current);
            return true;
        }
    }
}

std::string CWazaToolFileTxt::ReadToken()
{
    if (!SkipBlank())
        return {};
    if (TakeByte('"'))
        return ReadQuotedToken();
    std::string token;
    int byte = NextByte();
    // The byte that ends the token is consumed with it. A NUL ends one as well.
    for (; byte > 0 && byte != ',' && byte != '\r' && byte != '\n'; byte = NextByte())
        token += static_cast<char>(byte);
    // SkipBlank() does not skip a lone line feed, so one left behind here would read as an extra
    // empty token and shift labels against values.
    if (byte == '\r')
        TakeByte('\n');
    return token;
}

std::string CWazaToolFileTxt::ReadQuotedToken()
{
    std::string token;
    for (int byte = NextByte(); byte >= 0; byte = NextByte())
    {
        // Two quotes in a row stand for one and the loop goes on. After a single quote the token
        // is complete, and the byte behind it, normally the comma, has been consumed too.
        if (byte == '"' && NextByte() != '"')
            return token;
        token += static_cast<char>(byte);
    }
    // The data ended inside the quotes, so where this token should stop is unknown.
    SetFailed();
    return token;
}

void CWazaToolFileTxt::ReadBlockBegin(int* version)
{
    // The tag stands where other values have their label and is dropped like one; the number
    // behind it is the version.
    const int value = ReadInt();
    if (version)
        *version = value;
    SkipBlank();
}

int CWazaToolFileTxt::ReadString(std::string& text)
{
    // The label has to be read to reach the value, though nothing looks at it.
    ReadToken();
    text = ReadToken();
    return static_cast<int>(text.size());
}

std::uint32_t CWazaToolFileTxt::ReadUInt()
{
    return ParseLeniently(ReadString());
}

float CWazaToolFileTxt::ReadFloat()
{
    const std::string token = ReadString();
    std::string_view text = SkipLeadingBlanks(token);
    const bool isNegative = TakeSign(text);
    float value = 0;
    // from_chars() leaves the value at 0 when the text begins with no number. A second minus is
    // kept from it, so "--1" counts as 0.
    if (!text.starts_with('-'))
        std::from_chars(text.data(), text.data() + text.size(), value);
    return isNegative ? -value : value;
}

void CWazaToolFileTxt::ReadArray(ToolType type, void* elements, std::size_t count)
{
    // Each half of a Pair was written with a label of its own, so two pairs are read as four ints.
    if (type == ToolType::Pair)
        return ReadArray(ToolType::Int, elements, 2 * count);
    for (std::size_t i = 0; i < count && !HasFailed(); ++i)
    {
        // Stops at the first bad element: those before it are already stored, the rest keep their
        // values. Text that ends early fails here too, because an empty token is no number.
        if (!ParseElement(ReadString(), type, static_cast<char*>(elements) + i * GetSize(type)))
            SetFailed();
    }
}
