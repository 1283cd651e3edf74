/*
 * Paints the view out of a cave from back to front on one picture: night sky and far land, four
 * frames of rock with ever wider openings, the water, a rock with flowers, crystals, sparks, and
 * last a darkening of the borders. What comes later covers what is there, so the order of the
 * calls is the order of depth. The rock, the light on it and the spread of the water are measured
 * from one point, kMouth.
 */
#include "sampledata/art/Pictures.h"
#include "sampledata/art/Scenery.h"

#include <algorithm>
#include <cmath>

// The sea cave that sings at low tide. Glowing stones lie where the waves leave them.

namespace sampledata
{
namespace
{

using namespace paint;

constexpr PointF kMouth{700, 300};
constexpr float kHorizon = 372;

// A frame of rock around the view; `reach` is how far it leaves it open.
Path RockFrame(float reachX, float reachY, std::uint32_t seed)
{
    // The rock reaches 60 pixels past the scene on each side, so its outer edge stays out of view.
    Path frame = Path::Rectangle({-60, -60, kSceneWidth + 60, kSceneHeight + 60});
    std::vector<PointF> hole;
    for (int i = 0; i < 220; ++i)
    {
        const float angle = static_cast<float>(i) * 2 * kPi / 220;
        const float c = std::cos(angle);
        const float s = std::sin(angle);
        // The noise is read along a circle, so the last point meets the first without a jump. The
        // teeth read it along the angle instead, which does not close, but at the seam s is 0 and
        // there are no teeth.
        const float rough = 0.80f + 0.34f * Cloudy(c * 3 + 9, s * 3 + 9, 4, seed);
        // Stone teeth hang from the vault.
        const float tooth = s < -0.25f ? 0.16f * std::pow(Noise(angle * 9, 3, seed + 9), 3.0f) : 0;
        hole.push_back({kMouth.x + c * reachX * rough, kMouth.y + s * reachY * (rough - tooth)});
    }
    // The hole has to turn against the rectangle; turned the same way, it would stay full and the
    // rock would hide the view.
    return frame.Add(Path::Polygon(hole).Reversed());
}

// A flat rock in the water, with the flowers that somebody has brought for the stone.
void PaintResting(Picture& picture)
{
    picture.Fill(Path::Ellipse({640, 520}, 150, 20), Hex(0x061020, 0.6f), 14);
    picture.Fill(Path::Blob({{500, 512}, {530, 478}, {640, 468}, {752, 480}, {782, 514}, {640, 530}}),
                 Brush([](float x, float y) {
                     return Mix(Mix(Hex(0x587898), Hex(0x34506C), Cloudy(x / 22, y / 7, 4, 91)), Hex(0x14243C),
                                Ease(494, 526, y));
                 }));
    for (const PointF& flower : {PointF{540, 490}, {552, 484}, {550, 497}, {734, 492}, {746, 498}})
    {
        picture.Fill(Path::Ellipse(flower, 5, 4), Hex(0xD8DCF0));
        picture.Fill(Path::Ellipse(flower, 1.6f, 1.4f), Hex(0xE0C060));
    }
}

} // namespace

Picture PaintCave()
{
    Picture picture(static_cast<int>(kSceneWidth), static_cast<int>(kSceneHeight));
    Dice dice(17);
    Daylight outside = kNight;
    outside.sun = {kMouth.x + 50, kMouth.y - 60};
    PaintSky(picture, outside, kHorizon);
    picture.Fill(Path::Blob({{430, 380}, {520, 352}, {640, 362}, {700, 384}}), kNight.Tone(Hex(0x7F9A92), 0.7f, 1));
    picture.Glow(kMouth, 420, Hex(0x90B0E8, 0.18f));

    constexpr int frames = 4;
    for (int i = 0; i < frames; ++i)
    {
        // 0 for the farthest frame, 1 for the nearest: the reach grows from 210 by 170 to 640 by
        // 410. With a single frame this would divide by zero.
        const float near = static_cast<float>(i) / (frames - 1);
        const float reachX = 210 + 430 * near;
        const float reachY = 170 + 240 * near;
        picture.Fill(RockFrame(reachX, reachY, 40 + static_cast<std::uint32_t>(i) * 7), Brush([=](float x, float y) {
                         const float distance = std::hypot((x - kMouth.x) / reachX, (y - kMouth.y) / reachY);
                         const float grain =
                             Cloudy(x / (24 + 30 * near), y / (40 + 50 * near), 5, 60 + static_cast<std::uint32_t>(i));
                         const Color rock = Mix(Mix(Hex(0x2C4870), Hex(0x101C34), 0.35f + 0.65f * near),
                                                Mix(Hex(0x6488A8), Hex(0x2C4468), near), grain * 0.75f);
                         return Mix(rock, Hex(0xA8C4F0), std::exp(-(distance - 0.86f) * 13) * 0.42f * (1.1f - near));
                     }));
        // One thin veil after each frame, so what is farther away lies under more of them: four at
        // 0.03 cover about 0.11.
        picture.Fill(Path::Ellipse(kMouth, reachX * 0.9f, reachY * 0.8f), Hex(0x90B8E4, 0.03f), 50);
    }

    // Water comes in over the floor of the cave.
    std::vector<PointF> left;
    std::vector<PointF> right;
    for (float y = kHorizon + 4; y < 760; y += 6)
    {
        const float depth = (y - kHorizon) / (kSceneHeight - kHorizon);
        const float spread = 140 + 330 * std::pow(depth, 0.8f);
        left.push_back({kMouth.x - 20 - spread - (20 + 130 * depth) * (Cloudy(y / 46, 1, 3, 81) - 0.4f), y});
        right.push_back({kMouth.x + spread + (20 + 130 * depth) * (Cloudy(y / 40, 5, 3, 82) - 0.4f), y});
    }
    // Down the left bank, then up the right one; without the reversal the outline would cross
    // itself. From here on `left` holds the whole outline, and its first right.size() points are
    // the left bank.
    left.insert(left.end(), right.rbegin(), right.rend());
    const Path water = Path::Polygon(left);
    Daylight inside = outside;
    inside.deepFar = Hex(0x28608C);
    inside.deepNear = Hex(0x0A2848);
    inside.glowStrength = 0.55f;
    picture.Fill(water, Hex(0x081428, 0.75f), 26);
    PaintWater(picture, water, inside, kHorizon, [](float) { return kHorizon + 4; });
    for (const std::vector<PointF>& bank :
         {std::vector(left.begin(), left.begin() + static_cast<std::ptrdiff_t>(right.size())), right})
        picture.Fill(Path::Stroke(bank, {1, 3, 7}), Hex(0xC8F4F0, 0.30f), 3);
    PaintResting(picture);
    for (const auto& [x, y, size] : {std::array{268.0f, 546.0f, 56.0f},
                                     {1092.0f, 520.0f, 50.0f},
                                     {104.0f, 668.0f, 92.0f},
                                     {1194.0f, 640.0f, 84.0f},
                                     {414.0f, 452.0f, 24.0f},
                                     {966.0f, 438.0f, 20.0f}})
        PaintCrystals(picture, {x, y}, size, dice);
    for (int i = 0; i < 60; ++i)
        picture.Glow({dice.Between(120, 1200), dice.Between(220, 700)}, dice.Between(2, 5),
                     Hex(0xB8FFF0, dice.Between(0.2f, 0.7f)));
    // Clear up to 430 pixels to the sides of the mouth, but only to about 307 above and below y =
    // 380, as 307 * 1.4 is 430.
    picture.Fill(Brush([](float x, float y) {
        return Hex(0x060C20, 0.5f * Ease(430, 800, std::hypot(x - kMouth.x, (y - 380) * 1.4f)));
    }));
    return picture;
}

} // namespace sampledata
