/*
 * Answers from a fixed table, and only if the path given to Load is the running program's own.
 */
#include "engine/platform/file/VersionInfo.h"

#include "host/Paths.h"

namespace
{

constexpr struct
{
    std::string_view name;
    const char* value;
} Values[] = {
    {"ProductName", "Emberquill"},
    {"ProductVersion", "1.0.0"},
    {"LegalCopyright", "(C) Emberquill"},
};

} // namespace

void CVersionInfo::Load(const std::string& path)
{
    // The values never come from the file; comparing the two paths decides.
    m_isProgram = host::GetFullPath(path) == host::GetProgramPath();
}

std::string CVersionInfo::GetValue(std::string_view name) const
{
    for (const auto& row : Values)
    {
        if (m_isProgram && row.name == name)
            return row.value;
    }
    return "";
}
