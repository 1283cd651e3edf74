/*
 * Builds the sample game and tries its units, motions and items, then checks the pose solver by
 * itself. Each listed unit has to match its height and stand at 0; each motion has to keep the key
 * times of its source and carry a valid body shape at each of them. The items that the tables name
 * all go onto one unit, one after another.
 */
#include "dressup/model/SampleModels.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "sampledata/model/Pose.h"

#include <gtest/gtest.h>
#include <sstream>

namespace
{

TEST(SampleModelsTest, EverybodyLoadsStandsOnTheGroundAndHasABodyInEveryMotion)
{
    SampleModels sample;
    const std::vector<sampledata::MotionSource> motions = sampledata::ReadMotions(sample.sources);
    const std::pair<const char*, int> heights[] = {{"001_SORIHA.unt", 135},
                                                   {"002_URO.unt", 135},
                                                   {"000_DUMMY.unt", 135},
                                                   {"002_EVOL_KNIFE01.unt", 85},
                                                   {"116_NEWWHITEDIRAVI.unt", 225}};
    for (const auto& [name, height] : heights)
    {
        SCOPED_TRACE(name);
        CDressUpUnit unit(&sample.surfaces);
        ASSERT_TRUE(unit.Load(&sample.pack, name));
        // y points down, so the top is the negative height.
        EXPECT_NEAR(unit.GetBounds().top, -height, 8);
        EXPECT_NEAR(unit.GetBounds().bottom, 0, 3);
        for (const sampledata::MotionSource& source : motions)
        {
            CDressUpMotion motion;
            ASSERT_TRUE(motion.Load(&sample.pack, source.fileName));
            EXPECT_EQ(motion.GetKeyTimes(), source.keyTimes) << source.name;
            for (const int time : source.keyTimes)
                EXPECT_TRUE(motion.GetShapeSet(time, ShapeChannel::Body).IsValid()) << source.name;
        }
    }

    // The third column of these tables is the item that shows the row.
    CDressUpUnit unit(&sample.surfaces);
    unit.Load(&sample.pack, "002_MIRUSE.unt");
    for (const char* table : {"Tables/Weapon.tsv", "Tables/DiraviWeapon.tsv", "Tables/Costume.tsv"})
    {
        std::istringstream lines(sample.sources.Read(table));
        for (std::string line; std::getline(lines, line);)
        {
            if (line.starts_with('#') || line.starts_with("name"))
                continue;
            // Finds the second tab and reads from there; stoi skips the tab itself and stops at
            // the end of the number.
            EXPECT_TRUE(unit.AddItem(std::stoi(line.substr(line.find('\t', line.find('\t') + 1))))) << line;
        }
    }
}

TEST(SampleModelsTest, AFootReachesItsPlaceWithTheKneeInFront)
{
    sampledata::Skeleton skeleton;
    skeleton.columns.resize(3);
    skeleton.columns[1].parent = 0;
    skeleton.columns[2].parent = 1;
    skeleton.columns[1].joint = skeleton.columns[2].joint = {0, 10};
    sampledata::Pose pose(skeleton);
    // Holds two pairs of words, which is why Read is called twice.
    const sampledata::SpriteLine line{"here", {"to", "0,10", "at", "0"}};
    sampledata::SpriteWords words(line);
    pose.Read(2, words);
    pose.Read(2, words);

    // A triangle of equal sides.
    const std::vector<MOTIONKEY> keys = pose.Solve();
    // Both bones are 10 long and the foot is put 10 below, so each corner has 60 degrees. The
    // first bone turns by a sixth of 65536, the second back by a third, and the last brings the
    // sum to 0, which keeps the foot level.
    EXPECT_NEAR(keys[0].angle, 65536 / 6, 2);
    EXPECT_NEAR(keys[1].angle, -65536 / 3, 2);
    EXPECT_EQ(keys[0].angle + keys[1].angle + keys[2].angle, 0);
}

} // namespace
