#pragma once

#include <cstdint>
#include <cstring>
#include <immintrin.h>

// Arithmetic on several pixels at once, four or (with AVX2) eight. Only the files that build the row
// tables include this: each compiles it for its own instruction set, so everything stays local to them.
namespace
{

#ifdef ROWS_USE_AVX2
constexpr int kVectorBytes = 32;
#else
constexpr int kVectorBytes = 16;
#endif
constexpr int kPixelsAtOnce = kVectorBytes / 4;

using Words [[gnu::vector_size(kVectorBytes)]] = std::uint32_t; // one pixel each
using Lanes [[gnu::vector_size(kVectorBytes)]] = std::uint16_t; // one channel each, with room for products
using SignedLanes [[gnu::vector_size(kVectorBytes)]] = std::int16_t;

// The channels of the pixels side by side: blue and red, green and alpha.
struct Channels
{
    Lanes blueRed;
    Lanes greenAlpha;
};

inline Words Load(const std::uint32_t* pixels)
{
    Words words;
    std::memcpy(&words, pixels, sizeof words);
    return words;
}

inline void Store(std::uint32_t* pixels, Words words)
{
    std::memcpy(pixels, &words, sizeof words);
}

#ifdef ROWS_USE_AVX2
inline __m256i SelectFirst(int count)
{
    return _mm256_cmpgt_epi32(_mm256_set1_epi32(count), _mm256_setr_epi32(0, 1, 2, 3, 4, 5, 6, 7));
}

// Both give pixels[places[i]] for each i.
inline Words Reorder(Words pixels, Words places)
{
    return (Words)_mm256_permutevar8x32_epi32((__m256i)pixels, (__m256i)places);
}

inline Words Gather(const std::uint32_t* pixels, Words places)
{
    return (Words)_mm256_i32gather_epi32(reinterpret_cast<const int*>(pixels), (__m256i)places, sizeof *pixels);
}
#endif

// The end of a row: `count` is less than a whole vector. The other pixels are 0, and their memory is not touched.
inline Words LoadFirst(const std::uint32_t* pixels, int count)
{
#ifdef ROWS_USE_AVX2
    return (Words)_mm256_maskload_epi32(reinterpret_cast<const int*>(pixels), SelectFirst(count));
#else
    return Words{pixels[0], count > 1 ? pixels[1] : 0, count > 2 ? pixels[2] : 0, 0};
#endif
}

inline void StoreFirst(std::uint32_t* pixels, Words words, int count)
{
#ifdef ROWS_USE_AVX2
    _mm256_maskstore_epi32(reinterpret_cast<int*>(pixels), SelectFirst(count), (__m256i)words);
#else
    for (int i = 0; i < count; ++i)
        pixels[i] = words[i];
#endif
}

inline Channels Split(Words pixels)
{
    return {(Lanes)pixels & 0xFF, (Lanes)pixels >> 8};
}

inline Words Join(Channels c)
{
    return (Words)(c.blueRed | (c.greenAlpha << 8));
}

// The same value in all four channels of a pixel; `values` holds one below 65536 for each pixel.
inline Channels Spread(Words values)
{
    const Lanes lanes = (Lanes)(values | (values << 16));
    return {lanes, lanes};
}

inline Channels Spread(int value)
{
    return Spread(Words{} + static_cast<std::uint32_t>(value));
}

inline Words Alpha(Words pixels)
{
    return pixels >> 24;
}

inline Words WithAlphaOf(Words color, Words pixels)
{
    return (color & 0xFFFFFF) | (pixels & 0xFF000000);
}

// True when no pixel has any of these bits.
inline bool HasNone(Words pixels, std::uint32_t bits)
{
    const Words found = pixels & bits;
#ifdef ROWS_USE_AVX2
    return _mm256_testz_si256((__m256i)found, (__m256i)found);
#else
    return _mm_movemask_epi8(_mm_cmpeq_epi8((__m128i)found, __m128i{})) == 0xFFFF;
#endif
}

// One operation on both halves of the channels.
template <auto Operation, class... Args>
inline Channels Each(Args... args)
{
    return {Operation(args.blueRed...), Operation(args.greenAlpha...)};
}

// x / 255 for products of two channels.
inline Lanes By255(Lanes x)
{
    return (x + 1 + (x >> 8)) >> 8;
}

inline Lanes Times(Lanes x, Lanes y) // over 255
{
    return By255(x * y);
}

inline Lanes Scaled(Lanes x, Lanes strength) // over 256
{
    return (x * strength) >> 8;
}

inline Lanes Between(Lanes from, Lanes to, Lanes strength) // over 256
{
    return (from * (256 - strength) + to * strength) >> 8;
}

inline Lanes Complement(Lanes x)
{
    return 255 - x;
}

inline Lanes Sum(Lanes x, Lanes y)
{
    return x + y;
}

inline Lanes LimitedSum(Lanes x, Lanes y)
{
    const SignedLanes sum = (SignedLanes)(x + y);
    return (Lanes)(sum < 255 ? sum : SignedLanes{} + 255);
}

inline Lanes LimitedDifference(Lanes x, Lanes y)
{
    const SignedLanes difference = (SignedLanes)(x - y);
    return (Lanes)(difference > 0 ? difference : SignedLanes{});
}

// from + (to - from) * weight / 255, the product cut towards zero.
inline Lanes Blended(Lanes from, Lanes to, Lanes weight)
{
    const SignedLanes isFalling = (SignedLanes)to < (SignedLanes)from;
    const Lanes sign = (Lanes)isFalling;
    const Lanes distance = ((to - from) ^ sign) - sign;
    return from + ((Times(distance, weight) ^ sign) - sign);
}

// Half of each, without the lowest bits.
inline Words HalfOfBoth(Words x, Words y)
{
    return ((x & 0xFEFEFE) + (y & 0xFEFEFE)) >> 1;
}

inline Channels Gray(Words pixels)
{
    const Words sum = (pixels & 0xFF) + ((pixels >> 8) & 0xFF) + ((pixels >> 16) & 0xFF);
    return Spread((Words)By255((Lanes)(sum * 85)));
}

} // namespace
