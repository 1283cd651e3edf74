/*
 * Builds each file of master data in memory and hands over the finished bytes only when nothing
 * has failed, either to the disk or to the innermost living capture. A save that fails on the way
 * therefore leaves the file on disk as it was. Saves of tables pick a path by form and then go the
 * same way.
 */
#include "waza/file/TablePaths.h"

#include "base/Sjis.h"

#include <utility>

namespace
{

CapturedSaves* g_capturedSaves = nullptr;

bool WriteWholeFile(const std::string& path, const std::vector<std::uint8_t>& bytes)
{
    const std::size_t separator = sjis::FindLastSeparator(path);
    if (separator != std::string::npos)
        host::CreateFolders(path.substr(0, separator));
    CFile file;
    if (!file.Open(path, host::OpenMode::Write))
        return false;
    if (!bytes.empty())
        file.Write(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
    return file.Close();
}

} // namespace

std::string GetSavePath(const std::string& path)
{
    return g_toolPaths ? "..\\Source\\Tool\\Master\\" + path : path;
}

bool SaveToolFile(const std::string& path, ToolForm form, const std::function<void(CWazaToolFile&)>& write)
{
    // Declared before the file whose stream writes into it, so that it is destroyed after that
    // file.
    std::vector<std::uint8_t> bytes;
    const auto file = CreateToolFile(form);
    file->GetStream().OpenVector(bytes);
    write(*file);
    if (file->HasFailed())
        return false;
    if (!g_capturedSaves)
        return WriteWholeFile(path, bytes);
    g_capturedSaves->files[path] = std::move(bytes);
    return true;
}

bool SaveTableFile(const TablePaths& paths, ToolForm form, const std::function<void(CWazaToolFile&)>& write)
{
    return SaveToolFile(form == ToolForm::Text ? paths.text : GetSavePath(paths.binary), form, write);
}

// Captures nest: the new one takes the place of the current one and remembers it, and the
// destructor puts it back. They must therefore end in the reverse order of their creation.
CapturedSaves::CapturedSaves() : m_outer(std::exchange(g_capturedSaves, this)) {}

CapturedSaves::~CapturedSaves()
{
    g_capturedSaves = m_outer;
}
