/*
 * Makes the rule files for screen transitions, one byte per pixel that says how early it changes.
 * Each rule is a plain function from a place to a value between 0 and 1; WriteRules registers
 * them, and MakeRule samples one over the whole screen.
 */
#include "sampledata/art/Rules.h"

#include "engine/platform/file/File.h"
#include "sampledata/art/Paint.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <vector>

namespace sampledata
{

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;

// From 0, last, to 1, first, for a place in pixels.
using Rule = float (*)(float x, float y);

float FromLeft(float x, float)
{
    return 1 - x / kWidth;
}

float FromMiddle(float x, float y)
{
    // Divided by the distance to a corner, so the corners come to 0.
    return 1 - std::hypot(x - kWidth / 2, y - kHeight / 2) / std::hypot(kWidth / 2, kHeight / 2);
}

// Like mist that tears.
float Clouds(float x, float y)
{
    return std::clamp((paint::Cloudy(x / 180, y / 180, 5, 7) - 0.5f) * 1.7f + 0.5f, 0.0f, 1.0f);
}

// Slats of a blind that open one after another.
float Blind(float x, float)
{
    const float slat = std::fmod(x, 80.0f) / 80;
    // The two shares add up to 1, which keeps the result in range.
    return 1 - (slat * 0.55f + x / kWidth * 0.45f);
}

// A hand that goes round.
float Clock(float x, float y)
{
    // Clockwise from the top. The left half comes out negative and gets a full turn added: nine
    // o'clock is -0.25, then 0.75, so the value is 0.25.
    const float angle = std::atan2(x - kWidth / 2, kHeight / 2 - y) / (2 * paint::kPi);
    return 1 - (angle < 0 ? angle + 1 : angle);
}

// Brush strokes, down and a little to the left.
float Strokes(float x, float y)
{
    const float across = (x + y * 0.35f) / 64;
    // Rounded down, so that a whole stroke shares one start.
    const float start = paint::Noise(std::floor(across), 0.5f, 3);
    const float hairs = paint::Noise(across * 9, y / 300, 5) * 0.12f;
    return 1 - std::clamp(y / kHeight * 0.6f + start * 0.3f + hairs, 0.0f, 1.0f);
}

// Width and height come first, then the rows from the top. Rules must stay within 0 to 1, or the
// cast to a byte goes wrong.
Bytes MakeRule(Rule rule)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteInt(kWidth);
    file.WriteInt(kHeight);
    std::vector<std::uint8_t> row(kWidth);
    for (int y = 0; y < kHeight; ++y)
    {
        for (int x = 0; x < kWidth; ++x)
            row[x] = static_cast<std::uint8_t>(std::lround(255 * rule(x + 0.5f, y + 0.5f)));
        file.Write(row.data(), kWidth);
    }
    return Bytes(bytes.begin(), bytes.end());
}

} // namespace

void WriteRules(const Sources&, Content& content)
{
    constexpr Rule rules[] = {FromLeft, FromMiddle, Clouds, Blind, Clock, Strokes};
    int number = 0;
    for (const Rule rule : rules)
    {
        char name[16];
        std::snprintf(name, sizeof name, "Rule%02d.fil", ++number);
        content.AddLater(archive::kPicture, name, [rule] { return MakeRule(rule); });
    }
}

} // namespace sampledata
