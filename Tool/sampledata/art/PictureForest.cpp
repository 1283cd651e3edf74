#include "sampledata/art/Pictures.h"
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <cmath>

// The forest of the stone keepers: tall firs, moss, and stones that look back.

namespace sampledata
{
namespace
{

using namespace paint;

// Green twilight under the firs.
const Daylight kShade{
    .sky = {{0.0f, Hex(0x2E5A58)}, {0.5f, Hex(0x8FBC96)}, {1.0f, Hex(0xF2F0C4)}},
    .cloudShade = {},
    .cloudLight = {},
    .sun = {655, 190},
    .glow = Hex(0xFFF7CE),
    .glowStrength = 0.9f,
    .ambient = Hex(0xCDE3C6),
    .shadow = Hex(0x10282C),
    .side = Hex(0xF4F0B8),
    .air = Hex(0xA9CFA8),
    .deepFar = Hex(0x2E5A58),
    .deepNear = Hex(0x12302F),
};

const Color kNeedleDark = Hex(0x17383A);
const Color kNeedleBright = Hex(0x6E9C5E);

Color FarLight(float x, float y)
{
    const float distance = std::hypot((x - kShade.sun.x) / 1.25f, y - kShade.sun.y - 60);
    const Color light =
        Gradient{{0.0f, Hex(0xFFFBDC)}, {0.25f, Hex(0xE3EDB8)}, {0.6f, Hex(0x8DBB94)}, {1.0f, Hex(0x3D6F68)}}.At(
            distance / 620);
    return Mix(light, Hex(0xFFFFF0), (Cloudy(x / 120, y / 70, 3, 71) - 0.5f) * 0.25f);
}

// Rows of firs from far to near; `gap` is kept free around the middle.
void PaintFirs(Picture& picture, float horizon, float gap, Dice& dice)
{
    for (int row = 0; row < 4; ++row)
    {
        const float near = static_cast<float>(row) / 3;
        const float haze = 0.82f - 0.66f * near;
        const Color dark = Mix(kNeedleDark, kShade.air, haze);
        const Color bright = Mix(kNeedleBright, Hex(0xDDE8B4), haze);
        for (float x = -60; x < kSceneWidth + 60; x += (46 + 70 * near) * dice.Between(0.7f, 1.3f))
        {
            if (std::abs(x - kShade.sun.x) < gap * (0.55f + near * 0.9f))
                continue;
            PaintFir(picture, {x, horizon + 10 + near * 60 + dice.Between(-6, 8)},
                     (300 + near * 330) * dice.Between(0.85f, 1.2f), dark, bright, dice);
        }
        // Bushes at their feet, and mist between the rows.
        for (float x = -40; x < kSceneWidth + 40; x += 26 + 20 * near)
            if (std::abs(x - kShade.sun.x) > gap * (0.5f + near * 0.8f))
                picture.Fill(
                    Path::Ellipse({x + dice.Between(-9, 9), horizon + 16 + near * 44}, 30 + 26 * near, 14 + 16 * near),
                    Mix(dark, bright, dice.Between(0.05f, 0.3f)), 7);
        picture.Fill(Path::Rectangle({-100, horizon - 70 + near * 50, kSceneWidth + 100, horizon + 60 + near * 60}),
                     Hex(0xDCEBC4, 0.20f * (1 - near)), 60);
    }
}

void PaintBigTrunk(Picture& picture, float x, float width, float lean)
{
    const Path trunk =
        Path()
            .MoveTo(x - width * 0.5f + lean, -20)
            .CurveTo(x - width * 0.45f + lean * 0.5f, 300, x - width * 0.55f, 560, x - width * 1.0f, 740)
            .LineTo(x + width * 1.0f, 740)
            .CurveTo(x + width * 0.6f, 560, x + width * 0.45f + lean * 0.5f, 300, x + width * 0.5f + lean, -20);
    const float lit = x < kShade.sun.x ? 1.0f : -1.0f; // the side towards the clearing
    picture.Fill(trunk, Brush([=](float px, float py) {
                     const float u = (px - x - lean * (1 - py / 720)) / width;
                     const float bark = Cloudy(px / 7 + 3 * Noise(px / 30, py / 60, 3), py / 60, 4, 15);
                     const Color wood =
                         Mix(Hex(0x13201F), Hex(0x59503E), Ease(0.3f, 0.75f, bark) * (0.55f + 0.45f * u * lit));
                     const float edge = Ease(0.22f, 0.52f, u * lit) * (0.4f + bark * 0.6f);
                     const float moss =
                         Ease(0.40f, 0.85f, Cloudy(px / 12, py / 26, 4, 19) * 0.8f + Ease(200, 760, py) * 0.35f);
                     return Mix(Mix(wood, Hex(0x47692F), moss * 0.7f), Hex(0xD9DD9C), edge * 0.45f);
                 }));
}

void PaintGround(Picture& picture, float horizon, const Path* path)
{
    const Path ground = Path()
                            .MoveTo(-20, horizon + 30)
                            .CurveTo(250, horizon + 24, 480, horizon + 10, 655, horizon)
                            .CurveTo(830, horizon + 10, 1050, horizon + 20, 1300, horizon + 34)
                            .LineTo(1300, 740)
                            .LineTo(-20, 740);
    const auto moss = [=](float x, float y) {
        const float depth = (y - horizon) / (kSceneHeight - horizon);
        const float distance = 1 / (std::max(depth, 0.0f) + 0.08f);
        const float tuft = Cloudy((x - 640) * distance / 60, distance * 16, 4, 25);
        const float open = std::exp(-std::abs(x - kShade.sun.x) / (220 + 300 * depth));
        const Color green = Mix(Hex(0x1D3F30), Hex(0x8CA752), (0.22f + 0.55f * tuft) * (0.5f + 0.5f * open));
        return Mix(green, Hex(0xD8E2A4), (1 - depth) * 0.42f * (0.3f + open));
    };
    picture.Fill(ground, Brush(moss), 3);
    if (path)
        picture.Fill(*path, Brush([=](float x, float y) {
            const float depth = (y - horizon) / (kSceneHeight - horizon);
            const float distance = 1 / (std::max(depth, 0.0f) + 0.08f);
            const float earth = Cloudy((x - 640) * distance / 80, distance * 20, 4, 28);
            return Mix(Mix(Hex(0x4A4A36), Hex(0xB9A878), earth), Hex(0xF2EBC0), (1 - depth) * 0.55f);
        }),
                     14);
}

void PaintSunbeams(Picture& picture, Dice& dice)
{
    for (int i = 0; i < 9; ++i)
    {
        const float top = 380 + dice.Between(0, 620);
        const float foot = kShade.sun.x + (top - kShade.sun.x) * 1.6f - 160;
        const float width = dice.Between(14, 46);
        picture.Fill(
            Path::Polygon({{top, -40}, {top + width, -40}, {foot + width * 2.6f, 610}, {foot, 610}}),
            Vertical(0, 610, {{0.0f, Hex(0xFFF2B0, 0.10f)}, {0.6f, Hex(0xFFF0B0, 0.075f)}, {1.0f, Hex(0xFFF6C0, 0)}}),
            22, Blend::Add);
    }
}

// The story comes here after dark: the beams are the moon's, and fireflies are out.
void LetNightFall(Picture& picture, Dice& dice)
{
    FallNight(picture);
    for (int i = 0; i < 70; ++i)
        picture.Glow({dice.Between(180, 1100), dice.Between(250, 660)}, dice.Between(3, 9),
                     Hex(0xF0FFA0, dice.Between(0.2f, 0.9f)));
}

void PaintUndergrowth(Picture& picture, Dice& dice, float keepFree)
{
    for (int i = 0; i < 170; ++i)
    {
        const float near = std::sqrt(dice.Next());
        const PointF foot{dice.Between(-20, kSceneWidth + 20), 500 + near * 240};
        if (std::abs(foot.x - 640) < keepFree * (0.4f + near))
            continue;
        PaintGrass(picture, foot, 12 + 52 * near, Mix(Hex(0x142E28), Hex(0x3A6038), 1 - near),
                   Mix(Hex(0x4E7A3C), Hex(0xB4C46C), 1 - near), dice);
    }
}

// With some blades of grass before its foot.
void PaintMossyStone(Picture& picture, PointF foot, float height, Face face, Dice& dice)
{
    PaintStone(picture, foot, height, face, kShade, dice);
    for (int i = 0; i < 9; ++i)
        PaintGrass(picture,
                   {foot.x + height * dice.Between(-0.45f, 0.45f), foot.y + height * dice.Between(0.01f, 0.06f)},
                   height * dice.Between(0.10f, 0.2f), Hex(0x23452F), Hex(0x9DB45C), dice);
}

Picture Clearing(float gap, float horizon, const Path* path, Dice& dice)
{
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    picture.Fill(Brush(FarLight));
    PaintFirs(picture, horizon, gap, dice);
    PaintGround(picture, horizon, path);
    return picture;
}

} // namespace

Picture PaintForest()
{
    Dice dice(3);
    const Path path = Path()
                          .MoveTo(648, 452)
                          .CurveTo(700, 470, 760, 492, 700, 530)
                          .CurveTo(620, 570, 430, 610, 380, 740)
                          .LineTo(960, 740)
                          .CurveTo(930, 640, 830, 580, 820, 530)
                          .CurveTo(810, 490, 720, 468, 662, 452);
    Picture picture = Clearing(86, 452, &path, dice);
    PaintUndergrowth(picture, dice, 330);
    PaintMossyStone(picture, {300, 560}, 110, Face::Asleep, dice);
    PaintMossyStone(picture, {372, 548}, 56, Face::None, dice);
    PaintMossyStone(picture, {958, 542}, 84, Face::Asleep, dice);
    PaintSunbeams(picture, dice);
    PaintBigTrunk(picture, 96, 62, -14);
    PaintBigTrunk(picture, 1192, 78, 20);
    LetNightFall(picture, dice);
    return picture;
}

Picture PaintStoneRing()
{
    Dice dice(5);
    Picture picture = Clearing(300, 430, nullptr, dice);
    // Seven places on a ring; the one in front has lost its stone.
    const PointF center{640, 548};
    picture.Fill(Path::Ellipse(center, 330, 92), Hex(0xE8EBAE, 0.20f), 60);
    PaintUndergrowth(picture, dice, 420);
    for (const int place : {3, 4, 2, 5, 1, 6})
    {
        const float angle = kPi / 2 + static_cast<float>(place) * 2 * kPi / 7;
        const PointF foot{center.x + std::cos(angle) * 380, center.y + std::sin(angle) * 104};
        PaintMossyStone(picture, foot, 96 + (foot.y - 444) * 0.62f, Face::Asleep, dice);
    }
    picture.Fill(Path::Ellipse({center.x, center.y + 108}, 62, 20), Hex(0x241F18, 0.85f), 8);
    picture.Fill(Path::Ellipse({center.x, center.y + 113}, 50, 13), Hex(0x5C4B34, 0.8f), 6);
    PaintSunbeams(picture, dice);
    LetNightFall(picture, dice);
    return picture;
}

namespace
{

Picture PaintFaces(Face face)
{
    Dice dice(11);
    Picture picture = Clearing(200, 420, nullptr, dice);
    PaintUndergrowth(picture, dice, 0);
    FallNight(picture);
    PaintMossyStone(picture, {640, 560}, 260, face, dice);
    PaintMossyStone(picture, {250, 640}, 400, face, dice);
    PaintMossyStone(picture, {1040, 650}, 430, face, dice);
    picture.Fill(Hex(0xB4C4F0), Blend::Multiply);
    return picture;
}

} // namespace

Picture PaintStoneFaces()
{
    return PaintFaces(Face::Asleep);
}

Picture PaintOpenEyes()
{
    return PaintFaces(Face::Awake).WithoutSame(PaintFaces(Face::Asleep));
}

} // namespace sampledata
