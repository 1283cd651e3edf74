#pragma once

#include "state/SystemData.h"
#include "ui/SystemPicture.h"

#include <cstdint>

// A frame of any length from three pictures of the system's sprite: two ends, and a middle that is repeated between
// them. The first may begin before its origin. A piece that is missing is left out.
class PieceFrame
{
public:
    explicit PieceFrame(const SystemData::Frame& animations);

    // `mode` and `param` as in CSurface.
    void DrawAcross(CSurface& target, Point place, int width, std::uint32_t mode, int param) const;
    void DrawDown(CSurface& target, Point place, int height, std::uint32_t mode, int param) const;

    const SystemPicture first;
    const SystemPicture middle;
    const SystemPicture last;
};
