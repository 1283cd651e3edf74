/*
 * Works out directions from terms, and corrections of directions from a track. A CWorkAngle with
 * its own term leaves it with the owner on Attach, and one without reads the kept term on each
 * use, so it follows later changes.
 */
#include "battle/work/body/WorkAngle.h"

#include "battle/object/BattleObject.h"
#include "battle/term/TermReadings.h"

void CWorkAngle::Attach(const CEventObject& played)
{
    WorkOf::Attach(played);
    if (!HasOwnTerm())
        return;
    CBattleObject& owner = GetOwner();
    const auto& move = owner.GetWaza();
    // With a move, the pointer shares ownership of the whole move, so the term inside its event
    // stays alive; without one, the term is copied.
    owner.m_facing.terms[kSprite] =
        move ? std::shared_ptr<const CTerm>(move, &m_event->term) : std::make_shared<const CTerm>(m_event->term);
}

const CTerm& CWorkAngle::GetTerm() const
{
    static const CTerm kNone;
    if (HasOwnTerm())
        return m_event->term;
    const CTerm* kept = GetOwner().m_facing.terms[m_mode].get();
    return kept ? *kept : kNone;
}

bool CWorkAngle::Update(int, int, int)
{
    m_angle = GetDirection(GetTerm(), GetOwner());
    return true;
}

bool CWorkAngle::Holds() const
{
    return IsSelfSelection(GetTerm(), GetOwner());
}

void CWorkAngleEx::Start()
{
    m_degrees = 0;
    m_sub.Start();
}

void CWorkAngleEx::Restart()
{
    m_degrees = 0;
    m_range = 0;
    m_sub.Restart();
}

bool CWorkAngleEx::Update(int, int total, int remaining)
{
    if (const CWorkObject* track = m_sub.Update(CEventAngleEx::kCorrection, total, remaining))
        m_degrees = track->GetValue();
    return true;
}

bool CWorkAngleEx::UpdateForward(int, int total, int remaining)
{
    // Only this path reads the range; Update leaves it alone.
    if (const CWorkObject* track = m_sub.UpdateRestart(CEventAngleEx::kCorrection, total, remaining))
    {
        m_degrees = track->GetValue();
        m_range = track->GetRange();
    }
    return true;
}

int CWorkAngleEx::GetAngle(int facing) const
{
    const int angle = Truncate(m_degrees * kFixedOne);
    // Values in this range are marks, not angles, and negating them would destroy their meaning. A
    // plain elevation of 30 becomes -30720 when facing right.
    const bool isMark = ToWhole(angle) >= kRandomAngle && ToWhole(angle) <= kTurnBackward;
    return !isMark && IsElevation() && IsFacingRight(facing) ? -angle : angle;
}
