#pragma once

#include <string>
#include <string_view>

namespace sampledata
{

// The sources in Sample/ are UTF-8; the game's files hold CP932. Throws std::runtime_error that names
// the first character without a place in CP932.
std::string ToSjis(std::string_view utf8);

// The character that a text begins with, and its Unicode number.
struct Utf8Character
{
    explicit Utf8Character(std::string_view text);

    std::string_view bytes;
    char32_t code;
};

// How many bytes stand before the first one that is no UTF-8.
std::size_t CountUtf8(std::string_view text);

} // namespace sampledata
