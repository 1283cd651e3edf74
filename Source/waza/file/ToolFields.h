#pragma once

#include "base/Geometry.h"
#include "waza/file/WazaToolFile.h"

#include <array>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

struct CTerm;
struct CTermChange;
class SubEvents;

// A record of the master data names its fields once, in the order of the file:
//
//     struct CWazaTurn
//     {
//         static constexpr const char* kTag = "Source\\waza\\CWazaTurn";
//         int number = 0;
//         int loopCount = 0;
//
//         void Fields(ToolFields& f) { f("番号", number); f("ループ数", loopCount); }
//     };
//
//     SaveRecord(file, turn);
//     LoadRecord(file, turn);
//
// The list serves reading and writing in both forms, and tools that look for a field by its label. The type of a
// member is its type in the file: int, std::uint32_t, std::uint16_t, bool, double, Point, an enum over one of them,
// a std::array of them, or std::string.
class ToolFields
{
public:
    virtual ~ToolFields() = default;

    virtual bool IsReading() const = 0;
    virtual bool HasFailed() const = 0;
    virtual void SetFailed() = 0; // for a value that makes the rest unreadable

    template <class Number>
    void operator()(const char* label, Number& value)
    {
        Numbers(label, TypeOf<Number>(), &value, 1);
    }

    template <class Number, std::size_t Count>
    void operator()(const char* label, std::array<Number, Count>& values)
    {
        Numbers(label, TypeOf<Number>(), values.data(), Count);
    }

    void operator()(const char* label, std::string& text) { Text(label, text); }

    // Another record, as a block of its own.
    template <class Record>
    void operator()(Record& record)
    {
        Block(Record::kTag, [&] { record.Fields(*this); });
    }

    // Records that tools know as a whole. The name is not in the file.
    virtual void Term(const char* name, CTerm& term);
    virtual void TermList(CTermChange& list);
    virtual void Slots(SubEvents& slots);

    // Single values that read as 0 at the end of the data, and where the text is no number.
    virtual void Lenient(const char* label, int& value) = 0;
    virtual void Lenient(const char* label, std::uint32_t& value) = 0;
    virtual void Lenient(const char* label, std::uint8_t& value) = 0;
    virtual void Lenient(const char* label, float& value) = 0;

    template <class Enum>
    requires std::is_enum_v<Enum>
    void Lenient(const char* label, Enum& value)
    {
        auto number = static_cast<std::underlying_type_t<Enum>>(value);
        Lenient(label, number);
        if (value != static_cast<Enum>(number))
            value = static_cast<Enum>(number);
    }

    // The header of a table record; false when no fields follow.
    virtual bool RecordHeader(int saveIndex) = 0;

    // How many records follow: `size` is written; a count that is read must fit into the rest of the file.
    int Count(const char* label, std::size_t size, int smallestRecordBytes);
    int LenientCount(const char* label, std::size_t size, int smallestRecordBytes);

    // Calls `each` for every item, or for `count` new ones at the end of the list. Only what was read whole stays.
    template <class Item, class Each>
    void Items(std::vector<Item>& items, int count, Each each);

    // A count and as many records.
    template <class Record>
    void List(const char* label, std::vector<Record>& records, int smallestRecordBytes)
    {
        Items(records, Count(label, records.size(), smallestRecordBytes), [this](Record& record) { (*this)(record); });
    }

    // A count, and as many ints under a label of their own.
    void IntList(const char* countLabel, const char* label, std::vector<int>& values);

    // A record that may be missing, behind a present flag in a section of its own.
    template <class Record>
    void Optional(std::optional<Record>& record);

    template <class Body>
    void Block(const char* tag, Body body)
    {
        if (BeginBlock(tag))
            body();
        EndBlock();
    }

    // Layout of the text form.
    virtual void BeginSection() {}
    virtual void EndSection() {}
    virtual void NextLine() {}

    // For a field that goes through a copy: keeps what was read, and leaves a record that is being saved alone.
    template <class Value>
    void Store(Value& field, const Value& value) const
    {
        if (IsReading())
            field = value;
    }

