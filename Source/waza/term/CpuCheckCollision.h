#pragma once

#include "base/Geometry.h"
#include "waza/term/Term.h"

#include <cstdint>

// An area that goes with a unit: a box around it, or a box beside it in the direction of a term.
struct CCpuCheckCollision
{
    static constexpr const char* kTag = "Source\\event\\CCpuCheckCollision";
    static constexpr std::uint32_t kAroundSelf = 0x1;
    static constexpr int kReachesTarget = -999; // as width or height

    std::uint32_t flags = 0;
    Point base;            // pixels
    Point range{200, 100}; // width and height
    CTerm direction = CTerm(kTermDirection, {kDirectionOfObject, 0});
    int correction = 0; // degrees, upwards

    void Fields(ToolFields& f);
};
