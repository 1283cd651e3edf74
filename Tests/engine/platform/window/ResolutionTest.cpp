/*
 * Asks FindMode for a mode out of a fixed list and compares it with the expected entry.
 */
#include "engine/platform/window/Resolution.h"

#include <gtest/gtest.h>

namespace
{

TEST(ResolutionTest, TakesTheSmallestModeThatHoldsThePicture)
{
    const host::DisplayMode current{1920, 1080, 32, 60};
    const host::DisplayMode modes[] = {
        {1920, 1080, 32, 60}, {1360, 768, 32, 60}, {1280, 800, 32, 75},
        {1280, 800, 32, 60},  {1280, 720, 16, 60}, {1024, 768, 32, 60},
    };
    const auto find = [&](int width, int height, int refreshRate) {
        return CResolution::FindMode(modes, current, width, height, refreshRate);
    };
    // Two modes fit at 1280 x 800, and a rate of 0 takes the faster; 1280 x 720 is passed over for
    // its 16 bits.
    EXPECT_EQ(find(1280, 720, 0), modes[2]);
    EXPECT_EQ(find(1280, 720, 60), modes[3]);
    EXPECT_EQ(find(1300, 720, 0), modes[1]);
    EXPECT_FALSE(find(2560, 1440, 0));
}

} // namespace
