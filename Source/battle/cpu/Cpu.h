#pragma once

#include <memory>

class CCpuEventGroup;
class CCpuEventTask;
class CCpuWork;
class CCpuWorkAttack;
class CCpuWorkMove;
class CFile;
class CMeka;

// Steers a partner or a computer unit, which owns it, by one algorithm of its unit group.
//
// It picks one of the algorithm's top-level tasks and runs it through a work. When that is finished, a child of the
// task follows, until the branch is at its end. It reads no input: works set the unit's aim, requested motion and
// pending move, as the player's buttons would.
class CCpu
{
public:
    // What a work or a check leaves for the end of the update.
    enum class Request
    {
        None,
        NextTask,
        EndTask,
        PendingTask,
        Reaction,
        Defence,
        Failure, // a child could not start; stays until that is settled
    };

    explicit CCpu(CMeka& unit);
    ~CCpu();

    // Negative: none. A number beyond the unit group's algorithms changes nothing.
    void SetAlgorithmNo(int index);
    int GetAlgorithmNo() const { return m_nAlgorithmNo; }
    bool HasAlgorithm() const { return m_algorithm != nullptr; }

    // Once a frame.
    void Update();
    // A hit has taken the unit out of its hands.
    void Reset();

    // What the running move order asks of the motion states. Without one: 100 percent, no steering, stand, false.
    int GetMoveSpeedRate() const { return m_nMoveSpeedRate; }
    int GetSteering(); // degrees; once a frame
    // Negative: it stays without a move.
    int GetNextMotion() const;
    bool HoldsStill() const { return GetMoveWork() != nullptr; }
    // The motion that a move order asked for has ended.
    void QueryMoveWork();

    // Null while the work is of another kind, or there is none.
    CCpuWorkMove* GetMoveWork() const;
    CCpuWorkAttack* GetAttackWork() const;
    const CCpuEventTask* GetCurrentTask() const { return m_current; }
    // Null without such a task.
    const CCpuEventTask* GetTopTask(int index) const;

    // For the works, and for the leader's call. `pending` is the task to go on with.
    CMeka& GetUnit() const { return m_unit; }
    Request GetRequest() const { return m_request; }
    void SetRequest(Request request) { m_request = request; }
    void SetPendingTask(const CCpuEventTask* pending) { m_pending = pending; }
    // Among the top-level tasks of an action type that can start, by their attack weights.
    const CCpuEventTask* PickWeightedTask(int actionType);
    void RerollSide();

    void Save(CFile& file) const;
    void Load(CFile& file);

    // 1 or -1: to which side it dodges when nothing else decides.
    int m_nSideSign;
    bool m_bAttackCancelAllowed = false;
    int m_nMoveSpeedRate = 100;

private:
    void KeepTarget();
    void TryStartTopTask();
    void TryStartFillerTask();
    const CCpuEventTask* PickTopTask(int actionType);
    const CCpuEventTask* PickFillerTask() const;
    void StartTask(const CCpuEventTask* task);
    std::unique_ptr<CCpuWork> CreateWork(const CCpuEventTask& task);
    void ForgetTasks();

    // Each answers whether the request is settled.
    bool PerformRequest();
    bool NextTask();
    bool EndTask();
    bool StartPendingTask();
    bool StartAnswer(int actionType);
    bool HandleFailure();

    CMeka& m_unit;
    int m_nAlgorithmNo = -1;
    std::shared_ptr<const CCpuEventGroup> m_algorithm; // owns the tasks below

    const CCpuEventTask* m_current = nullptr;
    const CCpuEventTask* m_pending = nullptr;
    std::unique_ptr<CCpuWork> m_work;
    Request m_request = Request::None;
    bool m_isFiller = false; // any ordinary task may cut it short
    const CCpuEventTask* m_failed = nullptr;
    int m_nFailureFrames = 0;
};
