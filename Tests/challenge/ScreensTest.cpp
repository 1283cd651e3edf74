/*
 * Plays the checker challenge's screens with scripted keys, clicks and waits, and checks what they
 * leave in the records, the main script's register and g_nWaitWord. The fixture opens a small game
 * folder as the content pack and installs the makers of the stage selection and the ranking. A
 * test opens a menu or registers a result screen, lets Play or Wait move the frames on, and then
 * reads the global state or the ranking's detail. The ranking gets its rows from the server object
 * inside m_player, which the tests fill and alter first.
 */
#include "adv/menu/MenuFixture.h"
#include "challenge/checker/CheckerResult.h"
#include "challenge/checker/CheckerResultRank.h"
#include "challenge/checker/CheckerStageSelect.h"
#include "challenge/ranking/RankingFixture.h"
#include "challenge/ranking/RankingMenu.h"
#include "challenge/ranking/RankingMenuDetail.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "game/save/ConfigFile.h"
#include "game/save/SaveParts.h"
#include "state/PersistentTables.h"
#include "ui/ObjectSlots.h"
#include "ui/widgets/MessageBox.h"
#include "ui/widgets/ScrollBar.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace
{

using testing::ElementsAre;

// Pictures, stands and sounds are missing: that must stop no screen.
class CheckerScreensTest : public MenuFixture
{
protected:
    CheckerScreensTest()
    {
        for (const char* name : {"NetRanking", "CheckerResultParts"})
            WriteSprite(name);
        g_contentPack->OpenFolder(m_game.folder / "");
        g_menuMakers = {CCheckerStageSelect::GetMaker(), CRankingMenu::GetMaker()};
        g_mainScript = std::make_unique<CScript>();
        // Starting from Stopped lets a test see that a screen has set it to Run.
        g_nWaitWord = WaitWord::Stopped;
        g_persistentTables.Reset();
        m_player.party.Initialize(true);
    }

    // A wheel turn of zero moves nothing, so this only lets frames pass.
    static void Wait(int frames) { Play("0 wheel 0", frames); }

    static void Open(int type)
    {
        CMenuManager::GetInstance().OpenMenu(type, -1);
        Wait(20);
    }

    static const CRankingMenuDetail& GetDetail()
    {
        return *dynamic_cast<CRankingMenu&>(*GetMenuObject(MenuType::Ranking)).GetDetail();
    }

    static std::vector<int> GetFigures()
    {
        std::vector<int> heroines;
        // Empty child pointers are skipped. A child of another type makes the cast throw, which
        // fails the test.
        for (const CObjectPointer& child : GetDetail().GetChildren())
            if (child)
                heroines.push_back(dynamic_cast<CMenuChar&>(*child).GetHeroine());
        return heroines;
    }

    OnlinePlayer m_player;
};

TEST_F(CheckerScreensTest, OnlyAnOpenStageCanBeChosen)
{
    g_mainScript.reset(); // it would run on
    // Only the value for stage 1 is set. Enter on the first row therefore chooses nothing and the
    // menu stays; Down then brings the focus to the row that can be chosen.
    g_persistentTables.systemValues.Set(18 + 1, 1);
    Open(MenuType::CheckerStage);
    Play("0 tap Enter; +5 tap Down");
    ASSERT_TRUE(GetMenuObject(MenuType::CheckerStage));
    // The script is back before the choice is made, because its register takes the answer: the
    // stage, or -1 after going back.
    g_mainScript = std::make_unique<CScript>();
    GetSystemCommand().ExecuteAction(GetFocus());
    EXPECT_EQ(g_mainScript->m_nRegisterA, 1);
    EXPECT_EQ(GetCurrentCheckerStage(), 1);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    EXPECT_FALSE(g_bMenuOpen);

    Open(MenuType::CheckerStage);
    CMenuManager::GetInstance().GoBack();
    EXPECT_EQ(g_mainScript->m_nRegisterA, -1);
    // -1 goes round to the last of the three stages, which is 2.
    EXPECT_EQ(GetCurrentCheckerStage(), 2);
}

TEST_F(CheckerScreensTest, TheResultIsRecordedAtOnceAndLeadsThroughTheRanking)
{
    g_mainScript.reset();
    BATTLESTATUS& party = m_player.party;
    // 1000 steps and no feats make (5000 + 0) / 10 = 500 points, the total expected below.
    party.statistics[PartyConfig::Checker].steps = 1000;
    const CostumeItem costume = CreateCostumeItem(45, 1, false);
    ASSERT_TRUE(GetItemStorage().AddCostume(costume));
    party.leader = 2;
    party.partner = -1;
    // The party wears costumes by item id, while the record must show the costume's number, 45.
    // The missing partner, -1, becomes an empty Fighter.
    party.heroines[2].costumes = {-1, costume.id, -1, -1, -1};
    SetCheckerStageWrapped(1);
    g_nWaitWord = WaitWord::Run;
    // The checks follow without a frame in between, so registering the screen is enough to record
    // the run. The pointer is kept because it turns null once the screen is gone.
    const CObjectPointer screen = RegisterObject(std::make_unique<CCheckerResult>());
    EXPECT_EQ(Records().GetPlayCount(1), 1);
    EXPECT_EQ(Records().GetBestTotalPoint(1), 500);
    EXPECT_EQ(Records().GetOwnEntry(1).attacker.heroine, 2);
    EXPECT_THAT(Records().GetOwnEntry(1).attacker.costumes, ElementsAre(-1, 45, -1, -1, -1));
    EXPECT_EQ(Records().GetOwnEntry(1).partner, CHECKERENTRY::Fighter{});

    Wait(500);
    // The first Enter does not lead on, even with 700 frames to follow; it takes the second to
    // open the ranking. The script stays stopped until the ranking is closed, and the result
    // screen goes with it.
    Play("0 tap Enter", 700);
    EXPECT_FALSE(g_bMenuOpen);
    Play("0 tap Enter", 100);
    EXPECT_EQ(g_currentMenuType, MenuType::Ranking);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
    Play("0 tap Escape", 30);
    EXPECT_FALSE(screen);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
}

TEST_F(CheckerScreensTest, ARunThatIsOverOutlivesAKill)
{
    g_settingsParts = {g_checkerRecordsPart};
    LoadConfigFile();
    m_player.party.statistics[PartyConfig::Checker].steps = 1000;
    SetCheckerStageWrapped(1);
    RegisterObject(std::make_unique<CCheckerResult>());
    // Nothing was saved here by the test itself, so what is loaded now can only be what the result
    // screen wrote when it was registered.
    EXPECT_TRUE(LoadConfigFile());
    EXPECT_EQ(Records().GetPlayCount(1), 1);
    EXPECT_EQ(Records().GetBestTotalPoint(1), 500);
    // The list is global, and the next test would otherwise save and load this part too.
    g_settingsParts.clear();
}

TEST_F(CheckerScreensTest, TheSpecialNameGetsItsFixedComment)
{
    // The name matches the one the player registers under, so the entry gets the set sentence. No
    // stage was chosen, which makes it a run of stage 0.
    m_player.folder.Write("Ranking.ini", "[Ranking]\nSpecialName=Me\n");
    m_player.Registers();
    RegisterObject(std::make_unique<CCheckerResult>());
    EXPECT_STREQ(Records().GetOwnEntry(0).sentence, "今日の幕切れには@nかもめも目をまるくした！");
    EXPECT_STREQ(Records().GetOwnEntry(0).name, "Me");
}

TEST_F(CheckerScreensTest, TheGradeRisesWithTheGauge)
{
    CCheckerResult* const screen = RegisterObject(std::make_unique<CCheckerResult>());
    const auto add = [&](int category, std::uint8_t rank) {
        return RegisterObject(std::make_unique<CCheckerResultRank>(*screen, category, CHECKERENTRY::Score{1, rank}, 0));
    };
    const CCheckerResultRank* const first = add(0, 59);
    const CCheckerResultRank* const last = add(6, 60);
    // After 85 frames the first gauge is on its way and shows grade 2, while the seventh has not
    // begun.
    Wait(15 + 70);
    EXPECT_EQ(first->GetGrade(), 2);
    EXPECT_EQ(last->GetGrade(), 0);
    Play("0 tap Enter", 2);
    EXPECT_TRUE(first->IsDone());
    EXPECT_FALSE(last->IsDone()) << "it waits for its turn";
    // Category 6 has its turn after 6 * 32 = 192 frames. With the 85 waited, the 2 played and
    // these 107 it is frame 194, so Enter now finishes it too.
    Wait(6 * 32 - 85);
    Play("0 tap Enter", 2);
    EXPECT_TRUE(last->IsDone());
    EXPECT_EQ(first->GetGrade(), 5);
    EXPECT_EQ(last->GetGrade(), 6);
    // Sixty steps are a second, shown as minutes, seconds and hundredths. 3599 steps are 59
    // seconds and 59/60, cut to 98 hundredths; 61 minutes show as 01, since whole hours are
    // dropped, and 3 steps as 05.
    EXPECT_EQ(CCheckerResultRank::GetTimeDigits(3599), "005998");
    EXPECT_EQ(CCheckerResultRank::GetTimeDigits(61 * 3600 + 3), "010005");
}

TEST_F(CheckerScreensTest, KeysReachTheButtonsAndCancelEndsOnlyWhatIsInFront)
{
    // Whatever is asked, the server answers with an error, so the upload below must end in a
    // message.
    m_player.server.fixedAnswer = "HTTP/1.0 500 Broken\r\n\r\n";
    m_player.Registers();
    Open(MenuType::Ranking);
    Play("0 tap Right; +3 tap Down; +3 tap Down; +3 tap Enter", 30);
    ASSERT_TRUE(g_checkWindow);
    // Right had moved the focus to the buttons, so the two Downs walked there and did not scroll
    // the list.
    EXPECT_EQ(g_scrollBar->GetPosition(), 0);
    Play("0 tap Escape", 30);
    EXPECT_TRUE(m_player.server.GetRequests().empty());

    // Enter opens the window again, and Left goes to the answer that sends. The one request fails
    // and brings up the message box; each Escape then closes one layer, first the box and after it
    // the ranking.
    Play("0 tap Enter; +30 tap Left; +3 tap Enter", 60);
    EXPECT_TRUE(g_messageBox);
    EXPECT_EQ(m_player.server.GetRequests().size(), 1u);
    Play("0 tap Escape", 30);
    EXPECT_FALSE(g_messageBox);
    EXPECT_EQ(g_currentMenuType, MenuType::Ranking);
    Play("0 tap Escape");
    EXPECT_FALSE(g_bMenuOpen);
}

TEST_F(CheckerScreensTest, UpAndDownWalkThroughTheRanking)
{
    RankingServer& server = m_player.server;
    // The rivals have 900 points down to 801, so the points tell the row: 900 less its index.
    for (int rival = 0; rival < 100; ++rival)
        server.AddRecord(0, server.AddUser("Rival", "rival@quay"), 10000, 900 - rival);
    ASSERT_TRUE(Records().DownloadRanking(0));
    const auto getPoints = [] { return GetDetail().GetEntry().GetTotalPoint(); };

    Open(MenuType::Ranking);
    Play("0 tap Down; +3 tap Down; +3 tap Enter");
    EXPECT_EQ(getPoints(), 898);
    Play("0 tap Up; +3 tap Up; +3 tap Up; +3 tap Enter"); // round to the last
    EXPECT_EQ(getPoints(), 801);
    Play("0 tap Right; +3 tap Up; +3 tap Enter"); // to the buttons, and back to what can be seen
    EXPECT_EQ(getPoints(), 801);
    // Home shows the top again, and Up from the buttons enters the list at the lowest row in view,
    // the fourteenth: 900 - 13 = 887.
    Play("0 tap Home; +3 tap Right; +3 tap Up; +3 tap Enter");
    EXPECT_EQ(getPoints(), 887);
}

TEST_F(CheckerScreensTest, RowsShowTheirRunsAndOnlyHeroinesWhoExist)
{
    RankingServer& server = m_player.server;
    for (int rival = 0; rival < 40; ++rival)
        server.AddRecord(0, server.AddUser("Rival", "rival@quay"), 10000, 900 - rival);
    server.records[0][RankingServer::Partner] = "6";
    // There is no heroine 7, so the second row may show its partner alone. The costly numbers
    // behind the partner belong to no item and must not stop the row from being shown.
    server.records[1][RankingServer::Attacker] = "7";
    std::fill_n(&server.records[1][RankingServer::Partner + 1], 6, "99999");
    server.records[1][RankingServer::Partner] = "3";
    server.AddRecord(0, m_player.Registers(), 10000, 5);
    Records().AddResult(0, MakeRun(5));
    ASSERT_TRUE(Records().DownloadRanking(0));
    Records().m_nBoard = CheckerBoard::Overall;

    Open(MenuType::Ranking);
    Play("0 click <900 120>");
    EXPECT_THAT(GetFigures(), ElementsAre(0, 6));
    Play("0 click <900 150>");
    EXPECT_THAT(GetFigures(), ElementsAre(3));
    Play("0 click <900 600>");
    EXPECT_EQ(GetDetail().GetEntry(), MakeRun(5));
    Play("0 click <900 100>"); // above the list
    EXPECT_EQ(GetDetail().GetEntry(), MakeRun(5));
    // The list has moved: this spot held the best rival before and now holds the player's own row
    // as the server sent it, with a name that MakeRun does not set.
    Play("0 click <900 120>");
    EXPECT_STREQ(GetDetail().GetEntry().name, "Me");

    // One step back from stage 0 goes round to 2, which has no runs and so no figures; one step on
    // returns to 0.
    Play("0 click <700 695>");
    EXPECT_EQ(GetCurrentCheckerStage(), 2);
    EXPECT_THAT(GetFigures(), ElementsAre());
    Play("0 click <850 695>");
    EXPECT_EQ(GetCurrentCheckerStage(), 0);
}

} // namespace
