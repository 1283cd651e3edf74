/*
 * Checks what CQuestManager stores, apart from how its windows look: the state of each quest, the
 * pay, and the target of the hunt. States live as bytes in g_stateMap, which grows on demand,
 * while the hunt draws a map and a named enemy from the uniqueUnits table and hands the map number
 * over once. The hunt is tested twice, on small maps with a row of the test's own, and on the
 * sample game, where its target has to follow the state map.
 */
#include "quest/QuestFixture.h"

#include "base/Random.h"
#include "fieldmap/FieldFixture.h"
#include "state/GameData.h"

#include <map>
#include <set>

namespace
{

using QuestManagerTest = QuestFixture;

TEST_F(QuestManagerTest, StatesGrowAsTheyAreAskedFor)
{
    // The reference is bound to the vector inside the state map, so the last check sees it grow
    // from three bytes to six when quest 5 is activated.
    const std::vector<std::uint8_t>& states = g_stateMap.m_mapBinary[key::QuestStates] = {7, 0, 3};
    EXPECT_EQ(Quests().ActivateQuest(0), QuestState::Finished);
    EXPECT_EQ(Quests().ActivateQuest(5), QuestState::Appeared);
    // Ids below zero or far too large are neither stored nor allowed to grow the array.
    for (const int id : {-1, 65536, 2'000'000'000})
    {
        Quests().SetQuestState(id, QuestState::Accepted);
        EXPECT_EQ(Quests().ActivateQuest(id), QuestState::NotMet);
    }
    EXPECT_THAT(states, testing::ElementsAre(7, 0, 3, 0, 0, 1));
}

TEST_F(QuestManagerTest, AQuestWithoutARowHasOnlyItsState)
{
    // Without a row there is nothing to show or pay, but the state still moves on and the script
    // is never made to wait.
    Quests().RunQuestScript(47);
    Quests().ShowInformation(47, true);
    EXPECT_EQ(State(47), QuestState::Appeared);
    Quests().SucceedQuest(47);
    Quests().ShowResult(47);
    EXPECT_EQ(State(47), QuestState::Finished);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
}

TEST_F(QuestManagerTest, AReplayChangesStatesAndShowsNothing)
{
    g_bStateReplay = true;
    m_party.battleUnits.resize(2);
    Quests().ShowHappeningEffect();
    Quests().ShowInformation(0, false);
    // Nobody can answer during a replay, so the second argument decides: false gives state 5 and
    // answer 1, true gives state 2 and answer 0.
    EXPECT_EQ(std::pair(State(0), g_mainScript->m_nRegisterA), std::pair(5, 1));
    Quests().ShowInformation(0, true);
    EXPECT_EQ(std::pair(State(0), g_mainScript->m_nRegisterA), std::pair(2, 0));
    EXPECT_TRUE(m_party.battleUnits.empty());
    Quests().FailQuest(0);
    EXPECT_EQ(State(0), QuestState::Failed);
    Quests().SucceedQuest(0);
    // The money arrives within the call, with no frame run in between.
    EXPECT_EQ(std::pair(State(0), m_party.money), std::pair(6, kReward));
    Quests().ShowResult(0);
    EXPECT_EQ(State(0), QuestState::Finished);
    EXPECT_FALSE(g_questWindow);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
}

// Named enemies on small maps. There is no table of quests: the hunt's row is the test's own.
class HuntTest : public fieldmap::FieldFixture
{
protected:
    HuntTest()
    {
        // A fixed seed makes the draws below the same in every run.
        SeedRand(5);
        for (const int map : {1, 2})
            AddMap(ReadPlan("row 0000"), map);
    }

    // One named enemy on each, with enemy row 2.
    static void PutUniqueUnitsOn(std::initializer_list<int> maps)
    {
        // A unit fills kRowsOfUnit rows in a row, all with the same map, and is known by the first
        // of them. With three rows to a unit, the units at places 0, 2 and 4 of the list begin at
        // rows 0, 6 and 12.
        std::string rows;
        for (const int map : maps)
            for (int row = 0; row < UNIQUEUNITINFO::kRowsOfUnit; ++row)
                rows += std::to_string(map) + "\t0\t3\t2\t4\t0\t1\t0\t-1\n";
        LoadRows(GetFieldTables().uniqueUnits, rows);
    }

    static CQuestManager& Quests() { return CQuestManager::GetInstance(); }

    QUESTINFO m_hunt;
};

TEST_F(HuntTest, MapsAreEquallyLikelyHoweverManyLiveThere)
{
    PutUniqueUnitsOn({1, 63, 1, FieldMapNo::Random, 1, FieldMapNo::OfQuest, 2});
    std::map<int, int> draws;
    std::set<int> units;
    for (int i = 0; i < 1000; ++i)
    {
        ++draws[Quests().PickSubjugationMap()];
        units.insert(Quests().PickUniqueUnitOnMap(1));
    }
    EXPECT_EQ(draws.size(), 2u);
    // Map 1 holds three units and map 2 only one, yet each gets about half of the 1000 draws; 60
    // is nearly four standard deviations. Map 63, Random and OfQuest never come up.
    EXPECT_NEAR(draws[2], 500, 60);
    EXPECT_THAT(units, testing::ElementsAre(0, 6, 12));
    EXPECT_EQ(Quests().PickUniqueUnitOnMap(3), -1);
}

TEST_F(HuntTest, TheTargetStandsAloneAndIsKnownByItsFirstRow)
{
    PutUniqueUnitsOn({63, 1});
    SetGameLevel(4); // its third row is placed
    // An enemy that already stands on the map has to give way to the target.
    Data().AddUnitStatus(1, -1, fieldmap::UnitKind::Enemy, 0, 1, {1, 0}, 0);
    Quests().GetSubjugationText(m_hunt);

    const auto enemies = Data().GetUnits(1, fieldmap::UnitKind::Enemy);
    ASSERT_EQ(enemies.size(), 1u);
    // The unit on map 1 comes second, so its rows are 3 to 5, and its third row is 5.
    EXPECT_EQ(enemies[0]->m_nUniqueRow, 5);
    const fieldmap::EVENTENTRY* event = Data().FindEvent(CQuestManager::kHuntEvent);
    ASSERT_TRUE(event);
    EXPECT_EQ(event->Kind, fieldmap::EventKind::UniqueDefeated);
    EXPECT_EQ(event->Key, enemies[0]->GetUniqueUnit());
    EXPECT_EQ(Quests().TakePendingMapNo(), 1);
    // Taking the number clears it, so a second call finds no pending map.
    EXPECT_EQ(Quests().TakePendingMapNo(), FieldMapNo::Random);
}

TEST_F(HuntTest, WithoutACandidateThereIsNoTarget)
{
    PutUniqueUnitsOn({63, FieldMapNo::Random});
    Quests().GetSubjugationText(m_hunt);
    EXPECT_EQ(m_hunt.Text, "");
    EXPECT_FALSE(Data().FindEvent(CQuestManager::kHuntEvent));
    EXPECT_EQ(TakeQuestMapNo(), FieldMapNo::None);
}

TEST_F(QuestManagerTest, TheHuntKeepsItsTargetUntilItsResultAndGoesWithTheGame)
{
    constexpr int hunt = CQuestManager::kHunt;
    LoadRows(GetFieldTables().uniqueUnits, "3\t0\t0\t2\t4\t0\t1\t0\t-1\n");
    // Swapping this copy in later stands for going back to a game from before the hunt: text and
    // map number vanish with the state map and return with it.
    const CMapData before = g_stateMap;
    Quests().ShowInformation(hunt, true);
    EXPECT_EQ(Quests().FindQuest(hunt)->Text, "石守の森 に出現した 霧のぬし の討伐");
    EXPECT_EQ(TakeQuestMapNo(), 3);
    Quests().ShowInformation(hunt, false);
    EXPECT_EQ(TakeQuestMapNo(), FieldMapNo::None);
    Quests().ShowResult(hunt);
    EXPECT_EQ(Quests().FindQuest(hunt)->Text, "");
    Quests().ShowInformation(hunt, false); // who reads the sheet of an old one gets no new target
    EXPECT_EQ(Quests().FindQuest(hunt)->Text, "");
    EXPECT_EQ(TakeQuestMapNo(), FieldMapNo::None);

    Quests().ShowInformation(hunt, true);
    Quests().ReleaseWindows();
    const CMapData during = std::exchange(g_stateMap, before);
    EXPECT_EQ(Quests().FindQuest(hunt)->Text, "");
    EXPECT_EQ(TakeQuestMapNo(), FieldMapNo::None);
    g_stateMap = during;
    EXPECT_EQ(TakeQuestMapNo(), 3);
}

} // namespace
