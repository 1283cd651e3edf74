/*
 * Keeps play counts, clear counts and two ranking boards for each checker stage, one board for a
 * version and one overall. Getters for a single stage go through GetRecord, which answers with an
 * empty record where there is none; changes after a battle go through MakeRecord, which creates
 * it. CountPlay and AddResult each judge the battle's outcome for themselves, so both must run
 * while it is still set. For saving, all records become one compressed block of fixed-size pieces,
 * with one set of templates laying out both directions.
 */
#include "challenge/checker/CheckerRecords.h"

#include "battle/mode/FightManager.h"
#include "engine/platform/file/File.h"
#include "state/DataTables.h"
#include "state/GlobalState.h"
#include "state/PersistentTables.h"
#include "state/SystemData.h"

#include <algorithm>
#include <cassert>
#include <cstddef>
#include <span>
#include <string_view>

namespace
{

constexpr int kFirstStageValue = 18; // of the system values
constexpr int kMaxStages = 982;      // as many as these can open
constexpr int kFirstLostOutcome = 50;
// An entry takes 296 bytes: 164 for key and texts, 64 for scores, 56 for fighters, 4 of padding
// and 8 for the date. A board is 8 bytes plus 101 entries, and two boards with the two counters
// make 59816.
constexpr std::size_t kRecordBytes = 59816;

const GlobalState kState([] {
    CCheckerRecords::GetInstance() = {};
    GetCurrentCheckerStage() = 0;
});

// The layout in the file, for reading and for writing.
template <class Stream, class Entry>
void TransferEntry(Stream& stream, Entry& entry)
{
    stream.Number(entry.versionKey);
    stream.Text(entry.name);
    stream.Text(entry.sentence);
    // Each score fills 8 bytes: 4 for the value, 1 for the rank and 3 of padding.
    for (auto& score : entry.scores)
    {
        stream.Number(score.value);
        stream.Number(score.rank);
        stream.Padding(3);
    }
    for (auto* fighter : {&entry.attacker, &entry.partner})
    {
        stream.Number(fighter->heroine);
        stream.Number(fighter->weapon);
        for (auto& costume : fighter->costumes)
            stream.Number(costume);
    }
    stream.Padding(4);
    stream.Number(entry.date);
}

template <class Stream, class Record>
void TransferRecord(Stream stream, Record& record)
{
    for (auto& board : record.boards)
    {
        stream.Number(board.ownRank);
        stream.Padding(4);
        TransferEntry(stream, board.own);
        for (auto& entry : board.list)
            TransferEntry(stream, entry);
    }
    stream.Number(record.playCount);
    stream.Number(record.clearCount);
}

struct Writer
{
    CFile& file;

    void Number(auto value) { file.Write(&value, sizeof value); }
    void Text(std::span<const char> field) { file.Write(field.data(), static_cast<std::uint32_t>(field.size())); }
    void Padding(int count)
    {
        while (count-- > 0)
            file.WriteByte(0);
    }
};

struct Reader
{
    CFile& file;

    void Number(auto& value) { file.Read(&value, sizeof value); }
    void Text(std::span<char> field)
    {
        const std::vector<char> stored = file.ReadArray<char>(static_cast<std::uint32_t>(field.size()));
        // Goes through SetTextField so that a text without a NUL in the file still ends with one
        // in memory.
        SetTextField(field, {stored.data(), stored.size()});
    }
    void Padding(int count) { file.Seek(count, CFile::Origin::Current); }
};

// The digits up to the next dot, which is taken too.
int TakeVersionPart(std::string_view& text, int most)
{
    const std::string_view part = text.substr(0, text.find('.'));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    int number = 0;
    // Other characters are skipped, so "12a" gives 12 and an empty part 0. Capping at every digit
    // also keeps a long run of digits from overflowing.
    for (const char c : part)
        if (c >= '0' && c <= '9')
            number = std::min(number * 10 + (c - '0'), most);
    return number;
}

} // namespace

