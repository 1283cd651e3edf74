#pragma once

#include "fieldmap/map/FieldMapFile.h"
#include "fieldmap/object/FieldMapObject.h"

namespace fieldmap
{

class CSe;

// The mark of a way from one area to another, or off the map. It appears with the areas that it joins.
class CLink final : public CFieldMapObject
{
public:
    // An exit has no second column.
    CLink(const FieldMapFile::Link& record, Column& from, Column* to);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    bool IsAreaVisible() const override { return m_isShown; }

    // One of its areas has been revealed.
    using CFieldMapObject::Refresh;
    void Refresh(bool isAnimated);
    // A secret one hums until it is found.
    void StartHint();
    // The party cannot take it.
    void SetBlocked(bool isBlocked);

    bool IsExit() const { return m_pColumnB == nullptr; }
    int GetExitId() const { return m_record.exitId; }
    // Null for an exit, and for an area at neither end.
    CArea* OtherArea(const CArea& area) const;
    // The Direction in which it leaves that area, or 0.
    int DirectionFrom(const CArea& area) const;

private:
    int ChooseAnime() const;
    int GetOwnDirection() const;

    FieldMapFile::Link m_record;
    Column* m_pColumnA;
    Column* m_pColumnB;
    TObjectPointer<CSe> m_opHintSe;
    CCounter m_fade;
    bool m_isShown = false;
    bool m_isBlocked = false;
};

} // namespace fieldmap
