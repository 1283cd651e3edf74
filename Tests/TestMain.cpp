#include <cstdlib>
#include <dlfcn.h>

#include <gmock/gmock.h>

// Known leaks of libraries that keep their state until the process ends.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libfontconfig\nleak:libdbus-1\n";
}

// A damaged file that asks for more than this has found a reader that trusts it.
extern "C" const char* __asan_default_options()
{
    return "max_allocation_size_mb=512";
}

// Every test runs without a screen and without a sound device. The drivers stay loaded, so that leak
// reports can still name them.
int main(int argc, char** argv)
{
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    for (const char* driver : {"swrast_dri.so", "libEGL_mesa.so.0"})
        dlopen(driver, RTLD_LAZY | RTLD_NODELETE);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
