#pragma once

#include <string>

// Notes for the engineer: what could not be loaded, what was given back too often. Players never see
// them; they are dropped unless somebody listens. Any thread.
void Trace(const char* format, ...) __attribute__((format(printf, 1, 2)));

// Gets every note, without a line break. Null stops it. With the environment variable VOSTREL_TRACE set,
// notes go to the error output from the start.
using TraceListener = void (*)(const std::string& note);
void SetTraceListener(TraceListener listener);
