/*
 * Saves nested CMapData to bytes and loads it back, then tests the limits of the format with cut
 * and endlessly nested bytes. A map is stored as its id, then the integers, texts, byte lists and
 * children, each group led by a count and each entry by its name. Loading replaces what the map
 * held. The helpers Save() and Load() work on plain vectors, so tests can cut the bytes between
 * the two.
 */
#include "engine/platform/file/MapData.h"

#include "engine/platform/file/File.h"
#include "host/Text.h"
#include "sampledata/formats/MapData.h"

#include <gtest/gtest.h>
#include <set>

namespace
{

using Bytes = std::vector<std::uint8_t>;

Bytes Save(const CMapData& map)
{
    Bytes bytes;
    CFile file(bytes);
    map.Save(file);
    return bytes;
}

// Takes its bytes by value, because CFile needs a vector that it may change.
bool Load(CMapData& map, Bytes bytes)
{
    CFile file(bytes);
    return map.Load(file);
}

// X座標 appears as a number and as a text, since each type has names of its own. The last line comes
// after deeper maps and belongs to 一 again by its indentation.
const char* const g_source = "id 7\n"
                             "int X座標 = -120\n"
                             "text X座標 = 灯台 = 1\n"
                             "bytes 空 =\n"
                             "bytes 既読 = 00 01 ff\n"
                             "map 一\n"
                             "  id 1\n"
                             "  map 二\n"
                             "    id 2\n"
                             "    map 三\n"
                             "      id 3\n"
                             "      int 深さ = 3\n"
                             "  int 戻り = 1\n";

} // namespace

TEST(MapData, ThreeLevelsComeBack)
{
    const CMapData source = sampledata::MakeMapData(host::ToUtf8(g_source));
    Bytes bytes;
    CFile file(bytes);
    ASSERT_TRUE(file.WriteMapData(source));

    // Filled beforehand to show that old entries and the old id do not survive loading.
    CMapData map(9);
    map.m_mapInt["古い"] = 1;
    map.m_mapChild["古い"];
    file.Rewind();
    ASSERT_TRUE(file.ReadMapData(map));
    EXPECT_EQ(map.m_nId, 7);
    EXPECT_EQ(map.m_mapInt.size(), 1u);
    EXPECT_EQ(map.GetInt("X座標"), -120);
    EXPECT_EQ(map.GetString("X座標"), "灯台 = 1");
    EXPECT_EQ(*map.FindBinary("既読"), (Bytes{0, 1, 0xFF}));
    // A list without bytes is found, unlike a missing one, which gives null.
    EXPECT_TRUE(map.FindBinary("空")->empty());
    ASSERT_EQ(map.m_mapChild.size(), 1u);

    const CMapData& first = map.m_mapChild["一"];
    EXPECT_EQ(first.GetInt("戻り"), 1);
    const CMapData* third = first.FindChild("二")->FindChild("三");
    ASSERT_TRUE(third);
    EXPECT_EQ(third->m_nId, 3);
    EXPECT_EQ(third->GetInt("深さ"), 3);
}

TEST(MapData, LookingUpDoesNotInsert)
{
    const CMapData map;
    EXPECT_EQ(map.GetInt("ない"), 0);
    EXPECT_EQ(map.GetInt("ない", 5), 5);
    EXPECT_EQ(map.GetString("ない"), "");
    EXPECT_EQ(map.FindBinary("ない"), nullptr);
    EXPECT_EQ(map.FindChild("ない"), nullptr);
}

TEST(MapData, AnEmptyMapIsFiveNumbers)
{
    // The id and four counts of zero, 4 bytes each.
    Bytes expected(20, 0);
    expected[0] = 7;
    EXPECT_EQ(Save(CMapData(7)), expected);
}

// A file may end where a count would begin, and nowhere else.
TEST(MapData, ACutMapIsRefused)
{
    CMapData map(1);
    map.m_mapInt["数"] = 2;
    map.m_mapString["文"] = "字";
    map.m_mapBinary["列"] = {1, 2};
    const Bytes bytes = Save(map);
    // After the id at 4, the integers take 4 + 3 + 4 bytes (count, name with its zero, value) and
    // end at 15. The text takes 4 + 3 + 3, to 25, the list 4 + 3 + 4 + 2, to 38, and the count of
    // children ends at 42.
    const std::set<std::size_t> good = {0, 4, 15, 25, 38, 42};
    ASSERT_EQ(bytes.size(), 42u);
    for (std::size_t size = 0; size <= bytes.size(); ++size)
    {
        CMapData read;
        const bool loaded = Load(read, Bytes(bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(size)));
        EXPECT_EQ(loaded, good.contains(size)) << size;
        // Holds even when the cut comes after the integers were complete.
        EXPECT_TRUE(loaded || read.m_mapInt.empty());
    }
}

TEST(MapData, EndlessNestingIsRefused)
{
    CMapData map;
    // Wrapping 98 times makes 99 levels, which still load.
    for (int i = 0; i < 98; ++i)
    {
        CMapData outer;
        outer.m_mapChild["子"] = std::move(map);
        map = std::move(outer);
    }
    CMapData read;
    EXPECT_TRUE(Load(read, Save(map)));

    // Each level announces another child.
    Bytes endless;
    CFile file(endless);
    for (int i = 0; i < 100000; ++i)
    {
        // The id, three empty groups and one child, whose empty name follows.
        for (const int value : {0, 0, 0, 0, 1})
            file.WriteInt(value);
        file.WriteString("");
    }
    EXPECT_FALSE(Load(read, endless));
}
