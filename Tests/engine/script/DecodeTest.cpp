/*
 * Compiles script sources, runs them in a CScript and compares what the commands wrote to
 * g_scriptLog. A script is loaded first; then it either starts at a marker with its parameters or
 * is restored from a CMapData, where the label comes before the state and the position, and
 * RunIsolated before further steps. The log is shared by all scripts, so it is cleared between
 * runs that are compared separately. Other tests feed hand-made code, endless scripts, cut files
 * and spoilt saves to the same calls.
 */
#include "engine/script/ScriptFixture.h"

#include "engine/platform/file/File.h"
#include "engine/platform/file/MapData.h"

#include <gmock/gmock.h>

#include <fstream>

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
    // The script has to be loaded before the marker is looked up, and the parameters follow the
    // jump. seen becomes 2 in place of its default 5. The log is cleared last, so it holds only
    // what the run adds. A failed ASSERT leaves only Start, not the test that called it.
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
    // Random(n) answers n - 1 and a finished loop leaves i one past its end, so seen is 2 + 10 *
    // (3 + 5) + (1 + 3) = 86. The while loop takes off 60 twice, 86, 26, -34, and breaks; that is
    // why right is shown as disabled, though the answer here still picks it, and courage goes from
    // 7 to 8.
    EXPECT_THAT(g_scriptLog, ElementsAre("n1,", "n1,n2,", "n1,n2,n4,", "random 4", "2,", "random 2", "twice",
                                         "middle of ab", "seen 86 aba!", "random 86", "random 26", "choice 0 left",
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

    // One round for each length of the log: first stops there, and second takes over from its
    // save. Start clears the log and both scripts write to the same one, so a command that ran
    // twice or was missed would show as a difference.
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
        // Has to bring the fresh script to the saved position without adding to the log or leaving
        // the label.
        second.RunIsolated();
        EXPECT_EQ(second.m_nCurrentLabel, first.m_nCurrentLabel);
        RunToEnd(second);
        EXPECT_EQ(g_scriptLog, expected) << "after " << commands << " commands";
    }
}

// A later version of the script has some.
TEST_F(DecodeTest, VariablesThatASaveDoesNotKnowAreAsInTheBeginning)
{
    const std::string story = "marker 1\n    AddMessage(\"one\")\n    AddMessage(\"two\")\n";
    Compile({{"Story.txt", story}});
    CScript former;
    Start(former);
    ASSERT_TRUE(former.Execute());
    CMapData map;
    former.SaveState(map);

    Compile({{"Story.txt", story + "    var coins = 3\n    AddMessage(\"{coins} {speed} {friend}\")\n"
                                   "var speed = 5\nvar friend = \"Uro\""}});
    CScript script;
    ASSERT_TRUE(script.Load("Story.bin", &m_pack));
    script.JumpToLabel(former.m_nCurrentLabel);
    script.LoadState(map);
    script.RunIsolated();
    RunToEnd(script);
    // coins is set by a line on the way, but speed and friend are declared below the last line
    // that runs: their values have to come from the script, as the save lacks them.
    EXPECT_THAT(g_scriptLog, ElementsAre("one", "two", "3 5 Uro"));
}

// A game that was saved before its scripts had so many.
TEST_F(DecodeTest, GlobalVariablesThatASaveDoesNotKnowAreAsInANewGame)
{
    CMapData map;
    Compile({{"Game.txt", "global courage = 7", true}, {"Story.txt", "marker 1\n    courage = 9"}});
    CScript former;
    Start(former);
    RunToEnd(former);
    former.SaveGlobals(map);

    Compile({{"Game.txt", "global courage = 7\nglobal coins = 3\nglobal friend = \"Uro\"", true},
             {"Story.txt", "marker 1\n    coins++\n    AddMessage(\"{courage} {coins} {friend}\")"}});
    CScript script;
    Start(script);
    // Loaded after Start, the saved courage 9 replaces 7; coins keeps its 3 and is counted up to
    // 4.
    script.LoadGlobals(map);
    RunToEnd(script);
    EXPECT_THAT(g_scriptLog, ElementsAre("9 4 Uro"));
}

