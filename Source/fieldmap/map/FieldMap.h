#pragma once

#include "fieldmap/floor/FloorParams.h"
#include "fieldmap/map/FieldMapFile.h"
#include "fieldmap/map/FloorCache.h"
#include "ui/Object.h"

#include <map>
#include <vector>

namespace fieldmap
{

class CGroupRoom;

// Bits of a path search, and of a unit's look.
namespace SearchMode
{
enum : int
{
    Walk = 0x1,  // not through walls and locked doors
    Left = 0x2,  // alone: only on that side. Both: not through walls and closed doors
    Right = 0x4, //
};
}

// One loaded field map: the floor picture, which it draws, and the walk graph. Areas, links, group rooms and edges are
// its children. It is filled once, by Load, CreateRandomMap or Build. The field manager owns it.
class CFieldMap final : public CObject
{
public:
    using Cell = FieldMapFile::Cell;
    using ObjectPlacement = FieldMapFile::ObjectPlacement;
    using TreasureSpot = FieldMapFile::TreasureSpot;

    static constexpr int kAnyDistance = 100000;

    CFieldMap();

    void Draw(CSurface& target, int x, int y) override;

    // False, and nothing is built, without a good file.
    bool Load(int mapNo);
    // The current dungeon floor: draws its parameters, puts a FieldMapFile together and builds that.
    bool CreateRandomMap();
    // Also sizes the map's lists in the field state. What names a place without a column is left out.
    void Build(int mapNo, FieldMapFile plan);

    int GetMapNo() const { return m_nId; }
    int GetCellColumns() const { return m_plan.width; }
    int GetCellRows() const { return m_plan.height; }
    const std::vector<TreasureSpot>& GetTreasureSpots() const { return m_plan.treasureSpots; }
    const std::vector<ObjectPlacement>& GetPlacements() const { return m_plan.placements; }
    void AddPlacement(const ObjectPlacement& placement) { m_plan.placements.push_back(placement); }

    // Of a dungeon floor; nowhere and empty on other maps.
    GridPlace GetStart() const { return m_plan.start; }
    GridPlace GetExit() const { return m_plan.exit; }
    const FLOORPARAMS& GetFloorParams() const { return m_floorParams; }
    void SetFloorParams(FLOORPARAMS params) { m_floorParams = std::move(params); }

    // Null outside the grid and between the areas.
    Column* GetColumn(GridPlace place) const;
    const std::vector<Column*>& GetColumns() const { return m_columns; }
    const std::vector<CArea*>& GetAreas() const { return m_areas; }
    CArea* FindArea(int id) const; // the first one; null without one
    const std::map<int, CGroupRoom*>& GetGroupRooms() const { return m_groupRooms; }

    // The nearest scroll position that shows nothing beside the map.
    Point ClampScroll(Point scroll) const;

    // Ways (FieldMapPaths.cpp).
    static Column* GetNeighbour(Column& column, int direction);
    // The step towards a way up or down that is two columns away at most; null without one.
    static Column* FindSideStep(Column& column, int direction);
    static bool CanEnter(const Column& column, bool passesLocks);

    // The steps from `start` to `target`, or -1. `path` may be null; it gets the columns before the target, the last
    // one first.
    int FindPath(std::vector<Column*>* path, Column& target, Column* start, bool passesLocks, bool isFirstStepOnly,
                 int maxDistance, int mode) const;
    // Null without a way. It is searched from `to`, so one-way links are taken against their direction.
    Column* NextStepToward(int& distance, Column& from, Column& to, bool passesLocks) const;
    // Limits count changes of the area. `directions` 0 is any. Null without a column.
    Column* PickRandomColumn(Column& start, int searchLimit, int pickLimit, int directions) const;
    // The columns of the areas on the way, or -1 when `limit` rounds do not find `to`. `units` may be null; it gets
    // those of all areas that were found.
    int CountAreaSteps(CArea& from, const CArea& to, int limit, std::vector<CUnit*>* units) const;
    // Whether a unit sees another. Looking into other areas it may begin to follow an enemy there.
    bool IsUnitInReach(CUnit& unit, const CUnit& target, int range, int mode) const;

private:
    void AddArea(const FieldMapFile::Area& record);
    void AddLink(FieldMapFile::Link record);
    void AddExitLink(FieldMapFile::Link record);
    CGroupRoom& GetGroupRoom(int number);
    void JoinGroupRooms();

    FieldMapFile m_plan;
    FLOORPARAMS m_floorParams;
    CFloorCache m_floor;

    std::vector<Column*> m_grid; // row by row
    std::vector<Column*> m_columns;
    std::vector<CArea*> m_areas;
    std::multimap<int, CArea*> m_areasById; // those of one id in the same order
    std::map<int, CGroupRoom*> m_groupRooms;
};

} // namespace fieldmap
