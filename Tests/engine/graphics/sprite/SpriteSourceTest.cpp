/*
 * Checks the reader that turns a text description of a sprite into patterns, sequences and
 * pictures. Read feeds it a text through a callback in place of real files, and Complaint gives
 * the message of a text that is refused. The tests compare the records that result, the painted
 * pixels and the wording of errors.
 */
#include "sampledata/sprite/Sprite.h"

#include "engine/graphics/DrawMode.h"

#include <gmock/gmock.h>

using sampledata::SpriteSheet;

namespace
{

SpriteSheet Read(const std::string& text)
{
    // An include is looked up beside the main file, so Theme.inc is asked for as
    // Sprites/Theme.inc. Any other name gets the text under test.
    const auto read = [&](const std::string& name) { return name == "Sprites/Theme.inc" ? "set red #FF0000\n" : text; };
    return sampledata::ReadSprite(read, "Sprites/Test.txt");
}

std::string Complaint(const std::string& text)
{
    try
    {
        Read(text);
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
    // None of the expected messages occurs in this word, so a text that is wrongly accepted fails
    // the check.
    return "none";
}

} // namespace

TEST(SpriteSource, RepeatsBlocksAndWorksOutSums)
{
    const SpriteSheet sheet = Read(R"(
include Theme.inc
define plate            # NAME WIDTH
    pattern $1 0 0 $2 10
        box 0 0 {$2/2} 10 fill $red
end
repeat i 3
    plate p$i {4+$i*2}
end
pattern 7 last
    shape 31 turned 1 2 3 4 90
anime run directions 8 sides
    frame 2 p0..p2
    frame 1 p2 - last
)");
    // The last pattern asks for number 7, so 3 to 6 are filled with empty ones.
    ASSERT_EQ(sheet.file.patterns.size(), 8u);
    // The loop counts from 0, so p2 is 4 + 2 * 2 = 8 wide and its box half of that.
    EXPECT_EQ(sheet.file.patterns[2].m_nWidth, 8);
    EXPECT_EQ(sheet.cells[2].drawing[0].words,
              (std::vector<std::string>{"box", "0", "0", "4", "10", "fill", "#FF0000"}));
    EXPECT_EQ(sheet.file.patterns[7].m_shapes[31].GetShapes()[0]->GetRotation(), 0x4000);

    const ANIMESEQUENCE& run = sheet.file.sequences[0];
    // Stored as a power of two: 8 directions become 3.
    EXPECT_EQ(run.m_nDirMode, 3);
    EXPECT_EQ(run.m_nMirrorMode, 1);
    // The range p0..p2 makes three frames, one for each pattern, and the second line adds a fourth
    // with three layers. Two ticks are stored as 1.
    ASSERT_EQ(run.m_frames.size(), 4u);
    EXPECT_EQ(run.m_frames[1].m_layers, std::vector<int>{1});
    EXPECT_EQ(run.m_frames[1].m_nDuration, 1);
    EXPECT_EQ(run.m_frames[3].m_layers, (std::vector<int>{2, -1, 7}));
    EXPECT_EQ(sheet.file.layerCount, 3);
}

// Each cell lies in the picture where its chip looks for it, and no cell paints over another.
TEST(SpriteSource, PaintsEveryCellInItsPlace)
{
    // Each box reaches far beyond its cell, so one that was not clipped would paint over its
    // neighbours.
    const SpriteSheet sheet = Read(R"(
cell green 0 0 4 4
    box -90 -90 90 90 fill #00FF00
pattern a -5 -5 5 5
    box -90 -90 90 90 fill #FF0000
pattern b 0 0 20 3
    box -90 -90 90 90 fill #0000FF
pattern c
    chip green at 3 3 mirrored x mode add
    cut Frame.png 10 10 30 40 at 1 1
)");
    // Only the cells described here are painted. Frame.png is listed as an image but gets no
    // picture.
    ASSERT_EQ(sheet.pictures.size(), 1u);
    EXPECT_EQ(sheet.file.images, (std::vector<std::string>{"Test.png", "Frame.png"}));
    const std::vector<std::uint32_t> pixels = sheet.Paint(0);
    const std::uint32_t colors[] = {0xFFFF0000, 0xFF0000FF, 0xFF00FF00};
    for (int pattern = 0; pattern < 3; ++pattern)
    {
        const ANIMECHIP& chip = sheet.file.patterns[pattern].m_chips[0];
        EXPECT_EQ(chip.m_nSurface, 0);
        for (int y = chip.m_rcSrc.top; y < chip.m_rcSrc.bottom; ++y)
        {
            for (int x = chip.m_rcSrc.left; x < chip.m_rcSrc.right; ++x)
                ASSERT_EQ(pixels[y * sheet.pictures[0].width + x], colors[pattern]) << pattern << ' ' << x << ' ' << y;
        }
    }
    const ANIMEPATTERN& c = sheet.file.patterns[2];
    EXPECT_EQ(c.m_chips[0].m_rcDest, (Rect{3, 3, 7, 7}));
    EXPECT_EQ(c.m_chips[0].m_nMode, DrawMode::MirrorX | DrawMode::Add);
    EXPECT_EQ(c.m_chips[1].m_nSurface, 1);
    // The cut is 20 by 30 and starts at (1, 1), so it encloses the other chip, which ends at 7.
    EXPECT_EQ(c.m_rcBound, (Rect{1, 1, 21, 31}));
}

TEST(SpriteSource, NamesTheLineThatItCannotRead)
{
    using testing::HasSubstr;
    EXPECT_THAT(Complaint("\nbox 0 0 1 1\n"), HasSubstr("Sprites/Test.txt:2: "));
    // An open block is reported where it begins, not at the end of the text.
    EXPECT_THAT(Complaint("repeat i 3\npattern p$i\n"), HasSubstr("Test.txt:1: its end is missing"));
    EXPECT_THAT(Complaint("pattern a\npattern a\n"), HasSubstr(":2: "));
    EXPECT_THAT(Complaint("pattern a 0 0 $w 1\n"), HasSubstr("nothing is called $w"));
    EXPECT_THAT(Complaint("anime a\nframe 1 b\n"), HasSubstr("no pattern is called b"));
    EXPECT_THAT(Complaint("define a\na\nend\na\n"), HasSubstr("uses itself"));
}
