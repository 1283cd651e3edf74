/*
 * Checks CAnime from the bytes of a sprite file to the pixels it draws, and the sharing of sprites
 * by CAnimeManager. MakeSprite builds a sprite in memory, the first fixture writes its bytes into
 * a temporary folder, and CAnime loads them from there. Images are loaded apart from the sprite,
 * so a test can load the sprite first and call WritePicture later, or not at all. The second
 * fixture needs no files: it builds a pattern from one row of four colours, so that a drawing can
 * be compared pixel by pixel.
 */
#include "engine/graphics/sprite/Anime.h"

#include "Damage.h"
#include "TempFolder.h"
#include "engine/collision/Shapes.h"
#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/graphics/sprite/LateImages.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "sampledata/formats/SpriteFile.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

using sampledata::SpriteFile;

namespace
{

// Pattern 0 has a chip and two shapes, pattern 1 has nothing, so each file holds both a full and
// an empty record. The tests depend on the exact numbers here, down to the byte counts of the cut
// files.
SpriteFile MakeSprite(bool isParts, int version)
{
    SpriteFile sprite;
    sprite.isParts = isParts;
    sprite.version = version;
    sprite.images = {"Sprite.bmp"};
    sprite.layerCount = 2;
    sprite.modelType = 5;
    // The part numbers 11, 12, 21 and 22 all differ, so the value that comes back after loading
    // tells which field it was taken from.
    sprite.partEntry = 11;
    sprite.patternEntry = 12;
    sprite.followsParent = true;
    sprite.isRaised = true;

    ANIMEPATTERN pattern;
    sampledata::AddChip(pattern, {0, {-2, -1, 2, 1}, {0, 0, 4, 2}, 0, 0, 0, 256, 0});
    pattern.m_nDepth = 3000;
    pattern.m_nPart[0] = 21;
    pattern.m_nPart[1] = 22;
    pattern.m_bPartFlag = 1;
    pattern.m_rcPart = {1, 2, 3, 4};
    // Only the first and the last of the 32 slots are filled; the empty ones between them let
    // tests ask for a shape that is not there.
    pattern.m_shapes.resize(32);
    pattern.m_shapes[0].SetRotatableRect(0, 0, 10, 10, 0);
    pattern.m_shapes[31].SetLineSegment(0, 0, 5, 5);
    sprite.patterns = {pattern, {}};
    // The number after the layers is one less than the ticks a frame lasts: 0, 1 and 2 give 1, 2
    // and 3 ticks. Layer -1 shows no pattern.
    sprite.sequences = {{"歩く", 3, 1, {{{0, 1}, 0}, {{1, -1}, 1}, {{0, 0}, 2}}}};
    return sprite;
}

class AnimeTest : public testing::Test
{
protected:
    // Each call overwrites the same Sprite.spm, so a test can load many variants in turn. The null
    // argument stands where a pack would be, so the sprite is read from the folder.
    bool Load(CAnime& anime, const std::vector<std::uint8_t>& bytes)
    {
        return anime.Load(surfaces, nullptr, folder.Write("Sprite.spm", {bytes.begin(), bytes.end()}),
                          SurfaceType::Plain);
    }
    bool Load(CAnime& anime, const SpriteFile& sprite) { return Load(anime, sprite.Write()); }

    // 4 x 2 pixels: red, green, blue and white above, black, which is transparent, below.
    void WritePicture() const
    {
        CMemorySurface picture(4, 2);
        picture.CopyToPixels(std::vector<std::uint32_t>{0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFFFF, 0, 0, 0, 0});
        EXPECT_TRUE(picture.SaveBmp(folder / "Sprite.bmp"));
    }

    // Members are destroyed in reverse order, so the surfaces go before the folder that their
    // images were read from.
    TempFolder folder;
    CMemorySurfaceManager surfaces{1 << 20};
};

// Draws into a small target and gives its pixels, row by row.
template <class Draw>
std::vector<std::uint32_t> Pixels(int width, int height, Draw draw)
{
    CMemorySurface target(width, height);
    draw(target);
    std::vector<std::uint32_t> pixels;
    // The vector is what gets filled here; CopyToPixels in WritePicture goes the other way, from a
    // vector into the surface.
    target.CopyFromPixels(pixels);
    return pixels;
}

constexpr std::uint32_t kR = 0xFFFF0000;
constexpr std::uint32_t kG = 0xFF00FF00;
constexpr std::uint32_t kB = 0xFF0000FF;
constexpr std::uint32_t kW = 0xFFFFFFFF;

} // namespace

