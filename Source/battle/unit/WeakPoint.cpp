/*
 * Runs the gauge of a weak point through its states. Start takes a hit and chooses Held or Broken,
 * Tick drains the amount through AddTime, and an empty gauge moves to the matching over state.
 * That state lasts until Clear, a new hit or added time changes it.
 */
#include "battle/unit/WeakPoint.h"

#include "battle/unit/Meka.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"

#include <algorithm>

namespace
{
// What a frame takes from the gauge.
constexpr int kBrokenDrain = 16;
constexpr int kRecoilDrain = 25;
constexpr int kKnockedDrain = 50;
} // namespace

CWeakPoint::CWeakPoint(CMeka* owner) : m_opOwner(owner) {}

void CWeakPoint::Start(CMeka* source, int commandSlot, int kind, int mode)
{
    m_opSource.Set(source);
    if (ReactionKind::IsOnWeakPoint(kind) && source != nullptr && m_nAmount > 0)
    {
        for (const int effect : {SkillEffect::WeakPointStart, SkillEffect::WeakPointGain})
        {
            // The bonuses apply one after the other: 5000 with bonuses of 20 and 10 becomes 6000,
            // then 6600.
            const int bonus =
                CBattleCommon::g_battleStatus.GetSkillEffectValue(source->GetHeroine(), commandSlot, effect);
            m_nAmount = Percent(m_nAmount, bonus + 100);
        }
        m_nAmount = std::clamp(m_nAmount, 0, kFull);
    }
    if (kind == ReactionKind::WeakHit)
    {
        m_state = State::Held;
        m_opBreaker.Set(nullptr);
    }
    else if (kind == ReactionKind::Break)
    {
        m_state = State::Broken;
        m_opBreaker.Set(source);
    }
    m_nMode = mode == MotionRequest::Recoil ? MotionRequest::Recoil : MotionRequest::KnockAway;
}

void CWeakPoint::AddTime(int delta)
{
    m_nAmount = std::clamp(Saturate(std::int64_t{m_nAmount} + delta), 0, kFull);
    const bool isBroken = m_state == State::Broken || m_state == State::BrokenOver;
    // Added time brings an over state back to its holding one, and a positive amount turns None
    // into Held.
    if (m_nAmount > 0)
        m_state = isBroken ? State::Broken : State::Held;
    else if (m_state != State::None)
        m_state = isBroken ? State::BrokenOver : State::HeldOver;
}

void CWeakPoint::Tick()
{
    const CMeka* owner = m_opOwner.Get();
    if (!IsHolding() || owner == nullptr)
        return;

    int drain = 0;
    // A broken gauge drains in the air too, so a full one lasts 625 ticks. A held one waits for
    // the ground; even a drain of 0 goes through AddTime, which ends an already empty gauge.
    if (m_state == State::Broken)
        drain = kBrokenDrain;
    else if (owner->IsGrounded() && m_nMode == MotionRequest::KnockAway)
        drain = kKnockedDrain;
    else if (owner->IsGrounded() && m_nMode == MotionRequest::Recoil &&
             (owner->m_motionNo == MotionNo::Stun || !owner->IsUncontrollable()))
        drain = kRecoilDrain;
    AddTime(-drain);
}

void CWeakPoint::CancelIfIdle(const CMeka* unit)
{
    if (m_state == State::None && m_opSource.Get() == unit)
        m_nAmount = 0;
}

void CWeakPoint::Clear()
{
    m_state = State::None;
    m_nMode = 0;
    m_opSource.Set(nullptr);
    m_opBreaker.Set(nullptr);
}

void CWeakPoint::SetAmount(int amount)
{
    if (!IsLocked())
        m_nAmount = std::clamp(amount, 0, kFull);
}

bool CWeakPoint::IsActiveFor(const CMeka* unit) const
{
    // Without the null check a null unit would match an empty source.
    return m_state != State::None && unit != nullptr && m_opSource.Get() == unit;
}

CMeka* CWeakPoint::GetSource() const
{
    return m_opSource.Get();
}
