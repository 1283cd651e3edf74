#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Text inside the program is CP932: one or two bytes a character.
//
// The second byte of a character may be '@', '[', '\', '|' or a letter, so nobody searches, cuts or
// lower-cases such text byte by byte; these functions step by characters.
namespace sjis
{

// True for the first byte of a two-byte character.
constexpr bool IsLead(unsigned char byte)
{
    return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}

// Bytes of the character at `position`: 1 or 2, and 0 at the end of the text. A lead byte that ends
// the text counts as one byte.
std::size_t CharLength(std::string_view text, std::size_t position);

// Code of the character at `position` (two-byte characters: lead byte in the high byte); 0 at the end.
unsigned CharCode(std::string_view text, std::size_t position);

// Number of characters.
std::size_t CountChars(std::string_view text);

// At most `maxBytes` bytes of the text, never half a character.
std::string_view Truncate(std::string_view text, std::size_t maxBytes);

// ASCII letters in lower case, two-byte characters untouched.
std::string ToLower(std::string_view text);

// Position of the first or last single-byte character that is `c`; npos without one.
std::size_t Find(std::string_view text, char c, std::size_t from = 0);
std::size_t FindLast(std::string_view text, char c);

// Position of the last '\' or '/' that is a character of its own; npos without one.
std::size_t FindLastSeparator(std::string_view text);

// What follows the last separator.
std::string_view FileName(std::string_view path);

// What follows the last '.' of the file name, without the dot; empty without one.
std::string_view Extension(std::string_view path);

} // namespace sjis
