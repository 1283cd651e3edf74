/*
 * Fades a picture in and lets it bob around its place on a parent object. Closing runs the fade
 * backwards, and the icon releases itself once it is back at the start. Update moves both
 * counters; Draw reads them and shows nothing without a parent.
 */
#include "adv/menu/save/NewIcon.h"

#include "state/SystemData.h"
#include "ui/Units.h"

namespace
{

constexpr int kFadeFrames = 8;
constexpr int kBobFrames = 48;
constexpr int kBobHeight = 4; // up and down

} // namespace

CNewIcon::CNewIcon(CObject* parent, int priority, int variant, int x, int y)
    : m_picture(g_systemData.newIcons[variant != 0])
{
    m_parent.Set(parent);
    m_nPriority = priority;
    SetPos(x, y);
    m_counter.Start(CounterMode::Decelerate, MenuFrames(kFadeFrames), 0, 256);
    m_bob.Start(CounterMode::Cycle, kBobFrames, -kBobHeight, kBobHeight);
}

void CNewIcon::Update()
{
    m_bob.Increment();
    m_bClosing ? m_counter.Decrement() : m_counter.Increment();
    if (m_bClosing && m_counter.IsAtStart())
        Release();
}

void CNewIcon::Draw(CSurface& target, int x, int y)
{
    // Its own position is an offset, so the icon moves along with the parent.
    if (m_parent)
        m_picture.Draw(target, x + m_parent->GetX() + m_nX, y + m_parent->GetY() + m_nY + m_bob.GetValue(),
                       m_counter.GetValue());
}
