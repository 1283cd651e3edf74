/*
 * Calls OnIdleFrame six times for each combination of window, settings and typing, and counts how
 * often the game's frame steps run. Whether they run or not, the six calls must take about 100
 * milliseconds, a sixtieth of a second each, so a game at rest keeps the same pace.
 */
#include "app/IdleFrame.h"

#include "game/FrameSteps.h"
#include "host/Clock.h"
#include "state/ControllerState.h"
#include "state/Settings.h"

#include <gtest/gtest.h>

namespace
{

// The game stands still, and wastes no time on it, while the player is elsewhere.
TEST(IdleFrameTest, StandsStillWithoutThePlayer)
{
    // Static, so that the step's lambda can count without capturing it.
    static int updates;
    g_frameSteps = {{"count", [] { ++updates; }}};
    host::StopClock();
    const auto updatesOf = [](bool isActive, bool runsInactive, int windowMode, bool isTyping) {
        g_bWindowActive = isActive;
        g_settings.runInactive = runsInactive;
        g_settings.windowMode = windowMode;
        g_bEditingComment = isTyping;
        updates = 0;
        const double begin = host::GetMilliseconds();
        for (int i = 0; i < 6; ++i)
            OnIdleFrame();
        EXPECT_NEAR(host::GetMilliseconds() - begin, 100, 5);
        return updates;
    };
    EXPECT_EQ(updatesOf(true, false, WindowMode::Window, false), 6);
    EXPECT_EQ(updatesOf(false, false, WindowMode::Window, false), 0);
    EXPECT_EQ(updatesOf(false, true, WindowMode::Window, false), 6);
    EXPECT_EQ(updatesOf(false, true, WindowMode::CoverScreen, false), 6);
    // Without focus, full screen stops the game even when the player lets it run inactive; a
    // window that covers the screen does not.
    EXPECT_EQ(updatesOf(false, true, WindowMode::FullScreen, false), 0);
    EXPECT_EQ(updatesOf(true, true, WindowMode::Window, true), 0);
    g_bQuitting = true; // closed from the desktop, it says goodbye and ends
    EXPECT_EQ(updatesOf(false, false, WindowMode::Window, false), 6);
    EXPECT_EQ(updatesOf(false, false, WindowMode::FullScreen, false), 6);
    g_bQuitting = false;
    g_bEditingComment = false;
    // The clock and the flags are global, so they are put back for other tests.
    host::RestartClock();
}

} // namespace
