/*
 * Answers the game's SQL statements from two lists in memory. The web server hands each path to
 * Answer, which decodes the query; Parse splits it into a shape and its values, and Run looks the
 * shape up among the known statements and reads or changes users and records. Rows go back as
 * cells with tabs between them and a line break at the end. A fixedAnswer replaces all of this.
 */
#pragma once

#include "WebServer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <cstddef>
#include <cstdlib>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

// The server of the online ranking, on this machine and in memory. A statement that the game has no reason to send
// fails the test.
//
// Change and read its lists only while nobody is asking it.
class RankingServer
{
public:
    using Row = std::vector<std::string>;

    // Places in kColumns and so in a Row. The first three make up the key, on which FindRecord and
    // the rotation in Run rely. Date is the last, so a full row has Date + 1 = 35 cells.
    enum Column
    {
        Stage = 0,
        User = 1,
        Version = 2,
        Points = 17,
        Sentence = 19,
        Attacker = 20,
        Partner = 27,
        Date = 34,
    };

    static constexpr char kNull[] = "\x07";

    // What the game needs in its "Ranking.ini".
    std::string GetSettings() const { return "[Ranking]\nHost=" + m_web.Url("").substr(sizeof "http://" - 1) + "\n"; }
    std::vector<std::string> GetRequests() const { return m_web.GetRequests(); }

    void Trickle(int millisecondsPerByte) { m_web.millisecondsPerByte = millisecondsPerByte; }

    // Answers the id.
    int AddUser(const std::string& name, const std::string& address)
    {
        users.push_back({std::to_string(users.size() + 1), name, address});
        return static_cast<int>(users.size());
    }

