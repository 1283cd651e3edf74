#pragma once

#include "engine/platform/thread/Thread.h"
#include "ui/Loading.h"

// Keeps the screen alive while the main thread is busy: draws and presents the loading animation 60 times a
// second, from its construction to its end. The main thread draws nothing meanwhile, and never ends it while
// it holds the drawing device. What it draws is its own, so the main thread may change pointer, sprites and screen.
class CLoadingThread final : private CThread
{
public:
    CLoadingThread();
    ~CLoadingThread() override;

private:
    void Main() override;

    CLoading m_loading;
    const std::uint32_t m_background;
    CEvent m_quit{false};
};
