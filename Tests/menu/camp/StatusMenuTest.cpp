/*
 * Drives the status menu and the tension window with scripted input and checks the party, the
 * windows and the scroll bar. The fixture's helpers buy a level for heroine 0 by a click at a
 * fixed place and compare the window layout with the scroll bar. Party, game mode, popups and
 * scroll bar are shared globals, so tests set what they depend on before opening the menu.
 */
#include "menu/camp/StatusMenu.h"

#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "menu/camp/CampFixture.h"
#include "menu/camp/TensionUpWindow.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "ui/widgets/MenuGauge.h"
#include "ui/widgets/ScrollBar.h"

namespace
{

class StatusMenuTest : public CampFixture
{
protected:
    static CStatusMenu& GetMenu() { return Get<CStatusMenu>(MenuType::Status); }
    static void BuyLevel() { Play("0 click <157 86>"); }

    // The experience still missing for the next level, which is also its price in money.
    int GetCost() const { return m_party.heroines[0].nextExperience - m_party.heroines[0].experience; }

    // Walks the windows from y 35, moved up by the scroll position, with a gap of 5 between
    // neighbours. The total is the end of the last window without the gap after it; adding the
    // position back makes it independent of scrolling.
    static void ExpectStacked()
    {
        int y = 35 - g_scrollBar->GetPosition();
        for (const auto& window : GetMenu().GetWindows())
        {
            EXPECT_EQ(window->GetY(), y);
            y += window->m_nHeight + 5;
        }
        EXPECT_EQ(g_scrollBar->GetTotal(), y - 5 + g_scrollBar->GetPosition());
    }
};

TEST_F(StatusMenuTest, TheThirdButtonGoesRoundTheMembers)
{
    Join({2, 3});
    Open(MenuType::Status);
    // From heroine 0 the button goes backwards through 0, 2, 3 and wraps to 3 first; with Shift
    // held it goes forwards, from 0 to 2.
    for (const int heroine : {3, 2, 0})
    {
        Play("0 tap C");
        EXPECT_EQ(GetMenu().GetCharNo(), heroine);
    }
    Play("0 press LeftShift; +2 tap C");
    EXPECT_EQ(GetMenu().GetCharNo(), 2);
}

TEST_F(StatusMenuTest, WindowsMakeRoomForHerSkills)
{
    Join({1});
    for (int slot = 0; slot < 3; ++slot)
    {
        CostumeItem costume = CreateCostumeItem(0, 1, false);
        costume.effects = {{{3, 0, 5, 0}}};
        GetItemStorage().AddCostume(costume);
        m_party.heroines[1].costumes[slot] = costume.id;
    }
    Open(MenuType::Status);
    const int total = g_scrollBar->GetTotal();
    // Two steps down scroll to 60, and three changes in a party of two end at heroine 1. The
    // scroll position must survive the changes, while the total grows by the 50 that her skills
    // need.
    Play("0 tap Down; +3 tap Down; +3 tap C; +3 tap C; +3 tap C", 30);
    EXPECT_EQ(g_scrollBar->GetPosition(), 60);
    EXPECT_EQ(g_scrollBar->GetTotal(), total + 50);
    ExpectStacked();
}

TEST_F(StatusMenuTest, ALevelCostsWhatSheLacks)
{
    // With some experience already gained, the price is the remainder and not the whole step.
    m_party.AddExp(0, 4);
    Open(MenuType::Status);
    m_party.money = GetCost() - 1;
    BuyLevel();
    EXPECT_EQ(m_party.heroines[0].level, 1);
    ++m_party.money;
    BuyLevel();
    EXPECT_EQ(m_party.heroines[0].level, 2);
    EXPECT_EQ(m_party.money, 0);

    // At level 99 even a full purse buys nothing, so no money may go.
    m_party.SetHeroineLevel(0, 99, false);
    m_party.money = BATTLESTATUS::kMaxMoney;
    BuyLevel();
    EXPECT_EQ(m_party.money, BATTLESTATUS::kMaxMoney);
}

TEST_F(StatusMenuTest, SomeLevelsAreAnnounced)
{
    const struct
    {
        int mode;
        int level;
        bool isAnnounced;
    } cases[] = {{GameMode::Story, 3, false},
                 {GameMode::Diravi, 3, true},
                 {GameMode::Story, 10, true},
                 {GameMode::Story, 11, false}};
    for (const auto& test : cases)
    {
        g_gameMode = test.mode;
        // One level below the target, so that a single purchase reaches it.
        m_party.SetHeroineLevel(0, test.level - 1, true);
        m_party.money = GetCost();
        Open(MenuType::Status);
        BuyLevel();
        EXPECT_EQ(m_party.heroines[0].level, test.level);
        EXPECT_EQ(CPopupEffectManager::GetInstance().HasGetItemRare(), test.isAnnounced) << test.level;
        // The popup manager is shared by all cases: the popup of level 10 would otherwise still be
        // found at level 11.
        CPopupEffectManager::GetInstance().ReleaseAll();
        Wait(20);
        ExpectStacked();
    }
}

TEST_F(StatusMenuTest, AGaugeShowsBaseGainsAndWhatRemains)
{
    // Base 20 is the first value, the gains 3 and 5 raise the second to 28, and the costumes' -8
    // leaves 20 as the third.
    m_party.heroines[0].stats[Stat::Strength] = {.bonus = 3, .costumes = -8, .weapon = 5, .base = 20, .growth = 0};
    const CMenuGauge* gauge = RegisterObject(std::make_unique<CStatusWindow>(0, 0, 0))->GetGauge(Stat::Strength);
    EXPECT_EQ((std::array{gauge->GetValue(0), gauge->GetValue(1), gauge->GetValue(2)}), (std::array{20, 28, 20}));
}

TEST_F(StatusMenuTest, TheTensionWindowGivesTheScriptBack)
{
    g_mainScript.reset();
    const CObjectPointer window = RegisterObject(std::make_unique<CTensionUpWindow>(0));
    // After the first Enter the wait word is still Show; the second one ends the window and sets
    // it to Run.
    Play("10 tap Enter", 100);
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
    Play("0 tap Enter", 35);
    EXPECT_FALSE(window);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
}

} // namespace