TEST_F(DecodeTest, ComputesAsTheGameDoes)
{
    // Numbers have 32 bits and wrap: 70000 * 70000 is 4900000000, and less 2^32 that leaves
    // 605032704. Shift counts are taken modulo 32, so 33 shifts by 1. Division drops the fraction
    // towards 0, and division by 0 gives 0. A text on the left makes + join, so the numbers behind
    // it are strung together, not added.
    const std::pair<const char*, const char*> cases[] = {
        {"-7 / 2", "-3"},
        {"-7 % 2", "-1"},
        {"5 / 0", "0"},
        {"5 % 0", "0"},
        {"smallest / -1", "-2147483648"},
        {"smallest % -1", "0"},
        {"2147483647 + 1", "-2147483648"},
        {"70000 * 70000", "605032704"},
        {"smallest >> 33", "-1073741824"},
        {"3 << 33", "6"},
        {"~5 | 1 & 3", "-5"},
        {"6 ^ 3", "5"},
        {"2 < 3", "1"},
        {"3 <= 2", "0"},
        {"3 > 2 and not 0", "1"},
        {"0 or Random(1)", "0"},
        {"\"ab\" == \"a\" + \"b\"", "1"},
        {"\"ab\" != \"ab\"", "0"},
        {"\"表\" + 1 + \"示\"", "表1示"},
        {"number(\"12\") + number(\"-0\") + number(\"0x1f\")", "43"},
        {"(1 + 2) * -(3 - 5) - 2 * 3", "0"},
        {"\"\" + 1 + 2 + (\"\" + 3 + (\"\" + 4 + 5) + 6) + 7", "1234567"},
    };
    for (const auto& [expression, value] : cases)
    {
        const std::string source = "var smallest = 0 - 2147483647 - 1\nAddMessage(" + std::string(expression) + ")";
        // Random logs a line of its own first, so the value is the last entry.
        EXPECT_EQ(Run(source).back(), value) << expression;
    }
}

// x goes 100, 99, 297; then /= 0 and %= 0 leave it alone, while 5 / 0 in an expression is 0. It
// goes on with 148, 151, 150, 151, 604, 302, 303, 302, 301.
TEST_F(DecodeTest, ChangesVariables)
{
    EXPECT_THAT(Run(R"(
var x = 100
x -= 1
x *= 3
x /= 0
x %= 0
x /= 2
x |= 3
x &= 0xFE
x ^= 1
x <<= 2
x >>= 1
x++
x--
x--
var t = "a"
t += t
t += x
AddMessage(t)
)"),
                ElementsAre("aa301"));
}

// What a script gives for a missing variable, text, function or argument, as no compiler writes it.
TEST_F(DecodeTest, SurvivesImpossibleCode)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    // Writes a list as the script file has it: the number of instructions, then their raw bytes.
    const auto writeCode = [&](std::vector<SCRIPTINSTRUCTION> code) {
        file.WriteDword(static_cast<std::uint32_t>(code.size()));
        file.Write(code.data(), static_cast<std::uint32_t>(code.size() * sizeof code[0]));
    };
    writeCode({});
    writeCode({{Opcode::PopRegister, 1},
               {Opcode::SetA, 77},
               {Opcode::Assign, 500},
               {Opcode::Assign, 500 | kTextVariable},
               {Opcode::SetA, 900},
               {Opcode::PushArgument, 1},
               {Opcode::Call, MakeCall(3 | kScriptFunction, 2)},
               {Opcode::Return, 1},
               {static_cast<Opcode>(99), 1},
               {Opcode::SetA, 12},
               {Opcode::PushArgument, 0},
               {Opcode::Call, MakeCall(4, 60000)},
               {Opcode::Call, MakeCall(96, 1)},
               {Opcode::Jump, 0x7FFFFFFF}});
    Write("Odd.bin", bytes);

    CScript script;
    ASSERT_TRUE(script.Load("Odd.bin", &m_pack));
    RunToEnd(script);
    EXPECT_TRUE(script.HasEnded());
    // The first command call claims 60000 arguments; both calls still run and find 0 and an empty
    // text. The jump far behind the code ends the script.
    EXPECT_THAT(g_scriptLog, ElementsAre("random 0", ""));
}

