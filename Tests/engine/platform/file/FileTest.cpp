/*
 * Exercises CFile over its sources: a vector, a file on disk, plain memory and the resources of
 * the program. Most tests write values or a compressed block, go back to the start and read them
 * again, checking the position and the failure flag along with the values. A compressed block is a
 * 4-byte size, a 4-byte packed size and a zlib stream. Damaged and cut blocks are made by changing
 * those bytes in place.
 */
#include "engine/platform/file/File.h"

#include "TempFolder.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Resource.h"

#include <gtest/gtest.h>

namespace
{

using Bytes = std::vector<std::uint8_t>;

Bytes MakeBlock(const Bytes& data)
{
    Bytes bytes;
    CFile(bytes).WriteCompressed(data.data(), static_cast<std::uint32_t>(data.size()));
    return bytes;
}

} // namespace

TEST(File, ValuesAndTextsComeBack)
{
    const TempFolder folder;
    const std::string path = folder / "values";
    Bytes bytes;
    // One writer and one checker serve both the vector and the disk, so the two sources must agree
    // byte for byte in what they give back.
    const auto write = [](CFile& file) {
        file.WriteBool(true);
        file.WriteByte(200);
        file.WriteShort(-2);
        file.WriteWord(65000);
        file.WriteInt(-100000);
        file.WriteDword(0xFFFFFFFF);
        file.WriteFloat(0.5f);
        file.WriteDouble(-0.25);
        file.WriteString("表示");
        file.WriteString("");
        file.WriteString(std::string(1000, 'x'));
        file.WriteString("終わり");
    };
    const auto check = [](CFile& file) {
        EXPECT_TRUE(file.ReadBool());
        EXPECT_EQ(file.ReadByte(), 200);
        EXPECT_EQ(file.ReadShort(), -2);
        EXPECT_EQ(file.ReadWord(), 65000);
        EXPECT_EQ(file.ReadInt(), -100000);
        EXPECT_EQ(file.ReadDword(), 0xFFFFFFFF);
        EXPECT_EQ(file.ReadFloat(), 0.5f);
        EXPECT_EQ(file.ReadDouble(), -0.25);
        EXPECT_EQ(file.GetString(), "表示");
        EXPECT_EQ(file.GetString(), "");
        // 1000 characters and the zero that ends them.
        EXPECT_EQ(file.SkipString(), 1001u);
        char small[4];
        // Three bytes fit beside the ending zero: one two-byte character and half of the next. The
        // half is dropped, and the rest of the text is still consumed, so the file is at its end.
        EXPECT_EQ(file.ReadCString(small), 2u);
        EXPECT_STREQ(small, "終");
        EXPECT_TRUE(file.IsAtEnd());
        EXPECT_FALSE(file.HasFailed());
        // Reading past the end gives 0 and sets the flag, so the flag must be checked as clear
        // before this.
        EXPECT_EQ(file.ReadInt(), 0);
        EXPECT_TRUE(file.HasFailed());
    };

    CFile vector(bytes);
    write(vector);
    vector.Rewind();
    check(vector);

    CFile disk;
    ASSERT_TRUE(disk.Open(path, host::OpenMode::Write));
    write(disk);
    // Closed before it is opened for reading, so that what was written is on disk.
    EXPECT_TRUE(disk.Close());
    ASSERT_TRUE(disk.Open(path));
    EXPECT_EQ(disk.GetSize(), bytes.size());
    check(disk);
    EXPECT_GT(disk.GetLastWriteTime().year, 2000);

    // What is open for reading takes nothing.
    disk.Rewind();
    EXPECT_EQ(disk.Write("x", 1), 0u);
}

TEST(File, ATextWithoutEndGivesWhatIsThere)
{
    CFile file;
    const Bytes bytes{'a', 'b'};
    file.OpenMemory(bytes);
    EXPECT_EQ(file.GetString(), "ab");
    EXPECT_TRUE(file.HasFailed());
}

TEST(File, SeeksStayInsideTheSource)
{
    Bytes bytes{1, 2, 3};
    CFile file(bytes);
    // Places outside the source are moved to its nearest end: -5 becomes 0, and 100 becomes 3,
    // where the next write appends.
    file.Seek(-5, CFile::Origin::Current);
    EXPECT_EQ(file.GetPosition(), 0u);
    file.Seek(-1, CFile::Origin::End);
    EXPECT_EQ(file.ReadByte(), 3);
    file.Seek(100, CFile::Origin::Start);
    EXPECT_EQ(file.GetPosition(), 3u);
    file.WriteByte(4);
    EXPECT_EQ(bytes, (Bytes{1, 2, 3, 4}));
    EXPECT_FALSE(CFile().SetPosition(0));
}

TEST(File, ACountMustFit)
{
    Bytes bytes{2, 0, 0, 0, 9, 9, 9, 9};
    CFile file(bytes);
    // A count of 2 with at least 2 bytes each needs the 4 bytes that are left. With 3 bytes each
    // it would need 6, so the count is refused and read as 0.
    EXPECT_EQ(file.ReadCount(2), 2u);
    file.Rewind();
    EXPECT_EQ(file.ReadCount(3), 0u);
    EXPECT_TRUE(file.HasFailed());
}

