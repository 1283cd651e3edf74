/*
 * Sends the player's checker runs to an SQL server and brings back the ranking of a stage.
 * UploadResult finds or registers the user, turns his own entry into a list of column texts, and
 * inserts that as a row or updates the one that is there. DownloadRanking selects the rows of a
 * stage in order of points, and FillBoard turns them into places before FetchNames looks up the
 * names. The functions share one CSql, which holds the answer to its last statement, so cells must
 * be read before the next query. The typed name and address pass between the dialog and these
 * functions through g_battleStatus.
 */
#include "challenge/ranking/OnlineRanking.h"

#include "challenge/checker/CheckerRecords.h"
#include "challenge/ranking/RankingRegisterDialog.h"
#include "challenge/ranking/Sql.h"
#include "game/party/BattleStatus.h"
#include "ui/MouseCursor.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

using CBattleCommon::g_battleStatus;
using std::to_string;

namespace
{

// The table of records. The first three columns are its key.
// clang-format off
constexpr const char* kColumns[] = {
    "stageNo", "userID", "versionNo",
    "time", "timeRank", "hp", "hpRank", "killedNum", "killedNumRank", "maxComboDamage", "maxComboDamageRank",
    "maxChainNum", "maxChainNumRank", "maxComboKilledNum", "maxComboKilledNumRank",
    "anveltActFinishNum", "anveltActFinishNumRank", "totalPoint", "totalRank",
    "sentence",
    "attackerNo", "attackerWeaponNo", "attackerTopsNo", "attackerBottomsNo",
    "attackerAccessoryNo1", "attackerAccessoryNo2", "attackerAccessoryNo3",
    "partnerNo", "partnerWeaponNo", "partnerTopsNo", "partnerBottomsNo",
    "partnerAccessoryNo1", "partnerAccessoryNo2", "partnerAccessoryNo3",
    "date",
};
// clang-format on
static_assert(std::size(kColumns) == 35);

// Indices into kColumns. FirstScore is also the border between the key and the rest: UpdateRecord
// sets the columns from there on and searches by those before it.
enum Column
{
    StageNo,
    UserId,
    VersionNo,
    FirstScore,
};

// By column, as a statement writes them.
using Values = std::vector<std::string>;

// The order must be that of kColumns, since the statements pair names and values by index. The
// count has to come out at 35: 3 for the key, 16 for eight scores with their ranks, 1 sentence, 7
// for each of the two fighters, 1 date.
Values ListValues(int stage, int user, const CHECKERENTRY& entry)
{
    Values values{to_string(stage), to_string(user), to_string(VersionKeyToNumber(entry.versionKey))};
    for (const CHECKERENTRY::Score& score : entry.scores)
        values.insert(values.end(), {to_string(score.value), to_string(score.rank)});
    // The one free text in the row, so it is quoted; the other values are written from numbers.
    values.push_back(CSql::Quote(entry.sentence));
    for (const CHECKERENTRY::Fighter* fighter : {&entry.attacker, &entry.partner})
    {
        values.insert(values.end(), {to_string(fighter->heroine), to_string(fighter->weapon)});
        for (const int costume : fighter->costumes)
            values.push_back(to_string(costume));
    }
    values.push_back(to_string(entry.date));
    return values;
}

// All but the name.
void ReadEntry(const CSql& sql, int row, CHECKERENTRY& entry)
{
    entry.versionKey = VersionNumberToKey(sql.GetNumber(row, VersionNo));
    // From here the cells are taken in the order in which ListValues writes them. This relies on
    // SELECT * giving the columns as kColumns lists them.
    int column = FirstScore;
    for (CHECKERENTRY::Score& score : entry.scores)
    {
        score.value = sql.GetNumber(row, column++);
        score.rank = static_cast<std::uint8_t>(sql.GetNumber(row, column++));
    }
    // The column moves on even when the cell is missing, so the fighters are still read from the
    // right place. The sentence then stays as it was.
    if (const auto sentence = sql.GetCell(row, column++))
        SetTextField(entry.sentence, *sentence);
    for (CHECKERENTRY::Fighter* fighter : {&entry.attacker, &entry.partner})
    {
        fighter->heroine = sql.GetNumber(row, column++);
        fighter->weapon = sql.GetNumber(row, column++);
        for (std::int32_t& costume : fighter->costumes)
            costume = sql.GetNumber(row, column++);
    }
    entry.date = sql.GetNumber<std::int64_t>(row, column);
}

// What `describe` says of the columns from `first` to before `end`.
std::string Join(int first, int end, const char* separator, auto describe)
{
    // The first column is written before the loop, so the range must not be empty. For the key
    // columns, " AND " and values 4, 7 and 12 this gives "stageNo=4 AND userID=7 AND
    // versionNo=12".
    std::string text = describe(first);
    while (++first < end)
        text += separator + std::string(describe(first));
    return text;
}

// UploadResult tries this first and falls back on UpdateRecord when it fails, as it does for a key
// that the table already has.
bool InsertRecord(CSql& sql, const Values& values)
{
    const std::string names = Join(0, std::size(kColumns), ",", [](int column) { return kColumns[column]; });
    const std::string list = Join(0, std::size(kColumns), ",", [&](int column) { return values[column]; });
    return sql.Query("INSERT INTO eqx_record_m (" + names + ") VALUES (" + list + ")");
}

// Overwrites the row of the same stage, user and version without comparing the old points with the
// new ones.
bool UpdateRecord(CSql& sql, const Values& values)
{
    const auto equals = [&](int column) { return kColumns[column] + ("=" + values[column]); };
    return sql.Query("UPDATE eqx_record_m SET " + Join(FirstScore, std::size(kColumns), ",", equals) + " WHERE " +
                     Join(StageNo, FirstScore, " AND ", equals));
}

// Whether somebody has this text in that column; his id is then the first cell.
bool FindUser(CSql& sql, const std::string& columns, const std::string& column, const char* text)
{
    // A query that succeeds may still have found nobody, so the first cell is tested too. Callers
    // must therefore name userID first in `columns`. The answer stays in `sql` for them to read.
    return sql.Query("SELECT " + columns + " FROM eqx_user WHERE " + column + "=" + CSql::Quote(text)) &&
           sql.GetNumber(0, 0) >= 0;
}

// Takes the user's rows of all stages and versions and lets KeepIfBest decide about each.
void RestoreResults(CSql& sql, int user)
{
    if (!sql.Query("SELECT * FROM eqx_record_m WHERE userID=" + to_string(user)))
        return;
    for (int row = 0; row < sql.GetRowCount(); ++row)
    {
        const int stage = sql.GetNumber(row, StageNo);
        if (stage < 0 || sql.GetNumber(row, UserId) != user) // no answer to this question
            continue;
        // A new entry for each row, because ReadEntry leaves a field alone when the sentence is
        // missing; a shared one would carry over the text of the row before.
        CHECKERENTRY entry;
        ReadEntry(sql, row, entry);
        CCheckerRecords::GetInstance().KeepIfBest(stage, entry);
    }
}

int LogIn(CSql& sql)
{
    if (!FindUser(sql, "userID,name", "mailAddress", g_battleStatus.rankingMailAddress))
        return RankingResult::AddressUnknown;
    // Id and name are taken out now, as RestoreResults puts another answer into `sql`.
    const int user = sql.GetNumber(0, 0);
    const auto name = sql.GetCell(0, 1);
    if (!name)
        return RankingResult::Failed;
    SetTextField(g_battleStatus.rankingUserName, *name);
    RestoreResults(sql, user);
    return user;
}

// Tries the insertion without asking first, and reads the new id from the first cell of its
// answer. Only a refusal leads to the two searches, which find out why. With both address and name
// in use, the address is reported.
int SignUpUser(CSql& sql)
{
    const char* const name = g_battleStatus.rankingUserName;
    const char* const address = g_battleStatus.rankingMailAddress;
    if (sql.Query("INSERT INTO eqx_user (name,mailAddress) VALUES (" + CSql::Quote(name) + "," + CSql::Quote(address) +
                  ")"))
        return sql.GetNumber(0, 0) >= 0 ? sql.GetNumber(0, 0) : RankingResult::Failed;
    if (FindUser(sql, "userID", "mailAddress", address))
        return RankingResult::AddressTaken;
    return FindUser(sql, "userID", "name", name) ? RankingResult::NameTaken : RankingResult::Failed;
}

bool HasAddress()
{
    return g_battleStatus.rankingMailAddress[0] != '\0';
}

// Gives the entries of a list their users' names. `users`: the id of each, as the server has written it.
void FetchNames(CSql& sql, const std::vector<std::string>& users, CHECKERSTAGERECORD::Board& board)
{
    // The keys are views of the strings in `users`, which must stay unchanged while the map is in
    // use.
    std::unordered_map<std::string_view, int> places;
    for (int place = 0; place < std::ssize(users); ++place)
        places.emplace(users[place], place);
    sql.Query("SELECT userID,name FROM eqx_user");
    for (int row = 0; row < sql.GetRowCount(); ++row)
    {
        const auto id = sql.GetCell(row, 0);
        const auto place = id ? places.find(*id) : places.end();
        if (place == places.end())
            continue;
        SetTextField(board.list[place->second].name, sql.GetCell(row, 1).value_or(""));
        // A place that has its name is taken out, so a later row with the same id cannot change
        // it.
        places.erase(place);
    }
}

// Each user is listed once, with the row that comes first. The player's own place is counted beyond the list.
void FillBoard(CSql& sql, int ownId, CHECKERSTAGERECORD::Board& board)
{
    // The number of different users so far is the place of the next new one. Rows of the users 7,
    // 9, 7, 4 give 7 place 0, 9 place 1 and 4 place 2; the second 7 is passed over. This needs the
    // rows sorted with the best first.
    std::unordered_set<int> seen;
    std::vector<std::string> listed;
    for (int row = 0; row < sql.GetRowCount(); ++row)
    {
        const int user = sql.GetNumber(row, UserId);
        const int place = static_cast<int>(seen.size());
        if (!seen.insert(user).second)
            continue;
        if (ownId >= 0 && user == ownId)
            board.ownRank = place;
        // The loop goes on behind the end of the list, since the player's own row may still come.
        if (place >= CHECKERSTAGERECORD::kListSize)
            continue;
        ReadEntry(sql, row, board.list[place]);
        // Grows in step with the list, so the index of an id here is its place on the board.
        // FetchNames depends on that.
        listed.emplace_back(sql.GetCell(row, UserId).value_or(""));
    }
    FetchNames(sql, listed, board);
}

} // namespace

