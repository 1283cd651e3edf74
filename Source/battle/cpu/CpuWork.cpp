/*
 * Carries out a controller's task frame by frame. An update goes through the task's frame events
 * in list order, stops at the first that acts, and tests the end conditions if nothing has been
 * requested yet. The work does not switch tasks itself: it leaves a request, and where needed a
 * pending task, with the controller. An attack hands its move number to the unit, and a jump group
 * tries to let another top-level task take over.
 */
#include "battle/cpu/CpuWork.h"

#include "base/Random.h"
#include "battle/cpu/Cpu.h"
#include "battle/cpu/CpuConditions.h"
#include "battle/stage/Team.h"
#include "battle/term/TermCheck.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Tension.h"
#include "waza/cpu/CpuEventTask.h"

#include <algorithm>

namespace
{

using Item = CCpuEventFrame;

constexpr int kLeastAllyCancelChance = 50; // percent

bool IsInWindow(const Item& item, int frame)
{
    return (item.startFrame == CCpuEvent::kOpen || frame >= item.startFrame) &&
           (item.endFrame == CCpuEvent::kOpen || frame <= item.endFrame);
}

} // namespace

CCpuWork::CCpuWork(CCpu& cpu, const CCpuEventTask& task) : m_cpu(cpu), m_unit(cpu.GetUnit()), m_task(task) {}

void CCpuWork::Start()
{
    Reset();
    m_unit.ResetTouchTable();
}

void CCpuWork::Update()
{
    // Counting comes after the events, so the first update after Start tests frame 0.
    GoesOn();
    ++m_nFrames;
}

void CCpuWork::Finish()
{
    Reset();
    m_cpu.SetRequest(CCpu::Request::NextTask);
}

void CCpuWork::Abort()
{
    Reset();
    m_cpu.SetRequest(CCpu::Request::EndTask);
}

bool CCpuWork::GoesOn()
{
    RunFrameEvents();
    // Finish would overwrite a request that a frame event has just made, hence the test before it.
    if (m_cpu.GetRequest() == CCpu::Request::None && IsEndConditionMet(*m_task.event, m_unit))
        Finish();
    return m_cpu.GetRequest() == CCpu::Request::None;
}

void CCpuWork::RunFrameEvents()
{
    for (const Item& item : m_task.frameEvents)
    {
        if (RunFrameEvent(item))
            return;
    }
}

bool CCpuWork::RunFrameEvent(const Item& item)
{
    if (!IsInWindow(item, m_nFrames))
        return item.type == Item::Type::OutsideWindow && Jump(item);

    const bool hasLevel = m_unit.GetCpuLevel() >= item.level;
    switch (item.type)
    {
    case Item::Type::Warned:
        return hasLevel && WinsDraw(item) && m_unit.m_bAttackWarning && Answer(item, CCpuEventTask::kDefence);
    case Item::Type::Reaction:
        return hasLevel && WinsDraw(item) && Answer(item, CCpuEventTask::kReaction);
    case Item::Type::Condition:
        // Without terms of its own the event uses IsEnded, which adds the end range and angles to
        // what GoesOn tests.
        return WinsDraw(item) && (item.terms ? Check(*item.terms, m_unit) : IsEnded(*m_task.event, m_unit)) &&
               Jump(item);
    case Item::Type::Cancel:
        // The move that an attack has asked for has closed nothing before it has begun.
        if (!hasLevel || !WinsDraw(item) || m_unit.m_nCancelState == CancelState::Closed ||
            (m_cpu.GetAttackWork() && (!m_cpu.m_bAttackCancelAllowed || m_unit.m_nPendingWaza >= 0)))
            return false;
        // Counts as acted even when the other task cannot start, so later events get no turn in
        // this frame.
        Jump(item);
        return true;
    default:
        return false;
    }
}

bool CCpuWork::WinsDraw(const Item& item) const
{
    const CCpuEventTask* next = item.jumpType == Item::JumpType::ToTask ? m_cpu.GetTopTask(item.jumpPosition) : nullptr;
    // While the player aims elsewhere, the next task's rate applies: 8000 at 25 percent leaves
    // 2000.
    const int rate = next && !IsTargetedByPlayer(m_unit) ? next->event->nonLockProbability : 100;
    return Rand() % 10000 <= Percent(item.probability, rate);
}

bool CCpuWork::Jump(const Item& item)
{
    if (item.jumpType == Item::JumpType::ToTask)
        return JumpTo(item.jumpPosition, true);
    if (item.jumpType == Item::JumpType::Finish)
        Finish();
    else if (item.jumpType == Item::JumpType::Abort)
        Abort();
    return true;
}

bool CCpuWork::JumpTo(int topTask, bool abortsThis)
{
    const CCpuEventTask* next = m_cpu.GetTopTask(topTask);
    if (!next || !CheckStart(*next->event, m_unit))
        return false;
    // Abort leaves its own request, EndTask, so it must run before the one for the pending task is
    // set.
    if (abortsThis)
        Abort();
    m_cpu.SetPendingTask(next);
    m_cpu.SetRequest(CCpu::Request::PendingTask);
    return true;
}

bool CCpuWork::Answer(const Item& item, int actionType)
{
    if (item.jumpType == Item::JumpType::ToTask)
        return Jump(item);
    const CCpuEventTask* answer = m_cpu.PickWeightedTask(actionType);
    if (!answer)
        return false;
    // Neither Finish nor Abort runs here, so what subclasses do there, such as rerolling the side,
    // does not happen.
    Reset();
    m_cpu.SetPendingTask(answer);
    m_cpu.SetRequest(actionType == CCpuEventTask::kDefence ? CCpu::Request::Defence : CCpu::Request::Reaction);
    return true;
}

void CCpuWorkAttack::Reset()
{
    CCpuWork::Reset();
    m_cpu.m_bAttackCancelAllowed = true;
}

void CCpuWorkAttack::Start()
{
    CCpuWork::Start();
    if (m_unit.m_motionNo >= MotionNo::Recoil && m_unit.m_motionNo != MotionNo::Sprite)
        m_unit.ChangeMotion(MotionNo::Stand);
    // A number of 0 or more makes GetStateBits report the unit as in a move at once.
    m_unit.m_nPendingWaza = static_cast<const CCpuEventAttack&>(*m_task.event).wazaNumber;
}

void CCpuWorkAttack::Finish()
{
    m_cpu.RerollSide();
    CCpuWork::Finish();
}

void CCpuWorkAttack::Abort()
{
    m_cpu.RerollSide();
    CCpuWork::Abort();
}

void CCpuWorkAttack::RollCancel()
{
    int chance = GetTensionColumn13(m_unit.GetCpuLevel());
    // An ally at 30 percent is raised to 50; a partner needs no draw.
    if (m_unit.GetSide() == Side::Player)
        chance = std::max(chance, kLeastAllyCancelChance);
    m_cpu.m_bAttackCancelAllowed = m_unit.IsPartner() || Rand() % 100 < chance;
}

bool CCpuWorkJumpGroup::TryJump()
{
    return JumpTo(static_cast<const CCpuEventJumpGroup&>(*m_task.event).jumpPosition, false);
}

void CCpuWorkJumpGroup::Start()
{
    CCpuWork::Start();
    TryJump();
}

void CCpuWorkJumpGroup::Update()
{
    CCpuWork::Update();
    // Start has made the first try and this is the last: if it fails too, the work finishes and a
    // child of the task follows.
    if (!TryJump())
        Finish();
}
