#pragma once

#include "waza/asset/Anvelt.h"

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <utility>
#include <vector>

class CFile;
class CScriptEffect;
class CScriptMapObject;
class CScriptMeka;
struct MekaAssets;

// Things of one kind that scripts know by ids of their own choosing, the oldest first.
template <class T>
class ScriptObjectList
{
public:
    T* Find(int id) const
    {
        const auto found = std::ranges::find(m_entries, id, [](const auto& entry) { return entry->GetId(); });
        return found == m_entries.end() ? nullptr : found->get();
    }

    T& Add(std::unique_ptr<T> entry) { return *m_entries.emplace_back(std::move(entry)); }
    // Answers whether there was one.
    template <class Test>
    bool DeleteIf(Test test)
    {
        return std::erase_if(m_entries, [&](const auto& entry) { return test(*entry); }) > 0;
    }
    void Clear() { m_entries.clear(); }

    int GetCount() const { return static_cast<int>(m_entries.size()); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

private:
    std::vector<std::unique_ptr<T>> m_entries;
};

// What scripts have put on the battle field, and the unit groups that they hold for it. It is emptied when battle play
// ends. Main thread only.
class CScriptManager
{
public:
    static constexpr int kGroups = 109;

    CScriptManager();
    ~CScriptManager();

    // Null, and the engineer is told, for an id that is not in use.
    CScriptMeka* FindBattleUnitById(int id) const;
    CScriptMapObject* FindScriptMapObject(int id) const;
    CScriptEffect* FindScriptEffect(int id) const;

    // `charNo` is a unit group, kLeader or kPartner. The group is read in the background, and stays until each request
    // has had its release.
    void RequestUnitGroup(int charNo, const MekaAssets& assets);
    void ReleaseUnitGroup(int charNo, const MekaAssets& assets);
    int GetGroupCount(int group) const;
    void ReleaseAllGroups();

    // What one move needs in memory. Each load wants its release; one without a load changes nothing.
    void LoadMoveAssets(int moveGroup, int move);
    void ReleaseMoveAssets(int moveGroup, int move);

    // The groups as a part of a saved battle. Reading loads them; the file has failed when it is damaged.
    void WriteGroups(CFile& file) const;
    void ReadGroups(CFile& file);
    // So are the assets of moves.
    void WriteMoveAssets(CFile& file) const;
    void ReadMoveAssets(CFile& file);

    // A fight takes the units over.
    void ForEachScriptUnitReset();
    // Forgets those whose record or object is gone.
    void PurgeScriptObjects();
    // Everything, at the end of battle play.
    void ReleaseScriptObjects();

    ScriptObjectList<CScriptMeka> m_units;
    ScriptObjectList<CScriptMapObject> m_mapObjects;
    ScriptObjectList<CScriptEffect> m_effects;

private:
    std::array<int, kGroups> m_groupCounts{};
    std::map<std::pair<int, int>, CAnvelt> m_moveAssets; // by move group and move
};

// Lives from the start of the program to its end.
extern std::unique_ptr<CScriptManager> m_lpScriptManager;

// Null outside battle play.
CScriptManager* GetScriptManager();

// A step of the frame, when the units have moved (CScriptMeka::FollowUnit).
void FollowScriptUnits();
