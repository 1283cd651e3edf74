/*
 * Looks up numbers by name in hand-made settings blocks of both byte orders, and in one block cut
 * short at each length.
 */
#include "host/window/DesktopSettings.h"

#include <gtest/gtest.h>

TEST(DesktopSettings, FindsANumberBehindTextsAndColors)
{
    using namespace std::string_view_literals;
    // The sv suffix keeps the full length; a view made from a plain literal would end at the first
    // zero byte.
    constexpr std::string_view little = "\0\0\0\0\1\0\0\0\3\0\0\0"sv
                                        "\1\0\x0D\0Net/ThemeName\0\0\0\7\0\0\0\6\0\0\0Breeze\0\0"sv
                                        "\2\0\4\0Tint\0\0\0\0\1\2\3\4\5\6\7\x08"sv
                                        "\0\0\x13\0Net/DoubleClickTime\0\0\0\0\0\x90\1\0\0"sv;
    EXPECT_EQ(host::FindDesktopSetting(little, "Net/DoubleClickTime"), 400);
    // The name exists, but it holds a text, so no number comes back.
    EXPECT_EQ(host::FindDesktopSetting(little, "Net/ThemeName"), std::nullopt);
    constexpr std::string_view big = "\1\0\0\0\0\0\0\1\0\0\0\1"sv
                                     "\0\0\0\4Time\0\0\0\0\0\0\1\x2C"sv;
    EXPECT_EQ(host::FindDesktopSetting(big, "Time"), 300);
    for (std::size_t length = 0; length < little.size(); ++length) // cut anywhere
        host::FindDesktopSetting(little.substr(0, length), "Nothing");
}
