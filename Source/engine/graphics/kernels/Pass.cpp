/*
 * Turns a family, shape, mode and number into a Pass: the rule for the pixels, its strength p and
 * a colour. No pass means that nothing is drawn, because the mode is unknown there or the number
 * is too low. The tables hold the regular modes and FindEffect reads them; FindBltPass,
 * FindBlendPass and FindFadePass settle the exceptions of their family around that. Fills take the
 * rules of a stretched blt with their own colour, and lines start from a fill and change its
 * alpha.
 */
#include "engine/graphics/kernels/Pass.h"

#include <algorithm>

namespace
{

constexpr std::uint32_t kOpaque = 0xFF000000;
constexpr std::uint32_t kWhite = 0xFFFFFF;

// How a mode reads its number.
enum class Reads
{
    Nothing,
    Color,
    ColorNotZero, // 0 draws nothing
    Strength,     // 0 to 256
    Weight        // 1 to 256; below, nothing is drawn
};

// One row of a table. The mode is compared as a whole, so mirror bits must be gone before.
struct Effect
{
    std::uint32_t mode;
    Reads reads;
    Rule rule;
    Rule full; // the same as `rule` at the strength 256, but quicker
};

// Color, ColorHalf and Dither are missing because FindBltPass settles them earlier; Shadow has no
// row, so a blt draws nothing for it.
constexpr Effect bltEffects[] = {
    {DrawMode::Normal, Reads::Nothing, Rule::Copy, Rule::Copy},
    {DrawMode::Gray, Reads::Nothing, Rule::Gray, Rule::Gray},
    {DrawMode::Dark, Reads::Strength, Rule::Dark, Rule::Copy},
    {DrawMode::Light, Reads::Strength, Rule::Light, Rule::Light},
    {DrawMode::Half, Reads::Nothing, Rule::Half, Rule::Half},
    {DrawMode::Alpha, Reads::Weight, Rule::Mix, Rule::Copy},
    {DrawMode::Add, Reads::Weight, Rule::Add, Rule::Add},
    {DrawMode::Dec, Reads::Weight, Rule::Dec, Rule::Dec},
    {DrawMode::Tint, Reads::Color, Rule::Tint, Rule::Tint},
    {DrawMode::AddColor, Reads::Color, Rule::AddColor, Rule::AddColor},
    {DrawMode::Sepia, Reads::Color, Rule::Sepia, Rule::Sepia},
    {DrawMode::AddTint, Reads::ColorNotZero, Rule::AddTint, Rule::AddTint},
    {DrawMode::DecTint, Reads::Color, Rule::DecTint, Rule::DecTint},
    {DrawMode::Negative, Reads::Nothing, Rule::Negative, Rule::Negative},
};

// Half is missing since FindBlendPass turns it into Alpha at 128; the row for ColorHalf is reached
// by quads only.
constexpr Effect drawEffects[] = {
    {DrawMode::Normal, Reads::Nothing, Rule::Over, Rule::Over},
    {DrawMode::Color, Reads::Color, Rule::OverColor, Rule::OverColor},
    {DrawMode::Gray, Reads::Nothing, Rule::OverGray, Rule::OverGray},
    {DrawMode::ColorHalf, Reads::Color, Rule::OverColorHalf, Rule::OverColorHalf},
    {DrawMode::Dark, Reads::Strength, Rule::OverDark, Rule::Over},
    {DrawMode::Light, Reads::Strength, Rule::OverLight, Rule::OverLight},
    {DrawMode::Alpha, Reads::Weight, Rule::OverAlpha, Rule::Over},
    {DrawMode::Add, Reads::Weight, Rule::OverAdd, Rule::OverAdd},
    {DrawMode::Dec, Reads::Weight, Rule::OverDec, Rule::OverDec},
    {DrawMode::Tint, Reads::Color, Rule::OverTint, Rule::OverTint},
    {DrawMode::AddColor, Reads::Color, Rule::OverAddColor, Rule::OverAddColor},
    {DrawMode::Sepia, Reads::Color, Rule::OverSepia, Rule::OverSepia},
    {DrawMode::AddTint, Reads::ColorNotZero, Rule::OverAddTint, Rule::OverAddTint},
    {DrawMode::DecTint, Reads::Color, Rule::OverDecTint, Rule::OverDecTint},
    {DrawMode::Negative, Reads::Nothing, Rule::OverNegative, Rule::OverNegative},
    {DrawMode::Shadow, Reads::Weight, Rule::OverShadow, Rule::OverShadow},
};

// Tells for every shape which modes a fade knows, but its rules are used by the point form only.
constexpr Effect fadeEffects[] = {
    {DrawMode::Dark, Reads::Strength, Rule::FadeDark, Rule::FadeDark},
    {DrawMode::Light, Reads::Strength, Rule::FadeLight, Rule::FadeLight},
    {DrawMode::Alpha, Reads::Strength, Rule::FadeAlpha, Rule::FadeAlpha},
};

template <std::size_t Count>
std::optional<Pass> FindEffect(const Effect (&effects)[Count], std::uint32_t mode, int param)
{
    const auto effect = std::find_if(std::begin(effects), std::end(effects),
                                     [mode](const Effect& effect) { return effect.mode == mode; });
    if (effect == std::end(effects))
        return std::nullopt;
    // Alpha at 300 is cut to 256 and takes the quicker rule; at 0 it gives no pass, while Dark at
    // 0 gives one with p 0. Colours pass through unchanged.
    switch (effect->reads)
    {
    case Reads::ColorNotZero:
        if (param == 0)
            return std::nullopt;
        break;
    case Reads::Weight:
        if (param < 1)
            return std::nullopt;
        [[fallthrough]];
    case Reads::Strength:
        param = std::clamp(param, 0, 256);
        return Pass{param == 256 ? effect->full : effect->rule, param, {}};
    default:
        break;
    }
    return Pass{effect->rule, param, {}};
}

Pass FlatPass(Rule rule, std::uint32_t color)
{
    return {rule, 0, color};
}

std::optional<Pass> FindDitherPass(int param)
{
    // One level for each 16: 15 gives level 0 and no pass, 16 gives level 1, and 240 gives level
    // 15, which already copies everything.
    const int level = param >> 4;
    if (level <= 0)
        return std::nullopt;
    return Pass{level < 15 ? Rule::Dither : Rule::Copy, level, {}};
}

// The shapes differ in what they do to the alpha, and where a strength ends.
std::optional<Pass> FindBltPass(DrawShape shape, std::uint32_t mode, int param)
{
    // The exceptions have to come before the table, whose rows would match some of these modes,
    // too.
    const bool isPoint = shape == DrawShape::Point;
    const std::uint32_t color = static_cast<std::uint32_t>(param);
    if (mode == DrawMode::Color)
        return FlatPass(Rule::Copy, color);
    if (mode == DrawMode::ColorHalf && shape == DrawShape::Stretch)
        return Pass{Rule::ColorHalf, param, {}};
    if (mode == DrawMode::ColorHalf)
        return FlatPass(Rule::Half, isPoint ? color : color | kOpaque);
    if (mode == DrawMode::Dither && shape != DrawShape::Quad)
        return FindDitherPass(param);
    // All bits become 0, the alpha included; the point form keeps the rule Dark at p 0.
    if (mode == DrawMode::Dark && !isPoint && param <= 0)
        return FlatPass(Rule::Copy, 0);
    if (mode == DrawMode::Light && !isPoint && param >= 256)
        return FlatPass(Rule::Copy, kWhite);
    // 128 is half of 256, so the rule of the mode Half will do. Stretched pictures, and fills with
    // them, stay with Mix.
    if (mode == DrawMode::Alpha && param == 128 && shape != DrawShape::Stretch)
        return Pass{Rule::Half, 0, {}};
    if (mode == DrawMode::Negative && shape == DrawShape::Quad)
        return Pass{Rule::NegativeFull, 0, {}};
    return FindEffect(bltEffects, mode, param);
}

std::optional<Pass> FindBlendPass(DrawShape shape, std::uint32_t mode, int param)
{
    const bool isReplacing = mode == DrawMode::ColorHalf || mode == DrawMode::Half || mode == DrawMode::Dither;
    if (isReplacing && shape != DrawShape::Quad)
        return FindBltPass(shape, mode, param);
    // Only a quad still has Half here; the other shapes have returned above.
    if (mode == DrawMode::Half)
        return FindEffect(drawEffects, DrawMode::Alpha, 128);
    return FindEffect(drawEffects, mode, param);
}

// Only the point form sweeps; the others change the whole picture evenly.
std::optional<Pass> FindFadePass(DrawShape shape, std::uint32_t mode, int param)
{
    const std::optional<Pass> pass = FindEffect(fadeEffects, mode, param);
    // Light at 256 or more makes the point form plain white; without a pass the mode cannot be
    // Light, so nothing comes back.
    if (!pass || shape == DrawShape::Point)
        return mode == DrawMode::Light && param >= 256 ? FlatPass(Rule::Copy, kWhite) : pass;
    return shape == DrawShape::Stretch ? FindBltPass(shape, mode, param) : FindBlendPass(shape, mode, param);
}

} // namespace

