#include "game/LoadingThread.h"

#include "engine/graphics/Draw.h"
#include "game/GameManager.h"
#include "ui/MouseCursor.h"
#include "ui/ObjectSlots.h"
#include "ui/Transition.h"

namespace
{

constexpr int kStepMilliseconds = 16;

} // namespace

CLoadingThread::CLoadingThread() : CThread(ThreadPriority::Normal)
{
    Resume();
}

CLoadingThread::~CLoadingThread()
{
    m_quit.Set();
    Stop();
}

void CLoadingThread::Main()
{
    if (!g_currentMovie)
    {
        m_loading.Update();
        if (g_mouseCursor)
            g_mouseCursor->UpdateShape();
        if (g_draw->BeginScene())
        {
            g_screenSurface->Clear(0xFF000000 | (g_fillDraw.isOn ? g_fillDraw.color : 0));
            m_loading.Draw(*g_screenSurface, 0, 0);
            if (g_mouseCursor)
                g_mouseCursor->Draw(*g_screenSurface, 0, 0);
            g_draw->EndScene();
        }
        GetGameManager().Present();
    }
    m_quit.Wait(kStepMilliseconds);
}
