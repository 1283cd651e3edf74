/*
 * Turns short texts into surfaces of their own and draws them aligned in a box. MakeLabel gives
 * the labels of a font a common height, while MakeTightLabel cuts to the measured text. A font
 * index out of range or not loaded yields null or 0, which callers have to expect.
 */
#include "ui/widgets/LabelText.h"

#include "engine/graphics/GFont.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "ui/SystemFonts.h"

namespace
{

// Letters reach so far below the full-width characters.
constexpr int kDescent = 2;

const CGFont* FindFont(int font)
{
    return font >= 0 && font < SystemFont::Count ? g_glyphFonts[font].get() : nullptr;
}

} // namespace

int GetLabelHeight(int font)
{
    const CGFont* glyphs = FindFont(font);
    return glyphs ? glyphs->GetAdvance() + kDescent : 0;
}

int GetCharWidth(int font)
{
    const CGFont* glyphs = FindFont(font);
    return glyphs ? glyphs->GetAdvance() : 0;
}

std::shared_ptr<CSurface> MakeLabel(std::string_view text, int font, std::uint32_t color)
{
    if (!FindFont(font) || text.empty())
        return nullptr;
    CGFont& glyphs = *g_glyphFonts[font];
    const Rect box = glyphs.GetTextRect(text);
    // Text that measures no width gets no surface.
    if (box.Width() <= 0)
        return nullptr;
    const auto label = CreateSurfaceShared(box.Width(), GetLabelHeight(font), SurfaceType::Texture);
    // Shifting by the box's left edge puts the text's first column at 0. The top stays unshifted,
    // which keeps labels on a common line.
    if (label)
        glyphs.Draw(*label, text, -box.left, 0, color);
    return label;
}

std::shared_ptr<CSurface> MakeTightLabel(std::string_view text, int font, std::uint32_t color)
{
    if (!FindFont(font))
        return nullptr;
    CGFont& glyphs = *g_glyphFonts[font];
    const Rect box = glyphs.GetTextRect(text);
    const auto label = box.IsEmpty() ? nullptr : CreateSurfaceShared(box.Width(), box.Height(), SurfaceType::Texture);
    // Here the top is shifted too, so the surface begins at the text's upper edge.
    if (label)
        glyphs.Draw(*label, text, -box.left, -box.top, color);
    return label;
}

void DrawAlignedText(CSurface& target, int x, int y, int width, int height, int align, std::string_view text, int font,
                     std::uint32_t color)
{
    const auto label = MakeLabel(text, font, color);
    if (!label)
        return;
    const int room = width - label->GetWidth();
    // A label of 60 in a box of 100 leaves 40: right starts at 40, centre at 20, any other value
    // at 0. A label that is too wide makes this negative and sticks out.
    const int left = x + (align == BoxAlign::Right ? room : align == BoxAlign::Center ? room / 2 : 0);
    label->DrawAll(target, float(left), float(y + (height - label->GetHeight()) / 2));
}
