/*
 * Checks motions from single tracks up to a whole model: how values move between keys, how the
 * file versions are read, and how a pose is blended, scaled and corrected. Tracks are evaluated
 * directly, while the file tests build their bytes by hand for each version. The model tests
 * change keys of a small standing figure, load or play it, and compare the parts' places.
 * SetMotion does more than store the motion: it also adapts it to the model, so the same motion
 * can give other values afterwards.
 */
#include "Damage.h"
#include "dressup/model/SmallModel.h"

namespace
{

using KeyField::All;

MotionTrack Track(std::initializer_list<std::pair<int, MOTIONKEY>> keys)
{
    MotionTrack track;
    for (const auto& [time, key] : keys)
        track.At(time).layers = {key};
    return track;
}

TEST(MotionTrackTest, EachFieldMovesTowardsTheNextKeyThatSetsIt)
{
    // The shared last key puts x at 100 at time 10, so a plain move from 0 gives ten times the
    // time.
    const MOTIONKEY end{.mask = All, .x = 100};
    // A field passes over keys that do not set it: with only Y set at 4, x is still 60 at 6. A
    // field never set before starts from 0 at time 0, giving 50 at 5 and not 37.5 as from the key
    // at 2. Without tween a value holds, unless its own tween bit is set. A key with an empty mask
    // counts for nothing, not even for its tween flag.
    const struct
    {
        const char* what;
        MotionTrack track;
        std::vector<std::pair<double, float>> xAt;
    } cases[] = {
        {"tween", Track({{0, {.mask = All}}, {10, end}}), {{2.5, 25}, {5, 50}, {10, 100}, {12, 100}}},
        {"no tween", Track({{0, {.mask = All, .tween = false}}, {10, end}}), {{9.99, 0}, {10, 100}}},
        {"tween bit", Track({{0, {.mask = All, .tween = false, .tweenBits = KeyField::X}}, {10, end}}), {{5, 50}}},
        {"other bit", Track({{0, {.mask = All, .tween = false, .tweenBits = KeyField::Y}}, {10, end}}), {{5, 0}}},
        {"never set before", Track({{2, {.mask = KeyField::Pattern}}, {10, end}}), {{5, 50}}},
        {"over a key without it",
         Track({{0, {.mask = All}}, {4, {.mask = KeyField::Y}}, {10, end}}),
         {{2, 20}, {6, 60}}},
        {"only once", Track({{0, {.mask = All}}, {4, {.mask = KeyField::X, .x = 8}}, {10, end}}), {{2, 4}}},
        {"empty record", Track({{0, {.mask = All}}, {4, {.tween = false, .x = 7}}, {10, end}}), {{5, 50}}},
    };
    for (const auto& [what, track, xAt] : cases)
    {
        for (const auto& [time, x] : xAt)
        {
            MOTIONKEY out;
            EXPECT_TRUE(track.Evaluate(out, 0, time));
            EXPECT_FLOAT_EQ(out.x, x) << what << " at " << time;
        }
    }
}

TEST(MotionTrackTest, StepsHoldAndWholeNumbersRoundAwayFromZero)
{
    const MotionTrack track =
        Track({{1, {.mask = All, .pattern = 3}}, {3, {.mask = All, .angle = -5, .alpha = 251, .pattern = 4}}});
    MOTIONKEY out;
    // Nothing is given before the first key or for a layer that the track lacks.
    EXPECT_FALSE(track.Evaluate(out, 0, 0.9));
    EXPECT_FALSE(track.Evaluate(out, 1, 2));
    ASSERT_TRUE(track.Evaluate(out, 0, 2));
    // Halfway, the angle -2.5 becomes -3 and the alpha (256 + 251) / 2 = 253.5 becomes 254. The
    // pattern does not blend and stays 3 until the next key.
    EXPECT_EQ(std::tuple(out.angle, out.alpha, out.pattern), std::tuple(-3, 254, 3));
}

class DressUpMotionTest : public SmallModel
{
protected:
    // Bit 13 is the shape that the tests ask for as number 13.
    static Bytes BodyShape(int width) { return Join(1 << 13, Word(0), Word(0), 0, -10, width, 0, 0, 0); }

