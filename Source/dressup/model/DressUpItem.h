#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CDressUpParts;
class CFile;
class CPack;
class CSurfaceManager;

// The item list, "ItemList.dat": the file of every item id. Loaded once with the battle data. False, with
// the list unchanged, when the file cannot be opened.
bool LoadItemList(const CPack* pack);
// Empty for an id that is not listed.
std::string FindItemFileName(int id);

// What every item file begins with. The model keeps these values and reads none of them.
class CInventoryItem
{
public:
    struct Description
    {
        std::array<std::string, 4> texts;
        int value1 = 0;
        std::uint8_t value2 = 0;
        int value3 = 0;
        bool value4 = true;
    };

    virtual ~CInventoryItem() = default;

    virtual void Clear();
    virtual bool Read(const CPack* pack, CFile& file, std::uint16_t version);

    int GetId() const { return m_id; }
    const std::string& GetFileName() const { return m_fileName; }
    const Description& GetDescription() const { return m_description; }

protected:
    int m_id = -1;
    std::string m_fileName;
    Description m_description;
};

// One thing to wear, be it a body, a jacket or a weapon: its parts, the slots that it takes and the columns
// that it hides. The unit that wears it owns it and shares its parts.
class CDressUpItem final : public CInventoryItem
{
public:
    static constexpr int kSlotCount = 28;
    static constexpr int kHideableColumns = 32;

    // Parts of any other kind are always worn.
    static constexpr int kAlternativePart = 1; // only by units that ask for the alternative parts
    static constexpr int kRegularPart = 2;     // only by the others

    // Kept for the item's users.
    struct Attributes
    {
        int modelValue = -1;
        std::array<int, 2> words{-1, -1};
        std::array<int, 2> wordFlags{};
        int value5 = 0;
        std::array<int, 10> values{-1, -1, -1, -1, -1, -1, -1, -1, -1, -1};
    };

    explicit CDressUpItem(CSurfaceManager* surfaces) : m_lpSurfaceManager(surfaces) {}

    // False, with the item unchanged, when its file cannot be opened. A part whose file is missing stays empty.
    bool LoadById(const CPack* pack, int id);
    void Clear() override;
    bool Read(const CPack* pack, CFile& file, std::uint16_t version) override;
    // The same item for another unit, with parts of its own.
    std::shared_ptr<CDressUpItem> Duplicate() const;

    int GetPartCount() const { return static_cast<int>(m_parts.size()); }
    std::shared_ptr<CDressUpParts> GetPart(int index) const; // null outside the list
    int GetPartKind(int index) const;
    bool TakesSlot(int slot) const { return m_slots[slot]; }
    bool HidesColumn(int column) const { return column < kHideableColumns && m_hiddenColumns[column]; }
    const Attributes& GetAttributes() const { return m_attributes; }

private:
    void ReadParts(const CPack* pack, CFile& file, std::uint16_t version);
    void ReadAttributes(CFile& file, std::uint16_t version);

    CSurfaceManager* m_lpSurfaceManager;
    std::vector<std::shared_ptr<CDressUpParts>> m_parts;
    std::vector<int> m_partKinds;
    std::bitset<kSlotCount> m_slots;
    std::bitset<kHideableColumns> m_hiddenColumns;
    Attributes m_attributes;
};
