/*
 * Exercises what the field remembers about units, events and maps, and the byte stream that
 * carries it. The fixture builds one map and small tables, and the tests then change the state
 * through Data() and read it back from there. Save and Load work in memory, so a stream can be
 * compared, cut short or put together by hand. Tests that need units on the screen call Start
 * first; the others work on the stored state alone.
 */
#include "Damage.h"
#include "engine/platform/file/File.h"
#include "fieldmap/FieldFixture.h"

#include <set>

namespace fieldmap
{
namespace
{

using Bytes = std::vector<std::uint8_t>;
using testing::ElementsAre;

class FieldState : public FieldFixture
{
protected:
    FieldState()
    {
        // A character of a row stands for five columns: area 0 has columns 0 to 9, area 1 has 10
        // to 19, and area 2 lies one row down in columns 5 to 14. The places expected below follow
        // from this.
        AddMap(ReadPlan("row 0011\n row .22.\n way 0 1\n mask 1 0\n mask 2 2\n chest 0 1\n chest 1 1"));
        LoadRows(GetFieldTables().unitTypes, "0\t1\t1\t1\t20\t1\t20\t1\t0\t0\t0\n0\t9\t1\t1\t20\t1\t20\t1\t0\t0\t0\n");
        // The second has no difficulty, the third another map.
        LoadRows(GetFieldTables().pops, "1\t2\t3\t10\t2\t1\t31\t1\t4\n1\t1\t4\t1\t0\t99\t0\t-1\t-1\n"
                                        "2\t1\t5\t1\t0\t99\t31\t-1\t-1\n");
        LoadRows(GetFieldTables().uniqueUnits, "1\t1\t3\t7\t5\t2\t1\t1\t-1\n1\t1\t4\t7\t25\t2\t1\t1\t-1\n"
                                               "1\t-1\t0\t7\t45\t2\t1\t-1\t-1\n");
    }

    // The result is null when the number is refused, as for enemy 10. A test that wants a unit
    // with a bad value therefore adds a good one and changes it afterwards.
    static UnitStatusPointer Add(UnitKind kind, int enemyNo = 0)
    {
        return Data().AddUnitStatus(kMap, -1, kind, enemyNo, 6, {2, 0}, 3);
    }

    static std::vector<UnitStatusPointer> Enemies() { return Data().GetUnits(kMap, UnitKind::Enemy); }

    static Bytes Save()
    {
        Bytes bytes;
        CFile file(bytes);
        Data().Save(file);
        return bytes;
    }

    static bool Load(const Bytes& bytes)
    {
        CFile file;
        file.OpenMemory(bytes);
        return Data().Load(file);
    }

    static Bytes ToBytes(const std::vector<int>& values)
    {
        Bytes bytes;
        CFile file(bytes);
        for (const int value : values)
            file.WriteInt(value);
        return bytes;
    }

