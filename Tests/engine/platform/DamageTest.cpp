/*
 * Feeds damaged copies of valid data to the readers of property maps, tables, packed streams and
 * archives. Each test builds sound bytes with the matching writer and lets ReadDamaged hand the
 * variants to a reader. Some results are checked, but often it is enough that the reader comes
 * back from whatever it is given.
 */
#include "Damage.h"

#include "TempFolder.h"
#include "engine/platform/file/DataTable.h"
#include "engine/platform/file/Huffman.h"
#include "engine/platform/file/IntTable.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Slide.h"
#include "sampledata/formats/Archive.h"

#include <gtest/gtest.h>

namespace
{

using Bytes = std::vector<std::uint8_t>;

struct Row
{
    std::string text;
    std::int32_t number = 0;
    std::uint8_t byte = 0;

    // Lists the members in the order in which the Tables test writes them: a string, a number, a
    // byte.
    template <class Columns>
    void Fields(Columns& columns)
    {
        columns(text, number, byte);
    }
};

// Each map holds five children until the depth runs out, so depth 2 gives 1 + 5 + 25 = 31 maps.
// The binary values are 0 to 4 bytes long, which includes an empty one.
CMapData MakeMap(int depth)
{
    CMapData map(depth);
    for (int i = 0; i < 5; ++i)
    {
        const std::string name = "名前" + std::to_string(i);
        map.m_mapInt[name] = i;
        map.m_mapString[name] = "値";
        map.m_mapBinary[name] = Bytes(static_cast<std::size_t>(i), 1);
        if (depth > 0)
            map.m_mapChild[name] = MakeMap(depth - 1);
    }
    return map;
}

} // namespace

TEST(Damage, PropertyMaps)
{
    Bytes plain;
    CFile file(plain);
    MakeMap(2).Save(file);
    ReadDamaged(plain, [](Bytes bytes) {
        CFile damaged(bytes);
        CMapData map;
        // A map may load with wrong values, but a failed load must not leave numbers or children
        // behind.
        EXPECT_TRUE(map.Load(damaged) || (map.m_mapInt.empty() && map.m_mapChild.empty()));
    });

    Bytes block;
    CFile(block).WriteMapData(MakeMap(2));
    int accepted = 0;
    ReadDamaged(block, [&](Bytes bytes) {
        CFile damaged(bytes);
        CMapData map;
        // Unharmed copies and maps without numbers at the top are not counted as damage that
        // slipped through.
        if (bytes != block && damaged.ReadMapData(map) && !map.m_mapInt.empty())
            ++accepted;
    });
    // The checksum tells, unless only what follows the block was hit.
    EXPECT_LT(accepted, 60);
}

TEST(Damage, Tables)
{
    Bytes table;
    CFile file(table);
    for (const int value : {3, 1, 2, 3})
        file.WriteInt(value);
    for (int i = 0; i < 40; ++i)
    {
        file.WriteString("文字");
        file.WriteInt(i);
        file.WriteByte(7);
    }
    ReadDamaged(table, [](Bytes bytes) {
        CFile damaged(bytes);
        std::vector<Row> rows;
        ReadDataTable(damaged, rows);
        // The second reader must start on the same bytes, wherever the first one stopped.
        damaged.Rewind();
        CIntTable().Read(damaged);
    });
}

TEST(Damage, Decoders)
{
    std::string text;
    // The repeated word gives the packers something to shorten, while the changing squares keep
    // the text from being uniform.
    for (int i = 0; i < 300; ++i)
        text += "灯台 " + std::to_string(i * i);
    const std::size_t size = text.size() + 100;
    ReadDamaged(sampledata::PackSlide(text), [size](const std::string& packed) {
        Bytes bytes(size);
        CSlide().Decode(bytes, {reinterpret_cast<const std::uint8_t*>(packed.data()), packed.size()});
    });
    ReadDamaged(sampledata::PackHuffman(text), [size](const std::string& packed) {
        Bytes bytes(size);
        CHuffman().Decode(bytes, {reinterpret_cast<const std::uint8_t*>(packed.data()), packed.size()});
    });
}

TEST(Damage, Archives)
{
    const TempFolder folder;
    std::map<std::string, std::string> entries;
    for (int i = 0; i < 20; ++i)
        entries["entry" + std::to_string(i)] = std::string(static_cast<std::size_t>(i * 10), 'x') + "end";
    for (const PackMethod method : {PackMethod::Stored, PackMethod::Slide, PackMethod::Huffman, PackMethod::Zlib})
    {
        int opened = 0;
        ReadDamaged(
            sampledata::MakeArchive(entries, method),
            [&](const std::string& bytes) {
                // The pack lives only as long as one variant, as the next one overwrites the same
                // file.
                CPack pack;
                if (!pack.Open(folder.Write("a.pac", bytes)))
                    return;
                ++opened;
                for (const auto& [name, content] : entries)
                {
                    // Reading each entry that opens also runs the unpacking of the current method.
                    CFile file;
                    if (file.OpenFromPack(&pack, name))
                        file.GetString();
                }
            },
            1000);
        // Makes sure that for every method enough damaged archives get past opening to reach the
        // entries.
        EXPECT_GT(opened, 100);
    }
}