const SavePart g_checkerRecordsPart = {
    "checker records",
    nullptr,
    [](CFile& file) { CCheckerRecords::GetInstance().Write(file); },
    [](CFile& file) { return CCheckerRecords::GetInstance().Read(file); },
    [] { CCheckerRecords::GetInstance() = {}; },
};

CCheckerRecords& CCheckerRecords::GetInstance()
{
    static CCheckerRecords records;
    return records;
}

const CHECKERSTAGERECORD& CCheckerRecords::GetRecord(int stage) const
{
    static const CHECKERSTAGERECORD none;
    return stage >= 0 && stage < std::ssize(m_records) ? m_records[stage] : none;
}

CHECKERSTAGERECORD* CCheckerRecords::MakeRecord(int stage)
{
    // Stages the table doesn't know get no record, so callers must expect null.
    if (!g_gameTables.checkerStages.Find(stage) || stage >= kMaxStages)
        return nullptr;
    // Growing fills any gap with empty records and may move the old ones, so references taken
    // earlier must not be used afterwards.
    if (stage >= std::ssize(m_records))
        m_records.resize(stage + 1);
    return &m_records[stage];
}

int CCheckerRecords::CountPlay(int stage)
{
    CHECKERSTAGERECORD* const record = MakeRecord(stage);
    const int outcome = GetBattleOutcome();
    // A run that ended by time up counts neither as a play nor as a clear, but its outcome is
    // still returned.
    if (record && outcome != BattleOutcome::TimeUp)
    {
        ++record->playCount;
        record->clearCount += outcome < kFirstLostOutcome;
    }
    return outcome;
}

void CCheckerRecords::AddResult(int stage, const CHECKERENTRY& entry)
{
    const int outcome = GetBattleOutcome();
    // Runs given up are dropped here although CountPlay counts them as plays; other lost runs can
    // still be kept.
    if (outcome != BattleOutcome::TimeUp && outcome != BattleOutcome::GivenUp)
        KeepIfBest(stage, entry);
}

void CCheckerRecords::KeepIfBest(int stage, const CHECKERENTRY& entry)
{
    CHECKERSTAGERECORD* const record = MakeRecord(stage);
    if (!record)
        return;
    auto& [version, overall] = record->boards;
    const auto keep = [&entry](CHECKERSTAGERECORD::Board& board) {
        // The old rank belonged to the entry being replaced, so it is cleared until a new one is
        // known.
        board.ownRank = -1;
        board.own = entry;
    };
    // A tie keeps the older entry, and a run with 0 points can't become the best of an empty
    // board.
    const bool isBest = entry.GetTotalPoint() > overall.own.GetTotalPoint();
    if (isBest)
        keep(overall);
    if (isBest || VersionKeyToNumber(entry.versionKey) > VersionKeyToNumber(version.own.versionKey))
        keep(version);
}

void CCheckerRecords::NameOwnEntries(const char* name)
{
    for (CHECKERSTAGERECORD& record : m_records)
        for (CHECKERSTAGERECORD::Board& board : record.boards)
            SetTextField(board.own.name, name);
}

int CCheckerRecords::GetOwnRank(int stage) const
{
    return GetRecord(stage).boards[GetBoard()].ownRank;
}

const CHECKERENTRY& CCheckerRecords::GetOwnEntry(int stage) const
{
    return GetRecord(stage).boards[GetBoard()].own;
}

const CHECKERENTRY& CCheckerRecords::GetListEntry(int stage, int index) const
{
    // An index outside the list gives an empty entry, so callers can ask for rows past the end.
    static const CHECKERENTRY none;
    const auto& list = GetRecord(stage).boards[GetBoard()].list;
    return index >= 0 && index < std::ssize(list) ? list[index] : none;
}

int CCheckerRecords::GetBestRankGrade(int stage) const
{
    const CHECKERSTAGERECORD& record = GetRecord(stage);
    if (record.playCount <= 0)
        return 0;
    const int rank = record.boards[CheckerBoard::Overall].own.scores[CheckerCategory::Total].rank;
    // Played stages give 1 to 7, leaving 0 for unplayed ones: rank 60 gives 7, rank 35 gives 4,
    // and a rank above 60 gives 1.
    return (rank <= kBestCheckerRank ? rank / kRanksPerGrade : 0) + 1; // the server may have sent no rank
}