    // A run of the first heroine, alone.
    Row& AddRecord(int stage, int user, int version, int points)
    {
        Row row{std::to_string(stage),
                std::to_string(user),
                std::to_string(version),
                "1500",
                "41",
                "88",
                "50",
                "6",
                "60",
                "900",
                "35",
                "12",
                "24",
                "3",
                "30",
                "1",
                "60",
                std::to_string(points),
                "45",
                "今日の@n拍手！",
                "0"};
        // Cells 21 to 33, equipment and partner, become -1. The date grows by one with each
        // record, so of two with equal points the older is listed first.
        row.resize(Date, "-1");
        row.push_back(std::to_string(5'000'000'000 + records.size()));
        return records.emplace_back(row);
    }

    std::vector<Row> users; // id, name, address
    std::vector<Row> records;
    // In place of every answer, with its headers; an empty one never comes.
    std::optional<std::string> fixedAnswer;

private:
    // A statement with '?' for each text and '#' for each number, and these.
    struct Statement
    {
        std::string shape;
        Row values;
    };

    static constexpr const char* kColumns =
        "stageNo,userID,versionNo,time,timeRank,hp,hpRank,killedNum,killedNumRank,maxComboDamage,maxComboDamageRank,"
        "maxChainNum,maxChainNumRank,maxComboKilledNum,maxComboKilledNumRank,anveltActFinishNum,anveltActFinishNumRank,"
        "totalPoint,totalRank,sentence,attackerNo,attackerWeaponNo,attackerTopsNo,attackerBottomsNo,"
        "attackerAccessoryNo1,attackerAccessoryNo2,attackerAccessoryNo3,partnerNo,partnerWeaponNo,partnerTopsNo,"
        "partnerBottomsNo,partnerAccessoryNo1,partnerAccessoryNo2,partnerAccessoryNo3,date";
    // At the beginning of an answer CSql takes this for a failed query.
    static constexpr const char* kRefused = "\x0B";

    static std::string Decode(std::string_view value)
    {
        // These have a meaning of their own in a query, so the game has to send them as % and two
        // hex digits.
        EXPECT_EQ(value.find_first_of("&#+ "), value.npos) << value;
        std::string text;
        for (std::size_t i = 0; i < value.size(); ++i)
        {
            const bool isCoded = value[i] == '%';
            text += isCoded ? char(std::stoi(std::string(value.substr(i + 1, 2)), nullptr, 16)) : value[i];
            i += isCoded ? 2 : 0;
        }
        return text;
    }

    // Any byte that could begin a character of two takes the next one along, whatever that is.
    static std::string ReadText(std::string_view text, std::size_t& at)
    {
        std::string value;
        // Begins on the opening quote and ends behind the closing one: 'a\'b' gives a'b. A first
        // byte directly before the closing quote takes the quote along; if no other quote follows,
        // the text has no end and the test fails.
        for (++at; at < text.size() && text[at] != '\''; ++at)
        {
            const unsigned char byte = text[at];
            if (byte == '\\')
                ++at;
            else if ((byte >= 0x80 && byte <= 0xA0) || byte >= 0xE0)
                value += text[at++];
            value += at < text.size() ? text[at] : '\0';
        }
        EXPECT_LT(at++, text.size()) << "a text without an end";
        return value;
    }

    // WHERE stageNo=1 AND versionNo=10000 becomes WHERE stageNo=# AND versionNo=# with the values
    // 1 and 10000, and name='Me' becomes name=? with Me. Run can thus compare whole statements as
    // plain text, and a quote that ends a text too early shows up as another shape.
    static Statement Parse(std::string_view text)
    {
        Statement statement;
        for (std::size_t at = 0; at < text.size();)
        {
            // Only behind these three is a number a value; the digit in attackerAccessoryNo1 stays
            // part of the shape.
            const bool beginsValue = at > 0 && std::string_view("=(,").find(text[at - 1]) != text.npos;
            if (text[at] == '\'')
            {
                statement.values.push_back(ReadText(text, at));
                statement.shape += '?';
            }
            else if (beginsValue && (text[at] == '-' || std::isdigit(static_cast<unsigned char>(text[at]))))
            {
                const std::size_t end = std::min(text.find_first_not_of("0123456789", at + 1), text.size());
                statement.values.emplace_back(text.substr(at, end - at));
                statement.shape += '#';
                at = end;
            }
            else
                statement.shape += text[at++];
        }
        return statement;
    }

    // The shapes of inserting and of updating a record.
    static std::tuple<std::string, std::string> GetRecordShapes()
    {
        std::string values;
        std::string settings;
        std::string_view rest = kColumns;
        for (int column = 0; column <= Date; ++column)
        {
            const std::string name(rest.substr(0, rest.find(',')));
            // The last name has no comma behind it, so without the limit this would remove one
            // character more than there is.
            rest.remove_prefix(std::min(name.size() + 1, rest.size()));
            const char* const value = column == Sentence ? "?" : "#";
            values += std::string(",") + value;
            // The key columns are left out here and stand in WHERE instead.
            settings += column > Version ? "," + name + "=" + value : "";
        }
        return {std::string("INSERT INTO eqx_record_m (") + kColumns + ") VALUES (" + values.substr(1) + ")",
                "UPDATE eqx_record_m SET " + settings.substr(1) + " WHERE stageNo=# AND userID=# AND versionNo=#"};
    }

    // Works on a copy, so the server's own lists stay whole and calls can be nested to filter by
    // two columns.
    static std::vector<Row> Where(std::vector<Row> rows, int column, const std::string& value)
    {
        std::erase_if(rows, [&](const Row& row) { return row[column] != value; });
        return rows;
    }

    static std::string Print(const std::vector<Row>& rows, std::size_t columns = Date + 1)
    {
        std::string text;
        for (const Row& row : rows)
            for (std::size_t column = 0; column < columns; ++column)
                text += row[column] + (column + 1 < columns ? "\t" : "\n");
        return text;
    }

    static std::string PrintBestFirst(std::vector<Row> rows)
    {
        // The minus puts more points first; for equal points the smaller date wins. A cell with
        // kNull counts as 0.
        std::ranges::stable_sort(rows, {}, [](const Row& row) {
            return std::tuple(-std::atoll(row[Points].c_str()), std::atoll(row[Date].c_str()));
        });
        return Print(rows);
    }

    // Compares stage, user and version as text. The pointer holds until records grows.
    Row* FindRecord(const Row& key)
    {
        const auto hasKey = [&](const Row& row) {
            return std::equal(row.begin(), row.begin() + Version + 1, key.begin());
        };
        const auto found = std::ranges::find_if(records, hasKey);
        return found == records.end() ? nullptr : &*found;
    }

    std::string Run(Statement statement)
    {
        auto& [shape, values] = statement;
        const auto [insert, update] = GetRecordShapes();
        const std::string order = " ORDER BY totalPoint DESC,date ASC";
        if (shape == "SELECT userID FROM eqx_user WHERE mailAddress=?")
            return Print(Where(users, 2, values[0]), 1);
        if (shape == "SELECT userID,name FROM eqx_user WHERE mailAddress=?")
            return Print(Where(users, 2, values[0]), 2);
        if (shape == "SELECT userID FROM eqx_user WHERE name=?")
            return Print(Where(users, 1, values[0]), 1);
        if (shape == "SELECT userID,name FROM eqx_user")
            return Print(users, 2);
        if (shape == "SELECT * FROM eqx_record_m WHERE userID=#")
            return Print(Where(records, User, values[0]));
        if (shape == "SELECT * FROM eqx_record_m WHERE stageNo=#" + order)
            return PrintBestFirst(Where(records, Stage, values[0]));
        if (shape == "SELECT * FROM eqx_record_m WHERE stageNo=# AND versionNo=#" + order)
            return PrintBestFirst(Where(Where(records, Stage, values[0]), Version, values[1]));
        if (shape == "INSERT INTO eqx_user (name,mailAddress) VALUES (?,?)")
        {
            // Names and addresses are each unique: a new name with a known address is refused too.
            // Otherwise the answer is the new id.
            const bool isTaken = !Where(users, 1, values[0]).empty() || !Where(users, 2, values[1]).empty();
            return isTaken ? kRefused : std::to_string(AddUser(values[0], values[1])) + "\n";
        }
        if (shape == insert)
        {
            if (FindRecord(values))
                return kRefused;
            records.push_back(values);
            return "";
        }
        if (shape == update)
        {
            // An update brings 32 new cells and then the 3 of the key. Turned round, they are a
            // full row in the order of kColumns, which FindRecord can look up and which replaces
            // the old one. Without such a record nothing changes, and the answer is still empty.
            std::ranges::rotate(values, values.end() - (Version + 1)); // the key comes last
            if (Row* record = FindRecord(values))
                *record = values;
            return "";
        }
        ADD_FAILURE() << "the game has sent " << shape;
        return kRefused;
    }

    std::string Answer(const std::string& path)
    {
        constexpr std::string_view kStart = "/netranking/query.php?id=tebmul&query=";
        // Goes before the check of the path, so with a fixed answer no statement is parsed and the
        // lists stay as they are.
        if (fixedAnswer)
            return *fixedAnswer;
        if (!path.starts_with(kStart))
            return "HTTP/1.0 403 Forbidden\r\n\r\n";
        return WebServer::Ok(Run(Parse(Decode(path.substr(kStart.size())))));
    }

    // As the last member it is built after the lists and destroyed before them, which matters
    // because Answer uses them.
    WebServer m_web{{}, [this](const std::string& path) { return Answer(path); }};
};