std::optional<Pass> FindDrawPass(DrawFamily family, DrawShape shape, std::uint32_t mode, int param)
{
    switch (family)
    {
    case DrawFamily::Blt:
        return FindBltPass(shape, mode, param);
    case DrawFamily::Draw:
        return FindBlendPass(shape, mode, param);
    case DrawFamily::Fade:
        return FindFadePass(shape, mode, param);
    }
    return std::nullopt;
}

std::optional<Pass> FindFillPass(std::uint32_t color, std::uint32_t mode, int param)
{
    // FindBltPass would take more modes than a fill has, so the others are turned away first.
    static constexpr std::uint32_t modes[] = {DrawMode::Normal, DrawMode::Dither, DrawMode::Half,    DrawMode::Alpha,
                                              DrawMode::Add,    DrawMode::Dec,    DrawMode::Negative};
    if (std::find(std::begin(modes), std::end(modes), mode) == std::end(modes))
        return std::nullopt;
    std::optional<Pass> pass =
        mode == DrawMode::Negative ? Pass{Rule::Invert, 0, {}} : FindBltPass(DrawShape::Stretch, mode, param);
    // Replaces the colour that FindBltPass left: 0x123456 becomes 0xFF123456.
    if (pass)
        pass->color = color | kOpaque;
    return pass;
}

