#pragma once

#include "fieldmap/object/FieldMapObject.h"

namespace fieldmap
{

// Areas that are revealed and lit together, and whose enemies fight together; it draws a frame around them.
class CGroupRoom final : public CFieldMapObject
{
public:
    CGroupRoom();

    void Update() override { m_fade.Increment(); }
    void Draw(CSurface& target, int x, int y) override;
    bool IsAreaVisible() const override { return m_isRevealed; }

    void AddArea(CArea& area);
    const std::vector<CArea*>& GetAreas() const { return m_areas; }

    void Reveal(bool isAnimated);
    void SetLit(bool isLit, bool isAnimated);
    // The links that lead to other areas.
    void SetExitsBlocked(bool isBlocked);

private:
    std::vector<CArea*> m_areas;
    CCounter m_fade;
    bool m_isRevealed = false;
};

} // namespace fieldmap
