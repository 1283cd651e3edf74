#include "host/Text.h"

#include <algorithm>
#include <cerrno>
#include <iconv.h>

namespace host
{
namespace
{

std::string Convert(const char* to, const char* from, std::string_view text, std::string_view unknown)
{
    // ASCII is the same on both sides.
    if (std::ranges::all_of(text, [](char c) { return (c & 0x80) == 0; }))
        return std::string(text);

    const iconv_t converter = iconv_open(to, from);
    std::string result;
    char* in = const_cast<char*>(text.data());
    std::size_t inLeft = text.size();
    while (inLeft > 0)
    {
        char buffer[512];
        char* out = buffer;
        std::size_t outLeft = sizeof buffer;
        const bool isStuck =
            iconv(converter, &in, &inLeft, &out, &outLeft) == static_cast<std::size_t>(-1) && errno != E2BIG;
        result.append(buffer, out);
        if (!isStuck)
            continue;
        result += unknown;
        // Past the character that has no other form: in UTF-8 its following bytes belong to it.
        do
        {
            ++in;
            --inLeft;
        } while (inLeft > 0 && from[0] == 'U' && (*in & 0xC0) == 0x80);
    }
    iconv_close(converter);
    return result;
}

} // namespace

std::string ToUtf8(std::string_view text)
{
    return Convert("UTF-8", "CP932", text, "?");
}

std::string FromUtf8(std::string_view utf8, std::string_view unknown)
{
    return Convert("CP932", "UTF-8", utf8, unknown);
}

} // namespace host
