#pragma once

// The sample game itself, as build/game holds it, inside the benchmark program.

// Where its saves and settings lie, and the screenshots of the benchmarks.
constexpr const char* kBenchHome = "/tmp/emberquill-bench";

// Starts the game with the first call, ends it with the program. Answers how long the start took, up to the first
// frame in the window, in milliseconds.
double StartGame();

void HandleEvents();

// Input, update and drawing, without waiting and without what the window's driver does.
void PlayFrame();
