/*
 * Collects the files of the game by archive, checks them against each other and writes them out.
 * Steps add bytes, work for later, aliases and requirements from any thread; each made name is
 * taken once, and its place is kept for complaints. Complete runs the postponed work and then
 * copies the aliases. Write packs the archives in parallel, reads each new one back and replaces
 * the old files only when all have succeeded.
 */
#include "sampledata/Content.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"
#include "host/Paths.h"
#include "host/Text.h"
#include "sampledata/Mistakes.h"
#include "sampledata/formats/Archive.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <fstream>
#include <iterator>
#include <set>
#include <sstream>
#include <stdexcept>
#include <thread>
#include <utility>

namespace sampledata
{
namespace
{

// Is never written: its entries hold the names of their targets.
constexpr std::string_view kAliases = "(aliases)";
// Nor is this: each entry is called by the place that asks, the kind and the name, with a line for each.
constexpr std::string_view kRequired = "(required)";
// Nor this: an entry "unit group 28" says that there is one. Who asks for it requires the kind kNumber.
constexpr std::string_view kNumbers = "(numbers)";
// CheckRequired looks for this kind among the declared numbers and not among the files.
constexpr std::string_view kNumber = "number";
// The size follows in the form that GetPictureSize returns, as in "picture of 1280 x 720"; the two
// are compared as text.
constexpr std::string_view kPictureOf = "picture of ";

// How the names of such files end.
constexpr std::pair<std::string_view, std::string_view> kFileKinds[] = {
    {"script", "bin"}, {"sound", "ogg wav"}, {"sprite", "spm"},     {"picture", "png jpg bmp"},    {"font", "fnt"},
    {"table", "dat"},  {"model", "unt"},     {"model part", "prt"}, {"movie", "qmv mpg mpeg avi"}, {"field map", "map"},
};

// The spaces around both make it a search for whole words: "mpg" is a movie, "mp" is not. A kind
// that is not in the table, such as a picture with a size, accepts any ending.
bool IsKind(std::string_view kind, std::string_view ending)
{
    const auto found = std::ranges::find(kFileKinds, kind, [](const auto& row) { return row.first; });
    return found == std::end(kFileKinds) ||
           (' ' + std::string(found->second) + ' ').find(' ' + std::string(ending) + ' ') != std::string::npos;
}

// "1280 x 720", when these are the bytes of a PNG file.
std::string GetPictureSize(std::string_view png)
{
    constexpr std::size_t kWidth = 16; // two numbers, the highest byte first
    if (!png.starts_with("\x89PNG") || png.size() < kWidth + 8)
        return "";
    const auto read = [&](std::size_t from) {
        int number = 0;
        // The bytes 0, 0, 5, 0 give 5 * 256 = 1280. Without the cast a byte above 127 would be
        // negative and spoil the higher ones.
        for (const char byte : png.substr(from, 4))
            number = number << 8 | static_cast<unsigned char>(byte);
        return std::to_string(number);
    };
    return read(kWidth) + " x " + read(kWidth + 4);
}

// "Gull.spm" gives "Gull" and "spm".
std::pair<std::string, std::string> SplitName(const std::string& name)
{
    // The last point counts: "a.b.spm" gives "a.b" and "spm". Without one, the whole name is the
    // stem and the ending is empty.
    const std::size_t point = name.rfind('.');
    return point == name.npos ? std::pair(name, std::string())
                              : std::pair(name.substr(0, point), name.substr(point + 1));
}

bool HoldsAlready(const std::filesystem::path& path, const Bytes& bytes)
{
    // A missing file sets the error instead of throwing and counts as different. The sizes are
    // compared first, which spares reading most files that have changed.
    std::error_code missing;
    if (std::filesystem::file_size(path, missing) != bytes.size() || missing)
        return false;
    std::ifstream file(path, std::ios::binary);
    return Bytes(std::istreambuf_iterator(file), {}) == bytes;
}

// New files lie beside the old ones until all of them are whole; then they take their places. Any thread.
class Exchange
{
public:
    using Check = std::function<void(const std::filesystem::path& written)>;

