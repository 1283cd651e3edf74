#pragma once

#include "fieldmap/FieldGrid.h"
#include "ui/Object.h"

#include <vector>

namespace fieldmap
{

class CFieldMap;

// What is known of the map, a pixel for each cell, with a box around what the screen shows. The player has it in the
// corner, large, large and faint, or not at all. Its picture stays: a column is painted only when it is queued.
// It goes no later than its map.
class CMiniMap final : public CObject
{
public:
    explicit CMiniMap(const CFieldMap& map);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Show() override { m_isShown = true; }
    void Hide() override { m_isShown = false; }

    // The player's setting goes one further.
    void NextMode();
    // It moves to where the setting wants it.
    void Layout();

    // Without `isForced` only columns of revealed areas.
    void QueueCell(const Column& column, bool isForced);

    // Of its picture.
    static Point GetCellPoint(const Column& column);
    // Where the picture lies on the screen.
    RectF GetPictureRect() const;

private:
    void PaintCell(const Column& column);
    void PaintRooms();
    RectF GetViewBox() const;

    const CFieldMap& m_map;
    std::vector<const Column*> m_pending;
    bool m_isShown = true;
    CCounter m_showFade;
    CCounter m_modeAlpha;
    CCounter m_offsetX;
    CCounter m_offsetY;
    CCounter m_scale; // 256 is a pixel for a cell
};

} // namespace fieldmap
