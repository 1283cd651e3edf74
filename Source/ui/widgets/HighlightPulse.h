#pragma once

#include "ui/Counter.h"

// The glow of what has the focus: it comes within a few frames, breathes, and goes again.
class HighlightPulse
{
public:
    HighlightPulse();

    // Once a frame.
    void Step(bool isFocused);
    // The next breath begins bright.
    void Restart() { m_breath.Reset(); }

    // How much light to add, 0 to 64.
    int GetGlow() const { return m_breath.Interpolate(m_level.GetValue() / 4, 0); }
    // How far the focus has come, 0 to 256.
    int GetLevel() const { return m_level.GetValue(); }
    // The breath alone, between 0 and `range`.
    int GetBreath(int range) const { return m_breath.Interpolate(0, range); }

private:
    CCounter m_level;
    CCounter m_breath;
};