// A field that a version lacks must come back as a default or from an older place. The first part
// number is 11 from the sprite's part entry in version 200, 12 from its pattern entry in 201 and
// 202, and 21 from the pattern itself from 203 on.
TEST_F(AnimeTest, ReadsSpriteAndPartsFilesOfEveryVersion)
{
    const struct
    {
        bool isParts;
        int version;
        int part0;
        int part1;
        bool partFlag;
        bool followsParent;
        bool isRaised;
    } cases[] = {
        {false, 200, 0, 0, false, false, false},      {false, 206, 0, 0, false, false, false},
        {true, 200, 11, 0xFFFF, false, false, false}, {true, 201, 12, 0xFFFF, false, false, false},
        {true, 202, 12, 0xFFFF, false, true, false},  {true, 203, 21, 0xFFFF, false, true, false},
        {true, 205, 21, 0xFFFF, true, true, false},   {true, 206, 21, 22, true, true, true},
    };
    for (const auto& expected : cases)
    {
        SCOPED_TRACE(testing::Message() << (expected.isParts ? "parts " : "sprite ") << expected.version);
        CAnime anime;
        ASSERT_TRUE(Load(anime, MakeSprite(expected.isParts, expected.version)));
        const ANIMEPATTERN& pattern = anime.Pattern(0);
        EXPECT_EQ(pattern.m_nPart[0], expected.part0);
        EXPECT_EQ(pattern.m_nPart[1], expected.part1);
        EXPECT_EQ(pattern.m_bPartFlag != 0, expected.partFlag);
        // The rectangle counts only together with its flag; without the flag it must be empty,
        // although MakeSprite sets it for every version.
        EXPECT_EQ(pattern.m_rcPart, (expected.partFlag ? Rect{1, 2, 3, 4} : Rect{}));
        EXPECT_EQ(anime.FollowsParent(), expected.followsParent);
        EXPECT_EQ(anime.IsRaised(), expected.isRaised);
        // Plain sprites have no model type and no part entry, so the values set in MakeSprite must
        // give way to -1 and 0xFFFF.
        EXPECT_EQ(anime.GetModelType(), expected.isParts ? 5 : -1);
        EXPECT_EQ(anime.GetPartEntry(), expected.isParts ? 11 : 0xFFFF);

        EXPECT_EQ(pattern.m_rcBound, (Rect{-2, -1, 2, 1}));
        EXPECT_TRUE(anime.GetCollision(0, 0));
        EXPECT_TRUE(anime.GetCollision(0, 31));
        EXPECT_FALSE(anime.GetCollision(0, 1));
        // Pattern 1 has no shapes at all, so even slot 0 must be answered without one.
        EXPECT_FALSE(anime.GetCollision(1, 0));
        EXPECT_EQ(anime.Sequence(0).m_strName, "歩く");
        EXPECT_EQ(anime.GetPatternIndex(0, 1, 0), 1);
        // The sprite has two layers, so layer 2 is the first one past the end.
        EXPECT_EQ(anime.GetPatternIndex(0, 1, 2), -1);
    }
}

// Wherever the file ends, it is refused, except where a table or the trailer would begin.
TEST_F(AnimeTest, RefusesFilesThatAreCutInsideARecord)
{
    const std::vector<std::uint8_t> whole = MakeSprite(true, 206).Write();
    std::set<std::size_t> accepted;
    // The loop includes the full size. What is kept is the number of bytes missing at the end, so
    // 0 stands for the whole file and the sums below can be added up from the back.
    for (std::size_t size = 0; size <= whole.size(); ++size)
    {
        CAnime anime;
        if (Load(anime, std::vector(whole.begin(), whole.begin() + size)))
            accepted.insert(whole.size() - size);
        else
            EXPECT_EQ(anime.GetPatternCount() + anime.GetAnimeCount() + anime.GetSurfaceCount(), 0);
    }
    const std::size_t trailer = 2 + 2 + 1 + 1;
    // A name takes its bytes plus one: 5 for the two characters here at two bytes each, 11 for
    // Sprite.bmp. Each of the three frames takes 12 bytes, a duration and two layers of four
    // bytes. Together with the count and three more numbers that makes 57.
    const std::size_t sequences = 4 + 5 + 3 * 4 + 3 * 12;
    const std::size_t images = 4 + 11;
    // The first pattern adds its two shapes, 32 and 28 bytes, and its chip, 56 bytes, to the 69
    // bytes that the empty second pattern also takes. With the leading count the table has 4 + 185
    // + 69 = 258 bytes.
    const std::size_t patterns = 4 + 44 + 2 * 4 + 1 + 16 + (2 + 2 + 28) + (2 + 2 + 24) + 56 + 44 + 2 * 4 + 1 + 16;
    // In numbers, the file may lack 0, 6, 63, 67, 82 or 340 bytes. The lone 4 is a field between
    // the images and the sequences. A change to the format or to MakeSprite moves these places.
    EXPECT_EQ(accepted,
              (std::set<std::size_t>{0, trailer, trailer + sequences, trailer + sequences + 4,
                                     trailer + sequences + 4 + images, trailer + sequences + 4 + images + patterns}));
}

