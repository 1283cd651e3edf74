/*
 * Checks map files from their bytes up to the field that is walked on. Plans written as text
 * become file bytes, which are read back whole, altered at single offsets, cut short or damaged in
 * their lists. What the reader accepts goes into the content folder and through Start, so that
 * loading, walking and drawing meet the same data. Maps built by hand carry values that point
 * nowhere, and a failed load must leave a field without a map. The last tests compare the edge
 * pieces between terrains and run over the sample's maps and sprites.
 */
#include "Damage.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/platform/file/File.h"
#include "fieldmap/FieldFixture.h"
#include "fieldmap/map/Edge.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/map/Terrain.h"
#include "host/dialog/Dialogs.h"
#include "sampledata/Sources.h"
#include "sampledata/field/Looks.h"

#include <algorithm>
#include <optional>

namespace fieldmap
{
namespace
{

using Bytes = std::vector<std::uint8_t>;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Fills the lists that the tests look into: four areas, three placements, four links counting the
// exit, a treasure spot and a room. A character of a row is five columns wide, so area 3, fourth
// in the second row, begins at column 15.
constexpr char kEverything[] = "terrain 6 0\n row 0011\n row 22.3\n way 0 1\n way 0 2 3 oneway\n way 1 3 7 secret\n"
                               "exit 4 0 left\n door 1 2\n relay 2 1\n save 2 3\n chest 3 1 bonus 5\n"
                               "secret 3\n mask 1 0 1\n mask 4 1\n room 0 2";

class MapFile : public FieldFixture
{
protected:
    // Reads from memory, without the content pack, and turns a refusal into nullopt, so that a
    // test can ask for either outcome.
    static std::optional<FieldMapFile> Read(const Bytes& bytes)
    {
        CFile file;
        file.OpenMemory(bytes);
        FieldMapFile map;
        return map.Read(file) ? std::optional(map) : std::nullopt;
    }

    // Works on a copy, so the caller's bytes stay good for the next fault. The lowest byte goes
    // first: 0x100000 becomes 00 00 10 00. at + 3 must still lie inside the bytes.
    static Bytes WithInt(Bytes bytes, std::size_t at, int value)
    {
        for (int i = 0; i < 4; ++i)
            bytes[at + i] = static_cast<std::uint8_t>(value >> 8 * i);
        return bytes;
    }

