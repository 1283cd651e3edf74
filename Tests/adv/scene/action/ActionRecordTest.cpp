/*
 * Checks that an action written into a record can be rebuilt from it on a fresh object.
 * RecordAction turns a command's script values into the object's units, stores what has to last in
 * a CMapData and gives back the arguments; StartAction carries those out on a live object, while
 * ApplyRecord sets up a second object from the map alone. The tests compare such pairs, the stored
 * numbers, and what a record leaves untouched.
 */
#include "adv/scene/action/ActionScene.h"

#include "adv/scene/action/ActionCommands.h"
#include "adv/scene/action/ActionRecord.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/StoryCommandList.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace
{

using ActionRecord = ActionScene;

std::vector<int> GetValues(const CActionObject& object)
{
    std::vector<int> values;
    for (int track = 0; track < static_cast<int>(ActionTrack::Count); ++track)
        values.push_back(object.GetValue(static_cast<ActionTrack>(track)));
    return values;
}

} // namespace

TEST_F(ActionRecord, BringsBackWhatEveryCommandDid)
{
    for (const ActionCommand& command : kActionCommands)
    {
        // IsPair counts as 0 or 1 here, so a pair is tried under two neighbouring ids.
        for (int id = command.object; id <= command.object + command.IsPair(); ++id)
        {
            // The values run 7, 8, 9 and so on, so that swapped arguments show; a leading time
            // becomes 0 to let the change happen at once.
            std::vector<int> given(command.CountValues());
            std::iota(given.begin(), given.end(), 7);
            if (command.time != ActionTime::Without)
                given[0] = 0;

            CMapData record;
            CActionObject& live = AddField(0, 0, 32, 32);
            CActionObject& restored = AddField(0, 0, 32, 32);
            const std::vector<int> untouched = GetValues(live);
            StartAction(live, RecordAction(record, id, given), false);
            // Without this check two objects that both did nothing would agree below. A shake is
            // let off, as its tracks may still read the same at the start.
            EXPECT_TRUE(GetValues(live) != untouched || command.group == ActionGroup::Shake) << id;
            ApplyRecord(restored, record);
            // Several frames are compared, since two objects could match at first and then run on
            // differently.
            for (int frame = 0; frame < 5; ++frame)
            {
                EXPECT_EQ(GetValues(restored), GetValues(live)) << id;
                EXPECT_EQ(restored.IsActive(command.group), live.IsActive(command.group)) << id;
                EXPECT_EQ(restored.GetDestRect(0, 0, true), live.GetDestRect(0, 0, true)) << id;
                RunFrames(1);
            }
        }
    }
}

TEST_F(ActionRecord, TakesWhatScriptsPass)
{
    for (const ActionCommand& command : kActionCommands)
    {
        for (const int id : {command.object, command.stand})
        {
            if (id < 0)
                continue;
            const auto info = std::find_if(std::begin(kStoryCommands), std::end(kStoryCommands),
                                           [id](const CommandInfo& known) { return known.id == id; });
            // A command with a time takes one kind more: with three values, the time among them,
            // it needs 1 + 3 + 2 = 6.
            const std::size_t flags = command.time == ActionTime::Without ? 1 : 2;
            EXPECT_EQ(info->GetKinds().size(), 1 + command.CountValues() + flags) << info->name;
        }
    }
}

