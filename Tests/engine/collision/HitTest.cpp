/*
 * Checks hits and containment of the collision shapes at the exact pixel where the answer changes.
 * A table gives pairs of shapes as functions that build them; the first test builds each pair,
 * asks both shapes, moves the second one pixel to the right and asks again. The other tests put
 * points against single shapes and shapes inside one another. Angles count 0x10000 to the full
 * turn, so 0x4000 is a quarter.
 */
#include "engine/collision/Shapes.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>

using namespace collision;

namespace
{

struct Pair
{
    const char* what;
    std::function<std::unique_ptr<CShape>()> first;
    std::function<std::unique_ptr<CShape>()> second; // touches the first, which lies to its left
    // The shapes themselves decide, not their extents. The slanted rectangle, 100 by 10 at an
    // eighth of a turn, reaches (50 + 5) * 0.707, almost 39, to the right, past the other's left
    // edge at 30, and still misses its corner. Circle and turned rectangle are expected to miss
    // although both are centred on (0, 0), so code that starts to test such pairs must change the
    // table too.
    bool hits;
    // Stays true for the segment from (3, 3) to (5, 5), because the rectangle's left edge merely
    // goes from 3 to 4 and the segment still crosses it.
    bool hitsOneFurther;
};

// Captures the fields by value, because the function runs after the arguments are gone. Field
// types are deduced, so arrays must be spelled std::array at the call; bare braces give nothing to
// deduce from.
template <class Shape, class... Fields>
std::function<std::unique_ptr<CShape>()> Make(Fields... fields)
{
    return [=] { return std::make_unique<Shape>(fields...); };
}

// Fixed parameter types allow bare braces for centre and size. The other two angles stay zero, so
// the box turns in the screen plane alone.
std::function<std::unique_ptr<CShape>()> MakeTurnedBox(std::array<int, 3> center, std::array<int, 3> size, int angle)
{
    return [=] { return std::make_unique<CRotatableBox>(center, size, angle, 0, 0); };
}

// Each pair touches; then the second shape moves one pixel to the right.
const Pair kPairs[] = {
    {"dots", Make<C2DDot>(3, 4), Make<C2DDot>(3, 4), true, false},
    {"dot on a corner", Make<C2DDot>(10, 20), Make<CRect>(10, 0, 20, 20), true, false},
    {"dot on the rim", Make<C2DDot>(0, 0), Make<CCircle>(3, 4, 5), true, false},
    {"dot in front of a box", Make<C2DDot>(0, 0), Make<CBox>(0, 0, 5, 5, 100, 200), true, false},
    {"segments end to end", Make<C2DLineSegment>(0, 0, 10, 10), Make<C2DLineSegment>(10, 10, 20, 0), true, false},
    {"segments on one line", Make<C2DLineSegment>(0, 0, 10, 0), Make<C2DLineSegment>(10, 0, 30, 0), true, false},
    {"segment and circle", Make<C2DLineSegment>(0, 0, 10, 0), Make<CCircle>(12, 0, 2), true, false},
    {"point-like segment and circle", Make<C2DLineSegment>(0, 0, 0, 0), Make<CCircle>(3, 4, 5), true, false},
    {"long segment and circle", Make<C2DLineSegment>(0, -15000, 0, 15000), Make<CCircle>(40, 100, 40), true, false},
    {"segment through a rectangle", Make<C2DLineSegment>(0, -50, 0, 50), Make<CRect>(0, 0, 9, 9), true, false},
    {"segment inside a rectangle", Make<C2DLineSegment>(3, 3, 5, 5), Make<CRect>(3, 0, 9, 9), true, true},
    {"segment and turned rectangle", Make<C2DLineSegment>(0, 0, 5, 0), Make<CRotatableRect>(10, 0, 40, 10, 0x4000),
     true, false},
    // Upright it would be 10 high; its turn about the x axis does not count.
    {"segment and leaning box", Make<C2DLineSegment>(-9, 5, 0, 5),
     Make<CRotatableBox>(std::array{5, 0, 0}, std::array{10, 10, 4}, 0, 0, 0x4000), true, false},
    {"circles", Make<CCircle>(0, 0, 3), Make<CCircle>(6, 8, 7), true, false},
    {"circle and sphere far behind", Make<CCircle>(0, 0, 3), Make<CSphere>(10, 0, 900, 7), true, false},
    {"spheres", Make<CSphere>(0, 0, 0, 4), Make<CSphere>(2, 3, 6, 3), true, false},
    {"circle and corner", Make<CCircle>(0, 0, 5), Make<CRect>(3, 4, 10, 10), true, false},
    {"circle and edge", Make<CCircle>(0, 0, 5), Make<CRect>(5, -10, 10, 10), true, false},
    {"sphere and box side", Make<CSphere>(0, 0, 0, 5), Make<CBox>(5, -9, 9, 9, -9, 9), true, false},
    {"sphere and box corner", Make<CSphere>(0, 0, 0, 7), Make<CBox>(2, 3, 9, 9, 6, 9), true, false},
    {"sphere in front of a box", Make<CSphere>(0, 0, 0, 7), Make<CBox>(0, 0, 9, 9, 8, 9), false, false},
    {"circle and turned rectangle", Make<CCircle>(0, 0, 9), Make<CRotatableRect>(0, 0, 9, 9, 0), false, false},
    {"sphere and turned box", Make<CSphere>(0, 0, 0, 9), MakeTurnedBox({0, 0, 0}, {9, 9, 9}, 0), false, false},
    {"rectangles", Make<CRect>(0, 0, 10, 10), Make<CRect>(10, 10, 20, 20), true, false},
    {"rectangle and box far behind", Make<CRect>(0, 0, 10, 10), Make<CBox>(10, 0, 20, 20, 800, 900), true, false},
    {"boxes", Make<CBox>(0, 0, 10, 10, 0, 5), Make<CBox>(10, 0, 20, 10, 5, 9), true, false},
    {"boxes behind each other", Make<CBox>(0, 0, 10, 10, 0, 5), Make<CBox>(0, 0, 10, 10, 6, 9), false, false},
    {"turned rectangles", Make<CRotatableRect>(0, 0, 20, 4, 0), Make<CRotatableRect>(12, 0, 30, 4, 0x4000), true,
     false},
    {"turned rectangle and rectangle", Make<CRotatableRect>(0, 0, 4, 20, 0x4000), Make<CRect>(10, -1, 20, 1), true,
     false},
    {"slanted rectangle beside a corner", Make<CRotatableRect>(0, 0, 100, 10, 0x2000), Make<CRect>(30, -40, 60, -10),
     false, false},
    {"turned boxes", MakeTurnedBox({0, 0, 0}, {20, 4, 4}, 0), MakeTurnedBox({12, 0, 4}, {30, 4, 4}, 0x4000), true,
     false},
    {"turned boxes behind each other", MakeTurnedBox({0, 0, 0}, {9, 9, 4}, 0), MakeTurnedBox({0, 0, 5}, {9, 9, 4}, 0),
     false, false},
    {"turned box and box", MakeTurnedBox({0, 0, 0}, {20, 4, 4}, 0), Make<CBox>(10, -1, 20, 1, 2, 9), true, false},
    {"turned box and box behind", MakeTurnedBox({0, 0, 0}, {20, 4, 4}, 0), Make<CBox>(0, -1, 20, 1, 3, 9), false,
     false},
    {"flat turned box and flat box behind", MakeTurnedBox({0, 0, 0}, {20, 4, 0}, 0), Make<CBox>(0, -1, 20, 1, 90, 90),
     false, false},
    {"slanted rectangle beside an upright line", Make<CRotatableRect>(0, 0, 20, 20, 0x2000),
     Make<CRect>(15, -100, 15, 100), false, false},
    {"turned box and rectangle", MakeTurnedBox({0, 0, 700}, {20, 4, 4}, 0), Make<CRect>(10, -1, 20, 1), true, false},
};

} // namespace

