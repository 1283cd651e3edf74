#include "engine/platform/thread/LoadsBesideGame.h"

#include "engine/platform/thread/LoadQueue.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace
{

constexpr int kPatience = 20;    // frames
constexpr int kMostUndrawn = 5;  // in a row: late frames are not drawn, and so ask for less
constexpr int kLongestWait = 50; // milliseconds; most pictures take less
constexpr int kRecovery = 8;     // quiet frames that make up for one in which something was missing

int g_missingFrames = 0;
int g_quietFrames = kMostUndrawn; // since somebody asked in vain

} // namespace

bool IsStillLoading(Loadable& load)
{
    if (!g_loadsBesideGame)
        load.FinishLoad();
    if (load.IsLoaded() || load.HasLoadFailed())
        return false;
    g_quietFrames = 0;
    load.PrioritizeLoad();
    return g_missingFrames < kPatience;
}

void CountMissingFrame()
{
    ++g_quietFrames;
    if (g_quietFrames <= kMostUndrawn)
        g_missingFrames = std::min(g_missingFrames + 1, kPatience);
    else if (g_quietFrames % kRecovery == 0)
        g_missingFrames = std::max(g_missingFrames - 1, 0);
}

bool FinishLoadSoon(const Loadable& load)
{
    for (int i = 0; g_loadsBesideGame && load.GetLoadState() == LoadState::Loading; ++i)
    {
        if (i == kLongestWait)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    load.FinishLoad();
    return true;
}
