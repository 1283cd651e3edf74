/*
 * Checks how runs are counted and kept for each stage and board, how the records are stored, and
 * how points and ranks come from the figures of a battle. The record tests work on the one object
 * behind Records(), with CountPlay counting a run and AddResult entering its score. GetBlock and
 * ReadBlock pass the records through a file in memory, so that a test can look at the raw bytes or
 * make up its own. The score tests set m_counted, which lies in the global battle status, and
 * CCheckerScore reads it from there.
 */
#include "CheckerFixture.h"
#include "GameFixture.h"
#include "challenge/checker/CheckerScore.h"
#include "engine/platform/file/File.h"
#include "game/party/BattleStatus.h"
#include "game/save/ConfigFile.h"
#include "state/LoadRows.h"
#include "state/SampleGame.h"
#include "state/Settings.h"
#include "state/UserFiles.h"

#include <cstdint>
#include <cstring>
#include <limits>
#include <string>
#include <vector>

namespace
{

using namespace CheckerCategory;
using Bytes = std::vector<std::uint8_t>;

class CheckerRecordsTest : public GameFixture
{
protected:
    // Writes the records and unpacks them again, which leaves the plain bytes. The file must be
    // rewound in between, as writing leaves it at its end.
    static Bytes GetBlock()
    {
        Bytes stored;
        CFile file(stored);
        Records().Write(file);
        file.Rewind();
        Bytes block;
        EXPECT_TRUE(file.ReadCompressedVector(block));
        return block;
    }

    // The bytes are packed properly whatever they hold, so Read gets past the unpacking and has to
    // deal with the contents.
    static bool ReadBlock(const Bytes& block)
    {
        Bytes stored;
        CFile file(stored);
        file.WriteCompressed(block.data(), static_cast<std::uint32_t>(block.size()));
        file.Rewind();
        return Records().Read(file);
    }