TEST_F(AnimeTest, RefusesCountsThatTheFileCannotHold)
{
    std::vector<std::uint8_t> bytes = MakeSprite(false, 200).Write();
    // This is the highest byte of the four-byte count, so 2 patterns become 0x7F000002, far more
    // than the remaining bytes could hold.
    bytes[13 + 3] = 0x7F; // patterns
    CAnime anime;
    EXPECT_FALSE(Load(anime, bytes));
    bytes = MakeSprite(false, 200).Write();
    // One wrong byte at the very start is enough to have the file refused.
    bytes[0] = 's';
    EXPECT_FALSE(Load(anime, bytes));
}

TEST_F(AnimeTest, DamagedFilesCanBeUsedWhereTheyLoad)
{
    WritePicture();
    CMemorySurface target(16, 16);
    int loaded = 0;
    ReadDamaged(
        MakeSprite(true, 206).Write(),
        [&](const std::vector<std::uint8_t>& bytes) {
            CAnime anime;
            if (!Load(anime, bytes))
                return;
            ++loaded;
            // The undamaged sprite has patterns 0 and 1, so the numbers also reach one below and
            // one above the valid ones.
            for (int number = -1; number <= 2; ++number)
            {
                int time = 0;
                std::uint32_t flags = 0;
                anime.GetPattern(time, number, 3, 1, true);
                anime.GetPatternByAngle(flags, 300, number, 0);
                anime.Draw(target, number, 5, 5);
                anime.DrawScaled(target, number, 5, 5, 300, 200);
                anime.IsInsideDrawSprite(number, 5, 5, 5, 5);
                collision::CShapeList shapes;
                if (anime.GetCollisionShape(shapes, number, 31, flags, 256, 256, 256, 99))
                    shapes.IsHit(shapes);
            }
        },
        1000);
    // Without this the test would also pass if nearly every damaged file were refused and nothing
    // was ever drawn.
    EXPECT_GT(loaded, 100);
}

TEST_F(AnimeTest, TimeRunsThroughTheFrames)
{
    CAnime anime;
    ASSERT_TRUE(Load(anime, MakeSprite(false, 200))); // frames of 1, 2 and 3 ticks
    EXPECT_EQ(anime.GetAnimeLength(0), 6);
    EXPECT_EQ(anime.GetAnimeLength(1), 0);
    std::vector<int> frames;
    // A time before the start gives the first frame, and one past the end stays on the last. Time
    // 0 is frame 0, times 1 and 2 are frame 1, and 3 to 5 are frame 2.
    for (int time = -1; time < 8; ++time)
        frames.push_back(anime.GetFrameIndex(0, time));
    EXPECT_EQ(frames, (std::vector<int>{0, 0, 1, 1, 2, 2, 2, 2, 2}));

    int time = 5;
    EXPECT_TRUE(anime.IsLastTick(time, 0));
    // The time advances first and the pattern is taken afterwards. Without looping, one step from
    // 5 stays at 5, where layer 1 of the last frame shows pattern 0. With looping it wraps to 0,
    // where layer 1 of the first frame shows pattern 1.
    EXPECT_EQ(anime.GetPattern(time, 0, 1, 1, false), 0);
    EXPECT_EQ(time, 5);
    EXPECT_EQ(anime.GetPattern(time, 0, 1, 1, true), 1);
    EXPECT_EQ(time, 0);
    // An unknown sequence gives no pattern and leaves the time at 0.
    EXPECT_EQ(anime.GetPattern(time, 7, 1, 0, true), -1);
    EXPECT_EQ(time, 0);
}

