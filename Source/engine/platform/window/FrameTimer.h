#pragma once

#include <cstdint>

// Paces the game at 60 frames a second.
//
// Frames last 16, 17 and 17 milliseconds in turn. One that comes too late is not drawn, but its game logic
// runs, so a slow machine keeps the game's speed; after five such frames in a row one is drawn anyway.
// Main thread only.
class CFrameTimer
{
public:
    CFrameTimer();

    // Waits until the next frame is due. True when it is late: update, but do not draw.
    bool WaitNextFrame();

    // Lets the time of a frame pass while the game stands still.
    void SleepFrame();

    // Without pace the frames follow each other at once, and one in six is drawn.
    void SetPaced(bool paced) { m_bPaced = paced; }
    bool IsPaced() const { return m_bPaced; }

    // Milliseconds between the time at which the current frame was due and now.
    double GetLateness() const;

private:
    static constexpr int kPeriods[] = {16, 17, 17};
    static constexpr int kMaxSkipped = 5; // in a row

    bool m_bPaced = true;
    int m_nPhase = 0;
    int m_nSkipped = 0;
    std::int64_t m_nBaseTime;    // from which the next frame is counted
    std::int64_t m_nDueTime = 0; // of the current one
};

CFrameTimer& GetFrameTimer();
