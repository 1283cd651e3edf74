/*
 * Makes the picture of a character once and paints it many times. GetGlyph asks a book keyed by
 * code, kind and size; on a miss the strokes come from the host's font or from a file of the
 * content pack, and Make thickens them and adds edge and shadow. A glyph holds two images of one
 * size, opacity and strokes, which PaintGlyph blends into a surface with the text colour, row by
 * row.
 */
#include "ui/text/Glyph.h"

#include "engine/graphics/Surface.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Pack.h"
#include "host/Glyphs.h"
#include "state/Settings.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <string>
#include <tuple>
#include <utility>

namespace
{

// Coverage of a character without anything around it.
struct Strokes
{
    Point origin;
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> coverage;
};

// The settings that are baked into a glyph. The gradient is left out, as it is applied at painting
// and needs no new glyphs.
struct FontStyle
{
    std::string face;
    int bold;
    int edge;
    int shadow;

    bool operator==(const FontStyle&) const = default;
};

// The glyphs in the player's present font, and the open sizes of it.
class GlyphBook
{
public:
    // The reference holds only until a later call empties the book, so it is not to be kept.
    const Glyph& Get(unsigned code, bool isExternal, int width, int height)
    {
        FollowSettings();
        // A failed read is stored as an empty glyph too, so its file is not looked for again until
        // the book is emptied.
        const auto [entry, isNew] = m_glyphs.try_emplace({code, isExternal, width, height});
        if (isNew)
            entry->second = Make(isExternal ? ReadExternal(code, width, height) : Draw(code, width, height));
        return entry->second;
    }

private:
    static constexpr std::size_t kMostGlyphs = 5000;

    void FollowSettings()
    {
        const FontStyle wanted{g_settings.fontFace, g_settings.fontBold, g_settings.fontEdge, g_settings.fontShadow};
        // A full book is dropped as a whole, which bounds its memory without tracking what is in
        // use.
        if (wanted == m_style && m_glyphs.size() < kMostGlyphs)
            return;
        // Open fonts depend on the face and size alone; bold, edge and shadow are added to their
        // strokes afterwards.
        if (wanted.face != m_style.face)
            m_fonts.clear();
        m_glyphs.clear();
        m_style = wanted;
    }

    Strokes Draw(unsigned code, int width, int height)
    {
        if (width <= 0 || height <= 0)
            return {};
        // Opened at the first character of this size and reused after that. The font takes half
        // the cell's width: 12 for a cell of 24.
        const auto font =
            m_fonts.try_emplace({width, height}, m_style.face, width / 2, height, host::GlyphFont::kHeavy);
        const host::GlyphPicture picture = font.first->second.Draw(code);
        Strokes strokes{{picture.left, picture.top}, picture.width, picture.height, {}};
        for (int y = 0; y < picture.height; ++y)
        {
            // Source rows lie `pitch` bytes apart; copying only `width` of each leaves the
            // coverage without gaps, as Thicken and Make index it.
            const auto row = picture.coverage.begin() + std::ptrdiff_t{y} * picture.pitch;
            strokes.coverage.insert(strokes.coverage.end(), row, row + picture.width);
        }
        return strokes;
    }

    // "Gaiji", the character's own bytes, and the size.
    static Strokes ReadExternal(unsigned code, int width, int height)
    {
        constexpr std::uint32_t mostPixels = 256;
        // Code 0x41 at 24 by 24 gives "GaijiA2424.fil".
        std::string name = "Gaiji";
        if (code > 0xFF)
            name += static_cast<char>(code >> 8);
        name += static_cast<char>(code);
        char size[32];
        std::snprintf(size, sizeof size, "%02d%02d.fil", width, height);

        CFile file;
        if (!file.OpenFromPack(g_contentPack.get(), name + size))
            return {};
        const std::uint32_t columns = file.ReadDword();
        const std::uint32_t rows = file.ReadDword();
        // Both sides are bounded before they are multiplied, so the product is at most 65536 and
        // cannot overflow.
        if (columns > mostPixels || rows > mostPixels || file.GetRemaining() < columns * rows)
            return {};
        return {{}, static_cast<int>(columns), static_cast<int>(rows), file.ReadArray<std::uint8_t>(columns * rows)};
    }

