#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

// What a run is ranked by, in the order of the rank table, the result screen and the ranking's columns.
namespace CheckerCategory
{
enum : int
{
    Time,
    Hp,
    Kills,
    ComboDamage,
    Chain,
    ComboKills,
    AnveltFinishes,
    Total,
    Count,
};
}

// Ranks go from 0 to this. Every ten of them are a grade: none, E, D, C, B, A, S.
inline constexpr int kBestCheckerRank = 60;
inline constexpr int kRanksPerGrade = 10;

// One run of a stage: the player's own, or a row of the online ranking. Numbers may come from the server or a file, so
// they can be anything; the texts always end with a NUL.
struct CHECKERENTRY
{
    struct Score
    {
        std::int32_t value = 0;
        std::uint8_t rank = 0;

        bool operator==(const Score&) const = default;
    };

    // A heroine and the table rows of what she had equipped; -1 none.
    struct Fighter
    {
        std::int32_t heroine = -1;
        std::int32_t weapon = -1;
        std::array<std::int32_t, 5> costumes{-1, -1, -1, -1, -1}; // top, bottom, three accessories

        bool operator==(const Fighter&) const = default;
    };

    std::int32_t versionKey = 0;
    char name[32] = {};
    char sentence[128] = {}; // the result screen's comment, in two lines
    std::array<Score, CheckerCategory::Count> scores{};
    Fighter attacker;
    Fighter partner;
    std::int64_t date = 0; // seconds since 1970

    std::int32_t GetTotalPoint() const { return scores[CheckerCategory::Total].value; }
    bool operator==(const CHECKERENTRY&) const = default;
};

// Fills a text field: cut at a whole character, closed by NULs.
void SetTextField(std::span<char> field, std::string_view text);
// The text before the first "@n"; `text` keeps what follows that.
std::string_view TakeTextLine(std::string_view& text);
