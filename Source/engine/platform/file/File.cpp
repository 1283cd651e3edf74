/*
 * Puts one interface for reading and writing over disk files, stored archive entries, a caller's
 * vector and plain memory; m_source tells which is open. The opening methods close what was open
 * before and set m_size, and reads and writes then move m_position along. Failures gather in
 * m_failed, so a caller can read many values and ask once at the end. Zero-ended strings and zlib
 * blocks build on this, and maps are stored as such blocks.
 */
#include "engine/platform/file/File.h"

#include "base/Sjis.h"
#include "engine/platform/file/ContentListener.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Resource.h"

#include <algorithm>
#include <zlib.h>

namespace
{

// zlib packs no tighter than this, so a block that claims more is damaged.
constexpr std::uint64_t kMaxInflation = 1032;

// Blocks shorter than this were once written into twice their own size, which cut their end off.
constexpr std::uint32_t kShortBlock = 8;

// `bytes` must already have the unpacked size, as that is both the room for uncompress and the
// size it has to reach.
bool Inflate(std::span<const std::uint8_t> packed, std::vector<std::uint8_t>& bytes)
{
    uLongf size = static_cast<uLongf>(bytes.size());
    const int result = uncompress(bytes.data(), &size, packed.data(), static_cast<uLong>(packed.size()));
    // A block of 5 bytes with 10 packed ones is accepted with whatever uncompress got out of it.
    if (bytes.size() < kShortBlock && packed.size() == 2 * bytes.size())
        return true;
    return result == Z_OK && size == bytes.size();
}

} // namespace

bool CFile::Open(const std::string& path, host::OpenMode mode)
{
    Close();
    m_disk = host::DiskFile::Open(path, mode);
    if (!m_disk)
        return false;
    m_source = Source::Disk;
    m_size = m_disk->GetSize();
    m_writable = mode != host::OpenMode::Read;
    return true;
}

bool CFile::OpenFromPack(const CPack* pack, const std::string& name, host::OpenMode mode, bool inPlace)
{
    // Without a pack the name is a path on the disk. `mode` matters only here.
    if (!pack)
        return Open(name, mode);
    Close();
    const PACKENTRY* entry = pack->FindEntry(name);
    if (!entry)
        return false;
    if (g_contentListener)
        g_contentListener(name);

    if (inPlace && entry->m_nMethod == PackMethod::Stored)
    {
        auto archive = CPack::OpenEntryFile(*entry);
        // Added in 64 bits, so that a large offset and size cannot wrap around and pass the check.
        if (!archive || std::uint64_t{entry->m_nOffset} + entry->m_nSize > archive->GetSize())
            return false;
        m_source = Source::Archive;
        m_archive = std::move(archive);
        m_base = entry->m_nOffset;
        m_size = entry->m_nSize;
        return true;
    }

    auto bytes = pack->ReadEntry(*entry);
    if (!bytes)
        return false;
    OpenMemory({bytes.get(), entry->m_nSize});
    // Has to follow OpenMemory, whose Close would free these bytes again.
    m_ownBytes = std::move(bytes);
    return true;
}

bool CFile::OpenResource(int type, int name)
{
    Close();
    const std::span<const std::uint8_t> bytes = FindResource(type, name);
    // A resource of no bytes still opens; only a null pointer means that there is none.
    return bytes.data() && OpenMemory(bytes);
}

// Keeps a pointer to the caller's vector, which must outlive the use of this file. Write makes it
// grow.
bool CFile::OpenVector(std::vector<std::uint8_t>& bytes)
{
    Close();
    m_source = Source::Vector;
    m_vector = &bytes;
    m_size = bytes.size();
    return true;
}

bool CFile::OpenMemory(std::span<const std::uint8_t> bytes)
{
    Close();
    m_source = Source::Memory;
    m_bytes = bytes.data();
    m_size = bytes.size();
    return true;
}

// False when the disk file does not close well or anything failed on a writable one, so whoever
// writes should look at the answer. A file that is not open gives true.
bool CFile::Close()
{
    const bool written = (!m_disk || m_disk->Close()) && !(m_writable && m_failed);
    m_disk.reset();
    m_archive.reset();
    m_ownBytes.reset();
    m_source = Source::None;
    m_base = m_size = m_position = 0;
    m_writable = m_failed = false;
    return written;
}

const std::uint8_t* CFile::GetBytes() const
{
    // The vector is asked each time, as Write may have moved its storage.
    return m_source == Source::Vector ? m_vector->data() : m_bytes;
}

