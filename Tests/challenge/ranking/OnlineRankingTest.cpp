/*
 * Runs the online ranking against a RankingServer in memory: the queries and answers of CSql, the
 * registration dialog, and uploads and downloads through Records(). Types queues the input for a
 * dialog before the UploadResult that opens it. Afterwards a test looks at the server's users and
 * records, or sets fixedAnswer to see what a wrong answer does.
 */
#include "challenge/ranking/OnlineRanking.h"

#include "GameFixture.h"
#include "RankingFixture.h"
#include "challenge/ranking/Sql.h"
#include "state/SampleGame.h"

#include <chrono>
#include <string>
#include <vector>

namespace
{

using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using Rows = std::vector<std::vector<std::string>>;

class OnlineRankingTest : public GameFixture
{
protected:
    // A failed query becomes one row of its own, with the row count that it left, so it cannot be
    // mistaken for an empty answer. The cells of a row end at the first one that GetCell has no
    // value for.
    Rows Read(const std::string& body)
    {
        m_server.fixedAnswer = WebServer::Ok(body);
        CSql sql;
        if (!sql.Query("anything"))
            return {{"failed", std::to_string(sql.GetRowCount())}};
        Rows rows(sql.GetRowCount());
        for (int row = 0; row < sql.GetRowCount(); ++row)
            for (int column = 0; const auto cell = sql.GetCell(row, column); ++column)
                rows[row].emplace_back(*cell);
        return rows;
    }

