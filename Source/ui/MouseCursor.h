#pragma once

#include "ui/Object.h"

namespace host
{
class Window;
}

// The game's own mouse pointer, above everything else. Outside the view, and when the player wants it, the
// system's pointer takes over; when he wants that, too, it fades away while the mouse rests.
class CMouseCursor final : public CObject
{
public:
    static constexpr int kSystemShape = 4; // 0 to 3 are the game's

    // The window outlives it.
    explicit CMouseCursor(host::Window& window);

    void SetShape(int shape);

    // How it is drawn at this moment, for those who draw it without the main thread.
    struct Look
    {
        int animation = -1; // of SystemSprite::Cursor
        int time = 0;
        Point place;
        int opacity = 0; // of 256
    };
    Look GetLook() const;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Show() override { m_bEnabled = true; }
    void Hide() override { m_bEnabled = false; }

    // The update takes the system's pointer away again where the game draws its own.
    void ShowSystemCursor();
    void HideSystemCursor();

private:
    void UpdateShape();
    bool IsIdleHidden() const;

    host::Window& m_window;
    int m_nShape = 0;
    bool m_bSystemCursor = true; // it is shown
    bool m_bVisible = false;     // or fades out
};

inline TObjectPointer<CMouseCursor> g_mouseCursor;
