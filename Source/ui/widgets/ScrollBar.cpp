/*
 * Turns a position in a list into a thumb on a track, and the page size into the thumb's length.
 * The constructor makes the two arrows first, gives the track the height they leave, and then
 * sizes the thumb from it. The thumb's place is worked out from the position anew for drawing and
 * for mouse comparisons, so the two agree.
 */
#include "ui/widgets/ScrollBar.h"

#include "engine/graphics/Surface.h"
#include "state/ControllerState.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/WindowParts.h"

#include <algorithm>
#include <cstdint>

namespace
{

constexpr int kTop = 35;
constexpr int kWidth = 20;
constexpr int kShortestThumb = 16;

} // namespace

CScrollBar::CScrollBar(int x, int y, int height, int position, int page, int total)
    : CButton(nullptr, SystemButton::ScrollBar), m_nPage(std::max(page, 0)), m_nTotal(std::max(total, 0))
{
    m_nWidth = m_nWidth > 0 ? m_nWidth : kWidth;
    m_nX = x - m_nWidth;
    m_nY = y;
    g_scrollBar.Set(this);

    int arrows = 0;
    // From the bottom up: each arrow is set above the one before it, so the down arrow is lowest.
    for (const int id : {SystemButton::ScrollDown, SystemButton::ScrollUp})
    {
        CButton* arrow = MakeChild<CButton>(*this, this, id);
        if (!arrow)
            continue;
        arrows += arrow->m_nHeight;
        arrow->SetPos(m_nX, m_nY + height - arrows);
    }
    m_nHeight = std::max(height - arrows, 0);
    m_nThumb = m_nHeight;
    // A track of 400 with 10 of 40 shown gives a thumb of 100; with 10 of 1000 it would be 4 and
    // becomes 16, but no longer than the track.
    if (m_nTotal > m_nPage)
        m_nThumb = std::min(m_nHeight, std::max(kShortestThumb, int(std::int64_t{m_nHeight} * m_nPage / m_nTotal)));
    SetPosition(position);
}

void CScrollBar::SetPosition(int position)
{
    m_nPosition = std::clamp(position, 0, GetLastPosition());
}

int CScrollBar::GetThumbY() const
{
    const int last = GetLastPosition();
    // With 300 to move, position 15 of 30 puts it 150 below the top; the 64-bit product keeps a
    // long list from overflowing.
    return GetY() + (last > 0 ? int(std::int64_t{GetThumbWay()} * m_nPosition / last) : 0);
}

int CScrollBar::CompareThumb(int mouseY) const
{
    const int top = GetThumbY();
    return mouseY < top ? -1 : mouseY >= top + m_nThumb;
}

void CScrollBar::Draw(CSurface& target, int x, int y)
{
    const int alpha = GetShownAlpha();
    const Rect track{x + GetX(), y + GetY(), x + GetX() + m_nWidth, y + GetY() + m_nHeight};
    DrawWindowPart(target, WindowPart::Track, track, alpha);
    const Rect thumb{track.left, y + GetThumbY(), track.right, y + GetThumbY() + m_nThumb};
    DrawWindowPart(target, WindowPart::Thumb, thumb, alpha);
    DrawGlow(target, thumb, 32);
}

// The arrows go with it.
void CScrollBar::Close()
{
    for (const CObjectPointer& arrow : GetChildren())
        if (arrow)
            arrow->Close();
    CButton::Close();
}

void CreateScrollBar(int position, int page, int total)
{
    const bool isAboveTabs = g_currentMenuType > MenuType::Backlog;
    const int bottom = isAboveTabs ? g_systemData.tabBarLine : g_nBaseScreenHeight;
    // Before the page is clamped, as std::clamp needs an upper bound not below the lower one.
    total = std::max(total, 0);
    RegisterObject(std::make_unique<CScrollBar>(g_nBaseScreenWidth, kTop, bottom - kTop, position,
                                                std::clamp(page, 0, total), total));
}
