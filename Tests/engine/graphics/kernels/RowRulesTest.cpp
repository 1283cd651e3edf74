#include "engine/graphics/kernels/RowRules.h"

#include <gtest/gtest.h>

#include <random>

// Each instruction set has its own compiled form of the rules, and rows end in the middle of a vector.
// Pixel by pixel and all at once, with either, must give the same.
TEST(RowRules, AreTheSameForEveryProcessorAndLength)
{
    constexpr int length = 67;
    std::mt19937 random(5);
    const RowTable small = RowsSse2();
    const RowTable large = __builtin_cpu_supports("avx2") ? RowsAvx2() : small;
    for (int rule = 0; rule < int(Rule::Count); ++rule)
        for (const int p : {1, 5, 128, 200, 256, 0x80C0FF})
        {
            if (p > 256 && rule != int(Rule::Tint) && rule != int(Rule::OverTint) && rule != int(Rule::Sepia))
                continue;
            std::vector<std::uint32_t> source(length), target(length);
            for (int i = 0; i < length; ++i)
            {
                source[i] = random();
                target[i] = random();
            }
            std::vector<std::uint32_t> single = target, first = target, second = target;
            for (int i = 0; i < length; ++i)
                small[rule](&single[i], &source[i], 1, rule == int(Rule::Dither) ? p >> (i % 4) : p);
            small[rule](first.data(), source.data(), length, p);
            large[rule](second.data(), source.data(), length, p);
            ASSERT_EQ(first, single) << "rule " << rule << ", p " << p;
            ASSERT_EQ(second, single) << "rule " << rule << ", p " << p;
        }
}
