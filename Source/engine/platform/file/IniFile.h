#pragma once

#include <string>
#include <string_view>
#include <vector>

// Settings of tools and dialogs in a text file of sections, keys and values:
//
//     [Volume]
//     Left=-5
//
// Sections and keys match without regard to letter case; spaces around them and quotes around a value do
// not count. The file is read with every question and written with every change; what else it holds stays.
class CINIFile
{
public:
    explicit CINIFile(std::string path) : m_path(std::move(path)) {}

    // At most 255 bytes, never half a character. `missing` when there is no such key.
    std::string GetString(std::string_view section, std::string_view key, std::string_view missing = "") const;

    // The number at the start of the value, 0 without one.
    int GetInt(std::string_view section, std::string_view key, int missing) const;

    // False when the file cannot be written.
    bool WriteString(std::string_view section, std::string_view key, std::string_view value) const;
    bool WriteInt(int value, std::string_view key, std::string_view section) const;

private:
    using Lines = std::vector<std::string>;

    Lines ReadLines() const;

    std::string m_path;
};
