#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// For descriptions: the name of a value from a file; empty when the table has none.
template <std::size_t Count, class Value>
const char* NameOf(const char* const (&names)[Count], Value value)
{
    const auto index = static_cast<std::size_t>(value);
    return index < Count ? names[index] : "";
}

// The names of all set bits, one after another.
template <std::size_t Count>
std::string NamesOfBits(const char* const (&names)[Count], std::uint32_t bits)
{
    std::string text;
    for (std::size_t bit = 0; bit < Count; ++bit)
        text += bits >> bit & 1 ? names[bit] : "";
    return text;
}
