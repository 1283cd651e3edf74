#pragma once

#include "engine/platform/file/File.h"

#include <array>
#include <cstdint>
#include <string>
#include <type_traits>
#include <vector>

class CPack;

// Typed tables (".dat"): u32 number of columns, u32 type of each, then the rows to the end of the file.
//
// A row is a record that names its fields once, in the order of the file:
//
//     struct Place
//     {
//         std::string name;
//         std::int32_t price = 0;
//         std::array<std::int32_t, 3> items{};
//
//         template <class Columns>
//         void Fields(Columns& columns) { columns(name, price, items); }
//     };
//
//     DataTable<Place> places;
//     if (!places.Load(g_contentPack, "Place.dat")) ...
//     if (const Place* place = places.Find(number)) ...
//
// Fields are std::string, std::int32_t, std::uint8_t, enums with those as their base, arrays of them and
// records with Fields() of their own. A column fills a field of its own type only: a value of another type
// and surplus columns are passed over, fields without a column stay 0 or empty. The same list serves whoever
// writes such files or compares them.
enum class ColumnType : std::uint32_t
{
    Text = 1,
    Int = 2,
    Byte = 3,
};

using ColumnTypes = std::vector<ColumnType>;

// The head of a table. Columns of other types than the three above take no bytes and fill nothing.
ColumnTypes ReadColumnTypes(CFile& file);

// Walks through the fields of a record and calls `visit(std::string&)`, `visit(std::int32_t&)` or
// `visit(std::uint8_t&)` for each column.
template <class Visit>
class ColumnWalk
{
public:
    explicit ColumnWalk(Visit visit) : m_visit(std::move(visit)) {}

    template <class... Field>
    void operator()(Field&... fields)
    {
        (Step(fields), ...);
    }

private:
    template <class Field>
    void Step(Field& field)
    {
        if constexpr (requires { field.Fields(*this); })
            field.Fields(*this);
        else if constexpr (std::is_enum_v<Field>)
            Convert<std::underlying_type_t<Field>>(field);
        else
            m_visit(field);
    }

    template <class T, std::size_t Count>
    void Step(std::array<T, Count>& fields)
    {
        for (T& field : fields)
            Step(field);
    }

    template <class Number, class Field>
    void Convert(Field& field)
    {
        Number number = static_cast<Number>(field);
        m_visit(number);
        field = static_cast<Field>(number);
    }

    Visit m_visit;
};

template <class Field>
inline constexpr ColumnType ColumnTypeOf = [] {
    static_assert(std::is_same_v<Field, std::string> || std::is_same_v<Field, std::int32_t> ||
                  std::is_same_v<Field, std::uint8_t>);
    return std::is_same_v<Field, std::string>    ? ColumnType::Text
           : std::is_same_v<Field, std::int32_t> ? ColumnType::Int
                                                 : ColumnType::Byte;
}();

template <class Row>
ColumnTypes GetColumnTypes()
{
    ColumnTypes types;
    ColumnWalk walk([&types]<class Field>(Field&) { types.push_back(ColumnTypeOf<Field>); });
    Row row;
    row.Fields(walk);
    return types;
}

// One record behind its column types, as "System.dat" holds it. False, and `record` is as it was, when the
// data are cut.
template <class Record>
bool ReadTypedRecord(CFile& file, Record& record);

// The table's rows; false, and `rows` is as it was, when the data are cut.
template <class Row>
bool ReadDataTable(CFile& file, std::vector<Row>& rows);

template <class Row>
class DataTable
{
public:
    // False, and the table is as it was, when the file is missing or damaged.
    bool Load(const CPack* pack, const std::string& name)
    {
        CFile file;
        return file.OpenFromPack(pack, name) && Read(file);
    }

    bool Read(CFile& file) { return ReadDataTable(file, m_rows); }

    // Null when there is no such row.
    const Row* Find(int index) const
    {
        return index >= 0 && static_cast<std::size_t>(index) < m_rows.size() ? &m_rows[index] : nullptr;
    }

    int GetCount() const { return static_cast<int>(m_rows.size()); }
    auto begin() const { return m_rows.begin(); }
    auto end() const { return m_rows.end(); }

private:
    std::vector<Row> m_rows;
};

// Reads past a value that has no field.
void SkipColumn(CFile& file, ColumnType type);

template <class Row>
void ReadColumns(CFile& file, const ColumnTypes& types, Row& row)
{
    std::size_t column = 0;
    ColumnWalk walk([&]<class Field>(Field& field) {
        if (column == types.size())
            return;
        const ColumnType type = types[column++];
        if (type != ColumnTypeOf<Field>)
            SkipColumn(file, type);
        else if constexpr (std::is_same_v<Field, std::string>)
            file.ReadString(field);
        else if constexpr (std::is_same_v<Field, std::int32_t>)
            field = file.ReadInt();
        else
            field = file.ReadByte();
    });
    row.Fields(walk);
    while (column < types.size())
        SkipColumn(file, types[column++]);
}

template <class Record>
bool ReadTypedRecord(CFile& file, Record& record)
{
    const ColumnTypes types = ReadColumnTypes(file);
    Record read{};
    ReadColumns(file, types, read);
    if (file.HasFailed())
        return false;
    record = std::move(read);
    return true;
}

template <class Row>
bool ReadDataTable(CFile& file, std::vector<Row>& rows)
{
    const ColumnTypes types = ReadColumnTypes(file);
    std::vector<Row> read;
    while (!types.empty() && !file.IsAtEnd() && !file.HasFailed())
        ReadColumns(file, types, read.emplace_back());
    if (file.HasFailed())
        return false;
    rows = std::move(read);
    return true;
}
