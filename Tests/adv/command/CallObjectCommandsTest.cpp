/*
 * Checks scripts that run beside the story as numbered objects. A test writes a small script,
 * creates objects from it and reads in the script flags which sections ran. Section 1 runs within
 * the creation, section 2 once per frame and section 3 at the end. Further tests cover how these
 * objects leave the story's own wait and replay history untouched, and how they are released and
 * rebuilt from their records.
 */
#include "adv/command/CommandFixture.h"
#include "adv/scene/CallObject.h"
#include "engine/platform/window/MessageLoop.h"
#include "game/GameManager.h"
#include "game/SceneSteps.h"
#include "host/Text.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/RollbackHistory.h"

namespace
{

// Flags 1 to 3 tell what the script has done.
class CallObjectCommands : public CommandFixture
{
protected:
    static constexpr int kEnd = 3;

    // Runs before the base fixture's destructor, while the object manager still exists to release
    // from.
    ~CallObjectCommands() override
    {
        g_objectManager->ReleaseAll();
        g_callObjects.clear();
        g_rollbackHistory.clear();
    }

    // Call it before Create, which refers to the compiled script by the name Beside.
    void Write(const std::string& source)
    {
        for (const auto& [name, bytes] : sampledata::CompileScripts({{"Beside.txt", host::ToUtf8(source)}}))
            m_folder.Write(name, std::string(bytes.begin(), bytes.end()));
        OpenContent();
    }

    static void Create(int number, std::vector<int> parameters = {})
    {
        // Fills up to eight parameters with the mark for omitted ones, so that the defaults of the
        // marker apply: Create(4, {10}) begins with first = 10 and step = 1.
        parameters.resize(8, kOmittedParameter);
        // The markers are passed as running, beginning and ending section, hence 2, 1, 3.
        std::vector<ScriptValue> arguments{number, "Beside", 2, 1, kEnd};
        arguments.insert(arguments.end(), parameters.begin(), parameters.end());
        Call("CreateCallObject", arguments);
    }

    static std::vector<int> GetFlags() { return {GetScriptFlag(1), GetScriptFlag(2), GetScriptFlag(3)}; }
};

// Flag 1 counts beginnings, flag 2 shows the latest count and flag 3 counts endings.
// GetObjectScreenX is there for its answer, which the story would record for a replay.
const char* const kCounter = "var count = 0\n"
                             "marker 1 Begin(first = 5, step = 1)\n"
                             "    count = first\n"
                             "    SetScriptFlag(1, GetScriptFlag(1) + 1)\n"
                             "marker 2 Run\n"
                             "    count += step\n"
                             "    SetScriptFlag(2, count)\n"
                             "    GetObjectScreenX(1)\n"
                             "marker 3 End\n"
                             "    SetScriptFlag(3, GetScriptFlag(3) + 1)\n";

} // namespace

TEST_F(CallObjectCommands, RunFromTheirBeginningToTheirEnd)
{
    Write(kCounter);
    Call("CreateObjectRect", {1, 0, 0, 4, 4});
    Create(4, {10});
    Create(4, {50}); // the number is taken
    // One beginning, although Create ran twice: the second was refused and its 50 never used.
    EXPECT_EQ(GetFlags(), (std::vector{1, 0, 0}));
    EXPECT_TRUE(Call("IsCallObject", {4}));
    Run(4);
    // Four frames are three updates: 10 + 3 = 13.
    EXPECT_EQ(GetFlags(), (std::vector{1, 13, 0})); // registered objects are updated from the next frame on
    // No object has this number, so nothing ends.
    Call("DelCallObject", {5});
    Call("DelCallObject", {4});
    Run(3);
    EXPECT_EQ(GetFlags(), (std::vector{1, 13, 1}));
    EXPECT_FALSE(Call("IsCallObject", {4}));
    EXPECT_FALSE(HasCallObject(4)); // its last section leaves no record behind
    // Outside such a script -1 names no object, and the call has to be harmless.
    Call("DelCallObject", {-1});
}

TEST_F(CallObjectCommands, CanRest)
{
    Write(kCounter);
    Create(4, {10});
    Run(4);
    g_restsCallObjects = true;
    Run(5);
    EXPECT_EQ(GetFlags(), (std::vector{1, 13, 0}));
    g_restsCallObjects = false;
    // The count goes on from 13, so resting neither loses nor catches up on updates.
    Run(1);
    EXPECT_EQ(GetFlags(), (std::vector{1, 14, 0}));
}

