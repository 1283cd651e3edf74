/*
 * Draws the game's pointer and switches the system's on or off to match. With a drawn shape the
 * system cursor appears while the mouse is outside the game; with kSystemShape it is the one that
 * shows, and nothing is drawn. m_bVisible holds the direction of the fade, m_bSystemCursor what
 * the window was last told.
 */
#include "ui/MouseCursor.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "host/window/Window.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/SystemSprites.h"

#include <iterator>

namespace
{

constexpr int kFadeFrames = 8;

bool IsInGame()
{
    return g_bWindowActive && g_inputState.mouseX >= 0 && g_inputState.mouseY >= 0;
}

} // namespace

CMouseCursor::CMouseCursor(host::Window& window) : m_window(window)
{
    m_nPriority = DrawPriority::MouseCursor;
    m_counter.SetRange(kFadeFrames, 0, 256);
    HideSystemCursor();
}

void CMouseCursor::SetShape(int shape)
{
    m_nShape = shape;
    m_nAnime =
        shape >= 0 && shape < std::ssize(g_systemData.cursorAnimations) ? g_systemData.cursorAnimations[shape] : -1;
    m_nAnimeTime = 0;
    const auto& sprite = g_systemSprites[SystemSprite::Cursor];
    m_nPattern = sprite ? sprite->GetPatternIndex(m_nAnime, 0) : -1;
    if (shape != kSystemShape)
        HideSystemCursor();
    else if (m_bEnabled && !IsIdleHidden())
        ShowSystemCursor();
}

void CMouseCursor::UpdateShape()
{
    if (const auto& sprite = g_systemSprites[SystemSprite::Cursor]; sprite && m_nShape != kSystemShape)
        m_nPattern = sprite->GetPattern(m_nAnimeTime, m_nAnime, 1, 0, true);
}

void CMouseCursor::Update()
{
    UpdateShape();
    if (m_nShape != kSystemShape)
    {
        // Outside, the system cursor takes over. The return leaves the fade and m_bVisible as they
        // are, to go on when the mouse comes back.
        if (!IsInGame())
        {
            ShowSystemCursor();
            return;
        }
        HideSystemCursor();
    }

    // Follows the wish of the update before; a change found below moves the opacity from the next
    // one on.
    if (m_bVisible)
        m_counter.Increment();
    else
        m_counter.Decrement();

    const bool isWanted = m_bEnabled && !IsIdleHidden();
    if (isWanted == m_bVisible)
        return;
    m_bVisible = isWanted;
    // The system cursor is not faded, so it switches as soon as the wish changes.
    if (m_nShape == kSystemShape)
        isWanted ? ShowSystemCursor() : HideSystemCursor();
}

CMouseCursor::Look CMouseCursor::GetLook() const
{
    // Opacity 0 makes Draw, and CLoading with its copy, leave the pointer out.
    const bool isDrawn = m_nShape != kSystemShape && !m_bSystemCursor;
    return {m_nAnime, m_nAnimeTime, {g_inputState.mouseX, g_inputState.mouseY}, isDrawn ? m_counter.GetValue() : 0};
}

void CMouseCursor::Draw(CSurface& target, int x, int y)
{
    const Look look = GetLook();
    if (const auto& sprite = g_systemSprites[SystemSprite::Cursor]; sprite && look.opacity > 0)
        sprite->Draw(target, m_nPattern, look.place.x + x, look.place.y + y, DrawMode::Alpha, look.opacity);
}

void CMouseCursor::ShowSystemCursor()
{
    // The window hears only of changes, so calls to show and to hide it alternate.
    if (!m_bSystemCursor)
        m_window.ShowCursor(true);
    m_bSystemCursor = true;
}

void CMouseCursor::HideSystemCursor()
{
    if (m_bSystemCursor)
        m_window.ShowCursor(false);
    m_bSystemCursor = false;
}

bool CMouseCursor::IsIdleHidden() const
{
    // Outside the game a resting mouse hides nothing.
    return g_settings.hideIdleCursor && !g_inputState.mouseActive && IsInGame();
}
