#pragma once

#include "engine/graphics/MemorySurface.h"

// The surface that a frame is composed in when there is no hardware drawing; the window shows its memory.
class CDIBSurface : public CMemorySurface
{
public:
    // False for a size below 1.
    bool Create(int width, int height, std::uint32_t type) override;
};
