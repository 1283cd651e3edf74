#pragma once

#include "waza/file/GroupTable.h"
#include "waza/file/LoadCount.h"

#include <memory>
#include <string>
#include <vector>

struct CWaza;

// One row of the move-group table. Its moves are a file of their own, in memory while anybody has the group loaded.
// Any thread may load, release and look up.
class CWazaGroup
{
public:
    static constexpr const char* kTag = "Source\\waza\\CWazaGroup";

    std::string name = "未定";
    std::string headerName = "0001";
    std::string fileName; // without folder and extension
    int saveIndex = -1;

    // What the table says, whether the moves are loaded or not.
    int GetWazaCount() const { return m_wazaCount; }

    // Null when the group is not loaded or has no such move. The move outlives the group's release.
    std::shared_ptr<const CWaza> GetWaza(int number) const;

    void Acquire();
    void Release();
    int GetLoadCount() const { return m_users.Get(); }
    bool IsWritable() const { return m_isWritable; }

    // The row of the table. Saving it also saves the moves of a loaded group, in the same form; the table's
    // file fails when they cannot be written.
    void LoadHeader(CWazaToolFile& file);
    void SaveHeader(CWazaToolFile& file) const;
    void Fields(ToolFields& f);

    // The move file.
    bool LoadMoves(CWazaToolFile& file);
    void SaveMoves(CWazaToolFile& file) const;
    void ClearMoves();
    std::string GetMovePath(ToolForm form) const;

    // Editing. BeginEmpty() drops all moves and counts as a load, without asking for a file. SetWaza() puts a move at
    // a number, and empty ones in front of it where the group is too short; it loads a group that is not loaded.
    void BeginEmpty();
    void SetWaza(int number, CWaza move);

private:
    struct MoveFile
    {
        std::vector<std::shared_ptr<const CWaza>> moves;
        bool isWritable = true;
    };

    MoveFile ReadMoves() const;
    bool ReadMoves(CWazaToolFile& file, MoveFile& read) const;

    int m_wazaCount = 0;
    LoadCount m_users;
    bool m_isWritable = true;
    std::vector<std::shared_ptr<const CWaza>> m_moves;
};

// The table of all move groups, read at the program's start. A number outside it is ignored.
class CWazaGroupManager : public GroupTable<CWazaGroup>
{
public:
    CWazaGroupManager() : GroupTable(kWazaGroupPaths, "Source\\waza\\CWazaGroupManager", "グループ数") {}

    void LoadGroup(int group);
    void ReleaseGroup(int group);

    // Null, or 0, for what does not exist or is not loaded.
    std::shared_ptr<const CWaza> GetWaza(int group, int move) const;
    int GetWazaCount(int group) const;
};

inline std::unique_ptr<CWazaGroupManager> g_wazaGroupManager;

// Names from that table, or an error text. A move has its name only while its group is loaded.
std::string GetWazaGroupName(int group);
std::string GetWazaName(int group, int move);
