/*
 * Compiles script text and checks both ends: what the compiled script writes to g_scriptLog when
 * it runs, and which fault the compiler names when it refuses. Story lines become Message
 * commands, with speakers, faces and names such as BgQuay looked up in a ScriptWorld given to
 * Compile. Marker parameters are checked by running them, the names of command parameters by
 * comparing the compiled results. Faults arrive as sampledata::ScriptError with file, line and
 * reason.
 */
#include "engine/script/ScriptFixture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::StartsWith;

class ScriptCompilerTest : public ScriptFixture
{
};

// A page of story reads like a story.
TEST_F(ScriptCompilerTest, TurnsLinesIntoMessages)
{
    // Gives ソリハ the number 28 and the face smile the number 12; the other two speakers are 3 and 4
    // and have no faces. BgQuay is a plain number that a text may show.
    const sampledata::ScriptWorld world = {
        {{host::ToUtf8("ソリハ"), {28, {{"smile", 12}}}}, {host::ToUtf8("町の人"), {3, {}}}, {"Tom", {4, {}}}},
        {{"BgQuay", 5}},
    };
    Compile({{"Page.txt", R"(
var coins = 3

ソリハ(smile)「おはよう！
もう{coins + 1}時だよ」
ソリハ「まだ{coins}枚ある」
町の人「『灯台』が消えた」

港は静かだった。
波の音だけがする。    // told as well

看板には「立入禁止」と{BgQuay}回ある。
@vwaves_1遠くで鐘が鳴る。

SLが来た。
3時になった。
3、4人が降りる。
OK！
SOSー！
3～4日。

SOS――！
OK――　わかった。
3―4日。
CD―ROM（銀色）だ。
OK――@k

Tom「ｶﾞﾀﾝ」
)"}},
            world);
    CScript script;
    ASSERT_TRUE(script.Load("Page.bin", &m_pack));
    RunToEnd(script);
    // The two numbers are speaker and face: the face is -2 when a speaker who has faces is given
    // none and -1 when there are none to give, and both are -1 when nobody speaks. A blank line or
    // a new speaker ends a message; the lines within it are joined with @n, and // stays part of
    // the text.
    EXPECT_THAT(g_scriptLog,
                ElementsAre("Message 28 12 ソリハ: 「おはよう！@nもう4時だよ」",
                            "Message 28 -2 ソリハ: 「まだ3枚ある」", "Message 3 -1 町の人: 「『灯台』が消えた」",
                            "Message -1 -1 : 港は静かだった。@n波の音だけがする。    // told as well",
                            "Message -1 -1 : 看板には「立入禁止」と5回ある。@n@vwaves_1遠くで鐘が鳴る。",
                            "Message -1 -1 : SLが来た。@n3時になった。@n3、4人が降りる。@nOK！@nSOSー！@n3～4日。",
                            "Message -1 -1 : SOS――！@nOK――　わかった。@n3―4日。@nCD―ROM（銀色）だ。@nOK――@k",
                            "Message 4 -1 Tom: 「ｶﾞﾀﾝ」"));
}

TEST_F(ScriptCompilerTest, ChoosesAndJumps)
{
    // The timeout answers the choice here, goto passes over "never", and the loop logs 1 and 3:
    // continue skips 2, and break leaves at 4, before 5.
    EXPECT_THAT(Run(R"(
const Wait = 2s
alias Say = AddMessage
choose
    "go"
        Say("went")
    cancel
        Say("cancelled")
    timeout Wait + 0.5s
        Say("too late")
goto last
Say("never")
label last
for i = 1 to 5
    if i == 2
        continue
    else if i == 4
        break
    else
        Say(text: "i {i}")
)"),
                ElementsAre("choice 0 go", "select 011250", "too late", "i 1", "i 3"));
}

// Parameters of markers, and markers of other scripts.
TEST_F(ScriptCompilerTest, HandsValuesToMarkers)
{
    // B.Inn in one script stands for the marker number of the other, 4.
    Compile({{"A.txt", "marker 0\n    AddMessage(\"{B.Inn}\")"},
             {"B.txt", "marker 4 Inn(guests = 2, beds = 3)\n    AddMessage(\"{guests} {beds} {Inn}\")"}});
    CScript script;
    ASSERT_TRUE(script.Load("A.bin", &m_pack));
    ASSERT_TRUE(script.JumpToMarker(0));
    RunToEnd(script);
    ASSERT_TRUE(script.Load("B.bin", &m_pack));
    ASSERT_TRUE(script.JumpToMarker(4));
    // The first value, 9, replaces guests = 2; the omitted one leaves beds at its default 3.
    script.SetCallParameters(4, {9, kOmittedParameter});
    RunToEnd(script);
    EXPECT_THAT(g_scriptLog, ElementsAre("4", "9 3 4"));
}

TEST_F(ScriptCompilerTest, KnowsParametersByTheirFormerNames)
{
    // Nothing runs here: two spellings mean the same parameter when the compiled results are
    // equal.
    const auto compile = [](const char* line) { return sampledata::CompileScripts({{"Test.txt", line}}, {}); };
    EXPECT_EQ(compile("ShowGetItemRare(items3: \"a\", count: 2)"),
              compile("ShowGetItemRare(\"\", \"\", \"a\", heroine: 2)"));
    EXPECT_EQ(compile("AddFieldUnitMove(d: 4, unit: 1)"), compile("AddFieldUnitMove(key2: 4, event: 1)"));
    // Shows that the names count at all: d and c have to lead to different results.
    EXPECT_NE(compile("AddFieldUnitMove(d: 4)"), compile("AddFieldUnitMove(c: 4)"));
    // The order of named values does not matter either: v4 goes where enemy goes, and v12 where
    // scale goes.
    EXPECT_EQ(compile("AddEncountB(v12: -1, v4: 3)"), compile("AddEncountB(enemy: 3, scale: -1)"));
}

TEST_F(ScriptCompilerTest, NamesThePlaceOfAFault)
{
    // Lines count from 1, and the empty line at the start of the first case counts too. A
    // full-width character that looks like an ASCII one is named together with the one to write,
    // and if a line has several, the first is blamed, as the ‐ in x‐＝2.
    const std::pair<const char*, const char*> cases[] = {
        {"\nAddMesage(\"a\")", "Test.txt:2: unknown command or function AddMesage"},
        {"AddMessage(1, 2)", "Test.txt:1: AddMessage takes only 1 values"},
        {"Wait(time: 1, speed: 2)", "Test.txt:1: Wait has no speed"},
        {"Wait(\"long\")", "Test.txt:1: Wait takes a number for time, not a text"},
        {"var x = Wait(1)", "Test.txt:1: Wait gives no value"},
        {"x = 1", "Test.txt:1: unknown variable x"},
        {"AddMessage(x)", "Test.txt:1: unknown name x"},
        {"var x = 1\nx = \"a\"", "Test.txt:2: a number is needed here"},
        {"if 1\n\tWait(1)", "Test.txt:2: indent with spaces"},
        {"if 1\n　Wait(1)\nWait(1)", "Test.txt:2: indent with plain spaces"},
        {"灯台。\nソリバ「おはよう」", "Test.txt:2: nobody is called"},
        {"if 1\n    Wait(1)\n  Wait(1)", "Test.txt:3: this line stands between"},
        {"Wait(1)\n    Wait(1)", "Test.txt:2: nothing can stand below"},
        {"AddMessage(\"a)", "Test.txt:1: the text has no closing \""},
        {"Wait(1 2)", "Test.txt:1: ',' is missing before 2)"},
        {"Wait(１)", "Test.txt:1: １ is a full-width character; write 1"},
        {"Wait（1)", "Test.txt:1: （ is a full-width character; write ("},
        {"Wait(1,　2)", "Test.txt:1: a full-width space stands here; write a plain one"},
        {"Wait(港)", "Test.txt:1: 港 cannot stand here; what is not ASCII stands in \"quotes\""},
        {"var x = 1\nx＝5", "Test.txt:2: ＝ is a full-width character; write ="},
        {"var x = 1\nxーー", "Test.txt:2: ー is a full-width character; write -"},
        {"var x = 1\nx−−", "Test.txt:2: − is a full-width character; write -"},
        {"var x = 1\nx―― // 日数", "Test.txt:2: ― is a full-width character; write -"},
        {"var x = 1\nx‐＝2　／／　日数", "Test.txt:2: ‐ is a full-width character; write -"},
        {"var x = 1\nx──", "Test.txt:2: ─ is a full-width character; write -"},
        {"var x = 1\nx　= 5", "Test.txt:2: a full-width space stands here; write a plain one"},
        {"AddMessage(\"a\")「", "Test.txt:1: 「 cannot stand here"},
        {"var名前", "Test.txt:1: 名 cannot stand here"},
        {"if勇気 > 3", "Test.txt:1: 勇 cannot stand here"},
        {"SL が来た。",
         "Test.txt:1: が cannot stand here; what is not ASCII stands in \"quotes\"; a line for the player "
         "begins with a full-width character"},
        {"\"SL が来た。\"", "Test.txt:1: a name is missing before \"SL が来た。\"; a line for the player begins with a "
                            "full-width character"},
        {"marker 1\n    goto there", "Test.txt:2: there is no label there here"},
        {"marker 1\nmarker 1", "Test.txt:2: marker 1 stands here twice"},
        {"break", "Test.txt:1: there is no loop to leave"},
        {"return 1", "Test.txt:1: only functions return"},
        {"else\n    Wait(1)", "Test.txt:1: else without if"},
        {"12 + 3", "Test.txt:1: a name is missing before 12 + 3"},
        {"var x = 12ab", "Test.txt:1: no number: 12ab"},
    };
    for (const auto& [source, message] : cases)
    {
        try
        {
            Compile({{"Test.txt", source}});
            // Reached only if the compiler took the source; an exception of another type leaves
            // the loop and fails the test.
            ADD_FAILURE() << "compiled: " << source;
        }
        catch (const sampledata::ScriptError& error)
        {
            // Just the beginning is compared, so a message may go on with more details.
            EXPECT_THAT(error.what(), StartsWith(host::ToUtf8(message)));
        }
    }
}
