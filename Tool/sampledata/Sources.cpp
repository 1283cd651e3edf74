#include "sampledata/Sources.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace sampledata
{

Sources::Sources(std::filesystem::path folder) : m_folder(std::move(folder))
{
    if (!std::filesystem::is_directory(m_folder))
        throw std::runtime_error("no folder " + m_folder.string());
}

std::string Sources::Read(std::string_view name) const
{
    std::ifstream file(m_folder / name, std::ios::binary);
    if (!file)
        throw std::runtime_error("cannot read " + (m_folder / name).string());
    return {std::istreambuf_iterator(file), {}};
}

std::vector<std::string> Sources::List(std::string_view folder, std::string_view ending) const
{
    std::vector<std::string> names;
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(m_folder / folder, missing))
        if (entry.is_regular_file() && entry.path().string().ends_with(ending))
            names.push_back(entry.path().lexically_relative(m_folder).string());
    std::sort(names.begin(), names.end());
    return names;
}

} // namespace sampledata
