#pragma once

#include "engine/graphics/ClipScope.h"
#include "fieldmap/FieldGrid.h"
#include "ui/Object.h"
#include "ui/ObjectManager.h"

#include <memory>
#include <string>

class CActionObject;

namespace fieldmap
{

class CBalloon;

enum class ObjectKind
{
    None = 0,
    Treasure = 1,
    Wall = 2,
    Door = 3,
    RelayPoint = 4,
    WarpStone = 5,
    DamageFloor = 6,
    Sign = 7,
    SavePoint = 9,
};

// The marks above a head. Saves hold the numbers.
enum class BalloonKind : int
{
    None = -1,
    Surprise = 0,
    Strolling = 1,
    Question = 2,
    Bored = 3,
    Asleep = 4,
    Afraid = 5,
    Angry = 6,
    Shocked = 7,
    Sigh = 8,
    Chasing = 9,
};

// Whatever is seen on a field map. X and Y are pixels of the map, whose scroll position lies in the middle of the
// screen. Nothing of it is drawn while a battle covers the field.
//
// It is a child of the map or of the field manager, and goes no later than the map.
class CFieldMapObject : public CObject
{
public:
    CFieldMapObject();

    // Its pattern as it is.
    void Draw(CSurface& target, int x, int y) override;

    virtual bool IsAreaVisible() const;
    // It is the leader.
    virtual bool CheckUnitFlag() const { return false; }

    // Null when it stands on none.
    Column* GetColumn() const { return m_pColumn; }
    CArea* GetArea() const { return m_pColumn ? m_pColumn->area : nullptr; }
    ObjectKind GetKind() const { return m_kind; }

    // One of the same kind stays as it is.
    void ShowBalloon(BalloonKind kind);
    void CloseBalloon();
    BalloonKind GetBalloonKind() const;

    // Scrolls it into the middle, as far as the map allows. `ease` is an ease word; below 0 the time follows the way.
    void CenterView(int ease) const;

protected:
    void CreateShadow();
    // Where it is drawn; (x, y) are those of Draw.
    Point GetScreenPoint(int x, int y) const;
    // Its area is revealed and no battle covers it.
    bool IsSeen() const;
    // An animation of its sprite that moves with it and goes with it; `offset` is from its own place.
    CActionObject* CreateSprite(int anime, Point offset, int priority);

    Column* m_pColumn = nullptr;
    ObjectKind m_kind = ObjectKind::None;

private:
    TObjectPointer<CBalloon> m_opBalloon;
};

// Limits drawing to an area and its revealed neighbours for as long as it lives; to nothing new without an area.
class ClipToAreas : public ClipScope
{
public:
    ClipToAreas(CSurface& target, int x, int y, const CArea* area);
};

// A battle or its beginning hides the field.
bool IsFieldCovered();

Point GetScreenCenter();

} // namespace fieldmap
