/*
 * Scripts reach their units, map objects and effects here by id, and the assets those need are
 * held by counting requests. A unit group is counted in m_groupCounts, a move by the sprite load
 * count of its entry in m_moveAssets; a release lowers the count again. A save holds these counts,
 * and for groups their state, so reading repeats the requests that many times and later releases
 * still match. Objects must be cleared before the assets they use, which is the order
 * ReleaseScriptObjects keeps.
 */
#include "battle/script/ScriptManager.h"

#include "battle/script/EffectMaker.h"
#include "battle/script/ScriptMeka.h"
#include "battle/stage/BattleAssets.h"
#include "battle/stage/BattleCommon.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/File.h"
#include "state/BattleScene.h"
#include "waza/move/WazaGroup.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaLoader.h"

#include <utility>

namespace
{

constexpr int kNobody = -1;         // a partner that there is not
constexpr int kMostRequests = 1000; // of one group or move in a save

// The upper bound is the size of m_groupCounts, so callers look the group up here before they use
// its number as an index.
CMekaGroup* FindGroup(int group)
{
    return group < CScriptManager::kGroups ? FindMekaGroup(group) : nullptr;
}

template <class T>
T* FindOrReport(const ScriptObjectList<T>& list, int id, const char* asker)
{
    T* found = list.Find(id);
    if (!found)
        Trace("%s：存在しないＩＤ(%d)です", asker, id);
    return found;
}

} // namespace

std::unique_ptr<CScriptManager> m_lpScriptManager;

CScriptManager* GetScriptManager()
{
    return g_battleModeReady ? m_lpScriptManager.get() : nullptr;
}

void FollowScriptUnits()
{
    if (const CScriptManager* scripts = GetScriptManager())
        for (const auto& unit : scripts->m_units)
            unit->FollowUnit();
}

// Both are defined here because the header only declares the script types, and the lists'
// unique_ptr needs the complete types to delete them.
CScriptManager::CScriptManager() = default;
CScriptManager::~CScriptManager() = default;

CScriptMeka* CScriptManager::FindBattleUnitById(int id) const
{
    return FindOrReport(m_units, id, "GetMeka");
}

CScriptMapObject* CScriptManager::FindScriptMapObject(int id) const
{
    return FindOrReport(m_mapObjects, id, "GetMapObj");
}

CScriptEffect* CScriptManager::FindScriptEffect(int id) const
{
    return FindOrReport(m_effects, id, "GetEffect");
}

void CScriptManager::RequestUnitGroup(int charNo, const MekaAssets& assets)
{
    const int group = CBattleCommon::ResolveCharNo(charNo);
    // A missing partner is an ordinary case and passes silently; another number without a group is
    // traced.
    if (!FindGroup(group) && group != kNobody)
        Trace("there is no unit group %d", group);
    // A request beyond 1000 is dropped uncounted, which keeps the count within what ReadGroups
    // accepts.
    if (!FindGroup(group) || m_groupCounts[group] == kMostRequests)
        return;
    ++m_groupCounts[group];
    CBattleCommon::LoadMechaGroupForBattle(group, assets, true);
}

void CScriptManager::ReleaseUnitGroup(int charNo, const MekaAssets& assets)
{
    const int group = CBattleCommon::ResolveCharNo(charNo);
    // A release without a counted request stops here, so the count cannot fall below zero.
    if (GetGroupCount(group) == 0)
        return;
    --m_groupCounts[group];
    CBattleCommon::ReleaseMechaGroupForBattle(group, assets, true);
}

int CScriptManager::GetGroupCount(int group) const
{
    return FindGroup(group) ? m_groupCounts[group] : 0;
}

// The loader has loaded a group once, however often it was asked for; so it is released once when the loader is gone.
void CScriptManager::ReleaseAllGroups()
{
    if (m_lpMekaLoader)
        m_lpMekaLoader->Flush();
    for (int group = 0; group < kGroups; ++group)
    {
        // The count is cleared as it is taken. With a loader a count of 3 gives three releases,
        // without one a single release.
        const int count = std::exchange(m_groupCounts[group], 0);
        if (count == 0)
            continue;
        // A count above zero means that FindGroup found the group when the request was counted, so
        // the result is used without a test.
        FindGroup(group)->ReleaseAllAnvelt(TakeLoadout());
        for (int times = m_lpMekaLoader ? count : 1; times > 0; --times)
            CBattleCommon::ReleaseMechaGroupForBattle(group, {}, true);
    }
}

