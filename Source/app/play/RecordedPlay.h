#pragma once

// Plays the game from a file of recorded input: without player and screen, as fast as it can. What happens is
// told on the standard output. Each such file is a test of its own; docs/playing.md describes them.
namespace RecordedPlay
{

// Before anything else of the program. Takes "--play FILE FOLDER" out of the arguments; without it the game runs
// as always. FOLDER gets the screenshots and everything that the game saves. "--watch" instead of "--play" shows
// the game in its window, at its own pace, and "--measure" draws every frame and lists the longest. A last word "gpu"
// has the GPU draw, or the program that plays it; memory surfaces do it otherwise, which everywhere gives the same
// screenshots.
void Begin(int& argc, char** argv);
bool IsOn();
bool IsWatched();
bool IsOnGpu();
bool IsMeasured();

// One frame of the game, heard and looked at.
void OnFrame();

// 0 when everything was as the file expects it.
int GetResult();

} // namespace RecordedPlay