    SampleGame m_game; // version 1.00
    // Comes after m_game and the base fixture, as its constructor sets g_userDataFolder; m_server
    // refers into it and so has to follow it.
    OnlinePlayer m_player;
    RankingServer& m_server = m_player.server;
};

TEST_F(OnlineRankingTest, AnswersAreReadAsRows)
{
    const std::string chunk(1023, 'x');
    // The lengths put the end of a cell at 1023, 1024 and 1025 characters. A cell that begins with
    // \x07 is NULL and ends the row for Read, so b is not seen. \x0B at the beginning of a line
    // means failure and discards the rows before it; behind an a it is plain text.
    const std::pair<std::string, Rows> kCases[] = {
        {"", {}},
        {"a\tb\nc", {{"a", "b"}, {"c"}}},
        {"a\t\n\n\t\tb\n", {{"a"}, {}, {"", "", "b"}}},
        {"a\t\x07z\tb\n", {{"a"}}}, // NULL
        {chunk + "yz\tb\n", {{chunk + "yz", "b"}}},
        {chunk + "y\tb\n", {{chunk + "y", "b"}}},
        {chunk + "\t\tb\n", {{chunk, "", "b"}}},
        {"\x0Bno", {{"failed", "0"}}},
        {chunk + "\n\x0B", {{"failed", "0"}}},
        {"a\x0B", {{"a\x0B"}}},
    };
    for (const auto& [body, rows] : kCases)
        EXPECT_EQ(Read(body), rows) << body;
    EXPECT_THAT(m_server.GetRequests()[0], HasSubstr("GET /netranking/query.php?id=tebmul&query=anything HTTP"));
    EXPECT_THAT(m_server.GetRequests()[0], HasSubstr("User-Agent: Vostrel_NetRanking\r\n"));
}

TEST_F(OnlineRankingTest, TextsAreEscapedByCharacters)
{
    // In Shift-JIS the second byte of 表 is that of a backslash; it belongs to the character and
    // gets no escape.
    EXPECT_EQ(CSql::Quote("a'#&+\\表'"), "'a\\'\\#\\&\\+\\\\表\\''");
    // \x81 begins a character of two bytes, but a quote cannot be its second. The \x81 is dropped
    // and the quote escaped; kept, it would take the escaping backslash along and leave the quote
    // to end the text.
    EXPECT_EQ(CSql::Quote("\x81' OR 1\x80\xA0\xFD\x81"), "'\\' OR 1'");
    EXPECT_EQ(CSql::Quote("a\t1\n\x07\x0B\0b\x81\t\\"s), "'a1b\\\\'");
}

// The server fails the test on a statement of another shape.
TEST_F(OnlineRankingTest, NoBytesOfACommentChangeAStatement)
{
    m_player.Registers();
    // 17 rounds of 15 bytes cover 1 to 255. Each byte stands before a quote, a backslash and a
    // line break, and 15 * 8 = 120 characters fit into the 126 of a sentence.
    for (int first = 1; first < 256; first += 15)
    {
        std::string sentence;
        for (int byte = first; byte < first + 15; ++byte)
            sentence += {char(byte), '\'', char(byte), '\\', '\'', char(byte), '\n', char(byte)};
        CHECKERENTRY run = MakeRun(first);
        SetTextField(run.sentence, sentence);
        Records().AddResult(0, run);
        ASSERT_EQ(Records().UploadResult(0), RankingResult::Sent);
        // The points grow with each round, so each run replaces the one before in the same row.
        ASSERT_EQ(m_server.records.size(), 1u);
        EXPECT_EQ(m_server.records[0][RankingServer::Points], std::to_string(first));
        EXPECT_EQ(m_server.records[0][RankingServer::Sentence].find_first_of("\t\n\x07\x0B"), std::string::npos);
    }
}

TEST_F(OnlineRankingTest, ARunGoesToTheServerAndComesBackWithALogin)
{
    // Goes out as version 10203: 0x66 is 102, times 100, plus the 3 of the upper half.
    CHECKERENTRY run = MakeRun(900, 0x30066);
    for (int category = 0; category < CheckerCategory::Total; ++category)
        run.scores[category] = {100 + category, std::uint8_t(10 + category)};
    SetTextField(run.sentence, "表の'灯り'@n#1");
    run.attacker = {3, 19, {1, 2, 3, 4, -1}};
    run.partner = {6, 59, {6, 7, 8, 9, 10}};
    run.date = 5'000'000'000;
    Records().AddResult(2, run);
    OnlinePlayer::Types("O'Gull&", "o'gull+1@quay");
    ASSERT_EQ(Records().UploadResult(2), RankingResult::Sent);
    EXPECT_THAT(m_server.users, ElementsAre(ElementsAre("1", "O'Gull＆", "o'gull+1@quay")));
    EXPECT_THAT(m_server.records,
                ElementsAre(ElementsAre("2", "1", "10203", "100", "10", "101", "11", "102", "12", "103", "13", "104",
                                        "14", "105", "15", "106", "16", "900", "34", "表の'灯り'@n#1", "3", "19", "1",
                                        "2", "3", "4", "-1", "6", "59", "6", "7", "8", "9", "10", "5000000000")));

    // A stage that the game does not have; the login must pass over it.
    m_server.AddRecord(2'000'000'000, 1, 10000, 5);
    Records() = {};
    ForgetRankingUser();
    LeaveStage(true);
    // No name means a login: the address alone finds the user, and the run and the name come back.
    // The upload adds no second row for the run, so the server keeps its two records.
    OnlinePlayer::Types("", "o'gull+1@quay");
    ASSERT_EQ(Records().UploadResult(2), RankingResult::Sent);
    SetTextField(run.name, "O'Gull＆");
    EXPECT_EQ(Records().GetOwnEntry(2), run);
    EXPECT_EQ(Records().GetBestTotalPoint(2), 900);
    EXPECT_STREQ(m_player.party.rankingUserName, "O'Gull＆");
    EXPECT_EQ(m_server.records.size(), 2u);
}

TEST_F(OnlineRankingTest, AStageWithoutARunSendsOnlyTheRegistration)
{
    OnlinePlayer::Types("Gull", "gull@quay");
    EXPECT_EQ(Records().UploadResult(1), RankingResult::Sent);
    EXPECT_EQ(m_server.users.size(), 1u);
    EXPECT_EQ(Records().UploadResult(1), RankingResult::Sent);
    EXPECT_TRUE(m_server.records.empty());
}

TEST_F(OnlineRankingTest, ARefusedRegistrationLeavesNoUser)
{
    m_server.AddUser("Gull", "gull@quay");
    const struct
    {
        const char* name;
        const char* address;
        // -3 is for an address that is taken, -4 for a name that is taken, -5 for a login with an
        // address that nobody has.
        int result;
    } kCases[] = {{"Cat", "gull@quay", -3}, {"Gull", "cat@quay", -4}, {"", "cat@quay", -5}};
    for (const auto& [name, address, result] : kCases)
    {
        OnlinePlayer::Types(name, address);
        EXPECT_EQ(Records().UploadResult(0), result);
        EXPECT_STREQ(m_player.party.rankingUserName, "");
        EXPECT_STREQ(m_player.party.rankingMailAddress, "");
    }
    EXPECT_TRUE(m_server.records.empty());
}

TEST_F(OnlineRankingTest, TheDialogStaysOpenOnBadInput)
{
    const char* const kCases[][3] = {
        {"Cat", "quay", "有効なメールアドレスを入力してください"},
        {"①", "cat@quay", "① は利用できません"},
    };
    for (const auto& [name, address, message] : kCases)
    {
        host::AnswerNextMessageBox(host::Answer::Ok);
        OnlinePlayer::Types(name, address);
        // Button 1 is answered with a message and leaves the dialog open, so button 2 has to close
        // it without a registration.
        host::ActInNextDialog("click 2");
        EXPECT_EQ(Records().UploadResult(0), RankingResult::NotRegistered);
        EXPECT_THAT(host::TakeAnsweredMessages(), ElementsAre(message));
    }
    EXPECT_TRUE(m_server.GetRequests().empty());
}

TEST(RankingName, IsCheckedByCharacters)
{
    // The limit is 14 characters, not bytes: 14 wide ones pass and 15 digits do not. \xEA\xA4
    // passes but the next one, \xEA\xA5, is refused, as is a first byte without a second. A
    // refused name comes back empty.
    const char* const kCases[][3] = {
        {"A&B#+", "A＆B＃＋", ""},
        {"あいうえおかきくけこさしす表", "あいうえおかきくけこさしす表", ""},
        {"123456789012345", "", "ユーザー名は１４文字までしか利用できません"},
        {"\xA1", "\xA1", ""},
        {"a\xB1", "", "半角カナは利用できません"},
        {"\x88\x9F\xEA\xA4", "\x88\x9F\xEA\xA4", ""},
        {"\xEA\xA5", "", "\xEA\xA5 は利用できません"},
        {"a\x88", "", "\x88 は利用できません"},
    };
    for (const auto& [typed, name, refusal] : kCases)
    {
        EXPECT_EQ(CRankingRegisterDialog::CheckName(typed).name, name);
        EXPECT_EQ(CRankingRegisterDialog::CheckName(typed).refusal, refusal);
    }
}

TEST_F(OnlineRankingTest, EachUserIsListedOnceAndTheOwnPlaceIsCountedBeyondTheList)
{
    // All 120 rivals have a record in version 9900, and the first 29 one in 10000 too. So the
    // player's 5 points are at place 29, counted from 0, among those of version 10000, and at 120
    // overall. There rival 0 counts once with 9000, so place 1 is rival 1's 8990 and not rival 0's
    // 8999.
    for (int rival = 0; rival < 120; ++rival)
    {
        const int id = m_server.AddUser("Rival" + std::to_string(rival), std::to_string(rival) + "@quay");
        m_server.AddRecord(1, id, 9900, 9000 - 10 * rival);
        if (rival < 29)
            m_server.AddRecord(1, id, 10000, 8999 - 10 * rival);
    }
    m_server.AddRecord(1, m_player.Registers(), 10000, 5);

    ASSERT_TRUE(Records().DownloadRanking(1));
    EXPECT_EQ(Records().GetOwnRank(1), 29);
    EXPECT_STREQ(Records().GetListEntry(1, 29).name, "Me");
    EXPECT_EQ(Records().GetListEntry(1, 30), CHECKERENTRY{});

    Records().m_nBoard = CheckerBoard::Overall;
    // A rank belongs to the downloaded board; another board or a new own result makes it unknown,
    // -1.
    EXPECT_EQ(Records().GetOwnRank(1), -1);
    ASSERT_TRUE(Records().DownloadRanking(1));
    EXPECT_EQ(Records().GetOwnRank(1), 120);
    EXPECT_EQ(Records().GetListEntry(1, 1).GetTotalPoint(), 8990);
    EXPECT_STREQ(Records().GetListEntry(1, 99).name, "Rival99");

    Records().AddResult(1, MakeRun(6));
    EXPECT_EQ(Records().GetOwnRank(1), -1);
}

TEST_F(OnlineRankingTest, MissingCellsAndLongTextsAreHarmless)
{
    // Done with before the next AddRecord, which may move the rows and leave this reference
    // dangling.
    RankingServer::Row& row = m_server.AddRecord(0, 1, 10000, 50);
    for (const int column : {1, 3, 4, 19, 20, 34})
        row[column] = RankingServer::kNull;
    m_server.AddRecord(0, m_server.AddUser(std::string(99, '\x88'), "long@quay"), 10000, 40)[RankingServer::Sentence] =
        std::string(999, '\x88');

    ASSERT_TRUE(Records().DownloadRanking(0));
    EXPECT_EQ(Records().GetOwnRank(0), -1); // nobody's row is not that of a player without an id
    const CHECKERENTRY& entry = Records().GetListEntry(0, 0);
    EXPECT_EQ(entry.scores[CheckerCategory::Time], (CHECKERENTRY::Score{-1, 255}));
    EXPECT_EQ(entry.attacker.heroine, -1);
    EXPECT_EQ(entry.date, -1);
    // Cut to even lengths, so that no character of two bytes loses its half.
    EXPECT_EQ(Records().GetListEntry(0, 1).name, std::string(30, '\x88'));
    EXPECT_EQ(Records().GetListEntry(0, 1).sentence, std::string(126, '\x88'));
}

TEST_F(OnlineRankingTest, ABadServerFailsInTimeAndLeavesTheOwnResults)
{
    m_server.AddRecord(0, m_player.Registers(), 10000, 70);
    Records().AddResult(0, MakeRun(70));
    Records().m_nBoard = CheckerBoard::Overall;
    ASSERT_TRUE(Records().DownloadRanking(0));

    // In order: silence, 30,000 bytes at 2 ms each against a limit of 100 ms, an error status,
    // fewer bytes than announced, a body one byte over 16 MiB, and no HTTP header. Each must count
    // as a failure and leave the earlier list, the own run and the login as they were.
    const struct
    {
        std::string answer;
        int milliseconds;
        int millisecondsPerByte = 0;
    } kCases[] = {
        {"", 100},
        {WebServer::Ok(std::string(30'000, '1')), 100, 2},
        {"HTTP/1.0 500 Broken\r\n\r\n1\n", 30'000},
        {"HTTP/1.0 200 OK\r\nContent-Length: 99\r\n\r\n1\t1", 30'000},
        {WebServer::Ok(std::string((16 << 20) + 1, '1')), 30'000},
        {"1\t2\t3", 30'000},
    };
    for (const auto& [answer, milliseconds, millisecondsPerByte] : kCases)
    {
        m_server.fixedAnswer = answer;
        m_server.Trickle(millisecondsPerByte);
        CSql::s_nMilliseconds = milliseconds;
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(Records().UploadResult(0), RankingResult::Failed);
        EXPECT_FALSE(Records().DownloadRanking(0));
        EXPECT_LT(std::chrono::steady_clock::now() - start,
                  std::chrono::seconds(20)); // silence alone ends after 3 x 10
        EXPECT_EQ(Records().GetOwnEntry(0), MakeRun(70));
        EXPECT_STREQ(Records().GetListEntry(0, 0).name, "Me");
        EXPECT_STREQ(m_player.party.rankingMailAddress, "me@quay");
    }
}

TEST_F(OnlineRankingTest, AllRequestsOfADownloadShareOneLimit)
{
    m_player.Registers();
    m_server.fixedAnswer = WebServer::Ok(std::string(100, '1'));
    // 100 bytes at 3 ms take 300 ms and the headers some more, so two answers pass 600 ms.
    m_server.Trickle(3);
    CSql::s_nMilliseconds = 600; // enough for one answer, but not for two
    EXPECT_FALSE(Records().DownloadRanking(0));
}

TEST_F(OnlineRankingTest, APageOfNonsenseRegistersNobodyAndTakesNoResult)
{
    m_server.fixedAnswer = WebServer::Ok("<html>\t<body>\n\n\x81\t99999999999999999999\t\xFF\0\n"s);
    Records().AddResult(0, MakeRun(70));
    OnlinePlayer::Types("Me", "me@quay");
    EXPECT_EQ(Records().UploadResult(0), RankingResult::Failed);
    EXPECT_STREQ(m_player.party.rankingMailAddress, "");
    EXPECT_TRUE(Records().DownloadRanking(0));
    EXPECT_EQ(Records().GetListEntry(0, 0).attacker.heroine, -1);
    EXPECT_EQ(Records().GetOwnEntry(0), MakeRun(70));
}

TEST_F(OnlineRankingTest, ALoginTakesOnlyRowsOfItsUser)
{
    // To the login this line names user 0, called 404. Read as a record, the same line belongs to
    // user 404, so it must not replace the own run.
    m_server.fixedAnswer = WebServer::Ok("0\t404\t99999\n"); // as a record: stage 0, in a version to come
    Records().AddResult(0, MakeRun(70));
    OnlinePlayer::Types("", "me@quay");
    Records().UploadResult(0);
    EXPECT_EQ(Records().GetOwnEntry(0).GetTotalPoint(), 70);
}

TEST_F(OnlineRankingTest, HostAndAccessIdAreSettings)
{
    m_player.folder.Write("Ranking.ini", m_server.GetSettings() + "AccessId=a&b\n");
    // The server answers 403 to another id, and the download stops after this one request.
    EXPECT_FALSE(Records().DownloadRanking(0));
    EXPECT_THAT(m_server.GetRequests(), ElementsAre(HasSubstr("?id=a%26b&query=")));

    m_player.folder.Write("Ranking.ini", "");
    EXPECT_EQ(Records().UploadResult(0), RankingResult::Failed);
    EXPECT_FALSE(Records().DownloadRanking(0));
}

} // namespace
