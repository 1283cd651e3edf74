/*
 * Keeps the moves of a group in memory while it has users, and looks them up by group and move
 * number. Acquire reads the move file and then stores the result; Release goes through the same
 * user count and drops the list with ClearMoves. Lookups and changes of the list take
 * g_masterDataLock. Moves are shared and const, so a caller can go on using one that the group has
 * dropped.
 */
#include "waza/move/WazaGroup.h"

#include "engine/platform/Trace.h"
#include "engine/platform/file/Pack.h"
#include "waza/move/Waza.h"

namespace
{

constexpr const char* kMoveExtension = ".waz";
constexpr const char* kNoSuchGroup = "ERROR:技グループ数";

const CWazaGroup* FindGroup(int group)
{
    return g_wazaGroupManager ? g_wazaGroupManager->Get(group) : nullptr;
}

} // namespace

// The pointer is copied under the lock, so the list may be cleared or replaced right afterwards.
std::shared_ptr<const CWaza> CWazaGroup::GetWaza(int number) const
{
    const std::scoped_lock lock(g_masterDataLock);
    return number >= 0 && number < std::ssize(m_moves) ? m_moves[number] : nullptr;
}

// ReadMoves() fills a MoveFile of its own and changes no member; the group changes only in the
// second step.
void CWazaGroup::Acquire()
{
    m_users.Acquire([this] { return ReadMoves(); },
                    [this](MoveFile read) {
                        m_moves = std::move(read.moves);
                        m_isWritable = read.isWritable;
                    });
}

void CWazaGroup::Release()
{
    m_users.Release([this] { ClearMoves(); });
}

void CWazaGroup::Fields(ToolFields& f)
{
    if (!f.RecordHeader(saveIndex))
        return;
    f("グループ名", name);
    f("ヘッダ名", headerName);
    f("ファイル名", fileName);
    f("技数", m_wazaCount);
    // The count bounds the loop in ReadMoves, so it is kept from 0 to kMostTableRecords: -3
    // becomes 0.
    f.Store(m_wazaCount, std::clamp(m_wazaCount, 0, kMostTableRecords));
}

void CWazaGroup::LoadHeader(CWazaToolFile& file)
{
    LoadRecord(file, *this);
}

void CWazaGroup::SaveHeader(CWazaToolFile& file) const
{
    SaveRecord(file, *this);
    // An unloaded group has no moves in memory, and saving it would write an empty move file over
    // the real one.
    if (GetLoadCount() == 0)
        return;
    const std::string path = GetMovePath(file.GetForm());
    if (!SaveToolFile(path, file.GetForm(), [this](CWazaToolFile& moves) { SaveMoves(moves); }))
    {
        TraceDetail("SAVE ERROR : CWazaGroup : %s", path.c_str());
        file.SetFailed();
    }
}

std::string CWazaGroup::GetMovePath(ToolForm form) const
{
    if (form == ToolForm::Text)
        return "Dat\\Txt\\Waza\\" + fileName + kMoveExtension + ".txt";
    return GetSavePath("Dat\\Waza\\" + fileName + kMoveExtension);
}

// A missing file gives an empty list that counts as writable. A damaged one is traced, and the
// moves read from it are still returned.
CWazaGroup::MoveFile CWazaGroup::ReadMoves() const
{
    MoveFile read;
    const std::string entry = fileName + kMoveExtension;
    const auto file = OpenToolFileFromPack(entry);
    if (!file)
        return read;
    if (!ReadMoves(*file, read))
        Trace("%s is damaged", entry.c_str());
    read.isWritable = g_contentPack && !g_contentPack->IsReadOnly(entry);
    return read;
}

bool CWazaGroup::ReadMoves(CWazaToolFile& file, MoveFile& read) const
{
    const CToolFileBlockReader block(file);
    for (int i = 0; i < m_wazaCount && block.IsPresent(); ++i)
    {
        auto move = std::make_shared<CWaza>();
        if (move->Load(file))
            read.moves.push_back(std::move(move));
    }
    return !file.HasFailed();
}

bool CWazaGroup::LoadMoves(CWazaToolFile& file)
{
    MoveFile read;
    // The file is read before the lock is taken, so lookups need not wait for it. What was read
    // replaces the list even when the answer is false.
    const bool isGood = ReadMoves(file, read);
    const std::scoped_lock lock(g_masterDataLock);
    m_moves = std::move(read.moves);
    return isGood;
}

void CWazaGroup::SaveMoves(CWazaToolFile& file) const
{
    const CToolFileBlockWriter block(file, kTag);
    for (const auto& move : m_moves)
        move->Save(file);
}

void CWazaGroup::ClearMoves()
{
    const std::scoped_lock lock(g_masterDataLock);
    m_moves.clear();
}

void CWazaGroup::BeginEmpty()
{
    const std::scoped_lock lock(g_masterDataLock);
    // Counts a user without reading anything. The list is cleared afterwards because the group may
    // have been loaded before.
    m_users.Acquire([] { return true; }, [](bool) {});
    m_moves.clear();
    m_wazaCount = 0;
}

void CWazaGroup::SetWaza(int number, CWaza move)
{
    const std::scoped_lock lock(g_masterDataLock);
    if (number < 0 || number >= kMostTableRecords)
        return;
    // The moves of the file must be in the list before it grows, or the new move would stand among
    // empty ones.
    if (GetLoadCount() == 0)
        Acquire();
    m_wazaCount = std::max(m_wazaCount, number + 1);
    // New places share one empty move, which works because moves are replaced and not changed in
    // place. With 2 moves, number 4 makes the count 5: places 2 and 3 share the empty one, and 4
    // is set below.
    m_moves.resize(m_wazaCount, std::make_shared<CWaza>());
    m_moves[number] = std::make_shared<CWaza>(std::move(move));
}

void CWazaGroupManager::LoadGroup(int group)
{
    if (CWazaGroup* found = Get(group))
        found->Acquire();
}

void CWazaGroupManager::ReleaseGroup(int group)
{
    if (CWazaGroup* found = Get(group))
        found->Release();
}

std::shared_ptr<const CWaza> CWazaGroupManager::GetWaza(int group, int move) const
{
    const CWazaGroup* found = Get(group);
    return found ? found->GetWaza(move) : nullptr;
}

// The count comes from the table row, so it does not depend on the moves being loaded.
int CWazaGroupManager::GetWazaCount(int group) const
{
    const CWazaGroup* found = Get(group);
    return found ? found->GetWazaCount() : 0;
}

std::string GetWazaGroupName(int group)
{
    const CWazaGroup* found = FindGroup(group);
    return found ? found->name : kNoSuchGroup;
}

std::string GetWazaName(int group, int move)
{
    const CWazaGroup* found = FindGroup(group);
    if (!found)
        return kNoSuchGroup;
    // Holding the pointer keeps the move alive while its name is copied, even if the group is
    // released meanwhile.
    const auto named = found->GetWaza(move);
    return named ? named->name : "ERROR:技数";
}
