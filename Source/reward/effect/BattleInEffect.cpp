/*
 * Freezes the screen on the first Draw and then, in each Step, lays an enlarged, turned copy of
 * that picture over a second surface. When the zoom has run out, a fade to black begins, and the
 * effect releases itself at its end. Both tracks advance even if no picture was captured.
 */
#include "reward/effect/BattleInEffect.h"

#include "engine/graphics/SurfaceManager.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"

namespace
{

constexpr int kZoomFrames = 30;
constexpr int kMostGrowth = 1024; // pixels on each side
constexpr int kFadeFrames = 15;
constexpr int kFramesOfTurn = 60;
constexpr int kCopyAlpha = 28;

std::shared_ptr<CSurface> CreateScreenSurface()
{
    return CreateSurfaceShared(g_nBaseScreenWidth, g_nBaseScreenHeight,
                               SurfaceType::Texture | SurfaceType::RenderTarget);
}

} // namespace

CBattleInEffect::CBattleInEffect() : CPhaseEffect(false), m_capture(CreateScreenSurface())
{
    m_surface = CreateScreenSurface();
    m_zoom.Start(CounterMode::Accelerate, kZoomFrames, 0, kMostGrowth);
    m_fade.SetRange(kFadeFrames, 0, 256);
}

void CBattleInEffect::Close()
{
    // The first call skips the rest of the zoom and starts the fade; a second one ends the effect
    // at once.
    if (m_bFading)
        return Release();
    m_zoom.Finish();
    m_bFading = true;
}

void CBattleInEffect::Step()
{
    ++m_nFrames;
    if (m_bCaptured)
        Swirl();
    if (m_bFading)
    {
        m_fade.Increment();
        if (m_fade.IsAtEnd())
            Release();
    }
    else if (m_zoom.IsAtEnd())
        Close();
    else
        m_zoom.Increment();
}

// Faint copies, each larger and turned further, pile up.
void CBattleInEffect::Swirl()
{
    const RectF whole = m_capture->GetRect();
    const float growth = m_zoom.GetValue();
    // The target grows on all sides: at full growth a width of 1280 becomes 3328. Frame 15 of 60
    // gives 16384, a quarter turn.
    m_capture->DrawRotate(*m_surface, {-growth, -growth, whole.right + growth, whole.bottom + growth}, whole,
                          {whole.right / 2, whole.bottom / 2}, {m_nFrames % kFramesOfTurn * 0x10000 / kFramesOfTurn},
                          DrawMode::Alpha, kCopyAlpha);
}

void CBattleInEffect::Draw(CSurface& target, int x, int y)
{
    if (!m_bCaptured && m_capture && m_surface)
    {
        // Set before the screen is drawn, so that a Draw of this effect within that call cannot
        // capture again.
        m_bCaptured = true;
        g_objectManager->Draw(*m_capture, CObjectManager::Picture::Finished);
        // The pile starts from the unchanged screen, so the swirl sets in without a break.
        m_capture->DrawAll(*m_surface, 0, 0);
    }
    if (m_bCaptured)
        m_surface->DrawAll(target, x, y);
    target.FillAll(0, DrawMode::Alpha, m_fade.GetValue());
}
