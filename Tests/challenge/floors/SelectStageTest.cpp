/*
 * Plays the floor selection with scripts of keys and pointer moves, and checks the chosen floor,
 * the price and the state of the run. A test first sets the totals, the run or the party's money,
 * then calls Open, then Tap and Answer. Once the screen has closed, GetResult reads the floor from
 * register A of the main script, or -1 if no run goes on.
 */
#include "challenge/floors/SelectStage.h"

#include "adv/menu/CheckWindow.h"
#include "adv/menu/MenuFixture.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "game/save/SaveSlots.h"
#include "state/StateMap.h"
#include "ui/ObjectSlots.h"

#include <string>

namespace
{

// The story's dungeon, unless a test says otherwise.
class FloorSelect : public MenuFixture
{
protected:
    FloorSelect()
    {
        WriteSprite("EsSelectStage");
        g_contentPack->OpenFolder(m_game.folder / "");
        g_mainScript = std::make_unique<CScript>();
        m_party.Initialize(true);
    }

    void Open(bool isAfterRun)
    {
        m_screen = RegisterObject(std::make_unique<CISelectStage>(isAfterRun));
        Play("0 wheel 0", 20);
    }

    static void Tap(const std::string& key) { Play("0 tap " + key, 20); }

    // The window opens with no chosen, so Enter alone refuses and yes needs Left first. A missing
    // window only ends this function, not the test.
    static void Answer(bool isYes)
    {
        ASSERT_TRUE(g_checkWindow);
        Play(isYes ? "0 tap Left; +3 tap Enter" : "0 tap Enter", 40);
    }

    // What the script finds.
    int GetResult() const
    {
        EXPECT_FALSE(m_screen);
        return g_mainScript->m_nRegisterA;
    }

