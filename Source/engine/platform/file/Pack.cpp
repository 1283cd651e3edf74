/*
 * Builds an index from lower-case names to the places where their bytes lie, either inside
 * archives or in loose files of a folder, and reads entries through it. Adding an archive loads
 * and checks its table first and touches the index last, so a refused archive leaves nothing
 * behind. Names that are already known are kept, which means that sources added earlier win. The
 * lock covers the index alone; ReadEntry() works on a found entry without it.
 */
#include "engine/platform/file/Pack.h"

#include "base/Sjis.h"
#include "engine/platform/file/Huffman.h"
#include "engine/platform/file/Slide.h"
#include "host/Files.h"
#include "host/Paths.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <vector>
#include <zlib.h>

namespace
{

// An archive is this head, the data, the packed table of records and, in the last four bytes, the
// packed size of that table. Head and records are copied straight from the file, so their layout
// must not change.
struct ArchiveHead
{
    char magic[3];
    std::uint8_t unused;
    std::uint32_t count;
    PackMethod method;
};
static_assert(sizeof(ArchiveHead) == 12);

struct ArchiveRecord
{
    char name[64];
    std::uint32_t offset;
    std::uint32_t size;
    std::uint32_t packedSize;
};
static_assert(sizeof(ArchiveRecord) == 76);

// The most that one packed byte can stand for. A Huffman tree of a single leaf needs no bits at all, so
// some room comes on top.
constexpr std::uint64_t kMaxInflation = 1032;
// With 100 packed bytes an entry may claim up to 1032 * 100 + 1048576 = 1151776 bytes.
constexpr std::uint64_t kAlwaysPossible = 1 << 20;

// Media that are packed already.
constexpr const char* kStoredExtensions[] = {"ogg", "wav", "png", "fnt", "qmv", "mpg", "mpeg", "avi"};

bool Decode(PackMethod method, std::span<std::uint8_t> bytes, std::span<const std::uint8_t> packed)
{
    if (bytes.empty() && packed.empty()) // zlib would miss its end mark
        return true;
    // Slide and Huffman have decoders of their own and anything else is taken for zlib, so
    // ReadEntry() deals with stored entries before it comes here.
    if (method == PackMethod::Slide)
        return CSlide().Decode(bytes, packed) == bytes.size();
    if (method == PackMethod::Huffman)
        return CHuffman().Decode(bytes, packed) == bytes.size();
    uLongf size = static_cast<uLongf>(bytes.size());
    // uncompress() also succeeds when the data give fewer bytes than expected, hence the second
    // test.
    return uncompress(bytes.data(), &size, packed.data(), static_cast<uLong>(packed.size())) == Z_OK &&
           size == bytes.size();
}

// True when the disk holds the name in exactly these letters.
bool ExistsExactly(const std::string& name)
{
    const auto info = host::GetFileInfo(name);
    return info && info->name == name;
}

} // namespace

// Expects a name with its extension; whatever is not in the list counts as zlib.
PackMethod GetMethodByName(const std::string& name)
{
    const std::string lowerCase = sjis::ToLower(name);
    const std::string_view extension = sjis::Extension(lowerCase);
    return std::ranges::find(kStoredExtensions, extension) != std::end(kStoredExtensions) ? PackMethod::Stored
                                                                                          : PackMethod::Zlib;
}

CPack::CPack(bool threadSafe) : m_lpLock(CCriticalSectionBase::Create(threadSafe)) {}

bool CPack::Open(const std::string& archive)
{
    const std::string own = GetModuleBaseName() + ".pac";
    // An archive named after the program replaces Config.pac altogether. If it is missing or
    // damaged, Config.pac is used after all.
    if (archive == "Config.pac" && own != archive && ExistsExactly(own) && AddArchive(own))
        return true;
    return AddArchive(archive);
}

bool CPack::AddArchive(const std::string& archive)
{
    const std::shared_ptr<host::DiskFile> file = host::DiskFile::Open(archive, host::OpenMode::Read);
    ArchiveHead head;
    std::uint32_t tableSize = 0;
    if (!file || file->Read(0, &head, sizeof head) < sizeof head || std::memcmp(head.magic, "PAC", 3) != 0 ||
        head.method > PackMethod::InMemory)
        return false;
    // Cannot wrap, as the head of 12 bytes has been read by now. In a file of 1000 bytes the table
    // ends at 996 and may take 984; in one of 12 bytes the subtraction below leaves room for 0.
    const std::uint64_t tableEnd = file->GetSize() - sizeof tableSize;
    if (file->Read(tableEnd, &tableSize, sizeof tableSize) < sizeof tableSize ||
        tableSize > tableEnd - std::min<std::uint64_t>(tableEnd, sizeof head))
        return false;

    // The table takes at least one bit a byte.
    std::vector<std::uint8_t> packed(tableSize);
    // Checked before the records are allocated: 76 packed bytes allow at most 608 bytes, which are
    // 8 records.
    if (std::uint64_t{head.count} * sizeof(ArchiveRecord) > std::uint64_t{tableSize} * 8 ||
        file->Read(tableEnd - tableSize, packed.data(), tableSize) < tableSize)
        return false;
    // The table is stored with its bits inverted, and the Huffman decoder needs them turned back.
    for (std::uint8_t& byte : packed)
        byte = static_cast<std::uint8_t>(~byte);
    std::vector<ArchiveRecord> records(head.count);
    const std::span<std::uint8_t> table(reinterpret_cast<std::uint8_t*>(records.data()),
                                        records.size() * sizeof(ArchiveRecord));
    if (CHuffman().Decode(table, packed) < table.size())
        return false;

    const std::string path = host::GetFullPath(archive);
    const std::lock_guard guard(*m_lpLock);
    m_mapEntry.reserve(m_mapEntry.size() + records.size());
    for (const ArchiveRecord& record : records)
    {
        // A name of 64 characters fills the field and has no closing NUL.
        std::string name = sjis::ToLower({record.name, strnlen(record.name, sizeof record.name)});
        // ByName is settled here once per entry, so that reading later finds a real method.
        const PackMethod method = head.method == PackMethod::ByName ? GetMethodByName(name) : head.method;
        m_mapEntry.try_emplace(std::move(name), path, record.offset, record.size, record.packedSize, method, false,
                               file);
    }
    return true;
}

