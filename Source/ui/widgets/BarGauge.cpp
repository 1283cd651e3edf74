/*
 * Draws a horizontal gauge from up to three running values, with pulsing stretches for a gain and
 * a preview. The setters clamp their input to the range and start counters, Update steps these,
 * and Draw turns what they show at present into pixels. Gain and preview are worked out from the
 * first segment's value when they are set, so that value has to be set before them.
 */
#include "ui/widgets/BarGauge.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "ui/Units.h"
#include "ui/widgets/WindowParts.h"

#include <algorithm>
#include <iterator>

namespace
{

constexpr int kRunFrames = 8;
constexpr int kPulseFrames = 48;
constexpr int kBarGaugeHeight = 8;

constexpr std::uint32_t kGainColor = 0xFFF0B0;
constexpr std::uint32_t kLossColor = 0xE05048;

// By style.
constexpr std::uint32_t kColors[] = {0xA0A0A0, 0x808080, 0xA0A0A0, 0x40A0E0, 0x40C060, 0xE0C040, 0xE060A0, 0xE08040};

std::uint32_t GetColor(int style)
{
    return kColors[style >= 0 && style < std::ssize(kColors) ? style : 0];
}

} // namespace

CBarGaugeBase::CBarGaugeBase(int priority, int kind, int x, int y, int width, int height, int minimum, int maximum)
    : m_nKind(kind), m_nMinimum(minimum)
{
    m_nPriority = priority;
    m_nX = x;
    m_nY = y;
    m_nWidth = width;
    m_nHeight = height;
    SetMaximum(maximum);
    m_pulse.Start(CounterMode::Cycle, kPulseFrames, 96, 256);
}

void CBarGaugeBase::SetMaximum(int maximum)
{
    // Keeps the range at least 1 wide, since GetLength divides by it. Stored values are not
    // clamped anew here; GetLength does that when drawing.
    m_nMaximum = std::max(maximum, m_nMinimum + 1);
}

int CBarGaugeBase::Clamp(std::int64_t value) const
{
    return static_cast<int>(std::clamp<std::int64_t>(value, m_nMinimum, m_nMaximum));
}

int CBarGaugeBase::GetLength(std::int64_t value) const
{
    // The product is taken in 64 bits so that large values do not overflow, and the result is
    // rounded down. With a range of 0 to 300 and a width of 200, 75 gives 50 pixels and 1 gives
    // none.
    return static_cast<int>((Clamp(value) - std::int64_t{m_nMinimum}) * m_nWidth /
                            (std::int64_t{m_nMaximum} - m_nMinimum));
}

void CBarGaugeBase::Start(CCounter& counter, int from, int to) const
{
    // An animated run takes at least one frame, however short the scaled duration gets.
    counter.Start(CounterMode::Linear, m_bAnimated ? std::max(1, ScaleEffectDuration(kRunFrames)) : 0, from, to);
}

void CBarGaugeBase::SetValue(int value, int style)
{
    const auto isFree = [](const Segment& segment) { return segment.style < 0; };
    // The segment with this style comes first, then a free one, then the first segment, which is
    // overwritten. With styles 1, 2 and 3 in use, a value of style 4 replaces segment 0.
    auto segment = std::ranges::find(m_segments, style, &Segment::style);
    if (segment == m_segments.end())
        segment = std::ranges::find_if(m_segments, isFree);
    if (segment == m_segments.end())
        segment = m_segments.begin();
    // This has to be asked before the style is set, which marks the segment as used. A new segment
    // runs in from the minimum.
    if (isFree(*segment))
        segment->shown.SetValue(m_nMinimum);
    segment->style = std::max(style, 0);
    SetSegmentValue(static_cast<int>(segment - m_segments.begin()), value);
}