TEST_F(AnimeTest, DirectionsPickAPictureAndItsMirroring)
{
    constexpr std::uint32_t kX = DrawMode::MirrorX;
    constexpr std::uint32_t kY = DrawMode::MirrorY;
    // The results fit whole-degree steps with half a step added. For 8 directions the step is 45
    // and the half 22, so 22 stays at 0 while 23 reaches 45 and gives 1. For 16 the step is 22 and
    // the half 11: 340 + 11 = 351 gives 15, but 341 + 11 = 352 gives 16, which wraps to 0.
    const struct
    {
        // The count is a power of two, so 3 means 8 directions and 4 means 16; 0 and 7 leave the
        // angle without effect.
        int directions; // as the file counts them
        // With 0 each direction has its own picture. With 1 the left half mirrors the right: 225
        // degrees is direction 5 of 8 and shows picture 8 - 5 = 3 flipped in x. With 2 only a
        // quarter is drawn and y is mirrored too.
        int mirror;
        int degrees;
        int picture;
        std::uint32_t flags;
    } cases[] = {
        {7, 0, 90, 0, 0},   {0, 0, 200, 0, 0},                                         // without directions
        {3, 0, 338, 0, 0},  {3, 0, 22, 0, 0},   {3, 0, 23, 1, 0},   {3, 0, -45, 7, 0}, // 8 pictures
        {4, 0, 340, 15, 0}, {4, 0, 341, 0, 0},  {4, 0, 348, 0, 0},  {4, 0, 720, 0, 0}, // 16
        {3, 1, 180, 4, 0},  {3, 1, 225, 3, kX}, {3, 1, 315, 1, kX},                    // 5 pictures for 8
        {1, 1, 90, 0, 0},   {1, 1, 270, 0, kX},                                        // 1 for 2
        {3, 2, 0, 0, 0},    {3, 2, 90, 2, 0},   {3, 2, 135, 1, kY}, {3, 2, 225, 1, kX | kY},
        {3, 2, 315, 1, kX},                                                                  // 3 for 8
        {2, 2, 0, 0, 0},    {2, 2, 90, 1, 0},   {2, 2, 180, 0, kY}, {2, 2, 270, 1, kX | kY}, // 2 for 4
        {1, 2, 270, 0, kX},
    };
    for (const auto& expected : cases)
    {
        SpriteFile sprite;
        // The frame names pattern 100 and the direction is added to it, so a result of 103 means
        // picture 3. Only the number is worked out; no pattern is drawn.
        sprite.sequences = {{"", expected.directions, expected.mirror, {{{100}, 0}}}};
        CAnime anime;
        ASSERT_TRUE(Load(anime, sprite));
        std::uint32_t flags = 0;
        SCOPED_TRACE(testing::Message() << expected.directions << ' ' << expected.mirror << ' ' << expected.degrees);
        EXPECT_EQ(anime.GetPatternByAngle(flags, expected.degrees, 0, 0), 100 + expected.picture);
        EXPECT_EQ(flags, expected.flags);
    }
}

// An image stays loaded until each load has been matched by a release. The order of the calls
// matters, as every step relies on the count that the steps before it left.
TEST_F(AnimeTest, CountsTheUsersOfItsImages)
{
    CAnime anime;
    ASSERT_TRUE(Load(anime, MakeSprite(false, 200)));
    // A failed load must not count as a user, or the two releases below would not be enough to
    // unload the image.
    EXPECT_FALSE(anime.LoadSurface(0)); // no picture beside it yet
    WritePicture();
    // Here -1 takes in pattern 0 as well, so its image gains the user that
    // ReleasePatternSurfaces(0) gives back later.
    EXPECT_TRUE(anime.LoadPatternSurfaces(-1));
    EXPECT_TRUE(anime.LoadSurface(0));
    EXPECT_FALSE(anime.LoadSurface(1));
    // The hit test does not load the image, so it can serve as a probe. Its point (0, -1) falls on
    // the blue pixel of the upper row, which is opaque.
    const auto isLoaded = [&] { return anime.HitTestPixel(0, 0, -1, 0, 0); };
    anime.ReleaseSurface(0);
    EXPECT_TRUE(isLoaded());
    anime.ReleasePatternSurfaces(0);
    EXPECT_FALSE(isLoaded());
    anime.ReleaseSurface(0); // one too many changes nothing
    // Had the surplus release taken the count below zero, this load would only bring it back to
    // zero.
    EXPECT_TRUE(anime.LoadSurface(0));
    EXPECT_TRUE(isLoaded());
    anime.ReleaseAllSurfaces();
    EXPECT_TRUE(anime.IsInsideDrawSprite(0, 0, -1, 0, 0)); // loads it
    EXPECT_FALSE(anime.IsInsideDrawSprite(0, 0, 0, 0, 0)); // transparent
}

