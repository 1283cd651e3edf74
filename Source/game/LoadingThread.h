#pragma once

#include "engine/platform/thread/Thread.h"
#include "ui/Loading.h"

// Keeps the screen alive while the main thread is busy: draws and presents the loading animation 60 times a
// second, from its construction to its end. The main thread draws nothing meanwhile, and never ends it while
// it holds the drawing device.
class CLoadingThread final : private CThread
{
public:
    CLoadingThread();
    ~CLoadingThread() override;

private:
    void Main() override;

    CLoading m_loading;
    CEvent m_quit{false};
};
