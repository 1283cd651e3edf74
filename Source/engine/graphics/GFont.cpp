/*
 * Turns text into glyph numbers and mixes the glyphs' pixels into a locked surface. Open reads
 * only the table of glyphs and keeps the file, from which Load fetches pixels the first time a
 * glyph is painted. Painting and measuring share ForEachGlyph, so both step the pen alike. Draw
 * and DrawA differ only in the mix function that they hand to Paint.
 */
#include "engine/graphics/GFont.h"

#include "engine/graphics/Surface.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"

#include <algorithm>

namespace
{

// As the file holds it.
struct GlyphRecord
{
    std::int16_t x;
    std::int16_t y;
    std::int16_t width;
    std::int16_t height;
    std::uint32_t position; // of the pixels, behind the table
};
// The records are read as they lie in the file, so padding or another field would shift each glyph
// after the first.
static_assert(sizeof(GlyphRecord) == 12);

constexpr int kTrailBytes = 189; // glyphs that each lead byte has room for

// The text's colour as bright as the glyph is there.
std::uint32_t Scale(std::uint32_t color, std::uint32_t brightness)
{
    // Each channel is scaled alone: 128 at brightness 128 gives 128 * 128 / 255 = 64. The top byte
    // stays 0 for the caller's alpha.
    std::uint32_t scaled = 0;
    for (const int shift : {0, 8, 16})
        scaled |= (color >> shift & 0xFF) * brightness / 255 << shift;
    return scaled;
}

} // namespace

CGFont::CGFont() = default;
CGFont::~CGFont() = default;

bool CGFont::Open(const CPack* pack, const std::string& name)
{
    // Emptied first, so a font that fails to open has no glyphs and draws nothing.
    m_glyphs.clear();
    m_file = std::make_unique<CFile>();
    if (!m_file->OpenFromPack(pack, name, host::OpenMode::Read, true) || m_file->GetString() != "FNT")
        return false;
    m_advance = m_file->ReadInt();
    // Read only to move on to the table.
    m_file->ReadInt();
    std::vector<GlyphRecord> records;
    if (!m_file->ReadCompressedVector(records) || m_file->HasFailed())
        return false;
    // Glyph positions count from the end of the table, so this must be taken right after reading
    // it.
    const std::uint64_t base = m_file->GetPosition();
    for (const GlyphRecord& record : records)
        m_glyphs.push_back({record.x, record.y, std::max<int>(record.width, 0), std::max<int>(record.height, 0),
                            base + record.position});
    return true;
}

// Calls visit(glyph number, pen step) for each character.
template <class Visit>
void CGFont::ForEachGlyph(std::string_view text, Visit visit) const
{
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        // The ranges are laid out as in Shift JIS: 0x20 gives glyph 0, 0xA0 gives 95, and two-byte
        // characters start at 159. The bytes 0x82 0xA0 are row 1, so 159 + 189 + 160 - 64 = 444. A
        // line feed gives -22, which the visitors reject. A lead byte that ends the text is
        // dropped.
        const int first = static_cast<unsigned char>(text[i]);
        if (first < 0x80)
            visit(first - 0x20, m_advance / 2);
        else if (first >= 0xA0 && first < 0xE0)
            visit(first - 0xA0 + 95, m_advance / 2);
        else if (++i < text.size())
        {
            const int row = first < 0xA0 ? first - 0x81 : first - 0xE0 + 31;
            visit(159 + row * kTrailBytes + static_cast<unsigned char>(text[i]) - 0x40, m_advance);
        }
    }
}

