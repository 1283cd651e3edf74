/*
 * Paints the forest pictures on one plan: Clearing lays down light, firs and ground, undergrowth
 * follows, night falls over the wood, and the stones come after that in colours of their own. Each
 * picture starts its dice with a fixed seed and hands them by reference from helper to helper, so
 * one more draw changes what is painted after it. Pictures that show one place in two states come
 * from one function with a flag or a face, which keeps the wood around them the same.
 */
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <array>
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
    // The light is centred 60 pixels below the sun, at (655, 250), and stretched sideways: it
    // reaches its darkest colour 620 pixels below that point, but 775 beside it.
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
        // Far rows fade into the air: haze falls from 0.82 for the first row to 0.16 for the last.
        const float haze = 0.82f - 0.66f * near;
        const Color dark = Mix(kNeedleDark, kShade.air, haze);
        const Color bright = Mix(kNeedleBright, Hex(0xDDE8B4), haze);
        for (float x = -60; x < kSceneWidth + 60; x += (46 + 70 * near) * dice.Between(0.7f, 1.3f))
        {
            // The opening widens towards the viewer: with a gap of 86, the far row stays 47 pixels
            // away from the middle, the near one 125. The step in the loop's head still moves x
            // on, so leaving out a tree does not stall the loop.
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
        // Each veil lies over its own row and those behind it, so the farthest firs get all of
        // them; the last one has no opacity left.
        picture.Fill(Path::Rectangle({-100, horizon - 70 + near * 50, kSceneWidth + 100, horizon + 60 + near * 60}),
                     Hex(0xDCEBC4, 0.20f * (1 - near)), 60);
    }
}

// `x` is the middle of the trunk at its foot, where it is twice `width` across; at the top it is
// `width` across and moved by `lean`.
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
                     // The place across the trunk, 0 on its middle line. The lean is taken out
                     // first: with x = 96 and lean = -14, the middle is at px = 82 for py = 0 and
                     // at 96 for py = 720.
                     const float u = (px - x - lean * (1 - py / 720)) / width;
                     // A second noise shifts the first sideways, so the grooves wind instead of
                     // running straight down.
                     const float bark = Cloudy(px / 7 + 3 * Noise(px / 30, py / 60, 3), py / 60, 4, 15);
                     const Color wood =
                         Mix(Hex(0x13201F), Hex(0x59503E), Ease(0.3f, 0.75f, bark) * (0.55f + 0.45f * u * lit));
                     // Light catches one side only: u * lit is positive towards the clearing and
                     // negative on the other side, where this is 0.
                     const float edge = Ease(0.22f, 0.52f, u * lit) * (0.4f + bark * 0.6f);
                     const float moss =
                         Ease(0.40f, 0.85f, Cloudy(px / 12, py / 26, 4, 19) * 0.8f + Ease(200, 760, py) * 0.35f);
                     return Mix(Mix(wood, Hex(0x47692F), moss * 0.7f), Hex(0xD9DD9C), edge * 0.45f);
                 }));
}

// `path` may be null, and then there is moss everywhere. It is read during the call only.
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
        // Perspective: this is 12.5 at the horizon and about 0.93 at the lower border, so tufts
        // shrink as they get farther away. The soft edge may reach above the horizon, where depth
        // is negative; max keeps the divisor above zero there.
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
        // The beams spread towards the ground and are shifted to the left: a top at 380 has its
        // foot at 55, one at 655 has it at 495, and one at 1000 at 1047.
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
    // Night has to come before the fireflies, or it would change their light along with everything
    // else.
    FallNight(picture);
    for (int i = 0; i < 70; ++i)
        picture.Glow({dice.Between(180, 1100), dice.Between(250, 660)}, dice.Between(3, 9),
                     Hex(0xF0FFA0, dice.Between(0.2f, 0.9f)));
}

