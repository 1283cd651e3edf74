/*
 * Checks what changes to single shapes do to their edges, down to the rounding of odd sizes, and
 * that shapes survive a trip through a file. Extents are compared as four numbers at once. The
 * file helpers write the kind and then the fields, which is the order LoadShape reads them in.
 */
#include "engine/collision/Shapes.h"

#include "engine/platform/file/File.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

using namespace collision;

namespace
{

using Extent = std::array<int, 4>;

Extent ExtentOf(const CShape& shape)
{
    return {shape.GetLeft(), shape.GetTop(), shape.GetRight(), shape.GetBottom()};
}

// Save leaves out the kind, so it is written first for LoadShape to pick the class. The check for
// the end shows that loading takes as many bytes as saving wrote.
std::unique_ptr<CShape> SaveAndLoad(const CShape& shape)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteWord(static_cast<std::uint16_t>(shape.GetKind()));
    shape.Save(file);
    file.Rewind();
    std::unique_ptr<CShape> loaded = LoadShape(file);
    EXPECT_TRUE(file.IsAtEnd());
    return loaded;
}

// Takes bare numbers, so a test can make records with an unknown kind or too few values. The
// result is null if no shape comes of them.
std::unique_ptr<CShape> LoadRecord(ShapeKind kind, const std::vector<int>& values)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteWord(static_cast<std::uint16_t>(kind));
    for (const int value : values)
        file.WriteInt(value);
    file.Rewind();
    return LoadShape(file);
}

} // namespace

TEST(Shape, SizesGrowAndShrinkAroundTheCenter)
{
    CRect rect(0, 0, 10, 10);
    // Shrinking by 3 takes 3 / 2 = 1 from each side and leaves a width of 8, not 7. Growing by 5
    // below gives 2 to the left and 3 to the right, so 15 is met exactly.
    rect.SetWidth(7); // both halves of an odd shrink are cut down
    EXPECT_EQ(ExtentOf(rect), (Extent{1, 0, 9, 10}));
    CRect wider(0, 0, 10, 0);
    wider.SetWidth(15);
    EXPECT_EQ(ExtentOf(wider), (Extent{-2, 0, 13, 0}));

    CCircle circle(0, 0, 5);
    circle.SetWidth(7);
    EXPECT_EQ(circle.GetRadius(), 4);
    // From -4 to 8 is 12 wide, so the radius becomes 6 and the centre moves to x = 2.
    circle.SetRight(8); // the left edge stays
    EXPECT_EQ(ExtentOf(circle), (Extent{-4, -6, 8, 6}));

    CRotatableRect turned(100, 50, 20, 11, 0x4000);
    EXPECT_EQ(ExtentOf(turned), (Extent{94, 40, 105, 60}));
    // Shifts the whole rectangle by -94 and keeps its size, where the circle above changed its
    // own.
    turned.SetLeft(0);
    EXPECT_EQ(ExtentOf(turned), (Extent{0, 40, 11, 60}));
}

TEST(Shape, FlatShapesHaveNoDepth)
{
    CCircle circle(1, 2, 3);
    circle.Move(0, 0, 50);
    circle.SetDepth(9);
    circle.RotateX(0x4000);
    circle.FlipZ();
    EXPECT_EQ(circle.GetRadius(), 3);
    EXPECT_EQ(circle.GetCenterY(), 2);
    EXPECT_EQ(circle.GetDepth() | circle.GetFront() | circle.GetBack() | circle.GetCenterZ(), 0);

    CSphere sphere(1, 2, 3, 4);
    sphere.Move(0, 0, 50);
    EXPECT_EQ(sphere.GetFront(), 49);
    EXPECT_EQ(sphere.GetDepth(), 8);
}

TEST(Shape, TurnsAroundTheOrigin)
{
    CCircle circle(100, 0, 7);
    // The turn goes around (0, 0), not around the shape's centre, so (100, 0) moves to (0, 100).
    circle.Rotate(0x4000);
    EXPECT_EQ(ExtentOf(circle), (Extent{-7, 93, 7, 107}));
    circle.Rotate(0x10000);
    EXPECT_EQ(circle.GetCenterY(), 100);

    CRotatableRect rect(0, 0, 10, 4, 0);
    rect.Rotate(0x4000);
    EXPECT_EQ(rect.GetRotation(), 0x4000);
    EXPECT_EQ(ExtentOf(rect), (Extent{-2, -5, 2, 5}));
    // A mirror image turns the other way: -0x4000 wraps to 0xC000.
    rect.FlipX();
    EXPECT_EQ(rect.GetRotation(), 0xC000);

    CBox box(0, 10, 0, 10, 0, 0); // a point at (0, 10, 0)
    box.RotateX(0x4000);
    EXPECT_EQ(box.GetCenterZ(), 10);
    box.RotateY(0x4000);
    EXPECT_EQ(box.GetCenterX(), 10);
}

TEST(Shape, MirrorsExactlyEvenWithOddSizes)
{
    CRotatableRect odd(10, 0, 5, 2, 0); // 8 to 13
    // A width of 5 reaches 2 to the left of the centre and 3 to the right. The edges 8 and 13 must
    // become -13 and -8, which needs the centre -11; -10 would give -12 to -7.
    odd.FlipX();
    EXPECT_EQ(odd.GetCenterX(), -11);
    EXPECT_EQ(ExtentOf(odd), (Extent{-13, -1, -8, 1}));

    C2DLineSegment rising(1, 2, 5, 9);
    // The ends trade places so that the left one, (-5, 9), comes first; top and bottom follow that
    // order, hence 9 before 2.
    rising.FlipX();
    EXPECT_EQ(ExtentOf(rising), (Extent{-5, 9, -1, 2}));
}

