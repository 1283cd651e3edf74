#pragma once

#include "ui/Object.h"
#include "ui/SystemPicture.h"
#include "ui/widgets/ButtonKind.h"

#include <cstdint>

// A strip with buttons that slides onto the screen and off again.
//
// A class says where its bar stands, which buttons it carries and, in the last three operations, how it moves.
// Some bars are shown and hidden by their owner. An automatic one (m_nStateMask) comes when the pointer enters its
// hot zone, when the keys lead onto it (HoldOpen), or for good when the player has pinned it.
class CBar : public CObject
{
public:
    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    // Slides off and ends; its buttons take no more input.
    void Close() override;
    void Show() override;
    void Hide() override;
    int GetX() const override { return m_x.GetValue(); }
    int GetY() const override { return m_y.GetValue(); }

    // The keys lead onto the bar and off it. One that is not pinned hides at once then.
    void HoldOpen(bool isHeld);
    void TogglePin();

    bool IsShown() const { return m_bShown; }
    // Automatic bars: whether it is its time now.
    bool CanShow() const;
    const ButtonKinds& GetKinds() const { return m_kinds; }

protected:
    // Shows an animation of the cursor sprite, which also gives the size. It starts hidden.
    explicit CBar(int animation);

    // Takes the buttons `first` to `last` of the table that have a picture.
    void AddButtons(int first, int last);

    // Start the way in and the way out, from the present place.
    virtual void StartShow() = 0;
    virtual void StartHide() = 0;
    virtual bool MustStayHidden() const { return false; }

    // Starts one of the two tracks as all bars move.
    static void Slide(CCounter& track, int to);

    CCounter m_x;
    CCounter m_y;
    SystemPicture m_picture;
    ButtonKinds m_kinds;

    // Automatic bars only: states that they are there for, questions (PendingConfirmation) during which they
    // keep still, and the settings word that pins them.
    int m_nStateMask = 0;
    int m_nConfirmationMask = 0;
    std::int32_t* m_lpPin = nullptr;
    Rect m_rcHotZone;

private:
    bool IsPinned() const { return m_lpPin && *m_lpPin; }
    bool IsUnderPopup() const;
    bool IsWanted() const;
    bool TakesFocusAway() const;
    void ShowOrHide();

    CCounter m_fade;
    bool m_bShown = false;
    bool m_bHeldOpen = false;
    bool m_bClosing = false;
};
