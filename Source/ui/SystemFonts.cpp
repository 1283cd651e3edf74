/*
 * Fills the shared array of fixed-size fonts from .fnt files in one pass, and empties it again.
 * Users index it by the SystemFont enum.
 */
#include "ui/SystemFonts.h"

#include "engine/graphics/GFontManager.h"
#include "state/GlobalState.h"

#include <algorithm>
#include <string>

std::array<std::shared_ptr<CGFont>, SystemFont::Count> g_glyphFonts;
const GlobalState kState(g_glyphFonts);

namespace
{

// In the order of the SystemFont enum: position alone ties a file to its font, so a new size goes
// into both lists at the same place.
constexpr const char* kNames[SystemFont::Count] = {
    "System09B",      "System10",       "System10B",      "System12",       "System14",       "System16",
    "System16B",      "System18",       "System20",       "System24",       "System24B",      "System32",
    "SystemAscii06",  "SystemAscii07",  "SystemAscii08",  "SystemAscii09",  "SystemAscii10",  "SystemAscii12",
    "SystemAscii12B", "SystemAscii14",  "SystemAscii14B", "SystemAscii16",  "SystemAscii16B", "SystemAscii20",
    "SystemAscii24",  "SystemAscii24B", "SystemAscii32",  "SystemAscii32B",
};

} // namespace

void LoadSystemGlyphFonts()
{
    std::ranges::transform(kNames, g_glyphFonts.begin(),
                           [](const char* name) { return LoadGFont(name + std::string(".fnt")); });
}

void ReleaseSystemGlyphFonts()
{
    g_glyphFonts = {};
}
