#pragma once

#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"

inline void WaitFrames(int frames, int mode)
{
    g_wait.frames = frames;
    BeginWait(WaitWord::Time, mode);
}

// Lets the scripts of tests wait: Wait(frames, mode).
inline void BindWait()
{
    static const bool once = (AddCommands({{5, WaitFrames}}), true);
    static_cast<void>(once);
}
