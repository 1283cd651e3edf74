/*
 * Runs a tree of tasks for one unit, a frame at a time. Update settles the target, looks for
 * something to start, lets the work run and then performs the request that has been left for it.
 * An open request holds back new tasks and the work alike, so a child that waits for its start
 * blocks everything else until it starts or is given up. Each new work comes in through StartTask.
 * The task pointers lead into the algorithm and must be forgotten before it is replaced.
 */
#include "battle/cpu/Cpu.h"

#include "base/Random.h"
#include "battle/cpu/CpuConditions.h"
#include "battle/cpu/CpuWork.h"
#include "battle/rule/BattleManager.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartnerCpu.h"
#include "battle/unit/Unit.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"
#include "state/BattleScene.h"
#include "waza/cpu/CpuEventTask.h"
#include "waza/unit/CpuEventGroup.h"
#include "waza/unit/MekaGroup.h"

#include <boost/container/small_vector.hpp>

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace
{

using Task = CCpuEventTask;

// What happens to a child that cannot start. The first two try again in every frame, up to the task's limit.
enum FailureType : int
{
    kRetryThenSkip = 0,
    kRetryThenEnd = 1,
    kSkip = 2, // its children follow, as if it had finished
    kEnd = 3,
    kJump = 4, // to a top-level task
};

// Room without a heap allocation, not a limit: longer lists move to the heap.
constexpr int kUsualCandidates = 16;

constexpr int kBesideLeader = 400; // pixels

int DrawSide()
{
    return Rand() % 2 != 0 ? 1 : -1;
}

// Neither a partner who only follows her leader is one, nor who lies defeated, unless he is meant to stay one.
bool IsTarget(const CMeka* unit)
{
    return unit && (!unit->IsPartner() || unit->IsPartnerAttacking()) &&
           (!unit->IsDead() || unit->GetRecord().HasFlag(UnitFlag::StaysTarget));
}

// Only the horizontal distance counts, and of two equally near units the earlier one in GetUnits
// stays. Needs m_lpTeam, which KeepTarget has checked.
CMeka* FindNearestTarget(const CMeka& unit)
{
    CMeka* nearest = nullptr;
    const auto distance = [&](const CMeka& other) { return std::abs(other.m_nX - unit.m_nX); };
    for (CMeka& other : GetUnits())
    {
        if (m_lpTeam->HasTarget(unit.m_nTeamSlot, &other) && IsTarget(&other) &&
            (!nearest || distance(other) < distance(*nearest)))
            nearest = &other;
    }
    return nearest;
}

// Whom her leader has locked on to, or while he is far away the enemy beside her. Only a call leads her out of sight.
CMeka* FindPartnersTarget(const CMeka& partner, const CMeka& leader)
{
    CMeka* const locked = AsUnit(leader.GetTarget());
    // Measured from the leader, not from the partner: a locked enemy 399 pixels away is kept,
    // while at 400 the nearest one is looked up instead.
    if (IsTarget(locked) && std::abs(locked->m_nX - leader.m_nX) < kBesideLeader)
        return locked;
    CMeka* const nearest = FindNearestTarget(leader);
    const bool isCalled = partner.m_spPartnerCpu->m_nKind >= SupportKind::Chord;
    const bool isSeen = nearest && m_opCamera && m_opCamera->IsInView(nearest->m_nX, nearest->m_nY, nearest->m_nZ, 0);
    return isCalled || isSeen ? nearest : nullptr;
}

// Null when no task of that action type weighs anything.
template <class Weigh>
const Task* PickByWeight(const CCpuEventGroup* algorithm, int actionType, Weigh weigh)
{
    boost::container::small_vector<std::pair<const Task*, std::int64_t>, kUsualCandidates> sums;
    std::int64_t total = 0;
    for (int i = 0; const Task* task = algorithm ? algorithm->GetTask(i) : nullptr; ++i)
    {
        // Stores running sums and leaves out tasks without weight. Weights of 30, 50 and 20 give
        // 30, 80 and 100; a draw of 29 takes the first task, 30 to 79 the second.
        if (const int weight = task->actionType & actionType ? weigh(*task->event) : 0; weight > 0)
            sums.emplace_back(task, total += weight);
    }
    if (total == 0)
        return nullptr;
    const std::int64_t draw = g_randomEngine() % total;
    return std::ranges::find_if(sums, [draw](const auto& sum) { return sum.second > draw; })->first;
}

} // namespace

