#pragma once

#include "engine/graphics/Surface.h"
#include "host/gpu/Gpu.h"

#include <boost/container/static_vector.hpp>

#include <array>
#include <cstdint>

// One of the layers that the GPU lays over each other for a drawing mode.
struct GpuLayer
{
    host::GpuBlend blend;
    host::GpuPaint paint;
    std::array<std::uint32_t, 2> colors; // at the left edge and at the right one
    std::uint32_t added = 0;
    Point offset = {}; // moves the picture
};

using GpuLayers = boost::container::static_vector<GpuLayer, 5>;

// The layers of a mode without mirror bits; none where the GPU draws nothing for it.
GpuLayers FindDrawLayers(DrawFamily family, std::uint32_t mode, int param);
GpuLayers FindFillLayers(const LineColor& color, std::uint32_t mode, int param);
// As a fill; lines of one colour know Dark and Light, too.
GpuLayers FindLineLayers(const LineColor& color, std::uint32_t mode, int param);
