#pragma once

#include <array>
#include <map>
#include <vector>

namespace fieldmap
{

// What one dungeon floor is made from. Sizes are blocks.
struct FLOORPARAMS
{
    int Columns = 0;
    int Rows = 0;
    int MinSectionSize = 0; // smaller ones are merged
    int CarveTries = 0;
    int CoveragePercent = 0; // of a section, by its corridors
    int RoomPercent = 0;
    int RoomExtraWidth = 0;
    int RoomExtraHeight = 0;
    std::vector<int> CorridorDirections;
    int CorridorExtraLength = 0;
    int ZoneCount = 0;
    std::vector<int> ThemeList;
    std::array<int, 5> AreaLengthPercents{};
    std::map<int, int> ObjectCounts; // by PlacementKind
    int TreasureSpotCount = 0;
    int SingleRoomPercent = 0;
    bool GoalRoomFlag = false;

    // Rows of the enemy table: those who roam, and those who guard the exit.
    std::vector<int> BudgetList;
    std::vector<int> MainList;
    int SpecialChance = 0; // percent that all enemies are of one kind
    int AmbushChance = 0;  // percent, for each group room
    int AmbushBudget = 0;  // levels
};

} // namespace fieldmap
