/*
 * Decides whether a support call is taken, waits out its delay and then hands the task to the
 * partner's CPU. Start stores one request, and Update, run each frame, counts it down and launches
 * it. A lockout that outlives the request holds back further calls.
 */
#include "battle/unit/PartnerCpu.h"

#include "battle/cpu/Cpu.h"
#include "battle/unit/Meka.h"

#include <algorithm>

namespace
{

constexpr int kLeastLockout = 30; // frames
constexpr int kFollowUp = 3;      // the last of the kinds that the leader's own attacks send

// Kind 2 and those from 14 up are not held off; kinds up to 3 and Finish wait for the lockout
// alone, and the rest, such as Rescue, also for the partner's own attack or move.
bool IsHeldOff(int kind, bool isLockedOut, const CMeka& owner)
{
    if (kind == SupportKind::WeakHit || kind >= SupportKind::Chord)
        return false;
    if (kind <= kFollowUp || kind == SupportKind::Finish)
        return isLockedOut;
    return isLockedOut || owner.IsPartnerAttacking() || owner.IsInWaza();
}

// Her great attacks are not broken off for small ones.
bool GivesWay(int running, int kind)
{
    if (running == SupportKind::Finish)
        return kind >= kFollowUp;
    if (running == SupportKind::Chord || running == SupportKind::Burst)
        return kind > kFollowUp && kind != SupportKind::Finish;
    return true;
}

} // namespace

CPartnerCpu::CPartnerCpu(CMeka* owner) : m_opOwner(owner) {}

bool CPartnerCpu::Start(int kind, int slot, int task, int delay)
{
    CMeka* owner = m_opOwner.Get();
    // m_nKind still names the earlier request here, which is the attack that may have to give way.
    if (!owner || delay < 0 || IsHeldOff(kind, m_nLockout > 0, *owner) ||
        (owner->IsPartnerAttacking() && !GivesWay(m_nKind, kind)))
        return false;
    if (owner->IsInWaza() && owner->m_nCancelState == CancelState::Free)
        owner->EndWaza(true);

    ++m_nUses;
    m_bLeaderFreed = false;
    m_nFrame = 0;
    m_nSlot = slot;
    m_nKind = kind;
    m_nTask = task;
    m_nDelay = delay;
    m_nLockout = std::max(delay, kLeastLockout);
    return true;
}

void CPartnerCpu::Update()
{
    CMeka* owner = m_opOwner.Get();
    if (!m_bEnabled || !owner)
        return;
    m_nLockout = std::max(m_nLockout - 1, 0);
    // With delay 0 the task starts on the next Update, with delay 5 on the sixth.
    if (!HasRequest() || m_nFrame++ < m_nDelay)
        return;

    // Clearing the request first lets it launch once; m_nKind stays for GivesWay.
    Reset();
    const CCpuEventTask* task = owner->m_pCpu ? owner->m_pCpu->GetTopTask(m_nTask) : nullptr;
    if (!task)
        return owner->EndCpuAction();
    if (owner->IsInWaza())
        owner->EndWaza(true);
    owner->ChangeMotion(MotionNo::Walk);
    owner->m_bPartnerAttacking = true;
    owner->m_pCpu->SetPendingTask(task);
    owner->m_pCpu->SetRequest(CCpu::Request::PendingTask);
    owner->SetPriorityBonus(MekaPair::kInFrontOfLeader);
}

void CPartnerCpu::Reset()
{
    m_nDelay = -1;
    m_nFrame = 0;
}
