#include "adv/menu/bar/ControlBar.h"

#include "adv/menu/bar/StoryBars.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/widgets/ButtonList.h"

CLowerBar::CLowerBar(int animation, int x, int firstButton, int lastButton) : CBar(animation)
{
    m_x.SetValue(x);
    m_y.SetValue(g_nBaseScreenHeight);
    m_rcHotZone = {x, g_nBaseScreenHeight - m_nHeight, g_nBaseScreenWidth, g_nBaseScreenHeight};
    AddButtons(firstButton, lastButton);
}

void CLowerBar::StartShow()
{
    Slide(m_y, g_nBaseScreenHeight - m_nHeight);
}

void CLowerBar::StartHide()
{
    Slide(m_y, g_nBaseScreenHeight);
}

CControlBar::CControlBar()
    : CLowerBar(g_systemData.controlBar, g_systemData.controlBarX, SystemButton::ControlBarPin,
                SystemButton::SettingsMenu)
{
    m_nStateMask = ControllerState::Play;
    m_nConfirmationMask = kStoryQuestions;
    m_lpPin = &g_settings.controlBarPinned;
}

bool CControlBar::MustStayHidden() const
{
    return !AreBarsAllowed() || g_nSkipLevel != SkipLevel::None;
}

CAutoModeBar::CAutoModeBar()
    : CLowerBar(g_systemData.autoBar, g_systemData.autoBarX, SystemButton::AutoBarPin, SystemButton::AutoSpeed)
{
    m_nStateMask = ControllerState::Auto;
    m_nConfirmationMask = PendingConfirmation::SaveFromStory | PendingConfirmation::LoadFromStory;
    m_lpPin = &g_settings.autoBarPinned;
}

bool CAutoModeBar::MustStayHidden() const
{
    return !AreBarsAllowed() || g_nSkipLevel != SkipLevel::None;
}

CSkipModeBar::CSkipModeBar()
    : CLowerBar(g_systemData.skipBar, g_systemData.skipBarX, SystemButton::SkipBarPin, SystemButton::SkipSpeed)
{
    m_nStateMask = ControllerState::Skip;
    m_lpPin = &g_settings.skipBarPinned;
}

bool CSkipModeBar::MustStayHidden() const
{
    return !AreBarsAllowed();
}
