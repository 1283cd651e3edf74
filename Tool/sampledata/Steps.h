#pragma once

#include "sampledata/Content.h"
#include "sampledata/Sources.h"

#include <span>

namespace sampledata
{

// One kind of file: reads its sources in Sample/ and adds the game's files.
struct Step
{
    const char* name; // for error messages
    void (*write)(const Sources& sources, Content& content);
};

// The whole program: SAMPLE_DIR GAME_DIR. Answers its exit code. A step runs only when its sources or its
// code changed; what it made lies in GAME_DIR.cache until then.
int Run(std::span<const Step> steps, int argc, char** argv);

} // namespace sampledata
