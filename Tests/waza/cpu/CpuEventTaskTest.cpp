/*
 * Checks that a tree of CPU tasks survives saving, loading and copying, and that a child is picked
 * by weight and level. Trees are mostly compared by their saved binary bytes, so a field that the
 * saving code leaves out would go unnoticed there; the test with bytes worked out by hand pins the
 * layout itself.
 */
#include "waza/cpu/CpuEventTask.h"
#include "Damage.h"
#include "base/Random.h"
#include "waza/EveryEvent.h"
#include "waza/ToolBytes.h"

#include <gtest/gtest.h>

#include <map>

namespace
{

using DataType = CCpuEvent::DataType;

std::unique_ptr<CCpuEventTask> MakeTask(DataType type)
{
    auto task = std::make_unique<CCpuEventTask>();
    task->event = CCpuEventTask::CreateEvent(type);
    return task;
}

std::unique_ptr<CCpuEventTask> MakeTree()
{
    auto root = MakeTask(DataType::Move);
    // AddChild returns the new child, so the calls go down a level each: the jump is a grandchild
    // of the root, not a second child.
    root->AddChild(MakeTask(DataType::Attack)).AddChild(MakeTask(DataType::JumpGroup));
    // The frame event gets a term before the scrambler comes, so that there is one to fill.
    root->frameEvents.emplace_back().terms.emplace().Add(CTerm(0, {1, 2}, {3}));
    FieldScrambler scrambler;
    root->frameEvents[0].Fields(scrambler);
    // Only the root and its child are scrambled; the jump keeps its defaults.
    for (const auto& task : {root.get(), root->GetChildren()[0].get()})
        task->event->Walk(scrambler);
    return root;
}

TEST(CpuEventTask, HasTheBytesThatWereWorkedOutByHand)
{
    const auto task = MakeTask(DataType::Attack);
    task->name = "a";
    const ToolBytes type{2, 0};
    const ToolBytes direction = IntBytes({18, 2, 2, 0, 0, 0, 0, 0, 0});
    // The literal is split because "\00001" would be read as the octal escape \000 and a 1. The
    // length of 7 keeps the zeros inside: one letter, four digits and two end marks.
    EXPECT_EQ(ToBytes(*task), TextBytes({"a\0"
                                         "0001\0",
                                         7}) +
                                  IntBytes({100, 1, 3, -999, -999}) + type + IntBytes({20, 1, 1, 0, 1, 1, 0, 0, 0}) +
                                  type + IntBytes({8, 0, 100, 0}) + direction + IntBytes({1, 0, 0, -999, -999, 0}) +
                                  IntBytes({-999, -999, -999, -999}) + direction + IntBytes({0, 0, 0, 0, 0, 0}) +
                                  IntBytes({-999, -999, 63, 14591, 147392, 0}) + ToolBytes(2) + IntBytes({0}) +
                                  IntBytes({1, 0, 0, -999, 0, -999, 10000, 0}) + ToolBytes{0} + IntBytes({0}));
}

TEST(CpuEventTask, ATreeComesBackFromBothFormsAndFromACopy)
{
    const auto tree = MakeTree();
    for (const ToolForm form : {ToolForm::Binary, ToolForm::Text})
    {
        CCpuEventTask loaded;
        ASSERT_TRUE(loaded.Load(*OpenTool(form, ToBytes(*tree, form))));
        // Both sides are written in binary, so the text form is measured by what it loads and not
        // by how it looks.
        EXPECT_EQ(ToBytes(loaded), ToBytes(*tree));
        // Parents are not part of the bytes, so a link to the wrong task has to be looked for
        // separately.
        EXPECT_EQ(loaded.GetChildren()[0]->GetParent(), &loaded);
        ReadDamaged(
            ToBytes(*tree, form), [form](const ToolBytes& bytes) { CCpuEventTask().Load(*OpenTool(form, bytes)); },
            1000);
    }
    const CCpuEventTask copy(*tree);
    EXPECT_EQ(ToBytes(copy), ToBytes(*tree));
    EXPECT_EQ(copy.GetChildren()[0]->GetParent(), &copy);
}

TEST(CpuEventTask, AnUnknownTypeOrTooDeepATreeFailsTheLoad)
{
    // A task made without a type can be saved, but its event has none that the load knows.
    EXPECT_FALSE(CCpuEventTask().Load(*OpenTool(ToolForm::Binary, ToBytes(CCpuEventTask()))));

    const auto root = MakeTask(DataType::Move);
    CCpuEventTask* last = root.get();
    // The root is level 1, so the loop ends with 64 levels, the most a load accepts. One more
    // makes it fail.
    for (int level = 2; level <= 64; ++level)
        last = &last->AddChild(MakeTask(DataType::Move));
    EXPECT_TRUE(CCpuEventTask().Load(*OpenTool(ToolForm::Binary, ToBytes(*root))));
    last->AddChild(MakeTask(DataType::Move));
    EXPECT_FALSE(CCpuEventTask().Load(*OpenTool(ToolForm::Binary, ToBytes(*root))));
}

TEST(CpuEventTask, TheWeightOfAChildAboveTheLevelFallsToNobody)
{
    CCpuEventTask task;
    CCpuEventTask& hard = task.AddChild();
    // The weights add up to 100. At level 2 this child is out, and its 60 of 100 give no task
    // instead of going to the other child; at level 3 it is picked for the same share.
    hard.weight = 60;
    hard.event->cpuLevel = 3;
    task.AddChild().weight = 40;

    // A fixed seed makes the counts repeat. About 600 of 1000 picks are expected, and the margin
    // of 60 is nearly four times the usual spread of 15.
    SeedRand(1);
    for (const int level : {2, 3})
    {
        std::map<const CCpuEventTask*, int> picks;
        for (int i = 0; i < 1000; ++i)
            ++picks[task.PickChild(level)];
        EXPECT_NEAR(picks[level == 3 ? &hard : nullptr], 600, 60);
        // At level 3 both children can be picked, so no weight is left over for an empty result.
        EXPECT_EQ(picks[level == 3 ? nullptr : &hard], 0);
    }
}

} // namespace
