#include "sampledata/Content.h"

#include "engine/platform/file/File.h"
#include "host/Paths.h"
#include "host/Text.h"
#include "sampledata/formats/Archive.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <fstream>
#include <iterator>
#include <set>
#include <stdexcept>
#include <thread>
#include <utility>

namespace sampledata
{
namespace
{

// Is never written: its entries hold the names of their targets.
constexpr std::string_view kAliases = "(aliases)";
// Nor is this: each entry holds a name that is asked for, and is called what is said when nobody makes it.
constexpr std::string_view kRequired = "(required)";

bool HoldsAlready(const std::filesystem::path& path, const Bytes& bytes)
{
    std::error_code missing;
    if (std::filesystem::file_size(path, missing) != bytes.size() || missing)
        return false;
    std::ifstream file(path, std::ios::binary);
    return Bytes(std::istreambuf_iterator(file), {}) == bytes;
}

// False when the file is as it should be.
bool WriteFile(const std::filesystem::path& path, const Bytes& bytes)
{
    if (HoldsAlready(path, bytes))
        return false;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    if (!file.flush())
        throw std::runtime_error("cannot write " + path.string());
    return true;
}

// How archives store their entries; between them the game meets every way.
PackMethod GetPackMethod(std::string_view archive)
{
    constexpr std::pair<std::string_view, PackMethod> kMethods[] = {
        {archive::kConfig, PackMethod::Zlib},    {archive::kScript, PackMethod::Slide},
        {archive::kSprite, PackMethod::Huffman}, {archive::kFont, PackMethod::Stored},
        {archive::kMovie, PackMethod::InMemory},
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
        if (!file.IsOpen() || read != bytes)
            throw std::runtime_error("does not read back: " + path.string() + "/" + host::ToUtf8(name));
    }
}

} // namespace

void Content::Add(std::string_view archive, std::string name, Bytes bytes)
{
    const std::lock_guard guard(m_lock);
    auto& entries = m_archives[std::string(archive)];
    if (!entries.emplace(name, std::move(bytes)).second)
        throw std::runtime_error("made twice: " + std::string(archive) + "/" + host::ToUtf8(name));
}

void Content::Add(std::string_view archive, std::string name, const std::vector<std::uint8_t>& bytes)
{
    Add(archive, std::move(name), Bytes(bytes.begin(), bytes.end()));
}

void Content::AddLater(std::string_view archive, std::string name, std::function<Bytes()> make)
{
    const std::lock_guard guard(m_lock);
    m_later.push_back([this, archive = std::string(archive), name = std::move(name), make = std::move(make)] {
        Add(archive, name, make());
    });
}

void Content::AddLoose(std::string name, Bytes bytes)
{
    Add("", std::move(name), std::move(bytes));
}

void Content::AddAlias(std::string name, std::string target)
{
    Add(kAliases, std::move(name), std::move(target));
}

void Content::ResolveAliases()
{
    const auto aliases = m_archives.extract(std::string(kAliases));
    if (!aliases)
        return;
    for (const auto& [name, target] : aliases.mapped())
    {
        const auto archive =
            std::ranges::find_if(m_archives, [&](const auto& each) { return each.second.contains(target); });
        if (archive == m_archives.end())
            throw std::runtime_error("alias " + host::ToUtf8(name) + ": nobody makes " + host::ToUtf8(target));
        archive->second.emplace(name, archive->second.at(target));
    }
}

void Content::Require(const std::string& name, const std::string& place)
{
    const std::lock_guard guard(m_lock);
    m_archives[std::string(kRequired)].emplace(place + ": nobody makes " + host::ToUtf8(name), name);
}

void Content::CheckRequired() const
{
    const auto required = m_archives.find(kRequired);
    if (required == m_archives.end())
        return;
    std::set<std::string> made;
    for (const auto& [archive, entries] : m_archives)
        for (const auto& [name, bytes] : entries)
            made.insert({name, name.substr(0, name.rfind('.'))});
    std::string complaints;
    for (const auto& [complaint, name] : required->second)
        if (!made.contains(name))
            complaints += (complaints.empty() ? "" : "\n") + complaint;
    if (!complaints.empty())
        throw std::runtime_error(complaints);
}

std::vector<std::function<void()>> Content::TakeLater()
{
    return std::exchange(m_later, {});
}

void Content::Merge(Content& other)
{
    for (auto& [archive, entries] : other.m_archives)
        for (auto& [name, bytes] : entries)
            Add(archive, name, std::move(bytes));
}

void Content::Write(const std::filesystem::path& gameFolder)
{
    RunAll(TakeLater());
    ResolveAliases();
    std::filesystem::create_directories(gameFolder);
    std::vector<std::function<void()>> files;
    for (const auto& [archive, entries] : m_archives)
    {
        if (archive == kRequired)
            continue;
        if (archive.empty())
        {
            for (const auto& [name, bytes] : entries)
                WriteFile(gameFolder / host::ToUtf8(name), bytes);
            continue;
        }
        files.push_back([&, path = gameFolder / (archive + ".pac")] {
            if (WriteFile(path, MakeArchive(entries, GetPackMethod(archive))))
                CheckArchive(path, entries);
        });
    }
    RunAll(files);
}

void RunAll(const std::vector<std::function<void()>>& tasks)
{
    std::atomic<std::size_t> next = 0;
    std::mutex lock;
    std::exception_ptr failure;
    const auto work = [&] {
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
        std::vector<std::jthread> workers;
        for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i)
            workers.emplace_back(work);
        work();
    }
    if (failure)
        std::rethrow_exception(failure);
}

} // namespace sampledata
