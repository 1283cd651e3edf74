/*
 * Checks a list of shapes that is moved, measured, loaded and hit as if it were one shape. Its
 * extent comes from the outer edges of its shapes. Loading and fitting to a quad can fail, and
 * then the list keeps its former content.
 */
#include "engine/collision/ShapeList.h"

#include "engine/collision/Shapes.h"
#include "engine/platform/file/File.h"

#include <gtest/gtest.h>

using namespace collision;

TEST(ShapeList, CopiesHaveShapesOfTheirOwn)
{
    CShapeList list({5, 5}, {10, 10}, 0);
    CShapeList copy = list;
    copy.Move(100, 0, 0);
    EXPECT_EQ(list.GetLeft(), 0);
    EXPECT_EQ(copy.GetLeft(), 100);
    EXPECT_FALSE(list.IsHit(copy));
    EXPECT_FALSE(list.IsHit(CShapeList()));
    // The list ends at 5 + 5 = 10, so the copy's new left edge touches it.
    copy.SetLeft(10);
    EXPECT_TRUE(list.IsHit(copy));
}

TEST(ShapeList, ChangesEveryShapeByTheSame)
{
    CShapeList list;
    list.Add(std::make_unique<CRect>(10, 0, 20, 10));
    list.Add(std::make_unique<CRect>(30, 0, 40, 10));
    // The list's left edge goes from 10 to 0, so both left edges move by -10. The outer right edge
    // stays at 40, and the width grows.
    list.SetLeft(0);
    EXPECT_EQ(list.GetShapes()[0]->GetLeft(), 0);
    EXPECT_EQ(list.GetShapes()[1]->GetLeft(), 20);
    EXPECT_EQ(list.GetRight(), 40);
    EXPECT_EQ(list.GetWidth(), 40);

    CShapeList line;
    line.SetLineSegment(10, 0, 0, 0);
    EXPECT_EQ(line.GetWidth(), -10);
    line.Add(std::make_unique<CRect>(5, 0, 30, 10));
    EXPECT_EQ(line.GetWidth(), 25); // a line's left edge is its first point, wherever that lies
}

TEST(ShapeList, KeepsWhatItHeldWhenThereIsNoShapeToRead)
{
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    CShapeList saved;
    saved.SetRotatableRect(1, 2, 3, 4, 5);
    saved.Save(file);
    file.WriteWord(99); // id of a shape of a kind that does not exist
    file.WriteWord(6);
    CShapeList().Save(file);
    file.Rewind();

    CShapeList list;
    EXPECT_TRUE(list.Load(file));
    // Reads no further than the two words, as the next load has to find the empty list behind
    // them. The id 99 is not kept either.
    EXPECT_FALSE(list.Load(file));
    EXPECT_EQ(list.GetWidth(), 3);
    EXPECT_EQ(list.GetId(), 0);
    EXPECT_TRUE(list.Load(file));
    EXPECT_FALSE(list.IsValid());
    EXPECT_TRUE(file.IsAtEnd());
}

TEST(ShapeList, CoversAQuadAlongItsLongestEdge)
{
    CShapeList list;
    EXPECT_TRUE(list.SetFromQuad({0, 0}, {10, 0}, {10, 10}, {0, 10}));
    EXPECT_EQ(list.GetShapes()[0]->GetRotation(), 0);
    EXPECT_EQ(list.GetCenterX(), 5);
    EXPECT_EQ(list.GetWidth(), 10);
    EXPECT_EQ(list.GetHeight(), 10);

    // The far corners reach beyond both ends of the base.
    EXPECT_TRUE(list.SetFromQuad({0, 0}, {100, 0}, {90, 30}, {-9, 20}));
    // The base is the edge of length 100; the extent along it runs from -9 to 100, and the corner
    // (90, 30) sets the height.
    EXPECT_EQ(list.GetWidth(), 109);
    EXPECT_EQ(list.GetHeight(), 30);
    EXPECT_TRUE(list.IsHitPoint2D(-9, 20));

    EXPECT_FALSE(list.SetFromQuad({3, 3}, {3, 3}, {3, 3}, {3, 3}));
    EXPECT_EQ(list.GetWidth(), 109);
}
