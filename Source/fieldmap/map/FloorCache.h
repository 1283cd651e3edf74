#pragma once

#include "base/Geometry.h"

#include <memory>

class CSurface;

namespace fieldmap
{

struct FieldMapFile;

// The floor picture of a field map around the scroll position. Each cell has its fixed place in a ring of 91 x 51
// cells, so that scrolling only paints those that come into view.
class CFloorCache
{
public:
    // The map's point `scroll` comes to lie on `at`.
    void Draw(CSurface& target, const FieldMapFile& map, Point scroll, Point at);

private:
    bool Prepare();
    void Paint(const FieldMapFile& map, const Rect& wanted);
    void PaintCell(const FieldMapFile& map, int column, int row);

    std::shared_ptr<CSurface> m_ring;
    std::shared_ptr<CSurface> m_chipSheet;
    Rect m_painted; // cells of the map
};

} // namespace fieldmap
