#pragma once

#include "ui/Counter.h"
#include "ui/Object.h"

#include <array>
#include <cstdint>

// A bar that shows how much of a maximum there is.
//
// It holds up to three values, each with a look of its own, one over the other; behind the first one it shows what
// was just gained and what the choice under the focus would change. New values run in, as fast as the player wants.
class CBarGaugeBase : public CObject
{
public:
    static constexpr int kSegments = 3;

    // A maximum that is not above the minimum counts as one more.
    CBarGaugeBase(int priority, int kind, int x, int y, int width, int height, int minimum, int maximum);

    // Changes the value of that look (0 to 7), or adds it while there is room.
    void SetValue(int value, int style);
    void SetSegmentValue(int segment, int value);
    // Runs in from 0; a negative preview is what would be lost.
    void SetGain(int amount);
    void SetPreview(int amount);
    void SetMaximum(int maximum);
    // Without it new values are there at once.
    void SetAnimated(bool isAnimated) { m_bAnimated = isAnimated; }

    int GetMaximum() const { return m_nMaximum; }
    int GetValue(int segment = 0) const { return m_segments[segment].value; }
    // What it shows now.
    int GetShownValue(int segment = 0) const { return m_segments[segment].shown.GetValue(); }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

protected:
    int m_nKind;

private:
    struct Segment
    {
        CCounter shown;
        int value = 0;
        int style = -1; // below 0: not in use
    };

    int Clamp(std::int64_t value) const;
    // Pixels from the left end to a value.
    int GetLength(std::int64_t value) const;
    void DrawPart(CSurface& target, Point corner, int from, int to, std::uint32_t color, int alpha) const;
    void Start(CCounter& counter, int from, int to) const;

    int m_nMinimum;
    int m_nMaximum;
    std::array<Segment, kSegments> m_segments;
    CCounter m_gain;
    int m_nPreview = 0;
    CCounter m_pulse;
    bool m_bAnimated = true;
};

// A bar that stands on its own, with the groove that it lies in.
class CBarGauge final : public CBarGaugeBase
{
public:
    CBarGauge(int priority, int kind, int x, int y, int length, int minimum, int maximum);

    void Draw(CSurface& target, int x, int y) override;
};
