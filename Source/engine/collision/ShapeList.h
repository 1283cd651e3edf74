#pragma once

#include "base/Geometry.h"
#include "engine/collision/Shape.h"

#include <cstdint>
#include <vector>

class CFile;

namespace collision
{

// The shapes that something touches with: the hit areas of a pattern, a body, an attack.
//
// A value: copies have shapes of their own. So the shapes in the game's data stay as they were loaded;
// whoever needs them in the world moves, mirrors and turns a copy. Most lists hold one shape.
class CShapeList
{
public:
    CShapeList() = default;
    CShapeList(Point center, Point size, int angle);
    CShapeList(const CShapeList& other);
    CShapeList& operator=(const CShapeList& other);
    CShapeList(CShapeList&&) = default;
    CShapeList& operator=(CShapeList&&) = default;

    // One id and one shape, which replace what the list held. False, with the list unchanged, when
    // there was no shape to read.
    bool Load(CFile& file);
    // Writes the id and the first shape; an empty list becomes a record of zeros.
    void Save(CFile& file) const;

    // Shapes gone, id 0.
    void Clear();

    // Each replaces all shapes by one and keeps the id.
    void SetLineSegment(int x1, int y1, int x2, int y2);
    void SetRotatableRect(int centerX, int centerY, int width, int height, int angle);
    // A rectangle that covers the four corners and lies along their longest edge. False, with the list
    // unchanged, when all four are the same point.
    bool SetFromQuad(Point p0, Point p1, Point p2, Point p3);

    void Add(std::unique_ptr<CShape> shape);
    // Adds copies of the other list's shapes.
    void Add(const CShapeList& other);

    bool IsEmpty() const { return m_shapes.empty(); }
    // True when some shape covers something.
    bool IsValid() const;
    bool IsHit(const CShapeList& other) const;
    bool IsHitPoint(int x, int y, int z) const;
    bool IsHitPoint2D(int x, int y) const;

    // Extent of all shapes together; 0 for an empty list.
    int GetLeft() const;
    int GetTop() const;
    int GetRight() const;
    int GetBottom() const;
    int GetWidth() const;
    int GetHeight() const;
    int GetCenterX() const;

    // Each shape changes by what the whole list changes.
    void SetLeft(int x);
    void SetTop(int y);
    void SetWidth(int width);
    void SetHeight(int height);

    // Applied to every shape, about the origin.
    void Move(int dx, int dy, int dz);
    void Scale(int sx, int sy, int sz);
    void Inflate(int dx, int dy, int dz);
    void Rotate(int angle);
    void FlipX();
    void FlipY();

    std::uint16_t GetId() const { return m_nId; }
    void SetId(std::uint16_t id) { m_nId = id; }
    const std::vector<std::unique_ptr<CShape>>& GetShapes() const { return m_shapes; }

private:
    bool SetOnly(std::unique_ptr<CShape> shape);

    std::uint16_t m_nId = 0;
    std::vector<std::unique_ptr<CShape>> m_shapes;
};

} // namespace collision