    // Every column also takes the ink of those to its left.
    static void Thicken(Strokes& strokes, int columns)
    {
        if (strokes.coverage.empty() || columns <= 0)
            return;
        const int width = strokes.width + columns;
        std::vector<std::uint8_t> thick(static_cast<std::size_t>(width) * strokes.height);
        for (int y = 0; y < strokes.height; ++y)
            for (int x = 0; x < strokes.width; ++x)
                for (int shift = 0; shift <= columns; ++shift)
                {
                    std::uint8_t& pixel = thick[y * width + x + shift];
                    // With one extra column, neighbours of 100 and 200 become 100, 255 and 200:
                    // the sum stops at full coverage.
                    pixel = std::min(pixel + strokes.coverage[y * strokes.width + x], 255);
                }
        strokes.width = width;
        strokes.coverage = std::move(thick);
    }

    Glyph Make(Strokes strokes) const;

    FontStyle m_style;
    std::map<std::pair<int, int>, host::GlyphFont> m_fonts; // by width and height
    std::map<std::tuple<unsigned, bool, int, int>, Glyph> m_glyphs;
};

// Loops over rows of bytes; the attribute lets the compiler take many at once.
[[gnu::optimize("O3")]] void RaiseRow(std::uint8_t* row, const std::uint8_t* other, int count)
{
#pragma GCC ivdep
    for (int x = 0; x < count; ++x)
        row[x] = std::max(row[x], other[x]);
}

Glyph GlyphBook::Make(Strokes strokes) const
{
    Thicken(strokes, m_style.bold);
    if (strokes.coverage.empty())
        return {};

    const int edge = m_style.edge;
    // Also the number of rounds for the shadow. They go from the bottom up because from the top a
    // row would take ink moved in the same round, and the shadow would fall too far.
    const int shadow = m_style.shadow;
    // The origin moves back by the edge, so that the strokes stay where they were. Strokes 10 wide
    // with an edge of 2 and a shadow of 1 give a width of 15.
    Glyph glyph{{strokes.origin.x - edge, strokes.origin.y - edge},
                strokes.width + 2 * edge + shadow,
                strokes.height + 2 * edge + shadow,
                {},
                {}};
    const int width = glyph.width;
    const auto row = [&](std::vector<std::uint8_t>& pixels, int y) {
        return pixels.data() + std::ptrdiff_t{y} * width;
    };

    // The edge: as dark as the darkest stroke so near, first sideways, then upright.
    std::vector<std::uint8_t> wide(static_cast<std::size_t>(width) * strokes.height);
    // Shifts start at 0 and not at -edge, because the larger picture already begins that much
    // further left. Two passes stand in for a whole square: with an edge of 2, 5 + 5 shifts and
    // not 25.
    for (int y = 0; y < strokes.height; ++y)
        for (int shift = 0; shift <= 2 * edge; ++shift)
            RaiseRow(row(wide, y) + shift, strokes.coverage.data() + std::ptrdiff_t{y} * strokes.width, strokes.width);
    std::vector<std::uint8_t> dark(static_cast<std::size_t>(width) * glyph.height);
    for (int y = 0; y < strokes.height; ++y)
        for (int shift = 0; shift <= 2 * edge; ++shift)
            RaiseRow(row(dark, y + shift), row(wide, y), width);

    // The shadow falls to the lower right. Each round lets it fall one pixel further, from the bottom up.
    for (int length = 0; length < shadow; ++length)
        for (int y = glyph.height - 1; y > 0; --y)
            RaiseRow(row(dark, y) + 1, row(dark, y - 1), width - 1);

    glyph.opacity.resize(dark.size());
    // Opacity fills only the top byte and the strokes only the three below it; PaintRow relies on
    // this to treat all bytes alike.
    std::ranges::transform(dark, glyph.opacity.begin(), [](std::uint32_t opacity) { return opacity << 24; });
    glyph.strokes.resize(dark.size());
    for (int y = 0; y < strokes.height; ++y)
        for (int x = 0; x < strokes.width; ++x)
        {
            const std::size_t at = static_cast<std::size_t>(y + edge) * width + x + edge;
            // 0x80 becomes 0x808080, the same share for each colour.
            if (const int coverage = strokes.coverage[y * strokes.width + x])
                glyph.strokes[at] = coverage * 0x010101u;
        }
    return glyph;
}

// How much lighter the text colour is at the top, and darker at the bottom, for each gradient.
constexpr int kGradients[][2] = {{0, 0}, {0, -128}, {64, -64}, {128, 0}};

// Runs evenly from the top colour to the bottom one. With {64, -64} a channel of 100 starts at 164
// and is back at 100 at half height.
std::uint32_t GetRowColor(std::uint32_t color, int row, int height)
{
    // The setting is used as an index, so it must lie from 0 to 3.
    const auto& gradient = kGradients[g_settings.fontGradient];
    std::uint32_t result = 0;
    for (const int shift : {0, 8, 16})
    {
        const int channel = color >> shift & 255;
        const int top = std::min(channel + gradient[0], 255);
        const int bottom = std::max(channel + gradient[1], 0);
        result |= static_cast<std::uint32_t>(top + (bottom - top) * row / height) << shift;
    }
    return result;
}

// What the edge shows where no neighbour has painted yet.
void WhitenRow(std::uint32_t* pixels, const std::uint32_t* opacity, int count)
{
    // A top byte of 0 marks a pixel that nothing has covered. Where only the edge lies, PaintRow
    // leaves this white and raises the top byte.
    for (int i = 0; i < count; ++i)
        if (opacity[i] && !(pixels[i] >> 24))
            pixels[i] = 0xFFFFFF;
}

// The text colour takes its share of each colour byte, what lies there keeps the rest. All bytes take the same
// steps, so that many are done at once.
[[gnu::optimize("O3")]] void PaintRow(std::uint32_t* pixels, const std::uint32_t* opacity, const std::uint32_t* strokes,
                                      const std::uint32_t* color, int count)
{
    auto* const to = reinterpret_cast<std::uint8_t*>(pixels);
    const auto* const least = reinterpret_cast<const std::uint8_t*>(opacity);
    const auto* const share = reinterpret_cast<const std::uint8_t*>(strokes);
    const auto* const from = reinterpret_cast<const std::uint8_t*>(color);
#pragma GCC ivdep
    for (int i = 0; i < count * 4; ++i)
    {
        // The two shares add up to 255, so the sum is at most 65025 and fits 16 bits.
        const std::uint16_t sum = to[i] * (255 - share[i]) + from[i] * share[i];
        // Full on full: 65025 + 254 + 1 is 65280, and its high byte is 255.
        const std::uint8_t mixed = (sum + (sum >> 8) + 1) >> 8; // a 255th
        // Colour bytes have an opacity of 0 here and keep the mix. The top byte has a share of 0,
        // so it keeps the larger of the old and new opacity, and overlapping edges do not thin
        // each other.
        to[i] = std::max(mixed, least[i]);
    }
}

} // namespace

