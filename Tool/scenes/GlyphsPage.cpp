/*
 * Shows a line of sample text in each scalable Japanese font family, at four sizes, until the
 * canvas is full. The glyphs come from the host as coverage maps and are put on the canvas pixel
 * by pixel. Because that is a lot of work, Draw runs once and then leaves the canvas alone until
 * Update changes the weight.
 */
#include "base/Sjis.h"
#include "host/Glyphs.h"
#include "scenes/Page.h"

#include <array>
#include <map>

namespace
{

// Lines of text in every installed Japanese family, in growing sizes. Up and Down change the weight.
class GlyphsPage final : public scenes::Page
{
public:
    void Update(const scenes::Input& input) override
    {
        if (input.IsPressed(host::key::Up) || input.IsPressed(host::key::Down))
        {
            m_weight = m_weight == host::GlyphFont::kRegular ? host::GlyphFont::kHeavy : host::GlyphFont::kRegular;
            m_isDrawn = false;
        }
    }

    void Draw(scenes::Canvas& canvas) override
    {
        // Relies on the canvas keeping its contents between frames.
        if (m_isDrawn)
            return;
        // Set before drawing, because the loop below may leave the function early once the page is
        // full.
        m_isDrawn = true;
        canvas.Clear(0xFF20242C);
        int y = 8;
        for (const host::FontFamily& family : host::GetFontFamilies())
            if (family.japanese && family.scalable)
                for (const int height : {12, 16, 24, 32})
                {
                    if (y + height > canvas.Height())
                        return;
                    DrawLine(canvas, family.name, height, y);
                    y += height + 6;
                }
    }

private:
    void DrawLine(scenes::Canvas& canvas, const std::string& family, int height, int y) const
    {
        host::GlyphFont font(family, height / 2, height, m_weight);
        const std::string text = family + "　春はあけぼの。港町の灯がともり、Ember & Quill 0123456789 鬱鷹龍";
        int pen = 8;
        // Steps by whole Shift-JIS characters, so the two bytes of a kanji stay together.
        for (std::size_t at = 0; at < text.size(); at += sjis::CharLength(text, at))
        {
            const host::GlyphPicture glyph = font.Draw(sjis::CharCode(text, at));
            for (int row = 0; row < glyph.height; ++row)
                for (int column = 0; column < glyph.width; ++column)
                {
                    const int x = pen + glyph.left + column;
                    // Rows are pitch bytes apart, which needn't equal the width. The coverage
                    // becomes the alpha of a fixed colour.
                    const std::uint32_t alpha = glyph.coverage[row * glyph.pitch + column];
                    canvas.Fill({x, y + glyph.top + row, x + 1, y + glyph.top + row + 1}, alpha << 24 | 0xF0E8D8);
                }
            // Half the height for each byte: at height 24 a Latin letter advances 12 pixels and a
            // kanji 24.
            pen += static_cast<int>(sjis::CharLength(text, at)) * height / 2;
        }
    }

    int m_weight = host::GlyphFont::kRegular;
    bool m_isDrawn = false;
};

const scenes::PageEntry<GlyphsPage> entry("glyphs", "Characters of the installed fonts");

} // namespace