    SampleGame m_game; // three stages
};

TEST_F(CheckerRecordsTest, VersionsAreCompared)
{
    // The key is major * 100 + minor, plus the third part times 0x10000; the number puts the parts
    // in order of weight, so 1.02.3 is 10203. Minor and third part stop at 99, a fourth is
    // ignored, and words before the digits are skipped: 1.150.99999999999.7 counts as 1.99.99.
    const struct
    {
        const char* text;
        int key;
        int number;
    } kCases[] = {{"1.02.3", 0x30000 + 102, 10203},
                  {"1.2", 102, 10200},
                  {"Ver 2", 200, 20000},
                  {"1.150.99999999999.7", 99 * 0x10000 + 199, 19999},
                  {"", 0, 0}};
    for (const auto& [text, key, number] : kCases)
    {
        g_systemData.version = text;
        EXPECT_EQ(CCheckerRecords::GetCurrentVersionKey(), key) << text;
        EXPECT_EQ(VersionKeyToNumber(key), number) << text;
        EXPECT_EQ(VersionNumberToKey(number), key) << text;
    }
}

TEST_F(CheckerRecordsTest, EachBoardKeepsItsBestRun)
{
    const struct
    {
        int points;
        int version;
        int onVersionBoard;
        int onOverallBoard;
    } kRuns[] = {
        {500, 100, 500, 500}, {400, 100, 500, 500}, {100, 101, 100, 500}, // a new version begins anew
        {300, 101, 100, 500}, {501, 101, 501, 501},
    };
    for (const auto& run : kRuns)
    {
        Records().AddResult(1, MakeRun(run.points, run.version));
        EXPECT_EQ(GetOwnPoints(CheckerBoard::Version, 1), run.onVersionBoard) << run.points;
        EXPECT_EQ(GetOwnPoints(CheckerBoard::Overall, 1), run.onOverallBoard) << run.points;
    }
    // A result alone gives no grade: the stage must also have been counted as played before its
    // rank of 34 shows as grade 4.
    EXPECT_EQ(Records().GetBestRankGrade(1), 0);
    Records().CountPlay(1);
    EXPECT_EQ(Records().GetBestRankGrade(1), 4);
}

TEST_F(CheckerRecordsTest, AStageThatWasLeftHasNoResult)
{
    EXPECT_EQ(Records().CountPlay(0), -1);
    // LeaveStage sets global flags that both CountPlay and AddResult look at. CountPlay answers -1
    // for a run played to its end, 99998 for another try and 99999 for the camp.
    LeaveStage(false);
    EXPECT_EQ(Records().CountPlay(2), 99998);
    Records().AddResult(2, MakeRun(10));
    LeaveStage(true);
    EXPECT_EQ(Records().CountPlay(2), 99999);
    Records().AddResult(2, MakeRun(10));

    EXPECT_EQ(Records().GetBestTotalPoint(2), 0);
    // Only one of the two leavings of stage 2 is a play, which makes two in all with stage 0.
    // Neither gives points or a clear.
    EXPECT_EQ(Records().GetPlayCount(2), 1);
    EXPECT_EQ(Records().GetClearCount(2), 0);
    EXPECT_EQ(Records().GetTotalPlays(), 2);
    EXPECT_EQ(Records().GetStagesWithSecondCount(), 1);
}

TEST_F(CheckerRecordsTest, OnlyStagesHaveRecords)
{
    // The sample has stages 0 to 2, so these are the nearest numbers outside and the largest there
    // is. None of them may make the records grow, which the empty block proves.
    for (const int stage : {-1, 3, std::numeric_limits<int>::max()})
    {
        Records().CountPlay(stage);
        Records().AddResult(stage, MakeRun(10));
        EXPECT_EQ(Records().GetOwnRank(stage), -1);
        EXPECT_EQ(Records().GetListEntry(stage, 100), CHECKERENTRY{});
    }
    EXPECT_TRUE(GetBlock().empty());
}

TEST_F(CheckerRecordsTest, TheBlockHasItsFixedLayout)
{
    CHECKERENTRY run = MakeRun(777, 0x30066);
    SetTextField(run.name, "Gull");
    SetTextField(run.sentence, "Well done");
    run.scores[Time] = {1234, 56};
    run.attacker = {3, 19, {1, 2, 3, 4, 5}};
    run.partner = {6, 59, {6, 7, 8, 9, 10}};
    run.date = 0x123456789;
    Records().AddResult(1, run);
    Records().CountPlay(1);

    const Bytes block = GetBlock();
    // The block has one record for each stage up to the last one used, so the unused stage 0 comes
    // first and at() skips it.
    ASSERT_EQ(block.size(), 2 * 59816u);
    const auto at = [&](int offset) {
        std::int32_t value;
        std::memcpy(&value, &block[59816 + offset], sizeof value);
        return value;
    };
    const int kWords[][2] = {{0, 0x30066}, {4, 0x6C6C7547}, {36, 0x6C6C6557}, {164, 1234},       {168, 56},
                             {220, 777},   {224, 34},       {228, 3},         {232, 19},         {252, 5},
                             {256, 6},     {280, 10},       {284, 0},         {288, 0x23456789}, {292, 1}};
    // A board is 8 bytes, the own entry and 100 list entries of 296 bytes: 8 + 101 * 296 = 29904.
    // The second board's own entry is thus at 29904 + 8 = 29912, and the play count follows both
    // boards at 59808. The word at 284 is padding that puts the 64-bit date on a multiple of
    // eight.
    for (const int own : {8, 29912})
        for (const auto& [offset, value] : kWords)
            EXPECT_EQ(at(own + offset), value) << own << " + " << offset;
    EXPECT_EQ(at(29904), -1);
    // The last list entry is unused, and its heroine is -1, not 0, which would be a real one.
    EXPECT_EQ(at(304 + 99 * 296 + 228), -1);
    EXPECT_EQ(at(59808), 1);

    // Emptied first, so that what is found afterwards can only come from the block.
    Records() = {};
    ASSERT_TRUE(ReadBlock(block));
    EXPECT_EQ(Records().GetOwnEntry(1), run);
    EXPECT_EQ(GetBlock(), block);
}

TEST_F(CheckerRecordsTest, AStrangeBlockIsCutToWholeRecordsAndTexts)
{
    // One byte short of five records, so the fifth is dropped whole. 0x88 opens a two-byte
    // character in Shift JIS: of the 31 bytes that fit before the end of a 32-byte name, 30 make
    // whole pairs, and 126 of 127 in the sentence.
    ASSERT_TRUE(ReadBlock(Bytes(5 * 59816 - 1, 0x88)));
    EXPECT_EQ(GetBlock().size(), 4 * 59816u); // also the one that has no stage
    EXPECT_EQ(Records().GetOwnEntry(3).name, std::string(30, '\x88'));
    EXPECT_EQ(Records().GetListEntry(3, 99).sentence, std::string(126, '\x88'));
}

TEST_F(CheckerRecordsTest, SettingsFromBeforeTheRecordsGoOnLoading)
{
    g_userDataFolder = m_game.folder / "";
    g_settingsParts = {g_partyConfigPart};
    LoadConfigFile();
    g_settings.scrollAmount = 2;
    ASSERT_TRUE(SaveConfigFile());

    // The file was saved without this part and ends where its data would begin. The play counted
    // next must be gone after loading, which shows that missing records are emptied and not left
    // as they were.
    g_settingsParts.push_back(g_checkerRecordsPart);
    Records().CountPlay(0);
    EXPECT_TRUE(LoadConfigFile());
    EXPECT_EQ(g_settings.scrollAmount, 2);
    EXPECT_EQ(Records().GetTotalPlays(), 0);

    Records().CountPlay(2);
    ASSERT_TRUE(SaveConfigFile());
    EXPECT_TRUE(LoadConfigFile());
    EXPECT_EQ(Records().GetPlayCount(2), 1);
    g_settingsParts.clear();
}

class CheckerScoreTest : public GameFixture
{
protected:
    ATTACKRESULT& m_counted = CBattleCommon::g_battleStatus.statistics[PartyConfig::Checker];
};

TEST_F(CheckerScoreTest, TheTotalJoinsTimeDamageAndFeats)
{
    m_counted.steps = 1000;
    m_counted.mostComboDamage = 339;
    m_counted.defeatedUnits = 7;
    m_counted.mostDefeatedInCombo = 3;
    m_counted.longestChain = 5;
    m_counted.anveltFinishes = 2;
    EXPECT_EQ(CCheckerScore::GetTotalPoint(), (5000 + 339 + 50 * 35) / 10);
    // So many steps earn nothing for time, but take nothing away either: (339 + 1750) / 10 = 208.
    m_counted.steps = 7000;
    EXPECT_EQ(CCheckerScore::GetTotalPoint(), 208);
    // A chain counts four times, so the sum is 339 + 50 * 80,000,015 = 4,000,001,089. That is too
    // much for a signed 32-bit int, though the tenth of it fits.
    m_counted.longestChain = 20'000'000;
    EXPECT_EQ(CCheckerScore::GetTotalPoint(), 400'000'108);
}

TEST_F(CheckerScoreTest, RanksRiseByTenthsOfAStep)
{
    // Each row has the value that earns 60 and the size of a step, which costs ten ranks.
    LoadRows(g_gameTables.checkerRanks, "600\t100\n100\t20\n0\t1\n1000\t30\n5\t0\n1\t1\n1\t1\n1\t1\n1\t1\n");
    m_counted.leaderHpAtStart = 300;
    m_counted.leaderHpAtEnd = 200;
    // 200 of 300 are 66.6 percent, cut to 66.
    EXPECT_EQ(CCheckerScore::GetHp(), 66);
    // Each tenth of a step that is begun costs one rank: a time of 701 is 101 over 600, or 10.1
    // tenths of 100, so 11 are lost and 49 remain. It never falls below 0. Chain has a step of 0
    // and ranks 0 even at 9 against 5, and no HP left ranks 0 where the distance alone would leave
    // 10.
    const int kCases[][3] = {
        {Time, 600, 60}, {Time, 601, 59},        {Time, 700, 50},       {Time, 701, 49},       {Time, 1190, 1},
        {Time, 1201, 0}, {Hp, 100, 60},          {Hp, 80, 50},          {Hp, 1, 10},           {Hp, 0, 0},
        {Kills, 0, 60},  {ComboDamage, 999, 59}, {ComboDamage, 823, 1}, {ComboDamage, 820, 0}, {Chain, 9, 0},
    };
    for (const auto& [category, value, rank] : kCases)
        EXPECT_EQ(CCheckerScore::GetRank(0, category, value), rank) << category << ": " << value;
    EXPECT_EQ(CCheckerScore::GetRank(1, Time, 0), 0); // only one of its rows is there
    m_counted.leaderHpAtEnd = 2;                      // less than one percent
    // 2 of 300 are cut to 0 percent, and then even the best time ranks 0.
    EXPECT_EQ(CCheckerScore::GetRank(0, Time, 1), 0);
}

} // namespace
