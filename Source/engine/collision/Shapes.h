/*
 * Stores the geometry of collision shapes as two corners, a single point, a centre with a radius,
 * or a centre with a size and angles. The overrides of Low, High, Size and Center translate these
 * forms into bounds along one axis, and SetHigh, SetSize, Shift and Flip translate changes back,
 * so code that works through CShape needs no knowledge of the fields. A kind with depth passes its
 * own ShapeKind and third coordinate to the protected constructor of its flat form, whose public
 * constructor puts 0 there instead.
 */
#pragma once

#include "base/Geometry.h"
#include "engine/collision/Shape.h"

#include <array>

// The eight kinds of shapes. Each kind with depth derives from its flat form, and is that form in every
// test that has no rule of its own for it.
namespace collision
{

// What rectangles, boxes and line segments share: two corners.
class CCornerShape : public CShape
{
public:
    void Save(CFile& file) const override;
    void Scale(int sx, int sy, int sz) override;
    void Inflate(int dx, int dy, int dz) override;

protected:
    // Takes the corners as they come, without sorting them, so the low one may hold the larger
    // number. A segment from x 10 to x 4 has Low 10, High 4 and Size -6.
    CCornerShape(ShapeKind kind, std::array<int, 3> low, std::array<int, 3> high)
        : CShape(kind), m_low(low), m_high(high)
    {
    }

    int Low(Axis axis) const override { return m_low[axis]; }
    int High(Axis axis) const override { return m_high[axis]; }
    int Size(Axis axis) const override { return m_high[axis] - m_low[axis]; }
    // The division rounds toward zero: corners 2 and 5 give 3, while -5 and -2 give -3.
    int Center(Axis axis) const override { return (m_low[axis] + m_high[axis]) / 2; }
    // Moves one side and leaves the opposite one in place, so the size changes with it. Among
    // these shapes only those with corners override this; the others use what CShape does.
    void SetLow(Axis axis, int low) override { m_low[axis] = low; }
    void SetHigh(Axis axis, int high) override { m_high[axis] = high; }
    void SetSize(Axis axis, int size) override;
    void Shift(Axis axis, int distance) override;

    std::array<int, 3> m_low;
    std::array<int, 3> m_high;
};

class CRect : public CCornerShape
{
public:
    CRect(int left, int top, int right, int bottom) : CRect(ShapeKind::Rect, {left, top, 0}, {right, bottom, 0}) {}
    std::unique_ptr<CShape> Clone() const override { return std::make_unique<CRect>(*this); }
    // Both extents must differ from zero. CBox inherits this check, so a box without depth passes.
    bool IsValid() const override { return GetWidth() != 0 && GetHeight() != 0; }
    bool IsHitPoint2D(int x, int y) const override;

protected:
    using CCornerShape::CCornerShape;
    void Flip(Axis axis) override;
};

class CBox : public CRect
{
public:
    CBox(int left, int top, int right, int bottom, int front, int back)
        : CRect(ShapeKind::Box, {left, top, front}, {right, bottom, back})
    {
    }
    // Every concrete class needs its own Clone. The one inherited from CRect would copy only the
    // CRect part, and the copy would lose the IsHitPoint below.
    std::unique_ptr<CShape> Clone() const override { return std::make_unique<CBox>(*this); }
    bool IsHitPoint(int x, int y, int z) const override;
};

class C2DLineSegment : public CCornerShape
{
public:
    C2DLineSegment(int x1, int y1, int x2, int y2) : CCornerShape(ShapeKind::LineSegment, {x1, y1, 0}, {x2, y2, 0}) {}
    std::unique_ptr<CShape> Clone() const override { return std::make_unique<C2DLineSegment>(*this); }
    // One extent is enough, so level and upright lines pass and only a segment whose ends coincide
    // fails.
    bool IsValid() const override { return GetWidth() != 0 || GetHeight() != 0; }
    // Looks at the line, not at its ends; of an upright one only at the height.
    bool IsHitPoint2D(int x, int y) const override;

    Point Start() const { return {m_low[X], m_low[Y]}; }
    Point End() const { return {m_high[X], m_high[Y]}; }

private:
    void Flip(Axis axis) override;
};

class C2DDot : public CShape
{
public:
    C2DDot(int x, int y) : CShape(ShapeKind::Dot), m_point{x, y} {}
    std::unique_ptr<CShape> Clone() const override { return std::make_unique<C2DDot>(*this); }
    void Save(CFile& file) const override;
    bool IsValid() const override { return true; }
    bool IsHitPoint2D(int x, int y) const override { return x == m_point[X] && y == m_point[Y]; }
    void Scale(int sx, int sy, int sz) override;
    void Inflate(int, int, int) override {}

private:
    int Low(Axis axis) const override { return m_point[axis]; }
    int High(Axis axis) const override { return m_point[axis]; }
    int Size(Axis) const override { return 0; }
    int Center(Axis axis) const override { return m_point[axis]; }
    // Without an extent, setting the high side moves the whole point, while SetSize and Inflate
    // have nothing to change.
    void SetHigh(Axis axis, int high) override { m_point[axis] = high; }
    void SetSize(Axis, int) override {}
    void Shift(Axis axis, int distance) override { m_point[axis] += distance; }
    void Flip(Axis axis) override { m_point[axis] = -m_point[axis]; }

