#pragma once

#include <string>
#include <string_view>

namespace sampledata
{

// The sources in Sample/ are UTF-8; the game's files hold CP932. Throws std::runtime_error that shows
// the text when a character has no place in CP932.
std::string ToSjis(std::string_view utf8);

} // namespace sampledata
