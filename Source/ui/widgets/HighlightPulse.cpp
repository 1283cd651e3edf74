#include "ui/widgets/HighlightPulse.h"

HighlightPulse::HighlightPulse()
{
    m_level.SetRange(8, 0, 256);
    m_breath.Start(CounterMode::Cycle, 64, 0, 256);
}

void HighlightPulse::Step(bool isFocused)
{
    isFocused ? m_level.Increment() : m_level.Decrement();
    m_breath.Increment();
}
