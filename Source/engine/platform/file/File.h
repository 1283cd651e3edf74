#pragma once

#include "host/Files.h"

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

class CMapData;
class CPack;

// The one byte stream of all loaders and savers, over a disk file, an entry of an archive, a block of
// memory or a vector that grows. Numbers are little-endian, texts are CP932 with a closing NUL.
//
// Reading past the end gives zeros and empty texts, and the stream remembers it: a loader reads
// everything first and asks HasFailed() once, at its end. Counts go through ReadCount(), so that a
// damaged file cannot ask for more than it holds.
//
// Positions count from the start of the source. One thread at a time; streams over the same archive may
// be open on many threads.
class CFile
{
public:
    enum class Origin
    {
        Start = 0,
        Current = 1,
        End = 2,
    };

    CFile() = default;
    explicit CFile(std::vector<std::uint8_t>& bytes) { OpenVector(bytes); }
    ~CFile() { Close(); }
    CFile(const CFile&) = delete;
    CFile& operator=(const CFile&) = delete;

    // Each of these closes what was open, and leaves the stream closed when it answers false.
    bool Open(const std::string& path, host::OpenMode mode = host::OpenMode::Read);

    // An entry of an archive or of the folder in its place, for reading; without an archive a file of the
    // disk. In place: bytes are read from the archive as they are needed (long sounds, fonts) instead of
    // being taken into memory at once, where the archive stores them as they are.
    bool OpenFromPack(const CPack* pack, const std::string& name, host::OpenMode mode = host::OpenMode::Read,
                      bool inPlace = false);

    // Data linked into the program (Resource.h).
    bool OpenResource(int type, int name);

    // The vector stays the caller's, outlives the stream and grows with what is written.
    bool OpenVector(std::vector<std::uint8_t>& bytes);

    // Bytes that stay the caller's, for reading.
    bool OpenMemory(std::span<const std::uint8_t> bytes);

    // False when something could not be written.
    bool Close();
    bool IsOpen() const { return m_source != Source::None; }

    // Bytes that were there, or found room.
    std::uint32_t Read(void* buffer, std::uint32_t count);
    std::uint32_t Write(const void* data, std::uint32_t count);

    std::uint64_t GetSize() const { return m_size; }
    std::uint32_t GetPosition() const { return static_cast<std::uint32_t>(m_position); }
    std::uint64_t GetRemaining() const { return m_position < m_size ? m_size - m_position : 0; }
    bool IsAtEnd() const { return GetRemaining() == 0; }

    // Never leave the source, except in a disk file opened for writing.
    bool SetPosition(std::uint64_t position);
    bool Seek(std::int32_t distance, Origin origin);
    bool Rewind() { return SetPosition(0); }

    // True once a value, text or block came short or was damaged, a count did not fit, or a write did not
    // find room, since the stream was opened. SetFailed() is for readers that meet an impossible value.
    bool HasFailed() const { return m_failed; }
    void SetFailed() { m_failed = true; }

    // Zero in a stream that is no disk file.
    host::LocalTime GetLastWriteTime() const;

    bool ReadBool() { return ReadByte() != 0; }
    std::uint8_t ReadByte() { return ReadValue<std::uint8_t>(); }
    std::int16_t ReadShort() { return ReadValue<std::int16_t>(); }
    std::uint16_t ReadWord() { return ReadValue<std::uint16_t>(); }
    std::int32_t ReadInt() { return ReadValue<std::int32_t>(); }
    std::uint32_t ReadDword() { return ReadValue<std::uint32_t>(); }
    float ReadFloat() { return ReadValue<float>(); }
    double ReadDouble() { return ReadValue<double>(); }

    void WriteBool(bool value) { WriteValue<std::uint8_t>(value); }
    void WriteByte(std::uint8_t value) { WriteValue(value); }
    void WriteShort(std::int16_t value) { WriteValue(value); }
    void WriteWord(std::uint16_t value) { WriteValue(value); }
    void WriteInt(std::int32_t value) { WriteValue(value); }
    void WriteDword(std::uint32_t value) { WriteValue(value); }
    void WriteFloat(float value) { WriteValue(value); }
    void WriteDouble(double value) { WriteValue(value); }

