#pragma once

#include "engine/platform/file/File.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

// The two forms of master data: bare values for the game, labelled text for people.
enum class ToolForm
{
    Binary,
    Text,
};

// The elements of typed fields.
enum class ToolType
{
    Int,   // signed, 32 bits
    Long,  // unsigned, 32 bits
    Short, // unsigned, 16 bits
    Bool,  // one byte
    Double,
    Pair, // two ints under one label
};

constexpr std::size_t GetSize(ToolType type)
{
    constexpr std::size_t kSizes[] = {4, 4, 2, 1, 8, 8};
    return kSizes[static_cast<int>(type)];
}

// In the place of a block's version: the block holds no fields, and its record keeps its defaults.
inline constexpr int kBlockAbsent = -99999;

// The file through which all battle master data saves and loads itself, field by field in a fixed order. Labels,
// tags and versions are written for people and never compared. Records seldom call it themselves: they list their
// fields once (ToolFields.h).
//
// A binary file that ends early is no error: its numbers read as 0, its texts as empty, and typed fields keep what
// they held. A count that cannot be true, or text that is no number, makes the file fail; from then on every block is
// absent and nothing more is read. Opened once, for one save or one load, by one thread.
class CWazaToolFile
{
public:
    virtual ~CWazaToolFile() = default;

    bool Open(const std::string& path, host::OpenMode mode) { return m_stream.Open(path, mode); }
    bool OpenInPack(const CPack* pack, const std::string& name, host::OpenMode mode = host::OpenMode::Read)
    {
        return m_stream.OpenFromPack(pack, name, mode);
    }
    CFile& GetStream() { return m_stream; } // to open it on memory

    virtual ToolForm GetForm() const = 0;

    bool HasFailed() const { return m_failed; }
    void SetFailed();

    // All that writes answers the number of bytes written. A tag is the source path of a class without extension.
    virtual int BeginBlock(std::string_view tag, int version) = 0;
    virtual int EndBlock() = 0;
    virtual void ReadBlockBegin(int* version) = 0;
    virtual void ReadBlockEnd() = 0;
    virtual int BeginSection() = 0;
    virtual int EndSection() = 0;
    virtual int NextLine() = 0;

    // Single values. Text that is no number reads as 0.
    virtual std::uint8_t ReadByte() = 0;
    virtual int ReadInt() = 0;
    virtual std::uint32_t ReadUInt() = 0;
    virtual float ReadFloat() = 0;
    virtual int ReadString(std::string& text) = 0; // answers the length
    std::string ReadString();

    virtual int WriteByte(std::string_view label, std::uint8_t value) = 0;
    virtual int WriteInt(std::string_view label, int value) = 0;
    virtual int WriteUInt(std::string_view label, std::uint32_t value) = 0;
    virtual int WriteFloat(std::string_view label, float value) = 0;
    virtual int WriteString(std::string_view label, std::string_view value) = 0;

    // Typed fields of `count` elements. Text that is no number of the type makes the file fail.
    virtual int WriteArray(std::string_view label, ToolType type, const void* elements, std::size_t count) = 0;
    virtual void ReadArray(ToolType type, void* elements, std::size_t count) = 0;

    // The number of records that follow, each of at least so many bytes in the binary form. 0, and the file has
    // failed, when the rest of the file cannot hold them.
    int ReadCount(int smallestRecordBytes);
    int CheckCount(std::int64_t count, int smallestRecordBytes);

protected:
    CFile m_stream;

private:
    bool m_failed = false;
};

// An unopened file of that form.
std::shared_ptr<CWazaToolFile> CreateToolFile(ToolForm form);

// An entry of the content archives, in the binary form; null without one.
std::shared_ptr<CWazaToolFile> OpenToolFileFromPack(const std::string& name);

// Begins the fields of a table record. False when they are left out: with developer paths, for a negative index.
bool WriteRebuildFlag(CWazaToolFile& file, int index, int* total = nullptr);

// A block or a section of a file, for as long as the object lives.
class CToolFileBlockWriter
{
public:
    CToolFileBlockWriter(CWazaToolFile& file, std::string_view tag, int version = 1) : m_file(file)
    {
        file.BeginBlock(tag, version);
    }
    ~CToolFileBlockWriter() { m_file.EndBlock(); }
    CToolFileBlockWriter(const CToolFileBlockWriter&) = delete;

private:
    CWazaToolFile& m_file;
};

class CToolFileSectionWriter
{
public:
    explicit CToolFileSectionWriter(CWazaToolFile& file) : m_file(file) { file.BeginSection(); }
    ~CToolFileSectionWriter() { m_file.EndSection(); }
    CToolFileSectionWriter(const CToolFileSectionWriter&) = delete;

private:
    CWazaToolFile& m_file;
};

class CToolFileBlockReader
{
public:
    explicit CToolFileBlockReader(CWazaToolFile& file) : m_file(file) { file.ReadBlockBegin(&m_value); }
    ~CToolFileBlockReader() { m_file.ReadBlockEnd(); }
    CToolFileBlockReader(const CToolFileBlockReader&) = delete;

    bool IsPresent() const { return m_value != kBlockAbsent && !m_file.HasFailed(); }

private:
    CWazaToolFile& m_file;
    int m_value = 0;
};
