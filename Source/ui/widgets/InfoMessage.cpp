/*
 * Centres a chip without an anchor near the upper edge and, unless it is lasting, closes it after
 * 120 updates.
 */
#include "ui/widgets/InfoMessage.h"

#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/text/TextKind.h"

namespace
{

constexpr int kTop = 40;
constexpr int kLastingTop = 12; // above the list that it asks the player to choose from
constexpr int kFrames = 120;

} // namespace

CInfoMessage::CInfoMessage(const std::string& text, std::uint32_t color, bool isLasting)
    : m_nFramesLeft(isLasting ? -1 : kFrames)
{
    m_nPriority = DrawPriority::InfoMessage;
    AddText(TextKind::Notice, text, color);
    SetPos((g_nBaseScreenWidth - m_nWidth) / 2, isLasting ? kLastingTop : kTop);
}

void CInfoMessage::Update()
{
    // A lasting message starts at -1 and never counts. The base update still has to follow, as it
    // does the fading and the release.
    if (m_nFramesLeft > 0 && --m_nFramesLeft == 0)
        Close();
    CHelpChip::Update();
}
