/*
 * Makes one frame: input is polled first, then either a movie, a game at rest or the normal game
 * gets its turn. Each of these ways waits through the frame timer, so the calling loop does not
 * spin.
 */
#include "app/IdleFrame.h"

#include "adv/scene/Movie.h"
#include "engine/graphics/Draw.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "engine/platform/window/FrameTimer.h"
#include "game/GameManager.h"
#include "game/MainWindow.h"
#include "state/ControllerState.h"
#include "state/Settings.h"
#include "ui/Object.h"
#include "ui/ObjectSlots.h"

namespace
{

// The player types, holds the window's border or is elsewhere. A game that says goodbye needs nobody for that.
bool IsStandingStill()
{
    if (g_bQuitting)
        return false;
    // In full screen the setting does not count: an inactive window then stands still.
    const bool runsInactive = g_settings.runInactive && g_settings.windowMode != WindowMode::FullScreen;
    return g_bEditingComment || GetMainWindow().IsInSizeMove() || (!g_bWindowActive && !runsInactive);
}

void MakeMovieFrame()
{
    ForgetMissing(); // nobody draws the interface
    GetGameManager().Update();
    // The movie is asked for again because the update may have ended it. A late frame is not
    // drawn.
    if (GetFrameTimer().WaitNextFrame() || !g_currentMovie)
        return;
    if (g_draw->BeginScene())
    {
        g_currentMovie->Draw(*g_screenSurface, 0, 0);
        g_draw->EndScene();
    }
    const int width = g_currentMovie->m_nWidth;
    const int height = g_currentMovie->m_nHeight;
    GetGameManager().Present(FitInto(GetMainWindow().GetViewRect(), width, height), {0, 0, width, height});
}

} // namespace

void OnIdleFrame()
{
    GetMainWindow().FitFrame();
    MakeFrame(true);
}

void MakeFrame(bool mayDraw)
{
    CGameManager& game = GetGameManager();
    game.PollInput();
    if (g_currentMovie)
    {
        MakeMovieFrame();
        return;
    }
    if (IsStandingStill())
    {
        // The comment being typed must stay visible, so the frame is drawn although the game is
        // not updated.
        if (g_bEditingComment)
        {
            game.DrawFrame();
            game.Present();
        }
        GetFrameTimer().SleepFrame();
        return;
    }
    const bool isLate = GetFrameTimer().WaitNextFrame();
    game.Update();
    // The update has already happened: a late frame loses its picture, not its game time.
    if (isLate || !mayDraw)
        return;
    game.DrawFrame();
    game.Present();
}
