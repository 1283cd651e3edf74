#include "TempFolder.h"
#include "base/Random.h"

#include <cstdlib>

#include <gmock/gmock.h>

// A damaged file that asks for more than this has found a reader that trusts it.
extern "C" const char* __asan_default_options()
{
    return "max_allocation_size_mb=512";
}

namespace
{

// Chance begins anew with each test, so that one that fails does so again, alone and with the same seed.
class SameChance : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override
    {
        const auto seed = static_cast<std::uint32_t>(testing::UnitTest::GetInstance()->random_seed());
        g_randomEngine.Seed(seed);
        g_battleRandom.Seed(seed);
        SeedRand(seed);
    }
};

} // namespace

// Every test runs without a screen and without a sound device, and beside the same tests of other checkouts.
int main(int argc, char** argv)
{
    const TempFolder folder;
    setenv("TEST_TMPDIR", (folder / "").c_str(), 1);
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new SameChance);
    return RUN_ALL_TESTS();
}
