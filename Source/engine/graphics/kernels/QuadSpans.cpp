/*
 * Turns the four corners of a quad into one span for each target row. ScanQuad cuts the rows down
 * to those the caller asks for, makes an empty span for each and lets the four edges add their
 * pixels to the same table. An Edge works out from the row which of its steps lie there, and
 * QuadSpan::Add keeps the outermost pixels with their source positions.
 */
#include "engine/graphics/kernels/QuadSpans.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

namespace
{

struct Corner
{
    Point target;
    Point source;
};

// An edge between whole pixels, one step along its longer axis at a time; the end belongs to the next
// edge. Only steps inside the table are visited, however far away the corners are.
class Edge
{
public:
    // The differences are taken in 64 bits, since two corners can be further apart than an int
    // holds. Both lengths count as at least 1, so equal corners still make one step and nothing is
    // divided by zero.
    Edge(const Corner& from, const Corner& to)
        : m_x(from.target.x), m_y(from.target.y), m_dx(std::int64_t{to.target.x} - m_x),
          m_dy(std::int64_t{to.target.y} - m_y), m_source{from.source.x * 256, from.source.y * 256}
    {
        m_isSteep = std::max<std::int64_t>(std::abs(m_dx), 1) < std::max<std::int64_t>(std::abs(m_dy), 1);
        m_steps = std::max<std::int64_t>(std::abs(m_isSteep ? m_dy : m_dx), 1);
        m_slope = (m_isSteep ? m_dx : m_dy) * 65536 / m_steps;
        // A flat edge without width has a single step, at its start, so it needs no source step.
        if (m_isSteep || m_dx != 0)
            m_sourceStep = {static_cast<int>((to.source.x - from.source.x) * 256 / m_steps),
                            static_cast<int>((to.source.y - from.source.y) * 256 / m_steps)};
    }

    void Scan(QuadSpans& spans) const
    {
        const std::int64_t last = m_y + (m_isSteep ? m_dy : m_dy + (m_dy < 0 ? -1 : 1));
        const std::int64_t from = std::max<std::int64_t>(std::min(m_y, last), spans.firstRow);
        const std::int64_t to =
            std::min<std::int64_t>(std::max(m_y, last), spans.firstRow + std::ssize(spans.rows) - 1);
        for (std::int64_t row = from; row <= to; ++row)
        {
            const auto [first, end] = m_isSteep ? StepsOfSteepRow(row) : StepsOfFlatRow(row);
            if (first >= end)
                continue;
            QuadSpan& span = spans.rows[row - spans.firstRow];
            // Along an edge x moves one way only, so the first and last steps of a row hold its
            // outermost pixels.
            Visit(span, first);
            if (end - 1 != first)
                Visit(span, end - 1);
        }
    }

private:
    struct Steps
    {
        std::int64_t first;
        std::int64_t end;
    };

    Steps StepsOfSteepRow(std::int64_t row) const
    {
        // In the row of the end corner the step equals m_steps, so the range is empty.
        const std::int64_t step = std::abs(row - m_y);
        return {step, std::min(step + 1, m_steps)};
    }

    // The steps k with y + floor(k * slope / 65536) = row.
    Steps StepsOfFlatRow(std::int64_t row) const
    {
        const std::int64_t rows = row - m_y;
        if (m_slope == 0)
            return {0, rows == 0 ? m_steps : 0};
        const auto reaches = [](std::int64_t distance, std::int64_t slope) { return (distance + slope - 1) / slope; };
        // With a slope of 32768 and 4 steps, one row down gets steps 2 and 3: from 65536 / 32768 =
        // 2 up to but not including 131072 / 32768 = 4.
        if (m_slope > 0)
            return {rows < 0 ? 0 : reaches(rows * 65536, m_slope),
                    rows < 0 ? 0 : std::min(reaches((rows + 1) * 65536, m_slope), m_steps)};
        if (rows > 0)
            return {0, 0};
        // Rounding down takes a falling edge to the next row at once: with a slope of -32768 and 4
        // steps, row 0 has only step 0, and row -1 has steps 1 and 2.
        const std::int64_t fall = -m_slope;
        return {rows == 0 ? 0 : (-rows - 1) * 65536 / fall + 1, std::min(-rows * 65536 / fall + 1, m_steps)};
    }

    void Visit(QuadSpan& span, std::int64_t step) const
    {
        const std::int64_t x = m_isSteep ? (m_x * 65536 + step * m_slope) >> 16 : m_x + (m_dx < 0 ? -step : step);
        span.Add(static_cast<int>(x), {static_cast<int>(m_source.x + step * m_sourceStep.x),
                                       static_cast<int>(m_source.y + step * m_sourceStep.y)});
    }

    // m_dx and m_dy are computed from these two, so they must stay declared after them.
    std::int64_t m_x;
    std::int64_t m_y;
    std::int64_t m_dx;
    std::int64_t m_dy;
    std::int64_t m_steps;
    std::int64_t m_slope; // of the shorter axis, 16.16
    bool m_isSteep;
    Point m_source;
    Point m_sourceStep;
};

} // namespace

QuadSpans ScanQuad(const Quad& corners, const Rect& source, int firstRow, int endRow)
{
    const Point sources[4] = {{source.left, source.top},
                              {source.right, source.top},
                              {source.right, source.bottom},
                              {source.left, source.bottom}};
    const auto corner = [&](int i) {
        return Corner{{Truncate(corners[i % 4].x), Truncate(corners[i % 4].y)}, sources[i % 4]};
    };
    // A flat edge may end one row beyond its corner.
    const auto [top, bottom] =
        std::minmax({corner(0).target.y, corner(1).target.y, corner(2).target.y, corner(3).target.y});
    const std::int64_t first = std::max<std::int64_t>(std::int64_t{top} - 1, firstRow);
    const std::int64_t end = std::min<std::int64_t>(std::int64_t{bottom} + 2, endRow);
    if (first >= end)
        return {};
    QuadSpans spans{static_cast<int>(first), std::vector<QuadSpan>(end - first)};
    for (int i = 0; i < 4; ++i)
        Edge(corner(i), corner(i + 1)).Scan(spans);
    return spans;
}
