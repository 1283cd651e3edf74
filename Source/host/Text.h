#pragma once

#include <string>
#include <string_view>

namespace host
{

// Text of the program (CP932) as this system writes it (UTF-8), and back. What has no place on the other
// side becomes '?', or `unknown`.
std::string ToUtf8(std::string_view text);
std::string FromUtf8(std::string_view utf8, std::string_view unknown = "?");

} // namespace host
