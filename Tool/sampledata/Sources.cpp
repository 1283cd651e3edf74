/*
 * Reads the sample sources below one root folder and keeps a stamp for every question asked of
 * them, so that a later run can tell whether the answers would be the same. Read and List record
 * their question through Remember before they look at the disk; Stamp turns a question into text,
 * and AreCurrent asks it again. CheckPassedOver stands apart from this and complains about files
 * that nothing read.
 */
#include "sampledata/Sources.h"

#include "base/Sjis.h"
#include "sampledata/Mistakes.h"
#include "sampledata/Text.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <sstream>
#include <stdexcept>

namespace sampledata
{

Sources::Sources(std::filesystem::path folder) : m_folder(std::move(folder))
{
    // Find takes a missing folder for an empty one, so a wrong root would otherwise give empty
    // lists without a word.
    if (!std::filesystem::is_directory(m_folder))
        throw std::runtime_error("no folder " + m_folder.string());
}

std::string Sources::Read(std::string_view name) const
{
    // Stamped before the read: if the file is edited in between, the stamp is of the older bytes
    // and AreCurrent refuses it next time.
    Remember(std::string(name));
    std::ifstream file(m_folder / name, std::ios::binary);
    if (!file)
        throw std::runtime_error("cannot read " + std::string(name));
    std::string text{std::istreambuf_iterator<char>(file), {}};
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF"; // that some editors put in front
    if (text.starts_with(kByteOrderMark))
        text.erase(0, kByteOrderMark.size());
    const bool isText =
        name.ends_with(".txt") || name.ends_with(".tsv") || name.ends_with(".inc") || name.ends_with(".lst");
    if (const std::size_t good = isText ? CountUtf8(text) : text.size(); good < text.size())
        throw SourceMistake(std::string(name) + ':' +
                            std::to_string(1 + std::count(text.begin(), text.begin() + good, '\n')) +
                            ": this is no UTF-8 text");
    // The search goes on at the '\n' that moved into the place of the '\r'. Files that are no text
    // keep these bytes.
    for (std::size_t end = 0; isText && (end = text.find("\r\n", end)) != text.npos;)
        text.erase(end, 1);
    return text;
}

std::vector<std::string> Sources::List(std::string_view folder, std::string_view ending) const
{
    Remember(std::string(folder) + '\t' + std::string(ending));
    return Find(folder, ending);
}

std::vector<std::string> Sources::Find(std::string_view folder, std::string_view ending) const
{
    std::vector<std::string> names;
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(m_folder / folder, missing))
        if (entry.is_regular_file() && entry.path().string().ends_with(ending))
            names.push_back(entry.path().lexically_relative(m_folder).string());
    // Directories are walked in no fixed order, but stamps of a listing are compared name by name.
    std::sort(names.begin(), names.end());
    return names;
}

void Sources::Remember(const std::string& question) const
{
    const std::lock_guard guard(m_lock);
    // The first stamp stays, since a later one could describe bytes that an earlier Read never
    // saw.
    if (!m_stamps.contains(question))
        m_stamps.emplace(question, Stamp(question));
}

std::string Sources::Stamp(const std::string& question) const
{
    std::string stamp = question + '\n';
    // A tab marks a question of List. Its stamp holds the names found, so an added or renamed file
    // changes it, but an edited one does not.
    if (const std::size_t tab = question.find('\t'); tab != std::string::npos)
    {
        for (const std::string& name : Find(question.substr(0, tab), question.substr(tab + 1)))
            stamp += name + '\n';
        return stamp;
    }
    std::ostringstream bytes;
    bytes << std::ifstream(m_folder / question, std::ios::binary).rdbuf();
    return stamp + std::to_string(std::hash<std::string>()(bytes.str()));
}

std::vector<std::string> Sources::GetStamps() const
{
    const std::lock_guard guard(m_lock);
    std::vector<std::string> stamps;
    for (const auto& [question, stamp] : m_stamps)
        stamps.push_back(stamp);
    return stamps;
}

bool Sources::AreCurrent(const std::vector<std::string>& stamps) const
{
    // A stamp begins with its question, up to the first newline, so it can be asked again without
    // m_stamps.
    return std::all_of(stamps.begin(), stamps.end(),
                       [this](const std::string& stamp) { return Stamp(stamp.substr(0, stamp.find('\n'))) == stamp; });
}

void CheckPassedOver(const std::vector<std::string>& files, std::string_view endings, const std::set<std::string>& read,
                     const std::string& advice)
{
    std::set<std::string> names;
    for (const std::string& name : read)
        names.insert(sjis::ToLower(name));
    std::string complaints;
    for (const std::string& file : files)
    {
        // In small letters, "Moon.PNG" is compared as the stem "moon" and the extension ".png".
        const std::filesystem::path path = sjis::ToLower(std::filesystem::path(file).filename().string());
        std::istringstream words{std::string(endings)};
        for (std::string ending; words >> ending;)
            if (path.extension() == '.' + ending && !names.contains(path.stem().string()))
                complaints += (complaints.empty() ? "" : "\n") + file + ": nobody reads this file. " + advice;
    }
    if (!complaints.empty())
        throw SourceMistake(complaints);
}

} // namespace sampledata
