/*
 * Checks what the field paints, by reading single pixels back. The tests write sprites whose plain
 * colours carry a number, let the field run until its fades are over, draw into memory and turn
 * the colour at a place back into that number. Floor, areas, exits, mini map and gauge are tested
 * in this way. The mini map's modes and the colours of levels are compared directly.
 */
#include "engine/graphics/MemorySurface.h"
#include "fieldmap/FieldFixture.h"
#include "fieldmap/map/FloorCache.h"
#include "fieldmap/overlay/MiniMap.h"
#include "fieldmap/unit/UnitLevel.h"
#include "sampledata/formats/PictureFile.h"
#include "sampledata/sprite/Sprite.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace fieldmap
{
namespace
{

using CBattleCommon::g_battleStatus;

class FieldPicture : public FieldFixture
{
protected:
    static constexpr std::uint32_t kGround = 0x404040; // behind the mini map

    // The number of pixels must be a multiple of width, as the height is found by dividing.
    void AddPicture(const std::string& name, const std::vector<std::uint32_t>& pixels, int width)
    {
        const int height = static_cast<int>(pixels.size()) / width;
        const sampledata::Bytes file =
            sampledata::ToPng({pixels.data(), width, height, width}, sampledata::PngKind::ColorAlpha);
        AddFile(name, {file.begin(), file.end()});
    }

    // Builds the sprite from its text and adds both the sheet and its first picture, so a source
    // may use only one picture.
    void AddSprite(const std::string& name, const std::string& source)
    {
        const auto sheet = sampledata::ReadSprite([&](const std::string&) { return source; }, name + ".txt");
        AddFile(name + ".spm", sheet.file.Write());
        AddPicture(sheet.pictures[0].name, sheet.Paint(0), sheet.pictures[0].width);
    }

    // Pattern n is red n x 10 and green 200.
    void AddMiniMapSprite()
    {
        std::string source;
        for (int pattern = 0; pattern < 18; ++pattern)
        {
            // These patterns are 2 by 2 pixels, the others fill a whole cell of 2 by 10.
            const bool isLink = pattern == 3 || pattern == 4 || (pattern >= 13 && pattern <= 16);
            // Room for "#", six digits and the closing zero. The highest pattern, 17, gives 170,
            // which still fits two hex digits.
            char color[8];
            std::snprintf(color, sizeof color, "#%02XC800", pattern * 10);
            source += "pattern p" + std::to_string(pattern) + (isLink ? " 0 0 2 2" : " 0 0 2 10") +
                      "\n box -9 -9 19 19 fill " + color + "\n";
        }
        AddSprite("FieldMapMiniMap", source);
    }

    std::uint32_t Pixel(int x, int y) { return m_screen.GetPixel(x, y) & 0xFFFFFF; }

    std::uint32_t SeeMiniMap(int x, int y)
    {
        CMiniMap& map = *Field().GetMiniMap();
        // Repaints the ground each time, so that a see-through cell blends with the same colour
        // and not with the picture of the last call.
        m_screen.FillRect(m_screen.GetRect(), 0xFF000000 | kGround);
        map.Draw(m_screen, 0, 0);
        return Pixel(map.m_nX + x, map.m_nY + y);
    }

    // The pattern at a cell; -1 where there is none at full strength.
    int SeeMark(int x, int y)
    {
        const std::uint32_t color = SeeMiniMap(x, y);
        // Green tells the strength: 200 is full, while a dim cell or the bare ground, 64, gives
        // -1. Red is rounded to the nearest ten, so 68 still reads as pattern 7.
        return std::abs(static_cast<int>(color >> 8 & 255) - 200) < 4 ? ((color >> 16) + 5) / 10 : -1;
    }

    CMemorySurface m_screen{1280, 720};
};

TEST_F(FieldPicture, TheFloorIsRightWhereverItHasScrolled)
{
    // Each pixel of the sheet tells where it lies; each cell shows another chip than its neighbours.
    std::vector<std::uint32_t> sheet;
    // Red holds x and green y, both below 256. Blue is 1, which tells the sheet's first pixel from
    // the black outside the map.
    for (int i = 0; i < 240 * 220; ++i)
        sheet.push_back(0xFF000001 | i % 240 << 16 | i / 240 << 8);
    AddPicture("FieldMapChip.png", sheet, 240);
    FieldMapFile map;
    map.width = 300;
    map.height = 200;
    // Twelve chips across and eleven down repeat every 240 and 220 pixels, the size of the sheet.
    // So the map's pixel at x, y has to show the sheet's at x % 240, y % 220.
    for (int i = 0; i < map.width * map.height; ++i)
        map.cells.push_back({0, i % 300 % 12 * 20, i / 300 % 11 * 20});

    // One object serves all the scrolls, so each draw starts from what the last one left. Short
    // moves, long jumps and views past the map's borders follow each other.
    CFloorCache floor;
    for (const Point scroll : {Point{910, 510},
                               {930, 510},
                               {975, 533},
                               {974, 489},
                               {2500, 1400},
                               {2493, 1431},
                               {5900, 3900},
                               {100, 50},
                               {87, 63}})
    {
        floor.Draw(m_screen, map, scroll, {640, 360});
        int wrong = 0;
        // Steps of 7 share no factor with the chip's 20 pixels, so each row and column within a
        // chip is met.
        for (int y = 0; y < 720; y += 7)
        {
            for (int x = 0; x < 1280; x += 7)
            {
                const Point at{scroll.x - 640 + x, scroll.y - 360 + y};
                const bool isInside = Rect{0, 0, 6000, 4000}.Contains(at.x, at.y);
                // The map is 300 by 200 cells of 20 pixels; what lies beyond has to be black.
                wrong += Pixel(x, y) != (isInside ? 1u | at.x % 240 << 16 | at.y % 220 << 8 : 0u);
            }
        }
        EXPECT_EQ(wrong, 0) << scroll.x << "," << scroll.y;
    }
}

TEST_F(FieldPicture, AreasShowDimOrLitAndExitsOnlyWhileAScriptWaits)
{
    AddSprite("FieldMapArea", "pattern a 0 0 200 200\n box -9 -9 209 209 fill #00C800\n anime 0 a");
    AddSprite("FieldMapLink", "pattern a -5 -5 5 5\n box -9 -9 9 9 fill #C80000\n anime 12 a");
    Enter("row .012...\n row .......\n row .......\n row .......\n exit 0 0 left", {7, 0});
    // Twenty frames let a fade come to its end. The stronger of red and green is taken, as areas
    // are green and exits red.
    const auto see = [&](int x, int y) {
        Run(20);
        g_objectManager->DrawScreen(m_screen);
        return static_cast<double>(std::max(Pixel(x, y) >> 16, Pixel(x, y) >> 8 & 255));
    };
    // The view is held at the map's left border, so map and screen share their x: area 0 spans 200
    // to 400 and area 1 the next 200. The exit sits on the border at 200.
    EXPECT_NEAR(see(300, 100), 200, 2);
    EXPECT_EQ(see(500, 100), 0);
    EXPECT_EQ(see(197, 140), 0);
    // Shows the exit that was dark a line above, now that a script has an event on it.
    Data().AddEvent(1, 0, EventKind::Exit, 0, 0);
    EXPECT_NEAR(see(197, 140), 200, 2);
    Field().PlaceLeader(kLeaderId, {12, 0}, false);
    // Area 0 has been left and drops to half, while area 1 is lit.
    EXPECT_NEAR(see(300, 100), 100, 2);
    EXPECT_NEAR(see(500, 100), 200, 2);
}

TEST_F(FieldPicture, TheMiniMapFillsAsThePartyWalks)
{
    AddMiniMapSprite();
    Enter("row ....\n row 0112\n row .33.\n row ....\n way 0 1\n way 1 3 2\n exit 0 0 left\n"
          "save 0 2\n chest 1 4\n door 1 5\n wall 1 6\n room 1 3",
          {4, 1});
    AddUnit({13, 1});
    AddUnit({1, 1}, 5, 1, UnitKind::Script);
    Run(10);
    const auto seeRow = [&](int from, int to) {
        std::vector<int> marks;
        // A column is two pixels wide and a row ten high, so this is the cell's second pixel, and
        // 15 is the middle of row 1.
        for (int column = from; column <= to; ++column)
            marks.push_back(SeeMark(column * 2 + 1, 15));
        return marks;
    };
    // Columns 5 and 6 belong to area 1, which is not revealed yet.
    EXPECT_EQ(seeRow(0, 6), (std::vector{0, 7, 17, 1, 5, -1, -1}));

    Step(InputBit::Right);
    // The leader's mark, 5, has moved to column 5, and column 4 shows its own pattern, 2. Chest,
    // door and wall lie at 9, 10 and 11, counted from area 1's first column, and the enemy at 13.
    EXPECT_EQ(seeRow(4, 15), (std::vector{2, 5, 1, 1, 1, 8, 10, 9, 1, 6, -1, -1})); // the room's line is on the last
    EXPECT_EQ(SeeMark(9, 17), 4);
    // Way 1 3 2 leads down at column 5 + 2 = 7, whose second pixel is 15.
    EXPECT_EQ(SeeMark(15, 18), 3);
    EXPECT_NEAR(SeeMiniMap(17, 25) >> 8 & 255, 100, 3); // revealed with its room, but not visited
    EXPECT_NEAR(SeeMiniMap(10, 25) & 255, 255, 3);      // the room's line

    // An area that is only known from a skill lets the ground shine through.
    const std::uint32_t unknown = SeeMiniMap(35, 15);
    // Without the flag nothing may change, so the brighter cell further down comes from the second
    // call.
    Field().GetMiniMap()->QueueCell(At(17, 1), false);
    EXPECT_EQ(SeeMiniMap(35, 15), unknown);
    Field().GetMiniMap()->QueueCell(At(17, 1), true);
    EXPECT_GT(SeeMiniMap(35, 15) >> 8 & 255, (unknown >> 8 & 255) + 10);
    EXPECT_LT(SeeMiniMap(35, 15) >> 8 & 255, 150u);
}

TEST_F(FieldPicture, AKeyLeadsThroughTheMiniMapsModes)
{
    std::string plan = "row 0.........\n";
    for (int row = 1; row < 5; ++row)
        plan += "row ..........\n";
    Enter(plan);
    const struct
    {
        int mode;
        RectF place;
        int alpha;
    } steps[] = {{256, {1170, 640, 1270, 690}, 256},
                 {512, {540, 310, 740, 410}, 256},
                 {768, {540, 310, 740, 410}, 192},
                 {0, {1270, 690, 1270, 690}, 0},
                 {256, {1170, 640, 1270, 690}, 256}};
    // Each state is checked before the key is tapped, so the first is the one that the fixture
    // sets. The map of 50 columns and 5 rows is 100 by 50 pixels in the corner and twice that in
    // the middle.
    for (const auto& step : steps)
    {
        Run(8);
        EXPECT_EQ(g_battleStatus.miniMapMode, step.mode);
        EXPECT_EQ(Field().GetMiniMap()->GetPictureRect(), step.place) << step.mode;
        EXPECT_EQ(Field().GetMiniMap()->m_nAlpha, step.alpha) << step.mode;
        Tap(InputBit::Fourth);
    }
    // The last tap has led on to the large map, and the end of the field has to fade that one out
    // as well.
    Field().EndField(1);
    Run(8);
    EXPECT_EQ(Field().GetMiniMap()->m_nAlpha, 0);
}

TEST_F(FieldPicture, TheGaugeWritesItsPercent)
{
    // Pattern n is red n x 10; the plate is 100 wide.
    std::string source = "pattern p0\n pattern p1 0 0 100 10\n";
    for (int pattern = 2; pattern < 14; ++pattern)
    {
        char color[8];
        std::snprintf(color, sizeof color, "#%02X0000", pattern * 10);
        source += "pattern p" + std::to_string(pattern) + " 0 0 9 9\n box -9 -9 19 19 fill " + color + "\n";
    }
    AddSprite("FieldMapAchievement", source);
    const auto read = [&](const std::string& row, int revealed) {
        // Forgets the areas that the last call revealed, which would otherwise count again.
        Data().ResetField(false);
        Enter("row " + row);
        for (int id = 0; id < revealed; ++id)
            Area(id).Reveal(false);
        Run(16);
        g_objectManager->DrawScreen(m_screen);
        std::vector<int> patterns;
        for (int place = 0; place < 3; ++place)
            patterns.push_back(((Pixel(1195 + 19 * place, 25) >> 16) + 5) / 10);
        // A digit d is pattern 3 + d, and a place without a picture gives 0.
        return patterns;
    };
    // 7 of 9 is 77.7 percent, rounded down to 77: patterns 10 and 10, then 13 behind the number.
    // One of 20 is 5 percent, pattern 8. A full map has a pattern of its own, 2.
    EXPECT_EQ(read("012345678", 7), (std::vector{10, 10, 13}));
    EXPECT_EQ(read("0123456789abcdefghij", 1), (std::vector{8, 13, 0}));
    EXPECT_EQ(read("01", 2), (std::vector{2, 0, 0}));
}

TEST_F(FieldPicture, LevelsAreBlueBelowTheLeadersAndRedAbove)
{
    // Each level takes 16 from the other colours: 255 - 3 * 16 = 207, or 0xCF. At 50 levels the
    // fall has stopped at 0x40.
    const std::pair<int, std::uint32_t> cases[] = {{0, 0xFFFFFF}, {-3, 0xCFCFFF}, {3, 0xFFCFCF}, {50, 0xFF4040}};
    for (const auto& [levels, color] : cases)
        EXPECT_EQ(CUnitLevel::GetColor(levels) & 0xFFFFFF, color) << levels;
}

} // namespace
} // namespace fieldmap
