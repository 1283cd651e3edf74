#include "base/Sjis.h"

#include <gtest/gtest.h>

// "表" ends in the byte of '\', "ソ" too; "ア" holds an upper-case letter as its second byte.
TEST(Sjis, StepsOverSecondBytesThatLookLikeAscii)
{
    EXPECT_EQ(sjis::FindLastSeparator("Save\\表示"), 4u);
    EXPECT_EQ(sjis::FindLastSeparator("表示ソ"), std::string::npos);
    EXPECT_EQ(sjis::FileName("絵\\ソース/表.PNG"), "表.PNG");
    EXPECT_EQ(sjis::Extension("a.b\\表"), "");
    EXPECT_EQ(sjis::ToLower("アABC表"), "アabc表");
    EXPECT_EQ(sjis::CountChars("表a示"), 3u);
}

TEST(Sjis, HalfACharacterAtTheEndIsNotSteppedOver)
{
    const std::string cut("A\x83", 2);
    EXPECT_EQ(sjis::CharLength(cut, 1), 1u);
    EXPECT_EQ(sjis::CountChars(cut), 2u);
    EXPECT_EQ(sjis::Truncate("表示", 3), "表");
}
