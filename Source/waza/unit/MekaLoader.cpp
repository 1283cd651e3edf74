/*
 * Loads and releases unit groups for the main thread with the help of a worker. Requests wait in
 * m_loads until the worker makes each a Job, loads a copy of the group and marks the job done;
 * Poll() then loads the group itself and gives the copy back. Releases wait in m_releases until
 * the main thread carries them out, ahead of new loads. One mutex guards queues, jobs and states,
 * and is let go around the slow work. LoadNow() and Flush() load without the worker what it has
 * not finished.
 */
#include "waza/unit/MekaLoader.h"

#include "engine/platform/file/DataTable.h"
#include "engine/platform/file/Pack.h"
#include "state/GlobalState.h"
#include "waza/unit/MekaGroup.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace
{

const GlobalState kState([] { m_lpMekaLoader.reset(); });

constexpr int kEveryGroup = -1;
constexpr std::chrono::milliseconds kLongestWait{50}; // most groups take less

struct CostRow
{
    std::int32_t cost = 0;

    template <class Columns>
    void Fields(Columns& columns)
    {
        columns(cost);
    }
};

bool IsGroup(int group)
{
    return group >= 0 && group < CMekaLoader::kGroups;
}

bool IsMeant(int group, int wanted)
{
    return wanted == kEveryGroup || group == wanted;
}

} // namespace

CMekaLoader::CMekaLoader() : CThread(ThreadPriority::Idle)
{
    DataTable<CostRow> costs;
    costs.Load(g_contentPack.get(), "ZTMekaMemory.dat");
    for (const CostRow& row : costs)
        m_costs.push_back(row.cost);
}

CMekaLoader::~CMekaLoader()
{
    // Flush() waits for the worker only a while, so a job given up there may still be under way.
    // Its copy is left to the last TakeDoneJobs(), which takes only finished jobs and so comes
    // after Stop().
    Flush();
    m_isEnding = true;
    Stop();
    Lock lock(m_mutex);
    TakeDoneJobs(lock);
}

void CMekaLoader::RequestLoad(int group, const MekaAssets& assets, const Loadout& loadout)
{
    const Lock lock(m_mutex);
    // Counts even when nothing is queued: of two requests for group 7, the first finds 0 and
    // queues a load, the second finds 1 and returns. The range check stands first because it
    // guards the index.
    if (!IsGroup(group) || m_references[group]++ > 0)
        return;
    m_loads.push_back({group, assets, loadout});
    m_states[group] = State::Queued;
}

void CMekaLoader::RequestRelease(int group, const MekaAssets& assets, const Loadout& loadout)
{
    const Lock lock(m_mutex);
    if (!IsGroup(group) || m_references[group] == 0 || --m_references[group] > 0)
        return;
    m_states[group] = State::Idle;
    if (const auto load = std::ranges::find(m_loads, group, &Request::group); load != m_loads.end())
    {
        m_loads.erase(load);
        return;
    }
    for (Job& job : m_jobs)
    {
        // A job still wanted means that only the worker's copy was loaded, and TakeDoneJobs()
        // gives that back. Where Finish() has cleared the flag, the group itself was loaded and
        // needs a real release.
        if (job.request.group == group && std::exchange(job.isWanted, false))
            return;
    }
    m_releases.push_back({group, assets, loadout});
    m_loadedCost -= GetCost(group);
}

void CMekaLoader::WaitLoaded(int group)
{
    Lock lock(m_mutex);
    if (IsGroup(group))
        WaitForWorker(lock, group);
}

void CMekaLoader::LoadNow(int group)
{
    Lock lock(m_mutex);
    if (IsGroup(group))
        Finish(lock, group);
}

void CMekaLoader::Flush()
{
    Lock lock(m_mutex);
    Finish(lock, kEveryGroup);
}

// The loads leave the queue first, so that the worker begins none of them meanwhile.
void CMekaLoader::Finish(Lock& lock, int group)
{
    Requests loads;
    for (auto next = m_loads.begin(); next != m_loads.end();)
    {
        // Step on before the splice, which moves this node, and its iterator with it, into the
        // other list.
        const auto request = next++;
        if (IsMeant(request->group, group))
            loads.splice(loads.end(), m_loads, request);
    }
    WaitForWorker(lock, group);
    CarryOutReleases(lock, group);
    TakeDoneJobs(lock);
    // Finished jobs were taken under this same lock, so a job found here is unfinished. If
    // isWanted stayed set, TakeDoneJobs() would later load the group a second time and count its
    // cost twice.
    if (Job* const job = FindUnderWay(group))
    {
        const QueuedPictureLoads queued;
        job->isWanted = false;
        CarryOutLoad(lock, job->request);
    }
    for (const Request& request : loads)
        CarryOutLoad(lock, request);
}

