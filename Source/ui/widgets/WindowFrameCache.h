#pragma once

#include <array>
#include <map>
#include <memory>
#include <utility>

class CSurface;

// Plates of window buttons by kind and width, made when the first button needs them and kept while one does.
class CWindowFrameCache
{
public:
    static constexpr int kButtonHeight = 25;

    struct Plate
    {
        std::shared_ptr<CSurface> normal;
        std::shared_ptr<CSurface> pressed;
    };

    Plate Get(int kind, int width);

private:
    std::map<std::pair<int, int>, std::pair<std::weak_ptr<CSurface>, std::weak_ptr<CSurface>>> m_plates;
};

CWindowFrameCache& GetWindowFrameCache();