TEST_F(AnimeTest, WhatIsDrawnAnewInEveryFrameLeavesOutAnImageUntilTheLoaderHasReadIt)
{
    WritePicture();
    CAnime anime;
    ASSERT_TRUE(Load(anime, MakeSprite(false, 200)));
    CMemorySurface live(8, 8);
    CMemorySurface kept(8, 8);
    // Both globals must be set for a drawing to leave images out: loading beside the game is on,
    // and the target is the live picture. Drawing into another surface still waits.
    g_loadsBesideGame = true;
    g_livePicture = &live;
    anime.Draw(live, 0, 4, 4);
    // The chip starts at (-2, -1), so drawing at (4, 4) puts its red corner at (2, 3).
    EXPECT_EQ(live.GetPixel(2, 3), 0u);
    anime.Draw(kept, 0, 4, 4); // waits for it
    EXPECT_EQ(kept.GetPixel(2, 3), kR);
    anime.Draw(live, 0, 4, 4);
    EXPECT_EQ(live.GetPixel(2, 3), kR);
    // The pointer refers to a local surface and both settings outlive the test, so they are put
    // back for the tests that follow.
    g_livePicture = nullptr;
    g_loadsBesideGame = false;
}

TEST_F(AnimeTest, AMissingImageIsNotWaitedForInEveryFrame)
{
    CAnime anime;
    ASSERT_TRUE(Load(anime, MakeSprite(false, 200)));
    CMemorySurface live(8, 8);
    g_loadsBesideGame = true;
    g_livePicture = &live;
    // Each round plays one frame: the record of missing images is cleared, the drawing asks for
    // the image, the loader tries it, and the frame is counted. The image has no file, so it fails
    // every time.
    for (int frame = 0; frame < 100; ++frame)
    {
        ForgetMissing();
        anime.Draw(live, 0, 4, 4);
        surfaces.StartLoader();
        // Waits until the loader has given up on the image, so that the frame is counted after the
        // failure is known.
        for (const auto image = anime.FindSurface(0); image && !image->HasLoadFailed();)
            std::this_thread::yield();
        CountMissingFrame();
    }
    WritePicture();
    CAnime other;
    ASSERT_TRUE(Load(other, MakeSprite(false, 200)));
    // This image exists but has not been read yet, so the live picture must still leave it out.
    // The hundred frames with a failed image must not have made the drawing wait.
    other.Draw(live, 0, 4, 4);
    EXPECT_EQ(live.GetPixel(2, 3), 0u) << "the main thread loads itself";
    g_livePicture = nullptr;
    g_loadsBesideGame = false;
}

// Images of a sprite from the archives come from there too; a missing one only leaves its chips out.
TEST_F(AnimeTest, ImagesComeFromWhereTheSpriteDoes)
{
    WritePicture();
    SpriteFile sprite = MakeSprite(false, 200);
    sprite.images.push_back("Missing.bmp");
    // This chip uses image 1, which is never written, so drawing the pattern meets an image that
    // cannot be loaded.
    sampledata::AddChip(sprite.patterns[0], {1, {0, 0, 4, 2}, {0, 0, 4, 2}, 0, 0, 0, 256, 0});
    const std::vector<std::uint8_t> bytes = sprite.Write();
    folder.Write("Sprite.spm", {bytes.begin(), bytes.end()});
    CPack pack;
    ASSERT_TRUE(pack.OpenFolder(folder / ""));

    CAnime anime;
    // The name differs in case from the file that was written, so the pack must find entries
    // regardless of case.
    ASSERT_TRUE(anime.Load(surfaces, &pack, "sprite.SPM", SurfaceType::Texture));
    const auto pixels = Pixels(4, 1, [&](CSurface& target) { anime.Draw(target, 0, 2, 1); });
    EXPECT_EQ(pixels, (std::vector<std::uint32_t>{kR, kG, kB, kW}));
}

