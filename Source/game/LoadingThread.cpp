/*
 * Draws and presents the loading animation from a thread that lives as long as its object: Main
 * makes one frame and then waits, and is run again until the destructor stops it.
 */
#include "game/LoadingThread.h"

#include "engine/graphics/Draw.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/Pack.h"
#include "game/GameManager.h"
#include "state/SystemData.h"
#include "ui/ObjectSlots.h"
#include "ui/Transition.h"

namespace
{

constexpr int kStepMilliseconds = 16;

// Read anew, past the cache of sprites: nobody else has this one.
std::shared_ptr<CAnime> LoadOwnSprite()
{
    return std::make_shared<CAnime>(*g_surfaceManager, g_contentPack.get(), g_systemData.cursorSprite,
                                    SurfaceType::Texture);
}

} // namespace

CLoadingThread::CLoadingThread()
    : CThread(ThreadPriority::Normal), m_loading(LoadOwnSprite()),
      m_background(0xFF000000 | (g_fillDraw.isOn ? g_fillDraw.color : 0))
{
    // Last, since Main uses the members at once.
    Resume();
}

CLoadingThread::~CLoadingThread()
{
    // Before Stop, so that a waiting Main wakes at once.
    m_quit.Set();
    Stop();
}

void CLoadingThread::Main()
{
    // A movie has the screen to itself; the thread just waits.
    if (!g_currentMovie)
    {
        m_loading.Update();
        if (g_draw->BeginScene())
        {
            g_screenSurface->Clear(m_background);
            m_loading.Draw(*g_screenSurface, 0, 0);
            g_draw->EndScene();
        }
        GetGameManager().Present();
    }
    m_quit.Wait(kStepMilliseconds);
}
