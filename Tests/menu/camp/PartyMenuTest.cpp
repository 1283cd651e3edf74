/*
 * Covers the party menu as the hub of the camp: its layout, its commands, the difficulty, the link
 * bonuses and the figures in the character bar. Most tests set globals for mode, place and party,
 * open the menu and then press keys or execute its buttons. Results are read from the party, the
 * item storage and the script, whose wait word tells whether it may run on. A camp that ends must
 * release the script, and one that goes on must keep a menu open.
 */
#include "menu/camp/PartyMenu.h"

#include "base/Random.h"
#include "engine/platform/file/MapData.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "menu/camp/CampFixture.h"
#include "menu/camp/GameLevelWindow.h"
#include "menu/camp/LinkBonus.h"
#include "menu/camp/MainMenuWindow.h"
#include "menu/camp/PartyWindows.h"
#include "menu/common/MenuChar.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/widgets/AnimeButton.h"
#include "ui/widgets/ButtonList.h"

namespace
{

using enum CMainMenuWindow::Command;
using Layout = CMainMenuWindow::Layout;

class PartyMenuTest : public CampFixture
{
protected:
    // Both values have to be set before the menu opens, because its layout is chosen from them.
    void StartCamp(int location)
    {
        g_campStarted = true;
        m_party.fieldMap = location;
        Open(MenuType::Party);
    }

    static CAnimeButton* GetButton(CMainMenuWindow::Command command)
    {
        return Get<CPartyMenu>(MenuType::Party).GetMainWindow()->GetButton(command);
    }

    // Those of the buttons from the top down.
    static std::vector<int> ListCommands(const CMainMenuWindow& window)
    {
        // The outer loop goes over the buttons, so the numbers come in the order on screen, as in
        // 4, 14, 6, and not in that of the enumeration. A command that this layout lacks matches
        // no button and adds nothing.
        std::vector<int> commands;
        for (const auto& button : window.GetButtons())
            for (int command = 0; command < CommandCount; ++command)
                if (button == window.GetButton(CMainMenuWindow::Command(command)))
                    commands.push_back(command);
        return commands;
    }
};

TEST_F(PartyMenuTest, AChapterWithoutAFixedTitleIsCalledWhatTheStoryCallsIt)
{
    g_stateMap.m_mapString[key::EventName] = "Chapter Three";
    // Chapter 19 has a title of its own, which wins over the event name; 22 and -1 have none and
    // fall back to it.
    EXPECT_EQ(GetChapterTitle(19), "Last Kindlewave");
    EXPECT_EQ(GetChapterTitle(22), "Chapter Three");
    EXPECT_EQ(GetChapterTitle(-1), "Chapter Three");
}

TEST_F(PartyMenuTest, TheLayoutFollowsWhereThePartyIs)
{
    // The height is 32 plus 25 for each command: 11 commands give 307, 7 give 207. A case with a
    // command more or less needs its height changed too.
    const struct
    {
        int mode;
        bool isStarted;
        int location;
        Point size;
        std::vector<int> commands;
    } cases[] = {
        {GameMode::Story, false, -1, {282, 307}, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10}},
        {GameMode::Story, false, 0, {282, 282}, {0, 1, 2, 3, 4, 5, 6, 8, 9, 10}},
        {GameMode::Story, true, 0, {182, 357}, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}},
        {GameMode::Story, true, -1, {282, 307}, {0, 1, 2, 3, 4, 5, 6, 8, 9, 10, 12}},
        {GameMode::Checker, true, 0, {282, 257}, {0, 1, 2, 4, 14, 6, 10, 11, 12}},
        {GameMode::Diravi, false, -1, {282, 207}, {1, 2, 3, 4, 6, 9, 10}},
        {GameMode::Diravi, true, -1, {182, 282}, {1, 2, 3, 4, 6, 13, 9, 10, 11, 12}},
    };
    for (const auto& test : cases)
    {
        g_gameMode = test.mode;
        g_campStarted = test.isStarted;
        m_party.fieldMap = test.location;
        // ChooseLayout reads the three globals set just above, so they have to come first.
        auto* window = RegisterObject(std::make_unique<CMainMenuWindow>(6, 35, CMainMenuWindow::ChooseLayout()));
        EXPECT_EQ((Point{window->m_nWidth, window->m_nHeight}), test.size);
        EXPECT_EQ(ListCommands(*window), test.commands);
        window->Release();
    }
}

TEST_F(PartyMenuTest, TheScriptLearnsHowTheCampEnded)
{
    // Going on reports 1 and keeps the place; leaving reports 0 and sets it to -1.
    for (const auto& [command, result, location] : {std::tuple{GoOn, 1, 3}, {Leave, 0, -1}})
    {
        // The round before has left the script running, so it is stopped again to see this command
        // release it.
        g_nWaitWord = WaitWord::Stopped;
        StartCamp(3);
        GetButton(command)->Execute();
        EXPECT_EQ(g_mainScript->m_nRegisterA, result);
        EXPECT_EQ(g_nWaitWord, WaitWord::Run);
        EXPECT_EQ(g_nControllerState, ControllerState::Play);
        EXPECT_EQ(m_party.fieldMap, location);
        EXPECT_FALSE(g_campStarted);
    }
}

