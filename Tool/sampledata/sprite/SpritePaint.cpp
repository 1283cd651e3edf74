/*
 * Turns the lines of a sprite source into paint on a picture. PaintDrawing walks through the lines
 * and gathers layers, and PaintSpriteLine picks a painter by the first word of each line. Shapes
 * become a Path that goes through PaintPath with the Style read behind it, while text, glow,
 * outline, figures and portraits have their own painters. All of them take words from the same
 * SpriteWords from front to back, so the order of the reads is the grammar of the line. Lines
 * paint over what is there already, so their order matters too.
 */
#include "sampledata/sprite/SpritePaint.h"

#include "base/Sjis.h"
#include "host/Glyphs.h"
#include "sampledata/Text.h"
#include "sampledata/art/Portrait.h"
#include "sampledata/sprite/SpriteFigure.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace sampledata
{

namespace
{

using paint::Brush;
using paint::Color;
using paint::Path;

// A point is known by its comma, so the list ends at the first word without one, such as `fill` or
// `width`.
std::vector<PointF> ReadPoints(SpriteWords& words)
{
    std::vector<PointF> points;
    while (words.Peek().find(',') != std::string_view::npos)
        points.push_back(ReadPoint(words));
    if (points.size() < 2)
        words.Fail("more points are needed");
    return points;
}

// The words behind a shape: how it is coloured and where it goes.
struct Style
{
    // None, one, or two to three for a gradient.
    std::vector<Color> colors;
    bool across = false;
    bool round = false;
    bool hasEdge = false;
    Color edge;
    float edgeWidth = 0;
    float softness = 0;
    paint::Blend blend = paint::Blend::Over;
    float angle = 0; // degrees around the pattern's origin

    // The area is that of the finished shape on the picture. Gradients therefore follow the box
    // around a turned shape and do not turn with it.
    Brush BrushFor(const RectF& area) const
    {
        // Without colours the brush is a default Color; PaintPath comes here like that only to
        // erase.
        if (colors.size() < 2)
            return colors.empty() ? Color{} : colors.front();
        const paint::Gradient gradient = colors.size() == 2 ? paint::Gradient{colors[0], colors[1]}
                                                            : paint::Gradient{colors[0], colors[1], colors[2]};
        const PointF center{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
        // `round` wins if `across` is given as well.
        if (round)
            return paint::Radial(center, std::max(area.Width(), area.Height()) / 2, gradient);
        if (across)
            return paint::Linear({area.left, center.y}, {area.right, center.y}, gradient);
        return paint::Vertical(area.top, area.bottom, gradient);
    }
};

// The words may come in any order, and a repeated one replaces the earlier value, except that
// colours add up.
Style ReadStyle(SpriteWords& words)
{
    static constexpr std::pair<std::string_view, paint::Blend> kBlends[] = {
        {"inside", paint::Blend::Inside},     {"behind", paint::Blend::Behind}, {"add", paint::Blend::Add},
        {"multiply", paint::Blend::Multiply}, {"erase", paint::Blend::Erase},
    };
    Style style;
    while (!words.IsAtEnd())
    {
        const auto blend = std::ranges::find(kBlends, words.Peek(), [](const auto& entry) { return entry.first; });
        if (blend != std::end(kBlends))
        {
            words.Take(blend->first);
            style.blend = blend->second;
        }
        else if (words.Take("fill"))
        {
            // Counts the colours of all `fill` words in the line together, so a second `fill`
            // cannot get past the limit of three.
            do
                style.colors.push_back(ReadColor(words));
            while (words.Take("to"));
            if (style.colors.size() > 3)
                words.Fail("a gradient has three colours at most");
            style.across = words.Take("across");
            style.round = words.Take("round");
        }
        else if (words.Take("edge"))
        {
            style.hasEdge = true;
            style.edge = ReadColor(words);
            style.edgeWidth = words.Number("the width of the edge");
        }
        else if (words.Take("soft"))
            style.softness = words.Number("the softness");
        else if (words.Take("turn"))
            style.angle = words.Number("the angle");
        else
            words.End();
    }
    // Reached only when every word was understood: an unknown one goes to End(), which fails as
    // there are words left. Without that the loop would not end.
    return style;
}

void PaintPath(paint::Picture& picture, PointF origin, float scale, Path path, SpriteWords& words)
{
    const Style style = ReadStyle(words);
    // Turning comes first, while the pattern's origin is still at 0,0; after the move the shape
    // would swing around the picture's corner.
    if (style.angle != 0)
        path = path.Turned({0, 0}, style.angle * paint::kPi / 180);
    // With scale 2 and origin 100,50 the point 10,-5 lands on 120,40. Widths and softness have to
    // be scaled separately below.
    path = path.Scaled({0, 0}, scale, scale).Moved(origin.x, origin.y);
    // Erasing needs no colour, so it is painted even without `fill`. A shape with only an `edge`
    // stays hollow.
    if (!style.colors.empty() || style.blend == paint::Blend::Erase)
        picture.Fill(path, style.BrushFor(path.Bounds()), style.softness * scale, style.blend);
    if (style.hasEdge)
        picture.Fill(EdgeOf(path, style.edgeWidth * scale), style.edge, style.softness * scale, style.blend);
}

Path ReadBox(SpriteWords& words)
{
    RectF area;
    // The order in the source is left, top, right, bottom, as in "-10 -20 10 0".
    for (float* edge : {&area.left, &area.top, &area.right, &area.bottom})
        *edge = words.Number("an edge of the box");
    return Path::Rectangle(area, words.Take("corner") ? words.Number("the roundness") : 0);
}

Path ReadEllipse(SpriteWords& words)
{
    const PointF center = ReadPoint(words);
    const float radiusX = words.Number("the radius");
    // A single radius gives a circle.
    return Path::Ellipse(center, radiusX, words.IsNumberNext() ? words.Number("the upright radius") : radiusX);
}

// Up to three widths: all along, from start to end, or start, middle and end.
Path ReadStroke(SpriteWords& words, std::vector<PointF> points)
{
    // The points are read already, since callers pass them as an argument.
    if (!words.Take("width"))
        words.Fail("a line needs its width");
    std::vector<float> widths;
    do
        widths.push_back(words.Number("the width"));
    while (words.IsNumberNext() && widths.size() < 3);
    // One width serves for all three places, 4 and 2 become 4, 3, 2, and three are taken as they
    // are. A fourth number is left for ReadStyle, which rejects it.
    return Path::Stroke(
        points,
        {widths.front(), widths.size() == 2 ? (widths[0] + widths[1]) / 2 : widths[widths.size() / 2], widths.back()});
}

// Text as the coverage of pixels.
class Lettering
{
public:
    Lettering(std::string_view text, int size, bool bold, bool serif)
    {
        const std::string family = serif ? "IPA P明朝" : "IPA Pゴシック";
        host::GlyphFont font(family, 0, size, bold ? host::GlyphFont::kHeavy : host::GlyphFont::kRegular);
        // Glyphs are kept with their pen positions first, because the buffer can only be sized
        // once all advances are added up.
        std::vector<std::pair<int, host::GlyphPicture>> glyphs;
        // Steps by characters, not bytes, as the text is Shift-JIS and a character may take two.
        for (std::size_t i = 0; i < text.size(); i += sjis::CharLength(text, i))
        {
            glyphs.emplace_back(m_width, font.Draw(sjis::CharCode(text, i)));
            m_width += glyphs.back().second.advance;
        }
        m_height = size;
        m_cover.resize(static_cast<std::size_t>(m_width) * m_height);
        for (const auto& [pen, glyph] : glyphs)
        {
            for (int y = 0; y < glyph.height; ++y)
            {
                for (int x = 0; x < glyph.width; ++x)
                {
                    const int toX = pen + glyph.left + x;
                    const int toY = glyph.top + y;
                    // Parts of a glyph beyond the total width or the letter size are cut off.
                    if (toX >= 0 && toX < m_width && toY >= 0 && toY < m_height)
                        m_cover[static_cast<std::size_t>(toY) * m_width + toX] =
                            static_cast<float>(glyph.coverage[y * glyph.pitch + x]) / 255;
                }
            }
        }
    }

    int Width() const { return m_width; }
    int Height() const { return m_height; }

    // Outside the text the cover is 0, which EdgeAt and the masks in PaintText rely on.
    float At(int x, int y) const
    {
        return x >= 0 && x < m_width && y >= 0 && y < m_height ? m_cover[static_cast<std::size_t>(y) * m_width + x] : 0;
    }

    // The letters grown by a radius.
    float EdgeAt(int x, int y, float radius) const
    {
        const int reach = static_cast<int>(std::ceil(radius));
        float cover = 0;
        for (int dy = -reach; dy <= reach; ++dy)
        {
            for (int dx = -reach; dx <= reach; ++dx)
            {
                // Full cover well within the radius, then a soft rim one pixel wide: with radius
                // 2, a letter pixel at distance 1 counts fully, at 2 by half, and from 2.5 on not
                // at all.
                const float part =
                    std::clamp(radius + 0.5f - std::hypot(static_cast<float>(dx), static_cast<float>(dy)), 0.0f, 1.0f);
                cover = std::max(cover, At(x + dx, y + dy) * part);
            }
        }
        return cover;
    }

private:
    int m_width = 0;
    int m_height = 0;
    std::vector<float> m_cover;
};

// The point is the middle of the text's height, at its left end, centre or right end.
void PaintText(paint::Picture& picture, PointF origin, SpriteWords& words)
{
    const PointF at = ReadPoint(words);
    const int size = words.Integer("the size of the letters");
    const std::string text = ToSjis(words.Word("the text"));
    // These words are looked for in just this order, before the style. One out of place reaches
    // ReadStyle and fails there.
    const bool center = words.Take("centre");
    const bool right = words.Take("right");
    const bool bold = words.Take("bold");
    const Lettering letters(text, size, bold, words.Take("serif"));
    const Style style = ReadStyle(words);

    const float shift = static_cast<float>(letters.Width()) * (center ? 0.5f : right ? 1.0f : 0.0f);
    // Whole pixels, so that each value of the cover falls on one pixel and letters stay sharp. A
    // centred text 31 wide at 100 starts at 85, not 84.5.
    const float left = std::round(origin.x + at.x - shift);
    const float top = std::round(origin.y + at.y - static_cast<float>(size) / 2);
    const RectF area{left, top, left + static_cast<float>(letters.Width()), top + static_cast<float>(letters.Height())};
    // Multiplies a brush by the cover of the letters. The covers passed in refer to locals of this
    // function, so the brushes must not be kept beyond it.
    const auto masked = [&](const Brush& brush, auto cover) -> Brush {
        return [=](float x, float y) {
            // Rounds down instead of cutting off: -0.5 has to become -1, outside the text, and not
            // 0.
            return brush(x, y).Faded(
                cover(static_cast<int>(std::floor(x - left)), static_cast<int>(std::floor(y - top))));
        };
    };
    // The edge is the whole text grown, not a ring, so it has to be painted before the letters.
    // Its rectangle is larger to make room for the growth.
    if (style.hasEdge)
    {
        const float reach = std::ceil(style.edgeWidth) + 1;
        const Path around =
            Path::Rectangle({area.left - reach, area.top - reach, area.right + reach, area.bottom + reach});
        picture.Fill(around, masked(style.edge, [&](int x, int y) { return letters.EdgeAt(x, y, style.edgeWidth); }), 0,
                     style.blend);
    }
    picture.Fill(Path::Rectangle(area), masked(style.BrushFor(area), [&](int x, int y) { return letters.At(x, y); }), 0,
                 style.blend);
}

// Light that fades out, and is there without anything below it.
void PaintGlow(paint::Picture& picture, PointF origin, float scale, SpriteWords& words)
{
    const PointF point = ReadPoint(words);
    const PointF center{origin.x + point.x * scale, origin.y + point.y * scale};
    const float radius = words.Number("the radius") * scale;
    const Color color = ReadColor(words);
    words.End();
    picture.Fill(Path::Ellipse(center, radius, radius), [=](float x, float y) {
        // Falls with the square of the rest: half way out a quarter of the colour is left, and
        // nothing at the radius.
        const float rest = std::max(1 - std::hypot(x - center.x, y - center.y) / radius, 0.0f);
        return color.Faded(rest * rest);
    });
}

// Somebody of the story: `foot` is the middle of her lower edge, `face` the middle of her face.
void PaintPortrait(paint::Picture& picture, PointF origin, float scale, const Portrait& portrait, SpriteWords& words)
{
    // Only steps over the name; the portrait that belongs to it comes with the line.
    words.Word("the name");
    PortraitLook look{.expression = words.Word("the expression")};
    look.lids = words.Take("lids") ? words.Integer("how far the eyes are closed") : 0;
    look.jaw = words.Take("jaw") ? words.Integer("how far the mouth is open") : 0;
    if (look.lids < 0 || look.lids > 2 || look.jaw < 0 || look.jaw > 2)
        words.Fail("lids and jaw go from 0 to 2");
    const bool isFace = words.Take("face");
    if (!isFace && !words.Take("foot"))
        words.Fail("somebody drawn needs \"foot\" or \"face\" with its place");
    const PointF place = ReadPoint(words);
    const PointF at{origin.x + place.x * scale, origin.y + place.y * scale};
    // For a face this is a width in pixels, for a foot a factor; a layer's scale multiplies
    // either.
    const float size = words.Number(isFace ? "the width of the face" : "how many times as large") * scale;
    words.End();
    try
    {
        if (isFace)
            portrait.PaintFace(picture, at, size, look);
        else
            portrait.Paint(picture, at, size, look);
    }
    catch (const std::runtime_error& error)
    {
        // Passes the portrait's complaint on as a failure of this line, like other mistakes in the
        // source.
        words.Fail(error.what());
    }
}

// A line around all that is painted so far.
void PaintOutline(paint::Picture& picture, float scale, SpriteWords& words)
{
    const Color color = ReadColor(words);
    const float width = words.Number("the width") * scale;
    words.End();
    // The line is worked out from this copy, since pixels painted during the fill would otherwise
    // count as picture and make the line grow from itself.
    const paint::Picture painted = picture;
    // One more than the width, because a fully covered pixel pushes the edge out by 1: with width
    // 2 the cover is 1 at distance 2, a half at 2.5 and 0 at 3.
    const int reach = static_cast<int>(std::ceil(width)) + 1;
    const auto line = [&](float atX, float atY) {
        const int x = static_cast<int>(atX);
        const int y = static_cast<int>(atY);
        float cover = 0;
        for (int nearY = std::max(y - reach, 0); nearY <= std::min(y + reach, painted.Height() - 1); ++nearY)
        {
            for (int nearX = std::max(x - reach, 0); nearX <= std::min(x + reach, painted.Width() - 1); ++nearX)
            {
                // The edge lies as far beyond a pixel as that is covered.
                if (const float alpha = painted.At(nearX, nearY).a; alpha > 0.1f)
                    cover = std::max(cover, width + alpha - std::hypot(float(nearX - x), float(nearY - y)));
            }
        }
        return color.Faded(std::min(cover, 1.0f));
    };
    // Goes behind, so the brush may cover the painted parts as well without hiding them.
    picture.Fill(line, paint::Blend::Behind);
}

} // namespace

PointF ReadPoint(SpriteWords& words)
{
    const std::string& word = words.Word("a point");
    PointF point;
    const char* const end = word.data() + word.size();
    const auto x = std::from_chars(word.data(), end, point.x);
    // Requires the comma directly behind the first number, and the second number has to use up the
    // word: "12" and "12,3x" both fail.
    if (x.ec == std::errc() && x.ptr != end && *x.ptr == ',')
    {
        const auto y = std::from_chars(x.ptr + 1, end, point.y);
        if (y.ec == std::errc() && y.ptr == end)
            return point;
    }
    words.Fail("a point is written as 12,-3, not \"" + word + "\"");
}

// Takes #RRGGBB, #RRGGBBAA and #RRGGBB*OPACITY. The alpha stands last here: #FF000080 is red with
// 128/255, the same as about #FF0000*0.5.
Color ReadColor(SpriteWords& words)
{
    const std::string& word = words.Word("a colour");
    const char* const last = word.data() + word.size();
    if (word[0] == '#')
    {
        std::uint32_t value = 0;
        const auto [end, error] = std::from_chars(word.data() + 1, last, value, 16);
        // Counting the digits read tells the forms apart and rejects short or overlong numbers,
        // whatever their value.
        const std::ptrdiff_t digits = end - word.data() - 1;
        if (digits == 8 && end == last)
            return paint::Hex(value >> 8, static_cast<float>(value & 0xFF) / 255);
        if (digits == 6 && end == last)
            return paint::Hex(value);
        float opacity = 0;
        if (digits == 6 && *end == '*' && std::from_chars(end + 1, last, opacity).ptr == last)
            return paint::Hex(value, std::clamp(opacity, 0.0f, 1.0f));
    }
    words.Fail("a colour is written as #C0D0E0, not \"" + word + "\"");
}

// Strokes every side of each outline, with the remainder leading from the last point back to the
// first so that the shape is closed. The line lies half inside the shape and half outside.
Path EdgeOf(const Path& shape, float width)
{
    Path edge;
    for (const std::vector<PointF>& outline : shape.Outlines())
    {
        for (std::size_t i = 0; i < outline.size(); ++i)
            edge.Add(Path::Stroke({outline[i], outline[(i + 1) % outline.size()]}, {width}));
    }
    return edge;
}

// Text and figures are given no scale, so a layer moves them but leaves their size. A `drawn` line
// must come with its portrait set, as it is dereferenced here.
void PaintSpriteLine(paint::Picture& picture, PointF origin, const SpriteLine& line, float scale)
{
    SpriteWords words(line);
    if (words.Take("box"))
        PaintPath(picture, origin, scale, ReadBox(words), words);
    else if (words.Take("ellipse"))
        PaintPath(picture, origin, scale, ReadEllipse(words), words);
    else if (words.Take("polygon"))
        PaintPath(picture, origin, scale, Path::Polygon(ReadPoints(words)), words);
    else if (words.Take("blob"))
        PaintPath(picture, origin, scale, Path::Blob(ReadPoints(words)), words);
    else if (words.Take("line"))
        PaintPath(picture, origin, scale, ReadStroke(words, ReadPoints(words)), words);
    else if (words.Take("curve"))
        PaintPath(picture, origin, scale, ReadStroke(words, paint::Curve(ReadPoints(words))), words);
    else if (words.Take("text"))
        PaintText(picture, origin, words);
    else if (words.Take("glow"))
        PaintGlow(picture, origin, scale, words);
    else if (words.Take("outline"))
        PaintOutline(picture, scale, words);
    else if (words.Take("figure"))
        PaintFigure(picture, origin, words);
    else if (words.Take("drawn"))
        PaintPortrait(picture, origin, scale, *line.portrait, words);
    else
        words.End(); // unknown
}

// Every line needs at least one word, as the first is looked at without a check.
void PaintDrawing(paint::Picture& picture, PointF origin, const std::vector<SpriteLine>& lines)
{
    const auto beginsLayer = [](const SpriteLine& line) { return line.words[0] == "layer"; };
    for (auto line = lines.begin(); line != lines.end(); ++line)
    {
        if (!beginsLayer(*line))
        {
            PaintSpriteLine(picture, origin, *line);
            continue;
        }
        SpriteWords words(*line);
        words.Take("layer");
        // A bare `layer` only ends the layer before it; the lines that follow go straight onto the
        // picture again.
        if (words.IsAtEnd())
            continue;
        const PointF place = ReadPoint(words);
        const float scale = words.Number("the scale");
        words.End();
        // A layer has an empty picture of its own, so `erase`, `inside` or `outline` in it see
        // only the layer's own lines and not what lies below.
        paint::Picture layer(picture.Width(), picture.Height());
        // Stops on the last line of the layer, so that the outer loop steps onto the next `layer`
        // line. Layers therefore follow each other and do not nest.
        while (line + 1 != lines.end() && !beginsLayer(line[1]))
            PaintSpriteLine(layer, {origin.x + place.x, origin.y + place.y}, *++line, scale);
        picture.Draw(layer);
    }
}

} // namespace sampledata
