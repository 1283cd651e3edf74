#pragma once

#include "ui/widgets/Button.h"

// The panel of the status menu on which enigmatite buys a level for the heroine that the character bar has selected.
// A level costs the experience that she still lacks. Only the mouse leads to it.
class CLevelUpButton final : public CButton
{
public:
    // `listener` is notified of a purchase.
    explicit CLevelUpButton(CObject* listener);

    void Draw(CSurface& target, int x, int y) override;
    void Execute() override;
    void Close() override { Release(); }
    bool HitTestPixel(int x, int y) const override;

private:
    void Buy(int heroine);

    CObjectPointer m_listener;
};
