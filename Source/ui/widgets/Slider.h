#pragma once

#include "ui/widgets/Button.h"

// A button whose setting runs from 0 to a maximum: its knob follows the mouse, or moves with left and right while
// the decide button is held. The system command does both.
class CSlider final : public CButton
{
public:
    CSlider(CObject* parent, int id, int row = -1);

    // Brought into its range.
    void SetValue(int value);
    // Takes and answers the value under the mouse.
    int SetFromMouseX(int mouseX);
    int GetCurrent() const;

    bool IsSlider() const override { return true; }
    void Draw(CSurface& target, int x, int y) override;
    bool HitTestPixel(int x, int y) const override;

private:
    int GetKnobX() const;
};

// What moves the focused slider now. The system command sets it; bars stay meanwhile.
enum class SliderDrag
{
    None,
    Mouse,
    Keys, // arrows beside the knob tell so
};

inline SliderDrag g_sliderDrag = SliderDrag::None;
