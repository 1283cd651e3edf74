#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace sampledata
{

// The readable sources in Sample/, UTF-8.
class Sources
{
public:
    explicit Sources(std::filesystem::path folder);

    // Text of a file, named from Sample/ ("Scripts/Start.txt"). Throws std::runtime_error without it.
    std::string Read(std::string_view name) const;

    // Files of a folder and the folders below it that end so (".txt"), named from Sample/, sorted.
    std::vector<std::string> List(std::string_view folder, std::string_view ending) const;

private:
    std::filesystem::path m_folder;
};

} // namespace sampledata