    // A u32 count of elements that take at least `elementSize` bytes each; 0, and the stream has failed,
    // when the bytes left cannot hold them.
    std::uint32_t ReadCount(std::uint32_t elementSize);

    // `count` numbers or plain records, as ReadCount() allowed them.
    template <class T>
    std::vector<T> ReadArray(std::uint32_t count);

    // Length without the NUL.
    std::uint32_t ReadString(std::string& text);
    std::string GetString();
    std::uint32_t ReadCString(std::span<char> buffer); // always terminated; what does not fit is dropped
    std::uint32_t SkipString();                        // bytes passed, the NUL included
    void WriteString(std::string_view text);

    // Compressed blocks: u32 size, u32 packed size, zlib data; an empty block is the size 0 alone.
    //
    // Reading goes behind the block whatever happens, and leaves the destination alone when the block is
    // empty or damaged. A strict read refuses a block of another size; any other takes what fits.
    bool WriteCompressed(const void* data, std::uint32_t size);
    bool ReadCompressed(void* destination, std::uint32_t size, bool strict = true);
    bool SkipCompressed();

    // The whole block, as many elements as it holds.
    template <class T>
    bool ReadCompressedVector(std::vector<T>& elements);

    // A property map as one compressed block; an empty block is an empty map.
    bool WriteMapData(const CMapData& map);
    bool ReadMapData(CMapData& map);

private:
    enum class Source
    {
        None,
        Disk,
        Archive, // in place
        Memory,
        Vector,
    };

    template <class T>
    T ReadValue();
    template <class T>
    void WriteValue(T value);
    const std::uint8_t* GetBytes() const;                  // of a source in memory
    std::size_t ReadDisk(void* buffer, std::size_t count); // of the two sources on the disk
    std::span<const std::uint8_t> Peek(std::span<std::uint8_t> room);
    bool ReadBlockHead(std::uint32_t& size, std::uint32_t& packedSize);
    bool ReadBlock(std::vector<std::uint8_t>& bytes);

    Source m_source = Source::None;
    std::unique_ptr<host::DiskFile> m_disk;
    std::shared_ptr<const host::DiskFile> m_archive;
    std::unique_ptr<std::uint8_t[]> m_ownBytes;
    const std::uint8_t* m_bytes = nullptr;
    std::vector<std::uint8_t>* m_vector = nullptr;
    std::uint64_t m_base = 0; // where the source starts in the archive
    std::uint64_t m_size = 0;
    std::uint64_t m_position = 0;
    bool m_writable = false;
    bool m_failed = false;
};

template <class T>
T CFile::ReadValue()
{
    T value{};
    if (Read(&value, sizeof value) < sizeof value)
        m_failed = true;
    return value;
}

template <class T>
void CFile::WriteValue(T value)
{
    Write(&value, sizeof value);
}

template <class T>
std::vector<T> CFile::ReadArray(std::uint32_t count)
{
    static_assert(std::is_trivially_copyable_v<T>);
    if (count > GetRemaining() / sizeof(T))
    {
        m_failed = true;
        return {};
    }
    std::vector<T> elements(count);
    const auto size = static_cast<std::uint32_t>(count * sizeof(T));
    if (Read(elements.data(), size) < size)
        m_failed = true;
    return elements;
}

template <class T>
bool CFile::ReadCompressedVector(std::vector<T>& elements)
{
    static_assert(std::is_trivially_copyable_v<T>);
    std::vector<std::uint8_t> bytes;
    const bool good = ReadBlock(bytes);
    elements.resize(bytes.size() / sizeof(T));
    if (!elements.empty())
        std::memcpy(elements.data(), bytes.data(), elements.size() * sizeof(T));
    return good;
}
