/*
 * Runs FindNearest over a table of small layouts and compares the target number it returns with
 * the expected one. A row holds the direction, the starting point, the targets and the rule, so a
 * new case is one more row.
 */
#include "ui/widgets/FocusSearch.h"

#include <gtest/gtest.h>

#include <vector>

namespace
{

// Stands for an empty result, so no target in the table may have this number.
constexpr int kNothing = -1;

struct Case
{
    const char* what;
    Direction direction;
    Point origin;
    std::vector<FocusTarget> targets;
    FocusRule rule;
    int expected;
};

} // namespace

TEST(FocusSearch, FindsTheNearestOfTheNextLine)
{
    using enum Direction;
    const std::vector<FocusTarget> grid = {{0, {0, 0}},  {1, {100, 0}},  {2, {200, 0}},
                                           {3, {0, 50}}, {4, {100, 50}}, {5, {200, 50}}};
    // The grid cases trace by hand: Down from {100, 50} finds no row below, goes round to the top
    // and takes target 1 at {100, 0}.
    const Case cases[] = {
        {"the next column", Left, {200, 50}, grid, {}, 4},
        {"round from the left edge, on the nearest row", Left, {0, 48}, grid, {}, 5},
        {"stops at the edge", Left, {0, 0}, grid, {.wraps = false}, kNothing},
        {"round from the bottom", Down, {100, 50}, grid, {}, 1},
        {"a near column before a near row", Right, {0, 0}, {{0, {10, 400}}, {1, {20, 0}}}, {}, 0},
        {"by distance", Right, {0, 0}, {{0, {10, 400}}, {1, {20, 0}}}, {.isByDistance = true}, 1},
        {"only on the same row", Right, {0, 0}, {{0, {10, 400}}, {1, {20, 0}}}, {.isSameLine = true}, 1},
        {"of two the lower one", Right, {0, 50}, {{0, {10, 40}}, {1, {10, 60}}}, {}, 1},
        {"of two the one further right", Up, {50, 50}, {{0, {60, 10}}, {1, {40, 10}}}, {}, 0},
        {"nothing at all", Up, {50, 50}, {}, {}, kNothing},
    };
    for (const Case& test : cases)
        EXPECT_EQ(FindNearest(test.direction, test.origin, test.targets, test.rule).value_or(kNothing), test.expected)
            << test.what;
}
