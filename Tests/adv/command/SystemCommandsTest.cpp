/*
 * Runs script commands by name through the fixture and checks what they leave in the shared
 * globals, chiefly g_systemData and g_stateMap. The first test swaps the system definition and
 * brings it back from its recorded name; the others cover the clock and numbers outside the event,
 * button and colour tables.
 */
#include "TraceNotes.h"
#include "adv/command/CommandFixture.h"
#include "state/GameData.h"
#include "state/SampleGame.h"

namespace
{

using SystemCommands = CommandFixture;

} // namespace

TEST_F(SystemCommands, AnotherDefinitionIsUsedWhenItCanBeRead)
{
    SampleGame game;
    SystemData other = g_systemData;
    other.title = "別の夜";
    other.version = "9.9";
    other.baseWidth = 1920;
    game.AddDefinition("Other.dat", other);
    const std::string title = g_systemData.title;
    const std::string version = g_systemData.version;

    // Gone.dat comes last, so a failed load that recorded its name would show in the check after
    // the loop.
    for (const char* name : {"", "System.dat", "Gone.dat"})
    {
        EXPECT_EQ(Call("LoadSystemFile", {std::string(name)}), 0) << name;
        EXPECT_EQ(g_systemData.version, version);
    }
    EXPECT_EQ(g_stateMap.GetString(key::SystemFileName), "System.dat");

    EXPECT_EQ(Call("LoadSystemFile", {std::string("Other.dat")}), 1);
    EXPECT_EQ(g_systemData.version, "9.9");
    EXPECT_EQ(g_systemData.title, title) << "settings and saves are known by it";
    EXPECT_EQ(g_nBaseScreenWidth, 1280) << "the running game's screen stays";
    EXPECT_EQ(g_stateMap.GetString(key::SystemFileName), "Other.dat");

    // Only the recorded name changes here, so the rebuild has to find the definition from it.
    g_stateMap.m_mapString[key::SystemFileName] = "System.dat"; // a game from before is loaded
    RebuildDefinition();
    EXPECT_EQ(g_systemData.version, version);
}

TEST_F(SystemCommands, TheClockFillsTheFlagsThatAreNamed)
{
    // A -1 skips that part of the date: of six values only flags 10 and 11 are written, hence two
    // entries.
    Call("GetDateTime", {10, -1, -1, 11, -1, -1});
    EXPECT_GT(GetScriptFlag(10), 2000);
    EXPECT_LT(GetScriptFlag(11), 24);
    EXPECT_EQ(g_stateMap.FindChild(key::Flags)->m_mapInt.size(), 2u);
}

TEST_F(SystemCommands, EventsAndButtonsOutsideTheirTablesAnswerNothing)
{
    const SampleGame game;
    EXPECT_EQ(Call("GetEventCharacter", {1, 6}), 34);
    EXPECT_EQ(Call("GetEventCharacter", {1, 8}), -1);
    EXPECT_EQ(Call("GetEventTableValue", {-1}), -1);
    EXPECT_EQ(Call("GetEventTableValue", {1000}), -1);
    EXPECT_EQ(Call("IsMouseButtonDown", {3}), 0);
    EXPECT_EQ(Call("GetColorR", {1000}), 0);

    const TraceNotes notes;
    for (const int event : {1, 1000, -1 /* none */})
        Call("SetEventNumber", {event});
    EXPECT_THAT(notes.Take(), testing::ElementsAre("Tables/Event.tsv has no row 1000"));
}
