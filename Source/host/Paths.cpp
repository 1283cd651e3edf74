#include "host/Paths.h"

#include "base/Sjis.h"
#include "host/Text.h"

#include <QStandardPaths>
#include <filesystem>
#include <strings.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace host
{

namespace
{

bool Exists(const fs::path& path)
{
    std::error_code error;
    return fs::symlink_status(path, error).type() != fs::file_type::not_found && !error;
}

// The name in `folder` that differs from `name` in letter case only; `name` itself without one.
fs::path FindInOtherCase(const fs::path& folder, const fs::path& name)
{
    fs::path best;
    std::error_code error;
    for (fs::directory_iterator at(folder.empty() ? "." : folder, error), end; !error && at != end; at.increment(error))
    {
        const fs::path other = at->path().filename();
        if (strcasecmp(other.c_str(), name.c_str()) == 0 && (best.empty() || other < best))
            best = other;
    }
    return best.empty() ? name : best;
}

} // namespace

std::string ToDiskPath(const std::string& path)
{
    std::string slashed = path;
    for (std::size_t i = 0; i < path.size(); i += sjis::CharLength(path, i))
    {
        if (path[i] == '\\')
            slashed[i] = '/';
    }
    const fs::path asked = ToUtf8(slashed);
    if (Exists(asked))
        return asked;

    fs::path found;
    for (const fs::path& part : asked)
        found /= part.empty() || Exists(found / part) ? part : FindInOtherCase(found, part);
    return found;
}

std::string FromDiskPath(const std::string& path)
{
    std::string result;
    std::size_t start = 0;
    for (std::size_t i = path.find_first_of("/\\"); i != path.npos; i = path.find_first_of("/\\", start))
    {
        // A '\' in a name of the disk is no separator.
        result += FromUtf8(path.substr(start, i - start));
        result += path[i] == '/' ? "\\" : "\xFF" "5c";
        start = i + 1;
    }
    return result + FromUtf8(path.substr(start));
}

std::string GetProgramPath()
{
    std::error_code error;
    return FromDiskPath(fs::read_symlink("/proc/self/exe", error));
}

std::string GetDocumentsFolder()
{
    return FromDiskPath(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation).toStdString());
}

bool SetWorkingFolder(const std::string& folder)
{
    return chdir(ToDiskPath(folder).c_str()) == 0;
}

std::string GetFullPath(const std::string& path)
{
    std::error_code error;
    const fs::path full = fs::weakly_canonical(fs::absolute(ToDiskPath(path), error), error);
    return FromDiskPath(full);
}

} // namespace host
