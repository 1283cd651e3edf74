/*
 * Translates paths between the program's CP932 with backslashes and the disk's UTF-8 with slashes,
 * and finds a few standard places. ToDiskPath and FromDiskPath do the translation, and the other
 * public functions pass their paths through them. Both directions share one escape form:
 * EscapeName writes it and UnescapeName reads it, so a change to one needs the same change in the
 * other.
 */
#include "host/Paths.h"

#include "base/Sjis.h"
#include "host/Text.h"

#include <QStandardPaths>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <pwd.h>
#include <strings.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace host
{

namespace
{

bool Exists(const fs::path& path)
{
    // Links are not followed, so one that points nowhere still counts as there. A place that
    // cannot be examined counts as missing.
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
        // Of several candidates the smallest name wins, so the result does not depend on the order
        // in which the disk lists them.
        if (strcasecmp(other.c_str(), name.c_str()) == 0 && (best.empty() || other < best))
            best = other;
    }
    return best.empty() ? name : best;
}

// What CP932 cannot say becomes 0xFF and two digits for each byte: 0xFF is in no character.
constexpr char kEscape = '\xFF';

std::string EscapeByte(char byte)
{
    // The mark, two digits and the closing zero. Byte 0xC3 becomes 0xFF, 'c', '3'.
    char escaped[4];
    std::snprintf(escaped, sizeof escaped, "%c%02x", kEscape, static_cast<unsigned char>(byte));
    return escaped;
}

std::string EscapeName(const std::string& name)
{
    std::string result;
    for (std::size_t i = 0; i < name.size();)
    {
        // Takes in the bytes that continue a UTF-8 character, so that it is converted or escaped
        // as a whole. If C3 A9 does not survive the way there and back, it becomes six bytes: 0xFF
        // "c3" 0xFF "a9".
        std::size_t end = i + 1;
        while (end < name.size() && (name[end] & 0xC0) == 0x80)
            ++end;
        const std::string character = name.substr(i, end - i);
        const std::string text = FromUtf8(character);
        if (ToUtf8(text) == character)
            result += text;
        else
            for (const char byte : character)
                result += EscapeByte(byte);
        i = end;
    }
    return result;
}

std::string UnescapeName(const std::string& text)
{
    std::string result;
    std::size_t start = 0;
    for (std::size_t at = text.find(kEscape); at != text.npos; at = text.find(kEscape, at + 1))
    {
        unsigned byte = 0;
        // A mark without digits is no escape and stays in the text around it.
        if (std::sscanf(text.c_str() + at + 1, "%2x", &byte) != 1)
            continue;
        result += ToUtf8(text.substr(start, at - start));
        result += static_cast<char>(byte);
        start = at + 3;
    }
    // An escape with one digit at the very end puts start behind the end, where substr would
    // throw.
    return result + ToUtf8(text.substr(std::min(start, text.size())));
}

// The libraries know the player's folder from the environment only, which a service or a bare login may lack.
void FindHome()
{
    const char* home = std::getenv("HOME");
    if (home && *home)
        return;
    if (const passwd* user = getpwuid(getuid()); user && user->pw_dir)
        setenv("HOME", user->pw_dir, 1);
}

} // namespace

std::string ToDiskPath(const std::string& path)
{
    std::string slashed = path;
    // Goes by whole characters, because the second byte of a CP932 character can have the value of
    // a backslash, as in 95 5C.
    for (std::size_t i = 0; i < path.size(); i += sjis::CharLength(path, i))
    {
        if (path[i] == '\\')
            slashed[i] = '/';
    }
    // Only after the separators are replaced: an escaped backslash belongs to a name and must not
    // become a slash.
    const fs::path asked = UnescapeName(slashed);
    if (Exists(asked))
        return asked;

    fs::path found;
    // Each part is looked up in the folder found so far. For "Data/Save.dat" with "data/save.dat"
    // on the disk, "data" is found first and "save.dat" inside it. An empty part comes from a
    // slash at the end.
    for (const fs::path& part : asked)
        found /= part.empty() || Exists(found / part) ? part : FindInOtherCase(found, part);
    return found;
}

std::string FromDiskPath(const std::string& path)
{
    std::string result;
    for (std::size_t i = 0; i < path.size();)
    {
        const std::size_t end = std::min(path.find_first_of("/\\", i), path.size());
        const std::string name = path.substr(i, end - i);
        const std::string text = FromUtf8(name);
        result += ToUtf8(text) == name ? text : EscapeName(name);
        // On this system a backslash may be part of a name; unescaped it would read as a
        // separator.
        if (end < path.size())
            result += path[end] == '/' ? "\\" : EscapeByte('\\');
        i = end + 1;
    }
    return result;
}

std::string GetProgramPath()
{
    std::error_code error;
    return FromDiskPath(fs::read_symlink("/proc/self/exe", error));
}

std::string GetDocumentsFolder()
{
    // Has to come before Qt is asked, which looks at HOME.
    FindHome();
    return FromDiskPath(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation).toStdString());
}

std::string GetTempFolder()
{
    std::error_code error;
    return FromDiskPath(fs::temp_directory_path(error));
}

bool SetWorkingFolder(const std::string& folder)
{
    return chdir(ToDiskPath(folder).c_str()) == 0;
}

std::string GetFullPath(const std::string& path)
{
    std::error_code error;
    // Resolves links and dots as far as the path exists; the rest is only tidied as text.
    const fs::path full = fs::weakly_canonical(fs::absolute(ToDiskPath(path), error), error);
    return FromDiskPath(full);
}

} // namespace host
