#pragma once

#include <array>
#include <memory>

class CGFont;

// The fonts of labels and numbers of a fixed size, by their files. The number is the height; B is bold.
namespace SystemFont
{
enum : int
{
    System09B,
    System10,
    System10B,
    System12,
    System14,
    System16,
    System16B,
    System18,
    System20,
    System24,
    System24B,
    System32,
    Ascii06,
    Ascii07,
    Ascii08,
    Ascii09,
    Ascii10,
    Ascii12,
    Ascii12B,
    Ascii14,
    Ascii14B,
    Ascii16,
    Ascii16B,
    Ascii20,
    Ascii24,
    Ascii24B,
    Ascii32,
    Ascii32B,
    Count,
};
} // namespace SystemFont

// Null for a font that the game's content does not have.
extern std::array<std::shared_ptr<CGFont>, SystemFont::Count> g_glyphFonts;

void LoadSystemGlyphFonts();
void ReleaseSystemGlyphFonts();
