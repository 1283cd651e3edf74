/*
 * Stretches each step of a counter over several calls and lets its value glide between the steps.
 * m_nSubStep holds the calls left in a begun step, so starting, resetting or finishing clears it
 * along with the base counter. TakeShare and TakeWhole use the counter as a single step from 0 to
 * an amount.
 */
#include "battle/object/SlowCounter.h"

#include "battle/object/BattleMath.h"

#include <algorithm>

void CSlowCounter::Start(int mode, int frames, int from, int to)
{
    m_nSubStep = 0;
    CCounter::Start(mode, frames, from, to);
}

void CSlowCounter::SetRange(int length, int from, int to)
{
    Start(CounterMode::Linear, std::max(length, 1), from, to);
}

void CSlowCounter::SetValue(int value)
{
    Start(CounterMode::Linear, 0, 0, value);
}

void CSlowCounter::Reset()
{
    m_nSubStep = 0;
    CCounter::Reset();
}

void CSlowCounter::Finish()
{
    m_nSubStep = 0;
    CCounter::Finish();
}

// With factor 4 and three calls made, a change to 6 leaves three calls, and a change to 2 leaves
// one.
void CSlowCounter::SetFactor(int factor)
{
    factor = std::max(factor, 1);
    if (factor == m_nFactor)
        return;
    // The calls that were made count on; the next one at the latest completes a step that is overdue.
    if (m_nSubStep > 0)
        m_nSubStep = std::max(factor - (m_nFactor - m_nSubStep), 1);
    m_nFactor = factor;
}

void CSlowCounter::Increment()
{
    if (IsAtEnd())
        return;
    if (m_nSubStep < 1)
        m_nSubStep = m_nFactor;
    if (--m_nSubStep == 0)
        CCounter::Increment();
}

void CSlowCounter::Decrement()
{
    if (IsAtStart())
        return;
    if (++m_nSubStep >= m_nFactor)
    {
        CCounter::Decrement();
        m_nSubStep = 0;
    }
}

// The same way, told in calls instead of steps.
int CSlowCounter::Interpolate(int from, int to) const
{
    // Factor 4, length 10, step 2 and one call left make 4 * 2 + 3 = 11 of 40 calls. The base
    // method then works on a copy with these numbers.
    const std::int64_t begun = m_nSubStep < 1 ? 0 : m_nFactor - m_nSubStep;
    const int total = Saturate(std::int64_t{m_nFactor} * GetLength());
    CSlowCounter calls(*this);
    calls.m_track.m_nLength = total;
    calls.m_track.m_nStep = std::min(Saturate(std::int64_t{m_nFactor} * GetStep() + begun), total);
    return calls.CCounter::Interpolate(from, to);
}

bool CSlowCounter::IsAtStart() const
{
    return m_nSubStep == 0 && CCounter::IsAtStart();
}

bool CSlowCounter::IsAtEnd() const
{
    return m_nSubStep == 0 && CCounter::IsAtEnd();
}

// Returns the difference between two values, so rounding loses nothing over a frame. An amount of
// 12 over 3 ticks gives 4 each; if the frame is cut after two, the missing 4 is added to the next
// first tick.
int CSlowCounter::TakeShare(int amount, int ticks, bool beginsFrame)
{
    int owed = 0;
    if (beginsFrame)
    {
        if (!CSlowCounter::IsAtEnd())
            owed = GetTo() - GetValue();
        else if (ticks <= 1)
            return amount;
        SetRange(1, 0, amount);
    }
    const int before = GetValue();
    SetFactor(ticks);
    Increment();
    return owed + GetValue() - before;
}

// If 12 over 3 ticks is cut after two, the 8 that had passed is returned on the next first tick.
int CSlowCounter::TakeWhole(int amount, int ticks, bool beginsFrame)
{
    int carried = 0;
    if (beginsFrame)
    {
        if (!CSlowCounter::IsAtEnd())
            carried = GetValue();
        else if (ticks <= 1)
            return amount;
        SetRange(1, 0, amount);
    }
    if (IsAtEnd())
        return 0;
    SetFactor(ticks);
    Increment();
    return IsAtEnd() ? carried + GetValue() : carried;
}
