/*
 * Runs small scripts through CScript and compares the log of their commands and the counter at
 * key::QuickJumpCounter, which only the script in g_mainScript moves. The later tests need no
 * script: they check which functions the command table accepts, how outside values are recorded
 * and replayed, and how ScriptValue converts texts and numbers.
 */
#include "engine/script/ScriptFixture.h"

#include "engine/script/CommandTable.h"
#include "state/ControllerState.h"
#include "state/RollbackHistory.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace
{

class ScriptTest : public ScriptFixture
{
protected:
    // The main script is global and would outlive the test; here the m_pack it was loaded from
    // still exists.
    ~ScriptTest() override { g_mainScript.reset(); }

    CScript& StartMainScript(const std::string& source)
    {
        Compile({{"Main.txt", source}});
        g_mainScript = std::make_unique<CScript>();
        EXPECT_TRUE(g_mainScript->Load("Main.bin", &m_pack));
        g_stateMap.m_mapInt[key::QuickJumpCounter] = 0;
        return *g_mainScript;
    }
};

} // namespace

// A command that cannot act yet gets the same arguments again, and counts once.
TEST_F(ScriptTest, RepeatsACommandUntilItActs)
{
    CScript& script = StartMainScript("var x = 20\nCrossFade132(x + 30, 1)\nAddMessage(\"next\")");
    RunToEnd(script);
    EXPECT_THAT(g_scriptLog, ElementsAre("not yet 50", "fade 50", "next"));
    // One for CrossFade132, though it was called twice, and one for AddMessage; the assignment
    // does not count.
    EXPECT_EQ(g_stateMap.GetInt(key::QuickJumpCounter), 2);

    CScript other;
    ASSERT_TRUE(other.Load("Main.bin", &m_pack));
    RunToEnd(other);
    EXPECT_EQ(g_stateMap.GetInt(key::QuickJumpCounter), 2);
}

// Whoever leaves while a command waits for its turn counts the next one as ever.
TEST_F(ScriptTest, ForgetsARepetitionThatWasLeft)
{
    CScript& script =
        StartMainScript("marker 1\n    CrossFade132(1, 1)\nmarker 2\n    CrossFade132(2, 1)\n    AddMessage(\"b\")");
    // The command is left by the jump alone, or by loading the script again before the jump.
    const std::function<void()> ways[] = {[] {}, [&] { ASSERT_TRUE(script.Load("Main.bin", &m_pack)); }};
    for (const auto& leave : ways)
    {
        g_scriptLog.clear();
        script.JumpToMarker(1);
        script.Execute();
        leave();
        // Only what follows the jump is counted. Were the waiting command still remembered,
        // CrossFade132(2, 1) would pass for its repetition and the sum would be 1.
        g_stateMap.m_mapInt[key::QuickJumpCounter] = 0;
        script.JumpToMarker(2);
        RunToEnd(script);
        EXPECT_THAT(g_scriptLog, ElementsAre("not yet 1", "fade 2", "b"));
        EXPECT_EQ(g_stateMap.GetInt(key::QuickJumpCounter), 2);
    }
}

// What runs beside the story neither waits nor stays in the middle of anything.
TEST_F(ScriptTest, RunsASectionAtOnce)
{
    Compile(
        {{"Main.txt", "var x = 1\n"
                      "marker 1\n    AddMessage(\"{x}\")\n    x++\n    CrossFade132(x, 1)\n    AddMessage(\"late\")\n"
                      "marker 2\n    while 1\n        x++\n"}});
    CScript script;
    ASSERT_TRUE(script.Load("Main.bin", &m_pack));
    script.RunSection(1);
    script.RunSection(9); // no such place
    script.RunSection(1);
    // The first run ends at the command that asks to be repeated, so "late" is missing. The second
    // starts at the marker again, but x has kept its 2 and becomes 3.
    EXPECT_THAT(g_scriptLog, ElementsAre("1", "not yet 2", "2", "fade 3", "late"));
    script.RunSection(2); // comes back
}

TEST_F(ScriptTest, StepsOverOneCommandWithoutDoingIt)
{
    CScript& script =
        StartMainScript("marker 1\n    var x = Random(5)\n    x += 1\n    AddMessage(\"{x}\")\n    AddMessage(\"b\")");
    ASSERT_TRUE(script.JumpToMarker(1));
    // Random is stepped over and x takes this 7, then 1 is added: "8". A real call would have
    // answered 4 and led to "5".
    script.m_nRegisterA = 7; // the answer that was saved
    script.RunIsolated();
    EXPECT_TRUE(g_scriptLog.empty());
    EXPECT_EQ(g_stateMap.GetInt(key::QuickJumpCounter), 0);
    RunToEnd(script);
    EXPECT_THAT(g_scriptLog, ElementsAre("8", "b"));
}

TEST_F(ScriptTest, BindsOnlyFunctionsThatTakeWhatTheCommandGives)
{
    const CommandFunction takesText = +[](CScript&, const std::string&, const std::array<int, 2>&, bool) { return 1; };
    // The text is T, the array gives two N and the bool one; the script itself takes no argument.
    EXPECT_EQ(takesText.GetKinds(), "TNNN");
    EXPECT_THROW(AddCommands({{443, takesText}}), std::logic_error);          // another number of arguments
    EXPECT_THROW(AddCommands({{96, +[](std::string) {}}}), std::logic_error); // bound already
    EXPECT_THROW(AddCommands({{42, +[] {}}}), std::logic_error);              // no name
    EXPECT_EQ(FindCommand(443), nullptr);
}

TEST_F(ScriptTest, ReplaysValuesFromOutside)
{
    EXPECT_EQ(ScriptValueHook(1), 1); // no history yet
    g_rollbackHistory.emplace_back();
    EXPECT_EQ(ScriptValueHook(5), 5);
    EXPECT_EQ(ScriptValueHook(7), 7);
    g_bReplayValues = true;
    g_nReplayValueIndex = 0;
    const std::array replayed = {ScriptValueHook(100), ScriptValueHook(100), ScriptValueHook(100)};
    g_bReplayValues = false;
    g_rollbackHistory.clear();
    // The 1 from before the history was not recorded. The third call finds nothing left and gives
    // 0, not the 100 it was passed.
    EXPECT_THAT(replayed, ElementsAre(5, 7, 0));
}

TEST(ScriptValue, ReadsNumbersFromTexts)
{
    // Reading stops at the first character that does not fit, so "0x1G" is 1. Only a small x marks
    // hexadecimal, a leading space ends the number at once, and 4294967297, which is 2^32 + 1,
    // wraps to 1.
    const std::pair<const char*, int> cases[] = {
        {"0x1F", 31}, {"0X1F", 0}, {"0x1G", 1}, {"0x", 0}, {"-12ab", -12},    {"+5", 5},  {"True", 0},
        {"TRUE", 1},  {"true", 1}, {" 1", 0},   {"", 0},   {"4294967297", 1}, {"表1", 0},
    };
    for (const auto& [text, number] : cases)
        EXPECT_EQ(ScriptValue(text).GetInt(), number) << text;
    EXPECT_EQ(ScriptValue(-5).GetString(), "-5");
    EXPECT_EQ(ScriptValue(2.50).GetString(), "2.5");
    EXPECT_EQ(ScriptValue(-2.9).GetInt(), -2);
}
