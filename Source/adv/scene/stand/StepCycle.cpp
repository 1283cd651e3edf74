/*
 * Moves a position round a ring of steps and finds the current step by subtracting one length
 * after another. This works only while m_nTotal is the sum of m_lengths, which SetStep maintains.
 */
#include "adv/scene/stand/StepCycle.h"

#include <algorithm>
#include <utility>

void CStepCycle::Advance()
{
    m_nPosition = m_nTotal > 0 ? (m_nPosition + 1) % m_nTotal : 0;
}

int CStepCycle::CurrentStep() const
{
    return std::max(FindStep(m_nPosition), 0);
}

bool CStepCycle::IsStepStart(int frames) const
{
    const int step = FindStep(m_nPosition);
    // With lengths 10 and 5, position 12 has begun its step within 3 frames, since 9 lies in step
    // 0, but not within 2.
    return step < 0 || step != FindStep(m_nPosition - frames);
}

void CStepCycle::SetStep(int index, int length)
{
    if (index >= std::ssize(m_lengths))
        m_lengths.resize(index + 1);
    const bool isBehind = index < FindStep(m_nPosition);
    // A step that grows from 10 to 14 adds 4 to the total, and to the position if that lies in a
    // later step.
    const int change = length - std::exchange(m_lengths[index], length);
    m_nTotal += change;
    if (isBehind)
        m_nPosition += change;
}

int CStepCycle::FindStep(int position) const
{
    for (int step = 0; position >= 0 && step < std::ssize(m_lengths); ++step)
    {
        position -= m_lengths[step];
        if (position < 0)
            return step;
    }
    return -1;
}
