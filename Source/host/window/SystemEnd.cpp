#include "host/window/SystemEnd.h"

#include "host/window/EventQueue.h"
#include "host/window/X11Desktop.h"

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <thread>
#include <unistd.h>
#include <utility>

namespace host
{
namespace
{

constexpr int kSignals[] = {SIGTERM, SIGINT, SIGHUP};
constexpr unsigned kSecondsToKeep = 10;
constexpr int kGoingMilliseconds = 2000;

std::atomic<bool> g_isEndAsked = false;
static_assert(std::atomic<bool>::is_always_lock_free); // a signal may come at any moment

struct Watch
{
    std::function<void()> keep;
    std::thread::id mainThread;
};

// Never destroyed: exit() is what it waits for.
Watch* g_watch = nullptr;

void OnSignal(int)
{
    g_isEndAsked = true;
    for (const int signal : kSignals)
    {
        struct sigaction now = {};
        sigaction(signal, nullptr, &now);
        if (now.sa_handler == OnSignal) // one that is ignored stays so
            std::signal(signal, SIG_DFL);
    }
}

// The libraries that talk to the display call exit() when it is gone, from wherever they are. Whatever is destroyed
// after that would wait for their locks for ever.
void OnExit()
{
    const bool hasWindow = GetX11Window() != 0; // a program that ends in good order has closed it
    if (!x11::IsLost(hasWindow ? kGoingMilliseconds : 0))
        return;
    alarm(kSecondsToKeep); // whatever may hang now, the program ends
    if (const auto keep = std::exchange(g_watch->keep, nullptr);
        keep && std::this_thread::get_id() == g_watch->mainThread)
        keep();
    _exit(EXIT_FAILURE);
}

} // namespace

void WatchSystemEnd(std::function<void()> keep)
{
    g_watch = new Watch{std::move(keep), std::this_thread::get_id()};
    struct sigaction action = {};
    action.sa_handler = OnSignal;
    action.sa_flags = SA_RESTART;
    for (const int signal : kSignals)
    {
        struct sigaction former = {};
        sigaction(signal, nullptr, &former);
        if (signal != SIGHUP || former.sa_handler != SIG_IGN) // started with nohup
            sigaction(signal, &action, nullptr);
    }
}

void WatchDisplay()
{
    if (g_watch && x11::IsThere())
        std::atexit(OnExit);
}

bool IsEndAsked()
{
    return g_isEndAsked;
}

} // namespace host
