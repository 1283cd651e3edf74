#include "sampledata/art/Pictures.h"
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <cmath>

// The lighthouse on the cape: outside by day, in the night when it went dark, and its stairs.

namespace sampledata
{
namespace
{

using namespace paint;

constexpr float kHorizon = 430;

Picture PaintSeaside(const Daylight& light)
{
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    PaintSky(picture, light, kHorizon);
    picture.Fill(Path::Blob({{700, 440}, {860, 408}, {1060, 400}, {1300, 384}, {1340, 450}}),
                 light.Tone(Hex(0x7F9A92), 0.7f, 1));
    PaintWater(picture, Path::Rectangle({-10, kHorizon, 1290, 730}), light, kHorizon, [](float) { return kHorizon; });
    return picture;
}

// The top of the cape: grass with the path to the door.
void PaintMeadow(Picture& picture, const Daylight& light)
{
    const Path cliff = Path()
                           .MoveTo(-20, 470)
                           .CurveTo(200, 448, 520, 452, 760, 500)
                           .CurveTo(880, 524, 930, 600, 1010, 640)
                           .CurveTo(1060, 664, 1080, 700, 1090, 740)
                           .LineTo(-20, 740);
    picture.Fill(cliff, Brush([&light](float x, float y) {
                     const float stone = Cloudy(x / 22, y / 60, 4, 5);
                     return light.Tone(Mix(Hex(0x77707C), Hex(0xC9B7AA), stone), 0.35f + 0.5f * stone);
                 }));
    const Path grass = Path()
                           .MoveTo(-20, 470)
                           .CurveTo(200, 448, 520, 452, 750, 498)
                           .CurveTo(850, 522, 862, 580, 900, 612)
                           .CurveTo(930, 640, 900, 690, 930, 740)
                           .LineTo(-20, 740);
    picture.Fill(grass, Brush([&light](float x, float y) {
                     const float near = Ease(450, 730, y);
                     const float tuft = Cloudy(x / (18 + 50 * near), y / (5 + 14 * near), 4, 41);
                     const Color green = light.Tone(Mix(Hex(0x5E8A50), Hex(0xBFD080), tuft), 0.5f + 0.5f * tuft);
                     return Mix(green, light.side, 0.12f * (1 - near));
                 }),
                 2);
    const Path path = Path()
                          .MoveTo(362, 500)
                          .CurveTo(420, 540, 560, 560, 520, 610)
                          .CurveTo(490, 650, 380, 670, 350, 740)
                          .LineTo(640, 740)
                          .CurveTo(640, 690, 680, 640, 660, 590)
                          .CurveTo(640, 540, 470, 530, 398, 498);
    picture.Fill(path, Brush([&light](float x, float y) {
                     return light.Tone(Mix(Hex(0xB09A78), Hex(0xEEDDBC), Cloudy(x / 30, y / 9, 4, 42)), 0.8f);
                 }),
                 10);
    Dice dice(21);
    for (int i = 0; i < 120; ++i)
    {
        const float near = std::sqrt(dice.Next());
        const PointF foot{dice.Between(-10, 860), 490 + near * 240};
        if (foot.x > 330 - near * 60 && foot.x < 690)
            continue;
        PaintGrass(picture, foot, 10 + 34 * near, light.Tone(Hex(0x47703F), 0.6f), light.Tone(Hex(0xBFD27C)), dice);
        if (dice.Chance(0.35f))
            picture.Fill(Path::Ellipse({foot.x, foot.y - 10 - 26 * near}, 1.5f + 2.5f * near, 1.5f + 2.5f * near),
                         light.Tone(dice.Chance(0.5f) ? Hex(0xFFFFFF) : Hex(0xFFC8D4)));
    }
}

// Seen from the gallery's height: the tower runs out of the picture.
Picture PaintDarkLamp(const Daylight& light)
{
    Picture picture = PaintSeaside(light);
    PaintTower(picture, {420, 1010}, 960, light, false);
    picture.Fill(Hex(0x060A22, 0.18f));
    return picture;
}

} // namespace

Picture PaintLighthouse()
{
    Picture picture = PaintSeaside(kDay);
    PaintMeadow(picture, kDay);
    picture.Fill(Path::Ellipse({430, 512}, 150, 16), kDay.shadow.Faded(0.45f), 14);
    PaintTower(picture, {378, 512}, 500, kDay, false);
    // The door, and the keeper's cottage.
    picture.Fill(Path::Rectangle({358, 452, 398, 511}, 20), kDay.Tone(Hex(0x8A5A4C), 0.5f));
    picture.Fill(Path::Rectangle({363, 457, 393, 511}, 16), kDay.Tone(Hex(0xB67A58), 0.8f));
    Dice dice(2);
    for (int i = 0; i < 16; ++i)
        PaintGrass(picture, {dice.Between(318, 440), dice.Between(512, 518)}, dice.Between(10, 20),
                   kDay.Tone(Hex(0x47703F), 0.6f), kDay.Tone(Hex(0xA8C468)), dice);
    PaintHouse(picture, {96, 420, 226, 500}, 0.1f, kDay, dice);
    PaintTree(picture, {262, 506}, 96, kDay.Tone(Hex(0x48704E), 0.6f), kDay.Tone(Hex(0xB4CC80)), dice);
    for (const auto& [x, y, span] :
         {std::array{640.0f, 150.0f, 46.0f}, {720.0f, 206.0f, 32.0f}, {560.0f, 250.0f, 22.0f}, {980.0f, 300.0f, 18.0f}})
        PaintGull(picture, {x, y}, span, kDay.Tone(Hex(0xFFFFFF)));
    PaintBoat(picture, {1010, 520}, 60, kDay);
    return picture;
}

Picture PaintDarkLight()
{
    return PaintDarkLamp(kDusk);
}

Picture PaintLighthouseNight()
{
    return PaintDarkLamp(kNight);
}

Picture PaintLighthouseStairs()
{
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    const PointF window{900, 190};
    // The round wall: bricks grow narrow towards the sides.
    picture.Fill(Brush([=](float x, float y) {
        const float around = std::asin(std::clamp((x - 640) / 760, -1.0f, 1.0f));
        const float depth = std::cos(around);
        const float row = (y - 40 * depth) / 30;
        const float column = around * 9 + std::floor(row) * 0.5f;
        const float joint = std::min(std::abs(row - std::round(row)) * 10, std::abs(column - std::round(column)) * 24);
        const float tone = Noise(std::floor(column + 0.5f) * 5.1f, std::floor(row + 0.5f) * 3.7f, 8) * 0.4f +
                           Cloudy(x / 12, y / 10, 4, 9) * 0.5f;
        const float lit = std::exp(-std::hypot((x - window.x + 120) / 420, (y - window.y - 130) / 330));
        const Color brick = Mix(Hex(0x6C6276), Hex(0xD9C9B8), tone);
        return Mix(Hex(0x231F36), Mix(Mix(brick, Hex(0x4A4258), 0.6f), brick, Ease(0.15f, 1.0f, joint)),
                   0.25f + 0.35f * depth + 0.45f * lit);
    }));
    // The window: sky, and light that falls in.
    picture.Fill(Path::Rectangle({850, 88, 950, 300}, 50), Hex(0x4B4258));
    const Path pane = Path::Rectangle({864, 102, 938, 290}, 37);
    picture.Fill(pane, Brush([](float x, float y) { return SkyAt(kNight, 330, x * 3 - 1800, y + 30); }));
    picture.Fill(Path::Rectangle({898, 102, 903, 290}), Hex(0x5A4E60));
    picture.Fill(Path::Rectangle({864, 196, 938, 201}), Hex(0x5A4E60));
    picture.Fill(Path::Polygon({{866, 110}, {936, 110}, {560, 760}, {250, 760}}),
                 Vertical(100, 760, {Hex(0xC8D8FF, 0.16f), Hex(0xC8D8FF, 0.02f)}), 26, Blend::Add);

    // The stair winds around the column; the steps behind it come first, the highest over the lower ones.
    const PointF axis{640, 0};
    const auto step = [&](int number) {
        const float turn = static_cast<float>(number) * 2 * kPi / 18 + 0.5f;
        const float next = turn + 2 * kPi / 18 * 1.04f;
        const float y = 800 - static_cast<float>(number) * 23;
        const auto at = [&](float angle, float radius, float lift) {
            return PointF{axis.x + std::cos(angle) * radius, y + std::sin(angle) * radius * 0.30f - lift};
        };
        const float toWindow = 0.5f + 0.5f * std::cos(turn + 0.6f);
        const Color top = Mix(Hex(0x6A5A60), Hex(0xF0DCBC), 0.25f + 0.55f * toWindow);
        picture.Fill(Path::Polygon({at(turn, 40, 0), at(turn, 430, 0), at(next, 430, 0), at(next, 40, 0),
                                    at(next, 40, -26), at(next, 430, -26), at(turn, 430, -26), at(turn, 40, -26)}),
                     Mix(top, Hex(0x2B2438), 0.72f));
        picture.Fill(Path::Polygon({at(turn, 430, 0), at(next, 430, 0), at(next, 430, -26), at(turn, 430, -26)}),
                     Mix(top, Hex(0x2B2438), 0.5f));
        picture.Fill(Path::Polygon({at(turn, 40, 0), at(turn, 430, 0), at(turn, 430, -26), at(turn, 40, -26)}),
                     Mix(top, Hex(0x2B2438), 0.6f));
        picture.Fill(
            Path::Polygon({at(turn, 40, 0), at(turn, 430, 0), at(next, 430, 0), at(next, 40, 0)}),
            Brush([=](float px, float py) { return Mix(top, Hex(0x8A7468), Cloudy(px / 40, py / 5, 3, 4) * 0.35f); }));
    };
    const auto isBehind = [](int number) { return std::sin(static_cast<float>(number) * 2 * kPi / 18 + 0.67f) < 0; };
    for (int number = 0; number < 40; ++number)
        if (isBehind(number))
            step(number);
    picture.Fill(Path::Rectangle({596, -10, 684, 740}), Brush([](float x, float y) {
                     const float around = (x - 640) / 44;
                     return Mix(Hex(0x2E2740), Mix(Hex(0xB9A89C), Hex(0xE8D8C4), Cloudy(x / 9, y / 26, 4, 6)),
                                0.25f + 0.7f * Ease(-0.9f, 0.75f, around) * Ease(1.25f, 0.6f, around));
                 }));
    for (int number = 0; number < 40; ++number)
        if (!isBehind(number))
            step(number);
    picture.Fill(Hex(0x989CD0), Blend::Multiply);
    picture.Fill(Brush([](float x, float y) {
        return Hex(0x14102A, 0.55f * Ease(420, 780, std::hypot((x - 700) * 0.9f, (y - 330) * 1.35f)));
    }));
    return picture;
}

} // namespace sampledata
