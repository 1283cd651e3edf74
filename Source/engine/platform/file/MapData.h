#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class CFile;

// Lets tables that are keyed by text be searched without making a std::string first.
struct NameHash
{
    using is_transparent = void;
    std::size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
};

template <class T>
using NameMap = std::unordered_map<std::string, T, NameHash, std::equal_to<>>;

// The unit of saving: a tree of named values. The same name may stand in several of the four tables.
//
// Owners use the tables directly: `map.m_mapInt["X座標"]` makes a missing value (0, empty); find() and
// the functions below do not.
class CMapData
{
public:
    explicit CMapData(int id = 0) : m_nId(id) {}

    int GetInt(std::string_view name, int missing = 0) const;
    std::string GetString(std::string_view name) const;
    const std::vector<std::uint8_t>* FindBinary(std::string_view name) const; // null without it
    const CMapData* FindChild(std::string_view name) const;                   // null without it
    CMapData* FindChild(std::string_view name);

    // Empties all four tables and sets the id to 0.
    void Clear();

    void Save(CFile& file) const;

    // Replaces everything, the id too. False, and the map is empty, when the data are damaged or cut.
    bool Load(CFile& file);

    int m_nId = 0;
    NameMap<std::int32_t> m_mapInt;
    NameMap<std::string> m_mapString;
    NameMap<std::vector<std::uint8_t>> m_mapBinary;
    NameMap<CMapData> m_mapChild;

private:
    bool LoadLevel(CFile& file, int depth);
};
