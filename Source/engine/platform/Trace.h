#pragma once

// Notes for the engineer: what could not be loaded, what was given back too often. They go to the error output
// when the environment variable VOSTREL_TRACE is set; players never see them. Any thread.
void Trace(const char* format, ...) __attribute__((format(printf, 1, 2)));