void CMekaLoader::WaitForWorker(Lock& lock, int group)
{
    m_changed.wait_for(lock, kLongestWait, [&] { return !FindUnderWay(group); });
}

CMekaLoader::Job* CMekaLoader::FindUnderWay(int group)
{
    if (m_jobs.empty())
        return nullptr;
    Job& last = m_jobs.back();
    return !last.isDone && last.isWanted && IsMeant(last.request.group, group) ? &last : nullptr;
}

void CMekaLoader::Poll()
{
    Lock lock(m_mutex, std::defer_lock);
    if (s_waitsInPoll)
        lock.lock();
    else if (!lock.try_lock()) // the worker may have lost the processor just now
        return;
    CarryOutReleases(lock, kEveryGroup);
    if (!m_isRunning && !m_loads.empty())
    {
        m_isRunning = true;
        Resume();
    }
    if (s_waitsInPoll)
        m_changed.wait(lock, [this] { return !m_isRunning; });
    TakeDoneJobs(lock);
}

void CMekaLoader::TakeDoneJobs(Lock& lock)
{
    const QueuedPictureLoads queued;
    while (!m_jobs.empty() && m_jobs.front().isDone)
    {
        const Job job = std::move(m_jobs.front());
        m_jobs.pop_front();
        if (job.isWanted)
        {
            CarryOutReleases(lock, job.request.group); // may be meant for all that the group holds
            CarryOutLoad(lock, job.request);
        }
        lock.unlock();
        // The copy goes after the group's own load, since it keeps the files in memory until then.
        if (job.copy)
            job.copy->ReleaseAll(job.request.assets, job.request.loadout);
        lock.lock();
    }
}

void CMekaLoader::CarryOutReleases(Lock& lock, int group)
{
    for (auto request = m_releases.begin(); request != m_releases.end();)
    {
        if (!IsMeant(request->group, group))
        {
            ++request;
            continue;
        }
        // A group requested again meanwhile is already Queued and must stay so; only Idle turns to
        // Releasing and back.
        State& state = m_states[request->group];
        if (state == State::Idle)
            state = State::Releasing;
        lock.unlock();
        if (CMekaGroup* mekaGroup = FindMekaGroup(request->group))
            mekaGroup->ReleaseAll(request->assets, request->loadout);
        lock.lock();
        if (state == State::Releasing)
            state = State::Idle;
        request = m_releases.erase(request);
    }
}

void CMekaLoader::CarryOutLoad(Lock& lock, const Request& request)
{
    lock.unlock();
    if (CMekaGroup* mekaGroup = FindMekaGroup(request.group))
        mekaGroup->LoadAll(request.assets, request.loadout);
    lock.lock();
    // Also reached when the group is not found, so that the cost added here matches what
    // RequestRelease() takes off.
    m_states[request.group] = State::Loaded;
    m_loadedCost += GetCost(request.group);
}

void CMekaLoader::Main()
{
    Lock lock(m_mutex);
    // The test and the clearing of m_isRunning share one lock, so a Poll() that waits returns only
    // after the worker has found the queue empty.
    if (m_loads.empty())
    {
        m_isRunning = false;
        Suspend();
    }
    else
    {
        // The reference stays good while unlocked: a std::list keeps its nodes in place, and
        // TakeDoneJobs() removes only jobs marked done.
        Job& job = m_jobs.emplace_back(std::move(m_loads.front()));
        m_loads.pop_front();
        m_states[job.request.group] = State::Loading;
        lock.unlock();
        if (const CMekaGroup* mekaGroup = FindMekaGroup(job.request.group))
        {
            const QueuedPictureLoads queued;
            t_loadsInVain = &m_isEnding;
            job.copy = mekaGroup->CopyRow();
            job.copy->LoadAll(job.request.assets, job.request.loadout);
        }
        lock.lock();
        job.isDone = true;
    }
    lock.unlock();
    m_changed.notify_all();
}

CMekaLoader::State CMekaLoader::GetState(int group) const
{
    const Lock lock(m_mutex);
    return IsGroup(group) ? m_states[group] : State::Idle;
}

int CMekaLoader::GetLoadedCost() const
{
    const Lock lock(m_mutex);
    return m_loadedCost;
}

int CMekaLoader::GetCost(int group) const
{
    // Row number is group number; with 80 rows, group 80 costs 0.
    return group < std::ssize(m_costs) ? m_costs[group] : 0;
}
