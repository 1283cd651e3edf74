#include "engine/platform/thread/LoadsBesideGame.h"

#include "engine/platform/thread/LoadQueue.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace
{

constexpr int kPatience = 20;    // frames
constexpr int kLongestWait = 50; // milliseconds; most pictures take less
constexpr int kRecovery = 8;     // quiet frames that make up for one in which something was missing

bool g_isMissing = false; // something, in the picture that was drawn last or since
int g_missingFrames = 0;
int g_quietFrames = 0;

} // namespace

bool IsStillLoading(Loadable& load)
{
    if (!g_loadsBesideGame)
        load.FinishLoad();
    if (load.IsLoaded() || load.HasLoadFailed())
        return false;
    g_isMissing = true;
    load.PrioritizeLoad();
    return g_missingFrames < kPatience;
}

void CountMissingFrame()
{
    if (g_isMissing)
        g_missingFrames = std::min(g_missingFrames + 1, kPatience);
    else if (++g_quietFrames % kRecovery == 0)
        g_missingFrames = std::max(g_missingFrames - 1, 0);
}

void ForgetMissing()
{
    g_isMissing = false;
}

bool FinishLoadSoon(const Loadable& load)
{
    for (int i = 0; g_loadsBesideGame; ++i)
    {
        if (load.TryFinishLoad())
            return true;
        if (i == kLongestWait)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    load.FinishLoad();
    return true;
}
