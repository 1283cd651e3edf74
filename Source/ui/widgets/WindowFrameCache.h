#pragma once

#include <array>
#include <map>
#include <memory>
#include <utility>

class CSurface;

// The plates of window buttons, one picture for each size, kept while a button shows it.
class CWindowFrameCache
{
public:
    static constexpr int kHeight = 21;

    using Plate = std::array<std::shared_ptr<CSurface>, 2>; // normal, pressed

    Plate Get(int width, int height = kHeight);

private:
    std::map<std::pair<int, int>, std::array<std::weak_ptr<CSurface>, 2>> m_plates;
};

extern CWindowFrameCache g_windowFrameCache;
