/*
 * Turns a strength and a countdown into one pixel offset a frame. Start sets the strength, fading
 * or constant, and Step lowers it, counts the swing down and calls BeginSwing when the countdown
 * runs out. GetUnitOffset then places the picture between the ends of the swing in 256ths, and
 * Step scales that by the strength. At strength 0 the offset is zero and the countdown stands
 * still.
 */
#include "ui/Shake.h"

#include "base/FixedMath.h"
#include "base/Random.h"

#include <algorithm>
#include <cstdlib>

namespace
{

// 256 = full strength.
int Cosine(int angle)
{
    // Table values are in 1024ths and are rounded: 1024 gives 256.
    return (g_cosTable[angle & 0xFFFF] * 256 + 512) >> 10;
}

int Sine(int angle)
{
    return (g_sinTable[angle & 0xFFFF] * 256 + 512) >> 10;
}

struct Direction
{
    int type;
    int angle;
};

// The first whose bits are all set counts.
constexpr Direction kDirections[] = {
    {ShakeType::Right | ShakeType::Down, 0x2000},
    {ShakeType::Left | ShakeType::Down, 0x6000},
    {ShakeType::Left | ShakeType::Up, 0xA000},
    {ShakeType::Right | ShakeType::Up, 0xE000},
    {ShakeType::Right, 0},
    {ShakeType::Down, 0x4000},
    {ShakeType::Left, 0x8000},
    {ShakeType::Up, 0xC000},
};

} // namespace

void CShake::Start(int frames, int type, int strength, int period, int angle)
{
    // An empty m_to tells BeginSwing to start from the centre, and a zero countdown makes the next
    // Step do so.
    if (type != m_nType || GetStrength() == 0)
    {
        m_nType = type;
        m_nCountdown = 0;
        m_to = {};
    }
    m_nPeriod = std::max(period, 1);
    m_nAngle = angle;
    // A countdown longer than a new, shorter period would put GetUnitOffset beyond one full turn.
    m_nCountdown = std::min(m_nCountdown, m_nPeriod);
    if (frames > 0)
        m_strength.Start(CounterMode::Linear, frames, strength, 0);
    else
        m_strength.SetValue(strength);
}

void CShake::Step()
{
    m_strength.Increment();
    const int strength = GetStrength();
    m_offset = {};
    if (strength == 0)
        return;
    if (--m_nCountdown < 1)
        BeginSwing();
    const Point unit = GetUnitOffset();
    m_offset = {unit.x * strength / 256, unit.y * strength / 256};
}

void CShake::BeginSwing()
{
    if (m_nType & (ShakeType::Circle | ShakeType::CircleBack))
    {
        m_nCountdown = m_nPeriod;
        return;
    }

    const auto found = std::find_if(std::begin(kDirections), std::end(kDirections), [&](const Direction& direction) {
        return (m_nType & direction.type) == direction.type;
    });
    const int angle = found != std::end(kDirections) ? found->angle
                      : (m_nType & ShakeType::Angle) ? m_nAngle
                                                     : g_randomEngine() & 0xFFFF;
    const Point there{Cosine(angle), Sine(angle)};
    const Point opposite{Cosine(angle + 0x8000), Sine(angle + 0x8000)};
    if (m_to == Point{})
    {
        // From the centre out.
        m_from = there;
        m_to = opposite;
        // Half a period is enough from the centre. With period 20 the countdown starts at 10,
        // where GetUnitOffset gives way 128, the middle between both ends.
        m_nCountdown = m_nPeriod / 2;
        m_bBack = false;
        return;
    }
    m_from = m_to;
    m_to = m_bBack ? opposite : there;
    m_bBack = !m_bBack;
    m_nCountdown = m_nPeriod;
}

Point CShake::GetUnitOffset() const
{
    const int turn = static_cast<int>(std::int64_t{m_nCountdown} * 65536 / m_nPeriod);
    const int bounce = std::abs(Cosine(turn / 2));
    if (m_nType & ShakeType::Circle)
        return {-Cosine(turn), Sine(turn)};
    if (m_nType & ShakeType::CircleBack)
        return {Cosine(turn), Sine(turn)};
    if (m_nType & ShakeType::BounceLeft)
        return {-bounce, 0};
    if (m_nType & ShakeType::BounceRight)
        return {bounce, 0};
    if (m_nType & ShakeType::BounceUp)
        return {0, -bounce};
    if (m_nType & ShakeType::BounceDown)
        return {0, bounce};
    // Half a cosine wave, so the swing slows at its ends: way is 0 at a full countdown and 256 at
    // zero.
    const int way = ((g_cosTable[(turn / 2) & 0xFFFF] * 128 + 512) >> 10) + 128;
    return {-(m_from.x + way * (m_to.x - m_from.x) / 256), -(m_from.y + way * (m_to.y - m_from.y) / 256)};
}
