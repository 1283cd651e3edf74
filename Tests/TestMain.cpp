#include "TempFolder.h"

#include <cstdlib>

#include <gmock/gmock.h>

// A damaged file that asks for more than this has found a reader that trusts it.
extern "C" const char* __asan_default_options()
{
    return "max_allocation_size_mb=512";
}

// Every test runs without a screen and without a sound device, and beside the same tests of other checkouts.
int main(int argc, char** argv)
{
    const TempFolder folder;
    setenv("TEST_TMPDIR", (folder / "").c_str(), 1);
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