TEST(Shape, ScalesAndInflatesByTheStrongestFactor)
{
    CCircle circle(10, 10, 10);
    // 256 stands for factor 1. The centre goes to (20, 10), and the radius takes the largest
    // factor, 2.
    circle.Scale(512, 256, 256);
    EXPECT_EQ(ExtentOf(circle), (Extent{0, -10, 40, 30}));
    circle.Inflate(-3, 0, 0);
    EXPECT_EQ(circle.GetRadius(), 17);
    CSphere sphere(0, 0, 0, 10);
    sphere.Inflate(-3, 0, 0);
    EXPECT_EQ(sphere.GetRadius(), 13);

    CRotatableRect upright(0, 0, 10, 20, 0x4000);
    upright.Inflate(1, 0, 0); // along the screen, so along the rectangle's height
    EXPECT_EQ(upright.GetWidth(), 10);
    EXPECT_EQ(upright.GetHeight(), 22);
    // Half turns reverse axes but must not reverse the growth: each size gains twice its amount.
    CRotatableBox box({0, 0, 0}, {10, 20, 30}, 0x8000, 0, 0x8000);
    box.Inflate(1, 2, 3);
    EXPECT_EQ(box.GetWidth(), 12);
    EXPECT_EQ(box.GetHeight(), 24);
    EXPECT_EQ(box.GetDepth(), 36);
}

TEST(Shape, ExtentOfATurnedRectangleFollowsItsCorners)
{
    // The step gives 256 angles, from 0 to 0xFFFF.
    for (int angle = 0; angle < 0x10000; angle += 257)
    {
        const CRotatableRect rect(5, -7, 60, 41, angle);
        std::vector<int> x;
        std::vector<int> y;
        for (int corner = 0; corner < 4; ++corner)
        {
            x.push_back(rect.Corner(corner)[0]);
            y.push_back(rect.Corner(corner)[1]);
        }
        EXPECT_EQ(ExtentOf(rect),
                  (Extent{std::ranges::min(x), std::ranges::min(y), std::ranges::max(x), std::ranges::max(y)}))
            << angle;
    }
}

TEST(Shape, RectanglesFromFilesCanTurn)
{
    const auto flat = LoadRecord(ShapeKind::Rect, {10, 20, 30, 60, 0, 0});
    ASSERT_TRUE(flat);
    EXPECT_EQ(flat->GetKind(), ShapeKind::RotatableRect);
    EXPECT_EQ(ExtentOf(*flat), (Extent{10, 20, 30, 60}));
    // Differing front and back make a box of the record; equal ones, as above, make a flat
    // rectangle.
    const auto deep = LoadRecord(ShapeKind::Rect, {10, 20, 30, 60, 5, 9});
    ASSERT_TRUE(deep);
    EXPECT_EQ(deep->GetKind(), ShapeKind::RotatableBox);
    EXPECT_EQ(deep->GetCenterZ(), 7);
    EXPECT_EQ(deep->GetDepth(), 4);
}

TEST(Shape, KeepsItsFieldsInAFile)
{
    // Filled in a function called on the spot, because unique pointers cannot be copied out of an
    // initializer list. A plain CRect is absent, since its record comes back as another kind.
    const std::vector<std::unique_ptr<CShape>> shapes = [] {
        std::vector<std::unique_ptr<CShape>> list;
        list.push_back(std::make_unique<CRotatableRect>(1, 2, 3, 4, 0x12345));
        list.push_back(std::make_unique<CCircle>(1, 2, 3));
        list.push_back(std::make_unique<C2DLineSegment>(1, 2, 3, 4));
        list.push_back(std::make_unique<C2DDot>(1, 2));
        list.push_back(std::make_unique<CBox>(1, 2, 3, 4, 5, 6));
        list.push_back(std::make_unique<CRotatableBox>(std::array{1, 2, 3}, std::array{4, 5, 6}, -1, 0x4000, 0x8000));
        list.push_back(std::make_unique<CSphere>(1, 2, 3, 4));
        return list;
    }();
    for (const auto& shape : shapes)
    {
        SCOPED_TRACE(int(shape->GetKind()));
        const auto loaded = SaveAndLoad(*shape);
        ASSERT_TRUE(loaded);
        EXPECT_EQ(loaded->GetKind(), shape->GetKind());
        EXPECT_EQ(ExtentOf(*loaded), ExtentOf(*shape));
        EXPECT_EQ(loaded->GetFront(), shape->GetFront());
        EXPECT_EQ(loaded->GetBack(), shape->GetBack());
        EXPECT_EQ(loaded->GetRotation(), shape->GetRotation());
    }
    // Angles keep their low 16 bits, so 0x12345 ends as 0x2345.
    EXPECT_EQ(shapes.front()->GetRotation(), 0x2345);

    EXPECT_FALSE(LoadRecord(static_cast<ShapeKind>(5), {1, 2, 3, 4, 5, 6}));
    EXPECT_FALSE(LoadRecord(ShapeKind::Box, {1, 2, 3}));
}