TEST(File, CompressedBlocks)
{
    for (std::size_t size : {1, 2, 7, 8, 100, 70000})
    {
        const Bytes data(size, 'a');
        Bytes bytes = MakeBlock(data);
        // A marker behind the block. Reading it shows that the position is exactly after the
        // block, whether it was unpacked or skipped.
        bytes.push_back(42);
        CFile file(bytes);
        Bytes read(size);
        EXPECT_TRUE(file.ReadCompressed(read.data(), static_cast<std::uint32_t>(size)));
        EXPECT_EQ(read, data);
        EXPECT_EQ(file.ReadByte(), 42);

        file.Rewind();
        EXPECT_TRUE(file.SkipCompressed());
        EXPECT_EQ(file.ReadByte(), 42);
    }
}

TEST(File, ABlockOfAnotherSize)
{
    Bytes bytes = MakeBlock({1, 2, 3, 4, 5, 6, 7, 8, 9});
    bytes.push_back(42);
    CFile file(bytes);

    Bytes longer(11, 7);
    // Sizes must be equal unless the last argument is false. Even when refused, the block is
    // passed over and the destination keeps its 7s.
    EXPECT_FALSE(file.ReadCompressed(longer.data(), 11));
    EXPECT_EQ(longer, Bytes(11, 7));
    EXPECT_EQ(file.ReadByte(), 42);

    file.Rewind();
    // Nine bytes arrive and the last two places stay as they were.
    EXPECT_TRUE(file.ReadCompressed(longer.data(), 11, false));
    EXPECT_EQ(longer, (Bytes{1, 2, 3, 4, 5, 6, 7, 8, 9, 7, 7}));

    file.Rewind();
    Bytes shorter(4, 0);
    EXPECT_TRUE(file.ReadCompressed(shorter.data(), 4, false));
    EXPECT_EQ(shorter, (Bytes{1, 2, 3, 4}));
    EXPECT_EQ(file.ReadByte(), 42);

    file.Rewind();
    std::vector<std::uint16_t> pairs;
    // Nine bytes make four whole pairs, low byte first, and the odd byte is left out.
    EXPECT_TRUE(file.ReadCompressedVector(pairs));
    EXPECT_EQ(pairs, (std::vector<std::uint16_t>{0x0201, 0x0403, 0x0605, 0x0807}));
}

TEST(File, AnEmptyBlockLeavesTheDestination)
{
    Bytes bytes = MakeBlock({});
    // An empty block is only its size, with no packed size or stream after it.
    EXPECT_EQ(bytes, Bytes(4, 0));
    CFile file(bytes);
    int value = 5;
    EXPECT_TRUE(file.ReadCompressed(&value, sizeof value));
    EXPECT_EQ(value, 5);

    file.Rewind();
    CMapData map(3);
    map.m_mapInt["a"] = 1;
    // Nothing is unpacked here, but the map is still emptied and its id set to 0.
    EXPECT_TRUE(file.ReadMapData(map));
    EXPECT_EQ(map.m_nId, 0);
    EXPECT_TRUE(map.m_mapInt.empty());
}

// Blocks below 8 bytes were once cut to twice their size.
TEST(File, OldShortBlocksAreCutButGood)
{
    Bytes bytes = MakeBlock({1, 2, 3, 4});
    // Eight bytes of header and twice the 4 bytes of data. The end of the stream is lost, so the
    // packed size is set to the 8 bytes that remain.
    bytes.resize(8 + 8);
    bytes[4] = 8;
    CFile file(bytes);
    std::uint32_t value = 0;
    EXPECT_TRUE(file.ReadCompressed(&value, sizeof value));
    EXPECT_EQ(value, 0x04030201u);
}

TEST(File, DamagedBlocksAreRefused)
{
    const Bytes good = MakeBlock(Bytes(5000, 'x'));
    // The size 5000 is 0x1388, stored low byte first. With 0xFF in its third byte it becomes
    // 16716680, and with 1 in its first byte 4865. The 1 at place 6 adds 65536 to the packed size.
    const struct
    {
        const char* what;
        std::size_t place;
        std::uint8_t value;
    } cases[] = {
        {"more bytes than zlib can make of it", 2, 0xFF},
        {"a packed size beyond the file", 6, 1},
        {"another size than announced", 0, 1},
        {"a broken zlib stream", 12, 0x55},
        {"a wrong checksum", good.size() - 1, 0x55},
    };
    for (const auto& c : cases)
    {
        Bytes bytes = good;
        bytes[c.place] = c.value;
        CFile file(bytes);
        Bytes read(5000, 7);
        EXPECT_FALSE(file.ReadCompressed(read.data(), 5000, false)) << c.what;
        EXPECT_TRUE(file.HasFailed());
        // A failure must not leave half-unpacked data with the caller.
        EXPECT_EQ(read, Bytes(5000, 7)) << c.what;
    }
}

TEST(File, ResourcesOfTheProgram)
{
    static constexpr std::uint8_t kPicture[] = {7, 8};
    static const RegisterResource registered(2, 114, kPicture);
    CFile file;
    EXPECT_FALSE(file.OpenResource(2, 115));
    EXPECT_FALSE(file.IsOpen());
    ASSERT_TRUE(file.OpenResource(2, 114));
    EXPECT_EQ(file.ReadWord(), 0x0807);
}