bool CPack::OpenFolder(const std::string& folder)
{
    std::set<std::string> seen;
    const std::string own = GetModuleBaseName();
    // As with archives, a folder named after the program goes before Config.
    if (folder == "Config" && own != folder && ExistsExactly(own) && AddFolder(own, seen))
        return true;
    return !folder.empty() && AddFolder(folder, seen);
}

// Links may lead back to a folder above, so each is read once.
bool CPack::AddFolder(const std::string& folder, std::set<std::string>& seen)
{
    const std::string path = host::GetFullPath(folder);
    const auto files = host::ListFolder(path);
    if (!files)
        return false;
    // A folder met before counts as a success, while one that cannot be listed has already
    // answered false.
    if (!seen.insert(path).second)
        return true;
    for (const host::FileInfo& file : *files)
    {
        std::string filePath = path + '\\' + file.name;
        if (!file.isFolder)
        {
            const auto size = static_cast<std::uint32_t>(file.size);
            const std::lock_guard guard(*m_lpLock);
            // The key is the bare file name, without its folder: of two files with the same name
            // in different subfolders, the one met first stays. With no archive attached, the file
            // is opened anew for every read.
            m_mapEntry.try_emplace(sjis::ToLower(file.name), std::move(filePath), 0u, size, size, PackMethod::Stored,
                                   true, nullptr);
        }
        else if (!file.name.starts_with('.'))
        {
            // A subfolder that cannot be listed is passed over and does not fail the whole.
            AddFolder(filePath, seen);
        }
    }
    return true;
}

void CPack::Reset()
{
    const std::lock_guard guard(*m_lpLock);
    m_mapEntry.clear();
}

// The pointer is used after the lock is gone, so it must not be kept across Reset().
const PACKENTRY* CPack::FindEntry(const std::string& name) const
{
    const std::string key = sjis::ToLower(name);
    const std::lock_guard guard(*m_lpLock);
    const auto found = m_mapEntry.find(key);
    return found != m_mapEntry.end() ? &found->second : nullptr;
}

std::unique_ptr<std::uint8_t[]> CPack::ReadEntry(const PACKENTRY& entry) const
{
    const bool stored = entry.m_nMethod == PackMethod::Stored || entry.m_nMethod == PackMethod::InMemory;
    // Stored bytes are taken by their full size; the packed size in the record plays no part.
    const std::uint32_t packedSize = stored ? entry.m_nSize : entry.m_nPackedSize;
    const auto file = OpenEntryFile(entry);
    // The sum is made in 64 bits, because offset and size together may exceed 32. Both tests come
    // before the allocation, so a damaged record cannot ask for a huge buffer.
    if (!file || std::uint64_t{entry.m_nOffset} + packedSize > file->GetSize() ||
        entry.m_nSize > kMaxInflation * packedSize + kAlwaysPossible)
        return nullptr;

    // Left unfilled, since the buffer is handed out only after every byte has been read or
    // decoded.
    auto bytes = std::make_unique_for_overwrite<std::uint8_t[]>(entry.m_nSize);
    if (stored)
        return file->ReadShared(entry.m_nOffset, bytes.get(), packedSize) == packedSize ? std::move(bytes) : nullptr;
    const auto packed = std::make_unique_for_overwrite<std::uint8_t[]>(packedSize);
    if (file->ReadShared(entry.m_nOffset, packed.get(), packedSize) < packedSize ||
        !Decode(entry.m_nMethod, {bytes.get(), entry.m_nSize}, {packed.get(), packedSize}))
        return nullptr;
    return bytes;
}

std::shared_ptr<const host::DiskFile> CPack::OpenEntryFile(const PACKENTRY& entry)
{
    // Archive entries share the file opened by AddArchive(), which stays open while an entry or a
    // reader holds it, even after Reset().
    return entry.m_lpArchive ? entry.m_lpArchive : host::DiskFile::Open(entry.m_strPath, host::OpenMode::Read);
}

std::string CPack::GetEntryPath(const std::string& name) const
{
    const PACKENTRY* entry = FindEntry(name);
    // An entry inside an archive gives an empty text just like an unknown name, as it has no file
    // of its own.
    return entry && entry->m_bFolder ? entry->m_strPath : std::string();
}

bool CPack::IsReadOnly(const std::string& name) const
{
    const std::string path = GetEntryPath(name);
    const auto info = path.empty() ? std::nullopt : host::GetFileInfo(path);
    // Whatever has no file on the disk counts as read-only, unknown names included.
    return !info || info->isReadOnly;
}

std::string CPack::GetModuleBaseName()
{
    const std::string program = host::GetProgramPath();
    const std::string_view name = sjis::FileName(program);
    // Cuts at the last dot: "Tool.v2.exe" gives "Tool.v2", and a name without a dot stays whole.
    return std::string(name.substr(0, name.rfind('.')));
}
