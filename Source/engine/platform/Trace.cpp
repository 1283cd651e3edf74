#include "engine/platform/Trace.h"

#include "host/Text.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>

namespace
{

void PrintNote(const std::string& note)
{
    std::fprintf(stderr, "%s\n", host::ToUtf8(note).c_str());
}

std::atomic<TraceListener> g_listener = std::getenv("VOSTREL_TRACE") ? PrintNote : nullptr;

} // namespace

void Trace(const char* format, ...)
{
    const TraceListener listener = g_listener;
    if (!listener)
        return;
    std::va_list arguments;
    va_start(arguments, format);
    char note[2048];
    std::vsnprintf(note, sizeof note, format, arguments);
    va_end(arguments);
    listener(note);
}

void SetTraceListener(TraceListener listener)
{
    g_listener = listener;
}
