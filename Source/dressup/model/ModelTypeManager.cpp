#include "dressup/model/ModelTypeManager.h"

#include "engine/platform/file/File.h"

#include <utility>

namespace
{

// Far more than any body has. Each becomes a part of every model, and all of them are linked to each other.
constexpr std::size_t kMostColumns = 1024;

} // namespace

CModelTypeManager& GetModelTypeManager()
{
    static CModelTypeManager manager;
    return manager;
}

bool CModelTypeManager::Load(const CPack* pack, const std::string& name)
{
    CFile file;
    if (!file.OpenFromPack(pack, name))
        return false;
    m_rows.assign(file.ReadWord(), {});
    for (std::vector<Entry>& row : m_rows)
    {
        // Entries that a cut file lacks are left out: as zeros they would all hang under column 0.
        for (int count = file.ReadWord(); count > 0 && !file.IsAtEnd(); --count)
        {
            Entry entry;
            entry.parent = file.ReadWord();
            entry.drawOrders.resize(file.ReadByte());
            entry.kind = static_cast<std::int8_t>(file.ReadByte());
            for (int& order : entry.drawOrders)
                order = file.ReadInt();
            if (row.size() < kMostColumns)
                row.push_back(std::move(entry));
        }
    }
    return true;
}

const CModelTypeManager::Entry& CModelTypeManager::GetEntry(std::uint16_t row, std::uint16_t column) const
{
    static const Entry none;
    return column < GetPartCount(row) ? m_rows[row][column] : none;
}

int CModelTypeManager::GetPartCount(std::uint16_t row) const
{
    return HasRow(row) ? static_cast<int>(m_rows[row].size()) : 0;
}

std::uint16_t CModelTypeManager::FindPart(std::uint16_t row, int kind) const
{
    for (std::uint16_t column = 0; column < GetPartCount(row); ++column)
    {
        if (m_rows[row][column].kind == kind)
            return column;
    }
    return kNoColumn;
}

std::uint16_t CModelTypeManager::GetParent(std::uint16_t row, std::uint16_t column) const
{
    return GetEntry(row, column).parent;
}

int CModelTypeManager::GetKind(std::uint16_t row, std::uint16_t column) const
{
    return GetEntry(row, column).kind;
}

int CModelTypeManager::GetPartId(std::uint16_t row, std::uint16_t column) const
{
    return static_cast<int>(GetEntry(row, column).drawOrders.size());
}

int CModelTypeManager::GetDrawOrder(std::uint16_t row, std::uint16_t column, int pattern) const
{
    const std::vector<int>& orders = GetEntry(row, column).drawOrders;
    return orders.empty() || pattern < 0 ? 0 : orders[pattern % orders.size()];
}

bool CModelTypeManager::IsUnderMarker(std::uint16_t column, std::uint16_t row) const
{
    // Parents may form a circle; no true chain is longer than the row.
    const int count = GetPartCount(row);
    for (int step = 0; step < count && column < count; ++step)
    {
        const Entry& entry = m_rows[row][column];
        if (entry.kind == PartKind::Marker)
            return true;
        column = entry.parent;
    }
    return false;
}
