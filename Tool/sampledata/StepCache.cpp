#include "sampledata/StepCache.h"

#include <cstdint>
#include <fstream>

namespace sampledata
{
namespace
{

// Numbers and texts, each text behind its length. A file that ends too early reads as empty texts and zeros.
void Write(std::ostream& file, std::uint64_t number)
{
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

StepCache::StepCache(std::filesystem::path file, std::string program)
    : m_file(std::move(file)), m_program(std::move(program))
{
}

bool StepCache::Load(const Sources& sources, Content& content) const
{
    std::ifstream file(m_file, std::ios::binary);
    if (!file || ReadText(file) != m_program)
        return false;
    std::vector<std::string> stamps(ReadNumber(file));
    for (std::string& stamp : stamps)
        stamp = ReadText(file);
    if (!sources.AreCurrent(stamps))
        return false;
    for (std::uint64_t count = ReadNumber(file); count > 0; --count)
    {
        const std::string archive = ReadText(file);
        const std::string name = ReadText(file);
        content.Add(archive, name, ReadText(file));
    }
    return true;
}

void StepCache::Save(const Sources& sources, const Content& content) const
{
    std::filesystem::create_directories(m_file.parent_path());
    const std::filesystem::path unfinished = m_file.string() + "~";
    {
        std::ofstream file(unfinished, std::ios::binary);
        Write(file, m_program);
        const auto stamps = sources.GetStamps();
        Write(file, stamps.size());
        for (const std::string& stamp : stamps)
            Write(file, stamp);
        std::uint64_t count = 0;
        for (const auto& [archive, entries] : content.GetArchives())
            count += entries.size();
        Write(file, count);
        for (const auto& [archive, entries] : content.GetArchives())
            for (const auto& [name, bytes] : entries)
            {
                Write(file, archive);
                Write(file, name);
                Write(file, bytes);
            }
    }
    std::filesystem::rename(unfinished, m_file);
}

} // namespace sampledata
