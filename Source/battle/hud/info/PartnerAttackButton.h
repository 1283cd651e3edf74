#pragma once

#include "ui/Object.h"

class CMeka;

// The prompt that the partner shows while she can be asked to join in, with a ring that shows the time for it.
// It goes with her or with the player's unit.
class CPartnerAttackButton : public CObject
{
public:
    explicit CPartnerAttackButton(CMeka& partner);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override { m_bClosing = true; }

private:
    bool IsShown() const;
    void DrawCharge(CSurface& target, Point at) const;
    void DrawHalfTurned(CSurface& target, int pattern, Point at, int angle) const;

    TObjectPointer<CMeka> m_partner;
    bool m_bClosing = false;
};
