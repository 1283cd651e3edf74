/*
 * Compiles a one-line script that shows the checker's result, executes it with the replay flag set
 * and checks that the flag is cleared while the script has not ended.
 */
#include "command/CheckerCommands.h"

#include "GameFixture.h"
#include "TempFolder.h"
#include "engine/script/CommandTable.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/ControllerState.h"

namespace
{

using CheckerCommands = GameFixture;

// A replay that passed it over would lose the run's points.
TEST_F(CheckerCommands, AJumpAheadEndsInFrontOfTheResult)
{
    // The command table outlives a single test, so the commands are added only if 827 is missing.
    if (!FindCommand(827))
        AddCheckerCommands();
    const TempFolder folder;
    for (const auto& [name, bytes] : sampledata::CompileScripts({{"Main.txt", "ShowCheckerResult()"}}))
        folder.Write(name, {bytes.begin(), bytes.end()});
    g_contentPack->OpenFolder(folder / "");
    g_mainScript = std::make_unique<CScript>();
    ASSERT_TRUE(g_mainScript->Load("Main.bin", g_contentPack.get()));
    g_bStateReplay = true;
    while (g_bStateReplay && g_mainScript->Execute())
    {
    }
    EXPECT_FALSE(g_bStateReplay);
    EXPECT_FALSE(g_mainScript->HasEnded());
}

} // namespace
