/*
 * Calls script commands that open menus and windows and watches the wait word, which tells whether
 * the script may go on. A command that opens a screen stops the script, except 465, and closing
 * the screen has to let it run again.
 */
#include "challenge/checker/CheckerResult.h"
#include "command/CampCommands.h"
#include "command/CheckerCommands.h"
#include "command/FloorCommands.h"
#include "engine/script/CommandTable.h"
#include "game/SceneSteps.h"
#include "menu/camp/CampFixture.h"
#include "menu/camp/TensionUpWindow.h"

#include <utility>
#include <vector>

namespace
{

class MenuCommandsTest : public CampFixture
{
protected:
    MenuCommandsTest()
    {
        if (!FindCommand(443))
            AddCampCommands();
        if (!FindCommand(462))
            AddPartyCommands();
        // EndScriptLoad is hooked to the menu here, so that leaving the load screen can take back
        // the pending load.
        g_menuCompanions.push_back({"script's load", [](int) {}, EndScriptLoad});
        g_nWaitWord = WaitWord::Run;
    }

    static void Call(int id, std::vector<ScriptValue> arguments = {})
    {
        FindCommand(id)->run(*g_mainScript, ScriptArgs(std::move(arguments)));
    }
};

TEST_F(MenuCommandsTest, ALoadThatIsCalledOffIsNotPendingAnyMore)
{
    Call(825);
    EXPECT_EQ(g_currentMenuType, MenuType::Load);
    EXPECT_EQ(g_nWaitWord, WaitWord::Menu);
    Wait(20);
    EXPECT_TRUE(g_scriptLoadPending);
    CMenuManager::GetInstance().GoBack();
    Wait(20);
    EXPECT_FALSE(g_scriptLoadPending);
}

TEST_F(MenuCommandsTest, OnlyOneOfTheMapsCommandsStopsTheScript)
{
    for (const auto& [id, wait] : {std::pair<int, int>(465, WaitWord::Run), {743, WaitWord::Stopped}})
    {
        Call(id, {0});
        EXPECT_TRUE(GetMenuObject(MenuType::Location));
        EXPECT_EQ(g_nWaitWord, wait);
        // Releasing the window makes the second command open one of its own instead of finding the
        // first.
        GetMenuObject(MenuType::Location)->Release();
    }
}

// Nobody else knows of the first one, which would hold the script when the game is long another.
TEST_F(MenuCommandsTest, ASecondScreenTakesThePlaceOfTheFirst)
{
    if (!FindCommand(827))
        AddCheckerCommands();
    if (!FindCommand(831))
        AddFloorCommands();
    const struct
    {
        int id;
        std::vector<ScriptValue> arguments;
        void (*leave)();
    } screens[] = {
        {784, {0}, ReleaseTensionUp},
        {827, {}, ReleaseCheckerResult},
        {831, {}, [] { ReleaseFloorSelect({}); }},
        {832, {}, [] { ReleaseFloorSelect({}); }},
    };
    for (const auto& [id, arguments, leave] : screens)
    {
        // The second call comes while the first screen is still open. A single leave must then be
        // enough to set the wait word back to Run, so no wait of the replaced screen may remain.
        Call(id, arguments);
        Call(id, arguments);
        EXPECT_NE(g_nWaitWord, WaitWord::Run) << id;
        leave();
        EXPECT_EQ(g_nWaitWord, WaitWord::Run) << id;
    }
}

} // namespace
