/*
 * Draws characters with installed fonts and checks their measures and amount of ink, not exact
 * pixels. The families IPAゴシック, VL ゴシック and VL Pゴシック have to be installed. Characters are given as
 * CP932 codes with the lead byte in the upper half.
 */
#include "host/Glyphs.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <numeric>

using host::GlyphFont;
using host::GlyphPicture;

namespace
{

constexpr unsigned kHiraganaA = 0x82A0;
constexpr unsigned kFullWidthSpace = 0x8140;

// Adds up the coverage, so thicker strokes give a larger sum and an empty picture gives 0.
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
        // The width is that of a half-width character: at height 24 it is 12, so A advances by 12
        // and あ by 24.
        GlyphFont font("IPAゴシック", height / 2, height, GlyphFont::kRegular);
        const GlyphPicture wide = font.Draw(kHiraganaA);
        EXPECT_EQ(wide.advance, height);
        EXPECT_EQ(font.Draw('A').advance, height / 2);
        EXPECT_GT(wide.height, height / 2);
        EXPECT_GE(wide.top, 0);
        EXPECT_LE(wide.top + wide.height, height);
        EXPECT_EQ(wide.pitch % 4, 0);
        // Rows are padded to a multiple of four, so the size follows from the pitch and not from
        // the visible width.
        EXPECT_EQ(wide.coverage.size(), static_cast<std::size_t>(wide.pitch) * wide.height);
    }
    // Width and height are independent: あ advances by twice 8, not by the height of 24.
    GlyphFont narrow("IPAゴシック", 8, 24, GlyphFont::kRegular);
    EXPECT_EQ(narrow.Draw(kHiraganaA).advance, 16);
}

TEST(Glyphs, ThickensWhatHasNoBoldForm)
{
    GlyphFont regular("IPAゴシック", 12, 24, GlyphFont::kRegular);
    GlyphFont heavy("IPAゴシック", 12, 24, GlyphFont::kHeavy);
    EXPECT_GT(Ink(heavy.Draw(kHiraganaA)), Ink(regular.Draw(kHiraganaA)) * 6 / 5);
}

TEST(Glyphs, AnswersWithoutInkOrFamily)
{
    GlyphFont font("そんな書体はない", 12, 24, GlyphFont::kRegular);
    EXPECT_GT(Ink(font.Draw(kHiraganaA)), 0); // another Japanese family steps in
    EXPECT_EQ(font.Draw(kFullWidthSpace).height, 0);
    EXPECT_EQ(font.Draw(0x81AD).height, 0); // no character
}
