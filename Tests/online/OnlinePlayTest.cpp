/*
 * Runs the real game as a separate process against a ranking server held by the test, then
 * inspects the users and records that the server received. AddRival fills the ranking beforehand,
 * and Play prepares a folder, starts the game with a recording and fails with an extract of its
 * log. The server object lives through both plays, so the second one meets the account that the
 * first registered.
 */
#include "ProgramOutput.h"
#include "challenge/ranking/RankingServer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

namespace
{

namespace fs = std::filesystem;

// Plays a recording of this folder with the game in $GAME, as a player whose only setting names the server. "POINTS" in
// the recording stands for `points`. Screenshots and log stay in build/plays/.
void Play(const std::string& name, const RankingServer& server, const std::string& points = {})
{
    const fs::path game = std::getenv("GAME") ? std::getenv("GAME") : "build/game";
    // A game from another folder writes to a folder of its own, so its results do not overwrite
    // those of the usual build.
    const fs::path folder = "build/plays/" + name + (game.filename() == "game" ? "" : ".checked");
    fs::remove_all(folder);
    fs::create_directories(folder / "Documents/Emberquill");
    // The temporary stream is closed at the end of the statement, so the settings are on disk
    // before the game starts.
    std::ofstream(folder / "Documents/Emberquill/Ranking.ini") << server.GetSettings();

    std::ifstream source("Tests/online/" + name + ".txt");
    std::string recording(std::istreambuf_iterator<char>(source), {});
    ASSERT_FALSE(recording.empty());
    // Only the first place is filled in. The array size includes the closing zero, hence the minus
    // 1.
    if (const std::size_t at = recording.find("POINTS"); at != recording.npos)
        recording.replace(at, sizeof "POINTS" - 1, points);
    std::ofstream(folder / "play.txt") << recording;

    int result = -1;
    const std::string log = GetProgramOutput("timeout 1200 " + (game / "Emberquill").string() + " --play " +
                                                 (folder / "play.txt").string() + " " + folder.string(),
                                             result);
    std::ofstream(folder / "log.txt") << log;
    // Without "FAILED" in the log, find returns npos; min turns that into the length, where substr
    // gives an empty text instead of throwing.
    ASSERT_EQ(result, 0) << log.substr(std::min(log.find("FAILED"), log.size()), 300) << folder / "log.txt";
}

// Heroine, weapon and five costumes of both.
void AddRival(RankingServer& server, const std::string& name, int version, int points, const std::vector<int>& fighters)
{
    RankingServer::Row& row = server.AddRecord(0, server.AddUser(name, name + "@quay"), version, points);
    // Writes the numbers as text into consecutive columns from the attacker on. A list of seven
    // fills one fighter and leaves the other's columns as they were.
    std::ranges::transform(fighters, &row[RankingServer::Attacker], [](int number) { return std::to_string(number); });
}

TEST(OnlinePlay, APlayerRegistersAndGetsHisResultsBackOnAnotherMachine)
{
    RankingServer server;
    AddRival(server, "むかしの名人", 9900, 99999, {6, 59, 105, -1, 117, 129, -1, 2, 39, 21, 57, 153, -1, -1});
    AddRival(server, "かもめ", 10000, 88888, {3, 19, 93, -1, 117, 153, -1, 5, 29, 9, 81, 129, -1, -1});
    AddRival(server, "こいし", 10000, 1, {4, 49, 33, 69, -1, -1, -1});

    // An ASSERT inside Play leaves only Play, so this wrapper is needed to stop the test as well.
    ASSERT_NO_FATAL_FAILURE(Play("RankingRegister", server));
    ASSERT_EQ(server.users.size(), 4u);
    EXPECT_EQ(server.users.back(), (RankingServer::Row{"4", "灯台守", "keeper@quay"}));
    ASSERT_EQ(server.records.size(), 4u);
    // A copy, because the second play may change the server's records and is compared with this
    // state. Its points also go into the recording as the value expected after the login.
    const RankingServer::Row uploaded = server.records.back();

    ASSERT_NO_FATAL_FAILURE(Play("RankingLogin", server, uploaded[RankingServer::Points]));
    EXPECT_EQ(server.records.back(), uploaded);
}

} // namespace
