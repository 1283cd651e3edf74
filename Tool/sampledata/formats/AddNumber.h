#pragma once

#include "sampledata/Content.h"

#include <cstdint>

namespace sampledata
{

// Its `size` low bytes, the lowest first.
inline void AddNumber(Bytes& bytes, std::uint32_t value, int size = 4)
{
    for (int i = 0; i < size; ++i)
        bytes.push_back(static_cast<char>(value >> 8 * i));
}

} // namespace sampledata
