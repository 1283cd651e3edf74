#pragma once

#include "waza/asset/TableSound.h"
#include "waza/file/GroupTable.h"

namespace NSBattle
{
class CSe : public TableSound
{
public:
    static constexpr const char* kTag = "Source\\CSe";
    void Fields(ToolFields& f) { TableSound::Fields(f, "SE名"); }
};
} // namespace NSBattle

// Sound effects that belong together. A copy takes the names only.
struct CSeGroup
{
    static constexpr const char* kTag = "Source\\CSeGroup";

    CSeGroup() = default;
    CSeGroup(const CSeGroup& other) : name(other.name), headerName(other.headerName) {}
    CSeGroup& operator=(const CSeGroup& other);

    void Fields(ToolFields& f);

    // Editing. A sound is appended when there is no such place, and named after its neighbour.
    NSBattle::CSe& InsertSe(int position);
    bool DeleteSe(int position) { return EraseAt(sounds, position); }

    std::string name = "未定";
    std::string headerName = "0001";
    int saveIndex = -1;
    std::vector<NSBattle::CSe> sounds;
};

// The sound-effect table; battle/stage/BattleSounds.h plays it.
class CSeGroupManager : public GroupTable<CSeGroup>
{
public:
    // For the identifiers of single sounds.
    static constexpr const char* kSeHeaderPath = "Script\\Battle\\Se.h";
    static constexpr const char* kSePrefix = "BSE_";

    CSeGroupManager() : GroupTable(kSeGroupPaths, "Source\\CSeGroupManager", "SEグループ数") {}

    // Null for numbers outside the table.
    NSBattle::CSe* GetSe(int group, int number);
};

// Lives from the start of battle play to its end.
inline std::unique_ptr<CSeGroupManager> m_lpSeGroupManager;
