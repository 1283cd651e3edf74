/*
 * Draws the marks for a message that waits for a click, a page that waits to be turned, and text
 * already read. Update works out alphas and places from the wait word, the text and the choice,
 * and Draw only uses them, with the player's settings deciding what appears. A message holder,
 * where there is one, decides where the click and page marks go.
 */
#include "adv/scene/message/ModeIcon.h"

#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageWindow.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/Script.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/DrawPriority.h"
#include "ui/text/String.h"

#include <algorithm>

namespace
{

// Alpha a frame.
constexpr int kClickMarkStep = 32;
constexpr int kPageMarkStep = 8;

// A whole text is on the screen, and the player is the one to go on.
bool IsTextWaiting(int waitWord)
{
    // The empty text that WaitForClick makes shows no mark.
    return g_nControllerState & ControllerState::Play && g_nWaitWord & waitWord && g_messageText &&
           !g_messageText->GetLayout().GetText().empty() && g_messageText->IsComplete();
}

// There is nothing to choose, and the next press goes on.
bool IsChoiceWaiting()
{
    return g_nControllerState & ControllerState::Play && g_nWaitWord == WaitWord::ChoiceMenu &&
           IsChoiceWithoutAnswer() && (!g_messageText || g_messageText->IsComplete());
}

Point FromWindow(Point offset)
{
    // Uses the configured place instead of the live window, so it also works when there is none.
    return {g_systemData.messageWindow.x + offset.x, g_systemData.messageWindow.y + offset.y};
}

} // namespace

CModeIcon::CModeIcon()
    : m_pageMark(g_systemData.pageMarkAnimation), m_readMark(g_systemData.readMarkAnimation), m_nPageStep(kPageMarkStep)
{
    m_nLayer = Layer::Message;
    m_nPriority = DrawPriority::WaitMark;
}

void CModeIcon::Update()
{
    m_pageMark.Step();
    m_readMark.Step();
    // While the state map's flag is set, the last value stays.
    if (!g_stateMap.GetInt(key::ReadCheckDisabled))
        m_bRead = IsReadCheckDisabled();
    UpdateClickMark();
    UpdatePageMark();
}

void CModeIcon::UpdateClickMark()
{
    const bool isChoice = IsChoiceWaiting();
    if (!isChoice && !IsTextWaiting(WaitWord::Message))
    {
        // Takes 256 / 32 = 8 frames to fade. The place is kept meanwhile, so the mark fades where
        // it stood.
        m_nClickAlpha = std::max(m_nClickAlpha - kClickMarkStep, 0);
        return;
    }
    // A plain message leaves the place empty, and DrawClickMark then takes the one in the window.
    m_clickPlace.reset();
    if (g_messageHolder)
        m_clickPlace = g_messageHolder->GetMarkPosition();
    else if (isChoice) // there may be nothing else to see
        m_clickPlace = FromWindow(g_systemData.clickMark);
    m_nClickAlpha = std::min(m_nClickAlpha + kClickMarkStep, 256);
    m_clickMark.SetAnime(g_systemData.clickMarkAnimations[m_bRead]);
    m_clickMark.Step();
}

void CModeIcon::UpdatePageMark()
{
    if (!IsTextWaiting(WaitWord::MessagePage))
    {
        // This mark goes at once instead of fading, and the next one rises from 0 again.
        m_nPageAlpha = 0;
        m_nPageStep = kPageMarkStep;
        return;
    }
    // The alpha swings: 256 / 8 = 32 frames up, then the step turns round for 32 frames down.
    m_nPageAlpha += m_nPageStep;
    if (m_nPageAlpha <= 0 || m_nPageAlpha >= 256)
        m_nPageStep = -m_nPageStep;
}

void CModeIcon::Draw(CSurface& target, int x, int y)
{
    if (g_settings.waitMark && m_nClickAlpha > 0)
        DrawClickMark(target, x, y);
    if (g_settings.readMark && m_bRead && g_messageWindow)
        DrawReadMark(target, x, y);
    if (g_settings.waitMark && m_nPageAlpha > 0 && g_messageText)
        DrawPageMark(target, x, y);
}

void CModeIcon::DrawClickMark(CSurface& target, int x, int y) const
{
    // Without a place of its own the mark belongs to the window, and goes undrawn when that is
    // gone.
    if (!m_clickPlace && !g_messageWindow)
        return;
    const Point place = m_clickPlace.value_or(FromWindow(g_systemData.clickMark));
    m_clickMark.Draw(target, x + place.x, y + place.y, m_nClickAlpha);
}

void CModeIcon::DrawReadMark(CSurface& target, int x, int y) const
{
    const Point place = FromWindow(g_systemData.readMark);
    // Takes the window's alpha, so the mark fades in and out with it.
    m_readMark.Draw(target, x + place.x, y + place.y, g_messageWindow->m_counter.GetValue());
}

// Its origin is the lower right corner of the last character.
void CModeIcon::DrawPageMark(CSurface& target, int x, int y) const
{
    const Point last = g_messageText->GetEndPosition();
    const SystemData::FontSize& size = g_messageText->GetLayout().GetCharSize();
    // A last character at 400, 300 with a size of 24 by 24 puts the corner at 424, 324.
    const Point end{last.x + size.width, last.y + size.height};
    // With a holder the text's position is in the holder's own coordinates, so it has to be
    // converted.
    const Point place = g_messageHolder ? g_messageHolder->ToScreen(end) : end;
    m_pageMark.Draw(target, x + place.x, y + place.y, m_nPageAlpha);
}
