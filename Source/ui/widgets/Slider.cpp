/*
 * Maps a stored setting between 0 and GetValue() to a knob along the button's width, and a mouse
 * position back to the setting. GetValue() is the maximum here and GetCurrent() the value itself.
 * Changes go through SetValue, which clamps and writes straight to the setting, so there is no
 * second copy to keep in step.
 */
#include "ui/widgets/Slider.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"

#include <algorithm>
#include <cstdint>

namespace
{

constexpr int kReachX = 6; // around the track
constexpr int kReachY = 12;
constexpr int kTrackHeight = 4;
constexpr int kArrowDistance = 24;
constexpr int kArrowBob = 16;
constexpr std::uint32_t kTrackColor = 0x8CA8CC;

} // namespace

CSlider::CSlider(CObject* parent, int id, int row) : CButton(parent, id, row)
{
    // Brings a stored setting that is out of range back into it at once.
    SetValue(GetCurrent());
}

int CSlider::GetCurrent() const
{
    return GetSetting() ? *GetSetting() : 0;
}

void CSlider::SetValue(int value)
{
    if (GetSetting())
        *GetSetting() = std::clamp(value, 0, std::max(GetValue(), 0));
}

int CSlider::SetFromMouseX(int mouseX)
{
    const int maximum = GetValue();
    const bool hasWay = maximum > 0 && m_nWidth > 0;
    // Half a step is added so that the nearest value wins: with a width of 100 and a maximum of 4,
    // 37 pixels from the left give 49 * 4 / 100 = 1, and 38 give 2. Positions beyond the ends are
    // clamped in SetValue.
    SetValue(hasWay ? (m_nWidth / maximum / 2 + mouseX - GetX()) * maximum / m_nWidth : 0);
    return GetCurrent();
}

int CSlider::GetKnobX() const
{
    return GetX() + (GetValue() > 0 ? GetCurrent() * m_nWidth / GetValue() : 0);
}

void CSlider::Draw(CSurface& target, int x, int y)
{
    const int alpha = GetShownAlpha();
    if (!m_anime || alpha <= 0)
        return;
    const float trackY = float(y + GetY() + m_nPictureY);
    const float left = float(x + GetX());
    target.FillRect({left, trackY - kTrackHeight / 2, left + float(m_nWidth), trackY + kTrackHeight / 2}, kTrackColor,
                    DrawMode::Alpha, alpha / 2);

    const auto draw = [&](int look, int distance, std::uint32_t mode, int strength) {
        const int pattern = m_anime->GetPatternIndex(GetLookAnime(look), 0);
        m_anime->Draw(target, pattern, float(x + GetKnobX() + distance), trackY, mode, strength);
    };
    draw(0, 0, DrawMode::Normal, alpha);
    if (!IsFocused())
        return;
    draw(0, 0, DrawMode::Add, m_pulse.GetGlow() + 32);
    if (g_sliderDrag != SliderDrag::Keys)
        return;
    const int distance = kArrowDistance + m_pulse.GetBreath(kArrowBob);
    draw(1, -distance, DrawMode::Normal, alpha);
    draw(2, distance, DrawMode::Normal, alpha);
}

bool CSlider::HitTestPixel(int x, int y) const
{
    const int trackY = GetY() + m_nPictureY;
    return IsOnScreen(x, y) &&
           Rect{GetX() - kReachX, trackY - kReachY, GetX() + m_nWidth + kReachX, trackY + kReachY}.Contains(x, y);
}
