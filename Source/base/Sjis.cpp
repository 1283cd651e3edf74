/*
 * Steps through text with CharLength, so a position handed in must be the first byte of a
 * character. The path functions build on the searches: Extension looks for its dot only behind the
 * last separator. Returned views point into the caller's text, which must outlive them.
 */
#include "base/Sjis.h"

namespace sjis
{

std::size_t CharLength(std::string_view text, std::size_t position)
{
    if (position >= text.size())
        return 0;
    const bool two = IsLead(static_cast<unsigned char>(text[position])) && position + 1 < text.size();
    return two ? 2 : 1;
}

unsigned CharCode(std::string_view text, std::size_t position)
{
    unsigned code = 0;
    // The bytes 0x82 0xA0 give 0x82A0.
    for (std::size_t i = CharLength(text, position); i > 0; --i)
        code = code << 8 | static_cast<unsigned char>(text[position++]);
    return code;
}

std::size_t CountChars(std::string_view text)
{
    std::size_t count = 0;
    for (std::size_t i = 0; i < text.size(); i += CharLength(text, i))
        ++count;
    return count;
}

std::string_view Truncate(std::string_view text, std::size_t maxBytes)
{
    std::size_t end = 0;
    // A plain letter and a two-byte character, cut to 2 bytes, leave only the letter, since 1 + 2
    // is too many.
    while (end < text.size() && end + CharLength(text, end) <= maxBytes)
        end += CharLength(text, end);
    return text.substr(0, end);
}

std::string ToLower(std::string_view text)
{
    std::string result(text);
    for (std::size_t i = 0; i < result.size(); ++i)
    {
        // Steps over the second byte, which may have the value of a capital letter and would be
        // changed.
        if (IsLead(static_cast<unsigned char>(result[i])))
            ++i;
        else if (result[i] >= 'A' && result[i] <= 'Z')
            result[i] = static_cast<char>(result[i] - 'A' + 'a');
    }
    return result;
}

std::size_t Find(std::string_view text, char c, std::size_t from)
{
    for (std::size_t i = from; i < text.size(); i += CharLength(text, i))
    {
        if (text[i] == c)
            return i;
    }
    return std::string_view::npos;
}

std::size_t FindLast(std::string_view text, char c)
{
    std::size_t last = std::string_view::npos;
    // Going on at i + 1 stays on a character boundary, as the match is one byte long.
    for (std::size_t i = Find(text, c); i != std::string_view::npos; i = Find(text, c, i + 1))
        last = i;
    return last;
}

std::size_t FindLastSeparator(std::string_view text)
{
    std::size_t last = std::string_view::npos;
    for (std::size_t i = 0; i < text.size(); i += CharLength(text, i))
    {
        if (text[i] == '\\' || text[i] == '/')
            last = i;
    }
    return last;
}

std::string_view FileName(std::string_view path)
{
    const std::size_t separator = FindLastSeparator(path);
    // A path that ends in a separator has an empty name.
    return separator == std::string_view::npos ? path : path.substr(separator + 1);
}

std::string_view Extension(std::string_view path)
{
    const std::string_view name = FileName(path);
    const std::size_t dot = FindLast(name, '.');
    return dot == std::string_view::npos ? std::string_view() : name.substr(dot + 1);
}

} // namespace sjis
