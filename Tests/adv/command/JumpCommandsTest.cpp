/*
 * Runs small compiled scripts to check how jumps and calls find their way, also when the target is
 * missing. Each test writes its source inline and hands it to Play, which compiles it, loads the
 * first marker of Main and runs it until Execute stops. The scripts leave their traces in the
 * flags 1 to 4, so an expected list such as 1, 0, 0, 4 tells which lines ran and which were
 * skipped. Execution falls from one marker into the next, which several of the expected values
 * depend on.
 */
#include "adv/command/CommandFixture.h"
#include "adv/command/MessageCommands.h"
#include "game/GameManager.h"
#include "host/Text.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/DataTables.h"
#include "state/LoadRows.h"

namespace
{

// Initialized once before the tests run. The fixture's SignUp does not add the jump commands, so
// without this line the scripts would lack them.
const bool g_isSignedUp = (AddJumpCommands(), true);

class JumpCommands : public CommandFixture
{
protected:
    // Runs scripts from the first one's marker 1 and gives what they left in the flags 1 to 4.
    std::vector<int> Play(std::vector<sampledata::ScriptSource> sources)
    {
        // The compiler gets its text as UTF-8, whatever the encoding of the literals here.
        for (sampledata::ScriptSource& source : sources)
            source.text = host::ToUtf8(source.text);
        for (const auto& [name, bytes] : sampledata::CompileScripts(sources))
            m_folder.Write(name, std::string(bytes.begin(), bytes.end()));
        // Opens the folder anew, so that scripts of an earlier Play in the same test do not remain
        // in use.
        g_contentPack->Reset();
        g_contentPack->OpenFolder(m_folder / "");
        EXPECT_TRUE(GetGameManager().LoadScript("Main", 1));
        // Execute gives false at the end of the script, but also when its budget is used up, so a
        // caller that cares has to ask HasEnded.
        while (g_mainScript->Execute())
        {
        }
        return {GetScriptFlag(1), GetScriptFlag(2), GetScriptFlag(3), GetScriptFlag(4)};
    }
};

} // namespace

// Other sets its own days to 100, yet Main still has 7 and stores 7 + 1 = 8 in flag 4. The 40
// replaces the default price and size keeps its 6, which gives 46. After flag 4 the script falls
// into marker 3 without a call; flag 3 stays 5, so the default count of 1 is not applied on that
// way.
TEST_F(JumpCommands, CallsComeBackToTheirPlaceWithTheirVariables)
{
    const std::vector<int> flags = Play({{"Main.txt", "marker 1\n"
                                                      "    var days = 7\n"
                                                      "    CallScript(\"Other\", 2, 40)\n"
                                                      "    SetScriptFlag(1, days)\n"
                                                      "    CallLabel(3, 5)\n"
                                                      "    SetScriptFlag(4, days + 1)\n"
                                                      "marker 3 Part(count = 1)\n"
                                                      "    SetScriptFlag(3, count)\n"
                                                      "    Return()\n"},
                                         {"Other.txt", "marker 2 Start(price = 3, size = 6)\n"
                                                       "    var days = 100\n"
                                                       "    CallLabel(4)\n"
                                                       "    SetScriptFlag(2, price + size)\n"
                                                       "    Return()\n"
                                                       "marker 4\n"
                                                       "    Return()\n"}});
    EXPECT_EQ(flags, (std::vector{7, 46, 5, 8}));
    // Two of the calls are nested, and each has to take its own record away again.
    EXPECT_EQ(Recorded(key::ScriptCallCounter), 0);
}

// Both calls leave from the middle of Visit, and its argument must outlive them: 20 + 1 = 21. Flag
// 3 is raised once, so the function goes on behind the calls and does not start again. Flag 2 is
// stored before the script falls into marker 3 a second time, so it shows 1 visit and not 2.
TEST_F(JumpCommands, CallsComeBackIntoAFunction)
{
    const std::vector<int> flags = Play({{"Main.txt", "var visits = 0\n"
                                                      "marker 1\n"
                                                      "    SetScriptFlag(1, Visit(20))\n"
                                                      "    SetScriptFlag(2, visits)\n"
                                                      "marker 3\n"
                                                      "    visits++\n"
                                                      "    Return()\n"
                                                      "function Visit(price)\n"
                                                      "    CallLabel(3)\n"
                                                      "    CallScript(\"Other\", 1)\n"
                                                      "    SetScriptFlag(3, GetScriptFlag(3) + 1)\n"
                                                      "    return price + 1\n"},
                                         {"Other.txt", "marker 1\n"
                                                       "    Return()\n"}});
    EXPECT_EQ(flags, (std::vector{21, 1, 1, 0}));
}

