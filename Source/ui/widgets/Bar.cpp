/*
 * Shows, hides and moves a strip of buttons. Show and Hide flip one flag, start the fade and leave
 * the movement to StartShow and StartHide of the derived class. For a bar with a state mask,
 * Update first compares that flag with the answer of IsWanted; then it steps both position tracks
 * and the fade. A closed bar must still be updated until the fade has ended, because Update is
 * what releases it.
 */
#include "ui/widgets/Bar.h"

#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/InputState.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/Notices.h"
#include "ui/widgets/Slider.h"

#include <algorithm>

namespace
{

constexpr int kSlideFrames = 8;
constexpr ButtonKinds kSliders{ButtonKind::AutoSlider, ButtonKind::SkipSlider, ButtonKind::QuickSlider,
                               ButtonKind::SlideshowSlider};
constexpr ButtonKinds kQuickSettings{ButtonKind::QuickChoice, ButtonKind::QuickSwitch, ButtonKind::QuickSlider};

} // namespace

CBar::CBar(int animation) : m_picture(animation)
{
    m_nPriority = DrawPriority::Bar;
    m_nAlpha = 0;
    const Rect bounds = m_picture.GetBounds();
    m_nWidth = bounds.right;
    m_nHeight = bounds.bottom;
}

void CBar::AddButtons(int first, int last)
{
    for (int id = first; id <= last; ++id)
    {
        const ButtonRow& row = GetButtonRow(id);
        const bool isSlider = kSliders.Has(row.kind);
        // A slider needs its first pattern; another button can do with the third alone. Patterns
        // {-1, 4, 7} therefore make a button but no slider.
        if (row.patterns[0] < 0 && (isSlider || row.patterns[2] < 0))
            continue;
        m_kinds.Add(row.kind);
        if (isSlider)
            MakeChild<CSlider>(*this, this, id);
        else
            MakeChild<CButton>(*this, this, id);
    }
}

void CBar::Slide(CCounter& track, int to)
{
    track.StartTo(CounterMode::Decelerate, MenuFrames(kSlideFrames), to);
}

void CBar::Show()
{
    if (m_bShown || m_bClosing)
        return;
    m_bShown = true;
    m_fade.StartTo(CounterMode::Linear, MenuFrames(kSlideFrames), 256);
    StartShow();
}

void CBar::Hide()
{
    // Cleared even when the bar is hidden already; a hold left behind could bring an automatic bar
    // back at the next Update.
    m_bHeldOpen = false;
    if (!m_bShown)
        return;
    m_bShown = false;
    m_fade.StartTo(CounterMode::Linear, MenuFrames(kSlideFrames), 0);
    if (TakesFocusAway())
    {
        g_focus->SetFocus(false);
        g_focus.Set(nullptr);
        CloseHelpChip();
    }
    StartHide();
}

// A focus that is left on a button off the screen would swallow the keys that turn the page. The save bar's slots stay
// on the screen when a menu opens.
bool CBar::TakesFocusAway() const
{
    if (!g_focus)
        return false;
    const int kind = g_focus->GetKind();
    // A focus on the quick settings goes whichever bar hides. Other kinds lose it only when an
    // automatic bar that carries them hides and no menu is open.
    return kQuickSettings.Has(kind) || (m_nStateMask && m_kinds.Has(kind) && !g_bMenuOpen);
}

void CBar::Close()
{
    if (m_bClosing)
        return;
    Hide();
    m_bClosing = true;
    for (const CObjectPointer& child : GetChildren())
        if (auto* button = dynamic_cast<CButton*>(child.Get()))
            button->RemoveFromButtonList();
}

void CBar::HoldOpen(bool isHeld)
{
    m_bHeldOpen = isHeld;
    if (isHeld)
        Show();
    else if (!IsPinned())
        Hide();
}

void CBar::TogglePin()
{
    if (m_lpPin)
        *m_lpPin = !*m_lpPin;
}

void CBar::Update()
{
    if (m_nStateMask && !m_bClosing)
        ShowOrHide();
    m_x.Increment();
    m_y.Increment();
    m_fade.Increment();
    m_picture.Step();
    // Buttons carried by the bar multiply their own opacity by this.
    m_nAlpha = m_fade.GetValue();
    if (m_bClosing && m_fade.IsAtEnd())
        Release();
}

bool CBar::CanShow() const
{
    // A popup keeps a hidden bar from coming but does not send away one that is shown.
    return !m_bClosing && g_nControllerState & m_nStateMask && !MustStayHidden() && (m_bShown || !IsUnderPopup());
}

// Nothing on it could be pressed.
bool CBar::IsUnderPopup() const
{
    constexpr int kPopups = WaitWord::Show | WaitWord::MessageBox | WaitWord::Menu;
    const auto isOfUse = [](const CObjectPointer& child) {
        const auto* button = dynamic_cast<const CButton*>(child.Get());
        return button && button->AcceptsInput();
    };
    return g_nWaitWord & kPopups && std::ranges::none_of(GetChildren(), isOfUse);
}

// One that is there also stays while the player uses the keys.
bool CBar::IsWanted() const
{
    if (!CanShow())
        return false;
    const bool isPointedAt = g_bWindowActive && m_rcHotZone.Contains(g_inputState.mouseX, g_inputState.mouseY);
    // While a slider of its kinds is dragged the bar stays, even when the pointer has left the hot
    // zone.
    const bool isDragged = g_sliderDrag != SliderDrag::None && g_focus && m_kinds.Has(g_focus->GetKind());
    if (IsPinned() || isDragged)
        return true;
    // If the pointer rests in the zone while the keys are in use, a shown bar stays, and a hidden
    // one comes only when held. Once the mouse is active outside the zone, even a held bar goes,
    // and Hide drops the hold.
    return m_bShown ? isPointedAt || !g_inputState.mouseActive
                    : m_bHeldOpen || (isPointedAt && g_inputState.mouseActive);
}

void CBar::ShowOrHide()
{
    if (g_nControllerState == ControllerState::Confirming && g_pendingConfirmation & m_nConfirmationMask)
        return;
    if (IsWanted() != m_bShown)
        m_bShown ? Hide() : Show();
}

void CBar::Draw(CSurface& target, int x, int y)
{
    if (m_nAlpha > 0)
        m_picture.Draw(target, x + GetX(), y + GetY(), m_nAlpha);
}
