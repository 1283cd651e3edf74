#include "host/Glyphs.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <numeric>

using host::GlyphFont;
using host::GlyphPicture;

namespace
{

constexpr unsigned HiraganaA = 0x82A0;
constexpr unsigned FullWidthSpace = 0x8140;

int Ink(const GlyphPicture& picture)
{
    return std::accumulate(picture.coverage.begin(), picture.coverage.end(), 0);
}

} // namespace

TEST(Glyphs, ListsInstalledFamilies)
{
    const std::vector<host::FontFamily> families = host::GetFontFamilies();
    const auto gothic = std::ranges::find(families, "IPAゴシック", &host::FontFamily::name);
    ASSERT_NE(gothic, families.end());
    EXPECT_TRUE(gothic->japanese);
    EXPECT_TRUE(gothic->fixedPitch);
    EXPECT_TRUE(gothic->scalable);
    EXPECT_TRUE(std::ranges::find(families, "VL ゴシック", &host::FontFamily::name)->fixedPitch);
    EXPECT_FALSE(std::ranges::find(families, "VL Pゴシック", &host::FontFamily::name)->fixedPitch);
    EXPECT_TRUE(std::ranges::is_sorted(families, {}, &host::FontFamily::name));
}

TEST(Glyphs, FillsTheCellThatIsAskedFor)
{
    for (const int height : {12, 24, 48})
    {
        GlyphFont font("IPAゴシック", height / 2, height, GlyphFont::Regular);
        const GlyphPicture wide = font.Draw(HiraganaA);
        EXPECT_EQ(wide.advance, height);
        EXPECT_EQ(font.Draw('A').advance, height / 2);
        EXPECT_GT(wide.height, height / 2);
        EXPECT_GE(wide.top, 0);
        EXPECT_LE(wide.top + wide.height, height);
        EXPECT_EQ(wide.pitch % 4, 0);
        EXPECT_EQ(wide.coverage.size(), static_cast<std::size_t>(wide.pitch) * wide.height);
    }
    GlyphFont narrow("IPAゴシック", 8, 24, GlyphFont::Regular);
    EXPECT_EQ(narrow.Draw(HiraganaA).advance, 16);
}

TEST(Glyphs, ThickensWhatHasNoBoldForm)
{
    GlyphFont regular("IPAゴシック", 12, 24, GlyphFont::Regular);
    GlyphFont heavy("IPAゴシック", 12, 24, GlyphFont::Heavy);
    EXPECT_GT(Ink(heavy.Draw(HiraganaA)), Ink(regular.Draw(HiraganaA)) * 6 / 5);
}

TEST(Glyphs, AnswersWithoutInkOrFamily)
{
    GlyphFont font("そんな書体はない", 12, 24, GlyphFont::Regular);
    EXPECT_GT(Ink(font.Draw(HiraganaA)), 0); // another Japanese family steps in
    EXPECT_EQ(font.Draw(FullWidthSpace).height, 0);
    EXPECT_EQ(font.Draw(0x81AD).height, 0); // no character
}
