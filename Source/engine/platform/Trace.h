#pragma once

#include <string>

// Notes on the error output; players never see them. Any thread.
//
// With the environment variable VOSTREL_TRACE=1: what the game has looked for in vain, for whoever makes a game. The
// same note is told once.
void Trace(const char* format, ...) __attribute__((format(printf, 1, 2)));

// The same of a row that is not in its table ("Visual").
void TraceMissingRow(const char* table, int row);

// With VOSTREL_TRACE=2, beside those: what the engineer may want to know, such as the log of battles.
void TraceDetail(const char* format, ...) __attribute__((format(printf, 1, 2)));

// Hears of each note for whoever makes a game, told or not; null but for tests.
inline void (*g_traceListener)(const std::string& note) = nullptr;
