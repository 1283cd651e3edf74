/*
 * Paints a wide coast by day from back to front: sky, three ridges of hills, the cliffs on the
 * right, the town on the left, then the sea, boats and gulls. ShoreAt ties the parts together, as
 * it gives the water's edge for the surf, the sea's outline and PaintWater. Hills, cliffs and town
 * run down below that edge, and the sea is painted after them to cover their lower ends. The town
 * and the cliffs each have dice of their own, so new draws in one leave the other as it is.
 */
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <cmath>

// The coast of Minakaze from the sea, wider than the screen: the town, its harbour, the cape with the lighthouse, and
// the cliffs where the forest begins.

namespace sampledata
{
namespace
{

using namespace paint;

constexpr int kWidth = 2400;
constexpr float kHorizon = 372;

float ShoreAt(float x)
{
    // The first Ease runs backwards, so it is 1 on the left: the edge lies at 416 up to x = 640,
    // at 372 from 900 to 1430, and at 412 from 1660 on.
    return kHorizon + 44 * Ease(900, 640, x) + 40 * Ease(1430, 1660, x);
}

void PaintFarHills(Picture& picture, const Daylight& light)
{
    for (int ridge = 0; ridge < 3; ++ridge)
    {
        const float near = static_cast<float>(ridge) / 2;
        std::vector<PointF> line{{-20, 420}};
        for (float x = -20; x <= kWidth + 20; x += 12)
        {
            const float rise = Cloudy(x / (330 - 80 * near), 0, 4, 51 + ridge);
            // 0 between x = 1180 and 1240, so there the line sinks to 376 or lower, under the open
            // sea that begins at 372. Where land is 1 and rise is 0.5, the farthest ridge stands
            // at 287, the nearest at about 335.
            const float land = Ease(1180, 500, x) + Ease(1240, 1900, x);
            line.push_back({x, kHorizon + 4 - (30 + 118 * rise) * land * (1 - 0.34f * near) + 18 * near});
        }
        line.push_back({kWidth + 20, 420});
        picture.Fill(Path::Polygon(line), Brush([&light, near](float x, float y) {
                         const float wood = Cloudy(x / 16, y / 9, 3, 61);
                         return light.Tone(Mix(Hex(0x5F8368), Hex(0xA4B988), wood), 0.55f + 0.3f * wood,
                                           1.35f - 0.75f * near);
                     }),
                     1);
    }
}

void PaintHarbour(Picture& picture, const Daylight& light)
{
    const Path hill = Path()
                          .MoveTo(-10, 214)
                          .CurveTo(150, 196, 330, 236, 480, 296)
                          .CurveTo(600, 344, 700, 362, 900, 380)
                          .LineTo(900, 430)
                          .LineTo(-10, 440);
    picture.Fill(hill, Brush([&light](float x, float y) {
                     const float tree = Cloudy(x / 14, y / 10, 4, 21);
                     return light.Tone(Mix(Hex(0x56785C), Hex(0x9DB27E), tree), 0.35f + 0.5f * tree,
                                       0.35f + Ease(300, 850, x) * 0.4f);
                 }));
    Dice dice(31);
    const Color dark = light.Tone(Hex(0x486E56), 0.5f, 0.25f);
    const Color bright = Mix(light.Tone(Hex(0x97B878), 0.95f, 0.25f), light.side, 0.15f);
    for (int street = 0; street < 5; ++street)
    {
        const float near = static_cast<float>(street) / 4;
        const float reach = 430 + near * 360;
        const float size = 36 + near * 34;
        // The body moves x on, by a random width each time. The start is random too, so that the
        // houses of two streets do not line up.
        for (float x = -20 - dice.Between(0, 30); x < reach;)
        {
            const float width = size * dice.Between(0.8f, 1.25f) * (1 - 0.3f * x / 800);
            const float climb = Ease(reach + 80, -80, x);
            // The farthest street lies near 272 on the left, where climb is almost 1, and comes
            // down towards 357 on the right, where climb nears 0. The nearest has near = 1 and
            // stays at 416 all along.
            const float base =
                std::lerp(386.0f, std::lerp(272.0f, 416.0f, near), 0.25f + 0.75f * std::max(climb, near));
            const float height = width * dice.Between(0.8f, 1.3f);
            // Walls go on 26 pixels below the base, behind the next street, so that no gap shows
            // between the rows. The last street ends at its base, and the strip of stone painted
            // afterwards covers its feet.
            PaintHouse(picture, {x, base - height, x + width, base + (street < 4 ? 26 : 0)}, 1 - near * 0.8f, light,
                       dice);
            x += width * dice.Between(1.0f, 1.2f);
            if (street > 0 && dice.Chance(0.45f))
            {
                PaintTree(picture, {x + 4, base + 4}, size * dice.Between(0.7f, 1.0f), dark, bright, dice);
                x += size * 0.22f;
            }
        }
    }
    picture.Fill(Path::Polygon({{-10, 410}, {820, 408}, {884, 402}, {884, 412}, {820, 421}, {-10, 428}}),
                 Brush([&light](float x, float y) {
                     return Mix(light.Tone(Hex(0x948C98), 0.5f + (Noise(x / 9, y / 4, 3) - 0.5f) * 0.3f), light.side,
                                0.12f);
                 }));
}

void PaintCliffs(Picture& picture, const Daylight& light)
{
    const Path land = Path()
                          .MoveTo(kWidth + 10, 150)
                          .CurveTo(2280, 168, 2190, 196, 2080, 214)
                          .CurveTo(1960, 232, 1860, 262, 1760, 270)
                          .CurveTo(1690, 276, 1640, 280, 1604, 300)
                          .CurveTo(1574, 318, 1560, 372, 1500, 392)
                          .LineTo(1500, 420)
                          .LineTo(kWidth + 10, 424);
    picture.Fill(land, Brush([&light](float x, float y) {
                     // Layers of stone that lean a little, broken by upright clefts.
                     const float rim = 296 - 142 * Ease(1560, 2420, x);
                     // A layer is long and thin and rises 7 pixels for every 100 to the right,
                     // since y + x * 0.07 stays the same along it.
                     const float layer = Cloudy(x / 260, (y + x * 0.07f) / 11, 4, 5);
                     const float cleft = Ease(0.60f, 0.74f, Cloudy(x / 13, y / 150, 3, 7));
                     const float lit = 0.62f + 0.34f * layer - 0.13f * cleft - 0.20f * Ease(340, 410, y);
                     const Color stone = light.Tone(Mix(Hex(0x9C8F90), Hex(0xE4D2BC), layer), lit, 0.2f);
                     const float tuft = Cloudy(x / 10, y / 5, 3, 6);
                     const Color turf = light.Tone(Mix(Hex(0x6A9258), Hex(0xB4CC80), tuft), 0.9f, 0.15f);
                     // The grass ends in a ragged edge. At x = 1560 rim is 296; with tuft at 0.5
                     // the turf is full above 329 and gone below 357.
                     return Mix(Mix(stone, turf, Ease(rim + 44 + 34 * tuft, rim + 16 + 34 * tuft, y)), light.side,
                                Ease(2000, 1560, x) * 0.14f);
                 }),
                 1);
    PaintTower(picture, {1716, 282}, 216, light, false);
    Dice dice(5);
    PaintHouse(picture, {1768, 238, 1828, 276}, 0.2f, light, dice);
    const Color dark = light.Tone(Hex(0x2F5848), 0.45f, 0.1f);
    const Color bright = light.Tone(Hex(0x86AC78), 0.9f, 0.1f);
    for (int row = 0; row < 3; ++row)
        for (float x = 1930; x < kWidth + 30; x += dice.Between(16, 34))
        {
            // Rows go from back to front, each 20 pixels lower and with taller trees. The first
            // climbs from 250 to 162 along the slope. The Ease in the height keeps the trees small
            // where the forest begins.
            const float ground = 250 - 88 * Ease(1880, 2400, x) + static_cast<float>(row) * 20;
            PaintFir(picture, {x, ground},
                     (74 + 22 * static_cast<float>(row)) * dice.Between(0.75f, 1.15f) * Ease(1880, 2060, x), dark,
                     bright, dice);
        }
    for (float x = 1880; x < kWidth + 20; x += dice.Between(12, 26))
        PaintTree(picture, {x, 304 - 92 * Ease(1880, 2400, x)}, dice.Between(24, 40),
                  light.Tone(Hex(0x4A7450), 0.6f, 0.1f), light.Tone(Hex(0xA6C47C), 0.95f, 0.1f), dice);
    // Surf.
    for (float x = 1500; x < kWidth + 10; x += 9)
        picture.Fill(Path::Ellipse({x, ShoreAt(x) - 1}, dice.Between(5, 11), dice.Between(1.2f, 2.6f)),
                     Hex(0xFFFFFF, 0.5f), 1);
}

} // namespace

Picture PaintCoast()
{
    const Daylight& light = kDay;
    Picture picture(kWidth, static_cast<int>(kSceneHeight));
    PaintSky(picture, light, kHorizon);
    PaintFarHills(picture, light);
    PaintCliffs(picture, light);
    PaintHarbour(picture, light);
    std::vector<PointF> sea{{-10, 730}};
    for (float x = -10; x <= kWidth + 10; x += 10)
        sea.push_back({x, ShoreAt(x)});
    sea.push_back({kWidth + 10, 730});
    // ShoreAt also shaped the outline passed here; the two have to agree.
    PaintWater(picture, Path::Polygon(sea), light, kHorizon, ShoreAt);
    // The lower a boat lies, the nearer and larger it is, so they are painted from the highest to
    // the lowest.
    PaintBoat(picture, {1010, 418}, 54, light);
    PaintBoat(picture, {1320, 462}, 92, light);
    PaintBoat(picture, {690, 520}, 150, light);
    PaintBoat(picture, {2040, 560}, 168, light);
    const Color gull = light.Tone(Hex(0xFFFFFF));
    for (const auto& [x, y, span] : {std::array{560.0f, 150.0f, 30.0f},
                                     {1080.0f, 190.0f, 44.0f},
                                     {1170.0f, 236.0f, 30.0f},
                                     {1240.0f, 170.0f, 22.0f},
                                     {1560.0f, 150.0f, 26.0f},
                                     {1890.0f, 120.0f, 34.0f}})
        PaintGull(picture, {x, y}, span, gull);
    return picture;
}

} // namespace sampledata