TEST_F(DecodeTest, NeitherLoopsNorRecursionHangTheGame)
{
    Compile({{"Loop.txt", "while 1\n    var x = 0"},
             {"Poll.txt", "while 1\n    Random(3)"},
             {"Grow.txt", "var x = \"ab\"\nwhile 1\n    x += x\n    x = x + x"},
             {"Deep.txt", "function F()\n    F()\nF()\nAddMessage(\"never\")"}});
    CScript script;
    for (const char* endless : {"Loop.bin", "Poll.bin"})
    {
        ASSERT_TRUE(script.Load(endless, &m_pack));
        // RunToEnd comes back although the script could go on, so HasEnded is what tells a stopped
        // loop from a finished script.
        RunToEnd(script);
        EXPECT_FALSE(script.HasEnded()) << endless;
    }

    // A text that doubles for ever stops growing.
    ASSERT_TRUE(script.Load("Grow.bin", &m_pack));
    RunToEnd(script);
    EXPECT_FALSE(script.HasEnded());
    CMapData map;
    script.SaveState(map);
    // x starts with 2 characters and doubles up to 2^16 = 65536, where it stays.
    EXPECT_EQ(map.m_mapChild["文字列変数"].GetString("0").size(), 65'536u);

    g_scriptLog.clear();
    ASSERT_TRUE(script.Load("Deep.bin", &m_pack));
    // The recursion is reported on stderr with the line of the inner call, 2, and ends the script
    // before AddMessage.
    testing::internal::CaptureStderr();
    RunToEnd(script);
    EXPECT_TRUE(script.HasEnded());
    EXPECT_TRUE(g_scriptLog.empty());
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::StartsWith("Deep.bin(2): "));
}

// A label counts as read when the script goes on from it.
TEST_F(DecodeTest, RemembersWhatWasRead)
{
    Compile({{"Read.txt", "marker 1\n    AddMessage(\"a\")\n    AddMessage(\"b\")\n    AddMessage(\"c\")"}});
    CScript script;
    ASSERT_TRUE(script.Load("Read.bin", &m_pack));
    ASSERT_TRUE(script.JumpToMarker(1));
    script.Execute();
    const int first = script.m_nCurrentLabel;
    EXPECT_FALSE(script.IsLabelRead(first));
    script.Execute();
    EXPECT_TRUE(script.IsLabelRead(first));
    EXPECT_FALSE(script.IsLabelRead(script.m_nCurrentLabel));

    CScript later;
    ASSERT_TRUE(later.Load("Read.bin", &m_pack));
    // Flags for fewer labels than the script has are refused; the full set is taken.
    EXPECT_FALSE(later.SetReadFlags(std::span(script.GetReadFlags()).first(2)));
    EXPECT_TRUE(later.SetReadFlags(script.GetReadFlags()));
    EXPECT_TRUE(later.IsLabelRead(first));
    RunToEnd(later);
    EXPECT_FALSE(later.JumpToLabel(99));
}

