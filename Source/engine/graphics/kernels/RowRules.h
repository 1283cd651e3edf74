#pragma once

#include <array>
#include <cstdint>

// What a draw does to one row of pixels: each target pixel t is made from itself, the source pixel s above
// it and a number p, which is a strength of 0 to 256 or a colour. Fills and lines bring a source row of
// one colour. s.a and t.a are the alphas; colours are worked out channel by channel and cut down to whole
// numbers.
enum class Rule
{
    // The result carries s.a.
    Copy,      // s
    Gray,      // the mean of the channels
    Dark,      // s * p / 256
    Light,     // s + (255 - s) * p / 256
    Sepia,     // p * gray / 256
    Tint,      // s * p / 255
    AddColor,  // s + (255 - s) * p / 255
    Negative,  // 255 - s
    Half,      // s / 2 + t / 2
    ColorHalf, // p / 2 + t / 2
    Mix,       // t + (s - t) * p / 256
    Add,       // t + s * p / 256, at most 255
    Dec,       // t - s * p / 256, at least 0
    AddTint,   // t + s * p / 255, at most 255
    DecTint,   // t - s * p / 255, at least 0
    Invert,    // 255 - t

    InvertAll,    // t with all bits inverted, alpha too
    NegativeFull, // 255 - s, opaque
    Dither,       // s where bit (x mod 4) of p is set, else t

    // A colour laid over t as a layer of the opacity w: t + (colour - t) * w / 255, and the alpha of both
    // layers together. w is s.a unless a rule says otherwise.
    Over,
    OverGray,
    OverDark,
    OverLight,
    OverSepia,
    OverTint,
    OverAddColor,
    OverNegative,
    OverColor,     // the colour p
    OverColorHalf, // the colour p, w = (s.a + 255) / 2
    OverAlpha,     // s, w = s.a * p / 256
    OverAdd,       // t + s * w / 255, at most 255; w as for OverAlpha
    OverDec,       // t - s * w / 255, at least 0; w as for OverAlpha
    OverShadow,    // t * (255 - w) / 255; w as for OverAlpha
    OverAddTint,   // t + (s * w / 255) * p / 255, at most 255
    OverDecTint,   // t - (s * w / 255) * p / 255, at least 0

    // s.a is a mask: m = s.a + 2 p - 256, limited to 0 to 256.
    FadeDark,  // s * m / 256 with s.a; nothing at all (0) where m is 0
    FadeLight, // s + (255 - s) * m / 256 with s.a
    FadeAlpha, // t + (s - t) * m / 256 with s.a; t where m is 0

    Count
};

using RowFunction = void (*)(std::uint32_t* target, const std::uint32_t* source, int count, int p);
using RowTable = std::array<RowFunction, static_cast<int>(Rule::Count)>;

// These bring `count` source pixels side by side, for a stretched and for a turned draw.
struct RowFetchers
{
    void (*columns)(std::uint32_t* buffer, const std::uint32_t* row, const int* columns, int count);
    // From (u, v) on in equal steps, all in 24.8 fixed point and inside the picture.
    void (*along)(std::uint32_t* buffer, const std::uint32_t* pixels, int pitch, int u, int v, int stepU, int stepV,
                  int count);
};

// The same for every x86-64 processor, and for those with AVX2.
RowTable RowsSse2();
RowTable RowsAvx2();
RowFetchers FetchersSse2();
RowFetchers FetchersAvx2();

// The quickest forms that this processor runs.
RowFunction GetRow(Rule rule);
const RowFetchers& GetFetchers();
