/*
 * Keeps a tree of named values and moves it to and from a stream. A level is its id followed by
 * the tables of numbers, texts, byte blocks and children, each a count and then name and value
 * pairs; children repeat the same layout inside their parent. Save() and LoadLevel() must keep the
 * same order, as nothing in the data marks which table comes next. Damage at any depth is
 * remembered by the stream, and Load() then empties the whole tree.
 */
#include "engine/platform/file/MapData.h"

#include "engine/platform/file/File.h"

namespace
{

// Deeper trees are damage, not data.
constexpr int kMaxDepth = 100;

template <class Table>
auto* Find(Table& table, std::string_view name)
{
    const auto found = table.find(name);
    return found != table.end() ? &found->second : nullptr;
}

template <class T, class Write>
void SaveTable(CFile& file, const NameMap<T>& table, Write write)
{
    file.WriteDword(static_cast<std::uint32_t>(table.size()));
    // The order is that of the hash table, so equal maps need not give equal bytes.
    for (const auto& [name, value] : table)
    {
        file.WriteString(name);
        write(value);
    }
}

// An entry takes at least `leastBytes`, the NUL of its name included. Data that end where a count is due
// hold no entries of that kind.
template <class T, class Read>
void LoadTable(CFile& file, NameMap<T>& table, std::uint32_t leastBytes, Read read)
{
    std::uint32_t count = file.IsAtEnd() ? 0 : file.ReadCount(leastBytes);
    for (; count > 0 && !file.HasFailed(); --count)
    {
        std::string name = file.GetString();
        // The name is read in a statement of its own because an assignment evaluates its right
        // side first. With a name that comes twice, the later value stays.
        table[std::move(name)] = read();
    }
}

} // namespace

int CMapData::GetInt(std::string_view name, int missing) const
{
    const std::int32_t* value = Find(m_mapInt, name);
    return value ? *value : missing;
}

std::string CMapData::GetString(std::string_view name) const
{
    const std::string* value = Find(m_mapString, name);
    return value ? *value : std::string();
}

// The pointer survives the adding of other entries, but not Clear(), Load() or the removal of its
// own entry.
const std::vector<std::uint8_t>* CMapData::FindBinary(std::string_view name) const
{
    return Find(m_mapBinary, name);
}

const CMapData* CMapData::FindChild(std::string_view name) const
{
    return Find(m_mapChild, name);
}

CMapData* CMapData::FindChild(std::string_view name)
{
    return Find(m_mapChild, name);
}

void CMapData::Clear()
{
    *this = CMapData();
}

void CMapData::Save(CFile& file) const
{
    file.WriteInt(m_nId);
    SaveTable(file, m_mapInt, [&file](std::int32_t value) { file.WriteInt(value); });
    SaveTable(file, m_mapString, [&file](const std::string& value) { file.WriteString(value); });
    SaveTable(file, m_mapBinary, [&file](const std::vector<std::uint8_t>& value) {
        file.WriteDword(static_cast<std::uint32_t>(value.size()));
        file.Write(value.data(), static_cast<std::uint32_t>(value.size()));
    });
    SaveTable(file, m_mapChild, [&file](const CMapData& value) { value.Save(file); });
}

bool CMapData::Load(CFile& file)
{
    const bool loaded = LoadLevel(file, 0);
    if (!loaded)
        Clear();
    return loaded;
}

bool CMapData::LoadLevel(CFile& file, int depth)
{
    Clear();
    // The failure keeps the tables below from reading entries, which ends the recursion: levels 0
    // to 99 load, level 100 fails.
    if (depth >= kMaxDepth)
        file.SetFailed();
    m_nId = file.IsAtEnd() ? 0 : file.ReadInt();
    // Least sizes: 1 + 4 for a number, 1 + 1 for a text, 1 + 4 for an empty block with its count.
    // A child may be its name alone, since its id and counts may be cut off at the end of the
    // data.
    LoadTable(file, m_mapInt, 5, [&file] { return file.ReadInt(); });
    LoadTable(file, m_mapString, 2, [&file] { return file.GetString(); });
    LoadTable(file, m_mapBinary, 5, [&file] { return file.ReadArray<std::uint8_t>(file.ReadCount(1)); });
    LoadTable(file, m_mapChild, 1, [&file, depth] {
        CMapData child;
        // The result can be dropped, as the stream keeps the failure for the levels above.
        child.LoadLevel(file, depth + 1);
        return child;
    });
    return !file.HasFailed();
}
