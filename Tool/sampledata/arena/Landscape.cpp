/*
 * Paints a landscape from lines of the sprite language. PaintLandscape looks up the first word of
 * a line in kBrushes and lets the function found there read the rest of the line and paint; a line
 * with another first word goes to PaintSpriteLine. The lines work one after another on a single
 * Easel, so later ones cover earlier ones, and the light and the state of the dice carry over.
 * Adding or moving a line that rolls the dice therefore changes the random shapes of the lines
 * after it.
 */
#include "sampledata/arena/Landscape.h"

#include "sampledata/art/Scenery.h"
#include "sampledata/sprite/SpritePaint.h"

#include <algorithm>
#include <cmath>

namespace sampledata
{
namespace
{

using namespace paint;

// What the lines of one picture share.
struct Easel
{
    Picture picture;
    Daylight light = kEvening;
    // Starts alike for each picture; what one line rolls shifts the rolls of the lines after it.
    Dice dice{7};

    float Width() const { return static_cast<float>(picture.Width()); }
    float Height() const { return static_cast<float>(picture.Height()); }
    std::uint32_t NextSeed() { return static_cast<std::uint32_t>(dice.Below(10000)); }
};

struct Shades
{
    Color dark;
    Color bright;

    // The clamp lets brushes add up tones freely: below 0 gives plain `dark`, above 1 plain
    // `bright`.
    Color At(float part) const { return Mix(dark, bright, std::clamp(part, 0.0f, 1.0f)); }
};

Shades ReadShades(SpriteWords& words)
{
    // Inside braces C++ evaluates from left to right, so the first colour of the line is the dark
    // one. Arguments in parentheses would have no fixed order.
    return {ReadColor(words), ReadColor(words)};
}

RectF ReadArea(SpriteWords& words)
{
    return {words.Number("the left edge"), words.Number("the top"), words.Number("the right edge"),
            words.Number("the bottom")};
}

// 0 on a whole number and at most 0.5 halfway between two: 2.9 gives 0.1. The floor and wall
// patterns use it to find their joints.
float DistanceToWhole(float value)
{
    return std::abs(value - std::round(value));
}

// Affects only the lines that follow. Naming a time of day replaces the whole light, including a
// sun placed earlier; "sun" alone keeps the current light and moves its sun.
void SetLight(Easel& easel, SpriteWords& words)
{
    if (words.Take("day"))
        easel.light = kDay;
    else if (words.Take("evening"))
        easel.light = kEvening;
    else if (words.Take("night"))
        easel.light = kNight;
    if (words.Take("sun"))
        easel.light.sun = ReadPoint(words);
}

void Sky(Easel& easel, SpriteWords& words)
{
    PaintSky(easel.picture, easel.light, words.Number("the horizon"));
}

void Water(Easel& easel, SpriteWords& words)
{
    const float horizon = words.Number("the horizon");
    // Reaches 10 pixels past the sides and the bottom, so that those edges of the shape stay
    // outside the picture. The function ignores its argument, which makes the far edge a straight
    // line.
    PaintWater(easel.picture, Path::Rectangle({-10, horizon, easel.Width() + 10, easel.Height() + 10}), easel.light,
               horizon, [=](float) { return horizon; });
}

// The foot lies at the bottom of the area, and the size is its height.
void Houses(Easel& easel, SpriteWords& words)
{
    const RectF area = ReadArea(words);
    const float haze = words.Number("the haze");
    // Only the left side of a house is tested, so the last one may stand out past the area. An
    // area 100 high gets houses 65 to 95 wide and 70 to 100 high, with gaps of up to a fifth of a
    // house's width.
    for (float x = area.left; x < area.right;)
    {
        const float width = area.Height() * easel.dice.Between(0.65f, 0.95f);
        const float height = area.Height() * easel.dice.Between(0.7f, 1.0f);
        PaintHouse(easel.picture, {x, area.bottom - height, x + width, area.bottom}, haze, easel.light, easel.dice);
        x += width * easel.dice.Between(1.0f, 1.2f);
    }
}

// The painter is a template argument, so each instance has the plain signature that kBrushes
// stores.
template <auto PaintOne>
void Row(Easel& easel, SpriteWords& words)
{
    const RectF area = ReadArea(words);
    // At least 1, or a distance of 0 would keep the loop below on one spot. A distance of 20 puts
    // the plants 14 to 26 pixels apart.
    const float step = std::max(words.Number("the distance"), 1.0f);
    const Shades shades = ReadShades(words);
    for (float x = area.left; x <= area.right; x += step * easel.dice.Between(0.7f, 1.3f))
    {
        const float height = area.Height() * easel.dice.Between(0.72f, 1.0f);
        PaintOne(easel.picture, {x, area.bottom}, height, shades.dark, shades.bright, easel.dice);
    }
}

void Tower(Easel& easel, SpriteWords& words)
{
    // Foot and height get statements of their own because the order in which call arguments are
    // evaluated is not fixed, while the words must be read as they stand in the line.
    const PointF foot = ReadPoint(words);
    const float height = words.Number("the height");
    PaintTower(easel.picture, foot, height, easel.light, words.Take("lit"));
}

template <auto PaintOne>
void Lit(Easel& easel, SpriteWords& words)
{
    const PointF foot = ReadPoint(words);
    PaintOne(easel.picture, foot, words.Number("the size"), easel.light);
}

void Stone(Easel& easel, SpriteWords& words)
{
    const PointF foot = ReadPoint(words);
    const float height = words.Number("the height");
    // A stone without either word has no face.
    const Face face = words.Take("asleep") ? Face::Asleep : words.Take("awake") ? Face::Awake : Face::None;
    PaintStone(easel.picture, foot, height, face, easel.light, easel.dice);
}

void Crystals(Easel& easel, SpriteWords& words)
{
    const PointF foot = ReadPoint(words);
    PaintCrystals(easel.picture, foot, words.Number("the size"), easel.dice);
}

// Land whose ragged edge runs between the top and the bottom of the area. It reaches to the lower end of the
// picture, or hangs from the upper one.
void Ridge(Easel& easel, SpriteWords& words)
{
    const RectF area = ReadArea(words);
    const float stride = std::max(words.Number("the width of a hill"), 1.0f);
    const Shades shades = ReadShades(words);
    const bool hangs = words.Take("hanging");
    const std::uint32_t seed = easel.NextSeed();
    // The straight side of the outline. It lies outside the picture unless "to" gives a foot, and
    // "to" is not looked for on hanging land.
    const float root = hangs ? -10 : words.Take("to") ? words.Number("the foot") : easel.Height() + 10;

    std::vector<PointF> outline{{area.left, root}};
    for (float x = area.left; x <= area.right; x += 4)
    {
        // The fourth power flattens all but the peaks of the noise into single spikes: 0.5 adds
        // only 0.03 to the rise, 0.9 adds 0.36.
        const float tooth = hangs ? std::pow(Noise(x / 26, 3, seed), 4.0f) * 0.55f : 0;
        // Tapers the land at both ends, over one hill's width each.
        const float ends = Ease(area.left, area.left + stride, x) * Ease(area.right, area.right - stride, x);
        const float rise = (Ease(0.2f, 0.8f, Cloudy(x / stride, 1, 5, seed)) * (hangs ? 0.6f : 1) + tooth) * ends;
        // Rise counts from the edge nearest the root. In an area from 100 to 200, a rise of 0.25
        // puts the edge at 125 on hanging land and at 175 on standing land.
        outline.push_back({x, hangs ? area.top + area.Height() * rise : area.bottom - area.Height() * rise});
    }
    outline.push_back({area.right, root});
    easel.picture.Fill(Path::Polygon(outline), Brush([=](float x, float y) {
                           const float height = Ease(area.bottom + area.Height(), area.top, y);
                           // The bright shade gains toward the ragged edge either way: upward on
                           // standing land, downward on hanging land.
                           return shades.At(Cloudy(x / 34, y / 30, 4, seed) * 0.75f +
                                            (hangs ? 1 - height : height) * 0.45f - 0.15f);
                       }));
}

// Slabs on the floor, smaller with the distance.
void Paving(Easel& easel, SpriteWords& words)
{
    const RectF area = ReadArea(words);
    const Shades shades = ReadShades(words);
    easel.picture.Fill(Path::Rectangle(area), Brush([=](float x, float y) {
                           // Kept from going below 0, since std::pow of a negative number with a
                           // broken exponent is NaN.
                           const float depth = std::max((y - area.top) / area.Height(), 0.0f);
                           // Seven rows, packed closer at the top: the first takes about 7% of the
                           // area's height, the last about 19%.
                           const float row = std::pow(depth, 0.72f) * 7;
                           // Slabs widen from 58 pixels in the first row to 124 in the seventh.
                           // The whole part of `row` keeps the width constant within a row, and
                           // the 0.37 shifts each row against the one above.
                           const float column = x / (58 + 11 * std::floor(row)) + std::floor(row) * 0.37f;
                           const float joint = std::min(DistanceToWhole(row) * 20, DistanceToWhole(column) * 70);
                           // Whole column and row numbers give one noise value per slab, so that a
                           // slab differs in tone from its neighbours as a unit.
                           const float slab = Noise(std::floor(column) * 7.3f, std::floor(row) * 3.1f, 77);
                           const float tone = 0.3f + slab * 0.35f + Cloudy(x / 9, y / 4, 3, 12) * 0.3f;
                           return shades.At(tone * (1.1f - 0.55f * depth) * (0.35f + 0.65f * Ease(0.2f, 1.8f, joint)));
                       }));
}

// Earth, moss or sand on the floor.
void Soil(Easel& easel, SpriteWords& words)
{
    const RectF area = ReadArea(words);
    const Shades shades = ReadShades(words);
    // The number is read only after the word "soft"; otherwise the edge gets 3.
    const float softness = words.Take("soft") ? words.Number("the softness") : 3;
    const std::uint32_t seed = easel.NextSeed();
    easel.picture.Fill(Path::Rectangle(area), Brush([=](float x, float y) {
                           const float depth = std::clamp((y - area.top) / area.Height(), 0.0f, 1.0f);
                           // The root stretches the patches toward the viewer: the top quarter of
                           // the area shows as much of the pattern's height as the other three
                           // quarters. It also needs the clamp above, as a negative depth would
                           // give NaN.
                           const float patch = Cloudy(x / 70, std::sqrt(depth) * 11, 5, seed);
                           return shades.At(patch * 1.15f - 0.42f * depth + 0.1f);
                       }),
                       softness);
}

void Masonry(Easel& easel, SpriteWords& words)
{
    const RectF area = ReadArea(words);
    const float height = std::max(words.Number("the height of a stone"), 1.0f);
    const Shades shades = ReadShades(words);
    easel.picture.Fill(Path::Rectangle(area), Brush([=](float x, float y) {
                           const float row = (y - area.top) / height;
                           // A stone is 2.2 times as wide as high, and each row is shifted by half
                           // a stone.
                           const float column = (x - area.left) / (2.2f * height) + std::floor(row) * 0.5f;
                           // Both distances come out in pixels, so upright and level joints are
                           // equally thick. With stones 20 high, a point 1 pixel from either kind
                           // of joint gives 1.
                           const float joint = std::min(DistanceToWhole(row), DistanceToWhole(column) * 2.2f) * height;
                           const float stone = Noise(std::floor(column) * 5.1f, std::floor(row) * 7.7f, 31);
                           const float tone = 0.3f + stone * 0.35f + Cloudy(x / 11, y / 8, 3, 5) * 0.3f;
                           return shades.At(tone * (0.45f + 0.55f * Ease(0.2f, 2.2f, joint)));
                       }));
}

void Sparks(Easel& easel, SpriteWords& words)
{
    const RectF area = ReadArea(words);
    const int count = words.Integer("how many");
    const Color color = ReadColor(words);
    for (int i = 0; i < count; ++i)
    {
        const PointF place{easel.dice.Between(area.left, area.right), easel.dice.Between(area.top, area.bottom)};
        const float radius = easel.dice.Between(2, 7);
        easel.picture.Glow(place, radius, color.Faded(easel.dice.Between(0.3f, 1)));
    }
}

// Fills the whole picture, and joins itself at all four edges.
void Clouds(Easel& easel, SpriteWords& words)
{
    const PointF size = ReadPoint(words);
    const Gradient colors{ReadColor(words), ReadColor(words), ReadColor(words)};
    const float width = easel.Width();
    const float height = easel.Height();
    const std::uint32_t seed = easel.NextSeed();
    easel.picture.Fill(Brush([=](float x, float y) {
        // Blends the noise with itself one picture width further on. At x = 0 only the sample at
        // `width` counts, and at x = width it is that same sample again, so left and right meet
        // without a seam.
        const auto row = [&](float top) {
            return std::lerp(Cloudy((x + width) / size.x, top / size.y, 4, seed),
                             Cloudy(x / size.x, top / size.y, 4, seed), x / width);
        };
        // The same blend from top to bottom, between two rows that already join at the sides.
        return colors.At(Ease(0.38f, 0.72f, std::lerp(row(y + height), row(y), y / height)));
    }));
}

// What was painted by day, up to this line, by moonlight.
void Nightfall(Easel& easel, SpriteWords&)
{
    FallNight(easel.picture);
}

// Looked up before the sprite language, so a word added here hides a sprite word of the same name.
constexpr struct
{
    std::string_view word;
    void (*paint)(Easel& easel, SpriteWords& words);
} kBrushes[] = {
    {"light", SetLight},
    {"sky", Sky},
    {"water", Water},
    {"houses", Houses},
    {"trees", Row<PaintTree>},
    {"firs", Row<PaintFir>},
    {"grass", Row<PaintGrass>},
    {"tower", Tower},
    {"lamp", Lit<PaintLamp>},
    {"boat", Lit<PaintBoat>},
    {"stone", Stone},
    {"crystals", Crystals},
    {"ridge", Ridge},
    {"paving", Paving},
    {"soil", Soil},
    {"masonry", Masonry},
    {"sparks", Sparks},
    {"clouds", Clouds},
    {"nightfall", Nightfall},
};

} // namespace

Picture PaintLandscape(int width, int height, std::span<const SpriteLine> lines)
{
    Easel easel{Picture(width, height)};
    for (const SpriteLine& line : lines)
    {
        SpriteWords words(line);
        const auto brush = std::ranges::find(kBrushes, words.Peek(), [](const auto& row) { return row.word; });
        if (brush == std::end(kBrushes))
        {
            // The line goes on whole, since its words were only peeked at.
            PaintSpriteLine(easel.picture, {}, line);
            continue;
        }
        // Removes the brush's own word, so that the brush starts reading at its first argument.
        words.Take(brush->word);
        brush->paint(easel, words);
        words.End();
    }
    // A member of a local variable is not moved on return by itself; without std::move the picture
    // would be copied.
    return std::move(easel.picture);
}

} // namespace sampledata
