/*
 * Compares the compiled forms of the row functions with each other, and with simple expected
 * values where there are any. Rules that mix a source row into a target row run pixel by pixel,
 * then over a whole row with SSE2 and with AVX2. Fetchers, which gather the pixels of stretched or
 * turned rows, are checked in the same manner.
 */
#include "engine/graphics/kernels/RowRules.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>
#include <vector>

// Each instruction set has its own compiled form of the rules, and rows end in the middle of a vector.
// Pixel by pixel and all at once, with either, must give the same.
TEST(RowRules, AreTheSameForEveryProcessorAndLength)
{
    // 67 is 16 x 4 + 3 and also 8 x 8 + 3, so vectors of four and of eight pixels both leave three
    // over.
    constexpr int length = 67;
    std::mt19937 random(5);
    const RowTable small = RowsSse2();
    // Without AVX2 the SSE2 rows are compared with themselves.
    const RowTable large = __builtin_cpu_supports("avx2") ? RowsAvx2() : small;
    for (int rule = 0; rule < int(Rule::Count); ++rule)
        for (const int p : {1, 5, 128, 200, 256, 0x80C0FF})
        {
            // The last value is a colour and goes only to the three rules named here; the others
            // get at most 256.
            if (p > 256 && rule != int(Rule::Tint) && rule != int(Rule::OverTint) && rule != int(Rule::Sepia))
                continue;
            std::vector<std::uint32_t> source(length), target(length);
            for (int i = 0; i < length; ++i)
            {
                source[i] = random();
                target[i] = random();
            }
            std::vector<std::uint32_t> single = target, first = target, second = target;
            // A call for one pixel always starts at column 0, but Dither depends on the column, so
            // the parameter is shifted here instead: 200 becomes 200, 100, 50 and 25.
            for (int i = 0; i < length; ++i)
                small[rule](&single[i], &source[i], 1, rule == int(Rule::Dither) ? p >> (i % 4) : p);
            small[rule](first.data(), source.data(), length, p);
            large[rule](second.data(), source.data(), length, p);
            ASSERT_EQ(first, single) << "rule " << rule << ", p " << p;
            ASSERT_EQ(second, single) << "rule " << rule << ", p " << p;
        }
}

// Enlarged rows take a short cut, which has to notice when they shrink, are mirrored or near the picture's edge.
TEST(RowRules, StretchedRowsShowTheirColumns)
{
    constexpr int width = 40;
    std::vector<std::uint32_t> row(width);
    // Each pixel holds 1000 plus its column, so a wrong value tells where it was fetched from.
    std::iota(row.begin(), row.end(), 1000);
    for (const RowFetchers& fetchers : {FetchersSse2(), GetFetchers()})
        for (const int count : {1, 13, 35, 40, 45, 300})
            for (const bool isMirrored : {false, true})
            {
                std::vector<int> columns;
                std::vector<std::uint32_t> expected;
                for (int i = 0; i < count; ++i)
                {
                    // With a count of 45, i = 0 and 1 both give column 0 and i = 2 gives 1; with
                    // 13, columns are skipped.
                    columns.push_back(isMirrored ? width - 1 - i * width / count : i * width / count);
                    expected.push_back(row[columns.back()]);
                }
                std::vector<std::uint32_t> fetched(count);
                fetchers.columns(fetched.data(), row.data(), columns.data(), count);
                EXPECT_EQ(fetched, expected) << count << (isMirrored ? " mirrored" : "");
            }
}

TEST(RowRules, TurnedRowsAreTheSameForEveryProcessor)
{
    // Positions count 256ths of a pixel. From about 32.3, 28 steps of at most 256 reach 60.3 and
    // steps of -250 reach about 5, so the row stays inside the 64 pixels.
    constexpr int size = 64, count = 29, middle = 32 * 256 + 77;
    std::vector<std::uint32_t> picture(size * size);
    std::iota(picture.begin(), picture.end(), 1000);
    for (const int stepU : {-250, -31, 0, 181, 256})
        for (const int stepV : {-181, 0, 7, 255})
        {
            std::vector<std::uint32_t> small(count), large(count);
            FetchersSse2().along(small.data(), picture.data(), size, middle, middle, stepU, stepV, count);
            GetFetchers().along(large.data(), picture.data(), size, middle, middle, stepU, stepV, count);
            EXPECT_EQ(large, small) << stepU << ", " << stepV;
        }
}
