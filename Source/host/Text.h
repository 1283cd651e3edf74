#pragma once

#include <string>
#include <string_view>

namespace host
{

// The program's text is CP932, the machine's is UTF-8.
//
// Nothing is lost on the way there and back: what CP932 cannot say becomes 0xFF and two hexadecimal
// digits for each byte, which no text of the game holds.
std::string ToUtf8(std::string_view cp932);
std::string FromUtf8(std::string_view utf8);

} // namespace host
