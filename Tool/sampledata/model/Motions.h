#pragma once

#include "dressup/model/MotionFile.h"
#include "sampledata/Content.h"
#include "sampledata/Sources.h"

#include <string>
#include <vector>

namespace sampledata
{

// One motion of Motions/, for the sources that name it.
struct MotionSource
{
    std::string name; // "Swing"
    int group = 0;    // the two numbers of its file name
    int number = 0;
    std::string fileName;
    int length = 0;
    std::vector<int> keyTimes; // moves name key frames by their place here
    std::vector<int> kinds;    // places in the motion list of a unit that it fills
    MotionFile file;
};

// In the order of the sources. Throws std::runtime_error that names the line it cannot understand.
std::vector<MotionSource> ReadMotions(const Sources& sources);

// The motion list that every unit file holds: file names by kind.
std::vector<std::string> ListMotionsByKind(const std::vector<MotionSource>& motions);

void WriteMotions(const Sources& sources, Content& content);

} // namespace sampledata
