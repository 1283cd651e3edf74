/*
 * Checks how results are placed inside one FLOORRECORD, then how CFloorRecords loads and saves
 * such records in Save/Ranking.dat. Record puts a result in and LoadKills looks at it; each makes
 * a new CFloorRecords, so a result has to come back from the file, or from memory kept outside the
 * object after a refused save.
 */
#include "challenge/floors/FloorRecords.h"

#include "GameFixture.h"
#include "TempFolder.h"
#include "engine/platform/file/File.h"
#include "state/UserFiles.h"

#include <csignal>
#include <filesystem>
#include <iterator>
#include <string>
#include <sys/resource.h>
#include <vector>

using testing::ElementsAre;

namespace
{

// The kills tell the results apart.
FloorResult MakeResult(int money, int frames, int kills)
{
    return {money, frames, kills, {2031, 4, 5, 6, 7, 8}};
}

// Unused places have no date and are left out; the kills come in the order of the places.
std::vector<int> GetKills(const auto& table)
{
    std::vector<int> kills;
    for (const auto& entry : table)
        if (entry.date.IsSet())
            kills.push_back(entry.kills);
    return kills;
}

// A tie goes above the older result, and times count in whole seconds: 600, 630 and 659 frames are
// all 10 seconds. So result 7 lands by time right below result 4 and above 2 and 1. With five
// places full it pushes out 4 by money and 5 by time; -1 means no place.
TEST(FloorRecord, AResultGoesAboveThoseThatAreNoBetter)
{
    const struct
    {
        int money;
        int frames;
        int moneyPlace;
        int timePlace;
    } results[] = {
        {50, 600, 0, 0},      {50, 659, 0, 0}, // the same whole seconds
        {90, 660, 0, 2},      {0, 0, 3, 0},    {70, 216000, 1, 4},
        {-1, 216060, -1, -1}, {60, 630, 2, 1}, // pushes the last ones out
    };
    FLOORRECORD record;
    int number = 0;
    for (const auto& result : results)
    {
        const FLOORRECORD::Places places = record.Enter(MakeResult(result.money, result.frames, ++number));
        EXPECT_EQ(std::pair(places.money, places.time), std::pair(result.moneyPlace, result.timePlace)) << number;
    }
    EXPECT_THAT(GetKills(record.byMoney), ElementsAre(3, 5, 7, 2, 1));
    EXPECT_THAT(GetKills(record.byTime), ElementsAre(4, 7, 2, 1, 3));
}

class FloorRecords : public GameFixture
{
protected:
    FloorRecords() { g_userDataFolder = m_folder / ""; }

    // Loading first keeps the other floors for Save and lets Find(floor) be used unchecked.
    static bool Record(int floor, const FloorResult& result)
    {
        CFloorRecords records;
        records.Load(floor);
        records.Find(floor)->Enter(result);
        return records.Save();
    }

    static std::vector<int> LoadKills(int floor)
    {
        CFloorRecords records;
        records.Load(floor);
        return GetKills(records.Find(floor)->byMoney);
    }