std::size_t CFile::ReadDisk(void* buffer, std::size_t count)
{
    return m_archive ? m_archive->ReadShared(m_base + m_position, buffer, count)
                     : m_disk->Read(m_position, buffer, count);
}

// Gives fewer bytes at the end of the file. That alone does not set m_failed here, so the caller
// has to compare the count.
std::uint32_t CFile::Read(void* buffer, std::uint32_t count)
{
    count = static_cast<std::uint32_t>(std::min<std::uint64_t>(count, GetRemaining()));
    if (count == 0)
        return 0;
    if (m_source == Source::Disk || m_source == Source::Archive)
        count = static_cast<std::uint32_t>(ReadDisk(buffer, count));
    else
        std::memcpy(buffer, GetBytes() + m_position, count);
    m_position += count;
    return count;
}

std::uint32_t CFile::Write(const void* data, std::uint32_t count)
{
    std::uint32_t written = 0;
    if (m_source == Source::Disk && m_writable)
    {
        written = static_cast<std::uint32_t>(m_disk->Write(m_position, data, count));
    }
    else if (m_source == Source::Vector && count > 0)
    {
        // Grows only as far as needed: 4 bytes at position 8 turn a vector of 10 into 12, while
        // writing in the middle keeps the size.
        m_vector->resize(std::max<std::size_t>(m_vector->size(), m_position + count));
        std::memcpy(m_vector->data() + m_position, data, count);
        written = count;
    }
    m_position += written;
    m_size = std::max(m_size, m_position);
    // A source that cannot be written leaves `written` at 0 and so fails here, unless count is 0,
    // too.
    m_failed = m_failed || written < count;
    return written;
}

bool CFile::SetPosition(std::uint64_t position)
{
    // Only a disk file open for writing may be positioned behind its end.
    m_position = m_writable ? position : std::min(position, m_size);
    return IsOpen();
}

bool CFile::Seek(std::int32_t distance, Origin origin)
{
    const std::uint64_t from = origin == Origin::Start ? 0 : origin == Origin::Current ? m_position : m_size;
    const std::int64_t position = static_cast<std::int64_t>(from) + distance;
    // Going back too far ends at the start: -20 from position 12 gives 0.
    return SetPosition(static_cast<std::uint64_t>(std::max<std::int64_t>(position, 0)));
}

host::LocalTime CFile::GetLastWriteTime() const
{
    // Entries that were unpacked into memory have no time and give the default one.
    return m_disk ? m_disk->GetWriteTime() : m_archive ? m_archive->GetWriteTime() : host::LocalTime();
}

// Reads the number of elements that follow and checks that they fit into the rest of the file,
// before anyone reserves memory for them.
std::uint32_t CFile::ReadCount(std::uint32_t elementSize)
{
    const std::uint32_t count = ReadDword();
    // In 32 bits, 0x40000000 elements of 4 bytes would come out as 0 and pass.
    if (std::uint64_t{count} * elementSize <= GetRemaining())
        return count;
    m_failed = true;
    return 0;
}

// Shows the next bytes without moving m_position. Memory and vectors give all that remains in
// place; only disk and archive fill `room`, and may give less than remains.
std::span<const std::uint8_t> CFile::Peek(std::span<std::uint8_t> room)
{
    const std::uint64_t remaining = GetRemaining();
    if (remaining == 0)
        return {};
    if (m_source != Source::Disk && m_source != Source::Archive)
        return {GetBytes() + m_position, static_cast<std::size_t>(remaining)};
    const std::size_t count = std::min<std::uint64_t>(room.size(), remaining);
    return room.first(ReadDisk(room.data(), count));
}

std::uint32_t CFile::ReadString(std::string& text)
{
    text.clear();
    std::uint8_t room[256];
    bool ended = false;
    while (!ended)
    {
        const std::span<const std::uint8_t> bytes = Peek(room);
        if (bytes.empty())
        {
            // The data ended before the closing zero; the text keeps what was read so far.
            m_failed = true;
            break;
        }
        const void* end = std::memchr(bytes.data(), 0, bytes.size());
        ended = end != nullptr;
        const std::size_t length = ended ? static_cast<const std::uint8_t*>(end) - bytes.data() : bytes.size();
        text.append(reinterpret_cast<const char*>(bytes.data()), length);
        // The zero is passed over but not stored: 300 characters from disk move the position by
        // 256, then by 45.
        m_position += length + (ended ? 1 : 0);
    }
    return static_cast<std::uint32_t>(text.size());
}