TEST_F(PartyMenuTest, CancelNeverLeavesTheScriptWaitingWithoutAMenu)
{
    // With the place at -1 Escape must not close the menu, as the script would wait on with
    // nothing on screen. From another menu it leads back to this one.
    StartCamp(-1);
    Play("0 tap Escape");
    EXPECT_EQ(g_currentMenuType, MenuType::Party);
    Open(MenuType::Load);
    Play("0 tap Escape");
    EXPECT_EQ(g_currentMenuType, MenuType::Party);

    StartCamp(3);
    // In a camp at a place, going back does end it, and then the script has to run.
    CMenuManager::GetInstance().GoBack();
    EXPECT_EQ(g_currentMenuType, MenuType::None);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
}

TEST_F(PartyMenuTest, AnEmptyBacklogAndAForbiddenSaveAreRefused)
{
    Open(MenuType::Party);
    // Nothing has been said yet, so there is no backlog to open.
    GetButton(Backlog)->Execute();
    EXPECT_EQ(g_currentMenuType, MenuType::Party);
    g_stateMap.m_mapInt[key::SaveDisabled] = 1;
    GetButton(Save)->Execute();
    EXPECT_EQ(g_currentMenuType, MenuType::Party);
}

TEST_F(PartyMenuTest, ADifficultyNeedsItsLevel)
{
    const int required = g_gameTables.locations.Find(3)->levels[3];
    // One level short of what difficulty 3 asks for here: if that is 50, she has 49. Her level
    // counts although she is not in the party.
    m_party.SetHeroineLevel(5, required - 1, false); // she is no member
    SetGameLevel(4);
    StartCamp(3);
    // Opening the camp has lowered 4 to 2, the highest her level allows, and the click must not
    // raise it.
    EXPECT_EQ(GetGameLevel(), 2);
    Play("0 click <300 225>");
    EXPECT_EQ(GetGameLevel(), 2);
    m_party.SetHeroineLevel(5, required, false);
    Wait(1);
    Play("0 click <300 225>");
    EXPECT_EQ(GetGameLevel(), 3);
    // A location that is not in the table asks for no level.
    EXPECT_EQ(GetRequiredLevel(9999, 4), 0);
}

TEST_F(PartyMenuTest, LinkBonusesComeOneByOneAndOnce)
{
    // Grants one bonus per call and turns an empty result into "none", so that the order can be
    // compared by title.
    const auto next = [] { return GrantNextLinkBonus().value_or(LinkBonusNotice{"none", "", ""}).title; };
    m_party.previousGameFound = true;
    g_addOnBits = 1 << 0 | 1 << 2 | 1 << 9;
    EXPECT_EQ(next(), "前作連動特典");
    EXPECT_EQ(next(), "エクスカリバー");
    EXPECT_EQ(next(), "アイウェアセット");
    EXPECT_EQ(next(), "none");
    // The hammer belongs to bit 2 and was passed over until heroine 1 joined. The others do not
    // come a second time.
    Join({1});
    EXPECT_EQ(next(), "まぐろハンマー");
    EXPECT_EQ(next(), "none");
    EXPECT_EQ(m_party.money, 500);
    EXPECT_EQ(GetItemStorage().GetWeapon(1, 0).row, 18);
    EXPECT_EQ(GetItemStorage().GetCostumeCount(), 5);
}

// In a camp that the script waits for, the menu must stay.
TEST_F(PartyMenuTest, ThePressThatDismissesABonusDoesNothingElse)
{
    m_party.previousGameFound = true;
    // Together with the previous game this makes two bonuses, one for each press below.
    g_addOnBits = 1;
    StartCamp(3);
    for (const char* press : {"0 tap Escape", "0 click <1208 688>"})
    {
        Wait(70); // it has to be read first
        EXPECT_TRUE(CPopupEffectManager::GetInstance().HasGetItemRare());
        Play(press);
        // Without the notice, Escape would end this camp, as the last press of the test does.
        EXPECT_EQ(g_currentMenuType, MenuType::Party);
        EXPECT_TRUE(g_campStarted);
    }
    Wait(60);
    EXPECT_FALSE(CPopupEffectManager::GetInstance().HasGetItemRare());
    // Both notices are gone and the script still waits, so neither press reached the menu.
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
    Play("0 tap Escape");
    EXPECT_EQ(g_currentMenuType, MenuType::None);
    EXPECT_FALSE(g_campStarted);
}

