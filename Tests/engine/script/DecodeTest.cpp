#include "engine/script/ScriptFixture.h"

#include "engine/platform/MapData.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace
{

constexpr const char* kCommon = R"(
global courage = 7
global hero = "ソリハ"

function IsBrave()
    return courage > 5
)";

// Loops, texts, functions that call commands, a choice, commands inside expressions.
constexpr const char* kStory = R"(
function Count(first, last, word = "")
    var line = ""
    for i = first to last
        if i == 3
            continue
        line += word + i + ","
        AddMessage(line)
    return Random(last) + i

text function Twice(word = "")
    AddMessage("twice")
    return word + StrMid(word, 0, 1)

marker 1 Start(seen = 5)
    seen += 10 * Count(1, 4, "n") + Count(2, 2)
    AddMessage("seen {seen} {Twice("ab")}!")
    while IsBrave() and Random(seen) > 0
        seen -= 60
        if seen < 0
            break
    choose
        "left"
            AddMessage("went left")
        "right" if seen > 0
            courage++
            AddMessage("went right {courage}")
    AddMessage(Twice("x") + Twice("y") + hero + courage)
)";

class DecodeTest : public ScriptFixture
{
protected:
    void Start(CScript& script)
    {
        ASSERT_TRUE(script.Load("Story.bin", &m_pack));
        ASSERT_TRUE(script.JumpToMarker(1));
        script.SetCallParameters(1, {2, kOmittedParameter});
        g_scriptLog.clear();
    }
};

} // namespace

TEST_F(DecodeTest, RunsAStoryToItsEnd)
{
    Compile({{"Common.txt", kCommon, true}, {"Story.txt", kStory}});
    CScript script;
    Start(script);
    RunToEnd(script);
    EXPECT_TRUE(script.HasEnded());
    EXPECT_THAT(g_scriptLog, ElementsAre("n1,", "n1,n2,", "n1,n2,n4,", "random 4", "2,", "random 2", "twice", "middle of ab",
                                         "seen 86 aba!", "random 86", "random 26", "choice 0 left",
                                         "choice 1 right (disabled)", "select 0010", "went right 8", "twice",
                                         "middle of x", "twice", "middle of y", "xxyyソリハ8"));
}

// A save keeps what the game manager keeps: state, globals, label, position.
TEST_F(DecodeTest, GoesOnToTheSameEndFromEverySave)
{
    Compile({{"Common.txt", kCommon, true}, {"Story.txt", kStory}});
    CScript whole;
    Start(whole);
    RunToEnd(whole);
    const std::vector<std::string> expected = g_scriptLog;

    for (std::size_t commands = 1; commands <= expected.size(); ++commands)
    {
        CScript first;
        Start(first);
        while (g_scriptLog.size() < commands)
            ASSERT_TRUE(first.Execute());
        CMapData map;
        first.SaveState(map);
        first.SaveGlobals(map);
        first.SavePosition(map);

        CScript second;
        ASSERT_TRUE(second.Load("Story.bin", &m_pack));
        second.LoadGlobals(map);
        second.JumpToLabel(first.m_nCurrentLabel);
        second.LoadState(map);
        second.LoadPosition(map);
        second.RunIsolated();
        RunToEnd(second);
        EXPECT_EQ(g_scriptLog, expected) << "after " << commands << " commands";
    }
}