    // Keys at 9 and 4, in that order; column 1 has x 7, y 8, angle 1, zoom 2 x 3, alpha 99, pattern 5, priority 6.
    static Bytes MakeFile(int version)
    {
        // Each limit is the version in which a field changes or first appears: alpha from 0x102,
        // places as floats from 0x111 and tween bits from 0x121.
        const Bytes place = version < 0x111 ? Join(7, 8) : Join(7.0f, 8.0f);
        const Bytes fields = Join(place, 1, 2, 3, version < 0x102 ? Bytes() : Join(Word(99)), 5, 6,
                                  version < 0x121 ? Bytes() : Join(KeyField::Y), Word(0b0011));
        // From 0x110 on the file goes column by column, and the bodies follow in a list of their
        // own with keys at 4 and 6. Older files go key by key, with the records of the columns
        // inside each key.
        if (version >= 0x110)
        {
            const Bytes layers = version < 0x120 ? Join(0x7FF, fields) : Join(0x7FF, fields, 0x7FF, fields);
            return Join(Word(version), 20, Word(2), version < 0x120 ? Bytes() : Join(Byte(2)), 1, 4, layers, 2, 9,
                        layers, 4, layers, 2, 4, BodyShape(30), 6, 0);
        }
        const Bytes skipped = version == 0x101 || version == 0x102 ? Join(2, Bytes(56, 0xEE)) : Bytes();
        // The record for kNoColumn has to be read past without being kept, or the one for column 1
        // behind it would be read wrongly.
        const Bytes records = Join(Byte(2), 0x7FF, kNoColumn, fields, 0x7FF, Word(1), fields);
        const bool hasShapes = version >= 0x104;
        return Join(Word(version), version == 0x102 ? Join(1, "name", 77) : Bytes(),
                    version == 0x105 ? Join(20) : Bytes(), 2, 9, skipped, hasShapes ? Join(0) : Bytes(), records, 4,
                    skipped, hasShapes ? BodyShape(30) : Bytes(), records);
    }