TEST_F(PartyMenuTest, TheWeaponOfAnAddOnIsFoundOnceItWasGiven)
{
    const auto countFinds = [] {
        int finds = 0;
        // So many draws make it very unlikely to miss a rare row that can be found.
        for (int draw = 0; draw < 3000; ++draw)
            finds += CreateRandomWeapon(99).row == 8;
        return finds;
    };
    g_addOnBits = 1;
    // Owning the add-on is not enough; its weapon joins the random finds only after the bonus has
    // been granted.
    EXPECT_EQ(countFinds(), 0);
    ASSERT_TRUE(GrantNextLinkBonus());
    EXPECT_GT(countFinds(), 0);
}

TEST_F(PartyMenuTest, ALinkBonusWaitsForRoom)
{
    ITEMSTORAGE& items = GetItemStorage();
    g_addOnBits = 1 << 0 | 1 << 9;
    // Adds until the storage refuses, so the test does not depend on the limit.
    while (items.AddWeapon(CreateWeaponItem(0, 1, false)))
        ;
    // With 995 costumes the set finds no room; with 994, after the removal below, it does.
    while (items.GetCostumeCount() < 995)
        items.AddCostume(CreateCostumeItem(0, 1, false));
    EXPECT_FALSE(GrantNextLinkBonus());
    items.RemoveCostume(items.GetCostume(0).id);
    // The sword would come first but has no room yet. A bonus that has to wait does not hold up
    // those after it.
    EXPECT_EQ(GrantNextLinkBonus()->title, "アイウェアセット");
    items.RemoveWeapon(items.GetWeapon(0, 0).id);
    EXPECT_EQ(GrantNextLinkBonus()->title, "エクスカリバー");
}

TEST_F(PartyMenuTest, FiguresLineUpWithoutGaps)
{
    Join({2, 3});
    Open(MenuType::Status);
    // Gives the figures time to reach their places.
    Wait(80);
    const CMenuCharManager& bar = GetCharacterBar();
    // Places are 80 apart from 80 on, and heroine 3 stands before heroine 2.
    EXPECT_EQ(bar.GetFigure(0)->GetX(), 80);
    EXPECT_EQ(bar.GetFigure(3)->GetX(), 160);
    EXPECT_EQ(bar.GetFigure(2)->GetX(), 240);

    m_party.heroines[3].isMember = false;
    // A partner who is no longer a member has to be dropped when the menu opens, and figure 2
    // closes the gap from 240 to 160.
    m_party.partner = 3;
    Open(MenuType::Status);
    EXPECT_EQ(bar.GetFigure(3), nullptr);
    EXPECT_EQ(bar.GetFigure(2)->GetX(), 160);
    EXPECT_EQ(m_party.partner, -1);
}

TEST_F(PartyMenuTest, TheFurtherAFigureHasToGoTheFaster)
{
    using enum CMenuChar::Gait;
    // The pairs sit on both sides of each limit: from 64 a figure runs, from 256 it jumps.
    for (const auto& [distance, gait] : {std::pair{63, Walk}, {64, Run}, {255, Run}, {256, Jump}})
    {
        CMenuChar* figure = RegisterObject(std::make_unique<CMenuChar>(0, 80 + distance));
        figure->Show();
        figure->SetDisplayMode(FigureMode::LinedUpLeft);
        // The gait is read early, while the figure is still on its way to 80.
        RunFrames(2);
        EXPECT_EQ(figure->GetGait(), gait) << distance;
        RunFrames(40);
        EXPECT_EQ((Point{figure->GetX(), figure->GetY()}), (Point{80, 690}));
    }
}

TEST_F(PartyMenuTest, FastPressesLeaveNothingBehind)
{
    Join({1, 2, 3});
    // At -1 Escape cannot end the camp, so the presses stay within the menus.
    StartCamp(-1);
    const int buttons = g_buttonList.GetCount();
    const char* const keys[] = {"Enter", "Escape", "Up", "Down", "Right", "C"};
    // The fixed seed gives the same presses on each run, so a failure can be repeated.
    RandomEngine random(7);
    for (int round = 0; round < 150; ++round)
    {
        const int types[] = {MenuType::Status, MenuType::Help};
        if (g_currentMenuType == MenuType::Party)
            CMenuManager::GetInstance().SwitchMenu(types[random.Between(0, 1)], -1);
        // A single frame per round: menus are switched again while those before are still opening
        // or closing.
        Play(std::string("0 tap ") + keys[random.Between(0, 5)], 1);
    }
    Open(MenuType::Party);
    EXPECT_FALSE(GetMenuObject(MenuType::Status));
    EXPECT_FALSE(GetMenuObject(MenuType::Help));
    EXPECT_FALSE(g_helpWindow);
    // A menu that left buttons behind would raise the count above that of the start.
    EXPECT_EQ(g_buttonList.GetCount(), buttons);
    EXPECT_TRUE(g_focus);
}

} // namespace
