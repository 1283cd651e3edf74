#pragma once

#include "base/Geometry.h"
#include "engine/graphics/kernels/Pass.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <type_traits>

// Runs one pass over rows of pixels, wherever their source pixels come from.
class RowPainter
{
public:
    explicit RowPainter(const Pass& pass) : m_row(GetRow(pass.rule)), m_pass(pass)
    {
        if (pass.color)
            m_buffer.fill(*pass.color);
    }

    // Source pixels that lie side by side.
    void Paint(std::uint32_t* target, const std::uint32_t* source, int count, Point pattern = {})
    {
        if (m_pass.color)
            PaintFetched(target, count, pattern, nullptr);
        else
            m_row(target, source, count, GetParam(pattern));
    }

    // `fetch(first, count, buffer)` writes `count` source pixels, those from target pixel `first` on.
    // `pattern` is where a dither's pattern begins.
    template <class Fetch>
    void PaintFetched(std::uint32_t* target, int count, Point pattern, Fetch fetch)
    {
        const int p = GetParam(pattern);
        for (int first = 0; first < count; first += kSize)
        {
            const int part = std::min(count - first, kSize);
            if constexpr (!std::is_null_pointer_v<Fetch>)
                if (!m_pass.color)
                    fetch(first, part, m_buffer.data());
            m_row(target + first, m_buffer.data(), part, p);
        }
    }

private:
    static constexpr int kSize = 512; // a multiple of the dither's pattern

    int GetParam(Point pattern) const
    {
        return m_pass.rule == Rule::Dither ? DitherPattern(m_pass.p, pattern.x, pattern.y) : m_pass.p;
    }

    RowFunction m_row;
    Pass m_pass;
    std::array<std::uint32_t, kSize> m_buffer;
};
