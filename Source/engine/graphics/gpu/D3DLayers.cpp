/*
 * Translates a draw mode and its number into layers, the passes that the GPU paints one after the
 * other. Each table lists rules of blend, paint and colour; the Find functions copy the rules of
 * the wanted mode in table order, and that order matters where one layer builds on the last. Modes
 * are compared for equality, so the caller must pass them without further bits such as the mirror
 * bits. A mode without a rule gives an empty list.
 */
#include "engine/graphics/gpu/D3DLayers.h"

#include <algorithm>
#include <array>
#include <span>

namespace
{

using host::GpuBlend;
using host::GpuPaint;

constexpr std::uint32_t kOpaque = 0xFF000000;
// With these modes the number is a colour, so it must not be limited to 0 to 255.
constexpr std::uint32_t kReadColor =
    DrawMode::Color | DrawMode::ColorHalf | DrawMode::Tint | DrawMode::AddColor | DrawMode::Sepia | DrawMode::AddTint;
// At 0 these modes would leave the target as it is, so FindDrawLayers returns no layers for them.
constexpr std::uint32_t kNothingAtZero =
    DrawMode::Alpha | DrawMode::Add | DrawMode::Dec | DrawMode::Multiply | DrawMode::AddTint;

// What a layer makes of the number p that comes with its mode: a colour or a strength.
using ColorOf = std::uint32_t (*)(std::uint32_t p);

constexpr std::uint32_t None(std::uint32_t)
{
    return 0;
}
constexpr std::uint32_t White(std::uint32_t)
{
    return 0xFFFFFFFF;
}
constexpr std::uint32_t Black(std::uint32_t)
{
    return kOpaque;
}
constexpr std::uint32_t HalfWhite(std::uint32_t)
{
    return 0x80FFFFFF;
}
constexpr std::uint32_t HalfBlack(std::uint32_t)
{
    return 0x80000000;
}
constexpr std::uint32_t Itself(std::uint32_t p)
{
    return p;
}
constexpr std::uint32_t OpaqueColor(std::uint32_t p)
{
    return p | kOpaque;
}
// Replaces the alpha of the colour by 128 and keeps the rest.
constexpr std::uint32_t HalfColor(std::uint32_t p)
{
    return (p & ~kOpaque) | 0x80000000;
}
// The factor copies p into all three colour bytes: 0x40 becomes 0xFF404040. It needs p below 256,
// or the bytes run into each other.
constexpr std::uint32_t Gray(std::uint32_t p)
{
    return kOpaque | p * 0x10101;
}
// White with p as its alpha: 0x40 gives 0x40FFFFFF.
constexpr std::uint32_t WhiteVeil(std::uint32_t p)
{
    return p << 24 | 0xFFFFFF;
}
constexpr std::uint32_t BlackVeil(std::uint32_t p)
{
    return p << 24;
}

// One layer of a mode. Several make up what one blend cannot: Blur takes the picture at 0x80 and
// adds it four times at 0x20, moved by one to each side, which comes to 0x100 and so keeps the
// brightness.
struct Rule
{
    std::uint32_t mode;
    GpuBlend blend;
    GpuPaint paint;
    ColorOf color = White;
    ColorOf added = None;
    Point offset = {};
};

// The rules of one mode follow each other.
constexpr Rule bltRules[] = {
    {DrawMode::Normal, GpuBlend::Off, GpuPaint::TextureAlpha},
    {DrawMode::Color, GpuBlend::Off, GpuPaint::Flat, Itself},
    {DrawMode::Gray, GpuBlend::Off, GpuPaint::Gray},
    {DrawMode::ColorHalf, GpuBlend::Over, GpuPaint::Flat, HalfColor},
    {DrawMode::Dark, GpuBlend::Off, GpuPaint::TextureAlpha, Gray},
    {DrawMode::Light, GpuBlend::Off, GpuPaint::TextureAlpha},
    {DrawMode::Light, GpuBlend::Over, GpuPaint::Flat, WhiteVeil},
    {DrawMode::Half, GpuBlend::Over, GpuPaint::ColorAlpha, HalfWhite},
    {DrawMode::Alpha, GpuBlend::Over, GpuPaint::ColorAlpha, WhiteVeil},
    {DrawMode::Add, GpuBlend::Add, GpuPaint::ColorAlpha, WhiteVeil},
    {DrawMode::Dec, GpuBlend::Invert, GpuPaint::Flat},
    {DrawMode::Dec, GpuBlend::Add, GpuPaint::ColorAlpha, WhiteVeil},
    {DrawMode::Dec, GpuBlend::Invert, GpuPaint::Flat},
    {DrawMode::Tint, GpuBlend::Off, GpuPaint::TextureAlpha, Itself},
    {DrawMode::AddColor, GpuBlend::Off, GpuPaint::TextureAlpha, White, Itself},
    {DrawMode::Sepia, GpuBlend::Off, GpuPaint::Sepia, Itself},
    {DrawMode::AddTint, GpuBlend::AddAll, GpuPaint::ColorAlpha, Itself},
    {DrawMode::Negative, GpuBlend::Off, GpuPaint::TextureAlpha},
    {DrawMode::Negative, GpuBlend::Invert, GpuPaint::Flat},
    {DrawMode::Blur, GpuBlend::Off, GpuPaint::TextureAlpha, [](std::uint32_t) { return 0xFF808080; }},
    {DrawMode::Blur, GpuBlend::AddAll, GpuPaint::TextureAlpha, [](std::uint32_t) { return 0xFF202020; }, None, {-1, 0}},
    {DrawMode::Blur, GpuBlend::AddAll, GpuPaint::TextureAlpha, [](std::uint32_t) { return 0xFF202020; }, None, {1, 0}},
    {DrawMode::Blur, GpuBlend::AddAll, GpuPaint::TextureAlpha, [](std::uint32_t) { return 0xFF202020; }, None, {0, -1}},
    {DrawMode::Blur, GpuBlend::AddAll, GpuPaint::TextureAlpha, [](std::uint32_t) { return 0xFF202020; }, None, {0, 1}},
    {DrawMode::Multiply, GpuBlend::Multiply, GpuPaint::ColorAlpha, WhiteVeil},
};

// Dec subtracts by adding to the inverted target: 200 less 50 goes 55, 105, 150, and a sum cut off
// at 255 ends at 0. Negative puts the picture on an inverted target and inverts again, so an
// opaque 200 ends as 55 while the target under transparent pixels comes back unchanged.
constexpr Rule drawRules[] = {
    {DrawMode::Normal, GpuBlend::Over, GpuPaint::TextureAlpha},
    {DrawMode::Color, GpuBlend::Over, GpuPaint::TextureAlpha, Black, Itself},
    {DrawMode::Gray, GpuBlend::Over, GpuPaint::Gray},
    {DrawMode::ColorHalf, GpuBlend::Over, GpuPaint::BothAlphas, HalfBlack, Itself},
    {DrawMode::Dark, GpuBlend::Over, GpuPaint::TextureAlpha, Gray},
    {DrawMode::Light, GpuBlend::Over, GpuPaint::Light, Gray},
    {DrawMode::Half, GpuBlend::Over, GpuPaint::BothAlphas, HalfWhite},
    {DrawMode::Alpha, GpuBlend::Over, GpuPaint::BothAlphas, WhiteVeil},
    {DrawMode::Add, GpuBlend::Add, GpuPaint::BothAlphas, WhiteVeil},
    {DrawMode::Dec, GpuBlend::Invert, GpuPaint::Flat},
    {DrawMode::Dec, GpuBlend::Add, GpuPaint::BothAlphas, WhiteVeil},
    {DrawMode::Dec, GpuBlend::Invert, GpuPaint::Flat},
    {DrawMode::Tint, GpuBlend::Over, GpuPaint::TextureAlpha, Itself},
    {DrawMode::AddColor, GpuBlend::Over, GpuPaint::TextureAlpha, White, Itself},
    {DrawMode::Sepia, GpuBlend::Over, GpuPaint::Sepia, Itself},
    {DrawMode::AddTint, GpuBlend::Add, GpuPaint::BothAlphas, OpaqueColor},
    {DrawMode::Negative, GpuBlend::Invert, GpuPaint::Flat},
    {DrawMode::Negative, GpuBlend::Over, GpuPaint::TextureAlpha},
    {DrawMode::Negative, GpuBlend::Invert, GpuPaint::Flat},
    {DrawMode::Shadow, GpuBlend::Over, GpuPaint::BothAlphas, BlackVeil},
    {DrawMode::Multiply, GpuBlend::Multiply, GpuPaint::BothAlphas, WhiteVeil},
};

// The picture's alpha is a mask that p sweeps through: up to the middle it is weakened, from there on filled.
constexpr std::array<Rule, 5> FadeRules(GpuPaint sweep)
{
    // The strength runs from 0 to 254 twice: p = 64 gives 128, 127 gives 254, 128 starts again at
    // 0 and 192 gives 128. The two halves of the sweep go with different paints.
    constexpr ColorOf black = [](std::uint32_t p) { return (p * 2 & 0xFF) << 24; };
    constexpr ColorOf white = [](std::uint32_t p) { return (p * 2 & 0xFF) << 24 | 0xFFFFFF; };
    // Dark and Light first lay down the picture itself and then cover it through the sweep; Alpha
    // has the sweep alone.
    return {{
        {DrawMode::Dark, GpuBlend::Off, GpuPaint::TextureAlpha},
        {DrawMode::Dark, GpuBlend::Under, sweep, black},
        {DrawMode::Light, GpuBlend::Off, GpuPaint::TextureAlpha},
        {DrawMode::Light, GpuBlend::Over, sweep, black, White},
        {DrawMode::Alpha, GpuBlend::Over, sweep, white},
    }};
}

constexpr auto lowFadeRules = FadeRules(GpuPaint::BothAlphas);
constexpr auto highFadeRules = FadeRules(GpuPaint::SumOfAlphas);

std::span<const Rule> FindRules(DrawFamily family, std::uint32_t p)
{
    if (family == DrawFamily::Blt)
        return bltRules;
    if (family == DrawFamily::Draw)
        return drawRules;
    // The change at 128 makes no jump: at 127 the mask is multiplied by nearly 1, at 128 it gets 0
    // added.
    return p < 128 ? lowFadeRules : highFadeRules;
}

struct FillRule
{
    std::uint32_t mode;
    GpuBlend blend;
    int alpha;
};

constexpr int kStrength = -1; // the alpha that comes with the mode

// Dec needs the same three steps as in the draw tables, with the inverting layers before and after
// the addition.
constexpr FillRule fillRules[] = {
    {DrawMode::Normal, GpuBlend::Off, 255},       {DrawMode::Half, GpuBlend::Over, 128},
    {DrawMode::Alpha, GpuBlend::Over, kStrength}, {DrawMode::Add, GpuBlend::Add, kStrength},
    {DrawMode::Dec, GpuBlend::Invert, 255},       {DrawMode::Dec, GpuBlend::Add, kStrength},
    {DrawMode::Dec, GpuBlend::Invert, 255},       {DrawMode::Negative, GpuBlend::Invert, 255},
};

// Each channel on its way to `goal`, `p` of 256.
std::uint32_t Approach(std::uint32_t color, int goal, int p)
{
    std::uint32_t result = 0;
    for (int shift = 0; shift < 24; shift += 8)
    {
        // Signed arithmetic lets a channel fall as well as rise: 200 towards 0 with p = 128 gives
        // 100. The alpha byte stays 0, and FindFillLayers sets it.
        const int channel = color >> shift & 0xFF;
        result |= static_cast<std::uint32_t>(channel + (goal - channel) * p / 256) << shift;
    }
    return result;
}

} // namespace

