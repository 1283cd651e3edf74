#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

class CSurface;

// Short texts in the fonts of SystemFonts.h. Colours are 0xRRGGBB; a font that is missing draws nothing.

namespace BoxAlign
{
enum : int
{
    Right = 0,
    Left = 1,
    Center = 2,
};
}

// Centred upright in the box, aligned sideways.
void DrawAlignedText(CSurface& target, int x, int y, int width, int height, int align, std::string_view text, int font,
                     std::uint32_t color);

// All labels of a font are equally high, so that their characters stand on one line.
int GetLabelHeight(int font);
int GetCharWidth(int font); // of full-width characters

// One line as a picture, as high as every label of its font; null for an empty text.
std::shared_ptr<CSurface> MakeLabel(std::string_view text, int font, std::uint32_t color);

// The same, but only as high as its own characters: for a line that is placed by its visible edges.
std::shared_ptr<CSurface> MakeTightLabel(std::string_view text, int font, std::uint32_t color);
