/*
 * Computes the results of a checker battle from one entry of g_battleStatus.statistics. The value
 * getters read that entry anew at each call, so the answers change as soon as it does.
 * GetTotalPoint combines several getters, GetValue picks one by number, and GetRank measures a
 * given value against a table row, asking GetHp besides when the category is the time.
 */
#include "challenge/checker/CheckerScore.h"

#include "challenge/checker/CheckerEntry.h"
#include "game/party/BattleStatus.h"
#include "state/DataTables.h"

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <limits>

namespace
{

constexpr std::int64_t kBonusFrames = 6000; // each one that is not needed counts
constexpr std::int64_t kKillPoints = 50;

const ATTACKRESULT& GetStatistics()
{
    return CBattleCommon::g_battleStatus.statistics[PartyConfig::Checker];
}

} // namespace

int CCheckerScore::GetTime()
{
    return static_cast<int>(GetStatistics().steps);
}

int CCheckerScore::GetHp()
{
    const std::int64_t most = static_cast<int>(GetStatistics().leaderHpAtStart);
    const std::int64_t left = static_cast<int>(GetStatistics().leaderHpAtEnd);
    // Without a starting value the division is skipped. The quotient is cut, not rounded: 299 of
    // 300 gives 99.
    return most == 0 ? 0 : static_cast<int>(std::clamp<std::int64_t>(left * 100 / most, 0, 100));
}

int CCheckerScore::GetKilledNum()
{
    return static_cast<int>(GetStatistics().defeatedUnits);
}

int CCheckerScore::GetMaxComboDamage()
{
    return static_cast<int>(GetStatistics().mostComboDamage);
}

int CCheckerScore::GetMaxChainNum()
{
    return static_cast<int>(GetStatistics().longestChain);
}

int CCheckerScore::GetMaxComboKilledNum()
{
    return static_cast<int>(GetStatistics().mostDefeatedInCombo);
}

int CCheckerScore::GetAnveltActFinishNum()
{
    return static_cast<int>(GetStatistics().anveltFinishes);
}

int CCheckerScore::GetTotalPoint()
{
    const std::int64_t timeBonus = std::max<std::int64_t>(kBonusFrames - GetTime(), 0);
    const std::int64_t feats = GetKilledNum() + std::int64_t{2} * GetMaxComboKilledNum() +
                               std::int64_t{4} * GetMaxChainNum() + GetAnveltActFinishNum();
    // A bonus of 2000, a combo damage of 3000 and 25 feats give (2000 + 3000 + 1250) / 10 = 625.
    // The sum stays in 64 bits until it is clamped.
    const std::int64_t total = (timeBonus + GetMaxComboDamage() + kKillPoints * feats) / 10;
    return static_cast<int>(std::clamp<std::int64_t>(total, 0, std::numeric_limits<int>::max()));
}

int CCheckerScore::GetValue(int category)
{
    // The category is the index, so the order has to follow CheckerCategory; the assertion below
    // compares the count alone.
    static constexpr int (*kValues[])() = {GetTime,
                                           GetHp,
                                           GetKilledNum,
                                           GetMaxComboDamage,
                                           GetMaxChainNum,
                                           GetMaxComboKilledNum,
                                           GetAnveltActFinishNum,
                                           GetTotalPoint};
    static_assert(std::size(kValues) == CheckerCategory::Count);
    return kValues[category]();
}

int CCheckerScore::GetRank(int stage, int category, int value)
{
    // Rows lie stage by stage, and the division leaves out a stage whose rows are incomplete.
    const bool hasRows = stage >= 0 && stage < g_gameTables.checkerRanks.GetCount() / CheckerCategory::Count;
    const CheckerResultRankRow* const row =
        hasRows ? g_gameTables.checkerRanks.Find(stage * CheckerCategory::Count + category) : nullptr;
    const bool isTime = category == CheckerCategory::Time;
    if (!row || row->step <= 0 || (isTime && GetHp() == 0))
        return 0;

    // How far the value falls short. Fewer frames are better, so a time of 3200 against 3000
    // misses by 200.
    const std::int64_t missing = (std::int64_t{row->threshold} - value) * (isTime ? -1 : 1);
    if (missing <= 0)
        return kBestCheckerRank;
    // Otherwise a low threshold would reward nothing: with threshold 3 and step 1, a value of 0
    // would earn 30.
    if (!isTime && value <= 0)
        return 0;
    // Counted upwards from the lower end of the last grade.
    const std::int64_t reached = std::int64_t{row->step} * (kBestCheckerRank / kRanksPerGrade) - missing;
    // Threshold 1000, step 100 and value 850: 600 - 150 = 450, which makes 450 * 10 / 100 = 45.
    return static_cast<int>(std::max<std::int64_t>(reached, 0) * kRanksPerGrade / row->step);
}