CCpu::CCpu(CMeka& unit) : m_nSideSign(DrawSide()), m_unit(unit) {}

CCpu::~CCpu() = default;

void CCpu::SetAlgorithmNo(int index)
{
    if (index >= m_unit.m_pMekaGroup->GetCpuEventCount())
    {
        Trace("メカ(%s)には存在しないアルゴリズム番号(%d)です", m_unit.GetStatusData().name.c_str(), index);
        return;
    }
    // Comes before m_algorithm changes, because the task pointers lead into the old group, which
    // this controller may be the last to hold.
    ForgetTasks();
    m_nAlgorithmNo = index;
    m_algorithm = m_unit.m_pMekaGroup->GetCpuEvent(index);
}

void CCpu::ForgetTasks()
{
    m_work.reset();
    m_current = m_pending = m_failed = nullptr;
    m_request = Request::None;
    m_isFiller = false;
    m_nFailureFrames = 0;
    m_nMoveSpeedRate = 100;
}

void CCpu::Reset()
{
    ForgetTasks();
    m_unit.EndCpuAction();
}

void CCpu::Update()
{
    // While m_move has ticks left the whole controller waits, an open request included.
    if (m_unit.m_move.ticksLeft > 0)
        return;
    KeepTarget();
    if (m_request == Request::None && (!m_opBattle || m_opBattle->AllowUnitAction(m_unit)))
    {
        // The order matters: a filler gets its chance only when no ordinary task is running or
        // could be found.
        TryStartTopTask();
        TryStartFillerTask();
    }
    // Asked again, since a start just above may have left a request. What the work leaves here is
    // performed in the same frame.
    if (m_request == Request::None && m_work)
        m_work->Update();
    // False keeps the request for the next frame, as for a child that still waits to start.
    if (PerformRequest())
        m_request = Request::None;

    // A partner whose task came to nothing returns to her leader.
    if (!m_current && m_request == Request::None && m_unit.IsPartnerAttacking())
        m_unit.EndCpuAction();
}

void CCpu::KeepTarget()
{
    if (!m_lpTeam)
        return;
    // A partner keeps no target of her own; it is derived from her leader anew in each update and
    // may be null.
    if (const CMeka* leader = m_unit.IsPartner() ? m_unit.m_opPartner.Get() : nullptr)
        return m_unit.SetLink(Link::Target, FindPartnersTarget(m_unit, *leader));
    if (IsTarget(AsUnit(m_unit.GetTarget())))
        return;
    const CMeka* chosen = AsUnit(m_lpTeam->ChooseTarget(m_unit));
    // The link is set below only when the team's choice is dead and no longer counts as a target.
    if (!chosen || !chosen->IsDead() || IsTarget(chosen))
        return;
    // With nobody else left, an enemy now and then also strikes a fallen player.
    if (CMeka* next = FindNearestTarget(m_unit))
        m_unit.SetLink(Link::Target, next);
}

void CCpu::TryStartTopTask()
{
    if (m_current && !m_isFiller)
        return;
    const Task* task = PickTopTask(Task::kOrdinary);
    if (!task)
        return;
    // The filler must end before the new work starts, or EndCpuAction would strike the action of
    // the new task.
    if (m_work)
        EndTask();
    StartTask(task);
    m_isFiller = false;
}

void CCpu::TryStartFillerTask()
{
    if (m_current)
        return;
    StartTask(PickFillerTask());
    m_isFiller = m_work != nullptr;
}

