#include "state/UserFiles.h"

#include "engine/platform/file/File.h"
#include "engine/platform/file/Paths.h"
#include "host/Files.h"
#include "host/Paths.h"
#include "state/SystemData.h"

std::string g_userDataFolder;

namespace
{

bool WriteWhole(const std::string& path, std::span<const std::uint8_t> bytes)
{
    CFile file;
    if (!file.Open(path, host::OpenMode::Write))
        return false;
    file.Write(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
    const bool complete = !file.HasFailed();
    return file.Close() && complete;
}

} // namespace

std::string FindUserDataFolder()
{
    return WithSeparator(WithSeparator(host::GetDocumentsFolder()) + g_systemData.saveFolder);
}

bool WriteFileSafely(const std::string& path, std::span<const std::uint8_t> bytes, const std::string& temporary)
{
    const std::string beside = temporary.empty() ? ReplaceExtension(path, "tmp") : temporary;
    if (host::CreateFolders(GetFolderOf(path)) && WriteWhole(beside, bytes) && host::ReplaceFile(beside, path))
        return true;
    host::RemoveFile(beside);
    return false;
}
