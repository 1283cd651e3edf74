#pragma once

#include "ui/Counter.h"

#include <cstdint>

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
    // The light to add in the game's highlight colour, 0xRRGGBB: as it breathes, and at its brightest.
    std::uint32_t GetColor() const;
    std::uint32_t GetSteadyColor() const;
    // How far the focus has come, 0 to 256.
    int GetLevel() const { return m_level.GetValue(); }
    // The breath alone, between 0 and `range`.
    int GetBreath(int range) const { return m_breath.Interpolate(0, range); }

private:
    CCounter m_level;
    CCounter m_breath;
};
