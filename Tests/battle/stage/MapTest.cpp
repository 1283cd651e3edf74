/*
 * Draws a map on a small screen and asks it about its cells, then compares the results with what
 * the cell pattern predicts. A test changes m_file, calls Make to build the map from it, and then
 * draws with DrawAt and checks with Shows, or queries the map. GetChip and GetColor give both the
 * map's content and the expected pixels, so no stored picture is needed. The last tests save and
 * load the file itself.
 */
#include "battle/stage/Map.h"

#include "Damage.h"
#include "GameFixture.h"
#include "TempFolder.h"
#include "engine/platform/file/File.h"
#include "sampledata/formats/PictureFile.h"
#include "state/BattleScene.h"
#include "state/SystemData.h"
#include "ui/ScreenAccess.h"

namespace
{

// A small screen, and a map whose cells show one of 64 plain chips, in a pattern that does not repeat.
class Map : public GameFixture
{
protected:
    static constexpr int kColumns = 60;
    static constexpr int kRows = 30;
    static constexpr int kChips = 64;

    // Chip 0 is 0x030201 and chip 63 is 0xC08040: no channel overflows into the next, so the
    // colors all differ and none is black.
    static std::uint32_t GetColor(int chip) { return 0xFF000000 | (chip + 1) * 0x030201; }
    static int GetChip(int column, int row) { return (column * 7 + row * 11 + column * row) % kChips; }

    Map()
    {
        g_nBaseScreenWidth = 160;
        g_nBaseScreenHeight = 96;
        constexpr int kWidth = kChips * kMapCellSize;
        std::vector<std::uint32_t> pixels;
        // A strip one cell high: pixel 20 of a row belongs to chip 1, as 20 / 16 = 1.
        for (int i = 0; i < kWidth * kMapCellSize; ++i)
            pixels.push_back(GetColor(i % kWidth / kMapCellSize));
        m_folder.Write("chips.png",
                       sampledata::ToPng({pixels.data(), kWidth, kMapCellSize, kWidth}, sampledata::PngKind::Color));
        g_contentPack->OpenFolder(m_folder / "");

        m_file.images = {"chips.png"};
        m_file.ranges = {{0, 0, kColumns * kMapCellSize, kRows * kMapCellSize}, {32, 16, 640, 320}};
        m_file.groundLine = 400;
        MapLayerData& layer = m_file.layers.emplace_back();
        layer.columns = kColumns;
        layer.rows = kRows;
        for (int i = 0; i < kColumns * kRows; ++i)
            layer.cells.push_back({0, GetChip(i % kColumns, i / kColumns) * kMapCellSize, 0});
    }

    CMap& Make(int range = 0)
    {
        RegisterObject(std::make_unique<CMap>(m_file, range));
        Flush();
        return *m_opMap;
    }

    static std::shared_ptr<CSurface> DrawAt(int x, int y)
    {
        SetScrollX(x);
        SetScrollY(y);
        auto screen = g_surfaceManager->Create(g_nBaseScreenWidth, g_nBaseScreenHeight, SurfaceType::Plain);
        g_objectManager->DrawScreen(*screen);
        return screen;
    }

    // The screen shows the cells from this pixel of their layer on.
    static testing::AssertionResult Shows(CSurface& screen, int left, int top)
    {
        // Steps of 3 and 5 pixels are shorter than a cell of 16, so no whole cell on the screen
        // goes unchecked.
        for (int y = 0; y < g_nBaseScreenHeight; y += 5)
            for (int x = 0; x < g_nBaseScreenWidth; x += 3)
                if ((screen.GetPixel(x, y) | 0xFF000000) != GetColor(GetChip((left + x) / 16, (top + y) / 16)))
                    return testing::AssertionFailure() << "at " << x << ", " << y;
        return testing::AssertionSuccess();
    }

    MapCell& Cell(int column, int row) { return m_file.layers[0].cells[row * kColumns + column]; }