TEST_F(AnimeTest, AnotherThreadMayAskForImagesWhileItIsDrawn)
{
    WritePicture();
    CAnime anime;
    ASSERT_TRUE(Load(anime, MakeSprite(false, 200)));
    constexpr int kUses = 200;
    std::thread preloader([&] {
        for (int i = 0; i < kUses; ++i)
            anime.LoadSurface(0, false, true);
    });
    CMemorySurface target(8, 8);
    for (int i = 0; i < kUses; ++i)
    {
        surfaces.StartLoader();
        anime.Draw(target, 0, 4, 4);
        // A release may run before the matching load of the other thread and then changes nothing,
        // so users can be left over when both loops are done.
        anime.ReleaseSurface(0);
    }
    preloader.join();
    // Only after the join can no further load arrive, so this clears whatever count the race left.
    anime.ReleaseAllSurfaces();
    EXPECT_FALSE(anime.HitTestPixel(0, 0, -1, 0, 0));
    EXPECT_EQ(target.GetPixel(2, 3), kR);
}

TEST(Anime, RoundsAsItsUsersExpect)
{
    CAnime anime;
    const int pattern = anime.AddPattern();
    // No surface is needed, as only rectangles are worked out. The odd edge -5 and the scale 384,
    // which is 1.5, give halves that show the rounding.
    anime.AddChip(pattern, nullptr, {-5, -5, 3, 3}, {0, 0, 8, 8}, 0, 256);
    // Scaled offsets lose their fraction towards zero: -7.5 becomes -7 and 4.5 becomes 4, which
    // gives 93 and 104.
    EXPECT_EQ(anime.GetDestRect(pattern, 100, 0, 384, 256), (Rect{93, -5, 104, 3}));
    Rect chip;
    ASSERT_TRUE(anime.GetChipRect(chip, pattern, 0, 0, 384, 256));
    // The chip's edges round down instead, so -7.5 becomes -8. Mirroring comes after the rounding:
    // -8 to 4 turns into -4 to 8.
    EXPECT_EQ(chip, (Rect{-8, -5, 4, 3}));
    ASSERT_TRUE(anime.GetChipRect(chip, pattern, 0, DrawMode::MirrorX | DrawMode::MirrorY, 384, 256));
    EXPECT_EQ(chip, (Rect{-4, -3, 8, 5}));
    EXPECT_FALSE(anime.GetChipRect(chip, pattern, 1));
    EXPECT_TRUE(anime.IsInside(pattern, 95, -5, 100, 0));
    // The left edge at 95 belongs to the pattern, the right edge at 103 does not.
    EXPECT_FALSE(anime.IsInside(pattern, 103, -5, 100, 0));
    EXPECT_FALSE(anime.IsInside(9, 0, 0, 0, 0));
}

TEST_F(AnimeTest, GivesCopiesOfItsShapes)
{
    CAnime anime;
    ASSERT_TRUE(Load(anime, MakeSprite(false, 200)));
    collision::CShapeList shapes;
    // Doubled in x, the line is 10 wide and 5 high. Mirrored it slopes the other way, which shows
    // as a height of -5.
    ASSERT_TRUE(anime.GetCollisionShape(shapes, 0, 31, DrawMode::MirrorX, 512, 256, 256, 0x4000));
    EXPECT_EQ(shapes.GetShapes()[0]->GetWidth(), 10); // the line moves with its centre, but does not turn
    EXPECT_EQ(shapes.GetShapes()[0]->GetHeight(), -5);
    EXPECT_FALSE(anime.GetCollisionShape(shapes, 0, 5, 0, 256, 256, 256, 0));
    // Shapes are added to the list, and a request for an empty slot leaves the earlier one in it.
    EXPECT_EQ(shapes.GetShapes().size(), 1u);
    // The point lies 9 to the right of the origin, which the rectangle in slot 0 reaches only when
    // its width is doubled.
    EXPECT_TRUE(anime.HitTestShape(0, 0, 109, 5, 100, 0, 0, 512, 256, 0));
    EXPECT_FALSE(anime.HitTestShape(0, 0, 109, 5, 100, 0, 0, 256, 256, 0));
}

class AnimeDraw : public testing::Test
{
protected:
    // The chip lies wholly to the right of the origin, so a mirroring or turn about the origin
    // moves it visibly and the tests must shift it back into the target.
    AnimeDraw()
    {
        picture->CopyToPixels(std::vector<std::uint32_t>{kR, kG, kB, kW});
        anime.AddPattern();
        anime.AddChip(0, picture, {0, 0, 4, 1}, {0, 0, 4, 1}, 0, 256);
    }

    std::shared_ptr<CMemorySurface> picture = std::make_shared<CMemorySurface>(4, 1);
    CAnime anime;
};

