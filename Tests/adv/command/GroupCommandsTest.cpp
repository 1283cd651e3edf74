/*
 * Checks groups that bring forth moving sprites, and buffers that keep files loaded. Commands
 * write their values, converted to inner units, into records, and live groups and buffers can be
 * built again from these after a load. The tests therefore look at both sides: at the recorded
 * numbers, and at the sprites or held files that follow from them. Many expected counts come from
 * one birth a frame and a known speed, so a change to LetFall changes the numbers in several
 * tests.
 */
#include "adv/scene/BufferObject.h"
#include "adv/scene/ObjectGroupRecord.h"
#include "adv/scene/ScriptObject.h"
#include "adv/scene/ScriptObjectGroup.h"
#include "adv/scene/stand/StandFixture.h"
#include "base/Random.h"
#include "game/SceneSteps.h"

namespace
{

// The dolls of the stands fall as sprites.
class GroupCommands : public StandFixture
{
protected:
    // Group 0 exists before each test, with animations 0 to 1 to draw from, but it has no interval
    // yet and so brings forth nothing.
    GroupCommands() { Call("CreateObjectGroup", {0, "Doll.spm", 0, 1, 0}); }

    static const std::vector<TObjectPointer<CScriptObject>>& GetSprites() { return FindObjectGroup(0)->GetSprites(); }

    // One in every frame, from the top edge at two pixels a frame.
    static void LetFall()
    {
        // An interval of 1 is less than a frame and counts as one frame; a speed of 200 is two
        // pixels, and 90 degrees points down.
        Call("SetObjectGroupInterval", {0, 1, 1});
        Call("SetObjectGroupArea", {0, 0, 0, 320, 0});
        Call("SetObjectGroupVector", {0, 200, 200, 90, 90});
    }
};

using BufferCommands = StandFixture;

} // namespace

// Percentages become 256ths: a speed of -50 is -50 * 256 / 100 = -128, and a zoom of -1 is cut
// from -2.56 to -2. A full circle is 65536, so 90 degrees are 16384, while rotation speed counts
// hundredths of a degree and 100 gives 182. Intervals are hundredths of a second, turned into
// frames at 60 a second: 200 gives 120. A shake period of 0 becomes 1, and the unknown draw mode 7
// becomes 0.
TEST_F(GroupCommands, RecordTheirValuesInTheGroupsUnits)
{
    const struct
    {
        const char* command;
        std::vector<ScriptValue> arguments;
        std::vector<std::pair<const char*, int>> record;
    } cases[] = {
        {"SetObjectGroupInterval", {7, 1, 200}, {{key::MinInterval, 1}, {key::MaxInterval, 120}}},
        {"SetObjectGroupArea", {7, 1, 2, 3, 4}, {{key::MinAppearY, 2}, {key::MaxAppearX, 3}}},
        {"SetObjectGroupSpeed",
         {7, -50, 100, 0, 300},
         {{key::MinSpeedX, -128}, {key::MaxSpeedX, 256}, {key::MaxSpeedY, 768}}},
        {"SetObjectGroupVector",
         {7, 0, 50, 90, 180},
         {{key::MaxSpeed, 128}, {key::MinMoveAngle, 16384}, {key::MaxMoveAngle, 32768}}},
        {"SetObjectGroupZoom", {7, 150, 200, -1, -1}, {{key::MinZoomX, 384}, {key::MinZoomY, -2}}},
        {"SetObjectGroupRotateSpeed", {7, 0, 100}, {{key::MaxRotateSpeed, 182}}},
        {"SetObjectGroupShake", {7, 4, 9, 0}, {{key::ShakeValue, 9}, {key::ShakePeriod, 1}}},
        {"SetObjectGroupDrawMode", {7, 0, 4, 50, 1}, {{key::DrawMode, 256}, {key::DrawParameter, 128}}},
        {"SetObjectGroupDrawMode", {7, 0, 7, 50}, {{key::DrawMode, 0}}},
    };
    for (const auto& [command, arguments, record] : cases)
    {
        Call(command, arguments);
        for (const auto& [name, value] : record)
            EXPECT_EQ(GetObjectGroupMap(0, 7).GetInt(name, -999), value) << command;
    }
    // Group 7 was never created. Its record alone makes the command answer 1, though no live group
    // stands behind it.
    EXPECT_EQ(Call("IsObjectGroup", {7}), 1);
    EXPECT_FALSE(FindObjectGroup(7));
}