    TempFolder m_folder;
    MapFile m_file;
};

TEST_F(Map, ShowsTheRightCellsAfterStepsAndJumpsInAnyDirection)
{
    Make();
    // (800, 384) is the last position with a full screen, since 960 - 160 = 800 and 480 - 96 =
    // 384. One map draws them all in turn.
    for (const Point scroll : {Point{0, 0},
                               {1, 0},
                               {17, 3},
                               {100, 50},
                               {230, 130},
                               {215, 131},
                               {215, 60},
                               {800, 384},
                               {790, 370},
                               {3, 380},
                               {0, 0}})
        EXPECT_TRUE(Shows(*DrawAt(scroll.x, scroll.y), scroll.x, scroll.y)) << scroll.x << ", " << scroll.y;
}

TEST_F(Map, AFarLayerScrollsAtItsRatesBehindEmptyCells)
{
    MapLayerData far = m_file.layers[0];
    far.kind = 1;
    far.motion = {.scrollRateX = 50, .scrollRateY = 25};
    // The near layer keeps its size but shows nothing. The rates are percentages: 50 of scroll 400
    // gives 200, and 25 of scroll 200 gives 50.
    m_file.layers[0].cells.assign(kColumns * kRows, {});
    m_file.layers.push_back(far);
    Make();
    EXPECT_TRUE(Shows(*DrawAt(400, 200), 200, 50));
    EXPECT_TRUE(Shows(*DrawAt(440, 100), 220, 25));
}

TEST_F(Map, TheRangeAndTheScriptLimitTheView)
{
    g_battleScene.hasManager = true;
    // -1 leaves a side to the range, so only the right side shrinks, from 640 to 500.
    SetBattleViewRect(-1, -1, 500, -1);
    EXPECT_EQ(Make(1).GetValidRect(), (Rect{32, 16, 500, 320}));
    EXPECT_EQ(GetFloorHeight(), -400);
    EXPECT_TRUE(Shows(*DrawAt(9999, -9999), 500 - 160, 16));
}

TEST_F(Map, ALineIsBlockedByTheCellsThatItCrosses)
{
    // This cell covers x 160 to 175 and y 80 to 95, the next one x 192 to 207 and y 96 to 111. The
    // line at y 85 meets only the first, and the slanted one ends at x 150, before either.
    Cell(10, 5).attributes = 0x2;
    Cell(12, 6).attributes = 0x4;
    const CMap& map = Make();
    EXPECT_TRUE(map.IsLineBlocked(300, 85, 0, 85, 0x2));
    EXPECT_FALSE(map.IsLineBlocked(300, 85, 0, 85, 0x4));
    EXPECT_TRUE(map.IsLineBlocked(165, 0, 165, 200, 0x2));
    EXPECT_FALSE(map.IsLineBlocked(0, 100, 150, 20, 0xFF));
    // Leaving the map blocks a line even with an empty mask, while a single point outside has no
    // attributes.
    EXPECT_TRUE(map.IsLineBlocked(0, 0, -1, 0, 0));
    EXPECT_EQ(map.GetLineAttributes(160, 80, 192, 96), 0x6);
    EXPECT_EQ(map.GetAttributesAt(-1, 99999), 0);
}

TEST_F(Map, TheGroundHasValuesWhereItsCellsHave)
{
    Cell(2, 25).groundValue = Cell(3, 25).groundValue = 7;
    const CMap& map = Make();
    EXPECT_EQ(map.GetGroundValue(40), 7);
    EXPECT_EQ(map.GetGroundValue(80), 0);
}

TEST_F(Map, ADamagedFileIsRefusedOrDrawnWithoutHarm)
{
    m_file.layers[0].rows = 2;
    m_file.layers[0].columns = 3;
    // Keeps the first six cells of the old top row, so cell 4 still shows chip 4 * 7 = 28,
    // although it now lies in the second row.
    m_file.layers[0].cells.resize(6);
    m_file.layers.push_back(m_file.layers[0]);
    m_file.layers[1].kind = 2;
    m_file.layers[1].placements = {{0, 1, 20, 30}};
    m_file.spawnPoints = {{10, 400}};
    std::vector<std::uint8_t> good;
    CFile written(good);
    m_file.Save(written);

    const auto load = [&](const std::vector<std::uint8_t>& bytes) {
        CFile file;
        m_file = {};
        return file.OpenMemory(bytes) && m_file.Load(file);
    };
    ASSERT_TRUE(load(good));
    ASSERT_EQ(m_file.layers.size(), 2u);
    EXPECT_EQ(m_file.layers[1].cells[4].sourceX, GetChip(4, 0) * kMapCellSize);
    EXPECT_EQ(m_file.layers[1].placements.at(0).y, 30);

    ReadDamaged(
        good,
        [&](const std::vector<std::uint8_t>& bytes) {
            // Refusal is a valid outcome, but whatever is accepted must stand up to a query and a
            // drawing.
            if (!load(bytes))
                return;
            Make().IsLineBlocked(0, 0, 40, 20, 0xFF);
            DrawAt(5, 5);
            m_opMap->Release();
            Flush();
        },
        600);
}

TEST_F(Map, MoreLayersOrPlacementsThanAnyMapHasAreRefused)
{
    const auto isTaken = [&] {
        std::vector<std::uint8_t> bytes;
        CFile written(bytes);
        m_file.Save(written);
        CFile file;
        return file.OpenMemory(bytes) && MapFile().Load(file);
    };
    m_file.layers = std::vector<MapLayerData>(64);
    // Placements count over all layers: 2048 + 2048 = 4096 are taken, one more is not. Layers have
    // their own limit of 64.
    m_file.layers[3].placements.resize(2048);
    m_file.layers[5].placements.resize(2048);
    EXPECT_TRUE(isTaken());
    m_file.layers[9].placements.resize(1);
    EXPECT_FALSE(isTaken());
    m_file.layers = std::vector<MapLayerData>(65);
    EXPECT_FALSE(isTaken());
}

} // namespace