void PaintUndergrowth(Picture& picture, Dice& dice, float keepFree)
{
    for (int i = 0; i < 170; ++i)
    {
        // The root draws the grass to the front: half of it gets a value above 0.7.
        const float near = std::sqrt(dice.Next());
        const PointF foot{dice.Between(-20, kSceneWidth + 20), 500 + near * 240};
        // The free strip widens towards the viewer: for 330 it goes from 132 to 462 pixels on
        // either side. With 0 nothing is left out.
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

// The ground comes after the firs because it covers their feet and those of the bushes. `dice` is
// the caller's, and goes on from here with whatever the caller paints next.
Picture Clearing(float gap, float horizon, const Path* path, Dice& dice)
{
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    picture.Fill(Brush(FarLight));
    PaintFirs(picture, horizon, gap, dice);
    PaintGround(picture, horizon, path);
    return picture;
}

// By moonlight, with more of it than the trees get.
const Daylight kMoonlit{
    .sky = {{0.0f, Hex(0x0A1030)}, {1.0f, Hex(0x46598A)}},
    .cloudShade = {},
    .cloudLight = {},
    .sun = {655, 120},
    .glow = Hex(0xAFC4EE),
    .ambient = Hex(0x9CB2E4),
    .shadow = Hex(0x121C3C),
    .side = Hex(0xB4C8F0),
    .air = Hex(0x42588C),
    .deepFar = Hex(0x223262),
    .deepNear = Hex(0x0A1233),
};

// For stones painted after LetNightFall: kMoonlit already holds night colours, and before that
// call they would be darkened twice.
void PaintMoonlitStone(Picture& picture, PointF foot, float height, Face face, Dice& dice)
{
    PaintStone(picture, foot, height, face, kMoonlit, dice);
    for (int i = 0; i < 9; ++i)
        PaintGrass(picture,
                   {foot.x + height * dice.Between(-0.45f, 0.45f), foot.y + height * dice.Between(0.01f, 0.06f)},
                   height * dice.Between(0.08f, 0.18f), Hex(0x1C3848), Hex(0x6C94A0), dice);
}

} // namespace

Picture PaintForest()
{
    Dice dice(3);
    // The way is 14 pixels wide at its far end and 580 at the near one.
    const Path path = Path()
                          .MoveTo(648, 452)
                          .CurveTo(700, 470, 760, 492, 700, 530)
                          .CurveTo(620, 570, 430, 610, 380, 740)
                          .LineTo(960, 740)
                          .CurveTo(930, 640, 830, 580, 820, 530)
                          .CurveTo(810, 490, 720, 468, 662, 452);
    Picture picture = Clearing(86, 452, &path, dice);
    PaintUndergrowth(picture, dice, 330);
    PaintSunbeams(picture, dice);
    PaintBigTrunk(picture, 96, 62, -14);
    PaintBigTrunk(picture, 1192, 78, 20);
    LetNightFall(picture, dice);
    // On each side the stones go from far to near, so that a nearer one may overlap the one behind
    // it.
    for (const auto& [x, y, height] : {std::array{462.0f, 478.0f, 62.0f},
                                       {372.0f, 488.0f, 96.0f},
                                       {238.0f, 504.0f, 148.0f},
                                       {876.0f, 480.0f, 58.0f},
                                       {952.0f, 490.0f, 88.0f},
                                       {1070.0f, 506.0f, 136.0f}})
        PaintMoonlitStone(picture, {x, y}, height, Face::Asleep, dice);
    return picture;
}

namespace
{

void PaintFlower(Picture& picture, PointF center, float size, const Color& color)
{
    for (int petal = 0; petal < 5; ++petal)
    {
        // The quarter turn back puts the first petal on top, as y grows downwards.
        const float angle = static_cast<float>(petal) * 2 * kPi / 5 - kPi / 2;
        picture.Fill(
            Path::Ellipse({center.x + std::cos(angle) * size * 0.62f, center.y + std::sin(angle) * size * 0.5f},
                          size * 0.44f, size * 0.38f),
            color, 1);
    }
    picture.Fill(Path::Ellipse(center, size * 0.3f, size * 0.26f), Hex(0xFFD880), 1);
}

// The one that came home has kept what it was given in the cave.
void PaintBlanket(Picture& picture, PointF foot, float height)
{
    // Places on the stone, in parts of its height and upwards from its foot: for a foot at (640,
    // 476) and a height of 176, at(0, 0.165) is about (640, 447).
    const auto at = [=](float x, float y) { return PointF{foot.x + x * height, foot.y - y * height}; };
    const Path cloth =
        Path::Blob({at(-0.42f, 0.24f), at(-0.22f, 0.185f), at(0, 0.165f), at(0.22f, 0.185f), at(0.42f, 0.24f),
                    at(0.47f, 0.13f), at(0.53f, -0.01f), at(0.34f, -0.075f), at(0.20f, -0.05f), at(0.04f, -0.085f),
                    at(-0.14f, -0.055f), at(-0.32f, -0.08f), at(-0.53f, -0.01f), at(-0.47f, 0.13f)});
    picture.Fill(Path::Ellipse(at(0, -0.04f), height * 0.58f, height * 0.07f), Hex(0x0C1428, 0.6f), height * 0.05f);
    picture.Fill(cloth, Brush([=](float x, float y) {
                     // Folds fan out towards the hem.
                     const float u = (x - foot.x) / height;
                     const float v = (foot.y - y) / height;
                     // The divisor grows as v falls, so folds are close together at the top and
                     // wide at the hem; Ease lets them begin at v = 0.2 and brings them to full
                     // depth at -0.05. The cloth ends near v = 0.24, well short of 1.1, where this
                     // would divide by zero.
                     const float fold = std::sin(u * 30 / (1.1f - v)) * Ease(0.2f, -0.05f, v);
                     const float round = Ease(0.52f, 0.1f, std::abs(u - 0.08f));
                     return Mix(Hex(0x5C2C48), Hex(0xDC846C), 0.30f + 0.45f * round + 0.16f * fold);
                 }),
                 1.5f);
    for (const float y : {0.105f, 0.03f})
        picture.Fill(Path::Stroke(Curve({at(-0.46f, y + 0.055f), at(-0.24f, y), at(0, y - 0.02f), at(0.24f, y),
                                         at(0.46f, y + 0.055f)}),
                                  {height * 0.014f, height * 0.022f, height * 0.014f}),
                     Hex(0xF0D4BC, 0.75f), 1);
}

Picture PaintRing(bool isWhole)
{
    Dice dice(5);
    Picture picture = Clearing(300, 318, nullptr, dice);
    PaintUndergrowth(picture, dice, 420);
    PaintSunbeams(picture, dice);
    LetNightFall(picture, dice);
    // Seven places on a ring; the one in front has lost its stone.
    const PointF center{640, 402};
    // This is place 0 of the ring as the loop below reckons it, straight in front. The loop leaves
    // it out, and it gets either the last stone or a hollow.
    const PointF lost{center.x, center.y + 74};
    if (isWhole)
    {
        // A ring of light goes from stone to stone.
        picture.Fill(Path::Ellipse(center, 470, 116), Hex(0xFFC878, 0.20f), 90, Blend::Add);
        Path band = Path::Ellipse(center, 408, 80);
        // Reversed, the smaller ellipse cuts a hole and leaves a ring, 32 pixels wide at the sides
        // and 12 in front and behind.
        band.Add(Path::Ellipse(center, 376, 68).Reversed());
        picture.Fill(band, Hex(0xFFD080, 0.46f), 20, Blend::Add);
    }
    else
        picture.Fill(Path::Ellipse(center, 400, 90), Hex(0x9CB8F0, 0.10f), 70, Blend::Add);
    // Pairs from back to front, so that near stones cover far ones: 3 and 4 stand at about y =
    // 335, 2 and 5 at 385, 1 and 6 at 448. Their heights grow from about 111 to 158 on the way.
    for (const int place : {3, 4, 2, 5, 1, 6})
    {
        const float angle = kPi / 2 + static_cast<float>(place) * 2 * kPi / 7;
        const PointF foot{center.x + std::cos(angle) * 392, center.y + std::sin(angle) * 74};
        PaintMoonlitStone(picture, foot, 108 + (foot.y - 328) * 0.42f, Face::Asleep, dice);
    }
    if (isWhole)
    {
        constexpr float height = 176;
        PaintMoonlitStone(picture, lost, height, Face::Asleep, dice);
        PaintBlanket(picture, lost, height);
        PaintFlower(picture, {lost.x + 26, lost.y - height * 0.93f}, 15, Hex(0xFFF4F0));
        PaintFlower(picture, {lost.x + 47, lost.y - height * 0.85f}, 11, Hex(0xF4B8CC));
        for (int i = 0; i < 46; ++i)
        {
            const float angle = dice.Between(0, 2 * kPi);
            const PointF place{center.x + std::cos(angle) * dice.Between(330, 470),
                               center.y + std::sin(angle) * 84 - dice.Between(0, 120)};
            picture.Glow(place, dice.Between(4, 12), Hex(0xFFE49A, dice.Between(0.35f, 0.95f)));
        }
    }
    else
    {
        // A pale rim, a dark hollow and a lighter floor: each is smaller than the one before and
        // lies on top of it, so the order has to stay.
        picture.Fill(Path::Ellipse({lost.x, lost.y - 4}, 92, 25), Hex(0x7894B8, 0.30f), 12);
        picture.Fill(Path::Ellipse({lost.x, lost.y - 5}, 72, 17), Hex(0x0C1428, 0.92f), 7);
        picture.Fill(Path::Ellipse({lost.x, lost.y}, 56, 10), Hex(0x2C3450, 0.9f), 7);
        for (int i = 0; i < 26; ++i)
        {
            const float angle = static_cast<float>(i) * 2 * kPi / 26;
            PaintGrass(picture, {lost.x + std::cos(angle) * 86, lost.y - 2 + std::sin(angle) * 23},
                       dice.Between(10, 20), Hex(0x1C3848), Hex(0x7CA4B0), dice);
        }
    }
    return picture;
}

void PaintPebble(Picture& picture, PointF foot, float size, Dice& dice)
{
    const auto at = [=](float x, float y) { return PointF{foot.x + x * size, foot.y - y * size}; };
    picture.Fill(Path::Ellipse(at(0, 0.02f), size * 0.62f, size * 0.13f), Hex(0x0A1228, 0.6f), size * 0.12f);
    const float tall = dice.Between(0.66f, 0.82f);
    // Drawn once here and not in the brush, so that all pixels of a pebble share one pattern of
    // grain.
    const std::uint32_t seed = static_cast<std::uint32_t>(dice.Below(1000));
    picture.Fill(Path::Blob({at(-0.48f, 0.05f), at(-0.5f, tall * 0.5f), at(-0.26f, tall * 0.95f), at(0.08f, tall),
                             at(0.4f, tall * 0.8f), at(0.52f, tall * 0.36f), at(0.42f, 0.02f), at(0, -0.03f)}),
                 Brush([=](float x, float y) {
                     const float u = (x - foot.x) / size;
                     const float v = (foot.y - y) / size;
                     const float grain = Cloudy(u * 5, v * 5, 3, seed);
                     // Brightest at the upper left, as the value grows with v and falls with u.
                     return Mix(Hex(0x4C5C8C), Hex(0xF0F2FC),
                                Ease(-0.15f, 1.0f, v * 1.1f - u * 0.25f + (grain - 0.5f) * 0.35f));
                 }),
                 1);
}

// Between two old stones the way leads into the ring. White stones lie in it, or, once they have been asked, beside it.
Picture PaintRingGate(bool isOpen)
{
    // Nothing before the test of isOpen depends on it, so both pictures get the same seed, the
    // same draws, and with them the same wood and gate stones.
    Dice dice(9);
    const float horizon = 372;
    const Path path = Path()
                          .MoveTo(600, horizon + 6)
                          .CurveTo(590, 430, 520, 560, 360, 740)
                          .LineTo(920, 740)
                          .CurveTo(760, 560, 690, 430, 680, horizon + 6);
    Picture picture = Clearing(130, horizon, &path, dice);
    PaintUndergrowth(picture, dice, 330);
    PaintSunbeams(picture, dice);
    PaintBigTrunk(picture, 70, 74, -18);
    PaintBigTrunk(picture, 1216, 86, 24);
    LetNightFall(picture, dice);
    // Far behind, the ring itself.
    picture.Fill(Path::Ellipse({640, horizon - 8}, 210, 90), Hex(0x8CC8E8, 0.26f), 90, Blend::Add);
    for (const auto& [x, height] : {std::array{588.0f, 32.0f}, {622.0f, 38.0f}, {660.0f, 36.0f}, {694.0f, 31.0f}})
        picture.Fill(Path::Blob({{x - height * 0.4f, horizon + 8},
                                 {x - height * 0.34f, horizon - height * 0.55f},
                                 {x, horizon - height},
                                 {x + height * 0.34f, horizon - height * 0.55f},
                                 {x + height * 0.4f, horizon + 8}}),
                     Hex(0x3C5484, 0.9f), 2);
    PaintMoonlitStone(picture, {430, 470}, 236, Face::Asleep, dice);
    PaintMoonlitStone(picture, {850, 470}, 252, Face::Asleep, dice);
    if (isOpen)
    {
        picture.Fill(path, Hex(0xFFD898, 0.16f), 40, Blend::Add);
        for (int row = 0; row < 11; ++row)
        {
            // The power crowds the far rows together: row 5 gets about 0.31, not 0.5, and lies
            // near y = 477, in a range from 394 to 664.
            const float near = std::pow(static_cast<float>(row) / 10, 1.7f);
            const float y = horizon + 22 + near * 270;
            // Just outside the way, whose half width is 40 at the far end and 280 at the near one,
            // against 52 and 302 here.
            const float aside = 52 + near * 250;
            for (const float side : {-1.0f, 1.0f})
            {
                PaintPebble(picture, {640 + side * aside, y}, 15 + near * 74, dice);
                picture.Glow({640 + side * aside * 0.96f, y - 12 - near * 66}, 7 + near * 22, Hex(0xFFE49A, 0.5f));
            }
        }
        return picture;
    }
    // Heaped up, with fog about it.
    static constexpr float heap[][3] = {{548, 490, 70}, {732, 492, 74}, {604, 500, 86}, {676, 502, 90}, {572, 446, 62},
                                        {706, 448, 64}, {640, 452, 84}, {606, 406, 52}, {672, 404, 56}, {640, 370, 48}};
    picture.Fill(Path::Ellipse({640, 470}, 240, 60), Hex(0xB8CCF4, 0.20f), 60);
    // The heap is listed from the ground up, so upper stones are painted over the ones they rest
    // on.
    for (const auto& [x, y, size] : heap)
        PaintPebble(picture, {x, y}, size, dice);
    for (const float x : {619.0f, 661.0f}) // it is not quite asleep
    {
        picture.Fill(Path::Ellipse({x, 425}, 11, 5.5f), Hex(0x38406C), 2);
        picture.Fill(Path::Ellipse({x, 425}, 8, 3), Hex(0xFFE49A), 1);
        picture.Glow({x, 425}, 20, Hex(0xFFB858, 0.5f));
    }
    // This fog comes last, so that it drifts in front of the heap's foot.
    picture.Fill(Path::Ellipse({600, 500}, 250, 22), Hex(0xC4D4F8, 0.34f), 34);
    picture.Fill(Path::Ellipse({730, 474}, 190, 14), Hex(0xC4D4F8, 0.26f), 26);
    return picture;
}

} // namespace

Picture PaintStoneRing()
{
    return PaintRing(false);
}

Picture PaintWholeRing()
{
    return PaintRing(true);
}

Picture PaintRingWay()
{
    return PaintRingGate(false);
}

Picture PaintOpenWay()
{
    return PaintRingGate(true);
}

namespace
{

// Two calls with different faces have to match everywhere but in the faces, because PaintOpenEyes
// compares them. The fixed seed sees to that as long as the face does not change how many numbers
// are drawn.
Picture PaintFaces(Face face)
{
    Dice dice(11);
    Picture picture = Clearing(200, 420, nullptr, dice);
    PaintUndergrowth(picture, dice, 0);
    FallNight(picture);
    PaintMossyStone(picture, {640, 560}, 260, face, dice);
    PaintMossyStone(picture, {250, 640}, 400, face, dice);
    PaintMossyStone(picture, {1040, 650}, 430, face, dice);
    // The stones were painted after FallNight, in the colours of kShade. This cools the whole
    // picture: white keeps about 0.71 of its red and 0.94 of its blue.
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
    // What remains is what changes when the eyes open. It fits over PaintStoneFaces, which gives
    // the very picture that is compared here.
    return PaintFaces(Face::Awake).WithoutSame(PaintFaces(Face::Asleep));
}

} // namespace sampledata
