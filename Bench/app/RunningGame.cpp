/*
 * Starts the sample game once per process and then plays single frames of it on demand. The start
 * runs inside the initializer of a static, so later calls return the stored time without starting
 * anything again.
 */
#include "RunningGame.h"

#include "app/IdleFrame.h"
#include "app/SignUp.h"
#include "game/GameManager.h"
#include "host/Clock.h"
#include "host/Paths.h"
#include "host/window/Events.h"
#include "host/window/RecordedInput.h"
#include "state/GameData.h"

#include <cstdlib>

double StartGame()
{
    static const double milliseconds = [] {
        host::SetHome(kBenchHome);
        host::SetWorkingFolder("build/game");
        const double begin = host::GetMilliseconds();
        SignUp();
        if (!LoadGameData("System.dat") || !GetGameManager().Initialize({}, false))
            std::exit(1);
        // Registered after Initialize has succeeded, so the exit above ends the program without
        // calling Finalize.
        std::atexit([] { GetGameManager().Finalize(); });
        host::PostEvent(host::event::Activated{true, false});
        HandleEvents();
        OnIdleFrame();
        return host::GetMilliseconds() - begin;
    }();
    return milliseconds;
}

void HandleEvents()
{
    while (host::DispatchEvent())
    {
    }
}

void PlayFrame()
{
    GetGameManager().PollInput();
    GetGameManager().Update();
    GetGameManager().DrawFrame();
}
