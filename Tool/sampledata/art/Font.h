#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

#include <string>
#include <vector>

namespace sampledata
{

// A glyph font (*.fnt): the given characters (CP932 codes) of an installed family, as coverage of a cell
// that is `height` pixels high and, for two-byte characters, as wide.
Bytes MakeFont(const std::string& family, int height, int weight, const std::vector<unsigned>& characters);

// The fonts of Sample/Fonts/Fonts.tsv. Japanese ones hold kana, the common kanji and whatever else the
// texts in Sample/ use.
void WriteFonts(const Sources& sources, Content& content);

} // namespace sampledata
