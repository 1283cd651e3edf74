/*
 * Drives the whole unit: it wears and takes off items, runs motions, draws, answers collision
 * shapes, and loads, saves and copies itself. Tests change m_file or m_stand or put files, load or
 * play again, and compare single pixels or boxes with numbers taken from the model's layout. Draw
 * fills m_target and Pixel reads the same surface, so a test has to draw before it looks. Save and
 * Restore pass a unit through bytes in memory.
 */
#include "Damage.h"
#include "dressup/model/SmallModel.h"

namespace
{

class DressUpUnitTest : public SmallModel
{
protected:
    static constexpr std::uint32_t kBlack = 0xFF000000;

    // Draws with the origin at (64, 100).
    template <class... Arguments>
    void Draw(Arguments... arguments)
    {
        m_target->Clear(kBlack);
        m_unit.Draw(*m_target, 64, 100, arguments...);
    }

    std::uint32_t Pixel(int x, int y) const { return m_target->GetPixel(64 + x, 100 + y) | kBlack; }

    Rect GetShapes(int channel, int sources = ShapeSource::Motion) const
    {
        // Starts with a box in the list, so an empty answer proves that the call emptied it.
        collision::CShapeList shapes = Box(1, 1, 99, 99);
        m_unit.GetCollisionShapes(shapes, channel, sources);
        return {shapes.GetLeft(), shapes.GetTop(), shapes.GetRight(), shapes.GetBottom()};
    }

    Bytes Save() const
    {
        Bytes bytes;
        CFile file(bytes);
        m_unit.SaveToFile(file);
        return bytes;
    }

    // Answers the result, and whether all of it was read.
    std::pair<bool, bool> Restore(const Bytes& bytes)
    {
        CFile file;
        file.OpenMemory(bytes);
        const bool result = m_unit.LoadFromFile(&m_pack, file);
        return {result, file.IsAtEnd() && !file.HasFailed()};
    }

