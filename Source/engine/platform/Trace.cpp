#include "engine/platform/Trace.h"

#include "host/Text.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>

namespace
{

// Whatever is no number counts as 1.
int ReadLevel()
{
    const char* const value = std::getenv("VOSTREL_TRACE");
    return value ? std::max(std::atoi(value), 1) : 0;
}

void Print(int level, const char* format, std::va_list arguments)
{
    static const int wanted = ReadLevel();
    if (level > wanted)
        return;
    char note[2048];
    std::vsnprintf(note, sizeof note, format, arguments);
    std::fprintf(stderr, "%s\n", host::ToUtf8(note).c_str());
}

} // namespace

void Trace(const char* format, ...)
{
    std::va_list arguments;
    va_start(arguments, format);
    Print(1, format, arguments);
    va_end(arguments);
}

void TraceMissingRow(const char* table, int row)
{
    Trace("Tables/%s.tsv has no row %d", table, row);
}

void TraceDetail(const char* format, ...)
{
    std::va_list arguments;
    va_start(arguments, format);
    Print(2, format, arguments);
    va_end(arguments);
}
