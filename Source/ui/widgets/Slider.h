#pragma once

#include "ui/widgets/Button.h"

// A button whose setting runs from 0 to a maximum: its knob follows the mouse, or moves with left and right
// while the decide button is held. The system command does both.
class CSlider final : public CButton
{
public:
    CSlider(CObject* parent, int id);

    void SetValue(int value);
    // Takes and answers the value under the mouse.
    int SetFromMouseX(int mouseX);
    int GetCurrent() const;

    bool IsSlider() const override { return true; }
    void Draw(CSurface& target, int x, int y) override;
    bool HitTestPixel(int x, int y) const override;

    // Shows the arrows that tell the player to press left and right.
    bool m_bShowsArrows = false;
};
