/*
 * Holds items in three vectors, one for each kind, with shared templates for lookup, removal and
 * file access. Lookups return references into the vectors, so adding or removing items can
 * invalidate them. A read fills a separate storage and replaces the present one only if the file
 * has not failed by the end.
 */
#include "game/party/StorageData.h"

#include "engine/platform/file/File.h"
#include "game/party/ChallengeRows.h"
#include "game/party/ItemCreation.h"
#include "state/GlobalState.h"

#include <algorithm>

namespace
{

template <class Item>
const Item& Get(const std::vector<Item>& items, int index)
{
    // Static, because the caller gets a reference that must outlive the call.
    static constexpr Item empty{};
    return index >= 0 && index < static_cast<int>(items.size()) ? items[index] : empty;
}

template <class Item>
const Item& Find(const std::vector<Item>& items, int id)
{
    // For an unknown id the search ends at end(): with 3 items that is index 3, which Get answers
    // with the empty record.
    return Get(items, static_cast<int>(std::ranges::find(items, id, &Item::id) - items.begin()));
}

template <class Item>
bool Remove(std::vector<Item>& items, const Item& item)
{
    // The id is copied first, since item may refer into this same vector, whose elements move
    // during the erasure.
    std::erase_if(items, [id = item.id](const Item& stored) { return stored.id == id; });
    return true;
}

template <class Item>
void WriteList(CFile& file, const std::vector<Item>& items)
{
    file.WriteInt(static_cast<std::int32_t>(items.size()));
    // The records are written as raw bytes, so their memory layout is part of the file format.
    file.Write(items.data(), static_cast<std::uint32_t>(items.size() * sizeof(Item)));
}

template <class Item>
std::vector<Item> ReadList(CFile& file)
{
    std::vector<Item> items = file.ReadArray<Item>(file.ReadCount(sizeof(Item)));
    // An id of zero belongs to the empty record, so such entries are not kept.
    std::erase_if(items, [](const Item& item) { return item.id <= 0; });
    for (const Item& item : items)
        ReserveItemId(item.id);
    return items;
}

} // namespace

CStorageData& GetStorageData()
{
    // Built at the first call, so it does not depend on the order in which globals are
    // initialised.
    static CStorageData data;
    return data;
}

const GlobalState kState([] { GetStorageData().Clear(); });

const WeaponItem& CStorageData::GetWeapon(int index) const
{
    return Get(m_weapons, index);
}

const CommandItem& CStorageData::GetCommand(int index) const
{
    return Get(m_commands, index);
}

const CostumeItem& CStorageData::GetCostume(int index) const
{
    return Get(m_costumes, index);
}

const WeaponItem& CStorageData::FindWeapon(int id) const
{
    return Find(m_weapons, id);
}

const CommandItem& CStorageData::FindCommand(int id) const
{
    return Find(m_commands, id);
}

const CostumeItem& CStorageData::FindCostume(int id) const
{
    return Find(m_costumes, id);
}

bool CStorageData::AddWeapon(const WeaponItem& item)
{
    m_weapons.push_back(item);
    return true;
}

bool CStorageData::AddCommand(const CommandItem& item)
{
    m_commands.push_back(item);
    return true;
}

bool CStorageData::AddCostume(const CostumeItem& item)
{
    m_costumes.push_back(item);
    return true;
}

bool CStorageData::RemoveWeapon(const WeaponItem& item)
{
    return Remove(m_weapons, item);
}

bool CStorageData::RemoveCommand(const CommandItem& item)
{
    return Remove(m_commands, item);
}

bool CStorageData::RemoveCostume(const CostumeItem& item)
{
    return Remove(m_costumes, item);
}

void CStorageData::Clear()
{
    *this = {};
}

void CStorageData::Write(CFile& file) const
{
    WriteList(file, m_weapons);
    WriteList(file, m_commands);
    WriteList(file, m_costumes);
}

bool CStorageData::Read(CFile& file)
{
    CStorageData read;
    // Same order as in Write; the lists carry no mark of their kind.
    read.m_weapons = ReadList<WeaponItem>(file);
    read.m_commands = ReadList<CommandItem>(file);
    read.m_costumes = ReadList<CostumeItem>(file);
    if (file.HasFailed())
        return false;
    KeepChallengeRows(read.m_commands);
    *this = std::move(read);
    return true;
}