// As a fill, but for the alpha that lines leave behind.
std::optional<Pass> FindLinePass(LineShape shape, bool isGradient, std::uint32_t color, std::uint32_t mode, int param)
{
    if (mode == DrawMode::Dither || (mode == DrawMode::Negative && isGradient))
        return std::nullopt;

    // A slanted line leaves its mark even at the strength 0: the alpha is gone.
    const bool isSlanted = shape == LineShape::Slanted;
    // Alpha at 0 would give no pass, so a slanted line asks for 1 and gets p set back to 0 below.
    std::optional<Pass> pass = FindFillPass(color, mode, isSlanted ? std::max(param, 1) : param);
    if (!pass)
        return std::nullopt;
    if (isSlanted)
        pass->p = std::clamp(param, 0, 256);

    // The alpha that FindFillPass has set is kept or cleared from here on. A gradient of 0x123456
    // that is not slanted keeps 0xFF123456 in the mode Alpha at 256, but becomes 0x00123456 at
    // 255.
    const bool isCovering = mode == DrawMode::Alpha && param >= 256;
    if (mode == DrawMode::Negative)
        pass->rule = shape == LineShape::Across ? Rule::Invert : Rule::InvertAll;
    else if (isSlanted && mode == DrawMode::Normal)
        pass->color = color;
    else if (isSlanted || (isGradient && !isCovering) || (mode == DrawMode::Dec && shape == LineShape::Down))
        pass->color = color & ~kOpaque;
    return pass;
}

// Gives the four pixels from x on as bits 0 to 3. The table holds 1 to 16 once each, so a level
// sets that many pixels of a 4 by 4 tile. Level 1 at x 0 and y 3 meets the 1 at x 2 and returns 4.
int DitherPattern(int level, int x, int y)
{
    // The level from which on a pixel is set, by x and y.
    static constexpr int from[4][4] = {{14, 2, 15, 4}, {8, 11, 6, 10}, {16, 3, 13, 1}, {5, 9, 7, 12}};
    int pattern = 0;
    for (int i = 0; i < 4; ++i)
        pattern |= (level >= from[(x + i) & 3][y & 3]) << i;
    return pattern;
}
