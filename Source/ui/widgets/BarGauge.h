#pragma once

#include "ui/Counter.h"
#include "ui/Object.h"

#include <array>
#include <cstdint>

// A bar that shows how much of a maximum there is: up to three values, one over the other, what was just gained,
// and what would come with the choice under the focus. New values run in; how fast, the player decides.
class CBarGaugeBase : public CObject
{
public:
    static constexpr int kSegments = 3;

    // A maximum that is not above the minimum counts as one more.
    CBarGaugeBase(int priority, int kind, int x, int y, int width, int height, int minimum, int maximum);

    // Adds a value with a look of its own (0 to 7) while there is room, then changes the first one.
    void SetValue(int value, int style);
    void SetSegmentValue(int segment, int value);
    int GetSegmentValue(int segment) const;
    void SetGain(int amount);
    void SetPreview(int amount);
    void SetMaximum(int maximum);

    // New values run in; without it they are there at once.
    void SetAnimated(bool isAnimated) { m_bAnimated = isAnimated; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

protected:
    struct Segment
    {
        CCounter shown;
        int value = 0;
        int style = -1; // not there yet
    };

    // Pixels from the left end to a value.
    int GetLength(std::int64_t value) const;
    int Clamp(std::int64_t value) const;

    int m_nKind;
    int m_nMinimum;
    int m_nMaximum;
    std::array<Segment, kSegments> m_segments;
    CCounter m_gain;
    int m_nPreview = 0;
    CCounter m_pulse;
    bool m_bAnimated = true;
};

// A bar on its own.
class CBarGauge final : public CBarGaugeBase
{
public:
    CBarGauge(int priority, int kind, int x, int y, int length, int minimum, int maximum);
};
