#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

#include <string>
#include <string_view>

struct SystemData;

namespace sampledata
{

// The game's definition from UTF-8 text: one member a line, named as in SystemData.
//
//     title        灯りの消えた夜
//     windowSizes  1024 576  1280 720
//     updateUrls   https://example.invalid/a      the next one on a line of its own
//
// Only members that can do without a value may be left out; empty lines and lines that begin with '#' are passed over.
// Throws std::runtime_error that names the line.
SystemData ParseDefinition(std::string_view source);

inline constexpr const char* kDefinition = "Tables/System.txt";

// The game's own, whatever file the caller is reading.
SystemData ReadDefinition(const Sources& sources);

// "Tables/System.txt:12", where the source gives that member.
std::string GetMemberPlace(std::string_view source, std::string_view name);

// "System.dat".
Bytes MakeDefinition(SystemData data);

// The definition and every data table, from Tables/.
void WriteDefinition(const Sources& sources, Content& content);

} // namespace sampledata
