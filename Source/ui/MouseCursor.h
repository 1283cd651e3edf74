#pragma once

#include "ui/Object.h"

// The game's own mouse pointer, above everything else. Outside the window, and when the player wants it, the
// system's pointer takes over; it fades away while the mouse rests, when the player wants that.
class CMouseCursor final : public CObject
{
public:
    static constexpr int SystemShape = 4; // 0 to 3 are the game's

    CMouseCursor();

    void SetShape(int shape);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Show() override { m_bEnabled = true; }
    void Hide() override { m_bEnabled = false; }

    // Message boxes and panic mode need the system's pointer whatever the shape; the next update takes it
    // back where the game draws its own.
    void ShowSystemCursor();
    void HideSystemCursor();

private:
    void Animate();
    bool IsIdleHidden() const;

    int m_nShape = 0;
    bool m_bSystemCursor = false; // it is shown
    bool m_bFadingOut = true;
};
