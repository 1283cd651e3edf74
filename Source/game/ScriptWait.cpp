#include "game/ScriptWait.h"

#include "engine/platform/sound/Wave.h"
#include "engine/platform/window/MessageLoop.h"
#include "engine/script/LookaheadThread.h"
#include "engine/script/Script.h"
#include "game/GameManager.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/SystemData.h"
#include "ui/ScreenEffects.h"
#include "ui/SystemSounds.h"
#include "ui/Transition.h"

#include <algorithm>

std::vector<ScriptWait> g_scriptWaits;

namespace
{

// True when the start script was loaded again: a game that restarts by itself.
bool RestartGame()
{
    const SystemData::Script& start = g_systemData.startScript;
    return g_systemData.restart && GetGameManager().LoadScript(start.name, start.entry);
}

// The scene that was left stays until the first pictures of the next one are there. Whoever skips does not want that,
// and behind the loading picture nobody would notice.
bool IsPlaceReady()
{
    return !g_lookahead || g_nSkipLevel != SkipLevel::None || GetGameManager().IsLoading() ||
           g_lookahead->IsPlaceReady();
}

void RunMainScript()
{
    while (g_nWaitWord == WaitWord::Run && g_nControllerState != ControllerState::Loading &&
           !GetMessageLoop().IsQuitting() && IsPlaceReady())
    {
        if (g_mainScript->Execute())
            continue;
        if (g_mainScript->HasEnded() && !RestartGame())
            g_nWaitWord = WaitWord::Stopped;
        return; // what has used up its budget, or begins anew, goes on in the next frame
    }
}

} // namespace

void BeginWait(int word, int kind, int id)
{
    if (g_bStateReplay)
        return;
    g_wait.kind = kind;
    g_wait.id = id;
    g_nWaitWord = word;
}

void UpdateWait()
{
    if (g_lookahead)
        g_lookahead->Follow();
    const auto wait = std::ranges::find(g_scriptWaits, g_nWaitWord, &ScriptWait::word);
    if (wait != g_scriptWaits.end() && wait->hasEnded())
        g_nWaitWord = WaitWord::Run;
    RunMainScript();
}

bool HasTimePassed()
{
    const bool isSkipped = g_nSkipLevel == SkipLevel::Forced;
    return --g_wait.frames <= 0 || (g_wait.kind != TimeWait::Full && isSkipped) ||
           (g_wait.kind == TimeWait::InputOrSkip && IsCutShortByInput());
}

bool IsFrameDrawn()
{
    return g_mainScript->m_bFrameDrawn;
}

bool HasEffectEnded()
{
    if (g_wait.kind == EffectWait::Transition)
        return !g_activeTransition;
    if (GetScreenEffects().IsRunning(g_wait.kind))
        return false;
    if (g_wait.kind != EffectWait::Filter && g_wait.kind != EffectWait::PlaneScroll &&
        g_wait.kind != EffectWait::PlanePosition)
        return true;
    // The player sees the last step of these before anything follows.
    g_mainScript->m_bFrameDrawn = false;
    g_nWaitWord = WaitWord::DrawnFrame;
    return false;
}

bool HasSystemSeEnded()
{
    const auto isWaitedFor = [](int number) { return g_wait.seId < 0 || g_wait.seId == number; };
    const bool isCutShort = IsCutShortByInput();
    bool hasEnded = true;
    for (int i = 0; i < SystemSe::Count; ++i)
    {
        if (!g_systemSounds[i] || !isWaitedFor(i))
            continue;
        if (isCutShort)
            g_systemSounds[i]->Stop();
        hasEnded = hasEnded && !g_systemSounds[i]->IsPlaying();
    }
    return hasEnded;
}

bool HasSystemVoiceEnded()
{
    if (g_systemVoice && IsCutShortByInput())
        g_systemVoice->Stop();
    return !g_systemVoice || !g_systemVoice->IsPlaying();
}

bool IsCutShortByInput()
{
    return g_inputState.LeftClick() || g_inputState.RightClick() || g_inputState.wheel < 0 ||
           g_inputState.IsTriggered(InputBit::Decide | InputBit::Cancel);
}
