/*
 * Implements the canvas on which pages draw, and the list in which they enter themselves. Drawing
 * with a colour goes through Fill, which clips to the canvas and blends each pixel with Mix;
 * Outline and Text are built from such fills, while Clear and Copy write pixels as they are.
 * Glyphs are cached by height and character and shared by all canvases.
 */
#include "scenes/Page.h"

#include "base/Sjis.h"
#include "host/Glyphs.h"

#include <algorithm>
#include <map>

namespace scenes
{
namespace
{

// Built at the first call, so entries in other source files can add their pages during static
// initialization, in whatever order that happens.
std::vector<PageInfo>& List()
{
    static std::vector<PageInfo> pages;
    return pages;
}

// Takes the alpha from color alone and gives an opaque result. Adding 127 rounds to the nearest:
// white at alpha 128 over black gives (255 * 128 + 127) / 255 = 128.
std::uint32_t Mix(std::uint32_t below, std::uint32_t color)
{
    const std::uint32_t alpha = color >> 24;
    std::uint32_t mixed = 0xFF000000;
    for (const int shift : {16, 8, 0})
    {
        const std::uint32_t a = below >> shift & 0xFF;
        const std::uint32_t b = color >> shift & 0xFF;
        mixed |= (a * (255 - alpha) + b * alpha + 127) / 255 << shift;
    }
    return mixed;
}

// Characters stay drawn: a page writes the same ones in every frame.
const host::GlyphPicture& GetGlyph(int height, unsigned code)
{
    static std::map<int, host::GlyphFont> fonts;
    static std::map<std::pair<int, unsigned>, host::GlyphPicture> glyphs;
    // Inserts an empty picture if there is none yet. References into a map stay valid as it grows,
    // so the result may be kept.
    const auto [glyph, isNew] = glyphs.try_emplace({height, code});
    if (isNew)
        glyph->second = fonts.try_emplace(height, "IPAGothic", height / 2, height, host::GlyphFont::kRegular)
                            .first->second.Draw(code);
    return glyph->second;
}

} // namespace

Canvas::Canvas(int width, int height)
    : m_width(width), m_height(height), m_pixels(static_cast<std::size_t>(width) * height)
{
}

void Canvas::Clear(std::uint32_t color)
{
    std::fill(m_pixels.begin(), m_pixels.end(), color);
}

void Canvas::Fill(const Rect& area, std::uint32_t color)
{
    const Rect part = area.Intersected({0, 0, m_width, m_height});
    for (int y = part.top; y < part.bottom; ++y)
        for (int x = part.left; x < part.right; ++x)
            Row(y)[x] = Mix(Row(y)[x], color);
}

void Canvas::Outline(const Rect& area, std::uint32_t color)
{
    Fill({area.left, area.top, area.right, area.top + 1}, color);
    Fill({area.left, area.bottom - 1, area.right, area.bottom}, color);
    // The sides leave out the corners, which a translucent colour would otherwise cover twice.
    Fill({area.left, area.top + 1, area.left + 1, area.bottom - 1}, color);
    Fill({area.right - 1, area.top + 1, area.right, area.bottom - 1}, color);
}

int Canvas::Text(int x, int y, std::string_view text, std::uint32_t color, int height)
{
    for (std::size_t at = 0; at < text.size();)
    {
        const host::GlyphPicture& glyph = GetGlyph(height, sjis::CharCode(text, at));
        for (int row = 0; row < glyph.height; ++row)
            for (int column = 0; column < glyph.width; ++column)
                if (const std::uint32_t coverage = glyph.coverage[row * glyph.pitch + column])
                {
                    const int left = x + glyph.left + column;
                    const int top = y + glyph.top + row;
                    Fill({left, top, left + 1, top + 1}, (color >> 24) * coverage / 255 << 24 | (color & 0xFFFFFF));
                }
        const std::size_t bytes = sjis::CharLength(text, at);
        // At height 16 a one-byte character advances by 8 and a two-byte one by 16.
        x += static_cast<int>(bytes) * height / 2;
        at += bytes;
    }
    return x;
}

void Canvas::Copy(int x, int y, const host::PictureView& picture)
{
    const Rect part = Rect{x, y, x + picture.width, y + picture.height}.Intersected({0, 0, m_width, m_height});
    // Skips what was clipped on the left and top: with x = -10 each row is read from column 10 on.
    for (int row = part.top; row < part.bottom; ++row)
        std::copy_n(picture.pixels + static_cast<std::ptrdiff_t>(row - y) * picture.pitch + (part.left - x),
                    part.Width(), Row(row) + part.left);
}

bool Input::IsPressed(host::MouseButton button) const
{
    const auto index = static_cast<std::size_t>(button);
    return now.mouse.down[index] && !before.mouse.down[index];
}

const std::vector<PageInfo>& Pages()
{
    return List();
}

void AddPage(PageInfo page)
{
    auto& pages = List();
    // Keeps the list sorted; a page with a name already present goes behind the earlier one.
    pages.insert(std::upper_bound(pages.begin(), pages.end(), page.name,
                                  [](std::string_view name, const PageInfo& other) { return name < other.name; }),
                 std::move(page));
}

std::filesystem::path GetScratchFolder(std::string_view page)
{
    // Depends on the current directory, so the program has to be started from the same place to
    // find the same folder again.
    const std::size_t checkout = std::hash<std::string>()(std::filesystem::current_path().string());
    return std::filesystem::temp_directory_path() /
           ("emberquill-" + std::string(page) + "-" + std::to_string(checkout));
}

} // namespace scenes
