/*
 * Paints the two pictures the drawing pages work with, a quill with soft transparent parts and a
 * backdrop, and hands them over as surfaces. Both are built from vector shapes laid over one
 * another in a fixed order, so moving a step changes what covers what. ToSurface does the final
 * copy into a surface that can be drawn from and onto.
 */
#include "scenes/SurfacePictures.h"

#include "sampledata/art/Paint.h"
#include "scenes/Surfaces.h"

namespace
{

// Copies the picture into a new surface. Width and height must be those the picture was made with,
// because the pixels come as one run without a size of their own.
std::shared_ptr<CSurface> ToSurface(const paint::Picture& picture, int width, int height)
{
    std::shared_ptr<CSurface> surface = scenes::NewSurface(width, height);
    surface->CopyToPixels(picture.Pixels());
    return surface;
}

} // namespace

namespace scenes
{

std::shared_ptr<CSurface> PaintQuill(int size)
{
    using paint::Hex;
    // The shapes are laid out on a grid of 96 by 96 and scaled from there. For a size of 192 the
    // unit is 2, so at(18, 80) becomes (36, 160).
    const float unit = static_cast<float>(size) / 96;
    const auto at = [unit](float x, float y) { return PointF{x * unit, y * unit}; };
    paint::Picture picture(size, size);

    // The opacity falls to 0.4 of its value and then to zero at the radius, so the glow has no
    // visible rim.
    const auto halo = [&](PointF center, float radius, std::uint32_t color, float opacity) {
        picture.Fill(paint::Path::Ellipse(center, radius, radius),
                     paint::Radial(center, radius, {Hex(color, opacity), Hex(color, opacity * 0.4f), Hex(color, 0)}));
    };
    halo(at(52, 44), 46 * unit, 0x88B0FF, 0.5f);
    halo(at(18, 80), 18 * unit, 0xFF9030, 0.9f);

    // The vane bends along its shaft and is parted here and there.
    const std::vector<PointF> shaft = paint::Curve({at(18, 80), at(34, 58), at(54, 34), at(90, 6)});
    const std::vector<PointF> outer = paint::Curve({at(36, 58), at(36, 40), at(56, 18), at(90, 6)});
    // Runs back from the tip to where outer began. Appended to outer in this direction it closes
    // the outline; the other way round the two halves would cross.
    const std::vector<PointF> inner = paint::Curve({at(90, 6), at(82, 28), at(62, 48), at(36, 58)});
    std::vector<PointF> vane = outer;
    vane.insert(vane.end(), inner.begin(), inner.end());
    paint::Path feather = paint::Path::Polygon(vane);
    picture.Fill(feather,
                 paint::Linear(at(44, 26), at(70, 48), {Hex(0xFFFBEE), Hex(0xF2D8B4), Hex(0xC07C64), Hex(0x643050)}));
    for (int i = 0; i < 26; ++i)
    {
        // The fractions go from 0.34 to about 0.94 of the shaft, so the index stays inside the
        // curve however many points it has.
        const PointF from =
            shaft[static_cast<std::size_t>((0.34f + i * 0.024f) * static_cast<float>(shaft.size() - 1))];
        const float length = 20 * unit;
        picture.Fill(paint::Path::Stroke({from, {from.x + length, from.y - 0.2f * length}}, {0.5f * unit, 0.5f * unit}),
                     Hex(0x401838, 0.3f), 0, paint::Blend::Inside);
        picture.Fill(paint::Path::Stroke({from, {from.x + 0.2f * length, from.y - length}}, {0.5f * unit, 0.5f * unit}),
                     Hex(0xA07060, 0.3f), 0, paint::Blend::Inside);
    }
    // Wedges that are 4 units wide at the first point and almost nothing at the second. They part
    // the vane and leave it transparent there, glow included. The shaft is drawn afterwards so
    // that no cut goes through it.
    for (const auto& [tip, root] : {std::pair(at(42, 32), at(48, 41)), std::pair(at(76, 36), at(64, 32)),
                                    std::pair(at(60, 16), at(67, 25)), std::pair(at(54, 53), at(47, 47))})
        picture.Fill(paint::Path::Stroke({tip, root}, {4 * unit, 0.2f * unit}), Hex(0), 0, paint::Blend::Erase);
    picture.Fill(paint::Path::Stroke(shaft, {2.6f * unit, 0.7f * unit}), Hex(0x4A2A30));

    // The ember at its tip.
    picture.Fill(paint::Path::Ellipse(at(18, 80), 4 * unit, 4 * unit), Hex(0xFFE8A0), 3 * unit);
    picture.Fill(paint::Path::Ellipse(at(18, 80), 2 * unit, 2 * unit), Hex(0xFFFFFF), unit);

    return ToSurface(picture, size, size);
}

std::shared_ptr<CSurface> PaintBackdrop(int width, int height)
{
    using paint::Hex;
    paint::Picture picture(width, height);
    const float bottom = static_cast<float>(height);
    picture.Fill(paint::Vertical(0, bottom, {Hex(0x27345C), Hex(0x5C5A8C), Hex(0xC08A86), Hex(0xE8BE8C)}));
    // Slanted bands, 16 lit and 16 bare, that move right by the full height on their way up.
    // Starting at minus the height fills the upper left corner too: with a height of 96 the first
    // band meets the top edge from x = 0 to 16.
    for (float x = -bottom; x < width; x += 32)
        picture.Fill(paint::Path::Polygon({{x, bottom}, {x + 16, bottom}, {x + 16 + bottom, 0}, {x + bottom, 0}}),
                     Hex(0xFFFFFF, 0.16f));
    // Laid over the bands, not under them, so they still show faintly in the lowest 18 percent.
    picture.Fill(paint::Path::Rectangle({0, bottom * 0.82f, static_cast<float>(width), bottom}), Hex(0x182030, 0.85f));

    return ToSurface(picture, width, height);
}

} // namespace scenes