TEST_F(GroupCommands, ASpriteDrawsItsValuesInAFixedOrder)
{
    Call("SetObjectGroupArea", {0, 10, 20, 110, 70});
    Call("SetObjectGroupVector", {0, 100, 200, 0, 90});
    Call("SetObjectGroupSpeed", {0, -100, 0, 0, 100});
    Call("SetObjectGroupZoom", {0, 50, 150, -1, -1});
    Call("SetObjectGroupRotate", {0, 0, 45});
    Call("SetObjectGroupRotateSpeed", {0, -100, 100});
    Call("SetObjectGroupDrawMode", {0, 0, 4, 50});
    Run(5);
    ASSERT_TRUE(GetSprites().empty()) << "nothing comes without an interval";

    // Two engines with the same seed give the same numbers, so the twin foretells each draw as
    // long as the test asks in the same order and with the same ranges as the group. One draw more
    // or less shifts the ones after it.
    g_randomEngine.Seed(5);
    RandomEngine same(5);
    Call("SetObjectGroupInterval", {0, 5, 10});
    // The interval 5 to 10 is 3 to 6 frames. The first draw is the wait before the first sprite.
    Run(same.Between(3, 6));
    ASSERT_EQ(GetSprites().size(), 1u);
    const CScriptObject& sprite = *GetSprites()[0];
    // The group draws the wait for its next sprite before the values of this one, so the twin has
    // to use up that draw too.
    same.Between(3, 6);
    EXPECT_EQ(sprite.GetX(), same.Between(10, 110));
    EXPECT_EQ(sprite.GetY(), same.Between(20, 70));
    EXPECT_EQ(sprite.m_nAnime, same.Between(0, 1));
    using enum ActionTrack;
    // The order of the rows is the order of the draws. The ranges are in inner units, such as 45
    // degrees as 8192.
    const std::tuple<ActionTrack, int, int> draws[] = {
        {VectorSpeed, 256, 512}, {VectorAngle, 0, 16384}, {SpeedX, -256, 0},      {SpeedY, 0, 256},
        {ZoomX, 128, 384},       {Angle, 0, 8192},        {AngleSpeed, -182, 182}};
    for (const auto& [track, min, max] : draws)
        EXPECT_EQ(sprite.GetValue(track), same.Between(min, max)) << static_cast<int>(track);
    // A vertical zoom of -1 follows the horizontal one and takes no draw of its own.
    EXPECT_EQ(sprite.GetValue(ZoomY), sprite.GetValue(ZoomX));
    EXPECT_EQ(sprite.m_nDrawMode, DrawMode::Add);
    EXPECT_EQ(sprite.GetValue(Fade), 128);
}

