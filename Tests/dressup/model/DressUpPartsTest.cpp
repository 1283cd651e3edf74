/*
 * Checks the type table, single parts, items and the item list against figures worked out by hand
 * from the small model. A test changes a key, a table or a file, then reads positions, patterns,
 * priorities or attributes back from the unit's parts or from loose parts that Make builds beside
 * the unit. The table and the item list are reached through global functions, so a test that loads
 * its own replaces what the fixture set up.
 */
#include "Damage.h"
#include "dressup/model/SmallModel.h"

namespace
{

class DressUpPartsTest : public SmallModel
{
protected:
    CDressUpParts& Make(const sampledata::SpriteFile& file)
    {
        Put("made.prt", file.Write());
        m_made.push_back(std::make_unique<CDressUpParts>(&m_surfaces));
        m_made.back()->Load(&m_pack, "made.prt");
        return *m_made.back();
    }

    // Held by pointer, so that a reference from Make stays good when a second call makes the
    // vector grow.
    std::vector<std::unique_ptr<CDressUpParts>> m_made;
};

TEST_F(DressUpPartsTest, TheTableAnswersNoneOutsideItself)
{
    const CModelTypeManager& types = GetModelTypeManager();
    EXPECT_EQ(types.FindPart(0, PartKind::Locator), Frame);
    EXPECT_EQ(types.FindPart(1, 0), kNoColumn);
    EXPECT_EQ(types.GetParent(0, 8), kNoColumn);
    EXPECT_EQ(types.GetPartId(1, 0), 0);
    EXPECT_TRUE(types.IsUnderMarker(Eyes, 0));
    EXPECT_FALSE(types.IsUnderMarker(Arm, 0));
    EXPECT_FALSE(GetModelTypeManager().Load(&m_pack, "missing.mtp"));
    EXPECT_EQ(types.GetPartCount(0), 8);

    SetTypes({{kNoColumn, 0, {10, 11, 12, 13, 14}}});
    // Draw orders repeat every five patterns: 7 % 5 = 2 picks the 12. A negative pattern answers
    // 0.
    EXPECT_EQ(types.GetDrawOrder(0, 0, 7), 12);
    EXPECT_EQ(types.GetDrawOrder(0, 0, -1), 0);
}

TEST_F(DressUpPartsTest, ParentsInACircleAndDamagedTablesDoNoHarm)
{
    // Root hangs under the arm, the body under Root and the arm under the body. The head is its
    // own parent, and the last column names one that does not exist. The ring is cut at exactly
    // one link, so one of its three parts has no parent.
    const std::vector<sampledata::ModelColumn> circle = {
        {Arm, 0, {0}}, {Root, 0, {0}}, {Body, 0, {0}}, {Head, 0, {0}}, {99, 2, {}}};
    SetTypes(circle);
    EXPECT_FALSE(GetModelTypeManager().IsUnderMarker(Arm, 0));
    EXPECT_TRUE(Load());
    EXPECT_EQ(At(Head).GetParent(), nullptr);
    EXPECT_EQ(!At(Root).GetParent() + !At(Body).GetParent() + !At(Arm).GetParent(), 1);

    ReadDamaged(
        sampledata::WriteModelTypes({circle}),
        [&](const Bytes& bytes) {
            Put("types.mtp", bytes);
            GetModelTypeManager().Load(&m_pack, "types.mtp");
            m_unit.Reload();
            m_unit.SetFacing(true);
            Play();
        },
        150);
}

TEST_F(DressUpPartsTest, ARowHasNoMoreColumnsThanAnyBody)
{
    // The reader has to pass over the columns that it drops, or the second row's 7 would not be
    // found.
    const std::vector<sampledata::ModelColumn> damaged(65000, {Root, 0, {0}});
    Put("types.mtp", sampledata::WriteModelTypes({damaged, {{kNoColumn, 0, {7}}}}));
    GetModelTypeManager().Load(&m_pack, "types.mtp");
    EXPECT_LE(GetModelTypeManager().GetPartCount(0), 1024);
    EXPECT_EQ(GetModelTypeManager().GetDrawOrder(1, 0, 0), 7);
    EXPECT_TRUE(Load());
}

TEST_F(DressUpPartsTest, ChildrenTurnAndMirrorWithTheirParents)
{
    Key(Body).angle = 0x4000;
    Key(Arm).angle = 0x4000;
    Play();
    // A full turn is 0x10000, so 0x4000 is a quarter. The arm's offset (-8, 0) turns to (0, -8),
    // which from the body at (0, -20) gives (0, -28). The frame's (-10, 0) turns twice, to (10,
    // 0). Facing then negates x.
    EXPECT_EQ(At(Arm).GetPosition(), (PointF{0, -28}));
    EXPECT_EQ(At(Frame).GetPosition(), (PointF{10, -28}));
    m_unit.SetFacing(true);
    EXPECT_EQ(At(Frame).GetPosition(), (PointF{-10, -28}));
    EXPECT_EQ(At(Arm).GetDerivedAngle(), -0x8000);
    EXPECT_EQ(At(Arm).GetFlipFlags(), DrawMode::MirrorX);
}

TEST_F(DressUpPartsTest, PartsZoomAndTurnAboutTheirPivots)
{
    sampledata::SpriteFile file = Part(Arm, kRed);
    file.patterns[0].m_shapes[26] = Box(10, 20, 12, 22);
    CDressUpParts& zoomed = Make(file);
    zoomed.SetZoom(512, 512, true);
    EXPECT_EQ(zoomed.GetPosition(), PointF{});
    zoomed.SetParent(&At(Root), true);
    // The pivot is the box's top left corner, (10, 20). Doubled it would move to (20, 40), so the
    // part shifts by (-10, -20) to hold it still. Without a parent the zoom left the position
    // alone.
    EXPECT_EQ(zoomed.GetPosition(), (PointF{-10, -20}));

    // Shape 27 is the pivot for turning: a quarter turn takes (10, 20) to (-20, 10), and the shift
    // back is (30, 10).
    std::swap(file.patterns[0].m_shapes[26], file.patterns[0].m_shapes[27]);
    CDressUpParts& turned = Make(file);
    turned.SetAngle(0x4000, true);
    EXPECT_EQ(turned.GetPosition(), (PointF{30, 10}));
}

TEST_F(DressUpPartsTest, PatternsAreGroupsOfVariants)
{
    At(Eyes).SetPattern(12, true);
    // Groups hold five patterns. Pattern 12 is variant 2 of its group, and 7 lies in the group
    // that starts at 5, so the result is 5 + 2. From 10000 on the default part is shown, here its
    // frame 7.
    At(Eyes).SetPatternGroup(7);
    EXPECT_EQ(At(Eyes).GetPattern(), 7);
    At(Eyes).SetPatternGroup(10005);
    EXPECT_EQ(std::pair(At(Eyes).GetPattern(), At(Eyes).GetPatternFrame()), std::pair(10007, 7));
    At(Body).SetPattern(10005, true); // only eyes have default patterns
    EXPECT_EQ(At(Body).GetPattern(), 1);
}

TEST_F(DressUpPartsTest, AnimationsLoopAndTheSameNumberDoesNotRestartThem)
{
    sampledata::SpriteFile file = Part(Arm, kRed, 2);
    // A frame lasts its number plus one: two units for the first, one for the second. In steps of
    // 0.5 the second shows at 2.0 and 2.5, and again at 5.0.
    file.sequences[0].m_frames = {{{0}, 1}, {{1}, 0}};
    CDressUpParts& part = Make(file);
    std::vector<int> shown;
    for (int step = 0; step < 10; ++step)
    {
        part.SetPattern(0, true);
        part.Advance(0.5);
        shown.push_back(part.GetPatternFrame());
    }
    EXPECT_EQ(shown, (std::vector{0, 0, 0, 1, 1, 0, 0, 0, 0, 1}));
}

TEST_F(DressUpPartsTest, AnOverlayFollowsItsPartAndLiesByTheColumnsThatItNames)
{
    sampledata::SpriteFile file = Part(Body, kBlue, 2, 2990);
    file.patterns[1].m_nPart[0] = Arm;
    file.patterns[1].m_nPart[1] = Head;
    file.isRaised = true;
    CDressUpParts& overlay = Make(file);
    overlay.SetParent(&At(Body), true);
    overlay.AttachChild(1, 0, &At(Arm), true);
    overlay.AttachChild(1, 1, &At(Head), true);
    EXPECT_EQ(overlay.GetPriority(), 10060);

    // Pattern 1 is the one that names the arm and the head, and with it the priority rises. The
    // key's 10000 is what the body had before.
    Key(Body) = {.mask = KeyField::All, .zoomX = 300, .alpha = 90, .pattern = 1, .priority = 10000, .flipY = true};
    Play();
    EXPECT_EQ(overlay.GetPriority(), 30060);
    EXPECT_EQ(std::tuple(overlay.GetPattern(), overlay.GetZoom().x, overlay.GetAlpha(), overlay.IsFlippedY()),
              std::tuple(1, 300, 90, true));
    EXPECT_EQ(At(Arm).GetAlpha(), 256);

    m_unit.Reset(); // the overlay outlives all that it points at
    overlay.UpdatePosition();
    EXPECT_EQ(overlay.GetParent(), nullptr);
}

TEST_F(DressUpPartsTest, CornersEncloseWhatIsOpaque)
{
    m_unit.SetFacing(true);
    EXPECT_EQ(At(Arm).GetCorners(), (PartCorners{{{13, -25}, {3, -25}, {3, -15}, {13, -15}}}));
    m_unit.SetFacing(false);
    // A locator answers the ends of a cross instead, 65536 away from (-18, -20) on each side.
    EXPECT_EQ(At(Frame).GetCorners(), (PartCorners{{{-65554, -20}, {65518, -20}, {-18, -65556}, {-18, 65516}}}));
    EXPECT_EQ(At(Charm).GetCorners(), PartCorners{});

    Point topLeft, bottomRight;
    m_unit.GetMarkerPoints(&topLeft, nullptr, &bottomRight, nullptr);
    EXPECT_EQ(std::pair(topLeft, bottomRight), std::pair(Point{-5, -45}, Point{5, -35}));
}

TEST_F(DressUpPartsTest, ItemFilesOfEveryVersion)
{
    for (const auto& [version, unused] : {std::pair{0x100, 8}, {0x101, 4}, {0x102, 0}})
    {
        const Bytes words = version < 0x102 ? Join("old", 1) : Join(11, Byte(0), 12, Byte(3));
        // Each part name is followed by 8, 4 or no bytes that are passed over, then by its kind.
        // The missing part keeps its place, so the arm is part 1. The 36 zero bytes are values 0
        // to 8, which makes the 15 value 9. 0xF8000001 sets slots 0 and 27 to 31.
        PutItem(7, Join(Word(version), "a", "b", "c", "d", 1, Byte(2), 3, Byte(0), Byte(2), "missing.prt",
                        Bytes(unused, 9), Byte(1), "arm.prt", Bytes(unused, 9), Byte(2), Word(-4), words, 5, Bytes(36),
                        15, 0xF8000001, 0x80000000));
        CDressUpItem item(&m_surfaces);
        ASSERT_TRUE(item.LoadById(&m_pack, 7));
        EXPECT_FALSE(item.LoadById(&m_pack, 8));
        EXPECT_EQ(item.GetId(), 7);
        EXPECT_EQ(item.GetDescription().texts[3], "d");
        EXPECT_EQ(item.GetPart(0)->GetColumn(), kNoColumn);
        EXPECT_EQ(std::pair(item.GetPart(1)->GetColumn(), item.GetPartKind(1)), std::pair(Word(Arm), 2));
        EXPECT_EQ(item.GetPart(2), nullptr);
        const CDressUpItem::Attributes& kept = item.GetAttributes();
        EXPECT_EQ(std::tuple(kept.modelValue, kept.words[1], kept.wordFlags[1], kept.values[9]),
                  version < 0x102 ? std::tuple(-4, int(0xFF3040A0), 1, 15) : std::tuple(-4, 12, 3, 15));
        EXPECT_TRUE(item.TakesSlot(0) && item.TakesSlot(27) && !item.TakesSlot(1) && item.HidesColumn(31));
    }
}

TEST_F(DressUpPartsTest, TheLastNameOfAnIdWins)
{
    // The list ends in the middle of an id, which must not become an entry. It replaces the
    // fixture's list, so kBodyItem is gone too.
    Put("ItemList.dat", Join(3, "first", 4, "other", 3, "second", Word(5)));
    ASSERT_TRUE(LoadItemList(&m_pack));
    EXPECT_EQ(FindItemFileName(3), "second");
    EXPECT_EQ(FindItemFileName(5), "");
    EXPECT_EQ(FindItemFileName(kBodyItem), "");
}

TEST_F(DressUpPartsTest, DamagedItemsAndPartsDoNoHarm)
{
    const auto target = m_surfaces.Create(64, 64, 0);
    const auto wear = [&] {
        m_unit.AddItem(2);
        m_unit.Update(1);
        m_unit.Draw(*target, 32, 60);
        m_unit.RemoveItem(2);
    };
    const sampledata::ItemFile item{"", {{"arm.prt"}, {"damaged.prt"}}, 2, 4};
    PutItem(2, item);
    ReadDamaged(
        Part(Body, kBlue, 2, 2990).Write(), [&](const Bytes& bytes) { Put("damaged.prt", bytes), wear(); }, 300);
    // The name is the one that PutItem gave to item 2, so the damaged bytes are what the list
    // leads to.
    ReadDamaged(
        item.Write(), [&](const Bytes& bytes) { Put("item2.itm", bytes), wear(); }, 200);
}

} // namespace
