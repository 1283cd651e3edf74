/*
 * Keeps the results of a step as files in one folder, each with the code and the source stamps
 * that it was made from. Load tries them from the newest on and fills the content from the first
 * whose code and stamps still hold. Save writes a new result and drops the oldest. LoadResult must
 * read the fields in the very order in which Save writes them.
 */
#include "sampledata/StepCache.h"

#include "sampledata/Mistakes.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <fstream>

namespace sampledata
{
namespace
{

namespace fs = std::filesystem;

// Going back to another branch finds its results again.
constexpr std::size_t kResultsKept = 16;

// Changes with the form of the files, so that older ones are passed over.
const std::string kForm = "2 ";

// The newest first: a result is named by its time.
std::vector<fs::path> ListResults(const fs::path& folder)
{
    std::vector<fs::path> results;
    std::error_code missing;
    for (const auto& entry : fs::directory_iterator(folder, missing))
        if (!entry.path().has_extension())
            results.push_back(entry.path());
    // The names are clock counts with equally many digits, so the order of the texts is the order
    // of time.
    std::ranges::sort(results, std::greater());
    return results;
}

// Numbers and texts, each text behind its length. A file that ends too early reads as empty texts and zeros.
void Write(std::ostream& file, std::uint64_t number)
{
    // The eight bytes go out in the machine's own order, and ReadNumber takes them back the same
    // way.
    file.write(reinterpret_cast<const char*>(&number), sizeof number);
}

void Write(std::ostream& file, const std::string& text)
{
    Write(file, text.size());
    file.write(text.data(), static_cast<std::streamsize>(text.size()));
}

std::uint64_t ReadNumber(std::istream& file)
{
    std::uint64_t number = 0;
    file.read(reinterpret_cast<char*>(&number), sizeof number);
    return file ? number : 0;
}

std::string ReadText(std::istream& file)
{
    std::string text(ReadNumber(file), '\0');
    file.read(text.data(), static_cast<std::streamsize>(text.size()));
    return text;
}

} // namespace

StepCache::StepCache(fs::path folder, std::string code) : m_folder(std::move(folder)), m_code(kForm + code) {}

bool StepCache::Load(const Sources& sources, Content& content) const
{
    return std::ranges::any_of(ListResults(m_folder),
                               [&](const fs::path& path) { return LoadResult(path, sources, content); });
}

bool StepCache::LoadResult(const fs::path& path, const Sources& sources, Content& content) const
{
    std::ifstream file(path, std::ios::binary);
    if (!file || ReadText(file) != m_code)
        return false;
    std::vector<std::string> stamps(ReadNumber(file));
    for (std::string& stamp : stamps)
        stamp = ReadText(file);
    // Nothing is added to the content before this, so a refused result leaves it as it was for the
    // next one.
    if (!sources.AreCurrent(stamps))
        return false;
    for (std::uint64_t count = ReadNumber(file); count > 0; --count)
    {
        const std::string archive = ReadText(file);
        const std::string name = ReadText(file);
        // The place is read as an argument, before the function runs and reads the bytes, as Save
        // wrote them.
        At(ReadText(file), [&] { content.Add(archive, name, ReadText(file)); });
    }
    return true;
}

void StepCache::Save(const Sources& sources, const Content& content) const
{
    // A plain file in the folder's place would keep the folder from being made. If nothing is
    // there, the removal does nothing.
    if (!fs::is_directory(m_folder))
        fs::remove(m_folder);
    fs::create_directories(m_folder);
    const fs::path result = m_folder / std::to_string(std::chrono::system_clock::now().time_since_epoch().count());
    // ListResults passes over names with an extension, so a half-written result is not loaded. The
    // inner block closes the file before it gets its final name.
    const fs::path unfinished = result.string() + ".part";
    {
        std::ofstream file(unfinished, std::ios::binary);
        Write(file, m_code);
        const auto stamps = sources.GetStamps();
        Write(file, stamps.size());
        for (const std::string& stamp : stamps)
            Write(file, stamp);
        // The sum over all archives goes in front, because LoadResult counts entries and not
        // archives.
        std::uint64_t count = 0;
        for (const auto& [archive, entries] : content.GetArchives())
            count += entries.size();
        Write(file, count);
        for (const auto& [archive, entries] : content.GetArchives())
            for (const auto& [name, bytes] : entries)
            {
                Write(file, archive);
                Write(file, name);
                Write(file, content.GetPlaces().at(archive + '/' + name));
                Write(file, bytes);
            }
    }
    fs::rename(unfinished, result);
    DropOldResults();
}

void StepCache::DropOldResults() const
{
    const std::vector<fs::path> results = ListResults(m_folder);
    std::error_code gone;
    // With 17 results only index 16, the oldest, goes. A failed removal does not fail the step.
    for (std::size_t i = kResultsKept; i < results.size(); ++i)
        fs::remove(results[i], gone);
}

} // namespace sampledata