    std::string ReadFile() const
    {
        std::ifstream file(m_folder / "Save/Ranking.dat", std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    void WriteBlock(std::uint32_t size, std::uint8_t filling) const
    {
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        file.WriteInt(340);
        file.WriteCompressed(std::vector(size, filling).data(), size);
        m_folder.Write("Save/Ranking.dat", {bytes.begin(), bytes.end()});
    }

    TempFolder m_folder;
};

TEST_F(FloorRecords, LieInTheFileFloorByFloor)
{
    ASSERT_TRUE(Record(2, MakeResult(77, 216000 + 9 * 60, 3)));
    ASSERT_TRUE(Record(1, MakeResult(1, 1, 1))); // a player who is not as deep keeps the others

    CFile file;
    std::vector<std::int32_t> words;
    ASSERT_TRUE(file.Open(g_userDataFolder + "Save\\Ranking.dat"));
    EXPECT_EQ(file.ReadInt(), 340);
    ASSERT_TRUE(file.ReadCompressedVector(words));
    ASSERT_EQ(words.size(), 3 * 85u);
    // Floor n begins at word 85 * (n - 1). Five entries by money take 8 words each, then five by
    // time take 9, so 40 + 45 = 85. The 216540 frames are 3609 seconds, stored as 60 minutes and 9
    // seconds.
    EXPECT_THAT(std::vector(&words[85], &words[85 + 9]), ElementsAre(77, 3, 2031, 4, 5, 6, 7, 8, 0));
    EXPECT_THAT(std::vector(&words[85 + 40], &words[85 + 49]), ElementsAre(60, 9, 3, 2031, 4, 5, 6, 7, 8));
}

TEST_F(FloorRecords, ADamagedFileIsNoneOrTheRightOne)
{
    Record(1, MakeResult(5, 60, 9));
    const std::string good = ReadFile();
    for (std::size_t at = 0; at < good.size(); ++at)
    {
        m_folder.Write("Save/Ranking.dat", good.substr(0, at));
        EXPECT_THAT(LoadKills(1), ElementsAre()) << "cut at " << at;
        std::string changed = good;
        changed[at] ^= 0x7F;
        m_folder.Write("Save/Ranking.dat", changed);
        EXPECT_THAT(LoadKills(1), testing::AnyOf(ElementsAre(), ElementsAre(9))) << "changed at " << at;
        for (const char* kept : {"Save/Ranking.bak", "Save/Ranking2.bak"})
            std::filesystem::remove(m_folder / kept);
    }
    // The last changed file is still there and may give 9 or nothing. Result 4 ties with 9, so it
    // comes first in both cases.
    ASSERT_TRUE(Record(1, MakeResult(5, 60, 4)));
    EXPECT_EQ(LoadKills(1).front(), 4);
}

TEST_F(FloorRecords, AFileThatCannotBeReadIsKept)
{
    m_folder.Write("Save/Ranking.dat", "unreadable");
    ASSERT_TRUE(Record(1, MakeResult(5, 60, 4)));
    EXPECT_EQ(std::filesystem::file_size(m_folder / "Save/Ranking.bak"), 10u);
}

TEST_F(FloorRecords, AResultThatTheDiskRefusesIsWrittenLater)
{
    ASSERT_TRUE(Record(1, MakeResult(5, 60, 9)));
    // Makes Ranking.tmp a folder with something in it; saving fails as long as it stands.
    m_folder.Write("Save/Ranking.tmp/full", "");
    EXPECT_FALSE(Record(2, MakeResult(6, 60, 4)));
    EXPECT_THAT(LoadKills(2), ElementsAre(4));
    std::filesystem::remove_all(m_folder / "Save/Ranking.tmp");
    CFloorRecords::SaveRefused();
    // Forgets what is held in memory, so the last two checks show what SaveRefused has written.
    // The folder has to be set again afterwards.
    ResetGlobalState();
    g_userDataFolder = m_folder / "";
    EXPECT_THAT(LoadKills(1), ElementsAre(9));
    EXPECT_THAT(LoadKills(2), ElementsAre(4));
}

TEST_F(FloorRecords, OnlyWholeRecordsOfPossibleFloorsAreRead)
{
    CFloorRecords records;
    // One whole record and 200 bytes of a second. Bytes of 1 make each date count as set, so floor
    // 1 shows five entries and floor 2 none.
    WriteBlock(340 + 200, 1);
    records.Load(1);
    EXPECT_EQ(GetKills(records.Find(1)->byMoney).size(), 5u);
    EXPECT_THAT(GetKills(records.Find(2)->byMoney), ElementsAre());

    WriteBlock(340 * 12000, 0);
    records.Load(2000000000);
    EXPECT_TRUE(records.Find(9999));
    EXPECT_FALSE(records.Find(10000));
    EXPECT_FALSE(records.Find(0));
}

TEST_F(FloorRecords, AProgramThatIsKilledWhileWritingLeavesTheOldOnes)
{
    Record(1, MakeResult(5, 60, 9));
    const std::string old = ReadFile();
    // Runs in the child process of EXPECT_EXIT, so the limits do not touch the other tests. A
    // write past 20 bytes raises SIGXFSZ, which kills only with its default action.
    const auto dieWhileWriting = [] {
        const rlimit noCore{0, 0};
        const rlimit fewBytes{20, 20};
        setrlimit(RLIMIT_CORE, &noCore);
        std::signal(SIGXFSZ, SIG_DFL);
        setrlimit(RLIMIT_FSIZE, &fewBytes);
        Record(1, MakeResult(6, 60, 4));
    };
    EXPECT_EXIT(dieWhileWriting(), testing::KilledBySignal(SIGXFSZ), "");
    EXPECT_EQ(ReadFile(), old);
    ASSERT_TRUE(Record(1, MakeResult(6, 60, 4)));
    EXPECT_THAT(LoadKills(1), ElementsAre(4, 9));
}

} // namespace
