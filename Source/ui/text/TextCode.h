#pragma once

#include <cstddef>
#include <string_view>

// Where the text has a code of that letter: the position behind it, from `start` on; npos without one.
std::size_t FindTextCode(std::string_view text, char letter, std::size_t start = 0);

// The name that stands there, as codes take it: ASCII letters, digits and "_".
std::string_view ReadTextName(std::string_view text, std::size_t position);