    // G is terrain 6 and R is terrain 24 in the rows that follow; a dot counts as terrain 0, as
    // the expected pieces show.
    static std::vector<EdgePiece> FindEdges(const std::string& rows)
    {
        return FindEdgePieces(ReadPlan("terrain 6 G\n terrain 24 R\n" + rows));
    }
};

TEST_F(MapFile, EachVersionHoldsWhatItKnows)
{
    FieldMapFile plan = ReadPlan(kEverything);
    // Set by hand to tell the versions apart: 102 and 103 do not store it and give 0 back, 104
    // gives 9.
    plan.placements[0].extra = 9;
    // Header, cells and what is unused; then the counts and records of each list.
    constexpr std::size_t kFloor = 17 + 9 + 8 + 40 * 20 * 12 + 32 + 17 + 8;
    constexpr std::size_t kCommon = kFloor + 6 * 4 + 12 + (12 + 4 + 8);
    // From 102 to 103 the four areas and four links grow from 24 to 28 bytes each and the room
    // adds 16, together 48. From 103 to 104 the three placements grow from 12 to 16 bytes, another
    // 12.
    const struct
    {
        int version;
        std::size_t size;
        int extra;
        int exitId;
        std::size_t rooms;
    } cases[] = {
        {102, kCommon + 4 * 24 + 3 * 12 + 4 * 24, 0, -1, 0},
        {103, kCommon + 4 * 28 + 3 * 12 + 4 * 28 + 16, 0, 4, 1},
        {104, kCommon + 4 * 28 + 3 * 16 + 4 * 28 + 16, 9, 4, 1},
    };
    for (const auto& each : cases)
    {
        SCOPED_TRACE(each.version);
        const Bytes bytes = sampledata::MakeFieldMapFile(plan, each.version);
        EXPECT_EQ(bytes.size(), each.size);
        const FieldMapFile map = Read(bytes).value();
        ASSERT_EQ(map.areas.size(), 4u);
        EXPECT_EQ(map.areas[0].type, 6);
        EXPECT_EQ(map.areas[1].mask, 5u);
        EXPECT_EQ(map.areas[3].place, (GridPlace{15, 1}));
        EXPECT_EQ(map.areas[3].flags, 1u);
        EXPECT_EQ(map.areas[3].id, 3);
        EXPECT_EQ(map.placements.at(0).extra, each.extra);
        EXPECT_EQ(map.placements.at(2).kind, PlacementKind::SavePoint);
        EXPECT_TRUE(map.links.at(1).isOneWay && map.links.at(2).isSecret);
        EXPECT_EQ(map.links.at(3).exitId, each.exitId);
        EXPECT_EQ(map.treasureSpots.at(0).value, 5);
        EXPECT_EQ(map.groupRooms.size(), each.rooms);
    }
}

TEST_F(MapFile, OtherFilesAndCutOnesAreRefused)
{
    const FieldMapFile plan = ReadPlan("row 0\n room 0");
    const Bytes good = sampledata::MakeFieldMapFile(plan);
    // The unaltered file has to be accepted, or the refusals below would prove nothing.
    ASSERT_TRUE(Read(good));
    // The nearest numbers on either side of the known versions, 102 to 104.
    EXPECT_FALSE(Read(sampledata::MakeFieldMapFile(plan, 101)));
    EXPECT_FALSE(Read(sampledata::MakeFieldMapFile(plan, 105)));

    // One character makes 10 by 10 cells of 12 bytes behind a header of 34, so the lists begin at
    // 1234.
    constexpr std::size_t kBehindCells = 34 + 100 * 12;
    // Each fault is put alone into a good file. The 60000 at offset 30 asks for 60000 by 10 cells,
    // which would take 7.2 million bytes.
    const std::pair<std::size_t, int> faults[] = {
        {0, 0x41414141},               // not "MAPDATA"
        {12, 0},                       // a short header
        {17, 2},                       // layers
        {26, -10},                     // width
        {30, 60000},                   // more cells than there are bytes
        {kBehindCells + 20, 1},        // the four counts that are always 0
        {kBehindCells + 24, 1},        //
        {kBehindCells + 49, 1},        //
        {kBehindCells + 53, 1},        //
        {kBehindCells + 57, 0x100000}, // areas
    };
    for (const auto& [at, value] : faults)
        EXPECT_FALSE(Read(WithInt(good, at, value))) << at;
    // Tries each shorter beginning, from no bytes at all to all but the last one, so the cut falls
    // once at every place in the header, the cells and the lists.
    for (auto end = good.begin(); end != good.end(); ++end)
        EXPECT_FALSE(Read({good.begin(), end})) << end - good.begin();
}

// Refusing a damaged map and accepting it are both fine. What counts is that an accepted one can
// be loaded, walked and drawn.
TEST_F(MapFile, DamagedMapsAreRefusedOrCanBeWalked)
{
    // The cells would take nearly all of the faults.
    const Bytes good = sampledata::MakeFieldMapFile(ReadPlan(kEverything));
    // The plan's 4 by 2 characters are 40 by 20 cells, so the lists start at 34 + 9600 = 9634.
    // This points into good, which has to stay unchanged while the callback uses it.
    const auto lists = good.begin() + 34 + 40 * 20 * 12;
    CMemorySurface screen(64, 64);
    int walked = 0;
    ReadDamaged(
        Bytes(lists, good.end()),
        [&](Bytes bytes) {
            // Puts the intact header and cells back in front of the damaged lists.
            bytes.insert(bytes.begin(), good.begin(), lists);
            if (!Read(bytes))
                return;
            AddFile(GetMapFile(kMap), bytes);
            Start({3, 0});
            for (const std::uint32_t key : {InputBit::Right, InputBit::Down, InputBit::Left, InputBit::Up})
                Hold(key, 10);
            // Draws the first accepted map and then one in twenty; the others are only walked.
            if (walked++ % 20 == 0)
                g_objectManager->DrawScreen(screen);
        },
        1000);
    // Keeps the test from passing with a reader that refuses nearly everything, as then hardly any
    // walk would take place.
    EXPECT_GT(walked, 50);
}

TEST_F(MapFile, WhatNamesNoPlaceIsLeftOut)
{
    FieldMapFile plan = ReadPlan("row 0..\n row ...");
    // The plan was 30 cells wide. A column takes two cells, so 25 leave twelve columns and an odd
    // cell, and the cells are cut to 25 by 20 to match.
    plan.width = 25; // twelve columns
    plan.cells.resize(plan.width * plan.height);
    // An area of size 1 is five columns wide, so only the one at {7, 1} fits, with columns 7 to
    // 11. From {8, 0} it would reach column 12, which is outside.
    for (const GridPlace place : {GridPlace{7, 1}, {8, 0}, {-1, 1}, {0, 2}, {0, -1}, {INT32_MAX, 0}})
        plan.areas.push_back({.place = place, .type = 99, .id = 1});
    plan.areas.push_back({.place = {5, 0}, .size = 0, .id = 2});
    // Five columns times 0x33333334 is 0x100000004, which in 32 bits would wrap to 4 and seem to
    // fit.
    plan.areas.push_back({.place = {5, 0}, .size = 0x33333334, .id = 2});
    // The first link starts in area 0, but column 5 belongs to no area. The last one has an exit
    // number, yet neither of its ends lies in an area.
    plan.links = {{{4, 0}, {5, 0}}, {{-7, 90}, {0, 0}}, {{6, 0}, {6, 1}, false, false, 3}};
    plan.placements = {{{6, 0}, PlacementKind::Wall}, {{1, 0}, PlacementKind{77}}};
    plan.treasureSpots = {{{0, 9}}};
    plan.groupRooms = {{42}};
    AddMap(plan);
    // This start is outside the map, and the leader still has to land in an area, which is checked
    // below.
    Start({40, 40});

    ASSERT_EQ(Map().GetAreas().size(), 2u);
    EXPECT_EQ(Area(1).GetPlace(), (GridPlace{7, 1}));
    for (const Column* column : Map().GetColumns())
        EXPECT_TRUE(column->links.empty() && !column->occupant);
    EXPECT_TRUE(Leader().GetArea()->IsRevealed());
    Field().PlaceLeader(kLeaderId, {11, 1}, false); // its terrain is none
    Run(30);
    Step(InputBit::Left);
    EXPECT_EQ(Place(), (GridPlace{10, 1}));
}

TEST_F(MapFile, AMapThatCannotBeHadIsNamedAndLeavesNothing)
{
    // Global, so it is set back at the end; otherwise it would reach the tests that run after this
    // one.
    g_takeQuestMapNo = [] { return int{FieldMapNo::Random}; };
    AddFile(GetMapFile(2), {1, 2, 3});
    // A file of three bytes, one that the table names but that was never added, two numbers
    // outside the table's four rows, and the quest's map, which the function above answers for.
    const std::pair<int, const char*> cases[] = {
        {2, "Map2.map"}, {3, "Map3.map"}, {64, "64"}, {-5, "-5"}, {FieldMapNo::OfQuest, "-1"}};
    for (const auto& [mapNo, text] : cases)
    {
        // Loads a good map first, so that the failed load has something to take away.
        Enter("row 00");
        // Has to come before LoadMap, which reports the failure in a message box.
        host::AnswerNextMessageBox(host::Answer::Ok);
        EXPECT_FALSE(Field().LoadMap(mapNo));
        EXPECT_THAT(host::TakeAnsweredMessages(), ElementsAre(HasSubstr(text)));

        // The script goes on as if it had its map. These calls have to do nothing without one, and
        // the turn has to stay with the script, or it would wait for a field that is not there.
        g_nWaitWord = WaitWord::Run;
        Field().PlaceLeader(kLeaderId, {0, 0}, false);
        Field().SetPartner(kPartnerId);
        Resume();
        Run(2);
        EXPECT_FALSE(Field().GetMap() || Field().GetLeader() || Field().GetMiniMap());
        EXPECT_TRUE(IsScriptsTurn());
    }
    g_takeQuestMapNo = [] { return int{FieldMapNo::None}; };
}

TEST_F(MapFile, EdgesLieWhereTerrainsMeet)
{
    using Pieces = std::vector<EdgePiece>;
    EXPECT_THAT(FindEdges("row GG\n row GG"), IsEmpty());
    // One border gives two pieces at the same place, one for each terrain. Their numbers lie four
    // apart here, 11 and 15, and x is 200 because a character is 200 pixels wide.
    EXPECT_EQ(FindEdges("row G."), (Pieces{{6, 11, {200, 0}}, {0, 15, {200, 0}}}));
    EXPECT_EQ(FindEdges("row R\n row ."), (Pieces{{24, 3, {0, 200}}, {0, 7, {0, 200}}}));

    // A block alone: no border goes on, and there are four corners.
    EXPECT_EQ(FindEdges("row ...\n row .G.\n row ..."), (Pieces{{0, 1, {200, 200}},
                                                                {6, 5, {200, 200}},
                                                                {0, 9, {200, 200}},
                                                                {6, 13, {200, 200}},
                                                                {6, 1, {200, 400}},
                                                                {0, 5, {200, 400}},
                                                                {6, 9, {400, 200}},
                                                                {0, 13, {400, 200}},
                                                                {0, 32, {200, 200}},
                                                                {6, 36, {200, 200}},
                                                                {0, 33, {400, 200}},
                                                                {6, 37, {400, 200}},
                                                                {0, 34, {200, 400}},
                                                                {6, 38, {200, 400}},
                                                                {0, 35, {400, 400}},
                                                                {6, 39, {400, 400}}}));

    // A rising diagonal comes from the map's top and turns into a level border.
    EXPECT_EQ(FindEdges("row G/.\n row ..."), (Pieces{{6, 3, {0, 200}},
                                                      {0, 7, {0, 200}},
                                                      {6, 55, {200, 200}},
                                                      {0, 51, {200, 200}},
                                                      {6, 30, {400, 0}},
                                                      {0, 18, {400, 0}}}));
    // A falling one: at the map's top it is its far end that counts as going on.
    EXPECT_EQ(FindEdges("row G\\.\n row GGG"), (Pieces{{6, 20, {200, 0}},
                                                       {0, 24, {200, 0}},
                                                       {6, 50, {400, 200}},
                                                       {0, 54, {400, 200}},
                                                       {0, 0, {400, 200}},
                                                       {6, 4, {400, 200}}}));
}

TEST_F(MapFile, EveryAreaOfTheSamplesMapsCanBeReached)
{
    const sampledata::Sources sources("Sample");
    for (const std::string& name : sources.List("Fields", ".txt"))
    {
        AddMap(ReadPlan(sources.Read(name)));
        ASSERT_TRUE(CreateFieldMapManager().LoadMap(kMap));
        // Belongs to the map that was just loaded, so it is fetched anew for each plan.
        Column& start = Area(0).GetColumns().front();
        // Locked doors are let through here, as a key may open them later; -1 means that there is
        // no way.
        const auto isJoined = [&](Column& from, Column& to) {
            return Map().FindPath(nullptr, to, &from, true, true, CFieldMap::kAnyDistance, SearchMode::Walk) >= 0;
        };
        // Asks in both directions because of one-way links: a place that can be entered but not
        // left would fail. Columns with a wall are excused.
        for (Column* column : Map().GetColumns())
            EXPECT_TRUE(column->Has(ColumnFlag::Wall) || (isJoined(start, *column) && isJoined(*column, start)))
                << name << " " << column->column << "," << column->row;
    }
}

TEST_F(MapFile, TheSampleHasFrameAndEdgesForEveryTerrain)
{
    sampledata::Content content;
    sampledata::WriteLooks(sampledata::Sources("Sample"), content);
    content.TakeLater(); // the pictures
    const TempFolder folder;
    content.Write(folder / "game");
    // Opens the pack that was just written, so the sprites are looked up in the built content and
    // not among its sources.
    g_contentPack->Open(folder / "game/Sprite.pac");
    for (int type = 0; type < kTerrainCount; ++type)
    {
        const Terrain& terrain = *FindTerrain(type);
        // The frame is only asked of terrains that have one, the edge sprite of each.
        EXPECT_TRUE(!terrain.hasFrame || g_contentPack->Exists(terrain.GetFrameSprite())) << type;
        EXPECT_TRUE(g_contentPack->Exists(terrain.GetEdgeSprite())) << type;
    }
}

} // namespace
} // namespace fieldmap