const CCpuEventTask* CCpu::PickTopTask(int actionType)
{
    int best = 9999;
    boost::container::small_vector<const Task*, kUsualCandidates> equals;
    for (int i = 0; const Task* task = GetTopTask(i); ++i)
    {
        const CCpuEvent& event = *task->event;
        // The lowest number wins. Priority is compared first, so a task weaker than the best so
        // far does not even roll. With 5, 3, 3 and 4, all passing, the first 3 drives out the 5,
        // the second joins it, the 4 is passed over, and Rand chooses between the two.
        if ((task->actionType & actionType) == 0 || event.priority > best || !RollAndCheck(event, m_unit))
            continue;
        if (std::exchange(best, event.priority) != event.priority)
            equals.clear();
        equals.push_back(task);
    }
    return equals.empty() ? nullptr : equals[Rand() % equals.size()];
}

const CCpuEventTask* CCpu::PickWeightedTask(int actionType)
{
    // A task that cannot start weighs 0 and so drops out of the draw.
    return PickByWeight(m_algorithm.get(), actionType, [this](const CCpuEvent& event) {
        return CheckStart(event, m_unit) ? GetAttackWeight(event, m_unit) : 0;
    });
}

const CCpuEventTask* CCpu::PickFillerTask() const
{
    return PickByWeight(m_algorithm.get(), Task::kFiller, [](const CCpuEvent& event) { return event.probability; });
}

// A task that gets no work leaves the controller idle.
void CCpu::StartTask(const CCpuEventTask* task)
{
    // The rate goes back to normal before Start, so one that the new work sets is kept. Work and
    // task are stored before Start too, so that the work finds itself in the controller.
    m_nMoveSpeedRate = 100;
    m_work = task ? CreateWork(*task) : nullptr;
    m_current = m_work ? task : nullptr;
    if (m_work)
        m_work->Start();
}

// Null means that the task is not run. The two switches do not bind partners, and jump groups heed
// neither.
std::unique_ptr<CCpuWork> CCpu::CreateWork(const CCpuEventTask& task)
{
    switch (task.event->GetDataType())
    {
    case CCpuEvent::DataType::Move:
        return g_cpuMoveEnabled || m_unit.IsPartner() ? std::make_unique<CCpuWorkMove>(*this, task) : nullptr;
    case CCpuEvent::DataType::Attack:
        return g_cpuAttackEnabled || m_unit.IsPartner() ? std::make_unique<CCpuWorkAttack>(*this, task) : nullptr;
    case CCpuEvent::DataType::JumpGroup:
        return std::make_unique<CCpuWorkJumpGroup>(*this, task);
    default:
        return nullptr;
    }
}

bool CCpu::PerformRequest()
{
    switch (m_request)
    {
    case Request::NextTask:
        return NextTask();
    case Request::EndTask:
        return EndTask();
    case Request::PendingTask:
        return StartPendingTask();
    case Request::Reaction:
        return StartAnswer(Task::kReaction);
    case Request::Defence:
        // The request is settled either way. Without a warning the running task goes on, but no
        // longer counts as a filler.
        m_isFiller = false;
        return !m_unit.m_bAttackWarning || StartAnswer(Task::kDefence);
    case Request::Failure:
        return HandleFailure();
    default:
        return true;
    }
}

bool CCpu::NextTask()
{
    const Task* next = m_current ? m_current->PickChild(m_unit.GetCpuLevel()) : PickTopTask(Task::kOrdinary);
    if (!next)
        return EndTask();
    if (CheckStart(*next->event, m_unit))
    {
        // m_isFiller stays as it is, so a child that follows a filler here can be cut short like
        // its parent.
        StartTask(next);
        return true;
    }
    // The child is set aside and the request becomes a failure. Returning false matters: on true,
    // Update would clear the request just set.
    m_failed = next;
    m_current = nullptr;
    m_nFailureFrames = 0;
    m_request = Request::Failure;
    return false;
}

