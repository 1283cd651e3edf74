/*
 * Parks the quick settings bar just off the left edge, flush with the bottom of the screen, and
 * moves it only sideways. The hot zone is the rectangle that the bar covers when it is fully out.
 * It stays away during skip mode, and wherever the rules for all story bars or its own forbid it.
 */
#include "adv/menu/bar/QuickConfigBar.h"

#include "adv/menu/bar/StoryBars.h"
#include "adv/scene/message/Choice.h"
#include "engine/platform/file/MapData.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectSlots.h"
#include "ui/widgets/ButtonList.h"

namespace
{

bool AreQuickSettingsAllowed()
{
    // Choice buttons block the bar in any case, the choice menu only when the game's definition
    // does not allow the bar beside it.
    const bool isChoiceInTheWay = g_choiceButtons || (g_choiceMenu && !g_systemData.choice.allowQuickBar);
    return g_settings.quickSettingsEnabled && !g_questWindow && !g_stateMap.GetInt(key::PanelsHidden) &&
           !isChoiceInTheWay;
}

} // namespace

CQuickConfigBar::CQuickConfigBar() : CBar(g_systemData.quickBar)
{
    m_x.SetValue(-m_nWidth);
    m_y.SetValue(g_nBaseScreenHeight - m_nHeight);
    m_rcHotZone = {0, g_nBaseScreenHeight - m_nHeight, m_nWidth, g_nBaseScreenHeight};
    m_nStateMask = ControllerState::Play | ControllerState::Auto;
    m_nConfirmationMask = kStoryQuestions;
    AddButtons(SystemButton::FirstQuickWindowMode, SystemButton::QuickBarSwitch);
}

void CQuickConfigBar::StartShow()
{
    Slide(m_x, 0);
}

void CQuickConfigBar::StartHide()
{
    Slide(m_x, -m_nWidth);
}

bool CQuickConfigBar::MustStayHidden() const
{
    return !AreBarsAllowed() || g_nSkipLevel != SkipLevel::None || !AreQuickSettingsAllowed();
}
