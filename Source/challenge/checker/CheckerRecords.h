#pragma once

#include "challenge/checker/CheckerEntry.h"
#include "game/save/SaveParts.h"

#include <array>
#include <cstdint>
#include <vector>

namespace CheckerBoard
{
enum : int
{
    Version = 0, // runs of the running game's version
    Overall = 1,
    Count,
};
}

struct CHECKERSTAGERECORD
{
    static constexpr int kListSize = 100;

    struct Board
    {
        std::int32_t ownRank = -1; // place in the last ranking that was fetched, from 0; -1 not known
        CHECKERENTRY own;
        std::array<CHECKERENTRY, kListSize> list; // best first
    };

    std::array<Board, CheckerBoard::Count> boards;
    std::int32_t playCount = 0;
    std::int32_t clearCount = 0;
};

// For every stage of the checker mode: the player's best runs, the rankings that were fetched last, and how often it
// was played. They belong to the player, not to a save slot, and end the settings file.
//
// A stage is a row of "CheckerStage.dat"; nothing is recorded for other numbers. References last until the next change.
// Main thread only.
class CCheckerRecords
{
public:
    static CCheckerRecords& GetInstance();

    // Both go by the outcome of the last battle; the first answers it. A stage that was left for the camp is no play,
    // and one that was left at all has no result.
    int CountPlay(int stage);
    void AddResult(int stage, const CHECKERENTRY& entry);

    // Of the selected board.
    int GetOwnRank(int stage) const;
    const CHECKERENTRY& GetOwnEntry(int stage) const;
    const CHECKERENTRY& GetListEntry(int stage, int index) const;

    // 0 never played, 1 no letter, 2 to 7 E to S.
    int GetBestRankGrade(int stage) const;
    int GetBestTotalPoint(int stage) const;
    int GetPlayCount(int stage) const;
    int GetClearCount(int stage) const;
    int GetTotalPlays() const;
    // Stages that were cleared.
    int GetStagesWithSecondCount() const;

    // Version 1.02.3 has 102 in the low half and 3 in the high one.
    static int GetCurrentVersionKey();

    void Write(CFile& file) const;
    // A file that ends before the records has none.
    bool Read(CFile& file);

    // The online ranking, in challenge/ranking/OnlineRanking.cpp. Both wait for the server.
    //
    // Sends the selected board's own entry, after the registration when there is no user yet. Answers a RankingResult.
    int UploadResult(int stage);
    // Fills the selected board's list and own rank.
    bool DownloadRanking(int stage);

    // Keeps a run where it is a best one, whatever the last battle's outcome.
    void KeepIfBest(int stage, const CHECKERENTRY& entry);

    int m_nBoard = CheckerBoard::Version; // selected; not stored

private:
    int GetBoard() const { return m_nBoard == CheckerBoard::Overall ? CheckerBoard::Overall : CheckerBoard::Version; }
    // An empty record for a stage without one.
    const CHECKERSTAGERECORD& GetRecord(int stage) const;
    // Null for a number that is no stage.
    CHECKERSTAGERECORD* MakeRecord(int stage);
    void NameOwnEntries(const char* name);

    std::vector<CHECKERSTAGERECORD> m_records;
};

// Its row for the settings file.
extern const SavePart g_checkerRecordsPart;

// Versions are compared, and sent, as numbers: 1.02.3 is 10203.
int VersionKeyToNumber(int key);
int VersionNumberToKey(int number);

// The stage that was chosen last.
int& GetCurrentCheckerStage();
// Counts round and round the stages: -1 is the last one.
void SetCheckerStageWrapped(int number);
// Scripts open stages with their system values.
bool IsCheckerStageOpen(int stage);
