/*
 * Lets one script run when a menu opens and another when it closes, and checks that neither leaves
 * a value in the rollback entry of the story. The same script runs first as the main script, which
 * is then replaced by an empty one.
 */
#include "adv/menu/SampleMenu.h"
#include "adv/menu/StoryFixture.h"
#include "state/RollbackHistory.h"
#include "state/SystemData.h"

namespace
{

constexpr int kOpened = 5; // flags
constexpr int kClosed = 6;

class MenuScripts : public StoryFixture
{
protected:
    ~MenuScripts() override
    {
        // The menu manager is a singleton and outlives the test, so it has to load the emptied
        // settings again.
        g_systemData.menuOpenScript = g_systemData.menuCloseScript = {};
        CMenuManager::GetInstance().LoadScripts();
        g_rollbackHistory.clear();
    }
};

} // namespace

// What the main script reads from outside is kept for the way back. A value of another script among it would answer the
// wrong question.
TEST_F(MenuScripts, LeaveNothingAmongTheValuesOfTheStory)
{
    Run("    SetScriptFlag(5, Random(1) + GetMouseX() * 0 + 1)\n    end\n\nmarker 2\n"
        "    SetScriptFlag(6, Random(1) + 1)\n    end");
    g_mainScript = std::make_unique<CScript>();
    g_settingsPack->OpenFolder(m_game.folder / "");
    g_systemData.menuOpenScript = {"Main.bin", 1};
    g_systemData.menuCloseScript = {"Main.bin", 2};
    CMenuManager& menus = CMenuManager::GetInstance();
    menus.LoadScripts();
    // The run above has already set this flag to 1; without the reset the check below would prove
    // nothing.
    SetScriptFlag(kOpened, 0);
    g_rollbackHistory.emplace_back();
    g_menuMakers = {CSampleMenu::GetMaker()};

    g_nWaitWord = WaitWord::Menu;
    menus.OpenMenu(MenuType::Settings);
    Play("");
    Play("0 tap Escape");
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
    EXPECT_EQ(GetScriptFlag(kOpened), 1);
    EXPECT_EQ(GetScriptFlag(kClosed), 1);
    EXPECT_TRUE(g_rollbackHistory.back().values.empty());
}