// With a birth in every frame, 300 frames would leave 300 sprites if none went; about 100 are left
// of those that stay where they are.
TEST_F(GroupCommands, SpritesGoWhenTheyLeaveOrHaveFaded)
{
    Call("SetObjectGroupInterval", {0, 1, 1});
    Run(300);
    EXPECT_NEAR(GetSprites().size(), 100, 1) << "those that stand still";
    Call("SetObjectGroupVector", {0, -100, 0, 0, 0});
    Run(300);
    EXPECT_NEAR(GetSprites().size(), 100, 1) << "those that draw no speed among others";

    // The same number again replaces the group, together with its sprites and settings.
    Call("CreateObjectGroup", {0, "Doll.spm", 0, 0, 0});
    Call("SetObjectGroupInterval", {0, 1, 1});
    Call("SetObjectGroupArea", {0, 0, 0, 320, 0});
    Call("SetObjectGroupSpeed", {0, 0, 0, 200, 200});
    Call("SetObjectGroupClip", {0, 0, 0, 400, 60});
    Run(300);
    // The clip is 60 pixels high and a sprite falls two a frame, so about 60 / 2 = 30 are alive at
    // once. The tolerance covers the one that is just coming or going.
    EXPECT_NEAR(GetSprites().size(), 30, 1);
    EXPECT_EQ(See(160, 170), 0xFFFFFFu) << "the group before it has gone";

    Call("SetObjectGroupInterval", {0, 0, 0});
    // Without an interval no sprite follows, and 40 frames are more than the 30 that the youngest
    // needs to leave.
    Run(40);
    EXPECT_TRUE(GetSprites().empty());
}

// The draw mode fills the group at once, without a frame having run: 140 sprites, two pixels
// apart, with the oldest in front at 140 * 2 = 280. Its time of 50 is 30 frames, so the wait still
// holds after 29 and ends with the next.
TEST_F(GroupCommands, ADrawModeFillsTheScreenAndCanBeWaitedFor)
{
    LetFall();
    Call("SetObjectGroupDrawMode", {0, 50, 3, 40, 1});
    EXPECT_EQ(GetSprites().size(), 140u);
    EXPECT_EQ(GetSprites().front()->GetY(), 280);
    EXPECT_EQ(TakeWait(), WaitWord::ScriptObjectGroup);
    Flush();
    Run(29);
    EXPECT_FALSE(HasGroupWaitEnded());
    Run(1);
    EXPECT_TRUE(HasGroupWaitEnded());
}

TEST_F(GroupCommands, AStoppedGroupComesBackFullAndStopped)
{
    LetFall();
    Call("SetObjectGroupDrawMode", {0, 0, 3, 50});
    Call("SetObjectsStop", {1});
    // This pointer turns null when its sprite is destroyed, which shows below that rebuilding
    // makes new sprites instead of keeping the old ones.
    const TObjectPointer<CScriptObject> first = GetSprites().front();
    Run(10);
    ASSERT_TRUE(first);

    RebuildObjectGroups();
    EXPECT_FALSE(first);
    Run(10);
    ASSERT_EQ(GetSprites().size(), 140u);
    // The youngest has made a single step. It would be further down if the ten frames since the
    // rebuilding had moved it.
    EXPECT_EQ(GetSprites().back()->GetY(), 2);
    EXPECT_EQ(GetSprites().back()->GetValue(ActionTrack::Fade), 128);
    Call("SetObjectsStop", {0});
    Run(1);
    // The sprite at 280 leaves in this frame and the one behind it moves from 278 to 280, so the
    // front looks unchanged.
    EXPECT_EQ(GetSprites().front()->GetY(), 280);
}

// Filling cannot go on until the first sprite leaves: at about a hundredth of a pixel a frame, 320
// pixels would take some 32000 frames. With a birth every 60 frames it ends at 60 sprites.
TEST_F(GroupCommands, WhatNeverLeavesOrCannotBeSeenHoldsNobodyUp)
{
    Call("SetObjectGroupInterval", {0, 100, 100});
    Call("SetObjectGroupArea", {0, 0, 0, 0, 0});
    Call("SetObjectGroupSpeed", {0, 1, 1, 0, 0});
    Call("SetObjectGroupDrawMode", {0, 0, 3, 100});
    EXPECT_EQ(GetSprites().size(), 60u);

    // Neither a missing file nor an animation that the file lacks gives a sprite, and the fill
    // must still come to an end.
    for (const auto& [file, anime] : {std::pair{"Missing.spm", 0}, {"Doll.spm", 9}})
    {
        Call("CreateObjectGroup", {0, file, anime, anime, 0});
        LetFall();
        Call("SetObjectGroupDrawMode", {0, 0, 3, 100});
        Run(3);
        EXPECT_TRUE(GetSprites().empty());
    }
}

