/*
 * Does the game's file work with POSIX calls, after ToDiskPath() has turned each name into one of
 * the disk. DiskFile keeps a buffered stream and remembers its place and direction, so reads or
 * writes that follow each other need no seek; ReadShared() goes past that stream. A failed write
 * is remembered until Close() reports it. Replacing a file depends on the order of flush, rename
 * and flush.
 */
#include "host/Files.h"

#include "base/Sjis.h"
#include "host/Paths.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <tuple>
#include <unistd.h>

namespace fs = std::filesystem;

namespace host
{

namespace
{

FileInfo MakeInfo(const std::string& diskPath, std::string name, const struct stat& status)
{
    FileInfo info;
    info.name = std::move(name);
    info.isFolder = S_ISDIR(status.st_mode);
    info.size = info.isFolder ? 0 : static_cast<std::uint64_t>(status.st_size);
    info.writeTime = ToLocalTime(status.st_mtime);
    // Asks whether this process may write, which covers a foreign owner and a read-only disk as
    // well as the file's own mode.
    info.isReadOnly = access(diskPath.c_str(), W_OK) != 0;
    return info;
}

bool FlushToDisk(const std::string& diskPath)
{
    // Opening for reading is enough for fsync(), and a folder, which ReplaceFile() flushes too,
    // cannot be opened for writing.
    const int file = open(diskPath.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    const bool flushed = fsync(file) == 0;
    close(file);
    return flushed;
}

} // namespace

std::unique_ptr<DiskFile> DiskFile::Open(const std::string& path, OpenMode mode)
{
    // The rows follow the values of OpenMode, which index them. Creating and emptying is done by
    // the flags; fdopen() does neither.
    constexpr struct
    {
        int flags;
        const char* mode;
    } Ways[] = {
        {O_RDONLY, "rb"},
        {O_WRONLY | O_CREAT | O_TRUNC, "wb"},
        {O_RDWR | O_CREAT, "r+b"},
        {O_WRONLY | O_CREAT | O_EXCL, "wb"},
    };
    const auto& way = Ways[static_cast<int>(mode)];

    // Without O_NONBLOCK a pipe of that name would hold up the game.
    const int handle = open(ToDiskPath(path).c_str(), way.flags | O_CLOEXEC | O_NONBLOCK, 0666);
    if (handle < 0)
        return nullptr;
    struct stat status;
    // Checks the handle and not the name, so what is tested is what was opened. A folder can be
    // opened for reading and is turned away here. Until fdopen() succeeds, the handle is still
    // ours to close.
    std::FILE* file = fstat(handle, &status) == 0 && S_ISREG(status.st_mode) ? fdopen(handle, way.mode) : nullptr;
    if (!file)
    {
        close(handle);
        return nullptr;
    }
    return std::unique_ptr<DiskFile>(new DiskFile(file));
}

// A stream that has been written to must be moved before it is read, and the other way round.
bool DiskFile::MoveTo(std::uint64_t position, bool writing)
{
    // A seek may throw away what the stream has read ahead. Reading 100 bytes at 0 and then at 100
    // goes on in the same buffer.
    if (position == m_position && writing == m_writing)
        return true;
    m_writing = writing;
    m_position = position;
    return fseeko(m_file.get(), static_cast<off_t>(position), SEEK_SET) == 0;
}

std::size_t DiskFile::Read(std::uint64_t position, void* buffer, std::size_t count)
{
    if (!MoveTo(position, false))
        return 0;
    // The unlocked calls skip the stream's own lock, which the rule of one thread at a time
    // permits.
    const std::size_t done = fread_unlocked(buffer, 1, count, m_file.get());
    m_position += done;
    return done;
}

std::size_t DiskFile::Write(std::uint64_t position, const void* data, std::size_t count)
{
    const std::size_t done = MoveTo(position, true) ? fwrite_unlocked(data, 1, count, m_file.get()) : 0;
    m_position += done;
    // Stays set once a write fell short, so a caller may ignore single results and ask Close() at
    // the end.
    m_failed = m_failed || done < count;
    return done;
}

std::size_t DiskFile::ReadShared(std::uint64_t position, void* buffer, std::size_t count) const
{
    std::size_t done = 0;
    while (done < count)
    {
        // pread() brings its own position and touches neither the stream nor m_position; that is
        // what lets threads share the file. It may deliver less than asked, so the loop goes on
        // until the end or a fault, and an interrupted call is repeated: 60 bytes and then 0 give
        // 60.
        const ssize_t read = pread(fileno(m_file.get()), static_cast<char*>(buffer) + done, count - done,
                                   static_cast<off_t>(position + done));
        if (read <= 0 && !(read < 0 && errno == EINTR))
            break;
        done += static_cast<std::size_t>(std::max<ssize_t>(read, 0));
    }
    return done;
}

std::uint64_t DiskFile::GetSize() const
{
    struct stat status;
    // The size on the disk; bytes that Write() has left in the stream's buffer do not count yet.
    return fstat(fileno(m_file.get()), &status) == 0 ? static_cast<std::uint64_t>(status.st_size) : 0;
}

LocalTime DiskFile::GetWriteTime() const
{
    struct stat status;
    return fstat(fileno(m_file.get()), &status) == 0 ? ToLocalTime(status.st_mtime) : LocalTime{};
}

bool DiskFile::Close()
{
    // fclose() writes the last buffered bytes, so its result matters; the destructor would drop
    // it. release() keeps the destructor from closing a second time.
    const bool closed = !m_file || std::fclose(m_file.release()) == 0;
    return closed && !m_failed;
}

std::optional<FileInfo> GetFileInfo(const std::string& path)
{
    const std::string diskPath = ToDiskPath(path);
    struct stat status;
    if (stat(diskPath.c_str(), &status) != 0)
        return std::nullopt;
    // The name comes from the resolved path and so has the disk's letters, not the caller's.
    return MakeInfo(diskPath, FromDiskPath(fs::path(diskPath).filename()), status);
}

std::optional<std::vector<FileInfo>> ListFolder(const std::string& folder)
{
    const std::string diskFolder = ToDiskPath(folder.empty() ? "." : folder);
    std::error_code error;
    std::vector<std::pair<std::string, FileInfo>> found; // by folded name
    fs::directory_iterator at(diskFolder, error);
    if (error)
        return std::nullopt;
    for (const fs::directory_iterator end; !error && at != end; at.increment(error))
    {
        struct stat status;
        const std::string path = at->path();
        // A file that has gone since, or a link that leads nowhere, is left out.
        if (stat(path.c_str(), &status) != 0)
            continue;
        FileInfo info = MakeInfo(path, FromDiskPath(at->path().filename()), status);
        // std::move() is just a cast here; the info is moved when the pair is built, after
        // ToLower() has read the name.
        found.emplace_back(sjis::ToLower(info.name), std::move(info));
    }
    // A folder has no order of its own. Names that differ in case alone are equal when folded, so
    // the real name decides between them.
    std::sort(found.begin(), found.end(), [](const auto& a, const auto& b) {
        return std::tie(a.first, a.second.name) < std::tie(b.first, b.second.name);
    });

    std::vector<FileInfo> files;
    files.reserve(found.size());
    for (auto& [folded, info] : found)
        files.push_back(std::move(info));
    return files;
}

bool CreateFolders(const std::string& folder)
{
    std::error_code error;
    const fs::path path = ToDiskPath(folder);
    fs::create_directories(path, error);
    // create_directories() also answers false when the folder was already there, hence the
    // separate question.
    return fs::is_directory(path, error);
}

bool RemoveFile(const std::string& path)
{
    return unlink(ToDiskPath(path).c_str()) == 0;
}

bool ReplaceFile(const std::string& finished, const std::string& target)
{
    const std::string from = ToDiskPath(finished);
    const std::string to = ToDiskPath(target);
    // The content must be on the disk before the name points to it, or a power failure could leave
    // the new name with an incomplete file. If either step fails, the old target is untouched.
    if (!FlushToDisk(from) || rename(from.c_str(), to.c_str()) != 0)
        return false;
    const fs::path folder = fs::path(to).parent_path();
    // Makes the rename itself last. The new file is in place by now, so the result does not change
    // the answer.
    FlushToDisk(folder.empty() ? "." : folder.string());
    return true;
}

bool RenameFile(const std::string& path, const std::string& name)
{
    return rename(ToDiskPath(path).c_str(), ToDiskPath(name).c_str()) == 0;
}

bool ExchangeFiles(const std::string& first, const std::string& second)
{
    // Linux does this as one step; both files must exist and lie on the same file system,
    // otherwise nothing changes.
    return renameat2(AT_FDCWD, ToDiskPath(first).c_str(), AT_FDCWD, ToDiskPath(second).c_str(), RENAME_EXCHANGE) == 0;
}

} // namespace host
