/*
 * Sets up a bar that slides between two places: at x equal to the screen's width it is out of
 * sight, and its own width further left it is fully shown. The constructor starts it hidden.
 */
#include "adv/menu/save/SaveBar.h"

#include "adv/menu/bar/StoryBars.h"
#include "game/GameManager.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/widgets/ButtonList.h"

CSaveBar::CSaveBar() : CBar(g_systemData.saveBar)
{
    m_x.SetValue(g_nBaseScreenWidth);
    // The strip that the bar covers when it is out, over the full height.
    m_rcHotZone = {g_nBaseScreenWidth - m_nWidth, 0, g_nBaseScreenWidth, g_nBaseScreenHeight};
    m_nStateMask = ControllerState::Play | ControllerState::Auto;
    m_nConfirmationMask = kStoryQuestions;
    m_lpPin = &g_settings.saveBarPinned;
    m_kinds.Add(ButtonKind::SaveSlot);
    AddButtons(SystemButton::SaveBarUp, SystemButton::SaveBarUp);
    AddButtons(SystemButton::SaveBarDown, SystemButton::SaveBarPin);
}

void CSaveBar::StartShow()
{
    Slide(m_x, g_nBaseScreenWidth - m_nWidth);
}

void CSaveBar::StartHide()
{
    Slide(m_x, g_nBaseScreenWidth);
}

bool CSaveBar::MustStayHidden() const
{
    return !AreBarsAllowed() || g_nSkipLevel != SkipLevel::None || !GetGameManager().CanSave();
}
