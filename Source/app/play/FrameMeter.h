#pragma once

#include <chrono>
#include <string>
#include <vector>

// For how long the processor has worked for this thread. Other programs do not lengthen that.
double GetThreadMilliseconds();

// Finds the frames that the player notices, and what made them long: the steps of the frame and the files that it
// read. All times are milliseconds of the main thread, in which it works or waits for the disk, a lock or another
// thread. Times in which other programs have the processor do not count.
class FrameMeter
{
public:
    // Before other threads start.
    FrameMeter();
    ~FrameMeter();
    FrameMeter(const FrameMeter&) = delete;
    FrameMeter& operator=(const FrameMeter&) = delete;

    void BeginFrame();
    // Returns when the next one is due, so that the loaders have the time that they have when somebody plays.
    void EndFrame(int number);

    // How many frames were long, and the longest of them, a line each: first by work, then by waiting. What lies behind
    // the loading picture is marked.
    std::vector<std::string> GetReport() const;

private:
    struct Frame
    {
        int number;
        double time;
        double wait;
        bool isLoading;
        std::string cause;
    };

    void EndPart(const char* name);
    std::vector<std::string> ListLongest(double Frame::*time) const;

    int m_frameCount = 0;
    std::vector<Frame> m_longFrames;

    // Of the running frame.
    std::chrono::steady_clock::time_point m_due;
    double m_begin = 0;
    double m_partBegin = 0;
    double m_idle = 0; // up to the last part: all time without work, and what of it other programs took
    double m_queued = 0;
    double m_wait = 0;
    long m_pageFaults = 0;
    bool m_isLoading = false;
    std::string m_parts;
    std::string m_files;
};
