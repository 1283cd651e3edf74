/*
 * Times each frame by the processor time of its thread and by the time that the thread waits, and
 * keeps those that exceed a sixtieth of a second in either. BeginFrame sets the starting values,
 * the step listener closes a part after each step, and EndFrame closes the last part, stores a
 * long frame with its causes and sleeps until the next is due. GetReport counts and sorts what was
 * stored.
 */
#include "app/play/FrameMeter.h"

#include "base/Format.h"
#include "engine/platform/file/ContentListener.h"
#include "game/FrameSteps.h"
#include "game/GameManager.h"
#include "host/Process.h"
#include "host/Text.h"

#include <algorithm>
#include <ctime>
#include <functional>
#include <iterator>
#include <malloc.h>
#include <thread>
#include <utility>

namespace
{

constexpr std::chrono::microseconds kFrame(1'000'000 / 60);
constexpr double kLongFrame = 1000.0 / 60;
constexpr double kNotablePart = 1;
constexpr long kNotableFaults = 100;
constexpr std::size_t kListedFrames = 100;

thread_local FrameMeter* t_meter = nullptr; // other threads have none

// Milliseconds in which this thread has not worked, from some moment on.
double GetIdleMilliseconds()
{
    // The wall clock less the work. Only differences between two calls mean something: if 20 ms
    // pass and 12 of them are work, the value grows by 8.
    const std::chrono::duration<double, std::milli> now = std::chrono::steady_clock::now().time_since_epoch();
    return now.count() - GetThreadMilliseconds();
}

// The first touch of a page can be dearer than what is measured. The loaders keep memory of their own, as in a player's
// game: with a single arena the main thread would wait for an idle thread that loses the processor inside malloc().
void TouchMemory()
{
    constexpr int kMegabyte = 1 << 20;
    // Blocks of 25 MB stay below the first limit, so they come from the heap and not from mappings
    // of their own. All 28 make 700 MB, below the second limit, so the heap keeps the touched
    // pages when they are freed.
    mallopt(M_MMAP_THRESHOLD, 32 * kMegabyte);
    mallopt(M_TRIM_THRESHOLD, 2000 * kMegabyte);
    std::vector<std::vector<char>> blocks;
    for (int block = 0; block < 28; ++block)
        blocks.emplace_back(25 * kMegabyte, 1);
}

} // namespace

double GetThreadMilliseconds()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

FrameMeter::FrameMeter()
{
    TouchMemory();
    t_meter = this;
    g_stepListener = [](const char* name) { t_meter->EndPart(name); };
    // The pointer is thread-local: files read by other threads find none and are not put down to
    // the frame. The step listener does not ask, so the steps must run in the thread that built
    // the meter.
    g_contentListener = [](const std::string& name) {
        if (t_meter)
            t_meter->m_files += " " + host::ToUtf8(name);
    };
}

FrameMeter::~FrameMeter()
{
    t_meter = nullptr;
    g_stepListener = nullptr;
    g_contentListener = nullptr;
}

void FrameMeter::BeginFrame()
{
    m_due = std::chrono::steady_clock::now() + kFrame;
    m_pageFaults = host::CountPageFaults();
    // Both start from one value, so the first part begins with the frame.
    m_begin = m_partBegin = GetThreadMilliseconds();
    m_idle = GetIdleMilliseconds();
    m_queued = host::GetQueuedMilliseconds();
    m_wait = 0;
    m_isLoading = false;
    m_parts.clear();
    m_files.clear();
}

void FrameMeter::EndPart(const char* name)
{
    const double now = GetThreadMilliseconds();
    // Each part begins where the last one ended, so short parts are not listed but still count in
    // the frame's work.
    if (const double time = now - std::exchange(m_partBegin, now); time > kNotablePart)
        m_parts += Format(" %s %.1f", name, time);
    // A shorter wait leaves m_idle as it was and so adds up: 0.6 ms in each of two parts is
    // noticed in the second as 1.2.
    if (const double idle = GetIdleMilliseconds(); idle - m_idle > kNotablePart)
    {
        const double queued = host::GetQueuedMilliseconds();
        // If the idle time grows by 9 ms and 6 of them were spent queued for the processor, the
        // wait is 3.
        const double wait = idle - std::exchange(m_idle, idle) - (queued - std::exchange(m_queued, queued));
        if (wait > kNotablePart)
        {
            m_wait += wait;
            m_parts += Format(" %s waits %.1f", name, wait);
        }
    }
    m_isLoading |= GetGameManager().IsLoading();
}

void FrameMeter::EndFrame(int number)
{
    EndPart("drawing");
    ++m_frameCount;
    if (const long faults = host::CountPageFaults() - m_pageFaults; faults > kNotableFaults)
        m_parts += Format(" (%d page faults)", static_cast<int>(faults));
    // EndPart has just moved m_partBegin to the end of the frame. Work and waiting are judged
    // apart: 10 ms of each do not make a long frame.
    if (const double time = m_partBegin - m_begin; time > kLongFrame || m_wait > kLongFrame)
        m_longFrames.push_back(
            {number, time, m_wait, m_isLoading, m_parts + (m_files.empty() ? "" : "; reads" + m_files)});
    std::this_thread::sleep_until(m_due);
}

// The member pointer chooses between work and waiting, so a frame that is long in both appears in
// both lists.
std::vector<std::string> FrameMeter::ListLongest(double Frame::*time) const
{
    std::vector<Frame> longest;
    std::ranges::copy_if(m_longFrames, std::back_inserter(longest),
                         [time](const Frame& frame) { return frame.*time > kLongFrame; });
    std::ranges::sort(longest, std::greater(), time);
    longest.resize(std::min(longest.size(), kListedFrames));
    std::vector<std::string> lines;
    for (const Frame& frame : longest)
        lines.push_back(
            Format("%6.1f ms in frame %d%s:", frame.*time, frame.number, frame.isLoading ? " (loading)" : "") +
            frame.cause);
    return lines;
}

std::vector<std::string> FrameMeter::GetReport() const
{
    // Frames behind the loading picture are left out of these counts, though the lists show them.
    const auto count = [this](double Frame::*time, int limit) {
        return static_cast<int>(std::ranges::count_if(
            m_longFrames, [=](const Frame& frame) { return !frame.isLoading && frame.*time > limit * kLongFrame; }));
    };
    std::vector<std::string> lines{Format("%d frames, of which %d take over 33 ms and %d over 16.7", m_frameCount,
                                          count(&Frame::time, 2), count(&Frame::time, 1))};
    std::ranges::copy(ListLongest(&Frame::time), std::back_inserter(lines));
    lines.push_back(Format("%d frames in which the game waits for more than 16.7 ms", count(&Frame::wait, 1)));
    std::ranges::copy(ListLongest(&Frame::wait), std::back_inserter(lines));
    return lines;
}
