#include "waza/unit/MekaLoader.h"

#include "engine/platform/file/DataTable.h"
#include "engine/platform/file/Pack.h"
#include "state/GlobalState.h"
#include "waza/unit/MekaGroup.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>

namespace
{

const GlobalState kState([] { m_lpMekaLoader.reset(); });

constexpr int kEveryGroup = -1;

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
    Flush();
    Stop();
}

void CMekaLoader::RequestLoad(int group, const MekaAssets& assets, const Loadout& loadout)
{
    const Lock lock(m_mutex);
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
    m_releases.push_back({group, assets, loadout});
    m_loadedCost -= GetCost(group);
}

void CMekaLoader::WaitLoaded(int group)
{
    Lock lock(m_mutex);
    if (IsGroup(group))
        m_changed.wait(lock, [&] { return m_workerGroup != group; });
}

void CMekaLoader::LoadNow(int group)
{
    Lock lock(m_mutex);
    if (IsGroup(group))
        Finish(lock, group);
}

void CMekaLoader::Flush()
{
    Suspend();
    Lock lock(m_mutex);
    m_isRunning = false;
    Finish(lock, kEveryGroup);
}

// The loads leave the queue first, so that the worker begins none of them meanwhile.
void CMekaLoader::Finish(Lock& lock, int group)
{
    Requests loads;
    for (auto next = m_loads.begin(); next != m_loads.end();)
    {
        const auto request = next++;
        if (group == kEveryGroup || request->group == group)
            loads.splice(loads.end(), m_loads, request);
    }
    m_changed.wait(lock, [&] { return m_workerGroup < 0 || (group != kEveryGroup && m_workerGroup != group); });
    CarryOutReleases(lock, group);
    for (const Request& request : loads)
        CarryOutLoad(lock, request);
}

void CMekaLoader::Poll()
{
    Lock lock(m_mutex);
    CarryOutReleases(lock, kEveryGroup);
    if (!m_isRunning && !m_loads.empty())
    {
        m_isRunning = true;
        Resume();
    }
    if (s_waitsInPoll)
        m_changed.wait(lock, [this] { return !m_isRunning; });
}

// The worker's own group has to wait for the next time.
void CMekaLoader::CarryOutReleases(Lock& lock, int group)
{
    for (auto request = m_releases.begin(); request != m_releases.end();)
    {
        if (request->group == m_workerGroup || (group != kEveryGroup && request->group != group))
        {
            ++request;
            continue;
        }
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
    State& state = m_states[request.group];
    state = State::Loading;
    lock.unlock();
    if (CMekaGroup* mekaGroup = FindMekaGroup(request.group))
        mekaGroup->LoadAll(request.assets, request.loadout);
    lock.lock();
    if (state == State::Loading) // else it has been given up meanwhile
        state = State::Loaded;
    m_loadedCost += GetCost(request.group);
}

// A group whose release is still due is loaded only behind it.
void CMekaLoader::Main()
{
    Lock lock(m_mutex);
    const auto next = std::ranges::find_if(m_loads, [this](const Request& load) {
        return std::ranges::find(m_releases, load.group, &Request::group) == m_releases.end();
    });
    if (next == m_loads.end())
    {
        m_isRunning = false;
        Suspend();
    }
    else
    {
        const Request request = std::move(*next);
        m_loads.erase(next);
        m_workerGroup = request.group;
        const QueuedPictureLoads queued;
        CarryOutLoad(lock, request);
        m_workerGroup = -1;
    }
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
    return group < std::ssize(m_costs) ? m_costs[group] : 0;
}
