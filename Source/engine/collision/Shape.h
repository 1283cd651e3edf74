#pragma once

#include <memory>

class CFile;

// The geometry of every hit test: what sprites, body parts and attacks touch each other with.
//
// Coordinates and sizes are whole pixels; y points down, z away from the viewer. Angles count 65536 to
// a turn and go from +x towards +y, factors count 256 to 1. A size n around a centre c reaches from
// c - n / 2 to c + (n + 1) / 2.
//
// Touching counts as a hit. Where a shape with depth meets one without, both are tested flat. Circles
// and spheres never hit the rotatable kinds.
namespace collision
{

// Numbers as the files hold them.
enum class ShapeKind : unsigned short
{
    Rect = 0,
    RotatableRect = 1,
    Circle = 2,
    LineSegment = 7,
    Dot = 8,
    Box = 9,
    RotatableBox = 10,
    Sphere = 11,
};

// The kinds themselves are in Shapes.h.
class CShape
{
public:
    virtual ~CShape() = default;
    virtual std::unique_ptr<CShape> Clone() const = 0;

    // Writes the record of this kind, without the kind number in front of it.
    virtual void Save(CFile& file) const = 0;

    ShapeKind GetKind() const { return m_kind; }
    bool HasDepth() const { return m_kind >= ShapeKind::Box; }

    // False for what covers nothing: a circle without radius, a segment between equal points.
    virtual bool IsValid() const = 0;

    bool IsHit(const CShape& other) const;
    // True when this shape lies wholly inside `container`.
    bool IsInside(const CShape& container) const;
    virtual bool IsHitPoint2D(int x, int y) const = 0;
    virtual bool IsHitPoint(int x, int y, int) const { return IsHitPoint2D(x, y); }

    void Move(int dx, int dy, int dz);
    virtual void Scale(int sx, int sy, int sz) = 0;
    // Grows by so much on both sides.
    virtual void Inflate(int dx, int dy, int dz) = 0;

    // Turn about the z, x and y axis through the origin. Every kind travels; only the rotatable ones
    // also turn themselves. Flat shapes leave RotateX and RotateY alone.
    void Rotate(int angle) { RotateAbout(Z, angle); }
    void RotateX(int angle) { RotateAbout(X, angle); }
    void RotateY(int angle) { RotateAbout(Y, angle); }

    // Mirror about x = 0, y = 0 and z = 0.
    void FlipX() { Flip(X); }
    void FlipY() { Flip(Y); }
    void FlipZ()
    {
        if (HasDepth())
            Flip(Z);
    }

    // The extent; flat shapes read 0 for z and ignore what is set there. The edges of a line segment
    // are its two points as they stand, so its size may be negative.
    int GetLeft() const { return Low(X); }
    int GetTop() const { return Low(Y); }
    int GetFront() const { return HasDepth() ? Low(Z) : 0; }
    int GetRight() const { return High(X); }
    int GetBottom() const { return High(Y); }
    int GetBack() const { return HasDepth() ? High(Z) : 0; }
    int GetWidth() const { return Size(X); }
    int GetHeight() const { return Size(Y); }
    int GetDepth() const { return HasDepth() ? Size(Z) : 0; }
    int GetCenterX() const { return Center(X); }
    int GetCenterY() const { return Center(Y); }
    int GetCenterZ() const { return HasDepth() ? Center(Z) : 0; }
    // Angle about z; 0 for the kinds that do not turn.
    virtual int GetRotation() const { return 0; }

    // A new size keeps the centre. A new left, top or front moves the kinds that are stored by their
    // centre; a new right, bottom or back stretches them.
    void SetLeft(int x) { SetLow(X, x); }
    void SetTop(int y) { SetLow(Y, y); }
    void SetFront(int z)
    {
        if (HasDepth())
            SetLow(Z, z);
    }
    void SetRight(int x) { SetHigh(X, x); }
    void SetBottom(int y) { SetHigh(Y, y); }
    void SetBack(int z)
    {
        if (HasDepth())
            SetHigh(Z, z);
    }
    void SetWidth(int width) { SetSize(X, width); }
    void SetHeight(int height) { SetSize(Y, height); }
    void SetDepth(int depth)
    {
        if (HasDepth())
            SetSize(Z, depth);
    }
    void SetCenterX(int x) { Shift(X, x - Center(X)); }
    void SetCenterY(int y) { Shift(Y, y - Center(Y)); }
    void SetCenterZ(int z)
    {
        if (HasDepth())
            Shift(Z, z - Center(Z));
    }

protected:
    enum Axis
    {
        X,
        Y,
        Z
    };

    explicit CShape(ShapeKind kind) : m_kind(kind) {}
    CShape(const CShape&) = default;
    CShape& operator=(const CShape&) = default;

private:
    // One axis at a time; z only for the kinds that have depth.
    virtual int Low(Axis axis) const = 0;
    virtual int High(Axis axis) const = 0;
    virtual int Size(Axis axis) const { return High(axis) - Low(axis); }
    virtual int Center(Axis axis) const = 0;
    virtual void SetLow(Axis axis, int low) { Shift(axis, low - Low(axis)); }
    virtual void SetHigh(Axis axis, int high) = 0;
    virtual void SetSize(Axis axis, int size) = 0;
    virtual void Shift(Axis axis, int distance) = 0;
    virtual void Flip(Axis axis) = 0;
    virtual void Turn(Axis, int) {}
    void RotateAbout(Axis axis, int angle);

    ShapeKind m_kind;
};

// Reads a kind number and its record. Null when no shape has that kind (its record stays unread) or
// when the file ends first. Kind 0 becomes a rotatable rectangle, or a rotatable box when it has
// depth, so that every shape from a file can turn with its owner.
std::unique_ptr<CShape> LoadShape(CFile& file);

} // namespace collision
