// How the window shows the game: its mode, the pointer in it, and the cover of panic mode.

#include "game/GameManager.h"

#include "engine/graphics/Draw.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/sound/SoundDevice.h"
#include "game/MainWindow.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/MouseCursor.h"

namespace
{

constexpr std::uint32_t kPanicColor = 0xFFD8DCE0; // an empty page

} // namespace

void CGameManager::SetWindowMode()
{
    host::Window& window = GetMainWindow().GetHostWindow();
    if (g_settings.windowMode == WindowMode::Window)
    {
        g_draw->LeaveFullScreen();
        window.LeaveFullScreen();
        GetMainWindow().FitToWorkArea();
    }
    else
        CoverScreen();
    window.Restore();
    window.Show();
    window.Activate();
    g_draw->Reset();
    // Last, since the pointer's area comes from the mode and the view that the steps above have
    // settled.
    ClipCursorToWindow();
}

// FullScreen takes the display at the refresh rate of the settings; another mode makes do with a
// window that covers the screen.
void CGameManager::CoverScreen()
{
    host::Window& window = GetMainWindow().GetHostWindow();
    if (g_settings.windowMode == WindowMode::FullScreen)
        g_draw->EnterFullScreen(g_settings.refreshRate);
    else
        g_draw->LeaveFullScreen();
    if (!window.IsFullScreen())
        window.EnterFullScreen();
}

void CGameManager::ClipCursorToWindow()
{
    host::Window& window = GetMainWindow().GetHostWindow();
    if (!window.IsCreated())
        return;
    // Passed on even when the conditions fail, so that an earlier confinement does not outlast
    // them.
    Rect area;
    if (g_settings.confineCursor && g_bWindowActive && g_settings.windowMode != WindowMode::Window)
    {
        const Rect screen = window.GetRect();
        // The view is measured from the window's corner, the pointer's area from the screen's: a
        // view at 240 in a window at 1920 begins at 2160.
        area = GetMainWindow().GetViewRect().Shifted(screen.left, screen.top);
    }
    window.ConfineCursor(area);
}

bool CGameManager::IsPointerInWindow() const
{
    return g_inputState.mouseX >= 0 && g_inputState.mouseY >= 0;
}

void CGameManager::AllowSound(bool isAllowed)
{
    // The setting stays untouched while muted, so the player's volume is there to come back to.
    SetMasterVolume(isAllowed ? GetVolume(g_settings.masterVolume) : 0);
    g_mainWindowEvents->OnSoundAllowed(isAllowed);
}

void CGameManager::EnterPanicMode()
{
    // The cover is also the mark of the mode: without it nothing else changes here, and
    // LeavePanicMode has nothing to undo.
    m_spPanicCover = CreateSurfaceShared(g_nBaseScreenWidth, g_nBaseScreenHeight, SurfaceType::Texture);
    if (!m_spPanicCover)
        return;
    m_spPanicCover->Clear(kPanicColor);
    GetMainWindow().GetHostWindow().SetTitle({});
    AllowSound(false);
    if (g_mouseCursor)
        g_mouseCursor->ShowSystemCursor();
}

void CGameManager::LeavePanicMode()
{
    if (!m_spPanicCover)
        return;
    m_spPanicCover.reset();
    GetMainWindow().GetHostWindow().SetTitle(g_systemData.title);
    AllowSound(true);
    g_bInputReset = true;
}
