/*
 * Holds an owned list of shapes with an id and passes each question or change on to them. Tests
 * succeed as soon as one shape answers yes, and extents combine the edges of the shapes. Loading
 * and the single-shape setters replace the contents through SetOnly, while Add appends; both
 * refuse null, because the other methods dereference the entries unchecked. Edges are worked out
 * anew at each call, so the setters take the difference first and then change the shapes by it.
 */
#include "engine/collision/ShapeList.h"

#include "engine/collision/Shapes.h"
#include "engine/platform/file/File.h"

#include <algorithm>
#include <cmath>

namespace collision
{

CShapeList::CShapeList(Point center, Point size, int angle)
{
    SetRotatableRect(center.x, center.y, size.x, size.y, angle);
}

// A unique_ptr cannot be copied, so Add clones the shapes; the id is taken here because Add leaves
// it alone.
CShapeList::CShapeList(const CShapeList& other) : m_nId(other.m_nId)
{
    Add(other);
}

CShapeList& CShapeList::operator=(const CShapeList& other)
{
    // The copy is complete before this list changes, so a failed allocation leaves the old shapes
    // in place. Assigning the temporary picks the move assignment; without that overload this line
    // would call itself.
    if (this != &other)
        *this = CShapeList(other);
    return *this;
}

bool CShapeList::Load(CFile& file)
{
    const std::uint16_t id = file.ReadWord();
    // The id waits in a local variable until a shape has arrived; SetOnly refuses null and keeps
    // the old contents.
    if (!SetOnly(LoadShape(file)))
        return false;
    m_nId = id;
    return true;
}

void CShapeList::Save(CFile& file) const
{
    const CRect nothing(0, 0, 0, 0);
    // An empty list is written as kind 0 with zero corners. Load turns that record into one
    // rotatable rectangle of no size, so the list read back is no longer empty, though it contains
    // no point.
    const CShape& shape = IsEmpty() ? static_cast<const CShape&>(nothing) : *m_shapes.front();
    file.WriteWord(IsEmpty() ? 0 : m_nId);
    file.WriteWord(static_cast<std::uint16_t>(shape.GetKind()));
    shape.Save(file);
}

void CShapeList::Clear()
{
    m_shapes.clear();
    m_nId = 0;
}

bool CShapeList::SetOnly(std::unique_ptr<CShape> shape)
{
    if (!shape)
        return false;
    m_shapes.clear();
    m_shapes.push_back(std::move(shape));
    return true;
}

void CShapeList::SetLineSegment(int x1, int y1, int x2, int y2)
{
    SetOnly(std::make_unique<C2DLineSegment>(x1, y1, x2, y2));
}

void CShapeList::SetRotatableRect(int centerX, int centerY, int width, int height, int angle)
{
    SetOnly(std::make_unique<CRotatableRect>(centerX, centerY, width, height, angle));
}

bool CShapeList::SetFromQuad(Point p0, Point p1, Point p2, Point p3)
{
    struct Vector
    {
        double x;
        double y;
        Vector operator+(Vector v) const { return {x + v.x, y + v.y}; }
        Vector operator-(Vector v) const { return {x - v.x, y - v.y}; }
        double operator*(Vector v) const { return x * v.x + y * v.y; }
        // Cut towards zero to whole pixels, so that the centre built from such parts loses nothing
        // in the later casts to int.
        Vector Part(double t) const { return {std::trunc(x * t), std::trunc(y * t)}; }
    };
    const auto vector = [](Point p) { return Vector{double(p.x), double(p.y)}; };
    const Vector corners[] = {vector(p0), vector(p1), vector(p2), vector(p3)};

    int base = 0;
    double longest = 0;
    for (int i = 0; i < 4; ++i)
    {
        const Vector edge = corners[(i + 1) % 4] - corners[i];
        // Lengths are compared as squares; of equal ones the first edge stays the base.
        if (edge * edge > longest)
        {
            longest = edge * edge;
            base = i;
        }
    }
    // Keeps the divisions by longest below from dividing by zero.
    if (longest == 0)
        return false;

    // The other two corners, as places along the base and distances from it.
    Vector start = corners[base];
    Vector end = corners[(base + 1) % 4];
    const Vector along = end - start;
    const Vector toThird = corners[(base + 2) % 4] - start;
    const Vector toFourth = corners[(base + 3) % 4] - start;
    // A projection in units of the base: 0 is its start, 1 its end. For the corners (0,0), (10,0),
    // (15,4) and (6,4) the first edge is the base, third is 150 / 100 = 1.5 and fourth is 60 / 100
    // = 0.6.
    const double third = along * toThird / longest;
    const double fourth = along * toFourth / longest;
    const Vector up1 = toThird - along.Part(third);
    const Vector up2 = toFourth - along.Part(fourth);
    const Vector up = up1 * up1 > up2 * up2 ? up1 : up2;

    // The base grows until it reaches below both.
    const double first = std::min(third, fourth);
    const double last = std::max(third, fourth);
    if (first < 0)
        start = start + along.Part(first);
    // In that example end moves on by half the base to (15,0), and the result is 15 wide and 4
    // high around (7,2).
    if (last > 1)
        end = end + along.Part(last - 1);

    const Vector side = end - start;
    const Vector center = start + (side + up).Part(0.5);
    const int angle = static_cast<int>(std::atan2(side.y, side.x) * 32768 / 3.141592654);
    SetRotatableRect(static_cast<int>(center.x), static_cast<int>(center.y), static_cast<int>(std::sqrt(side * side)),
                     static_cast<int>(std::sqrt(up * up)), angle);
    return true;
}

void CShapeList::Add(std::unique_ptr<CShape> shape)
{
    if (shape)
        m_shapes.push_back(std::move(shape));
}

// Clones by index, since push_back changes the very vector being read when the list is added to
// itself. The id stays as it is.
void CShapeList::Add(const CShapeList& other)
{
    const std::size_t count = other.m_shapes.size(); // a list may be added to itself
    m_shapes.reserve(m_shapes.size() + count);
    for (std::size_t i = 0; i < count; ++i)
        m_shapes.push_back(other.m_shapes[i]->Clone());
}

bool CShapeList::IsValid() const
{
    return std::ranges::any_of(m_shapes, [](const auto& shape) { return shape->IsValid(); });
}

// Tries the pairs in order and stops at the first hit; an empty list on either side hits nothing.
bool CShapeList::IsHit(const CShapeList& other) const
{
    return std::ranges::any_of(m_shapes, [&](const auto& mine) {
        return std::ranges::any_of(other.m_shapes, [&](const auto& theirs) { return mine->IsHit(*theirs); });
    });
}

// A shape that keeps the default IsHitPoint ignores z and so is hit at any depth.
bool CShapeList::IsHitPoint(int x, int y, int z) const
{
    return std::ranges::any_of(m_shapes, [&](const auto& shape) { return shape->IsHitPoint(x, y, z); });
}

bool CShapeList::IsHitPoint2D(int x, int y) const
{
    return std::ranges::any_of(m_shapes, [&](const auto& shape) { return shape->IsHitPoint2D(x, y); });
}

namespace
{

using Shapes = std::vector<std::unique_ptr<CShape>>;

// Starts from the first shape rather than from 0; otherwise left edges at 20 and 30 would give 0.
int Smallest(const Shapes& shapes, int (CShape::*edge)() const)
{
    int value = shapes.empty() ? 0 : (*shapes.front().*edge)();
    for (const auto& shape : shapes)
        value = std::min(value, (*shape.*edge)());
    return value;
}

int Largest(const Shapes& shapes, int (CShape::*edge)() const)
{
    int value = shapes.empty() ? 0 : (*shapes.front().*edge)();
    for (const auto& shape : shapes)
        value = std::max(value, (*shape.*edge)());
    return value;
}

// Each shape changes by as much as the value of the whole list does.
void ChangeAll(const Shapes& shapes, int change, int (CShape::*get)() const, void (CShape::*set)(int))
{
    // With left edges at 10 and 30, SetLeft(0) gives a change of -10 and puts them at 0 and 20, so
    // their distance stays.
    for (const auto& shape : shapes)
        (*shape.*set)((*shape.*get)() + change);
}

} // namespace

int CShapeList::GetLeft() const
{
    return Smallest(m_shapes, &CShape::GetLeft);
}

int CShapeList::GetTop() const
{
    return Smallest(m_shapes, &CShape::GetTop);
}

int CShapeList::GetRight() const
{
    return Largest(m_shapes, &CShape::GetRight);
}

int CShapeList::GetBottom() const
{
    return Largest(m_shapes, &CShape::GetBottom);
}

// A single shape answers for itself: a turned rectangle with its own width, not with its extent.
int CShapeList::GetWidth() const
{
    return m_shapes.size() == 1 ? m_shapes.front()->GetWidth() : GetRight() - GetLeft();
}

int CShapeList::GetHeight() const
{
    return m_shapes.size() == 1 ? m_shapes.front()->GetHeight() : GetBottom() - GetTop();
}

// Several shapes give the middle of the common extent, not the mean of their centres: 0 to 10 and
// 20 to 40 give 20.
int CShapeList::GetCenterX() const
{
    return m_shapes.size() == 1 ? m_shapes.front()->GetCenterX() : (GetLeft() + GetRight()) / 2;
}

void CShapeList::SetLeft(int x)
{
    ChangeAll(m_shapes, x - GetLeft(), &CShape::GetLeft, &CShape::SetLeft);
}

void CShapeList::SetTop(int y)
{
    ChangeAll(m_shapes, y - GetTop(), &CShape::GetTop, &CShape::SetTop);
}

void CShapeList::SetWidth(int width)
{
    ChangeAll(m_shapes, width - GetWidth(), &CShape::GetWidth, &CShape::SetWidth);
}

void CShapeList::SetHeight(int height)
{
    ChangeAll(m_shapes, height - GetHeight(), &CShape::GetHeight, &CShape::SetHeight);
}

void CShapeList::Move(int dx, int dy, int dz)
{
    for (const auto& shape : m_shapes)
        shape->Move(dx, dy, dz);
}

// Places scale along with sizes, so the gaps between the shapes shrink or widen too.
void CShapeList::Scale(int sx, int sy, int sz)
{
    for (const auto& shape : m_shapes)
        shape->Scale(sx, sy, sz);
}

void CShapeList::Inflate(int dx, int dy, int dz)
{
    for (const auto& shape : m_shapes)
        shape->Inflate(dx, dy, dz);
}

// The shapes share one turning point and so keep their arrangement, apart from rounding. To turn
// about another point, move that point to the origin first and move back afterwards.
void CShapeList::Rotate(int angle)
{
    for (const auto& shape : m_shapes)
        shape->Rotate(angle);
}

void CShapeList::FlipX()
{
    for (const auto& shape : m_shapes)
        shape->FlipX();
}

void CShapeList::FlipY()
{
    for (const auto& shape : m_shapes)
        shape->FlipY();
}

} // namespace collision
