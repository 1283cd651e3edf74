#pragma once

#include "engine/platform/Trace.h"

#include <string>
#include <utility>
#include <vector>

// What the game tells those who make it, while this exists. Main thread only.
class TraceNotes
{
public:
    TraceNotes()
    {
        s_notes.clear();
        g_traceListener = [](const std::string& note) { s_notes.push_back(note); };
    }
    ~TraceNotes() { g_traceListener = nullptr; }
    TraceNotes(const TraceNotes&) = delete;
    TraceNotes& operator=(const TraceNotes&) = delete;

    // Since the last time.
    static std::vector<std::string> Take() { return std::exchange(s_notes, {}); }

private:
    static inline std::vector<std::string> s_notes;
};
