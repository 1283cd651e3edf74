#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Characters of the fonts that are installed on this machine. All text is CP932.
namespace host
{

struct FontFamily
{
    std::string name;
    bool japanese = false; // has the characters of CP932
    bool fixedPitch = false;
    bool scalable = false;
};

// Every installed family, sorted by name.
std::vector<FontFamily> GetFontFamilies();

// One character as coverage: 0 is empty, 255 is full. The bitmap holds just the character's ink.
struct GlyphPicture
{
    int width = 0;
    int height = 0;
    int pitch = 0; // bytes from row to row: the width rounded up to a multiple of 4, the surplus is 0
    int left = 0;  // of the ink, from the pen position
    int top = 0;   // of the ink, from the top of the cell
    int advance = 0;
    std::vector<std::uint8_t> coverage;
};

// One family in one size. Each object belongs to one thread at a time.
class GlyphFont
{
public:
    static constexpr int kRegular = 400;
    static constexpr int kHeavy = 900;

    // A two-byte character fills a cell of `cellHeight` rows and twice `halfWidth` columns; a half width
    // of 0 keeps the font's own proportions. A family that is missing, or that lacks the weight, is
    // replaced by the nearest one; the weight is then drawn by thickening the strokes.
    GlyphFont(const std::string& family, int halfWidth, int cellHeight, int weight);
    ~GlyphFont();

    // `code` is a CP932 character, a two-byte one with its lead byte in the high byte. A character that
    // no font has, and a space, give an empty bitmap.
    GlyphPicture Draw(unsigned code);

private:
    struct Face;
    std::unique_ptr<Face> m_face;
};

} // namespace host