void CBarGaugeBase::SetSegmentValue(int segment, int value)
{
    if (segment < 0 || segment >= kSegments)
        return;
    Segment& changed = m_segments[segment];
    changed.value = Clamp(value);
    // Starts from what is shown now, so a change in the middle of a run goes on without a jump.
    Start(changed.shown, changed.shown.GetValue(), changed.value);
}

void CBarGaugeBase::SetGain(int amount)
{
    // Only the part that fits is kept: at 90 of 100, an amount of 30 becomes a gain of 10. The sum
    // is made in 64 bits before it is clamped.
    Start(m_gain, 0, Clamp(std::int64_t{m_segments[0].value} + amount) - m_segments[0].value);
}

void CBarGaugeBase::SetPreview(int amount)
{
    m_nPreview = Clamp(std::int64_t{m_segments[0].value} + amount) - m_segments[0].value;
}

void CBarGaugeBase::Update()
{
    for (Segment& segment : m_segments)
        segment.shown.Increment();
    m_gain.Increment();
    m_pulse.Increment();
}

// A bar with a bright upper and a dark lower edge.
void CBarGaugeBase::DrawPart(CSurface& target, Point corner, int from, int to, std::uint32_t color, int alpha) const
{
    // This also drops a gain or preview of 0, whose ends fall on the same pixel.
    if (from >= to)
        return;
    const float left = float(corner.x + from);
    const float right = float(corner.x + to);
    const float top = float(corner.y);
    const float bottom = float(corner.y + m_nHeight);
    target.FillRect({left, top, right, bottom}, color, DrawMode::Alpha, alpha);
    target.FillRect({left, top, right, top + float(std::max(m_nHeight / 3, 1))}, 0xFFFFFF, DrawMode::Alpha, alpha / 4);
    target.FillRect({left, bottom - 1, right, bottom}, 0, DrawMode::Alpha, alpha / 4);
}

void CBarGaugeBase::Draw(CSurface& target, int x, int y)
{
    const Point corner{x + GetX(), y + GetY()};
    std::array<const Segment*, kSegments> order{};
    std::ranges::transform(m_segments, order.begin(), [](const Segment& segment) { return &segment; });
    // The longest is painted first so that shorter ones stay visible on top of it. Sorting
    // pointers leaves m_segments alone, whose indexes callers use; equal values keep their order,
    // the later segment on top.
    std::ranges::stable_sort(order, std::ranges::greater(),
                             [](const Segment* segment) { return segment->shown.GetValue(); });
    for (const Segment* segment : order)
        if (segment->style >= 0)
            DrawPart(target, corner, 0, GetLength(segment->shown.GetValue()), GetColor(segment->style), 256);

    const std::int64_t value = GetShownValue();
    const std::int64_t gained = value + m_gain.GetValue();
    DrawPart(target, corner, GetLength(value), GetLength(gained), kGainColor, m_pulse.GetValue());
    // The preview begins where the gain ends. At 60 of 100 with no gain, a preview of -20 paints
    // 40 to 60 in the loss color, over the segments; the smaller end has to go first, or DrawPart
    // would paint nothing.
    const std::int64_t next = gained + m_nPreview;
    DrawPart(target, corner, GetLength(std::min(gained, next)), GetLength(std::max(gained, next)),
             m_nPreview < 0 ? kLossColor : kGainColor, m_pulse.GetValue());
}

CBarGauge::CBarGauge(int priority, int kind, int x, int y, int length, int minimum, int maximum)
    : CBarGaugeBase(priority, kind, x, y, length, kBarGaugeHeight, minimum, maximum)
{
}

void CBarGauge::Draw(CSurface& target, int x, int y)
{
    const Rect bar{x + GetX(), y + GetY(), x + GetX() + m_nWidth, y + GetY() + m_nHeight};
    // Painted before the bar, so that it lies behind and shows as an edge of one pixel.
    DrawWindowPart(target, WindowPart::Groove, {bar.left - 1, bar.top - 1, bar.right + 1, bar.bottom + 1});
    CBarGaugeBase::Draw(target, x, y);
}