    // X and Y only, where the other shapes keep three entries: the functions that take an axis
    // must not get Z here.
    std::array<int, 2> m_point;
};

class CCircle : public CShape
{
public:
    CCircle(int x, int y, int radius) : CCircle(ShapeKind::Circle, {x, y, 0}, radius) {}
    std::unique_ptr<CShape> Clone() const override { return std::make_unique<CCircle>(*this); }
    void Save(CFile& file) const override;
    bool IsValid() const override { return m_nRadius > 0; }
    bool IsHitPoint2D(int x, int y) const override;
    void Scale(int sx, int sy, int sz) override;
    void Inflate(int dx, int dy, int dz) override;

    int GetRadius() const { return m_nRadius; }

protected:
    CCircle(ShapeKind kind, std::array<int, 3> center, int radius) : CShape(kind), m_center(center), m_nRadius(radius)
    {
    }

private:
    int Low(Axis axis) const override { return m_center[axis] - m_nRadius; }
    int High(Axis axis) const override { return m_center[axis] + m_nRadius; }
    int Size(Axis) const override { return 2 * m_nRadius; }
    int Center(Axis axis) const override { return m_center[axis]; }
    void SetHigh(Axis axis, int high) override;
    // Rounds odd sizes up: 5 gives radius 3, and Size then answers 6. The axis is ignored because
    // one radius serves them all, so a new size for one axis changes the others too.
    void SetSize(Axis, int size) override { m_nRadius = (size + 1) / 2; }
    void Shift(Axis axis, int distance) override { m_center[axis] += distance; }
    void Flip(Axis axis) override { m_center[axis] = -m_center[axis]; }

    std::array<int, 3> m_center;
    int m_nRadius;
};

class CSphere : public CCircle
{
public:
    CSphere(int x, int y, int z, int radius) : CCircle(ShapeKind::Sphere, {x, y, z}, radius) {}
    std::unique_ptr<CShape> Clone() const override { return std::make_unique<CSphere>(*this); }
    bool IsHitPoint(int x, int y, int z) const override;
};

class CRotatableRect : public CShape
{
public:
    CRotatableRect(int centerX, int centerY, int width, int height, int angle)
        : CRotatableRect(ShapeKind::RotatableRect, {centerX, centerY, 0}, {width, height, 0}, {0, 0, angle})
    {
    }
    std::unique_ptr<CShape> Clone() const override { return std::make_unique<CRotatableRect>(*this); }
    void Save(CFile& file) const override;
    // Depth is left out, so that the flat form, whose depth is 0, can pass; a CRotatableBox is
    // held to the same two sizes.
    bool IsValid() const override { return m_size[X] != 0 && m_size[Y] != 0; }
    bool IsHitPoint2D(int x, int y) const override;
    void Scale(int sx, int sy, int sz) override;
    void Inflate(int dx, int dy, int dz) override;
    int GetRotation() const override { return m_angle[Z]; }

    // Corners 0 to 3 go around the front, 4 to 7 behind them around the back.
    std::array<int, 3> Corner(int number) const;
    // From the centre to the middle of the right and of the lower edge, in the plane.
    std::array<TPoint<double>, 2> HalfAxes() const;

protected:
    CRotatableRect(ShapeKind kind, std::array<int, 3> center, std::array<int, 3> size, std::array<int, 3> angle);

    std::array<int, 3> m_center;
    std::array<int, 3> m_size;
    std::array<int, 3> m_angle; // about each axis, 0 to 65535

private:
    // Extreme names the corner that reaches furthest along the axis and Corner works out where it
    // lies. Nothing is cached, so the bounds follow each change of centre, size or angle.
    int Low(Axis axis) const override { return Corner(Extreme(axis, false))[axis]; }
    int High(Axis axis) const override { return Corner(Extreme(axis, true))[axis]; }
    // The size before rotation. For a turned shape it can differ from High minus Low, which come
    // from the turned corners.
    int Size(Axis axis) const override { return m_size[axis]; }
    int Center(Axis axis) const override { return m_center[axis]; }
    void SetHigh(Axis axis, int high) override;
    void SetSize(Axis axis, int size) override { m_size[axis] = size; }
    void Shift(Axis axis, int distance) override { m_center[axis] += distance; }
    void Flip(Axis axis) override;
    // The mask wraps the sum into 0 to 65535 in both directions: 65000 turned by 1000 gives 464,
    // and 100 turned by -200 gives 65436.
    void Turn(Axis axis, int angle) override { m_angle[axis] = (m_angle[axis] + angle) & 0xFFFF; }
    int Extreme(Axis axis, bool high) const;
};

class CRotatableBox : public CRotatableRect
{
public:
    // The angles come in the order Z, Y, X but are stored by axis as X, Y, Z, so the list below
    // turns them round.
    CRotatableBox(std::array<int, 3> center, std::array<int, 3> size, int angle, int angleY, int angleX)
        : CRotatableRect(ShapeKind::RotatableBox, center, size, {angleX, angleY, angle})
    {
    }
    std::unique_ptr<CShape> Clone() const override { return std::make_unique<CRotatableBox>(*this); }
    void Save(CFile& file) const override;
    bool IsHitPoint(int, int, int) const override { return false; }

    using Vector = std::array<double, 3>;
    // From the centre to the middle of three faces that meet.
    std::array<Vector, 3> HalfEdges() const;
    // The middle between the corners: an odd size reaches further up than down.
    Vector Middle() const;
};

} // namespace collision
