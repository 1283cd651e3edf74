#pragma once

#include "engine/graphics/Draw.h"

// Draws in memory, on every machine; the window shows the memory.
class CDIBDraw final : public CDraw
{
public:
    using CDraw::CDraw;

    bool Init(int width, int height) override;
    std::unique_ptr<CSurfaceManager> CreateSurfaceManager(std::size_t budgetBytes) override;
    bool Present(const Rect& dest, const Rect& source) override;
};
