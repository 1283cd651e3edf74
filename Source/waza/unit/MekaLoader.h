#pragma once

#include "engine/platform/thread/Thread.h"
#include "waza/unit/Loadout.h"

#include <array>
#include <atomic>
#include <condition_variable>
#include <list>
#include <memory>
#include <mutex>
#include <vector>

class CMekaGroup;

// Loads unit groups on a thread that only takes time nobody else wants, so that frames go on meanwhile.
//
// The worker loads a copy of the group, so that all files are in memory when the main thread loads the group itself.
// Nobody waits long for it, since other programs may keep it from the processor: who needs a group loads it then.
//
// Requests are counted for each group: the first load and the last release are carried out. Releases give pictures
// back, which only the main thread may do, so Poll() carries them out. Group numbers outside are ignored. All
// operations are for the main thread; the unit-group table outlives the loader.
class CMekaLoader final : private CThread
{
public:
    static constexpr int kGroups = 109;

    enum class State
    {
        Idle,
        Queued,
        Loading,
        Loaded,
        Releasing,
    };

    CMekaLoader();
    ~CMekaLoader() override;

    void RequestLoad(int group, const MekaAssets& assets, const Loadout& loadout);
    // Cancels a load that has not begun.
    void RequestRelease(int group, const MekaAssets& assets, const Loadout& loadout);

    // For whoever loads the group himself: lets the worker finish its files, if it is about to.
    void WaitLoaded(int group);
    // Does what is still due for the group, here and now.
    void LoadNow(int group);
    // Does all that is due, here and now.
    void Flush();

    // Once a frame.
    void Poll();
    // A recorded play needs the same frames each time: there Poll() returns only when the worker is idle.
    static inline bool s_waitsInPoll = false;

    State GetState(int group) const;
    int GetLoadedCost() const;

private:
    struct Request
    {
        int group;
        MekaAssets assets;
        Loadout loadout;
    };
    using Requests = std::list<Request>;
    using Lock = std::unique_lock<std::mutex>;

    // What the worker loads, or has loaded.
    struct Job
    {
        Request request;
        std::shared_ptr<CMekaGroup> copy = nullptr; // the worker's until the job is done
        bool isDone = false;
        bool isWanted = true; // else the load was given up, or done without the worker
    };

    void Main() override;
    void Finish(Lock& lock, int group); // -1: every group
    void WaitForWorker(Lock& lock, int group);
    Job* FindUnderWay(int group); // null when the worker is not at work on it
    void TakeDoneJobs(Lock& lock);
    void CarryOutReleases(Lock& lock, int group);
    void CarryOutLoad(Lock& lock, const Request& request);
    int GetCost(int group) const;

    std::vector<int> m_costs;
    std::atomic<bool> m_isEnding = false;

    mutable std::mutex m_mutex; // for all below; never held while a group is loaded or released
    std::condition_variable m_changed;
    Requests m_loads;
    Requests m_releases;
    std::list<Job> m_jobs; // only the last one may still be under way
    std::array<int, kGroups> m_references{};
    std::array<State, kGroups> m_states{};
    int m_loadedCost = 0;
    bool m_isRunning = false;
};

// Lives from the start of battle play to its end.
inline std::unique_ptr<CMekaLoader> m_lpMekaLoader;