    // After Finish the list is empty and nothing is removed. After a failure this clears away the
    // new files and leaves the old ones as they were. Errors are swallowed, since a destructor
    // must not throw.
    ~Exchange()
    {
        std::error_code gone;
        for (const std::filesystem::path& path : m_paths)
            std::filesystem::remove(GetNewPath(path), gone);
    }

    // Nothing happens when the old file holds the same.
    void Write(const std::filesystem::path& path, const Bytes& bytes, const Check& check = {})
    {
        if (HoldsAlready(path, bytes))
            return;
        {
            // Noted before the file exists, so that a half-written one is removed, too. The lock
            // covers only the list, and several threads can write at once.
            const std::lock_guard guard(m_lock);
            m_paths.push_back(path);
        }
        std::filesystem::create_directories(path.parent_path());
        std::ofstream file(GetNewPath(path), std::ios::binary);
        file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
        // Flushing brings out an error such as a full disk now, before the old file is replaced,
        // and lets the check read all the bytes.
        if (!file.flush())
            throw std::runtime_error("cannot write " + path.string());
        if (check)
            check(GetNewPath(path));
    }

    // Takes no lock, so all writers must be done. A path leaves the list only after its rename; if
    // one fails, the destructor removes what remains, but files already renamed stay.
    void Finish()
    {
        for (; !m_paths.empty(); m_paths.pop_back())
            std::filesystem::rename(GetNewPath(m_paths.back()), m_paths.back());
    }

private:
    static std::filesystem::path GetNewPath(const std::filesystem::path& path) { return path.string() + ".new"; }

