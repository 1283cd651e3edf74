/*
 * Paints one harbour view in layers, farthest first, and returns it as a finished Picture.
 * PaintBay lays sky, cape, town, sea and a distant boat, and PaintQuay adds the near boat, the
 * landing and the gulls, so a later layer covers an earlier one. The Daylight handed down sets the
 * colours, and isLit decides whether the lighthouse throws its beams. The public functions at the
 * end choose these two; the side view instead puts a plain wall top in front of the bay. Positions
 * are fixed scene coordinates with y growing downwards.
 */
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <cmath>

// The quay of Minakaze: the town to the left, the cape with its lighthouse to the right, the sea between.

namespace sampledata
{
namespace
{

using namespace paint;

constexpr float kHorizon = 392;

// Where the land meets the water.
float ShoreAt(float x)
{
    // An Ease weight of 0 leaves the line at the horizon, 392, and a weight of 1 lowers it to 444.
    // PaintBay hands this function to PaintWater and also reads it at x 430 for the sea's outline,
    // so a change to the edges here has to be carried over there.
    return kHorizon + 52 * Ease(690, 430, x);
}

// Two beams that widen and fade as they go out, weaker while there is light in the sky.
void PaintBeams(Picture& picture, const Daylight& light)
{
    const float strength = 0.35f + 0.65f * light.stars;
    const PointF lamp{1095, 180};
    for (const float angle : {kPi * 0.965f, kPi * 0.045f})
    {
        // The angles point almost level to the left and to the right, both dipping slightly. The
        // across vector is the direction turned by a right angle, so each beam is 240 wide at
        // distance 1300 but only 6 high at the lamp.
        const PointF far{lamp.x + std::cos(angle) * 1300, lamp.y + std::sin(angle) * 1300};
        const PointF across{-std::sin(angle) * 120, std::cos(angle) * 120};
        picture.Fill(Path::Polygon({{lamp.x, lamp.y - 3},
                                    {far.x + across.x, far.y + across.y},
                                    {far.x - across.x, far.y - across.y},
                                    {lamp.x, lamp.y + 3}}),
                     Brush([=](float x, float y) {
                         const float distance = std::hypot(x - lamp.x, y - lamp.y);
                         // At distance 560 about 37 percent of the strength is left, at the far
                         // end about 10 percent.
                         return Hex(0xFFDF9C, 0.66f * strength * std::exp(-distance / 560));
                     }),
                     10, Blend::Add);
    }
    picture.Glow(lamp, 260, Hex(0xFFC878, 0.5f * strength));
    picture.Glow(lamp, 46, Hex(0xFFEFC0, 0.8f * strength));
}

void PaintCape(Picture& picture, const Daylight& light, bool isLit)
{
    picture.Fill(Path::Blob({{-50, 420}, {60, 376}, {300, 380}, {520, 388}, {700, 391}, {700, 410}, {300, 420}}),
                 light.Tone(Hex(0x8A9A98), 0.6f, 1));
    const Path land = Path()
                          .MoveTo(1290, 250)
                          .CurveTo(1230, 262, 1215, 300, 1160, 306)
                          .CurveTo(1110, 312, 1060, 312, 1035, 330)
                          .CurveTo(1012, 346, 1000, 372, 968, 380)
                          .CurveTo(950, 386, 930, 388, 900, 393)
                          .LineTo(1290, 400);
    picture.Fill(land, Brush([&light](float x, float y) {
                     const float crack = Cloudy(x / 16, y / 44, 4, 5);
                     const float grass = Ease(0.35f, 0.6f, Cloudy(x / 9, y / 6, 3, 6)) * Ease(352, 300, y);
                     const Color stone = light.Tone(Mix(Hex(0x84808E), Hex(0xC8B4A8), Ease(0.45f, 0.75f, crack)),
                                                    0.5f + 0.4f * crack, 0.25f);
                     const Color turf = light.Tone(Mix(Hex(0x6E8A66), Hex(0x9CAE78), crack), 0.7f, 0.25f);
                     return Mix(Mix(stone, turf, grass), light.side, Ease(1200, 900, x) * 0.15f);
                 }));
    // The tower's x is written again as the lamp position in PaintBeams and has to move together
    // with it.
    PaintTower(picture, {1095, 318}, 176, light, isLit);
    picture.Fill(Path::Rectangle({1124, 292, 1166, 312}), light.Tone(Hex(0xEAD8CC), 0.85f, 0.2f));
    picture.Fill(Path::Polygon({{1119, 294}, {1128, 278}, {1162, 278}, {1171, 294}}),
                 light.Tone(Hex(0x96605C), 0.8f, 0.2f));
    picture.Fill(Path::Rectangle({1132, 298, 1139, 306}),
                 Mix(light.Tone(Hex(0x7080A0), 0.6f), Hex(0xFFD58C), light.lamps));
    picture.Glow({1135, 302}, 22, Hex(0xFFC070, 0.5f * light.lamps));
    // The beams add light to what is already painted, so they come after the tower and the land.
    // The town, painted later, covers them where they meet.
    if (isLit)
        PaintBeams(picture, light);
}

void PaintTown(Picture& picture, const Daylight& light)
{
    const Path hill = Path()
                          .MoveTo(-10, 190)
                          .CurveTo(90, 186, 190, 240, 290, 300)
                          .CurveTo(370, 346, 470, 372, 640, 394)
                          .LineTo(640, 450)
                          .LineTo(-10, 470);
    picture.Fill(hill, Brush([&light](float x, float y) {
                     const float tree = Cloudy(x / 14, y / 10, 4, 21);
                     return light.Tone(Mix(Hex(0x56705E), Hex(0x93A47C), tree), 0.35f + 0.5f * tree,
                                       0.5f + Ease(150, 620, x) * 0.5f);
                 }));
    // Houses and trees draw from one Dice in turn, so an added, removed or reordered draw changes
    // the layout of what follows.
    Dice dice(8);
    const Color dark = light.Tone(Hex(0x48665A), 0.45f, 0.3f);
    const Color bright = Mix(light.Tone(Hex(0x8DA873), 0.95f, 0.3f), light.side, 0.15f);
    // Rows go from back to front so that nearer houses cover farther ones. near rises from 0 to 1
    // in steps of 0.25, which takes the row's reach from 250 to 580 and the house size from 34 to
    // 78.
    for (int street = 0; street < 5; ++street)
    {
        const float near = static_cast<float>(street) / 4;
        const float reach = 250 + near * 330;
        const float size = 34 + near * 44;
        for (float x = -30 - dice.Between(0, 20); x < reach;)
        {
            // Houses get narrower to the right: the factor is 0.825 at x 300. As x stays below 580
            // it never drops under 0.66, so the width is positive and the loop ends.
            const float width = size * dice.Between(0.8f, 1.25f) * (1 - 0.35f * x / 600);
            const float climb = Ease(reach + 60, -80, x);
            // The back row follows the hill: with climb 1 its base is 262, with climb 0 it is
            // 362.5, since a quarter of the lift is kept. In the front row near is 1, so each
            // house stands at 442.
            const float base =
                std::lerp(396.0f, std::lerp(262.0f, 442.0f, near), 0.25f + 0.75f * std::max(climb, near));
            const float height = width * dice.Between(0.8f, 1.35f);
            // The first four rows reach 30 below their base so that no gap opens above the next
            // row.
            PaintHouse(picture, {x, base - height, x + width, base + (street < 4 ? 30 : 0)}, 1 - near * 0.9f, light,
                       dice);
            x += width * dice.Between(1.0f, 1.18f);
            // The test on street comes first, so the back row uses no draw here. The tree is
            // painted before the next house, which may overlap it because x moves on by just a
            // fifth of size.
            if (street > 0 && dice.Chance(0.4f))
            {
                PaintTree(picture, {x + 4, base + 4}, size * dice.Between(0.7f, 1.0f), dark, bright, dice);
                x += size * 0.2f;
            }
        }
    }
    const Path wall = Path()
                          .MoveTo(-10, 438)
                          .LineTo(560, 434)
                          .CurveTo(600, 433, 625, 430, 650, 426)
                          .LineTo(652, 433)
                          .CurveTo(620, 441, 590, 445, 560, 447)
                          .LineTo(-10, 457);
    picture.Fill(wall, Brush([&light](float x, float y) {
                     return Mix(light.Tone(Hex(0x8C8490), 0.45f + (Noise(x / 9, y / 4, 3) - 0.5f) * 0.3f), light.side,
                                Ease(0, 640, x) * 0.2f);
                 }));
}

// The landing in front, with a lamp and a boat that is tied up.
void PaintLanding(Picture& picture, const Daylight& light)
{
    const Path deck = Path()
                          .MoveTo(-10, 612)
                          .CurveTo(190, 616, 340, 634, 480, 666)
                          .CurveTo(556, 684, 612, 704, 646, 730)
                          .LineTo(-10, 730);
    picture.Fill(deck, Brush([&light](float x, float y) {
                     const float depth = (y - 600) / 120;
                     // Courses of stone in perspective: depth is 0 at y 600 and 1 at y 720, where
                     // the fifth course ends. The clamp keeps a negative base out of std::pow,
                     // which would give NaN.
                     const float row = std::pow(std::max(depth, 0.0f), 0.8f) * 5;
                     const float column = x / (60 + 70 * depth) + std::floor(row) * 0.5f;
                     // Scaled distance to the nearest course line or upright joint, whichever is
                     // closer. A tenth of a course away gives 1.4, the upper edge of the blend
                     // into the stone colour below.
                     const float joint =
                         std::min(std::abs(row - std::round(row)) * 14, std::abs(column - std::round(column)) * 30);
                     const float tone =
                         Noise(std::floor(column + 0.5f) * 7.3f, std::floor(row + 0.5f) * 3.1f, 77) * 0.4f +
                         Cloudy(x / 7, y / 4, 3, 12) * 0.25f;
                     const Color stone = light.Tone(Mix(Hex(0x9C9496), Hex(0xDCCDBE), tone), 0.42f + 0.5f * tone);
                     return Mix(light.Tone(Hex(0x6A6468), 0.15f), stone, Ease(0.2f, 1.4f, joint));
                 }));
    const std::vector<PointF> rim = Curve({{-10, 614}, {120, 615}, {300, 630}, {480, 668}, {580, 694}, {640, 728}});
    picture.Fill(Path::Stroke(rim, {5, 6, 9}), Mix(light.Tone(Hex(0xD8C8BC), 0.8f), light.side, 0.25f));
    for (std::size_t i = 3; i < rim.size(); i += 4)
        picture.Fill(Path::Stroke({{rim[i].x - 2, rim[i].y - 3}, {rim[i].x + 2, rim[i].y + 4}}, {1.4f}),
                     light.Tone(Hex(0x5A5468), 0.2f));

    PaintLamp(picture, {176, 672}, 305, light);
    picture.Fill(Path::Ellipse({262, 690}, 190, 34), Hex(0xFFB870, 0.16f * light.lamps), 40);

    const auto round = [&light](float left, float right, const Color& color) {
        return Linear(
            {left, 0}, {right, 0},
            {light.Tone(color, 0.5f), light.Tone(color, 0.35f), Mix(light.Tone(color, 0.9f), light.side, 0.25f)});
    };
    picture.Fill(Path::Ellipse({452, 700}, 30, 8), light.shadow.Faded(0.7f), 5);
    picture.Fill(Path::Rectangle({438, 654, 464, 702}, 6), round(438, 464, Hex(0x77707E)));
    picture.Fill(Path::Rectangle({432, 648, 470, 662}, 6), round(432, 470, Hex(0x9A909A)));
    const Color rope = Hex(0xE8CFA8);
    for (int i = 0; i < 3; ++i)
    {
        const float y = 672.0f + static_cast<float>(i) * 6;
        picture.Fill(Path::Stroke(Curve({{436, y}, {451, y + 5}, {466, y - 1}}), {4.6f, 5, 4.6f}),
                     round(430, 466, rope));
    }
    // The mooring line ends at 571, 560, by the boat that PaintQuay has painted before calling
    // this function, so the two have to move together.
    picture.Fill(Path::Stroke(Curve({{464, 676}, {510, 690}, {548, 640}, {571, 560}}), {3.2f, 2.6f, 1.6f}),
                 light.Tone(rope, 0.75f));
}

// The sea with the town and the cape, without what stands in front.
Picture PaintBay(const Daylight& light, bool isLit)
{
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    PaintSky(picture, light, kHorizon);
    PaintCape(picture, light, isLit);
    PaintTown(picture, light);
    // Covers the lower ends of the hill and the cape, so it has to be filled after them. The curve
    // brings the shore from its height at x 430 back to the horizon at x 700.
    const Path sea = Path()
                         .MoveTo(-10, 450)
                         .LineTo(430, ShoreAt(430))
                         .CurveTo(540, ShoreAt(430), 600, kHorizon, 700, kHorizon)
                         .LineTo(1290, kHorizon)
                         .LineTo(1290, 730)
                         .LineTo(-10, 730);
    PaintWater(picture, sea, light, kHorizon, ShoreAt);
    picture.Fill(Path::Rectangle({640, kHorizon - 1, kSceneWidth, kHorizon + 2}),
                 light.glow.Faded(0.35f * light.glowStrength), 2);
    PaintBoat(picture, {742, 470}, 74, light);
    return picture;
}

// isLit stays false for the plain day, evening and night views, so the night quay shows no beams;
// PaintLightReturns is the same night with them.
Picture PaintQuay(const Daylight& light, bool isLit = false)
{
    Picture picture = PaintBay(light, isLit);
    PaintBoat(picture, {664, 590}, 190, light);
    PaintLanding(picture, light);
    const Color gull = light.Tone(Hex(0xFFFFFF), 0.9f);
    // No gulls fly once stars reaches 1. One entry has to name std::array, because an element type
    // cannot be deduced from bare braces alone.
    if (light.stars < 1)
        for (const auto& [x, y, span] : {std::array{620.0f, 178.0f, 34.0f},
                                         {690.0f, 212.0f, 24.0f},
                                         {560.0f, 236.0f, 18.0f},
                                         {930.0f, 250.0f, 16.0f}})
            PaintGull(picture, {x, y}, span, gull);
    return picture;
}

} // namespace

Picture PaintQuayDay()
{
    return PaintQuay(kDay);
}

Picture PaintQuayEvening()
{
    return PaintQuay(kEvening);
}

Picture PaintQuayNight()
{
    return PaintQuay(kNight);
}

Picture PaintQuaySide()
{
    // Calling PaintBay directly leaves out the landing, the near boat and the gulls.
    Picture picture = PaintBay(kEvening, true);
    picture.Fill(Path::Rectangle({-10, 630, 1290, 730}), Brush([](float x, float y) {
                     // Distance in pixels to the nearest joint, one every 96: x 100 gives 4,
                     // beyond the 2.2 where the joint colour ends.
                     const float joint = std::abs(x / 96 - std::round(x / 96)) * 96;
                     const float stone = Cloudy(x / 20, y / 8, 4, 12);
                     const Color top = kEvening.Tone(Mix(Hex(0x9C9496), Hex(0xDCCDBE), stone), 0.45f + 0.4f * stone);
                     return Mix(Mix(kEvening.shadow, top, Ease(0.2f, 2.2f, joint)), kEvening.side,
                                0.5f * Ease(642, 630, y));
                 }));
    return picture;
}

Picture PaintLightReturns()
{
    return PaintQuay(kNight, true);
}

} // namespace sampledata
