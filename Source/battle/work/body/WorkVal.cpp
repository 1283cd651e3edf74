/*
 * Moves a number from one end to another over a window of frames that are split into ticks. Taking
 * the ends fixes them from the event's track and, where the track asks, from m_current. Each
 * update then works out m_current from those ends and the place in time, not from the previous
 * step, so a base value has to be set before the ends are taken.
 */
#include "battle/work/body/WorkVal.h"

#include "base/Geometry.h"
#include "base/Random.h"
#include "waza/event/EventVal.h"

namespace
{

// Never negative, whatever the sign of the range.
int DrawOffset(int range)
{
    // Zero is kept apart because a remainder by zero is undefined. A range of 10 or of -10 gives 0
    // to 9.
    return range == 0 ? 0 : Rand() % range;
}

} // namespace

template <class Number>
void CWorkVal<Number>::Start()
{
    const CVal& track = static_cast<const CEventVal*>(event)->value;
    TakeEnds({track.startType, track.startValue, 0, track.endType, track.endValue, 0}, false);
}

template <class Number>
void CWorkVal<Number>::SetBaseValue(double value)
{
    if constexpr (std::is_integral_v<Number>)
        m_current = Truncate(value);
    else
        m_current = value;
}

template <class Number>
void CWorkVal<Number>::TakeEnds(const CValRandom& track, bool draws)
{
    const Number base = m_current;
    m_start = track.startValue + (track.startType == ValueBase::Previous ? base : 0);
    m_start += draws ? DrawOffset(track.startRange) : 0;
    // An end relative to the start builds on m_start with its random part already in it: base 50,
    // start +10, draw 3 and end -20 give 63 and 43.
    m_end = track.endValue + (track.endType == ValueBase::Previous ? base
                              : track.endType == ValueBase::Start  ? m_start
                                                                   : 0);
    m_end += draws ? DrawOffset(track.endRange) : 0;
}

template <class Number>
Number CWorkVal<Number>::GetAt(int frame, int total, int remaining) const
{
    if constexpr (std::is_integral_v<Number>)
    {
        return Interpolate(m_start, m_end, frame, total, remaining);
    }
    else
    {
        // Frames 0 to 4 at 2 ticks each give a last step of 9. Frame 2 with 1 tick remaining is
        // step 5, so a track from 0 to 90 stands at 50.
        const double elapsed = total * (1.0 * frame - GetFirstFrame()) + (remaining > 0 ? total - remaining : 0);
        const double last = total * (1.0 * GetLastFrame() - GetFirstFrame() + 1) - 1;
        if (elapsed >= last || GetFirstFrame() == GetLastFrame())
            return m_end;
        return m_start + (m_end - m_start) * elapsed / last;
    }
}

template <class Number>
bool CWorkVal<Number>::Update(int frame, int total, int remaining)
{
    m_current = GetAt(frame, total, remaining);
    return true;
}

template <class Number>
const CValRandom& CWorkValRandom<Number>::GetTrack() const
{
    return static_cast<const CEventValRandom*>(this->event)->value;
}

template <class Number>
bool CWorkValRandom<Number>::UpdateForward(int frame, int total, int remaining)
{
    m_currentRange = this->Interpolate(GetTrack().startRange, GetTrack().endRange, frame, total, remaining);
    return CWorkVal<Number>::Update(frame, total, remaining);
}

template class CWorkVal<int>;
template class CWorkVal<double>;
template class CWorkValRandom<int>;
template class CWorkValRandom<double>;
