#pragma once

#include "base/Geometry.h"

#include <cstdint>
#include <vector>

class CSurface;

// The bitmap of a character in the player's font: its strokes, with the edge and the shadow that keep them readable
// over any background.
struct Glyph
{
    Point origin; // left top corner, from that of the character's cell
    int width = 0;
    int height = 0;
    // Row by row, as pixels:
    std::vector<std::uint32_t> opacity; // in the alpha byte
    std::vector<std::uint32_t> strokes; // in each colour byte, how much of it the text colour has; the rest is edge
};

// `code` is CP932, a two-byte character with its lead byte in the high byte; `width` and `height` are those of a
// full-width cell. External characters come from the game's own files. What no font has is empty.
//
// Glyphs are kept as long as the player keeps his font. The reference is good until the next call.
const Glyph& GetGlyph(unsigned code, bool isExternal, int width, int height);

// Dark colours are for pale grounds, such as balloons.
bool IsInk(std::uint32_t color);

// Paints it with its left top corner at (x, y) into a surface that holds nothing but text: where neighbours
// overlap, the strokes of both stay. The edge is dark, that of ink pale. Colours run as the player wants them from top
// to bottom.
void PaintGlyph(CSurface& surface, int x, int y, const Glyph& glyph, std::uint32_t color);
