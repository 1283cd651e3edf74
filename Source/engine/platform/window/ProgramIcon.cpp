/*
 * Paints the icon by calculation instead of loading it. Paint() takes several samples in each
 * pixel, drops those outside the rounded tile and averages the colours that PaintAt() gives for
 * the rest. PaintAt() lays background, glow, feather and shaft over each other, so their order
 * decides what is in front.
 */
#include "engine/platform/window/ProgramIcon.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace
{

constexpr int kSize = 64;
constexpr int kSamples = 4; // along each side of a pixel

using Color = std::array<float, 3>;

constexpr Color kNight = {0.06f, 0.10f, 0.19f};
constexpr Color kDusk = {0.20f, 0.30f, 0.52f};
constexpr Color kFeather = {1.00f, 0.96f, 0.88f};
constexpr Color kShadow = {0.62f, 0.70f, 0.84f};
constexpr Color kShaft = {0.45f, 0.36f, 0.24f};
constexpr Color kHeat = {1.00f, 0.94f, 0.70f};
constexpr Color kEmber = {1.00f, 0.55f, 0.20f};

Color Mix(const Color& from, const Color& to, float part)
{
    // Callers rely on this clamp and pass parts below 0 or above 1.
    part = std::clamp(part, 0.0f, 1.0f);
    return {from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part, from[2] + (to[2] - from[2]) * part};
}

bool IsInTile(float x, float y)
{
    constexpr float corner = 13;
    // Distance beyond the inner square from 13 to 51, 0 within it. Only in the corners are both
    // above 0, which rounds them off.
    const float dx = std::max({corner - x, x - (kSize - corner), 0.0f});
    const float dy = std::max({corner - y, y - (kSize - corner), 0.0f});
    return dx * dx + dy * dy <= corner * corner;
}

Color PaintAt(float x, float y)
{
    Color color = Mix(kDusk, kNight, y / kSize);

    // The quill runs from its tip at the left bottom: `along` counts from 0 to 1, `beside` in pixels.
    constexpr float tipX = 15;
    constexpr float tipY = 52;
    constexpr float length = 58;
    constexpr float directionX = 0.64f;
    constexpr float directionY = -0.768f;
    const float along = ((x - tipX) * directionX + (y - tipY) * directionY) / length;
    // Bends the quill by up to 1.75 pixels in the middle and not at all at its ends.
    const float bend = 7 * along * (1 - along);
    const float beside = (x - tipX) * -directionY + (y - tipY) * directionX - bend;

    const float glow = std::exp(-((x - tipX) * (x - tipX) + (y - tipY) * (y - tipY)) / 110);
    color = Mix(color, kEmber, glow);

    const float blade = (along - 0.2f) / 0.8f;
    const float barb = blade - std::abs(beside) / 40; // the barbs lean towards the feather's end
    // A slit in the vane, at another height on each side, that widens towards the edge.
    const bool isGap = std::abs(barb - (beside > 0 ? 0.3f : 0.42f)) < std::abs(beside) / 250;
    // The test for blade > 0 must come before pow(), which has no real result for a negative base
    // here.
    if (blade > 0 && blade < 1 && !isGap &&
        std::abs(beside) < 8.6f * std::pow(std::sin(3.1416f * std::pow(blade, 0.7f)), 0.6f))
        color = Mix(beside > 0 ? kShadow : kFeather, kEmber, 0.5f - blade * 1.2f);
    // The shaft gets thinner towards the end, and its heat has faded at a fifth of the length.
    if (along > 0 && along < 0.9f && std::abs(beside) < 1.4f - along)
        color = Mix(kHeat, kShaft, along * 5);
    return color;
}

std::vector<std::uint32_t> Paint()
{
    std::vector<std::uint32_t> pixels(kSize * kSize);
    for (int i = 0; i < kSize * kSize; ++i)
    {
        Color sum{};
        int covered = 0;
        for (int sample = 0; sample < kSamples * kSamples; ++sample)
        {
            const float x = i % kSize + (sample % kSamples + 0.5f) / kSamples;
            const float y = i / kSize + (sample / kSamples + 0.5f) / kSamples;
            if (!IsInTile(x, y))
                continue;
            ++covered;
            const Color color = PaintAt(x, y);
            for (int part = 0; part < 3; ++part)
                sum[part] += color[part];
        }
        // Alpha is the covered share, 8 of 16 samples giving 127, and ends in the top byte.
        // Colours are averaged over covered samples only, so the edges don't darken.
        std::uint32_t pixel = 255 * covered / (kSamples * kSamples);
        for (const float part : sum)
            pixel = pixel << 8 | static_cast<std::uint32_t>(covered ? part * 255 / covered : 0);
        pixels[i] = pixel;
    }
    return pixels;
}

} // namespace

host::PictureView GetProgramIcon()
{
    // The view points into this vector, which therefore has to outlive the call.
    static const std::vector<std::uint32_t> pixels = Paint();
    return {pixels.data(), kSize, kSize, kSize};
}
