/*
 * Reads the list that gives item ids their file names, and the item files themselves. LoadById
 * looks the id up, opens the file, takes the version word from its start and leaves the rest to
 * Read, which goes through description, parts, attributes and the two bit masks in the order of
 * the file. Fields are found only by reading what stands before them, so bytes without a use must
 * still be consumed. The list is shared by all items, and until LoadItemList has filled it no id
 * can be loaded.
 */
#include "dressup/model/DressUpItem.h"

#include "dressup/model/DressUpParts.h"
#include "engine/platform/file/File.h"

#include <map>

namespace
{

constexpr std::uint16_t kShortPartOffsets = 0x101; // versions of the item file
constexpr std::uint16_t kWithWords = 0x102;
constexpr int kDefaultWord = static_cast<int>(0xFF3040A0);

std::map<int, std::string> g_itemFiles;

} // namespace

bool LoadItemList(const CPack* pack)
{
    CFile file;
    if (!file.OpenFromPack(pack, "ItemList.dat"))
        return false;
    g_itemFiles.clear();
    // A tail shorter than an id ends the list, and an id that comes twice keeps its last file.
    while (file.GetRemaining() >= sizeof(std::int32_t))
    {
        const int id = file.ReadInt();
        g_itemFiles[id] = file.GetString();
    }
    return true;
}

std::string FindItemFileName(int id)
{
    const auto entry = g_itemFiles.find(id);
    return entry != g_itemFiles.end() ? entry->second : std::string();
}

void CInventoryItem::Clear()
{
    m_id = -1;
    m_fileName.clear();
    m_description = {};
}

bool CInventoryItem::Read(const CPack*, CFile& file, std::uint16_t)
{
    for (std::string& text : m_description.texts)
        text = file.GetString();
    m_description.value1 = file.ReadInt();
    m_description.value2 = file.ReadByte();
    m_description.value3 = file.ReadInt();
    m_description.value4 = file.ReadBool();
    return true;
}

bool CDressUpItem::LoadById(const CPack* pack, int id)
{
    const std::string name = FindItemFileName(id);
    CFile file;
    if (name.empty() || !file.OpenFromPack(pack, name))
        return false;
    Clear();
    m_id = id;
    m_fileName = name;
    const std::uint16_t version = file.ReadWord();
    return Read(pack, file, version);
}

void CDressUpItem::Clear()
{
    CInventoryItem::Clear();
    m_parts.clear();
    m_partKinds.clear();
    m_slots.reset();
    m_hiddenColumns.reset();
    m_attributes = {};
}

bool CDressUpItem::Read(const CPack* pack, CFile& file, std::uint16_t version)
{
    CInventoryItem::Read(pack, file, version);
    ReadParts(pack, file, version);
    ReadAttributes(file, version);
    // The set of 28 slots drops the upper four bits of this word; the hidden columns use all 32.
    m_slots = file.ReadDword();
    m_hiddenColumns = file.ReadDword();
    return true;
}

std::shared_ptr<CDressUpItem> CDressUpItem::Duplicate() const
{
    // The copied list still points to the parts of this item. Replacing them gives the other unit
    // parts that it can pose and link by itself.
    const auto item = std::make_shared<CDressUpItem>(*this);
    for (std::shared_ptr<CDressUpParts>& part : item->m_parts)
        part = part->Duplicate();
    return item;
}

void CDressUpItem::ReadParts(const CPack* pack, CFile& file, std::uint16_t version)
{
    // Between name and kind a part carries 8 bytes before version 0x101, 4 in it and none later.
    // Miscounting them would shift the kind and all that follows.
    const int unusedBytes = version < kShortPartOffsets ? 8 : version == kShortPartOffsets ? 4 : 0;
    m_parts.clear();
    m_partKinds.clear();
    for (int count = file.ReadByte(); count > 0; --count)
    {
        m_parts.push_back(std::make_shared<CDressUpParts>(m_lpSurfaceManager));
        // A part that fails to load stays in the list, so that parts and kinds keep the same
        // indices.
        m_parts.back()->Load(pack, file.GetString());
        for (int i = 0; i < unusedBytes; ++i)
            file.ReadByte();
        m_partKinds.push_back(file.ReadByte());
    }
}

void CDressUpItem::ReadAttributes(CFile& file, std::uint16_t version)
{
    m_attributes.modelValue = file.ReadShort();
    // Older files hold a string and a number here instead of the words and their flags, which then
    // get fixed values.
    if (version < kWithWords)
    {
        file.SkipString();
        file.ReadInt();
    }
    for (std::size_t i = 0; i < m_attributes.words.size(); ++i)
    {
        m_attributes.words[i] = version < kWithWords ? kDefaultWord : file.ReadInt();
        m_attributes.wordFlags[i] = version < kWithWords ? 1 : file.ReadByte();
    }
    m_attributes.value5 = file.ReadInt();
    for (int& value : m_attributes.values)
        value = file.ReadInt();
}

std::shared_ptr<CDressUpParts> CDressUpItem::GetPart(int index) const
{
    return index >= 0 && index < GetPartCount() ? m_parts[index] : nullptr;
}

int CDressUpItem::GetPartKind(int index) const
{
    // Kind 0 is neither alternative nor regular, so it counts as always worn.
    return index >= 0 && index < GetPartCount() ? m_partKinds[index] : 0;
}