TEST_F(AnimeDraw, MirrorBitsOfPatternChipAndCallerCancelOut)
{
    const auto draw = [&](float x, std::uint32_t flags) {
        return Pixels(4, 1, [&](CSurface& target) { anime.Draw(target, 0, x, 0, flags); });
    };
    EXPECT_EQ(draw(0, 0), (std::vector<std::uint32_t>{kR, kG, kB, kW}));
    // The caller's mirroring turns the pattern about its origin, from 0..4 to -4..0, hence the
    // shift by 4. The chip's own bit below flips the picture in place and needs no shift.
    EXPECT_EQ(draw(4, DrawMode::MirrorX), (std::vector<std::uint32_t>{kW, kB, kG, kR}));

    anime.AddPattern();
    anime.AddChip(1, picture, {0, 0, 4, 1}, {0, 0, 4, 1}, DrawMode::MirrorX, 256);
    const auto chip = Pixels(4, 1, [&](CSurface& target) { anime.Draw(target, 1, 0, 0); });
    EXPECT_EQ(chip, (std::vector<std::uint32_t>{kW, kB, kG, kR}));
    const auto both = Pixels(4, 1, [&](CSurface& target) { anime.Draw(target, 1, 4, 0, DrawMode::MirrorX); });
    EXPECT_EQ(both, (std::vector<std::uint32_t>{kR, kG, kB, kW}));
}

TEST_F(AnimeDraw, ClipsAroundThePatternsOriginAndGivesTheClipBack)
{
    const auto pixels = Pixels(8, 1, [&](CSurface& target) {
        target.SetClipRect({0, 0, 5, 1});
        // The rectangle is relative to the origin at 2, so it covers 3 to 11, and the target's
        // clip cuts that to 3 to 5. Pixels 3 and 4 show green and blue. The second rectangle
        // starts at 6, outside the clip, and draws nothing.
        anime.DrawClipped(target, 0, 2, 0, {1, 0, 9, 1});
        EXPECT_EQ(target.GetClipRect(), (RectF{0, 0, 5, 1}));
        anime.DrawClipped(target, 0, 2, 0, {4, 0, 9, 1});
        EXPECT_EQ(target.GetClipRect(), (RectF{0, 0, 5, 1}));
    });
    EXPECT_EQ(pixels, (std::vector<std::uint32_t>{0, 0, 0, kG, kB, 0, 0, 0}));
}

TEST_F(AnimeDraw, ScalesTurnsAndFillsRectangles)
{
    const auto scaled = Pixels(8, 1, [&](CSurface& target) { anime.DrawScaled(target, 0, 0, 0, 512, 256); });
    EXPECT_EQ(scaled, (std::vector<std::uint32_t>{kR, kR, kG, kG, kB, kB, kW, kW}));
    const auto filled = Pixels(8, 1, [&](CSurface& target) { anime.DrawToRect(target, 0, {0, 0, 8, 1}); });
    EXPECT_EQ(filled, scaled);
    const auto mirrored = Pixels(8, 1, [&](CSurface& target) {
        // Unlike Draw, this keeps a mirrored pattern within the given rectangle, so no shift is
        // needed.
        anime.DrawToRect(target, 0, {0, 0, 8, 1}, DrawMode::MirrorX);
    });
    EXPECT_EQ(mirrored, (std::vector<std::uint32_t>{kW, kW, kB, kB, kG, kG, kR, kR}));
    // Zero scale, an unknown pattern and a pattern without chips, which has no size to stretch,
    // must all draw nothing.
    const auto nothing = Pixels(8, 1, [&](CSurface& target) {
        anime.DrawScaled(target, 0, 0, 0, 0, 256);
        anime.DrawScaled(target, 5, 0, 0, 512, 256);
        anime.AddPattern();
        anime.DrawToRect(target, 1, {0, 0, 8, 1});
    });
    EXPECT_EQ(nothing, std::vector<std::uint32_t>(8));

    // A quarter turn brings what lies to the right of the origin below it.
    for (const bool rotated : {true, false})
    {
        const auto turned = Pixels(3, 5, [&](CSurface& target) {
            // 0x4000 is a quarter turn. The row then runs down column 1 from the origin at (2, 0),
            // so green is in row 1 and blue in row 2.
            if (rotated)
                anime.DrawRotated(target, 0, 2, 0, 256, 256, {0x4000});
            else
                anime.DrawRotatedScaledClipped(target, 0, 2, 0, 256, 256, 256, 256, 0x4000);
        });
        EXPECT_EQ(turned[1 * 3 + 1], kG) << rotated;
        EXPECT_EQ(turned[2 * 3 + 1], kB) << rotated;
    }
    const auto cut = Pixels(3, 5, [&](CSurface& target) {
        // The clip turns with the pattern: it keeps the first two pixels of the row, so green
        // remains in row 1 and white in row 3 is gone.
        anime.DrawRotatedClipped(target, 0, 2, 0, {0, 0, 2, 1}, 256, 256, 0x4000);
    });
    EXPECT_EQ(cut[1 * 3 + 1], kG);
    EXPECT_EQ(cut[3 * 3 + 1], 0u);
}