// mix(below, brightness, alpha) returns the new pixel. Glyphs are cut at the surface's physical
// size; the clip rectangle is not asked.
template <class Mix>
bool CGFont::Paint(CSurface& target, std::string_view text, int x, int y, Mix mix)
{
    if (!target.Lock())
        return false;
    ForEachGlyph(text, [&](int number, int step) {
        // Leaves before the pen moves, so an unknown character takes no room.
        if (number < 0 || number >= static_cast<int>(m_glyphs.size()))
            return;
        const Glyph& glyph = Load(m_glyphs[number]);
        const Rect place{x + glyph.x, y + glyph.y, x + glyph.x + glyph.width, y + glyph.y + glyph.height};
        const Rect part = place.Intersected({0, 0, target.GetPhysicalWidth(), target.GetPhysicalHeight()});
        for (int row = part.top; row < part.bottom && !glyph.pixels.empty(); ++row)
        {
            // Starts as many rows and columns into the glyph as were cut off at the top and left.
            const std::uint16_t* source =
                glyph.pixels.data() + (row - place.top) * glyph.width + (part.left - place.left);
            std::uint32_t* pixel = target.GetBits() + static_cast<std::ptrdiff_t>(row) * target.GetPitch() + part.left;
            for (int i = 0; i < part.Width(); ++i)
                pixel[i] = mix(pixel[i], source[i] & 0xFFu, static_cast<std::uint32_t>(source[i] >> 8));
        }
        x += step;
    });
    target.Unlock();
    return true;
}

bool CGFont::Draw(CSurface& target, std::string_view text, int x, int y, std::uint32_t color)
{
    const bool isDrawn =
        Paint(target, text, x, y, [=](std::uint32_t below, std::uint32_t brightness, std::uint32_t alpha) {
            // Over an empty pixel (0) the larger value is the glyph's alpha alone, which is why
            // the target should be empty.
            return Scale(color, brightness) | std::max(alpha << 24, below);
        });
    if (!isDrawn)
        TraceDetail("【CGFont::Draw】Lock失敗");
    return isDrawn;
}

bool CGFont::DrawA(CSurface& target, std::string_view text, int x, int y, std::uint32_t color)
{
    const bool isDrawn =
        Paint(target, text, x, y, [=](std::uint32_t below, std::uint32_t brightness, std::uint32_t alpha) {
            const std::uint32_t above = Scale(color, brightness);
            std::uint32_t mixed = below & 0xFF000000;
            // The weights add up to 256, so alpha 0 keeps the colour below exactly. The target's
            // own alpha is kept throughout.
            for (const int shift : {0, 8, 16})
                mixed |= ((above >> shift & 0xFF) * alpha + (below >> shift & 0xFF) * (256 - alpha)) / 256 << shift;
            return mixed;
        });
    if (!isDrawn)
        TraceDetail("【CGFont::DrawA】Lock失敗");
    return isDrawn;
}

// The rule is odd (only glyphs above what came before make the text higher, the last one alone closes its
// width), but labels are placed by it.
Rect CGFont::GetTextRect(std::string_view text) const
{
    // An empty text gives a rectangle of no size at (0, 100).
    int left = 0;
    int top = 100;
    int height = 0;
    int pen = 0;
    int lastPen = 0;
    const Glyph* last = nullptr;
    ForEachGlyph(text, [&](int number, int step) {
        const bool isKnown = number >= 0 && number < static_cast<int>(m_glyphs.size());
        last = m_glyphs.empty() ? nullptr : &m_glyphs[isKnown ? number : 0];
        if (!isKnown)
            return;
        if (pen == 0)
            left = last->x;
        top = std::min(top, last->y);
        height = std::max(height, last->y + last->height - top);
        lastPen = pen;
        pen += step;
    });
    // With steps of 20 and two glyphs of x 2 and width 16, this is 20 + 16 + 2 - 2 = 36.
    const int width = last ? lastPen + last->width + last->x - left : 0;
    return {left, top, left + width, top + height};
}

CGFont::Glyph& CGFont::Load(Glyph& glyph)
{
    if (!glyph.isLoaded)
    {
        // Set before reading, so a glyph without pixels is not read again at each draw.
        glyph.isLoaded = true;
        m_file->SetPosition(glyph.position);
        glyph.pixels = m_file->ReadArray<std::uint16_t>(static_cast<std::uint32_t>(glyph.width * glyph.height));
    }
    return glyph;
}
