#include "engine/platform/Trace.h"

#include "host/Text.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>

void Trace(const char* format, ...)
{
    static const bool isOn = std::getenv("VOSTREL_TRACE") != nullptr;
    if (!isOn)
        return;
    std::va_list arguments;
    va_start(arguments, format);
    char note[2048];
    std::vsnprintf(note, sizeof note, format, arguments);
    va_end(arguments);
    std::fprintf(stderr, "%s\n", host::ToUtf8(note).c_str());
}
