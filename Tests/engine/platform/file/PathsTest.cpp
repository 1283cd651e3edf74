/*
 * Pins how paths are cut and joined, with names whose bytes could pass for separators: in
 * Shift-JIS the second byte of 表 is 0x5C, the backslash.
 */
#include "engine/platform/file/Paths.h"

#include <gtest/gtest.h>

TEST(Paths, ReplacesExtensions)
{
    EXPECT_EQ(ReplaceExtension("表示.txt", "bin"), "表示.bin");
    EXPECT_EQ(ReplaceExtension("表示", "bin"), "表示.bin");
    EXPECT_EQ(ReplaceExtension("a.b.txt", ""), "a.b");
    // The last dot counts even inside a folder's name.
    EXPECT_EQ(ReplaceExtension("a.b\\c", "bin"), "a.bin");
}

TEST(Paths, CutsAndAddsSeparators)
{
    EXPECT_EQ(GetFolderOf("C:\\ゲーム\\表"), "C:\\ゲーム");
    EXPECT_EQ(GetFolderOf("\\game"), "\\game");
    EXPECT_EQ(GetFolderOf("表示"), "表示");
    EXPECT_EQ(WithSeparator("a\\"), "a\\");
    EXPECT_EQ(WithSeparator("a/"), "a/");
    EXPECT_EQ(WithSeparator("予定表"), "予定表\\"); // its last byte is no separator
}
