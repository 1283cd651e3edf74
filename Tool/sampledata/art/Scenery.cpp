/*
 * Paints the parts that outdoor scenes are put together from: sky, water, houses, boats, a
 * lighthouse, plants, stones and crystals. A Daylight holds the colours and strengths of an hour,
 * and most painters pass their own colours through its Tone, so that one shape fits day, evening
 * and night. Things are placed by a foot point and sized by one length, with parts given as
 * fractions of it. Later fills cover earlier ones, so the order within a painter matters, and
 * PaintWater mirrors what is already in the picture. Painters that take a Dice advance it, so the
 * order of draws decides how everything after them looks.
 */
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <cmath>

namespace sampledata
{

using namespace paint;

// The sky stops run from the top edge at 0 to the horizon at 1. With `stars` at 0, SkyAt skips the
// stars, and with `lamps` at 0 the chance of a lit window is 0.
const Daylight kDay{
    .sky = {{0.0f, Hex(0x4C93CE)}, {0.45f, Hex(0x86BEE2)}, {0.8f, Hex(0xC3E0EA)}, {1.0f, Hex(0xEFF1E2)}},
    .cloudShade = Hex(0xB4CCDF),
    .cloudLight = Hex(0xFFFDF5),
    .clouds = 1,
    .stars = 0,
    .sun = {980, 60},
    .glow = Hex(0xFFF8DC),
    .glowStrength = 0.5f,
    .ambient = Hex(0xFFF9EE),
    .shadow = Hex(0x5B6C92),
    .side = Hex(0xFFF6DC),
    .air = Hex(0xBBD8E4),
    .deepFar = Hex(0x6FB2C4),
    .deepNear = Hex(0x1F6E92),
    .lamps = 0,
};

// The sun stands low here, which makes SkyAt light the clouds from below when the horizon is above
// twice its height, that is, at less than 744. Lamps at 0.9 light a window with a chance of 0.45.
const Daylight kEvening{
    .sky = {{0.0f, Hex(0x27345E)},
            {0.35f, Hex(0x54538A)},
            {0.62f, Hex(0xA8789A)},
            {0.82f, Hex(0xE9A38C)},
            {1.0f, Hex(0xFFD6A0)}},
    .cloudShade = Hex(0x80627F),
    .cloudLight = Hex(0xFFC9A2),
    .clouds = 0.85f,
    .stars = 0.15f,
    .sun = {850, 372},
    .glow = Hex(0xFFE7B8),
    .glowStrength = 0.75f,
    .ambient = Hex(0xB5A3DF),
    .shadow = Hex(0x2A2748),
    .side = Hex(0xFFB896),
    .air = Hex(0xA98399),
    .deepFar = Hex(0x5A5486),
    .deepNear = Hex(0x1F2750),
    .lamps = 0.9f,
};

// Stars at 0.7 show in the sky but stay below the 1 that PaintSky asks for before it draws a moon.
const Daylight kDusk{
    .sky = {{0.0f, Hex(0x101A44)},
            {0.4f, Hex(0x27346C)},
            {0.7f, Hex(0x5C4F86)},
            {0.88f, Hex(0xA66C8C)},
            {1.0f, Hex(0xE09A88)}},
    .cloudShade = Hex(0x3A3868),
    .cloudLight = Hex(0xC48A9C),
    .clouds = 0.7f,
    .stars = 0.7f,
    .sun = {900, 430},
    .glow = Hex(0xFFC0A0),
    .glowStrength = 0.45f,
    .ambient = Hex(0x7C7CC0),
    .shadow = Hex(0x141A40),
    .side = Hex(0xB88CB0),
    .air = Hex(0x5A4E80),
    .deepFar = Hex(0x4A4478),
    .deepNear = Hex(0x141C48),
    .lamps = 1,
};

// `stars` at exactly 1 brings out the moon in PaintSky, so `sun` is the moon's place here, and
// `glow` is its light on sky and water.
const Daylight kNight{
    .sky = {{0.0f, Hex(0x0A1030)}, {0.45f, Hex(0x16214F)}, {0.8f, Hex(0x2A3C70)}, {1.0f, Hex(0x46598A)}},
    .cloudShade = Hex(0x1B2750),
    .cloudLight = Hex(0x5E739F),
    .clouds = 0.55f,
    .stars = 1,
    .sun = {905, 118},
    .glow = Hex(0xAFC4EE),
    .glowStrength = 0.28f,
    .ambient = Hex(0x5E72AE),
    .shadow = Hex(0x0E1433),
    .side = Hex(0x8FA6D8),
    .air = Hex(0x2C3D70),
    .deepFar = Hex(0x223262),
    .deepNear = Hex(0x0A1233),
    .lamps = 1,
};

// A shade of 0 gives the plain shadow colour, 1 the colour under the ambient light. Haze comes
// last, over both, and takes at most 55 percent for a haze of 1, so far things keep some colour of
// their own.
Color Daylight::Tone(const Color& color, float shade, float haze) const
{
    const Color lit{color.r * ambient.r, color.g * ambient.g, color.b * ambient.b};
    return Mix(Mix(shadow, lit, shade), air, haze * 0.55f);
}

// The colour of one sky pixel, built up in layers: gradient, stars, clouds, glow. It depends on
// nothing but its arguments, so PaintSky can ask for the same pixel twice and get the same colour.
Color SkyAt(const Daylight& light, float horizon, float x, float y)
{
    // 1 in the column of the sun and about 0.37 at 620 pixels to either side. Far from the sun the
    // gradient is read only up to 0.86, so the last, warmest stops stay near it.
    const float sunward = std::exp(-std::pow((x - light.sun.x) / 620, 2.0f));
    const float t = std::clamp(y / horizon, 0.0f, 1.0f);
    Color sky = light.sky.At(t * (0.86f + 0.14f * sunward));

    if (light.stars > 0)
    {
        // One star at most in each cell, and few of them bright.
        const float cell = 11;
        // Column and row seed the noise, so all pixels of a cell agree on its star. The place
        // keeps 0.2 of a cell away from the borders, since a star is not drawn into the
        // neighbouring cell and would be cut off there.
        const float column = std::floor(x / cell);
        const float row = std::floor(y / cell);
        const float chance = Noise(column, row, 901);
        const PointF place{(column + 0.2f + 0.6f * Noise(column, row, 902)) * cell,
                           (row + 0.2f + 0.6f * Noise(column, row, 903)) * cell};
        // The sixth power keeps most stars small: a noise of 0.5 gives a size of about 0.52, and
        // 0.9 gives about 1.08.
        const float size = 0.5f + 1.1f * std::pow(Noise(column, row, 904), 6.0f);
        // Cells at 0.74 or below stay empty. Above that, brightness climbs with the same number,
        // from a quarter to full, and fades out towards the horizon.
        const float star = chance > 0.74f ? std::exp(-std::pow(std::hypot(x - place.x, y - place.y) / size, 2.0f)) : 0;
        sky = Mix(sky, Hex(0xF4F2FF),
                  star * light.stars * (0.25f + 0.75f * (chance - 0.74f) / 0.26f) * Ease(1.0f, 0.35f, t));
    }

    // Long banks of cloud, lit on the side of the sun.
    const float depth = 0.25f + 0.75f * t;
    // The factor falls from 1.35 at the top to 0.6 at the horizon, which draws the banks out
    // longer the farther away they are.
    const float u = x / 210 * (1.6f - depth);
    const float v = 1.9f - depth;
    const float cloud = Cloudy(u, y / 30 * v, 5, 11);
    // No cloud at the very top, full cover from a quarter of the way down, and at the horizon 40
    // percent of it, so that the bright rim shows through.
    const float cover = Ease(0.52f, 0.74f, cloud) * Ease(0.02f, 0.25f, t) * (1 - Ease(0.86f, 1.0f, t) * 0.6f);
    // The cloud is sampled again 9 pixels towards the sun: above for a high sun, below for a low
    // one. If it is thinner there, this pixel lies on the lit edge and takes the bright colour.
    const float above = light.sun.y < horizon / 2 ? -9.0f : 9.0f;
    const float behind = Cloudy(u, (y + above) / 30 * v, 4, 11);
    const Color shade = Mix(Mix(sky, light.cloudShade, 0.55f), light.cloudShade, t);
    const Color bright = Mix(Mix(sky, light.cloudLight, 0.6f), light.cloudLight, t * (0.55f + 0.45f * sunward));
    sky = Mix(sky, Mix(shade, bright, Ease(0.02f, -0.10f, behind - cloud)), cover * light.clouds);

    // Wider than high, 300 to 120 pixels, and added after the clouds so that it shines over them
    // too.
    const float glow = std::exp(-std::hypot((x - light.sun.x) / 300, (y - light.sun.y) / 120));
    return Mix(sky, light.glow, glow * light.glowStrength);
}

// Turns a finished day picture into moonlight: each colour moves 45 percent towards its own grey
// and is then multiplied by a blue that is paler for bright places. A grey of 0.5 ends up as half
// of 0x4C64A8.
void FallNight(Picture& picture)
{
    // The brush reads from a copy, because the fill overwrites the picture it works on.
    const Picture day = picture;
    picture.Fill(Brush([&day](float x, float y) {
                     const Color color = day.At(static_cast<int>(x), static_cast<int>(y));
                     const float light = 0.3f * color.r + 0.55f * color.g + 0.15f * color.b;
                     const Color moon = Mix(Hex(0x4C64A8), Hex(0x98B4E4), Ease(0.6f, 1.05f, light));
                     const Color pale = Mix(color, {light, light, light}, 0.45f);
                     return Color{pale.r * moon.r, pale.g * moon.g, pale.b * moon.b};
                 }),
                 Blend::Inside);
}

// Fills 8 pixels past the horizon, so that whatever is painted there next has sky under its edge.
void PaintSky(Picture& picture, const Daylight& light, float horizon)
{
    const auto sky = [&light, horizon](float x, float y) { return SkyAt(light, horizon, x, y); };
    picture.Fill(Path::Rectangle({0, 0, static_cast<float>(picture.Width()), horizon + 8}), Brush(sky));
    if (light.stars < 1)
        return;
    picture.Fill(Path::Ellipse(light.sun, 23, 23), Hex(0xF4F1E4));
    // Covers part of the disc with the sky that belongs there, which leaves a crescent open to the
    // upper right. The cover reaches beyond the disc but can't be seen there, as it has the same
    // colours. At its thickest the crescent is about 14 pixels.
    picture.Fill(Path::Ellipse({light.sun.x + 10, light.sun.y - 5}, 20, 20), Brush(sky), 2);
}

// Call it after everything that should be mirrored has been painted; what comes later has no
// reflection. `shoreAt` gives the height of the waterline in a column and must be at least 1,
// because the row above it is the lower limit of the mirror. The horizon must lie above the
// picture's lower edge, or `depth` divides by zero.
void PaintWater(Picture& picture, const Path& area, const Daylight& light, float horizon,
                const std::function<float(float x)>& shoreAt)
{
    // Reflections come from this copy, so water already painted is not mirrored again.
    const Picture dry = picture;
    const float width = static_cast<float>(picture.Width());
    const float height = static_cast<float>(picture.Height());
    picture.Fill(
        area, Brush([&](float x, float y) {
            const float shore = shoreAt(x);
            const float depth = std::max((y - horizon) / (height - horizon), 0.0f);
            // Perspective: about 28.6 at the horizon and 0.97 at the lower edge. The small addend
            // keeps it finite where the depth is 0.
            const float distance = 1 / (depth + 0.035f);
            // Ripples lie flat on the water: far ones are narrow and close together.
            const float u = (x - width / 2) * distance / 230;
            // Two sizes of wave from the same place: a slow swell and a ripple about five times
            // finer in depth. With 0.5 taken off, they push the mirror image both ways.
            const float swell = Cloudy(u, distance * 7, 2, 31) - 0.5f;
            const float ripple = Cloudy(u * 3, distance * 34, 2, 47) - 0.5f;
            Color water{0, 0, 0, 1};
            // Four samples, each a little higher in the image, smear the reflection upright. The
            // step between them grows from 1 pixel at the horizon to 10 at the lower edge.
            for (int tap = 0; tap < 4; ++tap)
            {
                const float lift =
                    swell * (10 + 80 * depth) + ripple * (8 + 60 * depth) + static_cast<float>(tap) * (1 + 9 * depth);
                // A point 100 pixels below the shore reads 86 above it, before the waves shift it.
                // The upper limit stops the waves from reaching below the waterline.
                const float mirrorY = std::clamp(shore - (y - shore) * 0.86f + lift, 0.0f, shore - 1);
                const float mirrorX = std::clamp(x + ripple * 16 * depth, 0.0f, width - 1);
                // The shares 1, 1/2, 1/3 and 1/4 make a running mean, so all four samples count
                // the same and the black start is gone after the first.
                water = Mix(water, dry.At(static_cast<int>(mirrorX), static_cast<int>(mirrorY)),
                            1 / static_cast<float>(tap + 1));
            }
            // Crests turn towards the sky, troughs into the deep.
            const Color deep = Mix(light.deepFar, light.deepNear, Ease(0.0f, 0.9f, depth));
            const float trough = Ease(0.25f, -0.25f, ripple);
            // From 20 percent of the deep colour on a far crest up to 72 percent in a near trough.
            water = Mix(water, deep, 0.20f + 0.30f * depth + 0.22f * trough);
            // The trail of light under the sun or moon. It widens towards the viewer, from 30 to
            // 180 pixels, and breaks into glints because only crests above 0.08 carry it.
            const float path = std::exp(-std::abs(x - light.sun.x) / (30 + 150 * depth)) * Ease(0.08f, 0.24f, ripple);
            return Mix(water, light.glow, path * (0.85f - 0.35f * depth) * std::min(light.glowStrength * 1.3f, 1.0f));
        }));
}

// `front` is the wall that faces the viewer; the side wall, the eaves and the roof reach beyond
// it. How many draws the dice give depends on the roof, the door and the windows, so a change here
// also alters everything painted later with the same dice.
void PaintHouse(Picture& picture, const RectF& front, float haze, const Daylight& light, Dice& dice)
{
    static const Color walls[] = {Hex(0xF0DCC6), Hex(0xE2B49C), Hex(0xD3C4D2), Hex(0xE6CC9E),
                                  Hex(0xB9C2D6), Hex(0xE0B8B4), Hex(0xF4EBDC)};
    static const Color roofs[] = {Hex(0xA85F58), Hex(0x6C6A96), Hex(0xB87058), Hex(0x57708E), Hex(0x8E5C64)};
    const auto tone = [&](const Color& color, float shade) { return light.Tone(color, shade, haze); };
    // 7 and 5 are the lengths of the two lists above and must change with them.
    const Color wall = walls[dice.Below(7)];
    const Color roof = roofs[dice.Below(5)];
    const auto& [left, top, right, base] = front;
    const float width = front.Width();
    const float side = width * 0.16f;
    const float eave = width * 0.06f;
    const float roofHeight = width * dice.Between(0.34f, 0.5f);
    const Color sunny = Mix(tone(wall, 1), Mix(light.side, light.air, haze * 0.4f), 0.55f);

    // The side wall stands to the right of the front and takes the light, with its upper edge
    // rising a little to suggest depth.
    picture.Fill(Path::Polygon({{right, top}, {right + side, top - side * 0.25f}, {right + side, base}, {right, base}}),
                 Vertical(top, base, {sunny, Mix(sunny, tone(wall, 0.7f), 0.5f)}));
    picture.Fill(Path::Rectangle(front),
                 Vertical(top, base, {tone(wall, 0.98f), tone(wall, 0.82f), tone(wall, 0.64f)}));

    // Either a gable towards the viewer or a roof whose long slope faces us. Both use
    // `roofHeight`, so the chimney below fits either one.
    if (dice.Chance(0.5f))
    {
        const float ridge = left + width / 2;
        const float peak = top - roofHeight;
        const float beam = std::max(width * 0.055f, 1.2f);
        picture.Fill(Path::Polygon({{ridge, peak},
                                    {ridge + side, peak - side * 0.25f},
                                    {right + side + eave, top + eave * 0.3f},
                                    {right + eave, top + eave}}),
                     Mix(tone(roof, 1), light.side, 0.35f));
        // Starts a pixel below the top of the wall, so no gap shows between gable and front. The
        // boards along the roof's edge come last and cover the joins.
        picture.Fill(Path::Polygon({{left, top + 1}, {ridge, peak}, {right, top + 1}}), tone(wall, 0.94f));
        picture.Fill(Path::Ellipse({ridge, top - roofHeight * 0.36f}, width * 0.055f, width * 0.055f),
                     tone(wall, 0.4f));
        picture.Fill(Path::Polygon({{left - eave, top + eave},
                                    {ridge, peak - beam * 0.4f},
                                    {right + eave, top + eave},
                                    {right + eave - beam, top + eave + beam * 0.6f},
                                    {ridge, peak + beam * 1.2f},
                                    {left - eave + beam, top + eave + beam * 0.6f}}),
                     tone(roof, 0.85f));
    }
    else
    {
        // Wider houses get wider courses of tiles. A width of 140 gives 1.05 per pixel, so one
        // course is about 6 pixels high.
        const float rows = 2.1f / std::max(width / 70, 0.5f);
        picture.Fill(Path::Polygon({{left - eave, top + eave * 0.5f},
                                    {left + width * 0.1f, top - roofHeight},
                                    {right + side * 0.4f, top - roofHeight},
                                    {right + side + eave, top + eave * 0.2f}}),
                     Brush([=, &light](float x, float y) {
                         const float tiles = std::sin(y * rows) * 0.05f + (Noise(x / 3, y / 3, 9) - 0.5f) * 0.10f;
                         return Mix(tone(roof, 0.95f), light.side, Ease(left, right, x) * 0.20f + tiles);
                     }));
    }
    if (dice.Chance(0.6f))
    {
        const float chimney = left + width * dice.Between(0.2f, 0.7f);
        picture.Fill(
            Path::Rectangle({chimney, top - roofHeight * 1.15f, chimney + width * 0.09f, top - roofHeight * 0.45f}),
            tone(roof, 0.7f));
    }

    // A front of 100 x 150 gets 3 columns of 33 pixels and 3 rows, each storey 50 high. Even a
    // very low house keeps one row.
    const int columns = std::clamp(static_cast<int>(width / 26), 2, 4);
    const float cell = width / static_cast<float>(columns);
    const int rows = std::max(1, static_cast<int>(front.Height() / (cell * 1.32f)));
    const float storey = front.Height() / static_cast<float>(rows);
    // Drawn even for a house too narrow to show a door, so the width doesn't shift the dice at
    // this point.
    const int door = dice.Below(columns);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
        {
            // 0.42 of the cell for the pane and 0.29 on either side, which centres it.
            const float w = cell * 0.42f;
            const float h = std::min(storey * 0.48f, w * 1.5f);
            const float x = left + cell * (static_cast<float>(column) + 0.29f);
            const float y = top + storey * (static_cast<float>(row) + 0.24f);
            const float frame = w * 0.12f;
            // The door takes the place of a window on the ground floor. Skipping the rest also
            // skips the draw for a lit pane.
            if (row == rows - 1 && column == door && width > 40)
            {
                picture.Fill(Path::Rectangle({x - frame, base - storey * 0.68f, x + w + frame, base}, w * 0.3f),
                             tone(wall, 0.45f));
                picture.Fill(Path::Rectangle({x, base - storey * 0.64f, x + w, base}, w * 0.25f), tone(roof, 0.75f));
                continue;
            }
            picture.Fill(Path::Rectangle({x - frame, y - frame, x + w + frame, y + h + frame}), tone(wall, 0.5f));
            const Path pane = Path::Rectangle({x, y, x + w, y + h});
            if (dice.Chance(0.5f * light.lamps))
            {
                picture.Fill(pane, Mix(Hex(0xFFDE98), light.air, haze * 0.25f));
                picture.Fill(pane, Vertical(y, y + h, {Hex(0xFFF3C8, 0.7f), Hex(0xF79A50, 0.5f)}));
                picture.Glow({x + w / 2, y + h / 2}, w * 3.2f, Hex(0xFFAE62, 0.30f));
            }
            else
                picture.Fill(pane, Vertical(y, y + h, {tone(Hex(0x9FB4D8), 0.85f), tone(Hex(0x66759E), 0.5f)}));
            // On panes of 7 pixels or less the bars, 1.2 pixels thick, would cover too much of the
            // glass.
            if (w > 7)
            {
                picture.Fill(Path::Rectangle({x + w / 2 - 0.6f, y, x + w / 2 + 0.6f, y + h}), tone(wall, 0.45f));
                picture.Fill(Path::Rectangle({x, y + h * 0.45f, x + w, y + h * 0.45f + 1.2f}), tone(wall, 0.45f));
                picture.Fill(Path::Rectangle({x - frame * 2, y + h + frame, x + w + frame * 2, y + h + frame * 2.4f}),
                             tone(wall, 0.95f));
            }
        }
}

// `foot` is the middle of the boat at the waterline. Offsets count in lengths of the boat with y
// downwards, so the mast at -1.14 is a little taller than the boat is long.
void PaintBoat(Picture& picture, PointF foot, float length, const Daylight& light)
{
    const auto at = [=](float x, float y) { return PointF{foot.x + x * length, foot.y + y * length}; };
    const auto curve = [&](Path& path, PointF a, PointF b, PointF c) { path.CurveTo(a.x, a.y, b.x, b.y, c.x, c.y); };

    picture.Fill(Path::Ellipse(at(0, 0.05f), length * 0.52f, length * 0.06f), light.deepNear.Faded(0.6f),
                 length * 0.05f);
    // The reflection: nine flat streaks that swing left and right. Downwards they narrow from 0.30
    // to 0.076 of the length and fade from 0.5 to 0.1.
    for (int i = 0; i < 9; ++i)
    {
        const float down = static_cast<float>(i);
        picture.Fill(Path::Ellipse(at(i % 2 ? 0.05f : -0.04f, 0.08f + 0.075f * down), length * (0.30f - 0.028f * down),
                                   length * 0.014f),
                     light.deepNear.Faded(0.5f - 0.05f * down), 2);
    }

    const PointF stern = at(-0.5f, -0.17f);
    const PointF bow = at(0.53f, -0.20f);
    // Along the keel from stern to bow, then back along the upper edge, which closes the outline
    // at the stern.
    Path hull;
    hull.MoveTo(stern.x, stern.y);
    curve(hull, at(-0.42f, 0.02f), at(-0.30f, 0.04f), at(-0.05f, 0.04f));
    curve(hull, at(0.25f, 0.04f), at(0.40f, -0.02f), bow);
    curve(hull, at(0.25f, -0.12f), at(-0.2f, -0.11f), stern);
    picture.Fill(
        hull, Vertical(foot.y - length * 0.2f, foot.y + length * 0.04f,
                       {light.Tone(Hex(0xB87264)), light.Tone(Hex(0x7C5560), 0.6f), light.Tone(Hex(0x4A3A50), 0.3f)}));
    const std::vector<PointF> rail = Curve({stern, at(-0.1f, -0.115f), at(0.25f, -0.13f), bow});
    picture.Fill(Path::Stroke(rail, {length * 0.008f, length * 0.014f, length * 0.016f, length * 0.008f}),
                 light.side.Faded(0.9f));

    const Color wood = light.Tone(Hex(0x6A5050), 0.35f);
    const PointF mast = at(-0.04f, -0.12f);
    const PointF top = at(-0.05f, -1.14f);
    const PointF boom = at(-0.06f, -0.24f);
    const PointF boomEnd = at(-0.46f, -0.26f);
    picture.Fill(Path::Stroke({mast, top}, {length * 0.028f, length * 0.012f}), wood);
    picture.Fill(
        Path::Stroke(Curve({boom, at(-0.26f, -0.23f), boomEnd}), {length * 0.05f, length * 0.065f, length * 0.03f}),
        Vertical(boom.y - length * 0.03f, boom.y + length * 0.04f,
                 {light.Tone(Hex(0xFFF2E4)), light.Tone(Hex(0xC0AEBC), 0.7f)}));
    // The ropes keep a width of 0.9 pixels at any size, so they don't vanish on small boats.
    for (const PointF& end : {bow, stern, boomEnd})
        picture.Fill(Path::Stroke({top, end}, {0.9f, 0.9f}), wood.Faded(0.75f));
}

// Offsets count in tower heights with y upwards, so 0 is the foot and 1 the tip of the rod.
// `isLit` alone decides whether the lamp room shines, while the small windows follow the
// daylight's `lamps`.
void PaintTower(Picture& picture, PointF foot, float height, const Daylight& light, bool isLit)
{
    const auto at = [=](float x, float y) { return PointF{foot.x + x * height, foot.y - y * height}; };
    const auto box = [&](float half, float top, float bottom, float roundness) {
        return Path::Rectangle({at(-half, 0).x, at(0, top).y, at(half, 0).x, at(0, bottom).y}, roundness * height);
    };
    const Color iron = light.Tone(Hex(0x6A6478), 0.4f);
    // The wall grows wider towards the foot.
    const auto half = [](float y) { return 0.108f - 0.057f * y; };
    // One band of the wall between two heights. `around` runs from -1 at the left edge to 1 at the
    // right, whatever the width at that height, so the shading follows the taper. The stains are
    // placed by the tower and not by the band, so they run on from white into red.
    const auto ring = [&](float top, float bottom, const Color& color) {
        picture.Fill(Path::Polygon({at(-half(top), top), at(half(top), top), at(half(bottom), bottom),
                                    at(-half(bottom), bottom)}),
                     Brush([=, &light](float x, float y) {
                         const float around = (x - foot.x) / height / half((foot.y - y) / height);
                         const Color paint = Mix(
                             color, Hex(0xA89C94),
                             Ease(0.55f, 0.9f, Cloudy((x - foot.x) / height * 40, (foot.y - y) / height * 14, 4, 33)) *
                                 0.35f);
                         return Mix(light.Tone(paint, 0.92f - 0.42f * Ease(-0.3f, 1.1f, around)), light.side,
                                    Ease(0.1f, -1.0f, around) * 0.5f);
                     }));
    };
    // The white wall goes first, over its full height, and the two red bands lie on top. The
    // windows at 0.40 and 0.16 fall on the white between and below them.
    ring(0.70f, 0, Hex(0xFFF6EC));
    ring(0.55f, 0.47f, Hex(0xD0605A));
    ring(0.32f, 0.24f, Hex(0xD0605A));
    for (const float y : {0.40f, 0.16f})
    {
        picture.Fill(box(0.014f, y + 0.032f, y - 0.022f, 0.014f), iron);
        picture.Fill(box(0.009f, y + 0.026f, y - 0.018f, 0.009f),
                     Mix(light.Tone(Hex(0x7A8AA8), 0.6f), Hex(0xFFDE98), light.lamps * 0.8f));
    }
    // The gallery and the lamp room.
    picture.Fill(box(0.102f, 0.728f, 0.688f, 0.01f), iron);
    picture.Fill(box(0.056f, 0.842f, 0.722f, 0),
                 isLit ? Vertical(at(0, 0.842f).y, at(0, 0.722f).y, {Hex(0xFFFDF0), Hex(0xFFE9A8)})
                       : Linear(at(-0.056f, 0), at(0.056f, 0),
                                {Mix(light.side, light.air, 0.3f), light.Tone(Hex(0x98A0B8), 0.7f),
                                 light.Tone(Hex(0x707890), 0.5f)}));
    for (const float x : {-0.056f, -0.019f, 0.019f, 0.056f})
        picture.Fill(Path::Stroke({at(x, 0.842f), at(x, 0.722f)}, {height * 0.008f}), iron);
    // Nine posts, 0.0245 apart, from -0.098 to 0.098, which is just within the ends of the rail.
    for (int post = 0; post <= 8; ++post)
    {
        const float x = -0.098f + 0.0245f * static_cast<float>(post);
        picture.Fill(Path::Stroke({at(x, 0.778f), at(x, 0.725f)}, {height * 0.004f}), iron.Faded(0.9f));
    }
    picture.Fill(Path::Stroke({at(-0.1f, 0.778f), at(0.1f, 0.778f)}, {height * 0.006f}), iron);
    // The roof starts at 0.835, below the top of the lamp room at 0.842, and so hides its upper
    // edge. The rod begins slightly under the tip for the same reason.
    const PointF left = at(-0.08f, 0.835f), right = at(0.08f, 0.835f), tip = at(0, 0.955f);
    const PointF a = at(-0.062f, 0.91f), b = at(-0.022f, 0.92f), c = at(0.022f, 0.92f), d = at(0.062f, 0.91f);
    picture.Fill(Path()
                     .MoveTo(left.x, left.y)
                     .CurveTo(a.x, a.y, b.x, b.y, tip.x, tip.y)
                     .CurveTo(c.x, c.y, d.x, d.y, right.x, right.y),
                 Linear(left, right, {Mix(light.Tone(Hex(0x8C7E90), 0.8f), light.side, 0.3f), iron}));
    picture.Fill(Path::Stroke({at(0, 0.952f), at(0, 1)}, {height * 0.007f, height * 0.004f}), iron);
}

// The arm reaches to the right of the post, so the lantern hangs at 0.19 of the height beside
// `foot`.
void PaintLamp(Picture& picture, PointF foot, float height, const Daylight& light)
{
    const Color iron = light.Tone(Hex(0x4A4858), 0.25f);
    const auto at = [=](float x, float y) { return PointF{foot.x + x * height, foot.y - y * height}; };
    const PointF flame = at(0.19f, 0.90f);
    picture.Fill(Path::Stroke({foot, at(0, 0.95f)}, {height * 0.030f, height * 0.017f}),
                 Linear(at(-0.015f, 0), at(0.015f, 0), {iron, iron, Mix(iron, light.side, 0.3f)}));
    picture.Fill(Path::Polygon({at(-0.045f, -0.02f), at(-0.025f, 0.06f), at(0.025f, 0.06f), at(0.045f, -0.02f)}), iron);
    picture.Fill(Path::Stroke(Curve({at(0, 0.90f), at(0.03f, 0.99f), at(0.11f, 1.03f), at(0.19f, 0.99f)}),
                              {height * 0.014f, height * 0.011f}),
                 iron);
    picture.Fill(Path::Polygon({at(0.15f, 0.955f), at(0.23f, 0.955f), at(0.213f, 0.855f), at(0.167f, 0.855f)}),
                 Mix(light.Tone(Hex(0xC8D2DA)), Hex(0xFFE9B4), light.lamps));
    picture.Fill(Path::Polygon({at(0.13f, 0.952f), at(0.19f, 1.0f), at(0.25f, 0.952f)}), iron);
    picture.Fill(Path::Rectangle({at(0.16f, 0.857f).x, at(0, 0.857f).y, at(0.22f, 0).x, at(0, 0.842f).y}), iron);
    // Last, so that the light spills over the iron as well. Both strengths scale with `lamps`: by
    // day they are 0 and the glass keeps its plain colour.
    picture.Glow(flame, height * 0.55f, Hex(0xFFB465, 0.36f * light.lamps));
    picture.Glow(flame, height * 0.15f, Hex(0xFFE9B0, 0.75f * light.lamps));
}

// `place` is near the middle of the body, with the wing tips half a span to each side. The tips
// stay 0.6 pixels thick however small the gull is.
void PaintGull(Picture& picture, PointF place, float span, const Color& color)
{
    const auto at = [=](float x, float y) { return PointF{place.x + x * span, place.y + y * span}; };
    picture.Fill(
        Path::Stroke(Curve({at(-0.5f, 0.02f), at(-0.25f, -0.14f), at(0, 0.03f), at(0.25f, -0.14f), at(0.5f, 0.02f)}),
                     {0.6f, span * 0.05f, span * 0.075f, span * 0.05f, 0.6f}),
        color);
}

void PaintTree(Picture& picture, PointF foot, float height, const Color& dark, const Color& bright, Dice& dice)
{
    picture.Fill(Path::Stroke({foot, {foot.x, foot.y - height * 0.5f}}, {height * 0.07f, height * 0.04f}),
                 Mix(dark, Hex(0x201820), 0.4f));
    for (int i = 0; i < 26; ++i)
    {
        // Leaves in clumps: the upper ones catch the light.
        const float angle = dice.Between(0, 2 * kPi);
        // The root spreads the clumps evenly over the crown; without it they would crowd in the
        // middle. A draw of 0.25 already lies halfway out.
        const float reach = std::sqrt(dice.Next());
        const PointF clump{foot.x + std::cos(angle) * reach * height * 0.26f,
                           foot.y - height * 0.66f + std::sin(angle) * reach * height * 0.30f};
        const float size = height * dice.Between(0.08f, 0.14f);
        // From 0 at 0.4 of the height to 0.8 near the top, plus up to 0.2 by chance, so the sum
        // stays within 1.
        const float lit = Ease(foot.y - height * 0.4f, foot.y - height * 0.95f, clump.y) * 0.8f + dice.Between(0, 0.2f);
        picture.Fill(Path::Ellipse(clump, size, size * 0.85f), Mix(dark, bright, lit), size * 0.25f);
    }
}

void PaintFir(Picture& picture, PointF foot, float height, const Color& dark, const Color& bright, Dice& dice)
{
    picture.Fill(Path::Stroke({foot, {foot.x, foot.y - height}}, {height * 0.035f, height * 0.004f}),
                 Mix(dark, Hex(0x1A1418), 0.4f));
    constexpr int tiers = 15;
    for (int tier = 0; tier < tiers; ++tier)
    {
        // From the lowest boughs up, each tier over the one below.
        const float up = static_cast<float>(tier) / tiers;
        // The lowest tier spans 0.03 to 0.22 of the height and the highest about 0.87 to 0.985.
        // The next tier begins at 0.09, well below the top of the lowest, so no trunk shows
        // between them.
        const float top = foot.y - height * std::min(0.22f + 0.82f * up, 1.0f);
        const float bottom = foot.y - height * (0.03f + 0.90f * up);
        // The small addend keeps the highest tiers from shrinking to a line.
        const float reach = height * 0.21f * std::pow(1 - up, 0.9f) + height * 0.012f;
        std::vector<PointF> points = {{foot.x, top}};
        constexpr int tips = 11;
        for (int i = 0; i <= tips; ++i)
        {
            // Twelve tips from right to left, with a notch halfway between neighbours, drawn in
            // and a little higher. The sag is 30 percent less at the ends, so the boughs hang
            // lowest in the middle.
            const float across = 1 - 2 * static_cast<float>(i) / tips;
            const float sag = (bottom - top) * (1 - 0.30f * across * across) * dice.Between(0.88f, 1.08f);
            points.push_back({foot.x + across * reach * dice.Between(0.85f, 1.10f), top + sag});
            if (i < tips)
                points.push_back({foot.x + (across - 1.0f / tips) * reach * 0.9f, top + sag - height * 0.022f});
        }
        const float lit = 0.15f + 0.5f * up;
        picture.Fill(Path::Polygon(points), Brush([=](float x, float y) {
                         const float needles = Noise(x / 2.2f, y / 7, 61) * 0.6f + Noise(x / 9, y / 9, 62) * 0.4f;
                         const float under = Ease(bottom, top + (bottom - top) * 0.45f, y); // shade of the tier above
                         return Mix(dark, bright,
                                    lit + 0.45f * (needles - 0.5f) + 0.22f * Ease(-reach, reach, x - foot.x) -
                                        0.32f * under);
                     }),
                     height * 0.003f);
    }
}

// The dice are used for the lean and the seed alone, both before the face is looked at. The same
// dice therefore give the same stone with any face, and leave what follows unchanged.
void PaintStone(Picture& picture, PointF foot, float height, Face face, const Daylight& light, Dice& dice)
{
    const auto at = [=](float x, float y) { return PointF{foot.x + x * height, foot.y - y * height}; };
    picture.Fill(Path::Ellipse(at(0, 0.02f), height * 0.52f, height * 0.09f), light.shadow.Faded(0.7f), height * 0.08f);
    const float lean = dice.Between(-0.06f, 0.06f);
    const Path body = Path::Blob({at(-0.36f, 0.0f), at(-0.42f, 0.32f), at(-0.31f + lean, 0.74f), at(0.02f + lean, 1.0f),
                                  at(0.30f + lean, 0.80f), at(0.41f, 0.36f), at(0.37f, 0.0f), at(0, -0.03f)});
    // Drawn once and shared by all pixels: the grain differs from stone to stone but is steady
    // within one.
    const std::uint32_t seed = static_cast<std::uint32_t>(dice.Below(1000));
    picture.Fill(body, Brush([=, &light](float x, float y) {
                     const float u = (x - foot.x) / height;
                     const float v = (foot.y - y) / height;
                     const float grain = Cloudy(u * 9, v * 9, 4, seed);
                     // Brighter to the right and upwards, as if lit from there.
                     const float round = Ease(-0.5f, 0.45f, u) * 0.45f + Ease(-0.1f, 1.0f, v) * 0.4f;
                     const Color stone =
                         light.Tone(Mix(Hex(0x6F7A80), Hex(0xB5B9B0), grain), 0.15f + round + (grain - 0.5f) * 0.35f);
                     // Height counts for more than noise, so moss gathers on the top. At a fifth
                     // of the height even a noise of 1 comes to 0.60, short of the 0.62 where it
                     // begins.
                     const float moss = Ease(0.62f, 0.88f, v * 0.75f + Cloudy(u * 5, v * 5, 3, seed + 7) * 0.45f);
                     return Mix(stone, light.Tone(Mix(Hex(0x4E7040), Hex(0xA2BC62), grain), 0.35f + round),
                                moss * 0.85f);
                 }));
    if (face == Face::None)
        return;
    const Color line = light.Tone(Hex(0x30383C), 0.25f);
    const float thick = height * 0.028f;
    for (const float side : {-1.0f, 1.0f})
    {
        // The body's top shifts by the full lean and its base not at all, so eyes, nose and mouth
        // take 0.5, 0.4 and 0.3 of it according to their height.
        const PointF eye = at(side * 0.155f + lean * 0.5f, 0.50f);
        if (face == Face::Asleep)
            picture.Fill(Path::Stroke(Curve({{eye.x - height * 0.075f, eye.y - height * 0.01f},
                                             {eye.x, eye.y + height * 0.035f},
                                             {eye.x + height * 0.075f, eye.y - height * 0.01f}}),
                                      {thick * 0.5f, thick, thick * 0.5f}),
                         line, 0.6f);
        else
        {
            picture.Fill(Path::Ellipse(eye, height * 0.066f, height * 0.078f), line, 1);
            picture.Fill(Path::Ellipse(eye, height * 0.045f, height * 0.058f),
                         Radial(eye, height * 0.06f, {Hex(0xF4FFF0), Hex(0x8CF0D0)}), 1);
            picture.Glow(eye, height * 0.34f, Hex(0x6CF0C8, 0.55f));
        }
        picture.Fill(Path::Stroke(Curve({at(side * 0.24f + lean * 0.5f, 0.63f), at(side * 0.155f + lean * 0.5f, 0.67f),
                                         at(side * 0.07f + lean * 0.5f, 0.64f)}),
                                  {thick * 0.4f, thick * 0.9f, thick * 0.4f}),
                     line.Faded(0.55f), 0.8f);
    }
    picture.Fill(
        Path::Stroke(Curve({at(lean * 0.4f, 0.47f), at(0.02f + lean * 0.4f, 0.37f), at(-0.02f + lean * 0.4f, 0.35f)}),
                     {thick * 0.4f, thick * 0.8f, thick * 0.4f}),
        line.Faded(0.6f), 0.8f);
    picture.Fill(
        Path::Stroke(Curve({at(-0.08f + lean * 0.3f, 0.235f), at(lean * 0.3f, 0.215f), at(0.08f + lean * 0.3f, 0.24f)}),
                     {thick * 0.4f, thick * 0.85f, thick * 0.4f}),
        line, 0.6f);
}

void PaintGrass(Picture& picture, PointF foot, float height, const Color& dark, const Color& bright, Dice& dice)
{
    // One number bends the blade and moves its root the same way, so the tuft fans out from the
    // middle.
    for (int blade = 0; blade < 9; ++blade)
    {
        const float bend = dice.Between(-0.7f, 0.7f);
        const float length = height * dice.Between(0.5f, 1.0f);
        const PointF root{foot.x + bend * height * 0.12f, foot.y};
        picture.Fill(Path::Stroke(Curve({root,
                                         {root.x + bend * length * 0.2f, root.y - length * 0.6f},
                                         {root.x + bend * length * 0.7f, root.y - length}}),
                                  {height * 0.05f, height * 0.04f, 0.4f}),
                     Mix(dark, bright, dice.Next()));
    }
}

// Painted from back to front: glow, rear mound, crystals, front mound. The last one hides the flat
// lower ends of the crystals, so it must stay at the end.
void PaintCrystals(Picture& picture, PointF foot, float size, Dice& dice)
{
    picture.Glow({foot.x, foot.y - size * 0.4f}, size * 3.4f, Hex(0x48D8D0, 0.42f));
    const auto mound = [&](float height, const Color& color) {
        picture.Fill(Path::Blob({{foot.x - size * 1.0f, foot.y + size * 0.12f},
                                 {foot.x - size * 0.5f, foot.y - size * height},
                                 {foot.x + size * 0.4f, foot.y - size * height * 1.2f},
                                 {foot.x + size * 1.0f, foot.y + size * 0.12f},
                                 {foot.x, foot.y + size * 0.22f}}),
                     color, size * 0.05f);
    };
    mound(0.12f, Hex(0x1C3A52));
    for (int i = 0; i < 6; ++i)
    {
        const float lean = dice.Between(-0.65f, 0.65f);
        // Crystals that lean farther are shorter, down to 0.74 of their drawn length at 0.65,
        // which rounds off the cluster.
        const float length = size * dice.Between(0.55f, 1.15f) * (1 - std::abs(lean) * 0.4f);
        const float width = size * dice.Between(0.09f, 0.16f);
        const PointF root{foot.x + lean * size * 0.55f, foot.y};
        const PointF tip{root.x + lean * length * 0.7f, root.y - length};
        // The shoulder, 72 percent of the way up: below it the sides run parallel, above it they
        // meet in the tip.
        const PointF middle{std::lerp(root.x, tip.x, 0.72f), std::lerp(root.y, tip.y, 0.72f)};
        picture.Fill(Path::Polygon({{root.x - width, root.y},
                                    {middle.x - width, middle.y},
                                    tip,
                                    {middle.x + width, middle.y},
                                    {root.x + width, root.y}}),
                     Linear(root, tip, {Hex(0x1F8C98), Hex(0x5CE0D0), Hex(0xE4FFF4)}));
        // A see-through dark layer over the right half makes a second facet and lets the gradient
        // show.
        picture.Fill(Path::Polygon({{root.x, root.y},
                                    {middle.x + width * 0.1f, middle.y},
                                    tip,
                                    {middle.x + width, middle.y},
                                    {root.x + width, root.y}}),
                     Hex(0x0C5C78, 0.32f));
        picture.Fill(
            Path::Stroke({{root.x - width * 0.55f, root.y - length * 0.1f}, {middle.x - width * 0.5f, middle.y}},
                         {1.4f}),
            Hex(0xFFFFFF, 0.6f));
    }
    mound(-0.04f, Hex(0x2A5468));
}

} // namespace sampledata
