/*
 * Mixes two counters into a glow: a level that rises with the focus and falls without it, and a
 * breath that cycles regardless.
 */
#include "ui/widgets/HighlightPulse.h"

#include "ui/SystemColors.h"

#include <algorithm>

namespace
{

std::uint32_t GetHighlight(int strength)
{
    const std::uint32_t full = GetSystemColor(SystemColor::Highlight);
    std::uint32_t color = 0;
    // At strength 256 a full channel gives 255 * 256 / 255 = 256; the cap keeps it from spilling
    // into the next channel.
    for (const int shift : {16, 8, 0})
        color |= std::min<std::uint32_t>((full >> shift & 255) * strength / 255, 255) << shift;
    return color;
}

} // namespace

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

std::uint32_t HighlightPulse::GetColor() const
{
    return GetHighlight(m_breath.Interpolate(GetLevel(), 0));
}

std::uint32_t HighlightPulse::GetSteadyColor() const
{
    return GetHighlight(GetLevel());
}