TEST_F(CallObjectCommands, HaveNoLastSectionWhenTheGameEnds)
{
    Write(kCounter);
    Create(4);
    // Leaves the release of these scripts as the only reset step while the game ends; the real
    // steps are put back afterwards.
    const auto steps = std::exchange(g_sceneResetSteps, {{"called scripts", ReleaseCallObjects}});
    GetGameManager().EndGame();
    GetMessageLoop().RunMessageLoop([] {});
    g_sceneResetSteps = steps;
    EXPECT_EQ(GetScriptFlag(3), 0);
}

TEST_F(CallObjectCommands, HoldUpNobody)
{
    Write("marker 1\n"
          "marker 2\n"
          "    MoveObject(1, 1s, 100, 100, wait: 1)\n"
          "    WaitVisual()\n"
          "    SetScriptFlag(2, GetScriptFlag(2) + 1)\n");
    Call("CreateObjectRect", {1, 0, 0, 4, 4});
    Create(0);
    // A wait of the story with recognisable values, which the waits inside the script must not
    // overwrite.
    g_nWaitWord = WaitWord::Message;
    g_wait.kind = 3;
    g_wait.id = 8;
    Run(3);
    // Both updates in three frames reached the last line, so neither MoveObject nor WaitVisual
    // stopped the script.
    EXPECT_EQ(GetScriptFlag(2), 2);
    EXPECT_EQ(g_nWaitWord, WaitWord::Message);
    EXPECT_EQ(g_wait.kind, 3);
    EXPECT_EQ(g_wait.id, 8);
}

// A replay runs no frames, so what they read must not be among the values of the history.
TEST_F(CallObjectCommands, OnlyTheStoryItselfIsKeptForReplays)
{
    Write(kCounter);
    // Gives the history an entry to record into; without one the check for no values would have
    // nothing to look at.
    g_rollbackHistory.emplace_back();
    Call("CreateObjectRect", {1, 0, 0, 4, 4});
    Create(0);
    Run(5);
    EXPECT_TRUE(g_rollbackHistory.back().values.empty());
    // The same question asked by the story is recorded.
    Call("GetObjectScreenX", {1});
    EXPECT_EQ(g_rollbackHistory.back().values.size(), 1u);
}

TEST_F(CallObjectCommands, ComeBackWithTheirVariables)
{
    Write(kCounter);
    Create(4, {10, 7});
    Run(3);
    // Two updates with step 7: 10 + 14 = 24.
    EXPECT_EQ(GetScriptFlag(2), 24);
    // Drops the objects but keeps their records, from which RebuildCallObjects makes them again.
    ReleaseCallObjects({});
    Run(3);
    EXPECT_EQ(GetFlags(), (std::vector{1, 24, 0})); // gone, but not at its end
    RebuildCallObjects();
    Run(2);
    // One update more, 24 + 7 = 31. Flag 1 is still 1, so rebuilding does not run the first
    // section again.
    EXPECT_EQ(GetFlags(), (std::vector{1, 31, 0}));

    // With the records cleared, the last section does run, and nothing is left to rebuild.
    ReleaseCallObjects({.clearRecords = true});
    Run(2);
    EXPECT_EQ(GetFlags(), (std::vector{1, 31, 1}));
    EXPECT_FALSE(HasCallObject(4));
}

TEST_F(CallObjectCommands, CanEndThemselves)
{
    Write("marker 1\n"
          "marker 2\n"
          "    DelCallObject(-1)\n"
          "    SetScriptFlag(2, GetScriptFlag(2) + 1)\n"
          "marker 3\n"
          "    DelCallObject(-1)\n"
          "    SetScriptFlag(3, GetScriptFlag(3) + 1)\n");
    for (const bool isReplay : {false, true})
    {
        g_bStateReplay = isReplay;
        Create(0);
        Create(1);
        Run(3);
        EXPECT_FALSE(HasCallObject(0) || HasCallObject(1));
    }
    // Two objects in each of two passes end once each, even though the last section asks for its
    // own end again.
    EXPECT_EQ(GetScriptFlag(3), 4);
}

TEST_F(CallObjectCommands, WithoutTheirScriptDoNothing)
{
    // No script was written, yet the object exists and can be deleted as usual.
    Create(2);
    Run(2);
    EXPECT_TRUE(HasCallObject(2));
    Call("DelCallObject", {2});
}

TEST_F(CallObjectCommands, OneThatKeepsMakingItsLikeIsCutOff)
{
    // The flag is set before the next creation, so it ends up with the highest number begun.
    Write("marker 1 Begin(number = 0)\n"
          "    SetScriptFlag(1, number)\n"
          "    CreateCallObject(number + 1, \"Beside\", 2, 1, 3, number + 1)\n");
    // The second chain gets just as far, to 1256, so the limit applies to one nested chain and not
    // to all objects made so far.
    for (const int first : {0, 1000})
    {
        Create(first, {first});
        EXPECT_EQ(GetScriptFlag(1), first + 256);
    }
}
