#pragma once

#include "base/Geometry.h"

#include <cmath>
#include <cstdint>
#include <numbers>

// The numbers of the layered models: angles count 65536 to a turn, zooms and opacities 256 to 1.
namespace model
{

constexpr int kTurn = 0x10000;
constexpr int kHalfTurn = kTurn / 2;
constexpr int kWhole = 256;

constexpr int Reduced(int angle)
{
    return angle & (kTurn - 1);
}

constexpr int Times(int value, int factor)
{
    return static_cast<int>(std::int64_t{value} * factor / kWhole);
}

// Turns points about the origin, clockwise on the screen. Quarter turns are exact.
class Turn
{
public:
    explicit Turn(int angle)
    {
        constexpr float kQuarters[] = {0, 1, 0, -1, 0};
        constexpr int kQuarter = kTurn / 4;
        const int reduced = Reduced(angle);
        const float radians = float(reduced) * (std::numbers::pi_v<float> / kHalfTurn);
        const bool isExact = reduced % kQuarter == 0;
        m_sine = isExact ? kQuarters[reduced / kQuarter] : std::sin(radians);
        m_cosine = isExact ? kQuarters[reduced / kQuarter + 1] : std::cos(radians);
    }

    PointF operator()(PointF p) const { return {p.x * m_cosine - p.y * m_sine, p.x * m_sine + p.y * m_cosine}; }

private:
    float m_sine;
    float m_cosine;
};

} // namespace model
