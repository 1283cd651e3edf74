#pragma once

#include "fieldmap/object/FieldMapObject.h"

// What stands on the columns of a field map. These classes know how it looks; what it does to the party is the field
// manager's (manager/FieldMapManagerEvents.cpp).
namespace fieldmap
{

// It becomes the occupant of its column, and is as bright as its area.
class CThing : public CFieldMapObject
{
public:
    void Draw(CSurface& target, int x, int y) override;

protected:
    CThing(Column& column, ObjectKind kind, int columnFlag, const char* sprite);

    // Only while it can be seen.
    virtual void DrawAt(CSurface& target, Point at, int areaAlpha);
    void Animate(bool loops);
    void ShowAnime(int anime);
};

// The occupant of a column when it is of that class; else null.
template <class T>
T* GetOccupant(const Column* column)
{
    return column ? dynamic_cast<T*>(column->occupant.Get()) : nullptr;
}

// It opens for whoever comes, and is closed by the manager when nobody stands in it.
class CDoor final : public CThing
{
public:
    // With a lock mark of 0 or more enemies cannot pass.
    CDoor(Column& column, int type, int lockMark);

    void Update() override;
    void Close() override;
    void Open(bool isFacingRight, bool isAnimated);

    bool IsOpen() const { return m_isOpen; } // or opening
    bool IsLocked() const { return m_lockMark >= 0; }

private:
    enum Frame
    {
        Wide = 0,
        Ajar = 1,
        Shut = 2,
    };

    void DrawAt(CSurface& target, Point at, int areaAlpha) override;

    std::shared_ptr<CAnime> m_lockSprite;
    int m_lockMark;
    bool m_isOpen = false;
    Frame m_frame = Shut;
    int m_holdFrames = 0;
    bool m_isMirrored = false;
};

class CTreasure final : public CThing
{
public:
    // `index` is its place among the map's chests.
    CTreasure(Column& column, int index, int value);

    void Update() override;

    bool IsOpened() const;
    void Open();
    // Once what lay in it is paid. Until then a save knows it as shut.
    void MarkEmpty();
    int GetValue() const { return m_value; }

private:
    void DrawAt(CSurface& target, Point at, int areaAlpha) override;
    std::uint8_t* FindState() const;

    int m_index;
    int m_value;
    bool m_isGlowFading = false;
};

class CWall final : public CThing
{
public:
    // Whoever stands there makes room.
    CWall(Column& column, int type);

    void Update() override { m_fade.Increment(); }
    // It fades away, and can be passed from now on.
    void Break();

private:
    void DrawAt(CSurface& target, Point at, int areaAlpha) override;

    CCounter m_fade{kFullAlpha};
};

// With a warp stone on it, it takes the party off the map.
class CRelayPoint final : public CThing
{
public:
    enum class State
    {
        Empty = 0,
        Placed = 1,
        Permanent = 2,
    };

    // The exit that all of them are.
    static constexpr int kExitId = 20;

    CRelayPoint(Column& column, State state, int destination);

    void Update() override;

    void Activate(bool isPermanent);
    void Deactivate();
    // Marks it, and its place on the mini map.
    void SetSelected(bool isOn);
    // The mark that says "up", while the leader stands on an active one.
    void RefreshStandMark();

    State GetState() const { return m_state; }
    int GetDestination() const { return m_destination; }
    bool ShowsStandMark() const { return m_showsStandMark; }

private:
    using Sprite = TObjectPointer<CActionObject>;

    int GetLook() const;
    CActionObject* CreateLight(int anime, int y);
    CActionObject* CreateMark(int anime);
    void CreateMiniMapMark();
    void CreateSparkle();

    Sprite m_opSelectMark;
    Sprite m_opMiniMapMark;
    Sprite m_opStandMark;
    Sprite m_opLowerEffect;
    Sprite m_opUpperEffect;
    State m_state = State::Empty;
    bool m_showsStandMark = false; // also where the sprite file lacks it
    int m_sparkleWait = 0;
    int m_destination;
};

// It floats, tilts and glows until the party takes it.
class CWarpStone final : public CThing
{
public:
    explicit CWarpStone(Column& column);

    void Update() override;

private:
    void DrawAt(CSurface& target, Point at, int areaAlpha) override;

    CCounter m_bob;
    CCounter m_tilt;
};

class CDamageFloor final : public CThing
{
public:
    explicit CDamageFloor(Column& column);

    void Update() override;
    void Trigger();
};

class CSign final : public CThing
{
public:
    explicit CSign(Column& column);
};

class CSavePoint final : public CThing
{
public:
    explicit CSavePoint(Column& column);

    void Update() override { Animate(true); }
};

} // namespace fieldmap