// Each plane numbers its own groups, so both planes have a group 0 here. The -1 takes those of the
// selected plane.
TEST_F(GroupCommands, DeletingAllLeavesOtherPlanesAlone)
{
    Call("SelectPlane", {1});
    Call("CreateObjectGroup", {0, "Doll.spm"});
    LetFall();
    Call("SelectPlane", {0});
    Call("DelObjectGroup", {-1});
    EXPECT_FALSE(FindObjectGroup(0) || Call("IsObjectGroup", {0}));
    Run(3);
    Call("SelectPlane", {1});
    EXPECT_EQ(Call("IsObjectGroup", {0}), 1);
    EXPECT_EQ(GetSprites().at(0)->m_nPlane, 1);
}

TEST_F(BufferCommands, KeepTheirFilesLoadedUntilTheyAreDeleted)
{
    AddFlat("Ring.wav", 100, 1000);
    AddPicture("Sky.png", 4, 4, [](int, int) { return 0xFF0000FF; });
    // A visual on the screen could hold White.png itself, and then the second case would pass
    // without a buffer.
    Call("DelVisual");
    const struct
    {
        const char* command;
        std::vector<ScriptValue> arguments;
        std::function<bool()> canLoad;
    } cases[] = {
        {"CreateBuffer", {3, "Sky.png"}, [] { return bool(LoadSurfaceByName("Sky.png", SurfaceType::Texture)); }},
        {"CreateBufferVisual", {3, 0}, [] { return bool(LoadSurfaceByName("White.png", SurfaceType::Texture)); }},
        {"CreateBufferAnimeFile",
         {3, "Doll.spm", 30, 99},
         [] { return bool(LoadSurfaceByName("Doll.png", SurfaceType::Texture)); }},
        {"CreateBufferStand", {3, Smile}, [] { return bool(LoadAnimeShared("Doll.spm")); }},
        {"CreateBufferWave", {3, "Ring"}, [] { return bool(LoadWaveShared("Ring.wav")); }},
    };
    // With the files out of reach and the caches swept, only what is held can be had.
    const auto isHeld = [this](const std::function<bool()>& canLoad) {
        Flush();
        g_contentPack->Reset();
        g_surfaceManager->Purge();
        g_waveManager->ReleaseIdle();
        // Has to be tried before the content opens again, because afterwards the file could simply
        // be read from the folder.
        const bool held = canLoad();
        OpenContent();
        return held;
    };
    for (const auto& [command, arguments, canLoad] : cases)
    {
        Call(command, arguments);
        EXPECT_TRUE(isHeld(canLoad)) << command;
        // Releasing drops the files but leaves the records, from which RebuildBuffers loads them
        // again.
        ReleaseBuffers({});
        EXPECT_FALSE(isHeld(canLoad)) << command;
        RebuildBuffers();
        EXPECT_TRUE(isHeld(canLoad)) << command << " after a load";
        Call("CreateBufferVisual", {3, 99});
        EXPECT_FALSE(isHeld(canLoad)) << command << " replaced";
    }

    Call("CreateBufferAnimeFile", {4, "Doll.spm", -1, -2});
    EXPECT_FALSE(isHeld(cases[2].canLoad));
    Call("CreateBufferAnimeFile", {4, "Doll.spm", -2, -7});
    EXPECT_TRUE(isHeld(cases[2].canLoad));
    // Buffer 3 was last filled with visual 99 and stays valid until the -1 deletes the buffers of
    // all numbers, buffer 4 included.
    EXPECT_EQ(Call("IsBufferValid", {3}), 1);
    Call("DelBuffer", {-1});
    EXPECT_EQ(Call("IsBufferValid", {3}), 0);
    EXPECT_FALSE(isHeld(cases[2].canLoad));
}
