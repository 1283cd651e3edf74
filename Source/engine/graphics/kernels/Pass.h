#pragma once

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/kernels/RowRules.h"

#include <cstdint>
#include <optional>

// How source pixels find their place. The same mode is not the same rule in each shape.
enum class DrawShape
{
    Point,
    Stretch,
    Quad
};

enum class LineShape
{
    Across,
    Down,
    Slanted
};

// One rule, run over all rows of a draw, fill or line.
struct Pass
{
    Rule rule;
    int p = 0;                          // for Rule::Dither the level, 1 to 14
    std::optional<std::uint32_t> color; // stands for the source picture
};

// The rule of a mode without mirror bits; nothing where the mode draws nothing.
std::optional<Pass> FindDrawPass(DrawFamily family, DrawShape shape, std::uint32_t mode, int param);
std::optional<Pass> FindFillPass(std::uint32_t color, std::uint32_t mode, int param);
std::optional<Pass> FindLinePass(LineShape shape, bool isGradient, std::uint32_t color, std::uint32_t mode, int param);

// The pixels of a row (bit x mod 4) that a dither of that level sets.
int DitherPattern(int level, int x, int y);