    // Some of everything.
    static void Play()
    {
        Data().PopulateMap(kMap);
        Data().SpawnUniqueUnit(0);
        Add(UnitKind::Script, 8);
        Start({9, 0});
        Step(InputBit::Right);
        Data().AddEvent(5, 2, EventKind::Exit, 40, 0);
        Data().AddEvent(4, 2, EventKind::InArea, 9, 0);
        Data().AddEvent(3, 0, EventKind::Sighting, 30, 0);
        Data().FireEvent(8);
        Data().TakeWarpStone(kMap, 2);
        Data().AddRelayStone(kMap, 1);
        Field().StoreUnitStates();
    }
};

TEST_F(FieldState, TheStreamHasItsFixedLayout)
{
    Data().AddEvent(20, 0, EventKind::Sighting, 3, 0);
    Data().AddEvent(21, 7, EventKind::OnColumn, 1, 2);
    Data().AddEvent(22, 9, EventKind::IntoKnownArea, 0, 0);
    Data().FireEvent(23);
    const int gone = Add(UnitKind::Enemy)->m_nId;
    Add(UnitKind::Script, 4)->m_nFacing = 1;
    Data().RemoveUnitStatus(kMap, gone);
    Data().FindMapState(0)->areaStates = {1, 2, 3, 4};
    Data().AddRelayStone(0, 6);

    // First comes 22, the event for known areas, then 1 fired event, 23. Two events follow with
    // five numbers each; the one added with 7 precedes the one with 0, though it came later. Then
    // there are 2 slots for units: 0 for the one emptied above, and 1 ahead of the record that
    // follows.
    std::vector<int> expected{22, 1, 23, 2, 7, 21, 4, 1, 2, 0, 20, 12, 3, 0, 2, 0, 1};
    expected.insert(expected.end(),
                    {0, 0, 3, 4, -2, 54, 0, -1, 0, 0, kMap, -1, 3, 2, 0, 1, 0, 0, -1, -1, -1, 0, 0, 0, 1});
    // Of the 64 maps the first has 4 area states of one byte each, so 1, 2, 3, 4 read as an
    // integer give 0x04030201. The last two numbers are the count of relay stones and the stone
    // itself. The other 63 maps take four zeros each.
    expected.insert(expected.end(), {64, 4, 0x04030201, 0, 0, 1, 6});
    expected.resize(expected.size() + 63 * 4);
    EXPECT_EQ(Save(), ToBytes(expected));
}

TEST_F(FieldState, WhatIsSavedComesBack)
{
    Play();
    const Bytes saved = Save();
    Field().Release();
    Data().ResetField(false);
    ASSERT_TRUE(Load(saved));

    EXPECT_EQ(Save(), saved);
    EXPECT_TRUE(Data().IsExitOpen(40));
    EXPECT_FALSE(Data().IsWarpStoneAllowed(kMap, 2));
    EXPECT_THAT(Data().EnsureMapState(kMap)->areaStates, ElementsAre(7, 7, 0));
    EXPECT_EQ(Data().FindPartyStatus(UnitKind::Leader)->m_place, (GridPlace{10, 0}));
    EXPECT_EQ(Enemies().back()->GetUnitType().RestTurns, 9); // the named one keeps its own behaviour
    Data().RemoveUniqueUnit(0);
    EXPECT_EQ(Enemies().size(), 3u);
}

TEST_F(FieldState, RecordsThatFitNothingAreDropped)
{
    Add(UnitKind::Leader, 2); // not she who leads
    Add(UnitKind::Partner, 1);
    Add(UnitKind::Enemy)->m_nEnemyNo = 10;
    Add(UnitKind::Enemy)->m_nMapNo = 64;
    const UnitStatusPointer odd = Add(UnitKind::Enemy);
    // A row that does not exist is no reason to drop the unit: it is kept, with -1 for its row and
    // type 0.
    odd->m_nPopRow = odd->m_nUnitType = 500;
    ASSERT_TRUE(Load(Save()));

    EXPECT_FALSE(Data().FindPartyStatus(UnitKind::Leader));
    EXPECT_TRUE(Data().FindPartyStatus(UnitKind::Partner));
    EXPECT_THAT(Data().GetUnits(64, UnitKind::Enemy), ElementsAre());
    ASSERT_EQ(Enemies().size(), 1u);
    EXPECT_EQ(Enemies()[0]->m_nPopRow, -1);
    EXPECT_EQ(Enemies()[0]->m_nUnitType, 0);
}

TEST_F(FieldState, AStreamMayHoldFewerOrMoreMaps)
{
    for (const int count : {40, 70})
    {
        // This stone must not outlive the load. With 40 maps in the stream, map 50 ends up with
        // none; with 70 it has just the one from the stream.
        Data().AddRelayStone(50, 1);
        std::vector<int> values{-1, 0, 0, 0, count};
        for (int map = 0; map < count; ++map)
            values.insert(values.end(), {0, 0, 0, 1, map});
        ASSERT_TRUE(Load(ToBytes(values)));
        EXPECT_TRUE(Data().HasRelayStone(39, 39));
        EXPECT_EQ(Data().FindMapState(50)->relayStones.size(), count > 50);
    }
}

TEST_F(FieldState, DamagedStatesAreRefusedOrCanBePlayed)
{
    Play();
    const Bytes good = Save();
    // Steps of 7 bytes cut at all four offsets within an integer, since 0, 7, 14 and 21 leave 0,
    // 3, 2 and 1 when divided by 4. A refused load must also clear what was there before.
    for (std::size_t size = 0; size < good.size(); size += 7)
    {
        EXPECT_FALSE(Load({good.begin(), good.begin() + size})) << size;
        EXPECT_TRUE(Enemies().empty() && Data().GetEvents().empty());
    }

    int played = 0;
    // What Load accepts must at least be playable. The map comes first, then the party, then what
    // its members were doing. A status may be null here, since Load drops a leader who does not
    // fit.
    const auto play = [&](const Bytes& bytes) {
        if (!Load(bytes))
            return;
        ++played;
        Field().LoadMap(kMap);
        Field().SetPlayer(Data().FindPartyStatus(UnitKind::Leader));
        Field().SetPartner(Data().FindPartyStatus(UnitKind::Partner));
        Field().RestoreUnitStates();
        Resume();
        Hold(InputBit::Left, 12);
    };
    ReadDamaged(good, play, 600);
    // Without this the test would also pass if Load refused everything.
    EXPECT_GT(played, 30);
}

TEST_F(FieldState, EmptySlotsAreUsedAgainWithAFreeId)
{
    for (const int id : {-1, -2, -3, -4})
        EXPECT_EQ(Add(UnitKind::Enemy)->m_nId, id);
    Data().RemoveUnitStatus(kMap, -3);
    EXPECT_EQ(Add(UnitKind::Enemy)->m_nId, -3);
    Data().RemoveUnitStatus(kMap, -3);
    // The id that belonged to the emptied slot is now in use elsewhere. As -3 and -4 are both
    // taken, the next unit gets -5; -1 has become free but is not chosen.
    Enemies()[0]->m_nId = -3;
    EXPECT_EQ(Add(UnitKind::Enemy)->m_nId, -5);

    // A script unit takes the place of its like, which leaves nothing in a save.
    Add(UnitKind::Script, 8);
    const std::size_t size = Save().size();
    Add(UnitKind::Script, 8);
    EXPECT_EQ(Save().size(), size + 4);
    EXPECT_FALSE(Add(UnitKind::Enemy, 10));
}

TEST_F(FieldState, AReplacedUnitOnTheScreenKeepsItsIdToItself)
{
    Start({0, 0});
    // The second script unit replaces the status of the first, which is still on the screen under
    // its old id. If a newcomer got that id, two units would share it.
    const int id = AddUnit({3, 0}, 8, 1, UnitKind::Script).GetStatus().m_nId;
    AddUnit({4, 0}, 8, 1, UnitKind::Script);
    EXPECT_NE(Add(UnitKind::Enemy)->m_nId, id);
}

TEST_F(FieldState, AMapIsPopulatedFromItsRows)
{
    Data().SpawnUniqueUnit(0);
    SetGameLevel(3);
    std::set<int> levels;
    // Twenty rounds with three drawn enemies give 60 levels, so that one of the three levels is
    // hardly missed by chance. The named enemy stays through each round and is the fourth.
    for (int round = 0; round < 20; ++round)
    {
        Data().PopulateMap(kMap);
        ASSERT_EQ(Enemies().size(), 4u);
        for (const UnitStatusPointer& enemy : Enemies())
        {
            if (enemy->m_nUniqueRow == 0)
                continue;
            levels.insert(enemy->m_nLevel);
            EXPECT_EQ(std::tuple(enemy->m_nEnemyNo, enemy->m_nUnitType, enemy->m_nFlags), std::tuple(3, 1, 4));
            EXPECT_TRUE(enemy->m_place.row == 1 && enemy->m_place.column >= 5 && enemy->m_place.column < 15);
        }
    }
    EXPECT_THAT(levels, ElementsAre(30, 31, 32));

    Start({0, 0});
    Data().PopulateMap(kMap);
    EXPECT_EQ(Field().GetEnemies().size(), 4u);
    Data().RemoveUnitsOfMap(kMap);
    EXPECT_TRUE(Field().GetEnemies().empty() && Enemies().empty());
}

TEST_F(FieldState, AMapHoldsAtMostOneEnemyAColumn)
{
    LoadRows(GetFieldTables().maps, "0\tMap0.map\t3\t9\t5\t0\t0\t0\n0\tMap1.map\t2147483647\t9\t5\t0\t0\t0\n");
    Data().PopulateMap(kMap);
    EXPECT_GT(Enemies().size(), 4u);
    EXPECT_LE(Enemies().size(), 100u);
}

TEST_F(FieldState, ANamedEnemyHasARowForEachBandOfDifficulties)
{
    for (const auto& [difficulty, level] : {std::pair{0, 5}, {2, 5}, {3, 25}, {4, 45}})
    {
        SetGameLevel(difficulty);
        const UnitStatusPointer named = Data().SpawnUniqueUnit(0);
        EXPECT_THAT(Enemies(), ElementsAre(named));
        EXPECT_EQ(named->m_nLevel, level);
        // Area 1 begins at column 10, so its places 3 and 4 are columns 13 and 14. The hardest row
        // has -1 for its area, and so just the row of the map is checked.
        if (difficulty < 4)
            EXPECT_EQ(named->m_place, (GridPlace{difficulty < 3 ? 13 : 14, 0}));
        else
            EXPECT_EQ(named->m_place.row, 1);
    }
    EXPECT_EQ(Data().SpawnUniqueUnit(2)->m_nUniqueRow, 2); // the table has no harder rows
    EXPECT_FALSE(Data().SpawnUniqueUnit(3));
}

TEST_F(FieldState, AnEventGoesWithItsExitAndItsFirings)
{
    Data().AddEvent(7, 1, EventKind::Exit, 20, 0);
    Data().AddEvent(7, 0, EventKind::Sighting, 0, 0);
    Data().AddEvent(9, 1, EventKind::Quit, 0, 0);
    Data().AddEvent(8, 1, EventKind::Quit, 0, 0);
    for (const int id : {7, 3, 7, 5})
        Data().FireEvent(id);
    EXPECT_EQ(Data().FindEvent(7)->Kind, EventKind::Exit);
    EXPECT_EQ(Data().GetEventIdOfKind(EventKind::Quit), 9);

    // Both events with this id go, and both firings of it; 3 and 5 keep their order, and -1 tells
    // that none is left.
    Data().RemoveEvents(7);
    EXPECT_FALSE(Data().FindEvent(7) || Data().IsExitOpen(20));
    for (const int id : {3, 5, -1})
        EXPECT_EQ(Data().PopFiredEvent(), id);
}

TEST_F(FieldState, AFurtherRoundKeepsWhatWasRevealed)
{
    Play();
    Data().ResetField(true);
    // Each 7 loses its bit of 4 and becomes 3, while a full reset leaves 0.
    EXPECT_THAT(Data().FindMapState(kMap)->areaStates, ElementsAre(3, 3, 0));
    EXPECT_TRUE(Data().IsWarpStoneAllowed(kMap, 2) && !Data().HasRelayStone(kMap, 1) && !Field().GetLeader());
    Data().ResetField(false);
    EXPECT_THAT(Data().FindMapState(kMap)->areaStates, ElementsAre(0, 0, 0));
}

} // namespace
} // namespace fieldmap
