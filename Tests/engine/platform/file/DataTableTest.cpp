/*
 * Takes tables from source text to bytes and back into Place rows, and checks which cells arrive,
 * which fall back to defaults and which input is refused. Columns are matched to the fields by
 * position and type, in the order that Fields() lists them. CIntTable is tested on bytes written
 * directly, since its rows have only a width found from the column types.
 */
#include "engine/platform/file/DataTable.h"

#include "engine/platform/file/IntTable.h"
#include "host/Text.h"
#include "sampledata/formats/Table.h"

#include <gtest/gtest.h>

namespace
{

enum class Kind : std::uint8_t
{
    Plain,
    Rare,
};

struct Place
{
    std::string name;
    std::int32_t price = 0;
    std::array<std::int32_t, 2> items{};
    Kind kind = Kind::Plain;

    template <class Columns>
    void Fields(Columns& columns)
    {
        columns(name, price, items, kind);
    }
};

std::vector<std::uint8_t> ToVector(const sampledata::Bytes& bytes)
{
    return {bytes.begin(), bytes.end()};
}

// Covers what a source may contain: a note, a blank line, an escaped line break, a hexadecimal
// number, both line endings and a row with fewer cells than the header.
const std::string g_source = host::ToUtf8("# 町の店\n"
                                          "name\tprice\titem\titem\tkind\n"
                                          "\n"
                                          "灯台\\n北\t-5\t0x10\t2\t1\r\n"
                                          "港\t7\n");

} // namespace

TEST(DataTable, RowsComeBackWithTheirFields)
{
    auto bytes = ToVector(sampledata::MakeTable<Place>(g_source));
    CFile file(bytes);
    DataTable<Place> places;
    ASSERT_TRUE(places.Read(file));
    ASSERT_EQ(places.GetCount(), 2);
    const Place* place = places.Find(0);
    EXPECT_EQ(place->name, "灯台\n北");
    EXPECT_EQ(place->price, -5);
    EXPECT_EQ(place->items, (std::array<std::int32_t, 2>{16, 2}));
    // The cell holds 1, which is the value of Rare.
    EXPECT_EQ(place->kind, Kind::Rare);
    EXPECT_EQ(places.Find(1)->name, "港");
    EXPECT_EQ(places.Find(1)->kind, Kind::Plain);
    EXPECT_EQ(places.Find(2), nullptr);
    EXPECT_EQ(places.Find(-1), nullptr);

    file.Rewind();
    Place record;
    ASSERT_TRUE(ReadTypedRecord(file, record));
    EXPECT_EQ(record.name, "灯台\n北");
}

TEST(DataTable, CutTablesAreRefused)
{
    auto bytes = ToVector(sampledata::MakeTable<Place>(g_source));
    // A refused table must not change the number of rows the caller already has, so this starts
    // with one and not with none.
    std::vector<Place> rows(1);
    for (const std::size_t size : {bytes.size() - 1, std::size_t{20}, std::size_t{3}})
    {
        auto cut = bytes;
        cut.resize(size);
        CFile file(cut);
        EXPECT_FALSE(ReadDataTable(file, rows)) << size;
    }
    EXPECT_EQ(rows.size(), 1u);
}

TEST(DataTable, AColumnFillsAFieldOfItsTypeOnly)
{
    // Uses EXPECT_TRUE, because ASSERT_TRUE returns without a value and cannot stand in a lambda
    // that returns rows.
    const auto read = [](const char* source) {
        auto bytes = ToVector(sampledata::MakeTable(host::ToUtf8(source)));
        CFile file(bytes);
        std::vector<Place> rows;
        EXPECT_TRUE(ReadDataTable(file, rows));
        return rows;
    };
    // Two columns for five: the fields without a column keep their defaults, and the second row
    // still starts where the first one ends.
    const auto missing = read("name\tprice\ntext\tint\n港\t5\n灯台\t6\n");
    ASSERT_EQ(missing.size(), 2u);
    EXPECT_EQ(missing[1].name, "灯台");
    EXPECT_EQ(missing[1].price, 6);
    EXPECT_EQ(missing[1].items[0], 0);

    // The header names match no field, yet the values arrive, so position and type decide. Price
    // is an int32 but the second column holds bytes, hence 0 and not 6. The last two columns have
    // no field and are passed over.
    const auto surplus = read("a\tb\tc\td\te\tf\tg\ntext\tbyte\tint\tint\tbyte\ttext\tint\n"
                              "港\t5\t1\t2\t1\tx\t9\n灯台\t6\t3\t4\t0\ty\t9\n");
    ASSERT_EQ(surplus.size(), 2u);
    EXPECT_EQ(surplus[1].name, "灯台");
    EXPECT_EQ(surplus[1].price, 0) << "a byte is no integer";
    EXPECT_EQ(surplus[1].items, (std::array<std::int32_t, 2>{3, 4}));
}

TEST(DataTable, SourcesWithMistakesNameTheLine)
{
    for (const char* row : {"a\tx", "a\t1\t2\t3\t4\t5", "a\t1\t2\t3\t256", "a\t99999999999"})
    {
        const std::string source = std::string("n\tp\ti\ti\tk\n") + row;
        EXPECT_THROW(
            try { sampledata::MakeTable<Place>(source); } catch (const std::runtime_error& error) {
                EXPECT_EQ(std::string(error.what()).substr(0, 7), "line 2:");
                throw;
            },
            std::runtime_error)
            << row;
    }
}

TEST(IntTable, OnlyIntegerColumnsHaveBytes)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    for (const int value : {3, 2, 1, 2, 10, 20, 30, 40})
        file.WriteInt(value);
    file.Rewind();
    CIntTable table;
    ASSERT_TRUE(table.Read(file));
    EXPECT_EQ(table.m_rows, (std::vector<std::vector<std::int32_t>>{{10, 20}, {30, 40}}));

    // Reading has left the position at the end, so this byte is appended. Nothing in the bytes
    // gives a number of rows: they run to the end, and a remainder is an error.
    file.WriteByte(1); // half a row
    file.Rewind();
    EXPECT_FALSE(table.Read(file));

    // No column has bytes: an empty table, not an endless one.
    bytes = {1, 0, 0, 0, 1, 0, 0, 0, 5, 5, 5, 5};
    file.OpenVector(bytes);
    EXPECT_TRUE(table.Read(file));
    EXPECT_TRUE(table.m_rows.empty());

    // A column count with all bits set, followed by a single type, is refused.
    bytes = {255, 255, 255, 255, 2, 0, 0, 0};
    file.OpenVector(bytes);
    EXPECT_FALSE(table.Read(file));
}
