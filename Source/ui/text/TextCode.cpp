/*
 * Looks for markup in CP932 text without running it: an `@` with a single-byte letter behind it is
 * a code, and a name may follow.
 */
#include "ui/text/TextCode.h"

#include "base/Sjis.h"

#include <algorithm>

namespace
{

constexpr bool IsNameChar(char c)
{
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_';
}

} // namespace

std::size_t FindTextCode(std::string_view text, char letter, std::size_t start)
{
    std::size_t position = start;
    while ((position = sjis::Find(text, '@', position)) < text.size())
    {
        if (++position == text.size())
            break;
        const char found = text[position];
        if (sjis::IsLead(found))
            continue;
        ++position;
        if (found == letter)
            return position;
        // These groups are text, so the `@` that closes one must not pass for the start of a code:
        // a search for `n` in `@rab@n@x` finds nothing. An unclosed group ends with the text.
        for (int i = 0; found == 'r' && i < 2 && position < text.size(); ++i) // words and their reading
            position = std::min(sjis::Find(text, '@', position), text.size() - 1) + 1;
    }
    return std::string_view::npos;
}

std::string_view ReadTextName(std::string_view text, std::size_t position)
{
    const std::string_view rest = text.substr(std::min(position, text.size()));
    return rest.substr(0, std::ranges::find_if_not(rest, IsNameChar) - rest.begin());
}
