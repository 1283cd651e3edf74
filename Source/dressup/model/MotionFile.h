#pragma once

#include "dressup/model/MotionTrack.h"
#include "engine/collision/ShapeList.h"

#include <map>
#include <optional>
#include <vector>

class CFile;

// What never changes in a loaded motion.
struct MotionTimeline
{
    int length = 0;
    std::vector<int> keyTimes;
    std::map<int, std::vector<collision::CShapeList>> shapeKeys; // by time, then by channel
};

// The content of a motion file; docs/dressup.md shows the layouts.
struct MotionFile
{
    std::vector<MotionTrack> tracks; // by column
    MotionTimeline timeline;
    bool hasTweenFlags = false;
};

// Nothing for an unknown version. Of a cut or damaged file the keys before the damage stay.
std::optional<MotionFile> ReadMotionFile(CFile& file);
