#pragma once

#include <vector>

// What one frame of game logic does, in this order: input has been read, drawing follows.
//
// The program lists the steps of all floors once at start-up, so that the whole frame can be read in one
// place. Later steps see what earlier ones did; a step that has nothing to do returns at once.
struct FrameStep
{
    const char* name; // for the engineer who measures
    void (*run)();
};

extern std::vector<FrameStep> g_frameSteps;

// Hears of each step when it is over.
inline void (*g_stepListener)(const char* name) = nullptr;