TEST_F(AnimeDraw, ChipsUseTheirOwnModeUnlessTheCallerNamesOne)
{
    anime.AddPattern();
    // The chip shows only the white pixel of the picture, at half strength. On black, the blue
    // byte then reads directly as the strength used.
    anime.AddChip(1, picture, {0, 0, 1, 1}, {3, 0, 4, 1}, DrawMode::Alpha, 128);
    const auto draw = [&](std::uint32_t flags, int alpha) {
        const auto pixel = Pixels(1, 1, [&](CSurface& target) {
            target.Clear(0xFF000000);
            anime.Draw(target, 1, 0, 0, flags, alpha);
        });
        return static_cast<int>(pixel[0] & 0xFF);
    };
    EXPECT_NEAR(draw(0, 256), 128, 2);
    // The two strengths multiply: 128 * 128 / 256 = 64. When the caller names a mode, as below,
    // the chip's own 128 is dropped and 200 comes through.
    EXPECT_NEAR(draw(0, 128), 64, 2);
    EXPECT_NEAR(draw(DrawMode::Alpha, 200), 200, 2);
}

TEST(Anime, BuildsFontsFromAGridAndCopiesChips)
{
    const auto font = std::make_shared<CMemorySurface>(160, 160);
    CAnime anime;
    anime.CreateFromGrid(font);
    EXPECT_EQ(anime.GetPatternCount(), 128);
    EXPECT_EQ(anime.GetPatternIndex('A', 0), 'A');
    const ANIMECHIP& letter = anime.Pattern('A').m_chips[0];
    // The grid has 16 columns and 8 rows, so a cell is 10 by 20. The letter A is 65, column 1 of
    // row 4, which starts at (10, 80). Its destination is centred on the origin.
    EXPECT_EQ(letter.m_rcSrc, (Rect{10, 80, 20, 100}));
    EXPECT_EQ(letter.m_rcDest, (Rect{-5, -10, 5, 10}));
    EXPECT_EQ(anime.GetSurfaceCount(), 1);

    CAnime word;
    const int pattern = word.AddPattern();
    word.AddChipSurface(pattern, anime, 'A', 5, 0);
    word.AddChipSurface(pattern, anime, 'B', 15, 0, DrawMode::Add, 99);
    // The letters span -5 to 5 around their origins at 5 and 15, so together they reach from 0 to
    // 20.
    EXPECT_EQ(word.Pattern(pattern).m_rcBound, (Rect{0, -10, 20, 10}));
    EXPECT_EQ(word.Pattern(pattern).m_chips[1].m_nParam, 99);
}

TEST_F(AnimeTest, CacheSharesSpritesAndDropsThemWithTheirLastUser)
{
    CAnimeManager manager(surfaces);
    const std::string path = folder / "Shared.spm";
    EXPECT_FALSE(manager.Load(nullptr, "", 0));
    // The failure must not be remembered, as the same path has to load once the file is there.
    EXPECT_FALSE(manager.Load(nullptr, path, 0));
    const std::vector<std::uint8_t> bytes = MakeSprite(false, 200).Write();
    folder.Write("Shared.spm", {bytes.begin(), bytes.end()});
    std::shared_ptr<CAnime> first = manager.Load(nullptr, path, 0);
    ASSERT_TRUE(first);
    EXPECT_EQ(manager.Load(nullptr, path, 0), first);
    EXPECT_NE(manager.LoadNew(nullptr, path, 0), first);
    EXPECT_NE(manager.Create(), manager.Create());

    // The sprite is shared, so a change made through one user marks the cached object itself.
    first->AddPattern(); // a sprite that is read anew does not have it
    const int patterns = first->GetPatternCount();
    // The cache does not keep the sprite alive: with the last user gone, the next load reads the
    // file again and the added pattern is missing.
    first.reset();
    EXPECT_EQ(manager.Load(nullptr, path, 0)->GetPatternCount(), patterns - 1);
}
