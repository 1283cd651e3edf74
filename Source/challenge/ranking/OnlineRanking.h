#pragma once

class CSql;

// The statements of the online ranking. CCheckerRecords::UploadResult and DownloadRanking are written here, too.

namespace RankingResult
{
enum : int
{
    Sent = 0,
    NotRegistered = 1, // the player has left the dialog; nothing was sent
    NoAddress = -1,
    Failed = -2,
    AddressTaken = -3,
    NameTaken = -4,
    AddressUnknown = -5,
};
}

// Asks the player who he is and registers him; without a name he logs in, and gets his best runs back. Answers his id,
// or a RankingResult below 0.
int RegisterRankingUser(CSql& sql);

// Of the stored mail address; -1 without one, or without an answer.
int GetRankingUserId(CSql& sql);