    virtual void Numbers(const char* label, ToolType type, void* elements, std::size_t count) = 0;

protected:
    virtual void Text(const char* label, std::string& text) = 0;
    virtual bool BeginBlock(const char* tag) = 0; // false when it holds no fields
    virtual void EndBlock() = 0;
    virtual int CheckCount(int count, int /*smallestRecordBytes*/) { return count; }

private:
    template <class Number>
    static constexpr ToolType TypeOf()
    {
        if constexpr (std::is_enum_v<Number>)
            return TypeOf<std::underlying_type_t<Number>>();
        else if constexpr (std::is_same_v<Number, std::uint32_t>)
            return ToolType::Long;
        else if constexpr (std::is_same_v<Number, std::uint16_t>)
            return ToolType::Short;
        else if constexpr (std::is_same_v<Number, bool>)
            return ToolType::Bool;
        else if constexpr (std::is_same_v<Number, double>)
            return ToolType::Double;
        else if constexpr (std::is_same_v<Number, Point>)
            return ToolType::Pair;
        else
        {
            static_assert(std::is_same_v<Number, int>, "no type of the tool file");
            return ToolType::Int;
        }
    }
};

// Fills the fields of a list from a file.
class FieldReader : public ToolFields
{
public:
    explicit FieldReader(CWazaToolFile& file) : m_file(file) {}

    bool IsReading() const override { return true; }
    bool HasFailed() const override { return m_file.HasFailed(); }
    void SetFailed() override { m_file.SetFailed(); }
    void Lenient(const char*, int& value) override { value = m_file.ReadInt(); }
    void Lenient(const char*, std::uint32_t& value) override { value = m_file.ReadUInt(); }
    void Lenient(const char*, std::uint8_t& value) override { value = m_file.ReadByte(); }
    void Lenient(const char*, float& value) override { value = m_file.ReadFloat(); }
    using ToolFields::Lenient;
    bool RecordHeader(int) override { return m_file.ReadInt() != 0; }
    void Numbers(const char* label, ToolType type, void* elements, std::size_t count) override;

protected:
    void Text(const char*, std::string& text) override { m_file.ReadString(text); }
    bool BeginBlock(const char* tag) override;
    void EndBlock() override { m_file.ReadBlockEnd(); }
    int CheckCount(int count, int smallestRecordBytes) override;

private:
    CWazaToolFile& m_file;
};

// Writes the fields of a list to a file, and changes none.
class FieldWriter : public ToolFields
{
public:
    explicit FieldWriter(CWazaToolFile& file) : m_file(file) {}

    bool IsReading() const override { return false; }
    bool HasFailed() const override { return m_file.HasFailed(); }
    void SetFailed() override { m_file.SetFailed(); }
    void Term(const char* name, CTerm& term) override;
    void Lenient(const char* label, int& value) override { m_file.WriteInt(label, value); }
    void Lenient(const char* label, std::uint32_t& value) override { m_file.WriteUInt(label, value); }
    void Lenient(const char* label, std::uint8_t& value) override { m_file.WriteByte(label, value); }
    void Lenient(const char* label, float& value) override { m_file.WriteFloat(label, value); }
    using ToolFields::Lenient;
    bool RecordHeader(int saveIndex) override { return WriteRebuildFlag(m_file, saveIndex); }
    void BeginSection() override { m_file.BeginSection(); }
    void EndSection() override { m_file.EndSection(); }
    void NextLine() override { m_file.NextLine(); }
    void Numbers(const char* label, ToolType type, void* elements, std::size_t count) override;

protected:
    void Text(const char* label, std::string& text) override { m_file.WriteString(label, text); }
    bool BeginBlock(const char* tag) override;
    void EndBlock() override { m_file.EndBlock(); }

private:
    CWazaToolFile& m_file;
};

// False when the file has failed.
template <class Record>
bool LoadRecord(CWazaToolFile& file, Record& record)
{
    FieldReader reader(file);
    reader(record);
    return !file.HasFailed();
}

template <class Record>
void SaveRecord(CWazaToolFile& file, const Record& record)
{
    FieldWriter writer(file);
    writer(const_cast<Record&>(record));
}

template <class Item, class Each>
void ToolFields::Items(std::vector<Item>& items, int count, Each each)
{
    if (!IsReading())
    {
        for (Item& item : items)
            each(item);
        return;
    }
    for (int i = 0; i < count && !HasFailed(); ++i)
    {
        each(items.emplace_back());
        if (HasFailed())
            items.pop_back();
    }
}

template <class Record>
void ToolFields::Optional(std::optional<Record>& record)
{
    BeginSection();
    int isPresent = record.has_value();
    (*this)("フラグ", isPresent);
    if (IsReading() && !isPresent)
        record.reset();
    else if (isPresent)
        (*this)(record ? *record : record.emplace());
    NextLine();
    EndSection();
}
