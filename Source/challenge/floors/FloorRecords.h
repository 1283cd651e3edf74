#pragma once

#include <array>
#include <cstdint>
#include <vector>

// Local time. The year 0 marks an entry that is not in use.
struct FloorRecordDate
{
    std::int32_t year = 0;
    std::int32_t month = 0;
    std::int32_t day = 0;
    std::int32_t hour = 0;
    std::int32_t minute = 0;
    std::int32_t second = 0;

    bool IsSet() const { return year != 0; }
};

// How a floor was cleared.
struct FloorResult
{
    int money = 0;
    int frames = 0;
    int kills = 0;
    FloorRecordDate date;
};

// The best results of one floor, as the file holds them.
struct FLOORRECORD
{
    static constexpr int kPlaces = 5;
    static constexpr int kNotPlaced = -1;

    struct MoneyEntry
    {
        std::int32_t money = 0;
        std::int32_t kills = 0;
        FloorRecordDate date;
    };

    struct TimeEntry
    {
        std::int32_t minutes = 0; // also 60 and more
        std::int32_t seconds = 0;
        std::int32_t kills = 0;
        FloorRecordDate date;
    };

    // From 0.
    struct Places
    {
        int money = kNotPlaced;
        int time = kNotPlaced;
    };

    // Into both tables, above older entries that are as good; their last entries drop out.
    Places Enter(const FloorResult& result);

    std::array<MoneyEntry, kPlaces> byMoney; // the most first
    std::array<TimeEntry, kPlaces> byTime;   // the fastest first
};

static_assert(sizeof(FLOORRECORD::MoneyEntry) == 32);
static_assert(sizeof(FLOORRECORD::TimeEntry) == 36);
static_assert(sizeof(FLOORRECORD) == 340);

// "Save\Ranking.dat": a record for each floor, common to the challenge and the story's dungeon.
class CFloorRecords
{
public:
    static constexpr int kLastFloor = 9999;

    // Without a good file all floors are unranked. There is room for the floor below `bestFloor` afterwards.
    void Load(int bestFloor);
    // Beside the old file, then in its place. False when it could not be written; this run of the program then keeps
    // the records in memory.
    bool Save() const;
    // Tries again, if that has happened.
    static void SaveRefused();

    // Null outside the records.
    FLOORRECORD* Find(int floor);

private:
    std::vector<FLOORRECORD> m_records; // from floor 1
};
