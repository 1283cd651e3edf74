#pragma once

#include <filesystem>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace sampledata
{

// The readable sources in Sample/, UTF-8. Remembers what was asked, so that a step whose sources are the same
// need not run again. Any thread.
class Sources
{
public:
    explicit Sources(std::filesystem::path folder);

    // Text of a file, named from Sample/ ("Scripts/Start.txt"). Throws std::runtime_error without it.
    std::string Read(std::string_view name) const;

    // Files of a folder and the folders below it that end so (".txt"), named from Sample/, sorted.
    std::vector<std::string> List(std::string_view folder, std::string_view ending) const;

    // One line for everything that was asked, with what was there before it was read: an author may go on writing.
    std::vector<std::string> GetStamps() const;
    // True when asking the same again finds the same.
    bool AreCurrent(const std::vector<std::string>& stamps) const;

private:
    std::vector<std::string> Find(std::string_view folder, std::string_view ending) const;
    std::string Stamp(const std::string& question) const;
    void Remember(const std::string& question) const;

    std::filesystem::path m_folder;
    mutable std::mutex m_lock;
    mutable std::map<std::string, std::string> m_stamps; // by a file's name, or a folder's with '\t' and the ending
};

// Refuses files that an author takes for some of the game's, though no step reads them: "Rain.mp3", "Moon.PNG". One
// that was kept beside what is read (`read`, by names without ending) is left alone. `endings` are in small letters and
// parted by blanks; `advice` says which ones are read.
void CheckPassedOver(const std::vector<std::string>& files, std::string_view endings, const std::set<std::string>& read,
                     const std::string& advice);

} // namespace sampledata
