/*
 * Plain per-channel formulas for blending 32-bit pixels that hold alpha in the top byte. Each
 * splits two pixels into their colour bytes, hands the pairs to a lambda and packs the results
 * with alpha 0; rules such as Screen or SatAdd are just that lambda. Alpha therefore has to be put
 * back afterwards, as Over does with OverAlpha.
 */
#pragma once

#include <algorithm>
#include <cstdint>

// The arithmetic of the drawing modes, one pixel and one channel at a time: what the rows of the engine
// are held against. `d` is the target pixel, `s` the source pixel.
namespace rules
{

using Pixel = std::uint32_t;

inline int A(Pixel p)
{
    return p >> 24;
}

template <class Channel>
Pixel Each(Pixel x, Pixel y, Channel channel)
{
    Pixel result = 0;
    // The loop stops before bit 24, so alpha comes out as 0 whatever x and y hold. A channel value
    // outside 0 to 255 wraps: 256 becomes 0.
    for (int shift = 0; shift < 24; shift += 8)
        result |= static_cast<Pixel>(channel(int(x >> shift & 255), int(y >> shift & 255)) & 255) << shift;
    return result;
}

inline int FloorBy256(int value)
{
    // Integer division rounds towards zero, so negatives are shifted first to round down: -1 gives
    // -(256 / 256) = -1, and -257 gives -(512 / 256) = -2.
    return value >= 0 ? value / 256 : -((255 - value) / 256);
}

inline Pixel HalfMix(Pixel x, Pixel y)
{
    return Each(x, y, [](int a, int b) { return a / 2 + b / 2; });
}
inline Pixel Lerp256(Pixel d, Pixel s, int k)
{
    return Each(d, s, [k](int a, int b) { return a + FloorBy256((b - a) * k); });
}
inline Pixel Scale256(Pixel x, int k)
{
    return Each(x, 0, [k](int a, int) { return a * k / 256; });
}
inline Pixel Lighten256(Pixel x, int k)
{
    return Each(x, 0, [k](int a, int) { return a + (255 - a) * k / 256; });
}
inline Pixel SatAdd(Pixel d, Pixel x)
{
    return Each(d, x, [](int a, int b) { return std::min(255, a + b); });
}
inline Pixel SatSub(Pixel d, Pixel x)
{
    return Each(d, x, [](int a, int b) { return std::max(0, a - b); });
}
inline Pixel TintMul(Pixel x, Pixel c)
{
    return Each(x, c, [](int a, int b) { return a * b / 255; });
}
inline Pixel Screen(Pixel x, Pixel c)
{
    return Each(x, c, [](int a, int b) { return a + (255 - a) * b / 255; });
}
inline Pixel Invert(Pixel x)
{
    return Each(x, 0, [](int a, int) { return 255 - a; });
}
inline Pixel Gray(Pixel x)
{
    return static_cast<Pixel>(((x & 255) + (x >> 8 & 255) + (x >> 16 & 255)) / 3) * 0x10101;
}
inline Pixel Sepia(Pixel x, Pixel c)
{
    return Each(Gray(x), c, [](int a, int b) { return a * b / 256; });
}
inline Pixel Weigh(Pixel x, int w)
{
    return Each(x, 0, [w](int a, int) { return a * w / 255; });
}

inline Pixel MixColor(Pixel c, Pixel d, int w)
{
    // Unlike Lerp256, this rounds towards zero: with a = 0, b = 10 and w = 1, -10 / 255 is 0 and
    // 10 stays.
    return Each(c, d, [w](int a, int b) { return b + (a - b) * w / 255; });
}
inline Pixel OverAlpha(int w, Pixel d)
{
    return static_cast<Pixel>((w + A(d) - w * A(d) / 255) & 255) << 24;
}

// The colour `c` as a layer of the opacity `w` over `d`.
inline Pixel Over(Pixel c, Pixel d, int w)
{
    if (w == 0)
        return d;
    return w == 255 ? (c & 0xFFFFFF) | 0xFF000000 : MixColor(c, d, w) | OverAlpha(w, d);
}

inline Pixel WithAlpha(Pixel color, Pixel alphaOf)
{
    return (color & 0xFFFFFF) | (alphaOf & 0xFF000000);
}

} // namespace rules
