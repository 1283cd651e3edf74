/*
 * Cuts and joins paths as text; separators are found through sjis, as a two-byte character may
 * hold a backslash as its second byte.
 */
#include "engine/platform/file/Paths.h"

#include "base/Sjis.h"
#include "host/Paths.h"

std::string GetProgramFolder()
{
    return GetFolderOf(host::GetProgramPath());
}

std::string GetFolderOf(std::string_view path)
{
    const std::size_t separator = sjis::FindLastSeparator(path);
    return std::string(path.substr(0, separator > 0 ? separator : path.npos));
}

std::string WithSeparator(std::string path)
{
    // The empty path is tested first, since size() - 1 would wrap around.
    if (path.empty() || sjis::FindLastSeparator(path) != path.size() - 1)
        path += '\\';
    return path;
}

std::string ReplaceExtension(const std::string& name, const std::string& extension)
{
    // A '.' is no part of a two-byte character.
    const std::string base = name.substr(0, name.rfind('.'));
    // "a.b.c" with "d" becomes "a.b.d".
    return extension.empty() ? base : base + '.' + extension;
}