TEST_F(ActionRecord, TurnsUnitsIntoThoseOfTheObject)
{
    struct Row
    {
        int command;
        std::vector<int> values;
        key::Key key;
        int recorded;
        ActionArguments arguments;
    };
    // Times are hundredths of a second and become frames, 100 to 60; percentages become parts of
    // 256, cut off, so 10 gives 25. A full turn is 65536, so 90 degrees give 16384. In 308 the two
    // middle values change places, and in 303 the bits above the time become an argument of their
    // own.
    const Row rows[] = {
        {303, {0x20000 + 50, 10, -20}, key::Y, -20, {30, 0x20000, 10, -20}},
        {306, {1, 50}, key::ViewZoom, 128, {1, 0, 128}},
        {308, {100, 10, 20, 30, 40}, key::CycleZoomStartY, 51, {60, 25, 76, 51, 102}},
        {309, {0, 90}, key::Angle, 16384, {0, 0, 16384}},
        {310, {0, -100}, key::RotateSpeed, -182, {0, 0, -182}},
        {315, {100, 4, 8, 10}, key::ShakeValue, 0, {60, 4, 8, 6}},
        {315, {0, 4, 8, -1}, key::ShakeValue, 8, {0, 4, 8, 0}},
        {317, {0, 5, 6, 7}, key::RasterType, 1, {0, 0, 1, 5, 6, 7}},
        {324, {0, 6, 100}, key::DrawMode, 0x100000, {0, 0, 0x100000, 256}},
        {324, {0, 7, 100}, key::DrawMode, 0, {0, 0, 0, 256}},
    };
    for (const Row& row : rows)
    {
        CMapData record;
        EXPECT_EQ(RecordAction(record, row.command, row.values).arguments, row.arguments) << row.command;
        EXPECT_EQ(record.GetInt(row.key, -1), row.recorded) << row.command;
    }
}

TEST_F(ActionRecord, ForgetsWhatAnActionEnds)
{
    CMapData record;
    // The orders share one record, so a later one has to clear out what it ends.
    const auto order = [&](int command, const std::vector<int>& values) { RecordAction(record, command, values); };
    order(305, {0, 100, 90}); // on its way down
    order(303, {0, 10, 20});  // until it is placed
    order(311, {60, 0, 90});  // swinging
    order(309, {0, 45});      // until it is turned
    CActionObject& restored = AddField(0, 0, 4, 4);
    ApplyRecord(restored, record);
    RunFrames(3);
    // A movement or swing left in the record would show after three frames. The angle is 45
    // degrees, 65536 / 8 = 8192.
    EXPECT_EQ(Point(restored.GetX(), restored.GetY()), Point(10, 20));
    EXPECT_EQ(restored.GetValue(ActionTrack::Angle), 8192);
}

TEST_F(ActionRecord, LeavesAloneWhatItDoesNotHold)
{
    CActionObject& field = AddField(3, 4, 10, 10);
    field.Fade(0, 0, 128, 99);
    field.m_bTileX = true;
    const std::vector<int> values = GetValues(field);
    CMapData record;
    // The middle is worked out from the object's size, 10 / 2 = 5, while the 2 is taken as it
    // stands.
    record.m_mapInt[key::CenterX] = CActionObject::kMiddle;
    record.m_mapInt[key::CenterY] = 2;
    ApplyRecord(field, record);
    EXPECT_EQ(GetValues(field), values);
    EXPECT_TRUE(field.m_bTileX);
    EXPECT_EQ(field.m_zoomCenter, Point(5, 2));

    // As saves were that had no place for the end.
    record.m_mapInt = {{key::BlinkTime, 8}, {key::BlinkStart, 100}};
    // Assigning the whole map dropped the two centre keys, so this record holds nothing but the
    // blink.
    ApplyRecord(field, record);
    RunFrames(4);
    EXPECT_EQ(field.GetValue(ActionTrack::Blink), 8);
}

TEST_F(ActionRecord, HoldsAScriptThatWaits)
{
    CActionObject& field = AddField(0, 0, 4, 4);
    field.Turn(2, 0, 1, 1);
    // The number of a wait counts within its own table: 8 holds for a turning object among
    // kObjectWaits, but not among kStandWaits, where 6 does.
    EXPECT_TRUE(HoldsWait(field, kObjectWaits, 8));
    EXPECT_TRUE(HoldsWait(field, kStandWaits, 6));
    EXPECT_TRUE(HoldsWait(field, kVisualWaits, 0));
    EXPECT_FALSE(HoldsWait(field, kStandWaits, 8));
    EXPECT_FALSE(HoldsWait(field, kStandWaits, 15));
    EXPECT_FALSE(HoldsWait(field, kStandWaits, -1));
}
