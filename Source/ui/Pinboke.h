#pragma once

#include "base/Geometry.h"

#include <vector>

// Defocus: a picture is drawn again beside itself, ever farther and fainter.
struct PinbokeCopy
{
    Point offset;
    int strength; // 256 = opaque
};

// The copies, without the picture itself; none for types outside 0 to 4 (diagonal, all around, cross,
// horizontal, vertical), and none without value, distance or count.
std::vector<PinbokeCopy> GetPinbokeCopies(int type, int value, int distance, int count);