    std::mutex m_lock;
    std::vector<std::filesystem::path> m_paths;
};

// How archives store their entries. By name means for movies and music that they are read in place.
PackMethod GetPackMethod(std::string_view archive)
{
    constexpr std::pair<std::string_view, PackMethod> kMethods[] = {
        {archive::kConfig, PackMethod::Huffman},
        {archive::kScript, PackMethod::Slide},
        {archive::kFont, PackMethod::Stored},
    };
    for (const auto& [name, method] : kMethods)
        if (name == archive)
            return method;
    return PackMethod::ByName;
}

// Reads an archive as the game does.
void CheckArchive(const std::filesystem::path& path, const std::map<std::string, Bytes>& entries)
{
    CPack pack;
    pack.Open(host::FromDiskPath(path));
    for (const auto& [name, bytes] : entries)
    {
        CFile file;
        Bytes read;
        if (file.OpenFromPack(&pack, name))
            read.resize(file.GetSize());
        file.Read(read.data(), static_cast<std::uint32_t>(read.size()));
        // An entry that cannot be opened leaves the buffer empty and would equal an empty one, so
        // it also has to be open.
        if (!file.IsOpen() || read != bytes)
            throw std::runtime_error("does not read back: " + path.string() + "/" + host::ToUtf8(name));
    }
}

} // namespace

// Under the lock. The game finds its files whatever the case of their letters.
void Content::TakeName(std::string_view archive, const std::string& name, const std::string& place)
{
    // The name in lower case leads to the spelling that came first, and that to its place.
    // "Gull.spm" and "gull.SPM" in one archive therefore clash; in two archives they do not.
    const std::string path = std::string(archive) + '/' + name;
    const auto [known, isNew] = m_names.emplace(sjis::ToLower(path), path);
    if (isNew)
    {
        m_places[path] = place;
        return;
    }
    const std::string& otherPlace = m_places.at(known->second);
    const std::string other = otherPlace.empty() ? "" : ", also by " + otherPlace;
    const std::string what = host::ToUtf8(name) + " is made twice" + other;
    // Without a place there is no line of a source to point at, so it is no SourceMistake.
    if (place.empty())
        throw std::runtime_error(what);
    throw SourceMistake(place + ": " + what);
}

void Content::Add(std::string_view archive, std::string name, Bytes bytes)
{
    const std::lock_guard guard(m_lock);
    // Comes before the entry is stored, so a second one is refused and the first keeps its bytes;
    // also before the name is moved away.
    TakeName(archive, name, g_place);
    m_archives[std::string(archive)].emplace(std::move(name), std::move(bytes));
}

void Content::Add(std::string_view archive, std::string name, const std::vector<std::uint8_t>& bytes)
{
    Add(archive, std::move(name), Bytes(bytes.begin(), bytes.end()));
}

void Content::AddLater(std::string_view archive, std::string name, std::function<Bytes()> make)
{
    const std::lock_guard guard(m_lock);
    TakeName(archive, name, g_place); // who comes second is told at once
    // The place is copied because g_place will be another one when the work runs. The task keeps a
    // pointer to this object, which must stay where it is until then.
    m_later.push_back([this, archive = std::string(archive), name, make = std::move(make), place = g_place] {
        // Made outside the lock, so that slow work runs in parallel; only storing the result needs
        // it.
        Bytes bytes = At(place, make);
        const std::lock_guard change(m_lock);
        m_archives[archive].emplace(name, std::move(bytes));
    });
}

void Content::AddLoose(std::string name, Bytes bytes)
{
    Add("", std::move(name), std::move(bytes));
}

void Content::AddAlias(std::string name, std::string target)
{
    // Makes CheckRequired complain when nobody makes the target. It has to come before the target
    // is moved away.
    Require(target, g_place);
    Add(kAliases, std::move(name), std::move(target));
}

void Content::ResolveAliases()
{
    // Taking the aliases out of the map keeps them from being written as an archive.
    const auto aliases = m_archives.extract(std::string(kAliases));
    if (!aliases)
        return;
    for (const auto& [name, target] : aliases.mapped())
    {
        const auto archive =
            std::ranges::find_if(m_archives, [&](const auto& each) { return each.second.contains(target); });
        // The alias gets a copy of the bytes, in the archive of its target. A target that is
        // nowhere is passed over, since it was already required.
        if (archive != m_archives.end())
            archive->second.emplace(name, archive->second.at(target));
    }
}

void Content::Require(const std::string& name, const std::string& place, std::string_view kind)
{
    const std::lock_guard guard(m_lock);
    // CheckRequired splits this at the line ends again, in the same order. The same question asked
    // twice is one entry, and unlike a made file it is no mistake.
    const std::string question = place + '\n' + std::string(kind) + '\n' + name;
    m_archives[std::string(kRequired)].emplace(question, "");
    m_places.emplace(std::string(kRequired) + '/' + question, place);
}

void Content::RequireSize(const std::string& picture, const std::string& place, int width, int height)
{
    Require(picture, place, std::string(kPictureOf) + std::to_string(width) + " x " + std::to_string(height));
}

void Content::AddNumber(const std::string& kind, int number)
{
    // Going through Add, a number that is declared twice is refused just like a file that is made
    // twice.
    Add(kNumbers, kind + ' ' + std::to_string(number), "");
}

void Content::RequireNumber(const std::string& kind, int number, const std::string& place)
{
    Require(kind + ' ' + std::to_string(number), place, kNumber);
}

// Empty when the picture has the size that its kind names, or when nobody has painted it yet.
std::string Content::GetWrongSize(const std::string& picture, std::string_view kind) const
{
    const auto archive = m_archives.find(archive::kPicture);
    if (!kind.starts_with(kPictureOf) || archive == m_archives.end())
        return "";
    const auto entry = archive->second.find(picture);
    const std::string size = entry == archive->second.end() ? "" : GetPictureSize(entry->second);
    // A picture that is not a PNG has no readable size and passes as well.
    return size == kind.substr(kPictureOf.size()) ? "" : size;
}

// Gathers all complaints before it throws, so one run shows every mistake. Sizes can be compared
// only for pictures whose bytes are there, thus after Complete; names count as soon as they are
// taken.
void Content::CheckRequired() const
{
    const auto required = m_archives.find(kRequired);
    if (required == m_archives.end())
        return;
    std::map<std::string, std::set<std::string>> made; // endings by stem
    for (const auto& [name, place] : m_places)
    {
        // The archive is cut off at the first slash, so a file counts wherever it lies. Aliases
        // count, too, as their names were taken like any other.
        const auto [stem, ending] = SplitName(name.substr(name.find('/') + 1));
        if (!name.starts_with(kRequired))
            made[stem].insert(ending);
    }
    std::string complaints;
    for (const auto& [question, nothing] : required->second)
    {
        std::istringstream lines(question);
        std::string place, kind, name;
        std::getline(std::getline(std::getline(lines, place), kind), name);
        const auto complain = [&](const std::string& what) {
            complaints += (complaints.empty() ? "" : "\n") + place + ": " + what;
        };
        if (kind == kNumber)
        {
            if (!m_places.contains(std::string(kNumbers) + '/' + name))
                complain("there is no " + name);
            continue;
        }
        const auto [stem, ending] = SplitName(name);
        const std::set<std::string>& endings = made[stem];
        // A name without an ending is content with any: "Gull" is made by "Gull.ogg". If it was
        // asked for as a sprite, the next check complains, because none of its endings suits that
        // kind.
        const bool isMade = ending.empty() ? !endings.empty() : endings.contains(ending);
        if (!isMade && kind.starts_with(kPictureOf))
            continue; // it is required as a picture, too
        if (!isMade)
            complain("nobody makes " + host::ToUtf8(name));
        else if (std::ranges::none_of(endings, [&](const std::string& each) { return IsKind(kind, each); }))
            complain(host::ToUtf8(name) + " is no " + kind);
        else if (const std::string size = GetWrongSize(name, kind); !size.empty())
            complain(host::ToUtf8(name) + " has " + size + " pixels, not " + kind.substr(kPictureOf.size()));
    }
    if (!complaints.empty())
        throw SourceMistake(complaints);
}

std::vector<std::function<void()>> Content::TakeLater()
{
    // Leaves the list empty, so no task is handed out twice.
    return std::exchange(m_later, {});
}

// Moves the bytes out of the other content, which is of no use afterwards. Work that still waits
// there is not taken over and must have run before. No lock is taken, so neither side may be
// changing.
void Content::Merge(Content& other)
{
    for (auto& [archive, entries] : other.m_archives)
    {
        for (auto& [name, bytes] : entries)
        {
            if (archive != kRequired) // which several steps may do
                TakeName(archive, name, other.m_places.at(archive + '/' + name));
            m_archives[archive].emplace(name, std::move(bytes));
        }
    }
}

void Content::Complete()
{
    // Aliases copy bytes, so the postponed work must have made them first.
    RunAll(TakeLater());
    ResolveAliases();
}

void Content::Write(const std::filesystem::path& gameFolder)
{
    Complete();
    std::filesystem::create_directories(gameFolder);
    Exchange written;
    std::vector<std::function<void()>> files;
    for (const auto& [archive, entries] : m_archives)
    {
        if (archive == kRequired || archive == kNumbers)
            continue;
        if (archive.empty())
        {
            for (const auto& [name, bytes] : entries)
                written.Write(gameFolder / host::ToUtf8(name), bytes);
            continue;
        }
        // The task refers to the map's entries and does not copy them; nothing may change the
        // archives until RunAll returns.
        files.push_back([&, path = gameFolder / (archive + ".pac")] {
            written.Write(path, MakeArchive(entries, GetPackMethod(archive)),
                          [&](const std::filesystem::path& file) { CheckArchive(file, entries); });
        });
    }
    RunAll(files);
    // Reached only if no archive failed. Otherwise the exception leaves the function and Exchange
    // removes the new files.
    written.Finish();
}

// Runs all tasks on as many threads as the machine has and returns when the last is done. A
// failure does not stop the others; the first one caught is thrown again at the end.
void RunAll(const std::vector<std::function<void()>>& tasks)
{
    std::atomic<std::size_t> next = 0;
    std::mutex lock;
    std::exception_ptr failure;
    const auto work = [&] {
        // The shared counter hands out each index once, so no task runs twice and a quick thread
        // takes more of them.
        for (std::size_t i; (i = next++) < tasks.size();)
        {
            try
            {
                tasks[i]();
            }
            catch (...)
            {
                const std::lock_guard guard(lock);
                if (!failure)
                    failure = std::current_exception();
            }
        }
    };
    {
        // The threads are joined at the end of this block, so the failure can then be read without
        // the lock.
        std::vector<std::jthread> workers;
        // Starts at 1 because the caller works, too. If the number of threads is unknown and
        // reported as 0, the caller does everything alone.
        for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i)
            workers.emplace_back(work);
        work();
    }
    if (failure)
        std::rethrow_exception(failure);
}

} // namespace sampledata
