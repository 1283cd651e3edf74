#include <dlfcn.h>
#include <initializer_list>

// Part of every program of the checking build.

// Libraries that keep their state until the process ends.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libfontconfig\nleak:libdbus-1\n";
}

extern "C" const char* __lsan_default_options()
{
    // Following the thread-local memory of the GL driver now and then crashes the leak check itself.
    return "print_suppressions=0:intercept_tls_get_addr=0";
}

namespace
{

// The software renderer holds memory through its own variables, which are out of reach once it is unloaded.
const bool g_isRendererKept = [] {
    for (const char* driver : {"/usr/lib/x86_64-linux-gnu/dri/swrast_dri.so", "libEGL_mesa.so.0", "libGLX_mesa.so.0"})
        dlopen(driver, RTLD_LAZY | RTLD_NODELETE);
    return true;
}();

} // namespace
