#pragma once

// Points and rectangles. Right and bottom lie just outside.
template <class T>
struct TPoint
{
    T x = 0;
    T y = 0;

    bool operator==(const TPoint&) const = default;
};

template <class T>
struct TRect
{
    T left = 0;
    T top = 0;
    T right = 0;
    T bottom = 0;

    T Width() const { return right - left; }
    T Height() const { return bottom - top; }
    bool IsEmpty() const { return !(left < right && top < bottom); }
    bool Contains(T x, T y) const { return x >= left && x < right && y >= top && y < bottom; }

    TRect Shifted(T dx, T dy) const { return {left + dx, top + dy, right + dx, bottom + dy}; }

    // The part that both cover; empty (all zero) when they do not meet.
    TRect Intersected(const TRect& other) const
    {
        const TRect both{left > other.left ? left : other.left, top > other.top ? top : other.top,
                         right < other.right ? right : other.right, bottom < other.bottom ? bottom : other.bottom};
        return both.IsEmpty() ? TRect{} : both;
    }

    bool operator==(const TRect&) const = default;
};

using Point = TPoint<int>;
using PointF = TPoint<float>;
using Rect = TRect<int>;
using RectF = TRect<float>;

// A coordinate as a whole number, cut towards zero or rounded half away from zero. Whatever lies beyond
// any picture ends at a limit that leaves room to add two of them.
inline int Truncate(double value)
{
    constexpr int limit = 1'000'000'000;
    return !(value > -limit) ? -limit : value < limit ? static_cast<int>(value) : limit;
}

inline int RoundHalfAway(double value)
{
    return Truncate(value < 0 ? value - 0.5 : value + 0.5);
}
