/*
 * Builds one function for each drawing rule by nesting small types in templates. A tone turns
 * source pixels into colour channels, and wrappers such as Written, Combined and Over decide how
 * these meet the target and which alpha the result carries. Row makes the rule object once from p,
 * then applies it to whole vectors of pixels and to the shorter rest. Types derived from Layer let
 * Row skip vectors whose source is clear. MakeRows puts the functions into the table, while the
 * two fetchers gather scattered source pixels into a buffer that a row can then read.
 */
#pragma once

#include "engine/graphics/kernels/Pixels.h"
#include "engine/graphics/kernels/RowRules.h"

#include <cstddef>
#include <type_traits>

// The rules of RowRules.h, and the table of rows made from them. Included by one file for each
// instruction set.
namespace
{

// What becomes of the source's colour before it is written or laid over the target.
struct Plain
{
    explicit Plain(int) {}
    Channels operator()(Words source) const { return Split(source); }
};

struct InGray
{
    explicit InGray(int) {}
    Channels operator()(Words source) const { return Gray(source); }
};

// The strength goes up to 256, so a product is at most 255 * 256 = 65280 and fits a 16-bit lane. A
// channel of 200 at strength 128 becomes 100.
struct Darker
{
    explicit Darker(int strength) : strength(Spread(strength)) {}
    Channels operator()(Words source) const { return Each<Scaled>(Split(source), strength); }
    Channels strength;
};

// The part added is never more than 255 - s, so a plain Sum cannot pass 255: 100 at strength 128
// gives 100 + 77 = 177.
struct Lighter
{
    explicit Lighter(int strength) : strength(Spread(strength)) {}
    Channels operator()(Words source) const
    {
        const Channels s = Split(source);
        return Each<Sum>(s, Each<Scaled>(Each<Complement>(s), strength));
    }
    Channels strength;
};

// The gray value serves as a strength over 256, so white gives one less than a colour channel
// above 0: 200 becomes 199.
struct InSepia
{
    explicit InSepia(int color) : color(Split(Words{} + static_cast<std::uint32_t>(color))) {}
    Channels operator()(Words source) const { return Each<Scaled>(color, Gray(source)); }
    Channels color;
};

// The product is over 255, not 256, so a colour channel of 255 leaves the source as it is.
struct Tinted
{
    explicit Tinted(int color) : color(Split(Words{} + static_cast<std::uint32_t>(color))) {}
    Channels operator()(Words source) const { return Each<Times>(Split(source), color); }
    Channels color;
};

struct Lightened
{
    explicit Lightened(int color) : color(Split(Words{} + static_cast<std::uint32_t>(color))) {}
    Channels operator()(Words source) const
    {
        const Channels s = Split(source);
        return Each<Sum>(s, Each<Times>(Each<Complement>(s), color));
    }
    Channels color;
};

struct Inverted
{
    explicit Inverted(int) {}
    Channels operator()(Words source) const { return Split(~source); }
};

struct Flat
{
    explicit Flat(int color) : color(Split(Words{} + static_cast<std::uint32_t>(color))) {}
    Channels operator()(Words) const { return color; }
    Channels color;
};

// A tone also computes something in the place of the alpha. It is thrown away here, so tones need
// not care about it.
template <class Tone>
struct Written : Tone
{
    using Tone::Tone;
    Words operator()(Words, Words source) const { return WithAlphaOf(Join(Tone::operator()(source)), source); }
};

// The lowest bits go before the sum is made, so 3 and 5 give 1 + 2 = 3, and two channels of 255
// give 254.
struct HalfMixed
{
    explicit HalfMixed(int) {}
    Words operator()(Words target, Words source) const { return WithAlphaOf(HalfOfBoth(source, target), source); }
};

struct ColorHalfMixed
{
    explicit ColorHalfMixed(int color) : color(Words{} + static_cast<std::uint32_t>(color)) {}
    Words operator()(Words target, Words source) const { return WithAlphaOf(HalfOfBoth(color, target), source); }
    Words color;
};

// At strength 0 the colour stays the target's, yet the alpha still becomes the source's.
struct Mixed
{
    explicit Mixed(int strength) : strength(Spread(strength)) {}
    Words operator()(Words target, Words source) const
    {
        return WithAlphaOf(Join(Each<Between>(Split(target), Split(source), strength)), source);
    }
    Channels strength;
};

// The toned source added to the target, or taken away from it.
template <auto Combine, class Tone>
struct Combined : Tone
{
    using Tone::Tone;
    Words operator()(Words target, Words source) const
    {
        return WithAlphaOf(Join(Each<Combine>(Split(target), Tone::operator()(source))), source);
    }
};

struct TargetInverted
{
    explicit TargetInverted(int) {}
    Words operator()(Words target, Words source) const { return WithAlphaOf(~target, source); }
};

struct TargetAllInverted
{
    explicit TargetAllInverted(int) {}
    Words operator()(Words target, Words) const { return ~target; }
};

struct OpaqueNegative
{
    explicit OpaqueNegative(int) {}
    Words operator()(Words, Words source) const { return ~source | 0xFF000000; }
};

struct Dithered
{
    explicit Dithered(int pattern)
    {
        // The pattern repeats every four pixels and a vector holds a multiple of four, so one mask
        // serves the whole row: pattern 5 takes the source at pixels 0 and 2 of each four.
        for (int i = 0; i < kPixelsAtOnce; ++i)
            mask[i] = pattern >> (i % 4) & 1 ? 0xFFFFFFFF : 0;
    }
    Words operator()(Words target, Words source) const { return (source & mask) | (target & ~mask); }
    Words mask;
};

// Puts the alpha of two layers over each other in place of the colour's own: w + t.a - w * t.a / 255.
inline Words WithBothAlphas(Channels color, Words weight, Words target)
{
    // The product of two alphas is at most 65025, so it stays in the low lane of its pixel. Two
    // alphas of 128 give 128 + 128 - 64 = 192.
    const Words below = Alpha(target);
    const Words both = weight + below - (Words)By255((Lanes)(weight * below));
    return (Join(color) & 0xFFFFFF) | (both << 24);
}

// A weight of 255 gives exactly the colour and 0 exactly the target. A target of 100 under a
// colour of 50 at weight 128 gives 75.
inline Words LaidOver(Words target, Channels color, Words weight)
{
    return WithBothAlphas(Each<Blended>(Split(target), color, Spread(weight)), weight, target);
}

// A rule that leaves the target alone where the source is transparent.
struct Layer
{
};

template <class Tone>
struct Over : Tone, Layer
{
    using Tone::Tone;
    Words operator()(Words target, Words source) const
    {
        return LaidOver(target, Tone::operator()(source), Alpha(source));
    }
};

// The weight alone would be 255 for opaque and 127 for clear source pixels, so both are chosen
// apart: opaque ones take half of colour and target, clear ones leave the target. Between them,
// alpha 101 gives a weight of (101 + 255) / 2 = 178.
struct OverHalf : Flat, Layer
{
    using Flat::Flat;
    Words operator()(Words target, Words source) const
    {
        const Words alpha = Alpha(source);
        const Words halved = WithAlphaOf(HalfOfBoth(Join(color), target), source);
        const Words mixed = LaidOver(target, color, (alpha + 255) >> 1);
        return alpha == 255 ? halved : alpha == 0 ? target : mixed;
    }
};

// The source's alpha, weakened by the strength of the draw.
struct Weakened : Layer
{
    explicit Weakened(int strength) : strength(static_cast<std::uint32_t>(strength)) {}
    // The alpha sits in the low lane of its pixel, where even 255 * 256 fits. Alpha 200 at
    // strength 128 gives a weight of 100.
    Words Weight(Words source) const { return (Words)((Lanes)Alpha(source) * strength) >> 8; }
    std::uint16_t strength;
};

struct OverWeakened : Weakened
{
    using Weakened::Weakened;
    Words operator()(Words target, Words source) const { return LaidOver(target, Split(source), Weight(source)); }
};

// The source is scaled by its weight before it is added or taken away, so the target itself is not
// weakened.
template <auto Combine>
struct OverCombined : Weakened
{
    using Weakened::Weakened;
    Words operator()(Words target, Words source) const
    {
        const Words weight = Weight(source);
        const Channels layer = Each<Times>(Split(source), Spread(weight));
        return WithBothAlphas(Each<Combine>(Split(target), layer), weight, target);
    }
};

// Only the source's alpha counts here; its colour is ignored.
struct Shadowed : Weakened
{
    using Weakened::Weakened;
    Words operator()(Words target, Words source) const
    {
        const Words weight = Weight(source);
        return WithBothAlphas(Each<Times>(Split(target), Spread(255 - weight)), weight, target);
    }
};

// Flat is a base only to hold p as a colour; its tone is not called.
template <auto Combine>
struct OverTinted : Flat, Layer
{
    using Flat::Flat;
    Words operator()(Words target, Words source) const
    {
        const Words weight = Alpha(source);
        const Channels layer = Each<Times>(Each<Times>(Split(source), Spread(weight)), color);
        return WithBothAlphas(Each<Combine>(Split(target), layer), weight, target);
    }
};

// A threshold that sweeps through the source's alpha.
struct Swept
{
    // Strength 0 shifts by -256 and gives a mask of 0 everywhere, 128 gives the alpha itself, and
    // 256 gives 256 everywhere. At strength 64 the shift is -128: alpha 200 gives 72, and alpha
    // 100 gives 0. Clear pixels can have a mask above 0, so these rules must not be a Layer.
    explicit Swept(int strength) : shift(2 * strength - 256) {}
    Words Mask(Words source) const
    {
        using Signed [[gnu::vector_size(kVectorBytes)]] = std::int32_t;
        const Signed mask = (Signed)Alpha(source) + shift;
        return (Words)(mask < 0 ? Signed{} : mask > 256 ? Signed{} + 256 : mask);
    }
    int shift;
};

struct FadedFromBlack : Swept
{
    using Swept::Swept;
    Words operator()(Words, Words source) const
    {
        const Words mask = Mask(source);
        const Words faded = WithAlphaOf(Join(Each<Scaled>(Split(source), Spread(mask))), source);
        // A mask of 0 clears the alpha too; the product alone would give black with the source's
        // alpha.
        return mask == 0 ? Words{} : faded;
    }
};

// A mask of 0 leaves the source as it is, and 256 makes it white.
struct FadedToWhite : Swept
{
    using Swept::Swept;
    Words operator()(Words, Words source) const
    {
        const Channels s = Split(source);
        const Channels light = Each<Scaled>(Each<Complement>(s), Spread(Mask(source)));
        return WithAlphaOf(Join(Each<Sum>(s, light)), source);
    }
};

struct FadedIn : Swept
{
    using Swept::Swept;
    Words operator()(Words target, Words source) const
    {
        const Words mask = Mask(source);
        const Channels faded = Each<Between>(Split(target), Split(source), Spread(mask));
        // Where the mask is 0 the target keeps its own alpha as well, which WithAlphaOf would
        // replace.
        return mask == 0 ? target : WithAlphaOf(Join(faded), source);
    }
};

template <class PixelRule>
void Row(std::uint32_t* target, const std::uint32_t* source, int count, int p)
{
    const PixelRule rule(p);
    for (; count >= kPixelsAtOnce; count -= kPixelsAtOnce, target += kPixelsAtOnce, source += kPixelsAtOnce)
    {
        // Most pictures are clear or opaque nearly everywhere.
        const Words pixels = Load(source);
        // A Layer must give back the target unchanged for alpha 0, because clear pixels in a mixed
        // vector still go through the rule.
        if constexpr (std::is_base_of_v<Layer, PixelRule>)
            if (HasNone(pixels, 0xFF000000))
                continue;
        // At alpha 255 this rule comes out as the source itself, so the target need not be read.
        if constexpr (std::is_same_v<PixelRule, Over<Plain>>)
            if (HasNone(~pixels, 0xFF000000))
            {
                Store(target, pixels);
                continue;
            }
        Store(target, rule(Load(target), pixels));
    }
    // LoadFirst needs at least one pixel. The places beyond the end load as 0 and so count as
    // clear in the test below, and StoreFirst does not write them.
    if (count > 0)
    {
        const Words pixels = LoadFirst(source, count);
        if constexpr (std::is_base_of_v<Layer, PixelRule>)
            if (HasNone(pixels, 0xFF000000))
                return;
        StoreFirst(target, rule(LoadFirst(target, count), pixels), count);
    }
}

// The rows must not overlap, and count must not be negative, as it turns into an unsigned size.
void CopyRow(std::uint32_t* target, const std::uint32_t* source, int count, int)
{
    std::memcpy(target, source, count * sizeof *target);
}

// The columns must run one way, rising or falling. The AVX2 form reads columns[0] at once, so
// count must be at least 1.
void FetchColumns(std::uint32_t* buffer, const std::uint32_t* row, const int* columns, int count)
{
    int i = 0;
#ifdef ROWS_USE_AVX2
    // Unless the picture shrinks, eight columns lie within eight neighbours. Nothing is read beyond the rightmost.
    const int rightmost = columns[0] > columns[count - 1] ? columns[0] : columns[count - 1];
    // Falling columns, as in a mirrored draw, begin with the rightmost, and then the last of each
    // eight is its leftmost.
    const int leftmostOfEight = columns[0] == rightmost ? kPixelsAtOnce - 1 : 0;
    for (; i + kPixelsAtOnce <= count; i += kPixelsAtOnce)
    {
        const int left = columns[i + leftmostOfEight];
        const Words places = Load(reinterpret_cast<const std::uint32_t*>(columns + i));
        const Words near = places - static_cast<std::uint32_t>(left);
        // Columns 10, 10, 11, 11, 12, 12, 13, 13 lie at 0 to 3 from the left one, so one load and
        // a reorder do, provided column 17 is not past the rightmost. A larger distance sets a bit
        // above 7 and leads to Gather.
        const bool areNeighbours = left + kPixelsAtOnce - 1 <= rightmost && HasNone(near, ~7u);
        Store(buffer + i, areNeighbours ? Reorder(Load(row + left), near) : Gather(row, places));
    }
#endif
    for (; i < count; ++i)
        buffer[i] = row[columns[i]];
}

void FetchAlong(std::uint32_t* buffer, const std::uint32_t* pixels, int pitch, int u, int v, int stepU, int stepV,
                int count)
{
    int i = 0;
#ifdef ROWS_USE_AVX2
    // Negative steps work in unsigned numbers because the sums wrap back to the true position,
    // which is never below 0 inside the picture. From u = 1024 with a step of -128 the positions
    // 1024, 896 and 768 give columns 4, 3 and 3.
    const Words steps{0, 1, 2, 3, 4, 5, 6, 7};
    for (; i + kPixelsAtOnce <= count; i += kPixelsAtOnce, u += kPixelsAtOnce * stepU, v += kPixelsAtOnce * stepV)
    {
        const Words columns = (steps * static_cast<std::uint32_t>(stepU) + static_cast<std::uint32_t>(u)) >> 8;
        const Words rows = (steps * static_cast<std::uint32_t>(stepV) + static_cast<std::uint32_t>(v)) >> 8;
        Store(buffer + i, Gather(pixels, rows * static_cast<std::uint32_t>(pitch) + columns));
    }
#endif
    for (; i < count; ++i, u += stepU, v += stepV)
        buffer[i] = pixels[std::ptrdiff_t{v >> 8} * pitch + (u >> 8)];
}

inline RowTable MakeRows()
{
    // A rule that is not set below keeps a null pointer, which GetRow would hand out.
    RowTable rows{};
    const auto set = [&rows](Rule rule, RowFunction row) { rows[static_cast<int>(rule)] = row; };
    set(Rule::Copy, CopyRow);
    set(Rule::Gray, Row<Written<InGray>>);
    set(Rule::Dark, Row<Written<Darker>>);
    set(Rule::Light, Row<Written<Lighter>>);
    set(Rule::Sepia, Row<Written<InSepia>>);
    set(Rule::Tint, Row<Written<Tinted>>);
    set(Rule::AddColor, Row<Written<Lightened>>);
    set(Rule::Negative, Row<Written<Inverted>>);
    set(Rule::Half, Row<HalfMixed>);
    set(Rule::ColorHalf, Row<ColorHalfMixed>);
    set(Rule::Mix, Row<Mixed>);
    set(Rule::Add, Row<Combined<LimitedSum, Darker>>);
    set(Rule::Dec, Row<Combined<LimitedDifference, Darker>>);
    set(Rule::AddTint, Row<Combined<LimitedSum, Tinted>>);
    set(Rule::DecTint, Row<Combined<LimitedDifference, Tinted>>);
    set(Rule::Invert, Row<TargetInverted>);
    set(Rule::InvertAll, Row<TargetAllInverted>);
    set(Rule::NegativeFull, Row<OpaqueNegative>);
    set(Rule::Dither, Row<Dithered>);
    set(Rule::Over, Row<Over<Plain>>);
    set(Rule::OverGray, Row<Over<InGray>>);
    set(Rule::OverDark, Row<Over<Darker>>);
    set(Rule::OverLight, Row<Over<Lighter>>);
    set(Rule::OverSepia, Row<Over<InSepia>>);
    set(Rule::OverTint, Row<Over<Tinted>>);
    set(Rule::OverAddColor, Row<Over<Lightened>>);
    set(Rule::OverNegative, Row<Over<Inverted>>);
    set(Rule::OverColor, Row<Over<Flat>>);
    set(Rule::OverColorHalf, Row<OverHalf>);
    set(Rule::OverAlpha, Row<OverWeakened>);
    set(Rule::OverAdd, Row<OverCombined<LimitedSum>>);
    set(Rule::OverDec, Row<OverCombined<LimitedDifference>>);
    set(Rule::OverShadow, Row<Shadowed>);
    set(Rule::OverAddTint, Row<OverTinted<LimitedSum>>);
    set(Rule::OverDecTint, Row<OverTinted<LimitedDifference>>);
    set(Rule::FadeDark, Row<FadedFromBlack>);
    set(Rule::FadeLight, Row<FadedToWhite>);
    set(Rule::FadeAlpha, Row<FadedIn>);
    return rows;
}

} // namespace
