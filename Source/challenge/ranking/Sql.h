#pragma once

#include "challenge/ranking/RankingSettings.h"
#include "engine/platform/WinInetHttp.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Sends statements to the ranking's server and holds the rows of the last answer.
//
//     CSql sql;
//     if (sql.Query("SELECT userID FROM eqx_user WHERE name=" + CSql::Quote(name)))
//         id = sql.GetNumber(0, 0);
//
// Every text in a statement goes through Quote, everything else is written from an integer. Main thread, which waits.
class CSql
{
public:
    // How long all requests of one object may take together. Tests have less patience.
    static inline int s_nMilliseconds = 30'000;

    CSql();

    // False without a host, when no whole answer with a status of 200 to 299 has come in time, and when the server
    // refuses the statement.
    bool Query(const std::string& statement);

    int GetRowCount() const { return static_cast<int>(m_rowEnds.size()); }
    // Nothing outside the answer, and for NULL. Good until the next query.
    std::optional<std::string_view> GetCell(int row, int column) const;
    // The number at the start of a cell; -1 without one.
    template <class Number = std::int32_t>
    Number GetNumber(int row, int column) const;

    // The text as a value of a statement. Control characters and what is no character of CP932 are left out.
    static std::string Quote(std::string_view text);

private:
    bool ReadAnswer();
    void Take(char byte);
    void EndCell();
    void EndRow();
    bool IsInCell() const;
    void Clear();

    const RankingSettings m_settings = ReadRankingSettings();
    CWinInetHttp m_http;
    // All cells in one text, so that an answer of nothing but separators takes little memory, too.
    std::string m_text;
    std::vector<std::uint32_t> m_cellEnds; // in the text
    std::vector<std::uint32_t> m_rowEnds;  // among the cells
};
