/*
 * Converts UTF-8 text to CP932, takes a text's first character apart and finds where a text stops
 * being UTF-8. Both conversions rely on iconv leaving the count of unread bytes at the character
 * where it stopped.
 */
#include "sampledata/Text.h"

#include <algorithm>
#include <cstdio>
#include <iconv.h>
#include <stdexcept>

namespace sampledata
{

std::string ToSjis(std::string_view utf8)
{
    if (std::ranges::all_of(utf8, [](char c) { return static_cast<unsigned char>(c) < 0x80; }))
        return std::string(utf8);
    const iconv_t converter = iconv_open("CP932", "UTF-8");
    // A CP932 character has at most two bytes and a UTF-8 one at least one, so twice the size is
    // enough.
    std::string result(utf8.size() * 2 + 2, '\0');
    char* in = const_cast<char*>(utf8.data());
    char* out = result.data();
    std::size_t inLeft = utf8.size();
    std::size_t outLeft = result.size();
    const std::size_t answer = iconv(converter, &in, &inLeft, &out, &outLeft);
    iconv_close(converter);
    if (answer == static_cast<std::size_t>(-1))
    {
        // Some cannot be seen, or only together with their neighbours.
        const Utf8Character character(utf8.substr(utf8.size() - inLeft));
        char number[16];
        std::snprintf(number, sizeof number, "U+%04X", static_cast<unsigned>(character.code));
        throw std::runtime_error("the character " + std::string(character.bytes) + " (" + number +
                                 ") has no CP932 form");
    }
    result.resize(result.size() - outLeft);
    return result;
}

Utf8Character::Utf8Character(std::string_view text)
{
    const auto lead = static_cast<unsigned char>(text.empty() ? 0 : text.front());
    const int count = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    bytes = text.substr(0, count);
    // The mask drops the length bits of the first byte. E3 81 82 has count 3 and mask 0x0F: 3,
    // then 0xC1, then 0x3042.
    code = count == 1 ? lead : lead & (0x7F >> count);
    // An empty text skips nothing here, as substr(1) would throw.
    for (const char next : bytes.substr(std::min<std::size_t>(1, bytes.size())))
        code = code << 6 | (next & 0x3F);
}

std::size_t CountUtf8(std::string_view text)
{
    const iconv_t converter = iconv_open("UTF-8", "UTF-8");
    std::string copy(text.size(), '\0');
    char* in = const_cast<char*>(text.data());
    char* out = copy.data();
    std::size_t inLeft = text.size();
    std::size_t outLeft = copy.size();
    // The copy is thrown away; only the distance matters. A character cut off at the end counts as
    // unread too.
    iconv(converter, &in, &inLeft, &out, &outLeft);
    iconv_close(converter);
    return text.size() - inLeft;
}

} // namespace sampledata