// Asks in both directions, since the answer must not depend on which shape is asked. The circles
// show the sums: the centres (0, 0) and (6, 8) are 10 apart, just the radii 3 + 7; after the step,
// (7, 8) is about 10.6 away and the hit is gone.
TEST(ShapeHits, TouchingCountsAndOnePixelFurtherDoesNot)
{
    for (const Pair& pair : kPairs)
    {
        SCOPED_TRACE(pair.what);
        const auto first = pair.first();
        const auto second = pair.second();
        EXPECT_EQ(first->IsHit(*second), pair.hits);
        EXPECT_EQ(second->IsHit(*first), pair.hits);
        // Changes the second shape itself, so the checks for touching must come first. Its depth
        // stays the same.
        second->Move(1, 0, 0);
        EXPECT_EQ(first->IsHit(*second), pair.hitsOneFurther);
        EXPECT_EQ(second->IsHit(*first), pair.hitsOneFurther);
    }
}

TEST(ShapeHits, PointsOfLinesAndTurnedShapes)
{
    EXPECT_TRUE(C2DLineSegment(5, 0, 5, 10).IsHitPoint2D(900, 10)); // an upright line looks at the height only
    // The ends may come in either order: the heights still run from 0 to 10, and 11 is one too
    // far.
    EXPECT_FALSE(C2DLineSegment(5, 10, 5, 0).IsHitPoint2D(5, 11));
    EXPECT_TRUE(C2DLineSegment(0, 0, 10, 5).IsHitPoint2D(20, 10)); // the line goes on beyond its ends
    // A quarter turn makes the 20 by 4 rectangle reach 2 to each side and 10 up and down, so (2,
    // 10) is a corner and (3, 0) lies one pixel outside.
    EXPECT_TRUE(CRotatableRect(0, 0, 20, 4, 0x4000).IsHitPoint2D(2, 10));
    EXPECT_FALSE(CRotatableRect(0, 0, 20, 4, 0x4000).IsHitPoint2D(3, 0));
    EXPECT_FALSE(CRotatableRect(0, 0, 0, 4, 0).IsHitPoint2D(0, 0));
    // Expected to miss at its very centre, unlike the upright box below, whose front face at depth
    // 5 counts.
    EXPECT_FALSE(CRotatableBox({0, 0, 0}, {9, 9, 9}, 0, 0, 0).IsHitPoint(0, 0, 0));
    EXPECT_TRUE(CBox(0, 0, 9, 9, 5, 9).IsHitPoint(0, 0, 5));
    EXPECT_FALSE(CBox(0, 0, 9, 9, 5, 9).IsHitPoint(0, 0, 4));
}

