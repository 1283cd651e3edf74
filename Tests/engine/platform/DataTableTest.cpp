/*
 * Checks tables of typed rows by a round trip: text becomes bytes through MakeTable, a CFile over
 * those bytes feeds the reader, and the rows are compared with the text. Place is the row type on
 * both sides, and its Fields() gives the order and the types of the columns. Integer tables are
 * read the same way, but from bytes laid out by hand. Cut, mismatched and malformed input is fed
 * in as well.
 */
#include "engine/platform/DataTable.h"

#include "engine/platform/IntTable.h"
#include "host/Text.h"
#include "sampledata/Table.h"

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
        // The order here is the order of the columns. The array takes two of them, so a row has
        // five columns for four fields.
        columns(name, price, items, kind);
    }
};

std::vector<std::uint8_t> ToVector(const sampledata::Bytes& bytes)
{
    return {bytes.begin(), bytes.end()};
}

// The note and the blank line give no rows. The last row stops after the price, so its other
// fields keep their defaults.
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
    EXPECT_EQ(place->kind, Kind::Rare);
    EXPECT_EQ(places.Find(1)->name, "港");
    EXPECT_EQ(places.Find(1)->kind, Kind::Plain);
    EXPECT_EQ(places.Find(2), nullptr);
    EXPECT_EQ(places.Find(-1), nullptr);

    // The same bytes from the start again: a single record is the first row, not the header before
    // it.
    file.Rewind();
    Place record;
    ASSERT_TRUE(ReadTypedRecord(file, record));
    EXPECT_EQ(record.name, "灯台\n北");
}

TEST(DataTable, CutRowsAreRefused)
{
    auto bytes = ToVector(sampledata::MakeTable<Place>(g_source));
    // One row beforehand, a count that neither an empty result nor the two rows of the source
    // would leave. It must still be one after each refusal.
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

// Tables of older and newer games: too few columns, too many, and some of another type.
TEST(DataTable, AColumnFillsOnlyAFieldOfItsType)
{
    // Price meets a text and the second item a byte, so both stay 0, while the byte in the fifth
    // column fits Kind. The two surplus columns must still be skipped, or the second row would
    // start in the wrong place.
    auto bytes = ToVector(sampledata::MakeTable(host::ToUtf8("name\tprice\titem\titem\tkind\tmore\tmore\n"
                                                             "text\ttext\tint\tbyte\tbyte\ttext\tint\n"
                                                             "港\t高い\t3\t4\t1\tx\t5\n"
                                                             "灯台\t安い\t6\t7\t0\ty\t8\n")));
    CFile file(bytes);
    std::vector<Place> rows;
    ASSERT_TRUE(ReadDataTable(file, rows));
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0].price, 0);
    EXPECT_EQ(rows[0].items, (std::array<std::int32_t, 2>{3, 0}));
    EXPECT_EQ(rows[0].kind, Kind::Rare);
    EXPECT_EQ(rows[1].name, "灯台");

    bytes = ToVector(sampledata::MakeTable(host::ToUtf8("name\ntext\n港\n灯台\n")));
    file.OpenVector(bytes);
    ASSERT_TRUE(ReadDataTable(file, rows));
    EXPECT_EQ(rows[1].name, "灯台");
    EXPECT_EQ(rows[1].price, 0);
}

TEST(DataTable, SourcesWithMistakesNameTheLine)
{
    // In turn: no number, six cells for five columns, 256 in a byte, and a number beyond 32 bits.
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
    // Three columns of the types 2, 1 and 2, then the values. Type 1 takes no bytes, so each row
    // has two numbers and four values make two rows.
    for (const int value : {3, 2, 1, 2, 10, 20, 30, 40})
        file.WriteInt(value);
    file.Rewind();
    CIntTable table;
    ASSERT_TRUE(table.Read(file));
    EXPECT_EQ(table.m_rows, (std::vector<std::vector<std::int32_t>>{{10, 20}, {30, 40}}));

    file.WriteByte(1); // half a row
    file.Rewind();
    EXPECT_FALSE(table.Read(file));

    // No column has bytes: an empty table, not an endless one.
    bytes = {1, 0, 0, 0, 1, 0, 0, 0, 5, 5, 5, 5};
    file.OpenVector(bytes);
    EXPECT_TRUE(table.Read(file));
    EXPECT_TRUE(table.m_rows.empty());

    bytes = {255, 255, 255, 255, 2, 0, 0, 0};
    file.OpenVector(bytes);
    EXPECT_FALSE(table.Read(file));
}