const Glyph& GetGlyph(unsigned code, bool isExternal, int width, int height)
{
    static GlyphBook book;
    return book.Get(code, isExternal, width, height);
}

bool IsInk(std::uint32_t color)
{
    // Out of 255, with red, green and blue weighed 3 to 6 to 1: 0x404040 gives 64 and is ink,
    // 0x606060 gives 96 and is not.
    constexpr std::uint32_t brightest = 0x50;
    return ((color >> 16 & 255) * 3 + (color >> 8 & 255) * 6 + (color & 255)) / 10 < brightest;
}

void PaintGlyph(CSurface& surface, int x, int y, const Glyph& glyph, std::uint32_t color)
{
    const Point size = surface.GetStoredSize();
    // Cut to the surface, so the position may be negative; `at` then skips the rows and columns
    // that fell away.
    const Rect area = Rect{x, y, x + glyph.width, y + glyph.height}.Intersected({0, 0, size.x, size.y});
    if (area.IsEmpty() || !surface.Lock())
        return;
    std::vector<std::uint32_t> rowColor(area.Width());
    for (int row = area.top; row < area.bottom; ++row)
    {
        const std::size_t at = static_cast<std::size_t>(row - y) * glyph.width + (area.left - x);
        // Without a gradient all rows have one colour, and the first filling serves them all.
        if (row == area.top || g_settings.fontGradient != 0)
            std::ranges::fill(rowColor, GetRowColor(color, row - y, glyph.height));
        // Has to come before PaintRow, which sets the top byte that WhitenRow tests.
        if (IsInk(color))
            WhitenRow(surface.GetRow(row) + area.left, &glyph.opacity[at], area.Width());
        PaintRow(surface.GetRow(row) + area.left, &glyph.opacity[at], &glyph.strokes[at], rowColor.data(),
                 area.Width());
    }
    surface.Unlock();
}