TEST(ShapeHits, LiesInside)
{
    const CRect rect(0, 0, 20, 20);
    const CBox box(0, 0, 20, 20, 0, 20);
    const CCircle circle(10, 10, 10);
    const CSphere sphere(10, 10, 10, 10);
    const C2DLineSegment line(0, 0, 20, 10);
    const CRotatableRect turned(10, 10, 20, 20, 0x4000);

    EXPECT_TRUE(CRect(0, 5, 20, 20).IsInside(rect));
    EXPECT_FALSE(CRect(0, 5, 21, 20).IsInside(rect));
    EXPECT_TRUE(CCircle(10, 10, 10).IsInside(rect));
    EXPECT_FALSE(CCircle(11, 10, 10).IsInside(rect));
    // A flat rectangle sets no limit in depth, so 900 does not matter. The box below ends at 20,
    // and the sphere there reaches 11 + 10 = 21.
    EXPECT_TRUE(CSphere(10, 10, 900, 10).IsInside(rect));
    EXPECT_FALSE(CSphere(10, 10, 11, 10).IsInside(box));
    EXPECT_FALSE(CBox(0, 0, 20, 20, 1, 21).IsInside(box));
    // The distance of the centres plus the inner radius may be at most the outer radius: 2 + 8 =
    // 10 fits, 3 + 8 = 11 does not. For spheres the distance includes depth.
    EXPECT_TRUE(CCircle(12, 10, 8).IsInside(circle));
    EXPECT_FALSE(CCircle(13, 10, 8).IsInside(circle));
    EXPECT_FALSE(CSphere(10, 10, 13, 8).IsInside(sphere));
    EXPECT_TRUE(CRect(4, 4, 16, 16).IsInside(circle));
    EXPECT_TRUE(C2DLineSegment(2, 1, 10, 5).IsInside(line));
    EXPECT_FALSE(C2DLineSegment(2, 1, 10, 6).IsInside(line));
    // A quarter turn leaves the square at 0 to 20, so both ends are corners of it.
    EXPECT_TRUE(C2DLineSegment(0, 0, 20, 20).IsInside(turned));
    // The small square spans 9 to 11 and would fit, yet a rotatable rectangle in an upright one,
    // and the reverse below, are expected to give no.
    EXPECT_FALSE(CRotatableRect(10, 10, 2, 2, 0).IsInside(rect));
    EXPECT_FALSE(CRect(9, 9, 11, 11).IsInside(turned));
}
