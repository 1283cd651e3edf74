/*
 * Moves a value between two ends by counting parts of a track. Start sets the length and the ends,
 * Increment and Decrement move m_nStep, and GetValue passes it through Ease. Accelerate and
 * Decelerate get their curve from steps of changing size on a straight line; Cycle and the bounces
 * take even steps and bend the value instead.
 */
#include "ui/Counter.h"

#include "base/FixedMath.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace
{

// The longest curved track whose length n (n + 1) / 2 still fits.
constexpr int kMaxCurvedFrames = 65535;

// `whole` must not be 0. The division cuts towards zero.
int Between(int from, int to, std::int64_t part, std::int64_t whole)
{
    return static_cast<int>(from + (std::int64_t{to} - from) * part / whole);
}

// Frames of a curved track of that length.
int CurvedFrames(int length)
{
    // Solves n (n + 1) / 2 = length for n: 136 gives (33 - 1) / 2 = 16.
    return static_cast<int>((std::sqrt(8.0 * length + 1) - 1) / 2);
}

// Height at `u` (0 to 1024) of a ball that rises to `height` and falls again.
std::int64_t Arc(std::int64_t height, std::int64_t u)
{
    return 4 * u * (1024 - u) / 1024 * height / 1024;
}

int Ease(int mode, int position, int total, int from, int to)
{
    switch (mode)
    {
    case CounterMode::Cycle:
        return CalcEaseInOut(position, total, from, to);
    case CounterMode::Bounce:
        return CalcBounce(position, total, from, to);
    case CounterMode::BounceOnto:
        return CalcBounceEase(position, total, from, to);
    default:
        return position >= total ? to : Between(from, to, position, total);
    }
}

} // namespace

int CalcEaseInOut(int position, int total, int from, int to)
{
    const std::int64_t range = std::int64_t{to} - from;
    const int angle = total > 0 ? static_cast<int>(std::int64_t{position} * 65536 / total) : 0;
    // A whole turn leads there and back. From 0 to 256 in 64 steps, step 16 has cosine 0 and gives
    // 128, step 32 has cosine -256 and gives 256. The 512 rounds before the shift.
    const std::int64_t cosine = (g_cosTable[angle & 0xFFFF] * range + 512) >> 10;
    return static_cast<int>(to - (cosine + range) / 2);
}

int CalcBounce(int position, int total, int from, int to)
{
    if (position >= total)
        return from;
    // The three arcs take 4096, 2048 and 1024 parts, together 7168. With a total of 112, position
    // 32 gives q = 2048, the top of the first arc, which is `to`.
    const std::int64_t q = std::int64_t{position} * 7168 / total;
    const std::int64_t height = q < 4096 ? Arc(1024, q / 4) : q < 6144 ? Arc(512, (q - 4096) / 2) : Arc(256, q - 6144);
    return Between(from, to, height, 1024);
}

int CalcBounceEase(int position, int total, int from, int to)
{
    if (position >= total)
        return to;
    // The fall takes 2048 parts, then come arcs of 2048 and 1024. Height is the distance from
    // `to`: with a total of 80, position 32 is the landing and 48 is half way back to `from`.
    const std::int64_t q = std::int64_t{position} * 5120 / total;
    const std::int64_t u = q / 2;
    const std::int64_t height = q < 2048   ? 1024 - u * u / 1024
                                : q < 4096 ? Arc(512, (q - 2048) / 2)
                                           : Arc(256, q - 4096);
    return Between(to, from, height, 1024);
}

void CCounterTrack::SetRange(int length, int step, int from, int to)
{
    *this = {length, step, 0, from, to};
}

CCounter::CCounter(int mode, int from, int to, int steps)
{
    Start(mode, steps, from, to);
    Finish();
}

void CCounter::Start(int mode, int frames, int from, int to)
{
    m_nMode = mode >= 0 && mode < CounterMode::Count ? mode : CounterMode::Linear;
    int length = std::max(frames, 1);
    if (m_nMode == CounterMode::Accelerate || m_nMode == CounterMode::Decelerate)
    {
        // 16 frames make 1 + 2 + ... + 16 = 136 parts. The cap keeps the sum within an int.
        const std::int64_t count = std::min(length, kMaxCurvedFrames);
        length = static_cast<int>(count * (count + 1) / 2);
    }
    m_track = {length, 0, 0, from, to};
    frames == 0 ? Finish() : Reset();
}

void CCounter::SetRange(int length, int from, int to)
{
    Start(CounterMode::Linear, std::max(length, 1), from, to);
}

void CCounter::SetValue(int value)
{
    Start(CounterMode::Linear, 0, 0, value);
}

void CCounter::Increment()
{
    int& step = m_track.m_nStep;
    const int length = m_track.m_nLength;
    if (step >= length)
        return;
    // The remainder takes a cycle from its last part to 0, so it does not reach the length by
    // itself; the test above stops it after Finish.
    if (m_nMode == CounterMode::Cycle)
        step = (step + 1) % length;
    else if (m_nMode == CounterMode::Accelerate)
        step += ++m_track.m_nSpeed;
    else if (m_nMode == CounterMode::Decelerate)
        step += m_track.m_nSpeed--;
    else
        ++step;
    step = std::min(step, length);
}

void CCounter::Decrement()
{
    int& step = m_track.m_nStep;
    const int length = m_track.m_nLength;
    if (m_nMode == CounterMode::Cycle)
    {
        if (step < length)
            step = (step + length - 1) % length;
        return;
    }
    if (step <= 0)
        return;
    // Takes back the last step of Increment: Accelerate subtracts before it lowers the speed,
    // Decelerate raises the speed first.
    if (m_nMode == CounterMode::Accelerate)
        step -= m_track.m_nSpeed--;
    else if (m_nMode == CounterMode::Decelerate)
        step -= ++m_track.m_nSpeed;
    else
        --step;
    step = std::max(step, 0);
}

int CCounter::GetValue() const
{
    return Interpolate(m_track.m_nFrom, m_track.m_nTo);
}

int CCounter::GetValueTo(int to) const
{
    return Interpolate(0, to);
}

int CCounter::Interpolate(int from, int to) const
{
    return Ease(m_nMode, m_track.m_nStep, m_track.m_nLength, from, to);
}

bool CCounter::IsAtStart() const
{
    return m_track.m_nStep <= 0;
}

bool CCounter::IsAtEnd() const
{
    return m_track.m_nStep >= m_track.m_nLength;
}

void CCounter::Reset()
{
    m_track.m_nStep = 0;
    // Decelerate begins with its largest step, 16 for 136 parts, and comes down to 1.
    m_track.m_nSpeed = m_nMode == CounterMode::Decelerate ? CurvedFrames(m_track.m_nLength) : 0;
}

void CCounter::Finish()
{
    m_track.m_nStep = m_track.m_nLength;
    // Accelerate ends at its top speed, so that Decrement can run the same steps back.
    m_track.m_nSpeed = m_nMode == CounterMode::Accelerate ? CurvedFrames(m_track.m_nLength) : 0;
}

int CCounter::CalcLinear(const CCounterTrack& track)
{
    return Ease(CounterMode::Linear, track.m_nStep, track.m_nLength, track.m_nFrom, track.m_nTo);
}

int CCounter::CalcSineEase(const CCounterTrack& track)
{
    return CalcEaseInOut(track.m_nStep, track.m_nLength, track.m_nFrom, track.m_nTo);
}

CCounter MakePulse(int period, int from, int to)
{
    CCounter pulse;
    pulse.Start(CounterMode::Cycle, period, from, to);
    return pulse;
}
