#pragma once

#include <array>
#include <cstdint>
#include <string>

// The rows of the field map's tables (game/FieldTables.h). A row's number is its place in the file.

// Numbers of field maps: 0 to 63 are rows of "FieldMap.dat".
namespace FieldMapNo
{
enum : int
{
    None = -1,
    Count = 64,
    OfQuest = 0x7FFFFFFE, // for scripts: where the running hunt leads
    Random = 0x7FFFFFFF,  // the dungeon floor, which has no row
};
}

// Chances in 10,000 that a reward is of that kind. As they stand here they hold where no map names its own.
struct DropRates
{
    std::int32_t weapon = 400;
    std::int32_t command = 2300;
    std::int32_t costume = 1300;

    void Fields(auto& columns) { columns(weapon, command, costume); }
};

// "FieldMap.dat"
struct FIELDMAPINFO
{
    std::int32_t LocationNo = 0; // row of the locations, for its name
    std::string MapFile;
    std::int32_t EnemyCount = 0;    // placed each time the map is populated
    std::int32_t TreasureLimit = 0; // the most chests that it shows at once
    std::int32_t MapLevel = 0;
    DropRates Drops{0, 0, 0};

    void Fields(auto& columns) { columns(LocationNo, MapFile, EnemyCount, TreasureLimit, MapLevel, Drops); }
};

// "FieldMapUniqueUnit.dat": a named enemy takes three rows, for NORMAL and below, HARD and VERY HARD.
struct UNIQUEUNITINFO
{
    static constexpr int kRowsOfUnit = 3;

    enum class Kind : std::int32_t
    {
        Plain = 0,
        Blue = 1,    // blinks
        Special = 2, // blinks white; on a dungeon floor it fights however strong the party is
    };

    std::int32_t MapNo = 0;
    std::int32_t AreaId = 0; // -1: any area of the mask
    std::int32_t ColumnOffset = 0;
    std::int32_t EnemyNo = 0;
    std::int32_t Level = 0;
    std::int32_t AreaMask = 0;
    Kind UniqueKind = Kind::Plain;
    std::int32_t UnitType = 0; // -1: the enemy's own, as in the next one
    std::int32_t DrawFlags = 0;

    void Fields(auto& columns)
    {
        columns(MapNo, AreaId, ColumnOffset, EnemyNo, Level, AreaMask, UniqueKind, UnitType, DrawFlags);
    }
};

// "FieldMapUnitType.dat": how a kind of enemy behaves. At speed s a column takes 800 / s frames.
struct UNITTYPEINFO
{
    enum class Wander : std::int32_t
    {
        GoHome = 0,
        Stay = 1,
        Roam = 2,
        InHomeArea = 3,
        RoamUpAndDown = 4,
        RoamSideways = 5,
    };

    enum class Chase : std::int32_t
    {
        GoHome = 0,
        Stand = 1,
        Pursue = 2,
        ByRows = 3,
        ByColumns = 4,
        Rush = 5,
    };

    std::int32_t SearchRange = 0; // columns
    std::int32_t RestTurns = 0;
    Wander WanderMode = Wander::GoHome;
    Chase ChaseMode = Chase::GoHome;
    std::int32_t WanderSpeed = 0;
    std::int32_t WanderBalloon = 0; // not 0: touching it starts a battle; 1: it shows so, too
    std::int32_t ChaseSpeed = 0;
    std::int32_t ChaseBalloon = 0;
    std::int32_t FollowsOthers = 0;
    std::int32_t ChaseTurns = 0; // after it has last seen the leader
    std::int32_t SpotPauseTurns = 0;

    void Fields(auto& columns)
    {
        columns(SearchRange, RestTurns, WanderMode, ChaseMode, WanderSpeed, WanderBalloon, ChaseSpeed, ChaseBalloon,
                FollowsOthers, ChaseTurns, SpotPauseTurns);
    }
};

// "FieldMapPop.dat": an enemy that a map may be populated with.
struct POPINFO
{
    std::int32_t MapNo = 0;
    std::int32_t AreaMask = 0;
    std::int32_t EnemyNo = 0;
    std::int32_t BaseLevel = 0;
    std::int32_t LevelSpread = 0;
    std::int32_t Weight = 0;
    std::int32_t GameLevelMask = 0; // one bit a difficulty
    std::int32_t UnitType = 0;      // -1: the enemy's own, as in the next one
    std::int32_t DrawFlags = 0;

    void Fields(auto& columns)
    {
        columns(MapNo, AreaMask, EnemyNo, BaseLevel, LevelSpread, Weight, GameLevelMask, UnitType, DrawFlags);
    }
};

// "EsBgm.dat": music of the dungeon floors.
struct ESBGMINFO
{
    std::int32_t BgmNo = 0;
    std::int32_t MinFloor = 0;

    void Fields(auto& columns) { columns(BgmNo, MinFloor); }
};

// "EsEnemyData.dat": their enemies.
struct ESENEMYINFO
{
    std::int32_t EnemyNo = 0;
    std::int32_t Cost = 0; // share of a floor's budget
    std::int32_t MinFloor = 0;
    std::int32_t MainGroup = 0; // not 0: it may guard the exit

    void Fields(auto& columns) { columns(EnemyNo, Cost, MinFloor, MainGroup); }
};

// "EsBossData.dat": row n is who guards the exit of floor n.
struct ESBOSSINFO
{
    struct Group
    {
        std::int32_t EnemyNo = 0;
        std::int32_t Count = 0;

        void Fields(auto& columns) { columns(EnemyNo, Count); }
    };

    std::int32_t Unused = 0;
    std::array<Group, 5> Groups{};

    void Fields(auto& columns) { columns(Unused, Groups); }
};
