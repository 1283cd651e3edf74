/*
 * Shows a plate that grows with its lines of text and can stand beside another object. AddText
 * makes a line as a child and enlarges the plate, so it has to run before Follow or SetPos, which
 * need the final size. Update then keeps the plate beside its anchor and runs a counter up while
 * it is open. After Close the counter runs back, and the chip releases itself at the start.
 */
#include "ui/widgets/HelpChip.h"

#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/Units.h"
#include "ui/text/String.h"
#include "ui/widgets/WindowParts.h"

#include <algorithm>

namespace
{

constexpr int kMargin = 8;
constexpr int kLineGap = 4;
constexpr int kDistance = 8;
constexpr int kFadeFrames = 8;
constexpr std::uint32_t kTextColor = 0xFFFFFF;

} // namespace

CHelpChip::CHelpChip()
{
    m_nPriority = DrawPriority::HelpChip;
    m_counter.SetRange(MenuFrames(kFadeFrames), 0, 256);
    m_counter.Increment(); // there in the frame of the press
}

CHelpChip::CHelpChip(const std::string& text, CObject* anchor, int place) : CHelpChip()
{
    AddText(TextKind::Help, text, kTextColor);
    Follow(anchor, place);
}

void CHelpChip::Follow(CObject* anchor, int place)
{
    m_anchor.Set(anchor);
    // Remembers that there was an anchor, so that Update can tell a chip whose anchor has gone
    // from one that never had any.
    m_bAnchored = anchor != nullptr;
    m_nPlace = place;
    if (anchor)
        PlaceBeside(*anchor, place);
}

CString* CHelpChip::AddText(std::uint32_t kind, const std::string& text, std::uint32_t color)
{
    const int top = m_nHeight > 0 ? m_nHeight - kMargin + kLineGap : kMargin;
    TextFormat format;
    format.color = color;
    CString* line = MakeChild<CString>(*this, kind, text, GetX() + kMargin, GetY() + top, format);
    if (!line)
        return nullptr;
    m_nWidth = std::max(m_nWidth, line->m_nWidth + 2 * kMargin);
    m_nHeight = top + line->m_nHeight + kMargin;
    return line;
}

void CHelpChip::PlaceBeside(const CObject& anchor, int place)
{
    const int left = anchor.GetX();
    const int top = anchor.GetY() + anchor.m_nPictureY;
    const int right = left + anchor.m_nWidth;
    const int bottom = top + anchor.m_nHeight;
    const int middleX = (left + right - m_nWidth) / 2;
    const int middleY = (top + bottom - m_nHeight) / 2;
    const int above = top - kDistance - m_nHeight;
    // On a screen 600 high, a chip of 36 under an anchor ending at 570 would need 614, so it goes
    // above instead.
    const bool hasRoomBelow = bottom + m_nHeight + kDistance <= g_nBaseScreenHeight;
    const int below = hasRoomBelow ? bottom + kDistance : above; // it never covers what it explains
    const Point places[] = {
        {middleX, above},
        {middleX, below},
        {left - kDistance - m_nWidth, middleY},
        {right + kDistance, middleY},
        {left, below},
        {left, above},
        {right - m_nWidth, above},
        {right - m_nWidth, below},
    };
    // The order of the array has to match ChipPlace. A value out of range takes the first or the
    // last entry.
    const Point wanted = places[std::clamp(place, 0, int(std::size(places)) - 1)];
    const auto keepInside = [](int position, int size, int screen) {
        return std::max(std::min(position, screen - size - kDistance), kDistance);
    };
    SetPos(keepInside(wanted.x, m_nWidth, g_nBaseScreenWidth), keepInside(wanted.y, m_nHeight, g_nBaseScreenHeight));
}

void CHelpChip::SetPos(int x, int y)
{
    // Children hold screen positions and must move by the same amount. This comes before the
    // chip's own move, because the difference is taken from its old position.
    for (const CObjectPointer& child : GetChildren())
        if (child)
            child->SetPos(child->GetX() + x - GetX(), child->GetY() + y - GetY());
    CObject::SetPos(x, y);
}

void CHelpChip::Update()
{
    if (m_bAnchored && !m_anchor)
        Close();
    // A closing chip stays where it is while it fades, even if its anchor moves on.
    if (m_anchor && !m_bClosing)
        PlaceBeside(*m_anchor, m_nPlace);
    if (!m_bClosing)
        m_counter.Increment();
    else if (m_counter.IsAtStart())
        Release();
    else
        m_counter.Decrement();
}

void CHelpChip::Close()
{
    if (m_bClosing)
        return;
    // Set once, so that repeated calls, such as those from Update after the anchor has gone, don't
    // close the children again.
    m_bClosing = true;
    for (const CObjectPointer& child : GetChildren())
        if (child)
            child->Close();
}

void CHelpChip::Refresh()
{
    for (const CObjectPointer& child : GetChildren())
        if (child)
            child->Refresh();
}

void CHelpChip::Draw(CSurface& target, int x, int y)
{
    // Only the plate is drawn here, since the lines are objects of their own.
    const int left = x + GetX();
    const int top = y + GetY();
    DrawWindowPart(target, WindowPart::Chip, {left, top, left + m_nWidth, top + m_nHeight}, m_counter.GetValue());
}