GpuLayers FindDrawLayers(DrawFamily family, std::uint32_t mode, int param)
{
    // A colour keeps all its bits, also when it arrives as a negative int; a strength is clamped
    // so that the shifts and products in the colour functions fit.
    const std::uint32_t p = mode & kReadColor ? param : std::clamp(param, 0, 255);
    GpuLayers layers;
    if (p == 0 && (mode & kNothingAtZero))
        return layers;
    for (const Rule& rule : FindRules(family, p))
        if (rule.mode == mode)
            layers.push_back({rule.blend, rule.paint, {rule.color(p), rule.color(p)}, rule.added(p), rule.offset});
    return layers;
}

// The end colour counts in the modes Normal and Add only; the others fill evenly with the start
// colour.
GpuLayers FindFillLayers(const LineColor& color, std::uint32_t mode, int param)
{
    const int strength = std::clamp(param, 0, 255);
    const bool isGradient = mode == DrawMode::Normal || mode == DrawMode::Add;
    GpuLayers layers;
    for (const FillRule& rule : fillRules)
    {
        if (rule.mode != mode)
            continue;
        const std::uint32_t alpha = rule.alpha == kStrength ? strength : rule.alpha;
        // Inverting needs full white, whatever the fill colour. Otherwise the alpha of the colour
        // gives way to that of the rule: 0xFF112233 at strength 64 becomes 0x40112233.
        const auto paint = [&](std::uint32_t each) {
            return rule.blend == GpuBlend::Invert ? White(0) : (each & ~kOpaque) | alpha << 24;
        };
        layers.push_back(
            {rule.blend, GpuPaint::Flat, {paint(color.start), paint(isGradient ? color.end : color.start)}});
    }
    return layers;
}

// Darkening and lightening an even colour needs no blending: the new colour is worked out here and
// filled in normal mode, whose rule ignores the number 0.
GpuLayers FindLineLayers(const LineColor& color, std::uint32_t mode, int param)
{
    const int strength = std::clamp(param, 0, 255);
    // Strength 0 gives 256 - 0, the whole way to black, while 255 leaves the colour almost as it
    // was.
    if (mode == DrawMode::Dark && !color.isGradient)
        return FindFillLayers(Approach(color.start, 0, 256 - strength), DrawMode::Normal, 0);
    // Here 0 changes nothing: a channel of 100 at strength 128 rises by 155 * 128 / 256 = 77 to
    // 177.
    if (mode == DrawMode::Light && !color.isGradient)
        return FindFillLayers(Approach(color.start, 255, strength), DrawMode::Normal, 0);
    return FindFillLayers(color, mode, param);
}
