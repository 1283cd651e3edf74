/*
 * Keeps the best runs of the floors by money and by time, and stores them in one compressed file.
 * Enter places a run in both tables of a record, and Load and Save move the whole list. When a
 * write fails, Save leaves a copy in g_refused, which Load then prefers to the file and
 * SaveRefused tries to write again.
 */
#include "challenge/floors/FloorRecords.h"

#include "engine/platform/file/File.h"
#include "game/save/ProgressFiles.h"
#include "state/GlobalState.h"
#include "state/UserFiles.h"

#include <algorithm>

namespace
{

constexpr int kFramesOfSecond = 60;
constexpr int kRecordSize = sizeof(FLOORRECORD);

std::vector<FLOORRECORD> g_refused; // by the disk, and newer than the file
const GlobalState kState(g_refused);

std::string GetPath()
{
    return g_userDataFolder + "Save\\Ranking.dat";
}

// The entry climbs from the last place until a better one stands above it.
template <class Entry>
int Insert(std::array<Entry, FLOORRECORD::kPlaces>& table, const Entry& entry, auto isBetter)
{
    // Empty places, those without a date, and equal entries are passed, so a tie goes above the
    // older run: 300 entered below 500 and 300 takes place 1. If the last place is better, nothing
    // is entered.
    int place = FLOORRECORD::kPlaces;
    while (place > 0 && !(table[place - 1].date.IsSet() && isBetter(table[place - 1])))
        --place;
    if (place == FLOORRECORD::kPlaces)
        return FLOORRECORD::kNotPlaced;
    // Makes room by moving the lower entries down one, which drops the last.
    std::shift_right(table.begin() + place, table.end(), 1);
    table[place] = entry;
    return place;
}

std::vector<FLOORRECORD> ReadRecords()
{
    CFile file;
    // The file begins with the size of a record; a different size means another layout, and the
    // content is not read.
    if (!file.Open(GetPath()) || file.ReadInt() != kRecordSize)
        return {};
    const std::uint32_t blockStart = file.GetPosition();
    // The block begins with its unpacked size, from which the number of records follows, limited
    // to kLastFloor. The position is then set back, because ReadCompressed starts at the same
    // place.
    const std::uint32_t count = std::min<std::uint32_t>(file.ReadDword() / kRecordSize, CFloorRecords::kLastFloor);
    std::vector<FLOORRECORD> records(count);
    if (count == 0 || !file.SetPosition(blockStart) || !file.ReadCompressed(records.data(), count * kRecordSize, false))
        return {};
    return records;
}

} // namespace

FLOORRECORD::Places FLOORRECORD::Enter(const FloorResult& result)
{
    // Whole seconds are compared, so runs within the same second tie: 5400 and 5459 frames both
    // give 90, stored as 1 minute 30.
    const int seconds = result.frames / kFramesOfSecond;
    return {
        Insert(byMoney, {result.money, result.kills, result.date},
               [&](const MoneyEntry& other) { return other.money > result.money; }),
        Insert(byTime, {seconds / 60, seconds % 60, result.kills, result.date},
               [&](const TimeEntry& other) { return std::int64_t{other.minutes} * 60 + other.seconds < seconds; }),
    };
}

void CFloorRecords::Load(int bestFloor)
{
    m_records = g_refused.empty() ? ReadRecords() : g_refused;
    if (m_records.empty())
        KeepUnreadFile(GetPath());
    // Makes room for one floor beyond the best: 5 gives six records, 0 gives one. A longer list is
    // not shortened.
    const int wanted = std::clamp(bestFloor, 0, kLastFloor - 1) + 1;
    if (std::ssize(m_records) < wanted)
        m_records.resize(wanted);
}

bool CFloorRecords::Save() const
{
    // The file is built in memory first, so a failed compression does not touch the one on disk.
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteInt(kRecordSize);
    const bool isWritten =
        file.WriteCompressed(m_records.data(), static_cast<std::uint32_t>(m_records.size() * kRecordSize)) &&
        WriteProgressFile(GetPath(), bytes);
    // Success drops the held copy; failure replaces it with the present list.
    g_refused = isWritten ? std::vector<FLOORRECORD>() : m_records;
    return isWritten;
}

void CFloorRecords::SaveRefused()
{
    if (g_refused.empty())
        return;
    CFloorRecords records;
    // Takes the held copy, as g_refused is not empty here. Save then clears it or keeps it for
    // another try.
    records.Load(0);
    records.Save();
}

FLOORRECORD* CFloorRecords::Find(int floor)
{
    // Floors count from 1. The pointer leads into the vector and is invalid once Load has replaced
    // or enlarged the list.
    return floor >= 1 && floor <= std::ssize(m_records) ? &m_records[floor - 1] : nullptr;
}
