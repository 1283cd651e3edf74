/*
 * Writes user files so that a failed write leaves the old file in place, and keeps files that
 * could not be read from being overwritten. Such a file is noted in a shared, locked set and moved
 * to a .bak name. While that has not worked, WriteFileSafely refuses its path, trying the move
 * again at each call.
 */
#include "state/UserFiles.h"

#include "engine/platform/file/File.h"
#include "engine/platform/file/Paths.h"
#include "host/Files.h"
#include "host/Paths.h"
#include "state/GlobalState.h"
#include "state/SystemData.h"

#include <mutex>
#include <set>

std::string g_userDataFolder;

namespace
{

constexpr int kMaxKeptFiles = 99; // of one name

std::mutex g_unreadFilesMutex;
std::set<std::string> g_unreadFiles; // still in their place
const GlobalState kState(g_unreadFiles);

bool PutAside(const std::string& path)
{
    const std::string stem = path.substr(0, path.rfind('.'));
    for (int number = 1; number <= kMaxKeptFiles; ++number)
    {
        // The first free name is taken: slot.dat becomes slot.bak, then slot2.bak, up to
        // slot99.bak.
        const std::string kept = stem + (number > 1 ? std::to_string(number) : "") + ".bak";
        if (!host::GetFileInfo(kept))
            return host::RenameFile(path, kept);
    }
    return false;
}

// False while an unread file is in the way.
bool MakeRoomFor(const std::string& path)
{
    const std::lock_guard guard(g_unreadFilesMutex);
    if (g_unreadFiles.contains(path) && (!host::GetFileInfo(path) || PutAside(path)))
        g_unreadFiles.erase(path);
    return !g_unreadFiles.contains(path);
}

bool WriteWhole(const std::string& path, std::span<const std::uint8_t> bytes)
{
    CFile file;
    if (!file.Open(path, host::OpenMode::Write))
        return false;
    file.Write(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
    const bool complete = !file.HasFailed();
    // Close comes first in the condition so that it also runs after a failed write.
    return file.Close() && complete;
}

} // namespace

std::string FindUserDataFolder()
{
    return WithSeparator(WithSeparator(host::GetDocumentsFolder()) + g_systemData.saveFolder);
}

bool WriteFileSafely(const std::string& path, std::span<const std::uint8_t> bytes, const std::string& temporary)
{
    if (!MakeRoomFor(path))
        return false;
    const std::string beside = temporary.empty() ? ReplaceExtension(path, "tmp") : temporary;
    // The target is replaced only after the temporary file was written and closed without an
    // error.
    if (host::CreateFolders(GetFolderOf(path)) && WriteWhole(beside, bytes) && host::ReplaceFile(beside, path))
        return true;
    host::RemoveFile(beside);
    return false;
}

void KeepUnreadFile(const std::string& path)
{
    {
        const std::lock_guard guard(g_unreadFilesMutex);
        g_unreadFiles.insert(path);
    }
    // Called after the lock is released, because MakeRoomFor takes the same mutex, which is not
    // recursive.
    MakeRoomFor(path);
}