    std::shared_ptr<CSurface> m_target = m_surfaces.Create(128, 128, 0);
};

TEST_F(DressUpUnitTest, AnItemTakesOffAllThatShareASlotAndLeavesItsColumnsEmpty)
{
    Put("blueArm.prt", Part(Arm, kBlue).Write());
    // The masks are slots: item 2 takes 1 and 2, item 3 takes 3 and 4, and item 4 takes 2 and 3,
    // one from each, so both have to go. The body item's arm does not come back after that.
    PutItem(2, {"", {{"blueArm.prt"}}, 0b0110, 0});
    PutItem(3, {"", {{"tool.prt"}}, 0b11000, 0});
    PutItem(4, {"", {}, 0b01100, 0});
    EXPECT_FALSE(m_unit.AddItem(5));
    ASSERT_TRUE(m_unit.AddItem(2) && m_unit.AddItem(3));
    Draw();
    EXPECT_EQ(Pixel(-10, -20), kBlue);
    EXPECT_EQ(Pixel(-22, -20), kBlue); // the locator has moved over to the new arm

    ASSERT_TRUE(m_unit.AddItem(4));
    Draw();
    EXPECT_EQ(Pixel(-10, -20), kBlack);
    EXPECT_EQ(Pixel(-22, -20), kBlack);
    EXPECT_FALSE(m_unit.RemoveSlotItem(1) || m_unit.RemoveSlotItem(4) || m_unit.RemoveSlotItem(28) ||
                 m_unit.RemoveItem(2));
    EXPECT_EQ(m_unit.GetSlotItem(3), 4);
    EXPECT_TRUE(m_unit.RemoveItem(4));
}

TEST_F(DressUpUnitTest, AUnitWearsEitherTheAlternativeOrTheRegularParts)
{
    Put("blueArm.prt", Part(Arm, kBlue).Write());
    Put("redArm.prt", Part(Arm, kRed).Write());
    // The number after the name is the part's kind: 1 is worn only with alternative parts, 2 only
    // without.
    PutItem(2, {"", {{"blueArm.prt", 1}, {"redArm.prt", 2}}, 2, 0});
    m_file.items.push_back(2);
    for (const bool alternative : {false, true})
    {
        m_file.usesAlternativeParts = alternative;
        Load();
        EXPECT_EQ(At(Arm).GetFileName(), alternative ? "blueArm.prt" : "redArm.prt");
    }
}

TEST_F(DressUpUnitTest, OverlaysCoverCropOrHideTheirPartUntilTheyGo)
{
    sampledata::SpriteFile file = Part(Head, kRed, 1, 2990);
    // Half as wide as the head's square, so that both edges of the head can be seen beside the
    // overlay.
    file.patterns[0].m_chips[0].m_rcDest = {-3, -3, 3, 3};
    for (const auto& [hides, margin, left, right] :
         {std::tuple{false, 0, kBlue, kBlue}, {false, 4, kBlack, kBlue}, {true, 0, kBlack, kBlack}})
    {
        file.patterns[0].m_bPartFlag = hides;
        // A margin of 4 on the left cuts x = -5 from the head and leaves x = 4; the flag takes the
        // whole head away.
        file.patterns[0].m_rcPart.left = margin;
        Put("mask.prt", file.Write());
        ASSERT_TRUE(m_unit.AddPartByName("mask.prt"));
        // The eyes lie over the head and would hide the pixels at 0 and 4.
        At(Eyes).SetVisible(false, true);
        Draw();
        EXPECT_EQ(std::tuple(Pixel(-5, -40), Pixel(0, -40), Pixel(4, -40)), std::tuple(left, kRed, right));
        EXPECT_TRUE(m_unit.RemovePartsByColumn(Head));
        Draw();
        EXPECT_EQ(Pixel(-5, -40), kBlue);
    }
    EXPECT_FALSE(m_unit.RemovePartsByColumn(Head) || m_unit.AddPartByName("missing.prt"));
}

TEST_F(DressUpUnitTest, HiddenColumnsAndWeaponsAreHiddenOnlyInThePicture)
{
    PutItem(2, {"", {}, 2, 1 << Arm});
    PutItem(3, {"", {{"tool.prt"}}, 1 << 9, 1 << Arm});
    m_unit.AddItem(2);
    m_unit.AddItem(3);
    m_unit.SetVisible(false);
    Draw();
    EXPECT_EQ(std::pair(Pixel(-10, -20), Pixel(-22, -20)), std::pair(kBlack, kBlack));
    EXPECT_TRUE(At(Arm).IsVisible() && At(Tool).IsVisible());
    m_unit.SetVisible(true);
    // Item 3 hides the arm as well, so it stays hidden until that one goes too.
    m_unit.RemoveItem(2);
    Draw();
    EXPECT_EQ(std::pair(Pixel(-10, -20), Pixel(-22, -20)), std::pair(kBlack, kBlue));
    m_unit.RemoveItem(3);
    Draw();
    EXPECT_EQ(Pixel(-10, -20), kGreen);
}

TEST_F(DressUpUnitTest, TimeRunsWrapsAndIsHeld)
{
    EXPECT_EQ(m_unit.GetMotionTime(), 3); // a first motion starts at 1 and is posed at once; loading updates too
    for (const auto& [set, expected] : {std::pair{10.0, 10.0}, {10.5, 0.5}, {33.25, 3.25}})
    {
        // The first Update after SetMotionTime adds nothing and only wraps: 33.25 loses the length
        // of 10 three times, while 10.0 is not past the end and stays.
        m_unit.SetMotionTime(set);
        m_unit.Update(1);
        EXPECT_EQ(m_unit.GetMotionTime(), expected);
    }
    m_unit.ChangeMotion(1, true);
    m_unit.ChangeMotion(2, true);
    EXPECT_EQ(m_unit.GetMotionTime(), 3.25);
    m_unit.ChangeMotion(0, false);
    // Started with false, the motion does not wrap, and the time runs past its length of 10.
    m_unit.Update(25);
    EXPECT_EQ(m_unit.GetMotionTime(), 25);

    m_stand.timeline.length = 1;
    Play(7);
    EXPECT_EQ(m_unit.GetMotionTime(), 1);
}

TEST_F(DressUpUnitTest, EyesBlinkThroughHalfClosedAndTheDefaultPart)
{
    for (const bool isHeld : {false, true})
    {
        Key(Eyes).pattern = 2;
        Put("stand.mot", sampledata::WriteMotionFile(m_stand));
        SeedBlinking(1); // 16838 % 420 + 180 = 218 frames, of which loading takes two
        Load();
        if (isHeld)
            m_unit.SetMotionTime(1);
        std::vector<int> shown;
        for (int frame = 0; frame < 217; ++frame)
        {
            m_unit.Update(1);
            shown.push_back(At(Eyes).GetPattern());
        }
        // Of the 216 frames left, the last nine are the blink: two half closed, five from the
        // default part, two half closed. Frame 217 is plain again, which makes 208 plain ones.
        // Variant 2 is kept throughout: 32 is 30 + 2, and 10007 is 10005 + 2.
        EXPECT_EQ(std::ranges::count(shown, 2), 208);
        EXPECT_EQ(std::vector(shown.begin() + 206, shown.end()),
                  (std::vector{2, 32, 32, 10007, 10007, 10007, 10007, 10007, 32, 32, 2}));
    }
}

TEST_F(DressUpUnitTest, AForcedExpressionOutlastsMotionsAndKeepsTheEyesOpen)
{
    Key(Eyes).pattern = 2;
    m_unit.SetPatternOfKind(PartKind::Eyes, 5);
    m_unit.SetMotion(LoadMotion(m_stand), true);
    // The longest wait is 419 + 180 = 599 frames, so 700 would show a blink. Group 5 with the
    // motion's variant 2 is 5 * 5 + 2 = 27.
    for (int frame = 0; frame < 700; ++frame)
    {
        m_unit.Update(1);
        ASSERT_EQ(At(Eyes).GetPattern(), 27);
    }
    // 0x1001 comes out as group 1 of the default part, 10000 + 5 + 2, and -1 gives the eyes back
    // to the motion.
    m_unit.SetPartPattern(Eyes, 0x1001);
    m_unit.SetMotionTime(2);
    EXPECT_EQ(At(Eyes).GetPattern(), 10007);
    m_unit.SetPartPattern(Eyes, -1);
    m_unit.SetMotionTime(2);
    EXPECT_EQ(At(Eyes).GetPattern(), 2);
}

TEST_F(DressUpUnitTest, ShapesAreScaledMirroredAndForTwoChannelsKept)
{
    auto& first = m_stand.timeline.shapeKeys[1];
    first.resize(14);
    first[0] = first[10] = first[13] = Box(-20, -30, 10, -10);
    m_stand.timeline.shapeKeys[5].resize(14);
    sampledata::SpriteFile tool = Part(Tool, kBlue);
    tool.patterns[0].m_shapes[0] = Box(-4, -2, 0, 2);
    Put("tool.prt", tool.Write());
    m_unit.AddPartByName("tool.prt");
    Play();
    m_unit.SetMotionRange(1, 2);
    // Both answers are the model's numbers times two. The tool hangs at (-22, -20), so its box is
    // (-26, -22, -22, -18) before doubling.
    EXPECT_EQ(GetShapes(0), (Rect{-40, -60, 20, -20}));
    EXPECT_EQ(GetShapes(0, ShapeSource::Parts), (Rect{-52, -44, -44, -36}));
    // Channel 10 keeps the size but moves down by 20, until its bottom is at 0.
    EXPECT_EQ(GetShapes(10), (Rect{-40, -40, 20, 0}));

    m_unit.SetFacing(true);
    m_unit.SetMotionTime(5);
    EXPECT_EQ(GetShapes(0), Rect{});
    // Channel 0 follows the empty key at time 5, but 13 still holds the box from before, now
    // mirrored by the facing.
    EXPECT_EQ(GetShapes(13), (Rect{-20, -60, 40, -20}));
    EXPECT_EQ(GetShapes(-1), Rect{});
}

TEST_F(DressUpUnitTest, TranslucentPartsDoNotShowThroughEachOther)
{
    Draw(256, 256, 0, DrawMode::Alpha, 128);
    EXPECT_EQ(Pixel(-4, -20), Pixel(-10, -20)); // the arm over the body, and beside it
    EXPECT_NEAR(Pixel(-4, -20) >> 8 & 0xFF, 128, 2);

    m_unit.SetFacing(true); // the kept picture is not used again
    Draw(256, 256, 0, DrawMode::Alpha, 128);
    EXPECT_EQ(Pixel(-10, -20), kBlack);
}

TEST_F(DressUpUnitTest, ZoomTurnAndMirrorKeepTheOrigin)
{
    for (const std::uint32_t mode : {DrawMode::Normal, DrawMode::Alpha})
    {
        Draw(512, 256, 0, mode, 256);
        EXPECT_EQ(Pixel(-22, -20), kGreen);
        Draw(256, 256, -0xC000, mode, 256);
        // -0xC000 is three quarters back, the same as one quarter forward, and takes the arm's
        // centre from (-8, -20) to (20, -8).
        EXPECT_EQ(Pixel(20, -10), kGreen);
    }
    Draw(256, 256, 0, DrawMode::Alpha | DrawMode::MirrorX, 256);
    EXPECT_EQ(Pixel(11, -20), kGreen);
}

TEST_F(DressUpUnitTest, ALocatorZoomsMirrorsAndHidesWhatHangsUnderIt)
{
    m_unit.AddPartByName("tool.prt");
    Key(Frame).zoomX = 512;
    Play();
    Draw();
    // The tool's offset of -4 from the locator at -18 doubles, and so does its width: it spans -36
    // to -16. Mirrored, it goes to the other side, from -20 to 0, over the body.
    EXPECT_EQ(std::pair(Pixel(-35, -20), Pixel(-38, -20)), std::pair(kBlue, kBlack));
    Key(Frame).flipX = true;
    Play();
    Draw();
    EXPECT_EQ(std::pair(Pixel(-24, -20), Pixel(-2, -20)), std::pair(kBlack, kBlue));
    Key(Frame).visible = false;
    Play();
    Draw();
    EXPECT_EQ(Pixel(-2, -20), kRed);
}

TEST_F(DressUpUnitTest, TheOutlineLiesAroundTheFigure)
{
    Draw(256, 256, 0, DrawMode::Normal, 256, 2, DrawMode::ColorHalf, 0x666666);
    // The body's last pixel is 4, so an outline of 2 covers 5 and 6. The head's top is -45, which
    // puts the outline above it at -46 and -47. ColorHalf turns 0x66 into 0x33.
    EXPECT_EQ(Pixel(4, -20), kRed);
    EXPECT_EQ(Pixel(6, -20), 0xFF333333);
    EXPECT_EQ(Pixel(0, -47), 0xFF333333);
    EXPECT_EQ(Pixel(7, -20), kBlack);
}

TEST_F(DressUpUnitTest, TheCopyOfThePictureKnowsItsOrigin)
{
    std::shared_ptr<CSurface> copy;
    Point origin;
    m_unit.RenderToSurface(copy, &origin);
    EXPECT_EQ(origin, (Point{17, 49}));
    EXPECT_EQ(copy->GetWidth(), 256);
    // The arm's pixel (-10, -20) lies at (17 - 10, 49 - 20) in the copy.
    EXPECT_EQ(copy->GetPixel(7, 29), kGreen);

    m_unit.Reset();
    m_unit.RenderToSurface(copy, &origin);
    EXPECT_EQ(copy, nullptr);
    Draw(512, 512, 100, DrawMode::Alpha, 100, 1, DrawMode::Color, 0xFFFFFF);
    EXPECT_EQ(Pixel(0, 0), kBlack);
}

TEST_F(DressUpUnitTest, UnitFilesOfEveryVersion)
{
    for (int version = 0x100; version <= 0x105; ++version)
    {
        SCOPED_TRACE(version);
        // Gives a field only from the version that brought it: part names in 0x101, corrections in
        // 0x102, two shapes in 0x103 and keys for the corrections in 0x104.
        const auto since = [version](int first, const Bytes& bytes) { return version >= first ? bytes : Bytes(); };
        const Bytes entry = Join(since(0x104, Join(Word(4), Byte(2))), 1, 2, 3, 4);
        const Bytes shape = Join(Word(0), Word(0), -2, -8, 2, -4, 0, 0);
        Put("old.unt", Join(Word(version), 1.5, 2.0, false, Byte(1), kBodyItem, since(0x101, Join(Byte(1), "tool.prt")),
                            Word(2), "", "second", since(0x102, Join(Word(1), Word(Arm), Byte(2), entry, entry)),
                            since(0x103, Join(shape, shape))));
        m_unit.Reset();
        ASSERT_TRUE(m_unit.Load(&m_pack, "old.unt"));
        EXPECT_EQ(std::pair(m_unit.GetBodyScale(), m_unit.GetScale()), std::pair(1.5, 2.0));
        EXPECT_EQ(m_unit.GetMotionFileName(1), "second");
        EXPECT_EQ(At(Tool).HasAnimations(), version >= 0x101);
        EXPECT_EQ(GetShapes(10), (version >= 0x103 ? Rect{-2, -8, 2, -4} : Rect{}));
        const PartCorrection values{1, 2, 3, 4};
        // Without keys, the two entries are numbered 0 and 1. With keys, both carry {4, 2} and
        // come to one.
        const ColumnCorrections byIndex{{{0, 0}, values}, {{1, 0}, values}};
        const ColumnCorrections byKey{{{4, 2}, values}};
        if (version >= 0x102)
        {
            EXPECT_EQ(m_unit.GetOffsetTable().at(Arm), version < 0x104 ? byIndex : byKey);
        }
    }
}

TEST_F(DressUpUnitTest, LoadingKeepsTheMotionAndGoesOnAfterAMissingItem)
{
    Play(4);
    EXPECT_FALSE(m_unit.Load(&m_pack, "missing.unt"));
    EXPECT_EQ(m_unit.GetFileName(), "unit.unt");
    // Item 9 is not in the list. Reload answers false for it, yet the body item after it is worn,
    // and the playing motion runs on from 4 to 5.
    m_file.items = {9, kBodyItem};
    Put("unit.unt", m_file.Write());
    EXPECT_FALSE(m_unit.Reload());
    EXPECT_EQ(std::pair(m_unit.GetMotion()->GetFileName(), m_unit.GetMotionTime()),
              std::pair(std::string("test.mot"), 5.0));
    EXPECT_EQ(At(Arm).GetPosition(), (PointF{-8, -20}));
}

TEST_F(DressUpUnitTest, ACopyNeedsNoFilesAndStandsAlone)
{
    m_file.parts = {"tool.prt"};
    m_file.corrections[Arm][{0, 0}] = {1, 2, 128, 256};
    SeedBlinking(1);
    Load();
    Draw();
    const Bytes saved = Save();
    // From here on no file can be read, so the copy has to take everything from the unit itself.
    m_pack.Reset();
    SeedBlinking(1);
    CDressUpUnit copy(&m_surfaces);
    copy.CopyFrom(m_unit);
    EXPECT_TRUE(m_unit.RemovePartsByColumn(Tool) && m_unit.RemoveItem(kBodyItem));
    m_unit.Reset();
    Bytes copied;
    CFile file(copied);
    copy.SaveToFile(file);
    EXPECT_EQ(copied, saved);

    m_target->Clear(kBlack);
    copy.Draw(*m_target, 64, 100);
    EXPECT_EQ(std::pair(Pixel(0, -20), Pixel(-5, -40)), std::pair(kRed, kBlue));
}

TEST_F(DressUpUnitTest, ASavedUnitComesBack)
{
    m_file.corrections[Arm][{1, 2}] = {1, 2, 3, 4};
    Load();
    m_unit.AddPartByName("tool.prt");
    m_unit.SetCollisionShapes(13, Box(-2, -8, 2, -4));
    m_unit.SetPartPattern(Body, 0);
    m_unit.SetFacing(true);
    m_unit.SetVisible(false);
    Play(0.25);
    const Bytes saved = Save();
    EXPECT_EQ(Restore(saved), std::pair(true, true));
    EXPECT_EQ(Save(), saved);
    EXPECT_TRUE(At(Arm).GetFacing());

    m_unit.SetMotionTime(7.5);
    Restore(Save());
    EXPECT_EQ(m_unit.GetMotionTime(), 1);
}

TEST_F(DressUpUnitTest, ASavedUnitIsReadToItsEndWhateverIsMissing)
{
    PutItem(2, {"", {{"tool.prt"}}, 2, 0});
    m_unit.AddItem(2);
    const Bytes saved = Save();
    // PutItem(3) then rewrites the list without item 2, so the saved item can no longer be found
    // by its id.
    m_items.erase(2);
    PutItem(3, sampledata::ItemFile{});
    EXPECT_EQ(Restore(saved), std::pair(true, true)); // from its file instead
    EXPECT_EQ(m_unit.GetSlotItem(0), kBodyItem);
    // The unit's own file now has a version past 0x105 and cannot be loaded. The save is read to
    // its end all the same, so a reader that goes on starts at the right place.
    Put("unit.unt", Join(Word(0x106)));
    EXPECT_EQ(Restore(saved), std::pair(false, true));
}

TEST_F(DressUpUnitTest, OldSavesHoldOneShapeAndNoWeaponFlag)
{
    const Bytes body = Join(1.0, 1.0, false, Byte(1), kBodyItem, Word(0));
    const Bytes shape = Join(Word(0), Word(0), -2, -8, 2, -4, 0, 0);
    EXPECT_EQ(Restore(Join(Word(0x100), body, "name", false, shape, 0, -1.0, false, true, false)),
              std::pair(true, true));
    EXPECT_EQ(GetShapes(13), (Rect{-2, -8, 2, -4}));
    // The one shape goes to channel 13; channel 10 gets it moved down by 4, to end at 0.
    EXPECT_EQ(GetShapes(10), (Rect{-2, -4, 2, 0}));
}

TEST_F(DressUpUnitTest, NoMoreItemsAreSavedThanTheCountCanTell)
{
    PutItem(2, sampledata::ItemFile{});
    // A count of one byte can tell 255 at most, and the save must still read back to its exact
    // end.
    for (int i = 0; i < 300; ++i)
        m_unit.AddItem(2);
    EXPECT_EQ(Restore(Save()), std::pair(true, true));
}

TEST_F(DressUpUnitTest, DamagedUnitsDoNoHarm)
{
    m_file.corrections[Arm][{0, 0}] = {1, 2, 3, 4};
    Load();
    m_unit.SetPartPattern(Eyes, 1);
    ReadDamaged(
        Save(),
        [&](const Bytes& bytes) {
            Restore(bytes);
            m_unit.Update(1);
            Draw(256, 256, 0, DrawMode::Normal, 256, 1, DrawMode::ColorHalf, 0);
        },
        500);
}

} // namespace