// With no call open, Return does nothing and flag 1 is set. The jump then passes over flag 3.
TEST_F(JumpCommands, ReturnWithoutACallGoesOn)
{
    const std::vector<int> flags = Play({{"Main.txt", "marker 1\n"
                                                      "    Return()\n"
                                                      "    SetScriptFlag(1, 1)\n"
                                                      "    JumpToMarker(2)\n"
                                                      "    SetScriptFlag(3, 3)\n"
                                                      "marker 2\n"
                                                      "    SetScriptFlag(4, 4)\n"}});
    EXPECT_EQ(flags, (std::vector{1, 0, 0, 4}));
}

TEST_F(JumpCommands, AWayToAMissingScriptEndsInTheTitleOrBeginsAnew)
{
    // Row 0 names a script that does not exist, and there is no row 7, so JumpToEvent fails once
    // by its script and once by its number.
    LoadRows(g_gameTables.events, "Missing\t1\t-\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\n");
    for (const std::string way : {"Jump(\"Missing\", 1)", "JumpToEvent(0)", "JumpToEvent(7)", "Return()"})
    {
        for (const bool restarts : {false, true})
        {
            g_systemData.restart = restarts;
            // Start values that differ from the expected ones, so that a pass cannot come from
            // what the last round left.
            g_nControllerState = ControllerState::Play;
            g_pendingAction = PendingAction::Load;
            // Makes it look as if one call were open that came from the missing script. Return
            // needs this to have somewhere to go back to; it is set in each round because a Return
            // may use it up.
            g_stateMap.m_mapInt[key::ScriptCallCounter] = 1;
            g_stateMap.m_mapChild[key::ScriptCall].m_mapChild["1"].m_mapString[key::FileName] = "Missing";
            const std::vector<int> flags = Play({{"Main.txt", "marker 1\n"
                                                              "    SetScriptFlag(1, 1)\n"
                                                              "    " +
                                                                  way +
                                                                  "\n"
                                                                  "    SetScriptFlag(2, 1)\n"}});
            // Flag 2 stays 0: whichever way failed, the script must not run on behind it. The
            // restart setting then decides whether a return to the title is left pending.
            EXPECT_EQ(flags, (std::vector{1, 0, 0, 0})) << way;
            EXPECT_TRUE(g_mainScript->HasEnded()) << way;
            EXPECT_EQ(g_nControllerState == ControllerState::PendingAction, !restarts) << way;
            EXPECT_EQ(g_pendingAction == PendingAction::ToTitle, !restarts) << way;
        }
    }
}

// The flags count up instead of being set, so a line that runs twice would show. If the failed
// call had left a record, Return would go back behind CallScript and flag 2 would become 2.
TEST_F(JumpCommands, CallOfAMissingScriptLeavesNothingToReturnFrom)
{
    const std::vector<int> flags = Play({{"Main.txt", "marker 1\n"
                                                      "    SetScriptFlag(1, GetScriptFlag(1) + 1)\n"
                                                      "    CallScript(\"Missing\", 1)\n"
                                                      "    SetScriptFlag(2, GetScriptFlag(2) + 1)\n"
                                                      "    Return()\n"
                                                      "    SetScriptFlag(3, 1)\n"}});
    EXPECT_EQ(flags, (std::vector{1, 1, 1, 0}));
}

// Calls have to use up the budget like other steps. Play never refills it, so Execute stops within
// the loop: flag 1 is not yet set and the script has not ended.
TEST_F(JumpCommands, ALoopOfCallsEndsWithTheBudget)
{
    const std::vector<int> flags = Play({{"Main.txt", "marker 1\n"
                                                      "    for i = 1 to 100000\n"
                                                      "        CallLabel(2)\n"
                                                      "    SetScriptFlag(1, 1)\n"
                                                      "marker 2\n"
                                                      "    Return()\n"}});
    EXPECT_EQ(flags[0], 0);
    EXPECT_FALSE(g_mainScript->HasEnded());
}
