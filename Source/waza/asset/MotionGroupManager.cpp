/*
 * Keeps the battles' motions in memory by counting their users. A lookup by file name goes through
 * the listed groups first and only then to m_unlisted, where a file that the table lacks is
 * appended and loaded. Load and Release of an entry pass through its LoadCount, which gets reading
 * and storing as separate functions, while GetMotion copies the pointer under g_masterDataLock.
 * The numbers from FindOrLoadMotion are meant for FindEntry, which also knows the number of the
 * unlisted group.
 */
#include "waza/asset/MotionGroupManager.h"

#include "dressup/model/DressUpMotion.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/Pack.h"
#include "state/GlobalState.h"

namespace
{
const GlobalState kState([] { g_motionGroupManager.reset(); });
}

// saveIndex, the load count and the motion start at their defaults, so a copy holds no load that
// somebody would have to release.
CMotionData::CMotionData(const CMotionData& other)
    : fileName(other.fileName), headerName(other.headerName), saveFlag(other.saveFlag),
      keyFrameCount(other.keyFrameCount)
{
}

void CMotionData::Fields(ToolFields& f)
{
    if (!f.RecordHeader(saveIndex))
        return;
    f("ファイル名", fileName);
    f("ヘッダ名", headerName);
    f("保存フラグ", saveFlag);
    f("総キーフレーム数", keyFrameCount);
}

void CMotionData::Load()
{
    const auto read = [this] {
        auto motion = std::make_shared<CDressUpMotion>();
        motion->Load(g_contentPack.get(), fileName);
        return motion;
    };
    m_users.Acquire(read, [this](std::shared_ptr<CDressUpMotion> motion) { m_motion = std::move(motion); });
}

void CMotionData::Release()
{
    m_users.Release([this] { m_motion.reset(); });
}

std::shared_ptr<CDressUpMotion> CMotionData::CreateDressUpMotion() const
{
    const auto source = GetMotion();
    // The local pointer keeps the motion alive while it is copied, even if Release drops the
    // entry's own meanwhile. Without a loaded motion the result is an empty object, not null.
    return source ? std::make_shared<CDressUpMotion>(*source) : std::make_shared<CDressUpMotion>();
}

std::shared_ptr<const CDressUpMotion> CMotionData::GetMotion() const
{
    const std::scoped_lock lock(g_masterDataLock);
    return m_motion;
}

CMotionGroup::~CMotionGroup()
{
    for (int i = 0; i < GetCount(); ++i)
    {
        if (const int users = Get(i)->GetLoadCount(); users > 0)
            TraceDetail("CMotionData : 解放し忘れ %s(%3d) : %d", Get(i)->fileName.c_str(), i, users);
    }
}

void CMotionGroup::Fields(ToolFields& f)
{
    f("項目名", name);
    f("ヘッダ名", headerName);
    f.Items(m_entries, f.Count("OBJ数", m_entries.size(), sizeof(int)), [&](std::unique_ptr<CMotionData>& entry) {
        // A slot that is still null needs its record before the walk dereferences it; an existing
        // record is walked in place.
        if (!entry)
            entry = std::make_unique<CMotionData>();
        f(*entry);
    });
}

CMotionData* CMotionGroup::Get(int index) const
{
    return index >= 0 && index < GetCount() ? m_entries[index].get() : nullptr;
}

int CMotionGroup::FindIndex(const std::string& fileName) const
{
    const auto found = std::ranges::find_if(m_entries, [&](const auto& entry) { return entry->fileName == fileName; });
    return found == m_entries.end() ? -1 : static_cast<int>(found - m_entries.begin());
}

void CMotionGroup::LoadMotion(int index)
{
    if (CMotionData* entry = Get(index))
        entry->Load();
}

void CMotionGroup::ReleaseMotion(int index)
{
    if (CMotionData* entry = Get(index))
        entry->Release();
}

CMotionData& CMotionGroup::Append(const std::string& fileName)
{
    // The vector holds pointers, so this reference stays good when a later Append moves the slots.
    CMotionData& entry = *m_entries.emplace_back(std::make_unique<CMotionData>());
    entry.fileName = fileName;
    return entry;
}

// Unlisted motions are meant to stay until now.
CMotionGroupManager::~CMotionGroupManager()
{
    // This body runs before m_unlisted is destroyed, so the load that FindOrCreateMotion took is
    // given back before the group's destructor looks for leftovers.
    for (int i = 0; i < m_unlisted.GetCount(); ++i)
        m_unlisted.ReleaseMotion(i);
}

void CMotionGroupManager::LoadAll()
{
    for (const auto& group : m_records)
    {
        for (int i = 0; i < group->GetCount(); ++i)
            group->LoadMotion(i);
    }
}

void CMotionGroupManager::ReleaseAll()
{
    for (const auto& group : m_records)
    {
        for (int i = 0; i < group->GetCount(); ++i)
            group->ReleaseMotion(i);
    }
}

CMotionData* CMotionGroupManager::FindEntry(int group, int index) const
{
    const CMotionGroup* found = group == kUnlistedGroup ? &m_unlisted : Get(group);
    return found ? found->Get(index) : nullptr;
}

bool CMotionGroupManager::FindMotion(const std::string& fileName, int* group, int* index) const
{
    int foundGroup = -1;
    int foundIndex = -1;
    for (int i = 0; i < GetCount() && foundGroup < 0; ++i)
    {
        // Overwritten for each group searched, so it is -1 again when no group has the file.
        foundIndex = Get(i)->FindIndex(fileName);
        if (foundIndex >= 0)
            foundGroup = i;
    }
    if (group)
        *group = foundGroup;
    if (index)
        *index = foundIndex;
    return foundGroup >= 0;
}

CMotionData& CMotionGroupManager::FindOrCreateMotion(const std::string& fileName)
{
    int group = -1;
    int index = -1;
    if (FindMotion(fileName, &group, &index))
        return *FindEntry(group, index);

    // Search and append share one lock, so that two threads asking for the same new file do not
    // both append it.
    const std::scoped_lock lock(g_masterDataLock);
    if (CMotionData* known = m_unlisted.Get(m_unlisted.FindIndex(fileName)))
        return *known;
    CMotionData& entry = m_unlisted.Append(fileName);
    m_unlisted.LoadMotion(m_unlisted.GetCount() - 1);
    return entry;
}

bool CMotionGroupManager::FindOrLoadMotion(const std::string& fileName, int& group, int& index)
{
    // FindMotion writes -1 into its outputs on a miss; locals keep that away from the caller's
    // numbers.
    int listedGroup = -1;
    int listedIndex = -1;
    if (!FindMotion(fileName, &listedGroup, &listedIndex))
    {
        // FindOrCreateMotion appends an entry for whatever name it gets, so the pack is asked
        // first.
        if (!g_contentPack || !g_contentPack->Exists(fileName))
            return false;
        FindOrCreateMotion(fileName);
        listedGroup = kUnlistedGroup;
        listedIndex = m_unlisted.FindIndex(fileName);
    }
    group = listedGroup;
    index = listedIndex;
    return true;
}
