#pragma once

#include "ui/widgets/Button.h"

// The panel of the status menu on which enigmatite buys a level for the heroine that the character bar has selected.
// A level costs the experience that she still lacks.
//
// A key spends nothing that it was not meant to: where the mouse has left its focus, keys and pad buy nothing until the
// player has chosen the button with them, too.
class CLevelUpButton final : public CButton
{
public:
    // `listener` is notified of a purchase.
    explicit CLevelUpButton(CObject* listener);

    // Gives it the focus of keys and pad.
    void Choose();

    void Draw(CSurface& target, int x, int y) override;
    void Execute() override;
    void SetFocus(bool isFocused) override;
    void Close() override { Release(); }
    bool HitTestPixel(int x, int y) const override;

private:
    void Buy(int heroine);

    CObjectPointer m_listener;
    bool m_bChosen = false; // with keys or pad
};
