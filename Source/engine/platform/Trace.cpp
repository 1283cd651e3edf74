/*
 * Formats notes and prints them to the error output, up to the level that the environment asks
 * for. The public functions pass their arguments to Print, which also hands notes for authors to
 * g_traceListener.
 */
#include "engine/platform/Trace.h"

#include "host/Text.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <set>

namespace
{

// Values of VOSTREL_TRACE.
constexpr int kForAuthors = 1;
constexpr int kForEngineers = 2;

// Whatever is no number counts as 1.
int ReadLevel()
{
    const char* const value = std::getenv("VOSTREL_TRACE");
    // Even "0" and negative values give 1; only an unset variable gives 0 and prints nothing.
    return value ? std::max(std::atoi(value), 1) : 0;
}

bool IsNew(const std::string& note)
{
    static std::mutex mutex;
    static std::set<std::string> told;
    const std::lock_guard guard(mutex);
    return told.insert(note).second;
}

void Print(int level, const char* format, std::va_list arguments)
{
    static const int wanted = ReadLevel();
    const bool isHeard = g_traceListener && level == kForAuthors;
    if (level > wanted && !isHeard)
        return;
    // A longer note is cut to 2047 bytes by vsnprintf.
    char buffer[2048];
    std::vsnprintf(buffer, sizeof buffer, format, arguments);
    const std::string note = host::ToUtf8(buffer);
    if (isHeard)
        g_traceListener(note);
    // IsNew comes last, so a note is remembered only when it is about to be printed. The listener
    // above gets repeated notes as well.
    if (level <= wanted && (level != kForAuthors || IsNew(note)))
        std::fprintf(stderr, "%s\n", note.c_str());
}

} // namespace

void Trace(const char* format, ...)
{
    std::va_list arguments;
    va_start(arguments, format);
    Print(kForAuthors, format, arguments);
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
    Print(kForEngineers, format, arguments);
    va_end(arguments);
}
