#pragma once

#include "host/Clock.h"

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// The disk. Names arrive as the game writes them: CP932, `\` or `/`, any letter case. A file is found
// when one of that name exists in other letters; a new one gets the letters that were asked for.
namespace host
{

enum class OpenMode
{
    Read = 0,      // must exist
    Write = 1,     // created, or emptied
    ReadWrite = 2, // created when missing, kept otherwise
    WriteNew = 3,  // created; must not exist
};

// An open file. Every read and write names its place. One thread at a time.
class DiskFile
{
public:
    // Null when it cannot be opened; folders and devices cannot.
    static std::unique_ptr<DiskFile> Open(const std::string& path, OpenMode mode);

    // Bytes read or written; fewer at the end of the file, on a full disk, or after a fault.
    std::size_t Read(std::uint64_t position, void* buffer, std::size_t count);
    std::size_t Write(std::uint64_t position, const void* data, std::size_t count);

    // The same for a file that is only read, by any number of threads at the same time.
    std::size_t ReadShared(std::uint64_t position, void* buffer, std::size_t count) const;

    std::uint64_t GetSize() const;
    LocalTime GetWriteTime() const;

    // Writes out what is still held back and closes; false when any of it did not reach the disk.
    bool Close();

private:
    struct Closer
    {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    explicit DiskFile(std::FILE* file) : m_file(file) {}
    bool MoveTo(std::uint64_t position, bool writing);

    std::unique_ptr<std::FILE, Closer> m_file;
    std::uint64_t m_position = 0;
    bool m_writing = false;
    bool m_failed = false;
};

struct FileInfo
{
    std::string name; // without its folder, in the letters that the disk holds
    std::uint64_t size = 0;
    LocalTime writeTime;
    bool isFolder = false;
    bool isReadOnly = false;
};

std::optional<FileInfo> GetFileInfo(const std::string& path);

// What a folder holds, ordered by name without regard to letter case; nothing without such a folder.
std::optional<std::vector<FileInfo>> ListFolder(const std::string& folder);

// Creates a folder with all missing parents; true when it exists afterwards.
bool CreateFolders(const std::string& folder);

// False when there is no such file.
bool RemoveFile(const std::string& path);

// Puts a finished file in the place of another: after a power failure there is either the old one or
// the new one, whole.
bool ReplaceFile(const std::string& finished, const std::string& target);

// Gives a file another name, at once; one of that name goes. False when there is no such file.
bool RenameFile(const std::string& path, const std::string& name);

// Both change places in one step, so neither is ever missing.
bool ExchangeFiles(const std::string& first, const std::string& second);

} // namespace host
