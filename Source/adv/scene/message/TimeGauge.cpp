/*
 * Fills a bar in proportion to a voice's position or to the auto mode counter. Each update
 * measures first, then decides from the fresh values whether to fade in or out; once faded out,
 * the gauge releases itself unless it is only hidden.
 */
#include "adv/scene/message/TimeGauge.h"

#include "adv/scene/message/Message.h"
#include "adv/scene/sound/Voice.h"
#include "state/ControllerState.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/Units.h"

#include <algorithm>

namespace
{

constexpr int kFadeFrames = 16;

} // namespace

CTimeGauge::CTimeGauge(Mode mode, int length) : m_mode(mode), m_nLength(length)
{
    const auto& look = g_systemData.timeGauges[static_cast<int>(mode)];
    m_nLayer = Layer::Message;
    m_nPriority = DrawPriority::TimeGauge;
    SetPos(look.position.x, look.position.y);
    m_frame.SetAnime(look.frame);
    m_bar.SetAnime(look.bar);
    m_counter.SetRange(ScaleWindowFrames(kFadeFrames), 0, 256);
}

void CTimeGauge::Measure()
{
    // When the counter or the voice is gone, the last length and position stay, so the bar keeps
    // its filling while it fades out.
    if (m_mode == Mode::Auto && g_nAutoCounter > 0)
    {
        m_nLength = GetAutoDelay();
        m_nCurrent = g_nAutoCounter;
    }
    else if (m_mode == Mode::Voice && g_currentVoice)
    {
        m_nLength = g_currentVoice->GetLength();
        m_nCurrent = g_currentVoice->GetPosition();
    }
}

bool CTimeGauge::IsRunning() const
{
    if (m_mode == Mode::Auto)
        return g_nAutoCounter != 0 && g_nControllerState == ControllerState::Auto;
    return m_nCurrent < m_nLength && g_currentVoice;
}

void CTimeGauge::Update()
{
    m_frame.Step();
    m_bar.Step();
    Measure();
    if (m_state == State::Shown && IsRunning())
    {
        m_counter.Increment();
        return;
    }
    m_counter.Decrement();
    // A hidden gauge lives on at alpha 0, so that Show() can bring it back.
    if (m_counter.IsAtStart() && m_state != State::Hidden)
        Release();
}

void CTimeGauge::Draw(CSurface& target, int x, int y)
{
    const int alpha = m_counter.GetValue();
    m_frame.Draw(target, x + m_nX, y + m_nY, alpha);
    if (m_nLength <= 0)
        return;
    Rect filled = m_bar.GetBounds();
    // At 1500 of 6000, a bar 200 wide is filled to 50. The 64-bit type keeps the product from
    // overflowing, and the clamp keeps the part inside the picture.
    const std::int64_t current = std::clamp(m_nCurrent, 0, m_nLength);
    filled.right = filled.left + static_cast<int>(filled.Width() * current / m_nLength);
    m_bar.DrawPart(target, x + m_nX, y + m_nY, filled, alpha);
}