    // These refer into the global party, so tests see directly what the screen changes there.
    BATTLESTATUS& m_party = CBattleCommon::g_battleStatus;
    DUNGEONRUNSTATE& m_run = m_party.dungeonRuns[GameMode::Story];
    DUNGEONTOTALS& m_totals = m_party.dungeonTotals[GameMode::Story];
    TObjectPointer<CISelectStage> m_screen;
};

TEST_F(FloorSelect, KeysGoRoundTheFloorsThatWereReached)
{
    m_totals.bestFloor = 23;
    Open(false);
    // Single steps wrap round: Up from 1 gives 23. Steps of ten that leave the range end at 1 on
    // either side: 22 + 10 is past 23 and gives 1, and 3 - 10 gives 1 as well.
    const std::pair<const char*, int> steps[] = {
        {"Up", 23},  {"Down", 1},  {"Down", 2},   {"Right", 12}, {"PageDown", 22}, {"Right", 1},
        {"End", 23}, {"Left", 13}, {"PageUp", 3}, {"Left", 1},   {"Up", 23},       {"Home", 1},
    };
    for (const auto& [key, floor] : steps)
    {
        Play(std::string("0 tap ") + key, 3);
        EXPECT_EQ(m_screen->GetSelectedFloor(), floor) << key;
    }
}

TEST_F(FloorSelect, ThePointerChoosesAFloorThatTheWheelHasBrought)
{
    m_totals.bestFloor = 5;
    Open(false);
    Play("0 move <930 455>; +1 move <930 460>", 40);
    EXPECT_EQ(m_screen->GetSelectedFloor(), 2);
    Play("0 wheel -1; +20 move <930 560>");
    EXPECT_EQ(m_screen->GetSelectedFloor(), 5);
    Play("0 wheel -1; +20 move <930 565>"); // only locked floors lie there
    EXPECT_EQ(m_screen->GetSelectedFloor(), 5);
}

TEST_F(FloorSelect, ARunBeginsAtAStageAndIsPaidFor)
{
    m_totals.bestFloor = 11;
    m_run.currentFloor = 11;
    // Left over from an older run; a new start must clear both.
    m_run.money = m_run.weapons = 2;
    // One short of the 1800 that floor 10 costs; paying it leaves exactly 0.
    m_party.money = 1799;
    Open(false);
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
    Tap("Enter");
    EXPECT_FALSE(g_checkWindow); // 11 is no stage
    Tap("Up");
    Tap("Enter");
    EXPECT_FALSE(g_checkWindow); // too dear

    m_party.money = 1800;
    Tap("Enter");
    Answer(false);
    EXPECT_EQ(m_party.money, 1800);
    Tap("Enter");
    Answer(true);
    EXPECT_EQ(GetResult(), 10);
    EXPECT_EQ(GetFloorNo(), 10);
    EXPECT_EQ(m_party.money, 0);
    EXPECT_EQ(m_totals.starts, 1);
    EXPECT_EQ(m_run.startFloor, 10);
    EXPECT_EQ(m_run.money + m_run.weapons, 0);
}

TEST_F(FloorSelect, AClearedFloorIsRecordedWithWhatWasGainedOnIt)
{
    m_run.currentFloor = 3;
    m_party.AddMoney(0, 1000); // elsewhere
    m_party.fieldMap = FieldMapNo::Random;
    // Only money gained on the random map counts for the floor, so 42 is recorded and not 1042.
    // The 75 * 60 frames below become 1 minute 15 seconds, and the four units four kills.
    m_party.AddMoney(0, 42);
    GetFloorFrames() = 75 * 60;
    m_party.battleUnits.resize(4);
    Open(true);
    Tap("Escape"); // there is no way round the choice
    Tap("Enter");
    EXPECT_EQ(GetResult(), 4);
    EXPECT_EQ(GetFloorNo(), 4);
    EXPECT_EQ(m_run.floorMoney, 0);
    EXPECT_TRUE(m_party.battleUnits.empty());

    CFloorRecords records;
    records.Load(3);
    const FLOORRECORD& record = *records.Find(3);
    EXPECT_EQ(std::pair(record.byMoney[0].money, record.byMoney[0].kills), std::pair(42, 4));
    EXPECT_EQ(std::pair(record.byTime[0].minutes, record.byTime[0].seconds), std::pair(1, 15));
    SaveHeader header;
    EXPECT_EQ(ReadSaveSlotHeader(SaveSlot::Session, header), -1); // that belongs to the challenge
}

TEST_F(FloorSelect, ASuspendedRunGoesOnOnceForNothing)
{
    m_run.currentFloor = 6;
    Open(true);
    // Right leads to the choice that suspends the run: the script gets -1, and floor 7 stays open
    // until it is taken up once. Leaving with Escape does not use it up.
    Tap("Right");
    Tap("Enter");
    Answer(true);
    EXPECT_EQ(GetResult(), -1);

    Open(false);
    Tap("Escape");
    EXPECT_EQ(GetResult(), -1);

    Open(false);
    Tap("Enter");
    Answer(true);
    EXPECT_EQ(GetResult(), 7);
    EXPECT_EQ(m_party.money, 0);

    Open(false);
    EXPECT_FALSE(m_screen->IsFloorSelectable(7));
}

TEST_F(FloorSelect, TheChallengeKeepsItsOwnRunAndSavesAfterEachFloor)
{
    g_gameMode = GameMode::Diravi;
    m_party.dungeonRuns[GameMode::Diravi].currentFloor = 8;
    Open(true);
    Tap("Enter");
    EXPECT_EQ(GetResult(), 9);
    EXPECT_EQ(GetFloorNo(), 9);
    EXPECT_EQ(m_party.dungeonTotals[GameMode::Diravi].bestFloor, 8);
    // The story's numbers must stay untouched; a sum of 0 checks all three at once.
    EXPECT_EQ(m_totals.bestFloor + m_run.currentFloor + m_party.randomFloor, 0);
    SaveHeader header;
    EXPECT_EQ(ReadSaveSlotHeader(SaveSlot::Session, header), 1);
}

TEST_F(FloorSelect, ImpossibleFloorsOfASaveAreBroughtIntoRange)
{
    // The largest int, to which the 1 for the next floor cannot be added; the result stops at the
    // highest floor, 9999.
    m_run.currentFloor = m_run.suspendedFloor = 2147483647;
    Open(true);
    Tap("Enter");
    EXPECT_EQ(GetResult(), 9999);
}

TEST_F(FloorSelect, HiddenItTakesNoInputUntilTheGameIsPlayedAgain)
{
    m_totals.bestFloor = 3;
    Open(false);
    g_nControllerState = ControllerState::HelpPage;
    m_screen->Hide();
    Tap("Down");
    g_nControllerState = ControllerState::Play;
    // One step from floor 1 gives 2. Had the tap under the help page counted or been kept, this
    // would be 3.
    Play("2 tap Down");
    EXPECT_EQ(m_screen->GetSelectedFloor(), 2);
}

} // namespace
