#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

// An empty folder that goes with the test.
class TempFolder
{
public:
    TempFolder()
    {
        std::string name = std::filesystem::temp_directory_path() / "emberquill-XXXXXX";
        m_path = mkdtemp(name.data());
    }
    ~TempFolder() { std::filesystem::remove_all(m_path); }
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    // `name` on the disk, with '/'.
    std::string operator/(const std::string& name) const { return m_path / name; }

    // Writes a file, with the folders above it.
    std::string Write(const std::string& name, const std::string& bytes) const
    {
        const std::filesystem::path path = m_path / name;
        std::filesystem::create_directories(path.parent_path());
        std::filesystem::remove(path); // writing over a file waits for the disk
        std::ofstream(path, std::ios::binary) << bytes;
        return path;
    }

private:
    std::filesystem::path m_path;
};
