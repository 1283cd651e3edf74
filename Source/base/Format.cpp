/*
 * Prints once into nothing to learn the length, then into a string of that size; a failed
 * measurement gives an empty string.
 */
#include "base/Format.h"

#include <cstdarg>
#include <cstdio>

std::string Format(const char* format, ...)
{
    std::va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(nullptr, 0, format, arguments);
    va_end(arguments);

    std::string text(length > 0 ? length : 0, '\0');
    // The first pass has used up the list.
    va_start(arguments, format);
    std::vsnprintf(text.data(), text.size() + 1, format, arguments);
    va_end(arguments);
    return text;
}