    static constexpr int kVersions[] = {0x100, 0x101, 0x102, 0x103, 0x104, 0x105, 0x110, 0x111, 0x120, 0x121, 0x122};
};

TEST_F(DressUpMotionTest, ReadsEveryVersion)
{
    for (const int version : kVersions)
    {
        SCOPED_TRACE(version);
        const auto motion = LoadMotion(MakeFile(version));
        MOTIONKEY key;
        ASSERT_TRUE(motion->Evaluate(1, key, 0, 9));
        EXPECT_EQ(key, (MOTIONKEY{All, version < 0x110, 7, 8, 1, 2, 3, version < 0x102 ? 256 : 99, 5, 6, true, true,
                                  false, version < 0x121 ? 0 : KeyField::Y}));
        EXPECT_EQ(motion->GetTrackCount(), 2);
        // Before 0x105 the file has no length of its own, and the time of the key read last is
        // taken: 4 here, though a key at 9 comes before it.
        EXPECT_EQ(motion->GetLength(), version < 0x105 ? 4 : 20);
        // Older files keep the order of their keys; newer ones give the sorted times of columns
        // and bodies together, which adds 6.
        EXPECT_EQ(motion->GetKeyTimes(), (version < 0x110 ? std::vector{9, 4} : std::vector{4, 6, 9}));
        EXPECT_EQ(motion->ClampLayer(1), version >= 0x120);
        EXPECT_EQ(motion->ClampLayer(2), 0);
        EXPECT_EQ(motion->GetShapeSet(5, 13).GetWidth(), version < 0x104 ? 0 : 30);
        EXPECT_TRUE(motion->GetShapeSet(3, 13).IsEmpty());
        // Only this version hands the body on to a key without one in these files.
        EXPECT_EQ(motion->GetShapeSet(9, 13).IsValid(), version == 0x110);
    }
}

TEST_F(DressUpMotionTest, OlderFilesCarryTheBodyForwardInAscendingKeys)
{
    const auto motion =
        LoadMotion(Join(Word(0x104), 3, 1, BodyShape(30), Byte(0), 2, 0, Byte(0), 3, BodyShape(12), Byte(0)));
    // The key at 2 has no body and keeps the 30 of the key before it, until the key at 3 brings
    // 12.
    EXPECT_EQ(motion->GetShapeSet(2, 13).GetWidth(), 30);
    EXPECT_EQ(motion->GetShapeSet(3, 13).GetWidth(), 12);
}

TEST_F(DressUpMotionTest, AMissingFileChangesNothingAndAnUnknownOneEmpties)
{
    const auto motion = LoadMotion(MakeFile(0x122));
    EXPECT_FALSE(motion->Load(&m_pack, "missing.mot"));
    EXPECT_EQ(motion->GetLength(), 20);
    // 0x106 lies between known versions, so it shows that versions are not merely compared with a
    // highest one.
    Put("new.mot", Join(Word(0x106), 20));
    EXPECT_FALSE(motion->Load(&m_pack, "new.mot"));
    EXPECT_EQ(motion->GetTrackCount(), 0);
}

TEST_F(DressUpMotionTest, ReadingEndsWithTheDataOrAtANegativeCount)
{
    Bytes cut = MakeFile(0x103);
    // The last three bytes belong to column 1 at key 4. That record is dropped, while the one at
    // key 9, read earlier, stays.
    cut.resize(cut.size() - 3);
    const auto motion = LoadMotion(cut);
    MOTIONKEY key;
    EXPECT_FALSE(motion->Evaluate(1, key, 0, 4));
    EXPECT_TRUE(motion->Evaluate(1, key, 0, 9));
    // The count of keys is far beyond the data, so reading has to stop by itself; the negative
    // count after key 3 ends it and keeps that key.
    EXPECT_EQ(LoadMotion(Join(Word(0x101), 0x7FFFFFFF, 3, -1, Bytes(100)))->GetKeyTimes(), std::vector{3});
}

TEST_F(DressUpMotionTest, DamagedFilesDoNoHarm)
{
    m_file.corrections[Body][{0, 0}] = {1, 2, 300, 300};
    Load();
    const auto target = m_surfaces.Create(64, 64, 0);
    for (const int version : kVersions)
    {
        ReadDamaged(
            MakeFile(version),
            [&](const Bytes& bytes) {
                // No values are compared here; loading, updating and drawing only have to get
                // through whatever the bytes say.
                m_unit.SetMotion(LoadMotion(bytes), true);
                m_unit.Update(5);
                m_unit.Draw(*target, 32, 60, 256, 256, 0, DrawMode::Alpha, 100, 1, DrawMode::ColorHalf, 0);
            },
            40);
    }
}

TEST_F(DressUpMotionTest, TheTwoScalesReachPartsByTheirKind)
{
    Key(Charm).zoomX = Key(Frame).zoomX = Key(Head).zoomX = 100;
    Play();
    // The arm gets both scales: -8 * 3 * 2 = -48, and a zoom of 256 * 6 = 1536. The eyes' zoom is
    // only doubled, the head has 256 in spite of its key, and frame and charm keep the 100 of
    // theirs.
    m_unit.SetMotionRange(3, 2);
    const std::tuple<Column, PointF, int> expected[] = {{Arm, {-48, 0}, 1536},
                                                        {Head, {0, -120}, 256},
                                                        {Eyes, {4, 0}, 512},
                                                        {Frame, {-60, 0}, 100},
                                                        {Charm, {60, 0}, 100}};
    for (const auto& [column, place, zoom] : expected)
    {
        EXPECT_EQ(At(column).GetLocalPosition(), place) << column;
        EXPECT_EQ(At(column).GetZoom().x, zoom) << column;
    }

    // The captured pose is free of them, also of a scale of 0.
    m_unit.ApplyCurrentMotion();
    MOTIONKEY key;
    m_unit.GetMotion()->Evaluate(Arm, key, 0, 0);
    EXPECT_EQ(std::pair(key.x, key.zoomX), std::pair(-8.0f, 256));
    m_unit.SetMotionRange(0, 0);
    m_unit.ApplyCurrentMotion();
    // The key is cleared first so that values of the earlier call cannot pass for new ones.
    m_unit.GetMotion()->Evaluate(Arm, key = {}, 0, 0);
    EXPECT_EQ(std::pair(key.x, key.zoomX), std::pair(0.0f, 0));
}

TEST_F(DressUpMotionTest, ANewMotionStartsFromThePoseAndTurnsTheShortWay)
{
    Key(Arm).angle = 65000;
    Play();
    Key(Arm).angle = 1000;
    m_unit.SetMotion(LoadMotion(m_stand), true);
    EXPECT_EQ(m_unit.GetMotionTime(), 0);
    // A full turn is 65536, so 65000 is the same as -536. From there to 1000 is the short way, and
    // halfway stands (-536 + 1000) / 2 = 232.
    EXPECT_EQ(At(Arm).GetAngle(), -536);
    m_unit.Update(0.5);
    EXPECT_EQ(At(Arm).GetAngle(), 232);
}

TEST_F(DressUpMotionTest, PartsJumpWhereTheyOrTheirParentsChangeThePicture)
{
    // The body's new pattern changes its picture, so blending its place would slide one picture
    // towards the place of another. It and the parts below it hold their old places, while the
    // root above it is halfway at 50.
    Key(Body).pattern = 1;
    Key(Body).x = Key(Arm).x = Key(Tool).x = Key(Root).x = 100;
    Play(0.5);
    EXPECT_EQ(At(Root).GetLocalPosition().x, 50);
    EXPECT_EQ(At(Body).GetLocalPosition().x, 0);
    EXPECT_EQ(At(Arm).GetLocalPosition().x, -8);
    EXPECT_EQ(At(Tool).GetLocalPosition().x, -4);
}

TEST_F(DressUpMotionTest, OlderFilesGetTheirTweenFlagsWithTheFirstCapture)
{
    const auto record = [](int x, int pattern) {
        return Join(Byte(1), 0x7FF, Word(0), x, 0, 0, 256, 256, pattern, 0, Word(1));
    };
    const auto motion = LoadMotion(Join(Word(0x100), 2, 1, record(0, 0), 11, record(100, 1)));
    MOTIONKEY key;
    // Before the motion meets a model it blends evenly, and 6 lies halfway between 1 and 11.
    // SetMotion then finds that the pattern changes and switches the tween off in this same
    // object, so x holds at 0.
    motion->Evaluate(0, key, 0, 6);
    EXPECT_EQ(key.x, 50);
    m_unit.SetMotion(motion, true);
    motion->Evaluate(0, key = {}, 0, 6);
    EXPECT_EQ(key.x, 0);
}

TEST_F(DressUpMotionTest, CorrectionsFollowTheParentAndStayWithOneCopy)
{
    Key(Body, 2).pattern = 3; // variant 1
    Key(Body, 3).flipX = true;
    Key(Arm, 0);
    Key(Body, 0);
    Key(Arm, 2);
    Key(Arm, 3).flipX = true;
    Key(Tool).angle = 0x4000;
    m_file.corrections[Arm] = {{{0, 0}, {5, 1, 512, 128}}, {{1, 0}, {20, 0, 256, 256}}};
    m_file.corrections[Tool] = {{{0, 0}, {10, 0, 512, 256}}};
    Load();

    auto source = LoadMotion(m_stand);
    // Both copies are made before the source goes. Only one is given to the model, which shows
    // that its corrections neither need the source nor reach the other copy.
    const auto mine = std::make_shared<CDressUpMotion>(*source);
    const CDressUpMotion other = *source;
    source.reset();
    m_unit.SetMotion(mine, true);
    mine->BindToUnit(m_unit); // a second binding does not add to the first

    const auto at = [](const CDressUpMotion& motion, Column column, int time) {
        MOTIONKEY key;
        motion.Evaluate(column, key, 0, time);
        return std::tuple(key.x, key.y, key.zoomX, key.zoomY);
    };
    // The arm's bare place is -8. The correction gives -8 + 5 = -3, the body's variant 1 gives -8
    // + 20 = 12, and with both flipped the shift is reversed to -13. The tool is turned by 0x4000,
    // a quarter, so its shift of 10 goes into y and its two zooms change places. Time 0 stays
    // uncorrected.
    EXPECT_EQ(at(*mine, Arm, 1), std::tuple(-3, 1, 512, 128));
    EXPECT_EQ(at(*mine, Arm, 2), std::tuple(12, 0, 256, 256));
    EXPECT_EQ(at(*mine, Arm, 3), std::tuple(-13, 1, 512, 128));
    EXPECT_EQ(at(*mine, Tool, 1), std::tuple(-4, 10, 256, 512));
    EXPECT_EQ(at(*mine, Arm, 0), std::tuple(-8, 0, 256, 256));
    EXPECT_EQ(at(other, Arm, 1), std::tuple(-8, 0, 256, 256));
}

} // namespace