std::string CFile::GetString()
{
    std::string text;
    ReadString(text);
    return text;
}

std::uint32_t CFile::ReadCString(std::span<char> buffer)
{
    const std::string text = GetString();
    // Leaves room for the closing zero, so the buffer needs at least one char. The file is read
    // past the whole string even when the text is cut.
    const std::string_view fitting = sjis::Truncate(text, buffer.size() - 1);
    buffer[fitting.copy(buffer.data(), fitting.size())] = 0;
    return static_cast<std::uint32_t>(fitting.size());
}

std::uint32_t CFile::SkipString()
{
    const std::uint64_t start = m_position;
    GetString();
    // Counts the closing zero, unlike ReadString: "abc" gives 4 here and 3 there.
    return static_cast<std::uint32_t>(m_position - start);
}

void CFile::WriteString(std::string_view text)
{
    Write(text.data(), static_cast<std::uint32_t>(text.size()));
    WriteByte(0);
}

// Writes the size, the packed size and the packed bytes. An empty block is just the size 0, and
// ReadBlockHead relies on that.
bool CFile::WriteCompressed(const void* data, std::uint32_t size)
{
    WriteDword(size);
    if (size == 0)
        return !m_failed;
    std::vector<std::uint8_t> packed(compressBound(size));
    uLongf packedSize = static_cast<uLongf>(packed.size());
    if (compress(packed.data(), &packedSize, static_cast<const Bytef*>(data), size) != Z_OK)
    {
        m_failed = true;
        return false;
    }
    WriteDword(static_cast<std::uint32_t>(packedSize));
    Write(packed.data(), static_cast<std::uint32_t>(packedSize));
    return !m_failed;
}

// The head of a block: its size and its packed size, 0 and false when they are impossible.
bool CFile::ReadBlockHead(std::uint32_t& size, std::uint32_t& packedSize)
{
    size = ReadDword();
    packedSize = size > 0 ? ReadCount(1) : 0;
    // 10 packed bytes can claim 10320 at most. This keeps a damaged size from reserving huge
    // memory in ReadBlock.
    const bool possible = size <= kMaxInflation * packedSize;
    m_failed = m_failed || !possible;
    return possible;
}

bool CFile::ReadBlock(std::vector<std::uint8_t>& bytes)
{
    bytes.clear();
    std::uint32_t size = 0;
    std::uint32_t packedSize = 0;
    const bool possible = ReadBlockHead(size, packedSize);
    // Read even when the head is impossible, so the position moves past the packed bytes that were
    // announced.
    const auto packed = ReadArray<std::uint8_t>(packedSize);
    if (possible && size == 0)
        return true;
    bytes.resize(possible ? size : 0);
    if (possible && Inflate(packed, bytes))
        return true;
    bytes.clear();
    m_failed = true;
    return false;
}

bool CFile::ReadCompressed(void* destination, std::uint32_t size, bool strict)
{
    std::vector<std::uint8_t> bytes;
    if (!ReadBlock(bytes))
        return false;
    // An empty block succeeds and leaves the destination untouched, even with `strict`.
    if (bytes.empty())
        return true;
    if (strict && bytes.size() != size)
    {
        m_failed = true;
        return false;
    }
    // Without `strict` the shorter size wins: a block of 12 bytes fills the first 12 of 16, and
    // the other 4 stay as they were.
    std::memcpy(destination, bytes.data(), std::min<std::size_t>(size, bytes.size()));
    return true;
}

// Jumps over the packed bytes without unpacking them, so only an impossible head is noticed.
bool CFile::SkipCompressed()
{
    std::uint32_t size = 0;
    std::uint32_t packedSize = 0;
    const bool possible = ReadBlockHead(size, packedSize);
    SetPosition(m_position + packedSize);
    return possible;
}

bool CFile::WriteMapData(const CMapData& map)
{
    // Saved to memory first, because the block's head needs the full size before its bytes.
    std::vector<std::uint8_t> bytes;
    CFile block(bytes);
    map.Save(block);
    return WriteCompressed(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
}

bool CFile::ReadMapData(CMapData& map)
{
    std::vector<std::uint8_t> bytes;
    const bool good = ReadBlock(bytes);
    CFile block(bytes);
    if (good && map.Load(block))
        return true;
    // Load may have stopped halfway; the caller gets an empty map, not half of one.
    map.Clear();
    m_failed = true;
    return false;
}
