#pragma once

#include <chrono>
#include <string>
#include <vector>

// For how long the processor has worked for this thread. Other programs do not lengthen that.
double GetThreadMilliseconds();

// Finds the frames that the player notices, and what made them long: the steps of the frame and the files that it
// read. All times are milliseconds of the processor in the main thread, so that other programs do not count.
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

    // How many frames were long, and the longest of them, a line each. What lies behind the loading picture is marked.
    std::vector<std::string> GetReport() const;

private:
    struct Frame
    {
        int number;
        double time;
        bool isLoading;
        std::string cause;
    };

    void EndPart(const char* name);

    int m_frameCount = 0;
    std::vector<Frame> m_longFrames;

    // Of the running frame.
    std::chrono::steady_clock::time_point m_due;
    double m_begin = 0;
    double m_partBegin = 0;
    long m_pageFaults = 0;
    bool m_isLoading = false;
    std::string m_parts;
    std::string m_files;
};
