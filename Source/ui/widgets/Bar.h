#pragma once

#include "ui/Object.h"
#include "ui/widgets/ButtonKind.h"

#include <cstdint>

// A strip with buttons that slides onto the screen and off again.
//
// With an automatic bar the pointer calls it from its hot zone; it also stays while the keys have one of its
// buttons in focus (HoldOpen), or for good when the player has pinned it. A class says where it stands, which
// buttons it carries and, in the last three operations, how it moves.
class CBar : public CObject
{
public:
    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    // Slides off and ends.
    void Close() override;
    void Show() override;
    void Hide() override;

    // The keys lead onto the bar and off it; an unpinned one goes at once.
    void HoldOpen(bool isHeld);
    void TogglePin();

    bool IsShown() const { return m_bShown; }
    const ButtonKinds& GetKinds() const { return m_kinds; }

protected:
    // `animation` of the cursor sprite is its picture and gives its size. It starts hidden.
    explicit CBar(int animation);

    // Takes the buttons `first` to `last` of the table that have a picture; sliders where the kind asks for one.
    void AddButtons(int first, int last);

    // Start the way in and the way out, from where it is now.
    virtual void StartShow() = 0;
    virtual void StartHide() = 0;
    virtual bool MustStayHidden() const { return false; }

    // Frames of a way, as the player wants it.
    static int GetSlideFrames();

    CCounter m_x;
    CCounter m_y;
    CCounter m_fade; // 0 to 256
    ButtonKinds m_kinds;
    std::int32_t* m_lpPin = nullptr; // settings word; null: it cannot be pinned

    // An automatic bar shows itself while the state word shares a bit with the first mask, and keeps still while
    // a question of the second one is open.
    int m_nStateMask = 0;
    int m_nConfirmationMask = 0;
    Rect m_rcHotZone;

private:
    bool IsCalled() const;
    bool IsSliderDragged() const;
    void StepAutomatic();

    bool m_bShown = false;
    bool m_bHeldOpen = false;
    bool m_bClosing = false;
};
