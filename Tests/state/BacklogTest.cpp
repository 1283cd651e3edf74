/*
 * Checks how the backlog drops old lines, cuts long texts and comes back from its packed form. The
 * limit is g_settings.backlogSize, which the fixture sets to 3. Both globals are put back after
 * each test.
 */
#include "state/Backlog.h"

#include "engine/platform/file/File.h"
#include "state/Settings.h"

#include <gtest/gtest.h>

namespace
{

class BacklogTest : public testing::Test
{
protected:
    BacklogTest() { g_settings.backlogSize = 3; }
    ~BacklogTest() override
    {
        ClearBacklog();
        g_settings = {};
    }
};

TEST_F(BacklogTest, KeepsTheNewestLines)
{
    // The empty text is not kept, so four lines meet a limit of 3 and "one" falls out.
    for (const char* text : {"one", "two", "", "three", "four"})
        AddBacklogEntry(1, 2, {3, 4}, text);
    ASSERT_EQ(g_backlog.size(), 3u);
    EXPECT_STREQ(g_backlog.front().text, "two");
    EXPECT_STREQ(g_backlog.back().text, "four");
    g_settings.backlogSize = 1;
    // One added line is enough to bring three old ones down to the new limit.
    AddBacklogEntry(1, 2, {3, 4}, "five");
    EXPECT_EQ(g_backlog.size(), 1u);
}

TEST_F(BacklogTest, CutsLongTextsBetweenCharacters)
{
    std::string text = "a";
    while (text.size() < 1100)
        text += "灯";
    // The character takes two bytes here: 1 + 511 * 2 = 1023 bytes fit exactly. Without the
    // leading letter, 511 characters make 1022, and half of the next one must not follow.
    AddBacklogEntry(-1, -1, {}, text);
    EXPECT_EQ(std::string(g_backlog.back().text), text.substr(0, 1023));
    AddBacklogEntry(-1, -1, {}, text.substr(1));
    EXPECT_EQ(std::string(g_backlog.back().text), text.substr(1, 1022));
}

TEST_F(BacklogTest, ComesBackFromAFile)
{
    AddBacklogEntry(1, 2, {3, 4}, "灯台");
    const CPackedBlock block = PackBacklog(g_backlog);
    const std::span<const std::uint8_t> bytes = block;
    CFile file;
    file.OpenMemory(bytes);
    BacklogRecords read;
    ASSERT_TRUE(ReadBacklog(file, read));
    ASSERT_EQ(read.size(), 1u);
    EXPECT_EQ(read[0].character, 1);
    EXPECT_EQ(read[0].jumpCounter, 4);
    EXPECT_STREQ(read[0].text, "灯台");

    CFile damaged;
    // Half a block must be refused, and the records read before must stay.
    damaged.OpenMemory(bytes.first(bytes.size() / 2));
    EXPECT_FALSE(ReadBacklog(damaged, read));
    EXPECT_EQ(read.size(), 1u);
}

} // namespace
