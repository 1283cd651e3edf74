#pragma once

#include <memory>
#include <vector>

class CSurface;

// Surfaces for pictures that are made anew in every frame: one that nobody holds any more is handed out again.
class CPicturePool
{
public:
    // Its pixels hold anything, its clip rectangle is the whole surface. Null without memory for it.
    std::shared_ptr<CSurface> Take(int width, int height);

private:
    std::vector<std::shared_ptr<CSurface>> m_surfaces;
};