// The look-ahead sees every branch once, and does not follow a function into itself.
TEST_F(DecodeTest, WalksThroughAllBranchesWithoutJumps)
{
    struct LookAhead : CScript
    {
        LookAhead() { m_bFollowJumps = false; }
    };
    Compile({{"Branches.txt", R"(
function Again(n)
    AddMessage("f")
    Again(n)
    return n
while 1
    AddMessage("a")
    end
if 0
    AddMessage("b")
else
    AddMessage("c")
Again(1)
)"}});
    LookAhead script;
    ASSERT_TRUE(script.Load("Branches.bin", &m_pack));
    RunToEnd(script);
    EXPECT_TRUE(script.HasEnded());
    // The body of while 1 is passed once, end does not stop the walk, and both sides of if 0 are
    // seen. f comes last, as a function is entered at its call.
    EXPECT_THAT(g_scriptLog, ElementsAre("a", "b", "c", "f"));
}

// Cut anywhere, a script loads or is refused, and the one before it stays.
TEST_F(DecodeTest, RefusesDamagedFiles)
{
    Compile({{"Common.txt", kCommon, true}, {"Story.txt", kStory}, {"Good.txt", "AddMessage(\"good\")"}});
    std::ifstream file(m_folder / "Story.bin", std::ios::binary);
    const std::vector<std::uint8_t> bytes(std::istreambuf_iterator<char>(file), {});
    CScript script;
    ASSERT_TRUE(script.Load("Good.bin", &m_pack));
    int refused = 0;
    for (std::size_t size = 0; size < bytes.size(); size += 29)
    {
        Write("Cut.bin", {bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(size)});
        refused += !script.Load("Cut.bin", &m_pack);
    }
    // There is one cut for each 29 bytes, and at most four of them may load.
    EXPECT_GT(refused, static_cast<int>(bytes.size() / 29 - 4)); // the ends of the lists are whole scripts

    // A cut that loaded has taken the place of Good.bin, so it is loaded again before the two
    // refusals below.
    ASSERT_TRUE(script.Load("Good.bin", &m_pack));
    std::vector<std::uint8_t> huge = bytes;
    // Sets the highest byte of the little-endian count: more than 1.8 billion entries, far beyond
    // the file.
    huge[3] = 0x70; // the first count
    Write("Huge.bin", huge);
    EXPECT_FALSE(script.Load("Huge.bin", &m_pack));
    EXPECT_FALSE(script.Load("Missing.bin", &m_pack));
    g_scriptLog.clear();
    RunToEnd(script);
    EXPECT_THAT(g_scriptLog, ElementsAre("good"));
}

TEST_F(DecodeTest, TakesOnlyWhatFitsFromADamagedSave)
{
    Compile({{"Common.txt", kCommon, true}, {"Story.txt", kStory}});
    CScript script;
    Start(script);
    // One step stops at the AddMessage inside Count, so the save holds a frame of the call stack
    // for the damages to spoil.
    script.Execute(); // inside Count()
    CMapData good;
    script.SaveState(good);
    script.SavePosition(good);
    const std::string frame = "スクリプト内関数呼び出しスタック0";
    ASSERT_TRUE(good.m_mapBinary.contains(frame));

    // The lambdas capture nothing, as plain function pointers demand, so the key of the frame is
    // spelled out in each. Byte 15 is the top byte of a number in the frame; 0x80 makes that
    // number negative.
    const std::pair<const char*, void (*)(CMapData&)> damages[] = {
        {"negative size", [](CMapData& map) { map.m_mapInt["数値変数サイズ"] = -5; }},
        {"huge size", [](CMapData& map) { map.m_mapInt["文字列変数サイズ"] = 0x7FFFFFFF; }},
        {"no texts", [](CMapData& map) { map.m_mapInt["文字列変数サイズ"] = 0; }},
        {"short values", [](CMapData& map) { map.m_mapBinary["数値変数"].resize(3); }},
        {"no variables of functions", [](CMapData& map) { map.m_mapInt["スクリプト内関数用数値変数サイズ"] = 0; }},
        {"unknown function", [](CMapData& map) { map.m_mapBinary["スクリプト内関数呼び出しスタック0"][1] = 9; }},
        {"short frame", [](CMapData& map) { map.m_mapBinary["スクリプト内関数呼び出しスタック0"].resize(15); }},
        {"position in front of the code",
         [](CMapData& map) { map.m_mapBinary["スクリプト内関数呼び出しスタック0"][15] = 0x80; }},
        {"far position", [](CMapData& map) { map.m_mapInt["スクリプト実行位置"] = -4; }},
        {"nothing", [](CMapData& map) { map.Clear(); }},
    };
    for (const auto& [name, damage] : damages)
    {
        CMapData map = good;
        damage(map);
        CScript loaded;
        ASSERT_TRUE(loaded.Load("Story.bin", &m_pack));
        loaded.LoadState(map);
        loaded.LoadPosition(map);
        RunToEnd(loaded);
        // What the script logs is left open; it has to reach its end with whatever part of the
        // save fitted.
        EXPECT_TRUE(loaded.HasEnded()) << name;
    }
}