int GetRankingUserId(CSql& sql)
{
    // Without an address the search is not even sent.
    const bool isKnown = HasAddress() && FindUser(sql, "userID", "mailAddress", g_battleStatus.rankingMailAddress);
    return isKnown ? sql.GetNumber(0, 0) : -1;
}

int RegisterRankingUser(CSql& sql)
{
    if (g_mouseCursor)
        g_mouseCursor->ShowSystemCursor();
    CRankingRegisterDialog().Run();
    if (!HasAddress())
        return RankingResult::NoAddress;
    // What the dialog leaves in g_battleStatus decides the way: an address alone is a login, an
    // address with a name is a new registration.
    return g_battleStatus.rankingUserName[0] == '\0' ? LogIn(sql) : SignUpUser(sql);
}

int CCheckerRecords::UploadResult(int stage)
{
    if (ReadRankingSettings().host.empty()) // nobody shall type his address for nothing
        return RankingResult::Failed;
    CSql sql;
    // Must be settled before the dialog runs, because that fills in the address.
    const bool isNew = !HasAddress();
    const int user = isNew ? RegisterRankingUser(sql) : GetRankingUserId(sql);
    // A stored address that gets no id is kept, so a server that does not answer costs the player
    // nothing but this attempt.
    if (user < 0 && !isNew)
        return RankingResult::Failed;
    if (user < 0)
    {
        // An address whose registration failed must not stay stored, or the next upload would take
        // it for a known one and skip the dialog.
        ForgetRankingUser();
        return user == RankingResult::NoAddress ? RankingResult::NotRegistered : user;
    }
    if (isNew)
        NameOwnEntries(g_battleStatus.rankingUserName);

    // Fetched after the registration, as a login may just have put a better run from the server in
    // its place.
    const CHECKERENTRY& entry = GetOwnEntry(stage);
    if (entry.attacker.heroine < 0) // no run yet
        return RankingResult::Sent;
    const Values values = ListValues(stage, user, entry);
    return InsertRecord(sql, values) || UpdateRecord(sql, values) ? RankingResult::Sent : RankingResult::Failed;
}

bool CCheckerRecords::DownloadRanking(int stage)
{
    CHECKERSTAGERECORD* const record = MakeRecord(stage);
    if (!record)
        return false;
    CSql sql;
    // May be below 0 for a player who is not registered; the list is filled all the same, without
    // an own rank.
    const int ownId = GetRankingUserId(sql);
    CHECKERSTAGERECORD::Board& board = record->boards[GetBoard()];
    std::string condition = "stageNo=" + to_string(stage);
    if (GetBoard() == CheckerBoard::Version)
    {
        // The list is emptied before the query, so places that the answer does not fill show no
        // old entries.
        condition += " AND versionNo=" + to_string(VersionKeyToNumber(GetCurrentVersionKey()));
        board.list.fill({});
    }
    // FillBoard takes the places from this order. With equal points the earlier run is ahead.
    if (!sql.Query("SELECT * FROM eqx_record_m WHERE " + condition + " ORDER BY totalPoint DESC,date ASC"))
        return false;
    FillBoard(sql, ownId, board);
    return true;
}