bool CCpu::EndTask()
{
    StartTask(nullptr);
    m_pending = nullptr;
    m_isFiller = false;
    m_unit.EndCpuAction();
    return true;
}

bool CCpu::StartPendingTask()
{
    if (m_work)
        m_work->Abort();
    // A pending task is used once. Without one, the current task begins again with a new work.
    StartTask(m_pending ? std::exchange(m_pending, nullptr) : m_current);
    m_isFiller = false;
    return true;
}

bool CCpu::StartAnswer(int actionType)
{
    // When no task of this type passes its check, null reaches StartTask and the unit is left
    // without a task.
    StartTask(m_pending ? std::exchange(m_pending, nullptr) : PickTopTask(actionType));
    m_isFiller = false;
    return true;
}

bool CCpu::HandleFailure()
{
    if (!m_failed)
        return true;
    const int type = m_failed->failureType;
    const int parameter = m_failed->failureParam1;
    // With a limit of 2 the start is tried in three further frames, which bring the count to 3;
    // the frame after that finds 2 < 3 and gives up.
    const bool isOverdue = parameter != CCpuEvent::kOpen && parameter < m_nFailureFrames;
    if (type == kSkip || (type == kRetryThenSkip && isOverdue))
    {
        // Made current so that NextTask picks among its children. If the chosen child cannot start
        // either, it becomes the failed one and its own failure type applies.
        m_current = m_failed;
        return NextTask();
    }
    if (type == kEnd || (type == kRetryThenEnd && isOverdue))
        return EndTask();
    if (type == kJump)
    {
        // m_current has been empty since the failure, so a number without a task leaves the
        // controller idle.
        m_pending = GetTopTask(parameter);
        return StartPendingTask();
    }
    if (type != kRetryThenSkip && type != kRetryThenEnd)
        return false;
    if (!CheckStart(*m_failed->event, m_unit))
    {
        ++m_nFailureFrames;
        return false;
    }
    m_current = m_failed;
    return StartPendingTask();
}

CCpuWorkMove* CCpu::GetMoveWork() const
{
    return dynamic_cast<CCpuWorkMove*>(m_work.get());
}

CCpuWorkAttack* CCpu::GetAttackWork() const
{
    return dynamic_cast<CCpuWorkAttack*>(m_work.get());
}

const CCpuEventTask* CCpu::GetTopTask(int index) const
{
    return m_algorithm ? m_algorithm->GetTask(index) : nullptr;
}

int CCpu::GetSteering()
{
    CCpuWorkMove* work = GetMoveWork();
    return work ? work->GetSteering() : 0;
}

int CCpu::GetNextMotion() const
{
    const CCpuWorkMove* work = GetMoveWork();
    return work ? work->NextMotion() : MotionNo::Stand;
}

// A work that has had its end already must not take back what followed from that.
void CCpu::QueryMoveWork()
{
    if (CCpuWorkMove* work = GetMoveWork(); work && m_request == Request::None)
        work->Finish();
}

void CCpu::RerollSide()
{
    // About one call in 30 draws again, and half of those draws give the same side, so it changes
    // about once in 60 calls.
    if (Rand() % 30 == 0)
        m_nSideSign = DrawSide();
}

void CCpu::Save(CFile& file) const
{
    // Tasks and requests are not kept: after a load the algorithm begins again at its top-level
    // tasks.
    file.WriteInt(m_nAlgorithmNo);
}

void CCpu::Load(CFile& file)
{
    const int index = file.ReadInt();
    if (index < 0)
        return;
    CMekaGroup& group = *m_unit.m_pMekaGroup;
    // The group's algorithms may not be loaded yet, and with a count of 0 the test below would
    // turn down every number.
    if (group.GetCpuEventCount() == 0)
        group.LoadCpuEvent();
    if (index < group.GetCpuEventCount())
        SetAlgorithmNo(index);
}