int CCheckerRecords::GetBestTotalPoint(int stage) const
{
    return GetRecord(stage).boards[CheckerBoard::Overall].own.GetTotalPoint();
}

int CCheckerRecords::GetPlayCount(int stage) const
{
    return GetRecord(stage).playCount;
}

int CCheckerRecords::GetClearCount(int stage) const
{
    return GetRecord(stage).clearCount;
}

int CCheckerRecords::GetTotalPlays() const
{
    int plays = 0;
    for (const CHECKERSTAGERECORD& record : m_records)
        plays += record.playCount;
    return plays;
}

int CCheckerRecords::GetStagesWithSecondCount() const
{
    // Counts the stages cleared at least once.
    return static_cast<int>(
        std::ranges::count_if(m_records, [](const CHECKERSTAGERECORD& record) { return record.clearCount > 0; }));
}

int CCheckerRecords::GetCurrentVersionKey()
{
    std::string_view text = g_systemData.version;
    const int first = TakeVersionPart(text, 654); // more would not fit into the low half
    const int second = TakeVersionPart(text, 99);
    const int third = TakeVersionPart(text, 99);
    // The first two parts share the low 16 bits and the third sits above them: "1.23.4" gives 123
    // + 4 * 65536 = 262267. The largest low half is 65499.
    return first * 100 + second + third * 0x10000;
}

void CCheckerRecords::Write(CFile& file) const
{
    std::vector<std::uint8_t> bytes;
    CFile block(bytes);
    for (const CHECKERSTAGERECORD& record : m_records)
        TransferRecord(Writer{block}, record);
    // Read finds the number of records by dividing by kRecordBytes, so a change to the layout has
    // to change that constant too.
    assert(bytes.size() == m_records.size() * kRecordBytes);
    file.WriteCompressed(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
}

bool CCheckerRecords::Read(CFile& file)
{
    std::vector<std::uint8_t> bytes;
    // A file that ends before this part is no failure: it leaves no bytes and therefore no
    // records.
    if (!file.IsAtEnd() && !file.ReadCompressedVector(bytes))
        return false;
    // An incomplete record at the end is dropped, and no more stages are taken than can be opened.
    m_records.resize(std::min<std::size_t>(bytes.size() / kRecordBytes, kMaxStages));
    CFile block(bytes);
    for (CHECKERSTAGERECORD& record : m_records)
        TransferRecord(Reader{block}, record);
    return true;
}

int VersionKeyToNumber(int key)
{
    // Puts the third part lowest so that numbers compare in version order: key 262267 becomes
    // 12304. The cap at 99 keeps it from spilling into the second part.
    return (key & 0xFFFF) * 100 + std::min(key >> 16 & 0xFFFF, 99);
}

int VersionNumberToKey(int number)
{
    // The way back: 12304 gives 123 + 4 * 65536. Negative numbers and those above 6553599 don't
    // fit a key and give 0.
    return number < 0 || number / 100 > 0xFFFF ? 0 : number / 100 + number % 100 * 0x10000;
}

int& GetCurrentCheckerStage()
{
    static int stage = 0;
    return stage;
}

void SetCheckerStageWrapped(int number)
{
    // Adding the count handles negative remainders: with 10 stages, -1 gives 9 and 10 gives 0.
    // With no stages the current one stays.
    if (const int count = g_gameTables.checkerStages.GetCount(); count > 0)
        GetCurrentCheckerStage() = (number % count + count) % count;
}

bool IsCheckerStageOpen(int stage)
{
    // The range check comes first so that no system values but those of the stages, 18 to 999, are
    // read.
    return stage >= 0 && stage < kMaxStages && GetSystemValue(kFirstStageValue + stage) != 0;
}
