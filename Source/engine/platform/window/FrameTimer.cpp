/*
 * Decides for each frame how long to wait and whether it is drawn, by counting due times from a
 * base that moves along with the frames.
 */
#include "engine/platform/window/FrameTimer.h"

#include "host/Clock.h"

#include <iterator>

namespace
{

// Whole milliseconds, so that waking up a little late never adds up.
std::int64_t Now()
{
    return static_cast<std::int64_t>(host::GetMilliseconds());
}

} // namespace

CFrameTimer::CFrameTimer() : m_nBaseTime(Now()) {}

bool CFrameTimer::WaitNextFrame()
{
    m_nDueTime = m_nBaseTime + (m_bPaced ? kPeriods[m_nPhase] : 0);
    m_nPhase = (m_nPhase + 1) % std::ssize(kPeriods);

    if (Now() < m_nDueTime)
        host::SleepUntil(static_cast<double>(m_nDueTime));
    else if (m_nSkipped < kMaxSkipped)
    {
        // Counting on from the due time keeps the delay to be caught up. With base 1000 and phase
        // 0, a frame due at 1016 but reached at 1040 is skipped; the next is due at 1033 and
        // skipped too, and the one due at 1050 is waited for.
        m_nBaseTime = m_nDueTime;
        ++m_nSkipped;
        return true;
    }
    // After a wait, or after five skipped frames, counting starts from now, which drops any delay
    // that is left.
    m_nBaseTime = Now();
    m_nSkipped = 0;
    return false;
}

void CFrameTimer::SleepFrame()
{
    host::SleepUntil(static_cast<double>(Now() + kPeriods[m_nPhase]));
    m_nBaseTime = Now();
}

double CFrameTimer::GetLateness() const
{
    return host::GetMilliseconds() - static_cast<double>(m_nDueTime);
}

CFrameTimer& GetFrameTimer()
{
    static CFrameTimer timer;
    return timer;
}
