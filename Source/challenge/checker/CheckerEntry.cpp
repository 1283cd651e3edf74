/*
 * Fits text into fixed-size fields and splits it into lines, taking care not to cut a character in
 * two.
 */
#include "challenge/checker/CheckerEntry.h"

#include "base/Sjis.h"

#include <algorithm>
#include <cstddef>

void SetTextField(std::span<char> field, std::string_view text)
{
    // One byte stays back for the closing NUL, so the field must not be empty.
    text = sjis::Truncate(text.substr(0, text.find('\0')), field.size() - 1);
    std::fill(std::copy(text.begin(), text.end(), field.begin()), field.end(), '\0');
}

std::string_view TakeTextLine(std::string_view& text)
{
    constexpr std::string_view kBreak = "@n";
    // Goes by whole characters because the second byte of a Shift-JIS character can equal '@'.
    std::size_t end = 0;
    while (end < text.size() && !text.substr(end).starts_with(kBreak))
        end += sjis::CharLength(text, end);
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + kBreak.size(), text.size()));
    return line;
}
