#pragma once

#include <string>

// What printf would print, as a string of any length.
std::string Format(const char* format, ...) __attribute__((format(printf, 1, 2)));