void CScriptManager::LoadMoveAssets(int moveGroup, int move)
{
    const CWazaGroup* const moves = g_wazaGroupManager ? g_wazaGroupManager->Get(moveGroup) : nullptr;
    if (!moves || move < 0 || move >= moves->GetWazaCount())
        return;
    CAnvelt& assets = m_moveAssets[{moveGroup, move}];
    const int loads = assets.GetLoadCount(AssetKind::Sprite);
    if (loads == kMostRequests)
        return;
    // The flags and the move are set up for a fresh entry only; later loads just add to its count.
    if (loads == 0)
    {
        assets.InitWazaFlags();
        assets.m_bReadsSprites = true;
        assets.AddWaza(moveGroup, move);
    }
    assets.Load();
}

void CScriptManager::ReleaseMoveAssets(int moveGroup, int move)
{
    // Looked up with find, since the index operator would create an entry for a move that was
    // never loaded.
    const auto assets = m_moveAssets.find({moveGroup, move});
    if (assets == m_moveAssets.end())
        return;
    assets->second.Release();
    // The last release erases the entry. The loop in ReleaseScriptObjects relies on this to come
    // to an end.
    if (assets->second.GetLoadCount(AssetKind::Sprite) == 0)
        m_moveAssets.erase(assets);
}

void CScriptManager::WriteGroups(CFile& file) const
{
    // The loader must exist when groups are saved or read; it is flushed before any state is
    // written.
    m_lpMekaLoader->Flush();
    for (int group = 0; group < kGroups; ++group)
    {
        // Each group has its count in the file, even 0, but state follows only a count above 0.
        // ReadGroups depends on this layout.
        file.WriteInt(m_groupCounts[group]);
        if (m_groupCounts[group] > 0)
            FindGroup(group)->WriteAnveltState(file);
    }
}

void CScriptManager::ReadGroups(CFile& file)
{
    for (int number = 0; number < kGroups && !file.HasFailed(); ++number)
    {
        const int count = file.ReadInt();
        if (count == 0)
            continue;
        CMekaGroup* group = FindGroup(number);
        if (group && count > 0 && count <= kMostRequests)
            group->ReadAnveltState(file);
        else
            file.SetFailed();
        // This return also covers a group that was not found, so `group` is valid below.
        if (file.HasFailed())
            return;
        // Requests add to the present counts, so the counts should be zero before reading: a saved
        // 3 then becomes 3 again.
        for (int i = 0; i < count; ++i)
            RequestUnitGroup(number, {});
        // A request reads in the background, so the group is brought in now, before its state is
        // restored.
        m_lpMekaLoader->LoadNow(number);
        group->RestoreAnveltState(false);
    }
}

void CScriptManager::WriteMoveAssets(CFile& file) const
{
    file.WriteInt(static_cast<int>(m_moveAssets.size()));
    for (const auto& [move, assets] : m_moveAssets)
    {
        for (const int value : {move.first, move.second, assets.GetLoadCount(AssetKind::Sprite)})
            file.WriteInt(value);
    }
}

void CScriptManager::ReadMoveAssets(CFile& file)
{
    // One record is 12 bytes: three ints of four bytes for move group, move and loads.
    for (std::uint32_t count = file.ReadCount(12); count > 0 && !file.HasFailed(); --count)
    {
        const int moveGroup = file.ReadInt();
        const int move = file.ReadInt();
        const int loads = file.ReadInt();
        // An entry without loads is erased, not kept at 0, so a count below 1 means damage.
        if (loads < 1 || loads > kMostRequests)
            file.SetFailed();
        for (int i = 0; i < loads && !file.HasFailed(); ++i)
            LoadMoveAssets(moveGroup, move);
    }
}

void CScriptManager::ForEachScriptUnitReset()
{
    // With the move forgotten, Relink will not start it again after a later load.
    for (const auto& unit : m_units)
        unit->ForgetScriptCommand();
}

void CScriptManager::PurgeScriptObjects()
{
    // A unit is judged by its record, since it may have one before it is spawned; a map object has
    // nothing but its object.
    m_units.DeleteIf([](const CScriptMeka& unit) { return !unit.GetRecord(); });
    m_mapObjects.DeleteIf([](const CScriptMapObject& object) { return !object.GetObject(); });
}

void CScriptManager::ReleaseScriptObjects()
{
    // Units go first: their destructors unregister models and delete records while the groups are
    // still loaded.
    m_units.Clear();
    m_mapObjects.Clear();
    m_effects.Clear();
    // Each pass releases one load of the first entry, so a move loaded three times takes three
    // passes.
    while (!m_moveAssets.empty())
        ReleaseMoveAssets(m_moveAssets.begin()->first.first, m_moveAssets.begin()->first.second);
    ReleaseAllGroups();
}
