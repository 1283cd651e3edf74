/*
 * Does the arithmetic of the single shapes: records, moving, scaling, turning, mirroring and point
 * tests. CShape builds the general operations from steps along one axis, which each kind carries
 * out on what it stores: two corners, a centre with a radius, or a centre with sizes and angles.
 * Rotatable shapes work out their corners and half axes from those values at each call. Their
 * angles must stay within 0 to 65535, because they index the sine tables and the corner table
 * unmasked. LoadShape reads the fields in the order in which the Save methods write them.
 */
#include "engine/collision/Shapes.h"

#include "base/FixedMath.h"
#include "engine/platform/file/File.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <initializer_list>
#include <utility>

namespace collision
{

namespace
{

// The product is taken in 64 bits, and the shift divides by 256 rounding down, also below zero: at
// factor 128, 5 becomes 2 and -5 becomes -3.
int Scaled(int value, int factor)
{
    return static_cast<int>(std::int64_t{value} * factor >> 8);
}

// Works in 64 bits because a distance of 50000 already squares to more than an int holds.
std::int64_t Square(std::int64_t value)
{
    return value * value;
}

// Turns (u, v) around (0, 0).
void RotatePair(int& u, int& v, int angle)
{
    // The table entries carry a factor of 1024, which the shift by 10 removes; adding 512 rounds
    // to the nearest pixel. With cosine 0 and sine 1024, (10, 0) becomes (0, 10). Both results are
    // worked out before either argument is overwritten.
    const std::int64_t cosine = g_cosTable[angle & 0xFFFF];
    const std::int64_t sine = g_sinTable[angle & 0xFFFF];
    const std::int64_t turnedU = (u * cosine - v * sine + 512) >> 10;
    const std::int64_t turnedV = (v * cosine + u * sine + 512) >> 10;
    u = static_cast<int>(turnedU);
    v = static_cast<int>(turnedV);
}

void WriteInts(CFile& file, std::initializer_list<int> values)
{
    for (const int value : values)
        file.WriteInt(value);
}

} // namespace

void CShape::Move(int dx, int dy, int dz)
{
    Shift(X, dx);
    Shift(Y, dy);
    if (HasDepth())
        Shift(Z, dz);
}

void CShape::RotateAbout(Axis axis, int angle)
{
    // Whole turns change nothing, and flat shapes can only turn within their plane.
    if ((angle & 0xFFFF) == 0 || (axis != Z && !HasDepth()))
        return;
    Turn(axis, angle);
    // The pairs follow the cycle x, y, z: about x, y goes towards z; about y, z towards x; about
    // z, x towards y. Corner uses the same pairs, so a shape and its centre turn the same way.
    const Axis u = axis == X ? Y : axis == Y ? Z : X;
    const Axis v = axis == X ? Z : axis == Y ? X : Y;
    int toU = Center(u);
    int toV = Center(v);
    RotatePair(toU, toV, angle);
    // The centre is moved by a difference, since not every kind stores one. A quarter turn about z
    // takes a centre at (10, 0) to (0, 10), which is a shift of -10 in x and 10 in y.
    Shift(u, toU - Center(u));
    Shift(v, toV - Center(v));
}

// Corners

void CCornerShape::Save(CFile& file) const
{
    // Both z values come last, after the two x, y pairs; LoadShape relies on this order.
    WriteInts(file, {m_low[X], m_low[Y], m_high[X], m_high[Y], m_low[Z], m_high[Z]});
}

void CCornerShape::Scale(int sx, int sy, int sz)
{
    const int factors[] = {sx, sy, sz};
    for (const Axis axis : {X, Y, Z})
    {
        // The edges are scaled, not the size, so rounding depends on the place: at factor 128, 3
        // to 8 becomes 1 to 4.
        m_low[axis] = Scaled(m_low[axis], factors[axis]);
        m_high[axis] = Scaled(m_high[axis], factors[axis]);
    }
}

void CCornerShape::Inflate(int dx, int dy, int dz)
{
    // Flat shapes keep their z values, because LoadShape makes a box with depth from a kind 0
    // record whose z values are not both zero.
    const int growth[] = {dx, dy, HasDepth() ? dz : 0};
    for (const Axis axis : {X, Y, Z})
    {
        m_low[axis] -= growth[axis];
        m_high[axis] += growth[axis];
    }
}

void CCornerShape::SetSize(Axis axis, int size)
{
    const int growth = size - Size(axis);
    m_low[axis] -= growth / 2;
    m_high[axis] += (growth + 1) / 2;
}

void CCornerShape::Shift(Axis axis, int distance)
{
    m_low[axis] += distance;
    m_high[axis] += distance;
}

// Both edges belong to the rectangle, so one from 0 to 10 contains 0 and 10. If a low edge lies
// above its high edge, no point is inside.
bool CRect::IsHitPoint2D(int x, int y) const
{
    return x >= m_low[X] && x <= m_high[X] && y >= m_low[Y] && y <= m_high[Y];
}

// The edges change roles as well as sign, which keeps low below high: 2 to 5 becomes -5 to -2.
void CRect::Flip(Axis axis)
{
    const int low = m_low[axis];
    m_low[axis] = -m_high[axis];
    m_high[axis] = -low;
}

bool CBox::IsHitPoint(int x, int y, int z) const
{
    return IsHitPoint2D(x, y) && z >= m_low[Z] && z <= m_high[Z];
}

bool C2DLineSegment::IsHitPoint2D(int x, int y) const
{
    const Point start = Start();
    const Point end = End();
    if (start.x == end.x)
        return y >= std::min(start.y, end.y) && y <= std::max(start.y, end.y);
    const double rise = static_cast<double>(end.y) - start.y;
    const double run = static_cast<double>(end.x) - start.x;
    return y == start.y + std::trunc(rise * (static_cast<double>(x) - start.x) / run + 0.5);
}

// The points change places, so that the segment still runs the same way along the other axis.
void C2DLineSegment::Flip(Axis axis)
{
    // Mirrored in x, the segment from (1,2) to (5,8) becomes (-5,8) to (-1,2): x still rises from
    // the first point to the second, while y now falls.
    std::swap(m_low, m_high);
    m_low[axis] = -m_low[axis];
    m_high[axis] = -m_high[axis];
}

// Dot

void C2DDot::Save(CFile& file) const
{
    // The zeros fill the record up to the six numbers that LoadShape reads for this kind.
    WriteInts(file, {m_point[X], m_point[Y], 0, 0, 0, 0});
}

void C2DDot::Scale(int sx, int sy, int)
{
    m_point = {Scaled(m_point[X], sx), Scaled(m_point[Y], sy)};
}

// Circle and sphere

void CCircle::Save(CFile& file) const
{
    // The z value is written for a circle too; LoadShape reads it and drops it unless the kind is
    // a sphere.
    WriteInts(file, {m_center[X], m_center[Y], m_center[Z], m_nRadius});
}

// Comparing squares needs no root and stays exact: at radius 5 a point 3 across and 4 down gives
// 25 <= 25 and is hit.
bool CCircle::IsHitPoint2D(int x, int y) const
{
    return Square(std::int64_t{x} - m_center[X]) + Square(std::int64_t{y} - m_center[Y]) <= Square(m_nRadius);
}

bool CSphere::IsHitPoint(int x, int y, int z) const
{
    return Square(std::int64_t{x} - GetCenterX()) + Square(std::int64_t{y} - GetCenterY()) +
               Square(std::int64_t{z} - GetCenterZ()) <=
           Square(GetRadius());
}

// The radius follows the factor that changes most; of equal ones the last.
void CCircle::Scale(int sx, int sy, int sz)
{
    // With factors 128 and 300 the changes are 128 and 44, so a radius of 10 becomes 5, while the
    // centre follows each factor along its own axis.
    int factor = std::abs(sx - 256) > std::abs(sy - 256) ? sx : sy;
    if (HasDepth() && std::abs(sz - 256) >= std::abs(factor - 256))
        factor = sz;
    m_center = {Scaled(m_center[X], sx), Scaled(m_center[Y], sy), Scaled(m_center[Z], sz)};
    m_nRadius = Scaled(m_nRadius, factor);
}

// A circle takes the larger growth with its sign, a sphere only ever grows.
void CCircle::Inflate(int dx, int dy, int dz)
{
    // Growth of -5 and 3 shrinks a circle by 5 but enlarges a sphere by 5 when dz is no larger.
    if (HasDepth())
        m_nRadius += std::max({std::abs(dx), std::abs(dy), std::abs(dz)});
    else
        m_nRadius += std::abs(dx) > std::abs(dy) ? dx : dy;
}

void CCircle::SetHigh(Axis axis, int high)
{
    // Half the change goes to the radius and half to the centre, so the opposite edge stays:
    // moving the edge from 5 to 9 adds 2 to each. The new radius applies to the other axes as
    // well, and an odd pixel is dropped.
    const int growth = (high - High(axis)) / 2;
    m_nRadius += growth;
    m_center[axis] += growth;
}

// Rotatable rectangle and box

CRotatableRect::CRotatableRect(ShapeKind kind, std::array<int, 3> center, std::array<int, 3> size,
                               std::array<int, 3> angle)
    : CShape(kind), m_center(center), m_size(size), m_angle{angle[X] & 0xFFFF, angle[Y] & 0xFFFF, angle[Z] & 0xFFFF}
{
}

void CRotatableRect::Save(CFile& file) const
{
    WriteInts(file, {m_center[X], m_center[Y], m_center[Z], m_size[X], m_size[Y], m_size[Z], m_angle[Z]});
}

void CRotatableBox::Save(CFile& file) const
{
    // The box record is that of the rectangle with two more angles, so the order is z, y, x.
    CRotatableRect::Save(file);
    WriteInts(file, {m_angle[Y], m_angle[X]});
}

std::array<int, 3> CRotatableRect::Corner(int number) const
{
    // Corners 0 to 3 run left top, right top, right bottom, left bottom on the front; 4 to 7
    // repeat this on the back. Extreme and HalfEdges depend on this numbering.
    const bool right = (number + 1) & 2;
    const bool bottom = number & 2;
    const bool back = number & 4;
    int x = right ? (m_size[X] + 1) / 2 : -(m_size[X] / 2);
    int y = bottom ? (m_size[Y] + 1) / 2 : -(m_size[Y] / 2);
    int z = back ? (m_size[Z] + 1) / 2 : -(m_size[Z] / 2);
    // The order x, y, z is part of what the angles mean; another order would give a different box.
    // Inflate goes back through them as z, y, x.
    if (m_angle[X] != 0)
        RotatePair(y, z, m_angle[X]);
    if (m_angle[Y] != 0)
        RotatePair(z, x, m_angle[Y]);
    if (m_angle[Z] != 0)
        RotatePair(x, y, m_angle[Z]);
    return {x + m_center[X], y + m_center[Y], z + m_center[Z]};
}

// The corner that stands for an edge of the extent, by the quarter turns of the three angles. A row holds
// those about x and y, an entry that about z: corners for left, right, top, bottom, front, back. About z
// alone they are the outermost corners; shapes were drawn with the others as they stand here.
int CRotatableRect::Extreme(Axis axis, bool high) const
{
    static constexpr char kCorners[16][4][7] = {
        {"710625", "247116", "176007", "421734"}, {"604231", "356002", "062446", "530675"},
        {"245370", "712443", "423552", "174261"}, {"351764", "603557", "537113", "065320"},
        {"423561", "604225", "245334", "062470"}, {"530672", "715336", "356005", "173541"},
        {"601743", "426007", "067116", "240652"}, {"712450", "537114", "174227", "351763"},
        {"066052", "531761", "600670", "357143"}, {"172446", "420675", "714231", "246002"},
        {"533507", "064234", "355325", "602416"}, {"427113", "175320", "241764", "713557"},
        {"355316", "172452", "533543", "714207"}, {"246005", "063541", "420672", "605336"},
        {"177134", "350670", "711761", "536025"}, {"064227", "241763", "602450", "427114"},
    };
    // The top two bits of an angle give its quarter, 0 to 3. An x angle of 16384 and a y angle of
    // 0 select row 4; a z angle of 20000 selects entry 1 in it.
    const int row = (m_angle[X] >> 14) * 4 + (m_angle[Y] >> 14);
    return kCorners[row][m_angle[Z] >> 14][axis * 2 + high] - '0';
}

void CRotatableRect::SetHigh(Axis axis, int high)
{
    const int size = high - High(axis) + m_size[axis];
    // On an unturned shape the low edge stays: centre 10 and size 4 reach from 8 to 12, and a new
    // high edge of 15 gives size 7 and centre 11, which reach from 8 to 15.
    m_center[axis] += size / 2 - m_size[axis] / 2;
    m_size[axis] = size;
}

void CRotatableRect::Scale(int sx, int sy, int sz)
{
    const int factors[] = {sx, sy, sz};
    for (const Axis axis : {X, Y, Z})
    {
        m_center[axis] = Scaled(m_center[axis], factors[axis]);
        // Sizes lie along the shape's own axes, so sx changes the width even when the shape is
        // turned, and the corners stay square.
        m_size[axis] = Scaled(m_size[axis], factors[axis]);
    }
}

// The growth is given along the axes of the world and carried back into those of the shape, rounded
// away from zero.
void CRotatableRect::Inflate(int dx, int dy, int dz)
{
    const auto carry = [](std::int64_t& u, std::int64_t& v, int angle) {
        const auto round = [](std::int64_t value) { return value >= 0 ? (value + 1023) >> 10 : value >> 10; };
        // Absolute values keep the parts of both growths from cancelling each other, whichever way
        // the shape is turned.
        const std::int64_t cosine = std::abs(g_cosTable[angle]);
        const std::int64_t sine = std::abs(g_sinTable[angle]);
        const std::int64_t carriedU = round(cosine * u + sine * v);
        v = round(cosine * v + sine * u);
        u = carriedU;
    };
    // Doubled because the size takes the growth of both sides. After a quarter turn about z, dx =
    // 3 and dy = 0 add 6 to the height, which then lies along the x axis of the world.
    std::int64_t x = std::int64_t{2} * dx;
    std::int64_t y = std::int64_t{2} * dy;
    std::int64_t z = HasDepth() ? std::int64_t{2} * dz : 0;
    carry(x, y, m_angle[Z]);
    carry(z, x, m_angle[Y]);
    carry(y, z, m_angle[X]);
    m_size = {static_cast<int>(m_size[X] + x), static_cast<int>(m_size[Y] + y), static_cast<int>(m_size[Z] + z)};
}

// An odd size reaches one pixel further up than down; the step keeps its mirror picture exact.
void CRotatableRect::Flip(Axis axis)
{
    // Centre 10 and size 5 reach from 8 to 13; the new centre -11 reaches from -13 to -8.
    m_center[axis] = -(m_center[axis] + (m_size[axis] & 1));
    for (const Axis other : {X, Y, Z})
    {
        // Mirroring along one axis reverses the turns about the other two and leaves the turn
        // about itself. The mask brings the negated angle back into the range of the tables.
        if (other != axis)
            m_angle[other] = -m_angle[other] & 0xFFFF;
    }
}

// Gives the vectors from the centre to the middle of the right and of the bottom side, seen flat
// and turned by the z angle alone. Fractions of a pixel are kept in steps of 1/1024.
std::array<TPoint<double>, 2> CRotatableRect::HalfAxes() const
{
    const double cosine = g_cosTable[m_angle[Z]];
    const double sine = g_sinTable[m_angle[Z]];
    const auto part = [](double size, double direction) { return std::trunc(size * 0.5 * direction) / 1024; };
    return {{{part(m_size[X], cosine), part(m_size[X], sine)}, {part(-m_size[Y], sine), part(m_size[Y], cosine)}}};
}

bool CRotatableRect::IsHitPoint2D(int x, int y) const
{
    // Without a size a half axis would have no length, and the division below would be by zero.
    if (m_size[X] <= 0 || m_size[Y] <= 0)
        return false;
    const double dx = static_cast<double>(x) - m_center[X];
    const double dy = static_cast<double>(y) - m_center[Y];
    for (const TPoint<double>& axis : HalfAxes())
    {
        // The quotient is the offset measured in half axes, so 1 is the edge. At width 10,
        // unturned, an offset of 5 gives 25 / 25 and hits; 6 gives 30 / 25 and misses.
        if (std::abs(dx * axis.x + dy * axis.y) / (axis.x * axis.x + axis.y * axis.y) > 1)
            return false;
    }
    return true;
}

std::array<CRotatableBox::Vector, 3> CRotatableBox::HalfEdges() const
{
    const std::array<int, 3> from = Corner(0);
    const auto half = [&](int corner) -> Vector {
        const std::array<int, 3> to = Corner(corner);
        return {(to[X] - from[X]) * 0.5, (to[Y] - from[Y]) * 0.5, (to[Z] - from[Z]) * 0.5};
    };
    // Corners 1, 3 and 4 are the neighbours of corner 0 along width, height and depth.
    return {half(1), half(3), half(4)};
}

CRotatableBox::Vector CRotatableBox::Middle() const
{
    // An odd size reaches one pixel further on the high side, so the true middle lies half a pixel
    // beyond the stored centre: 8 to 13 has centre 10 and middle 10.5.
    const auto middle = [&](Axis axis) { return m_center[axis] + (m_size[axis] & 1) * 0.5; };
    return {middle(X), middle(Y), middle(Z)};
}

// Files

std::unique_ptr<CShape> LoadShape(CFile& file)
{
    const auto kind = static_cast<ShapeKind>(file.ReadWord());
    // The array length sets how many numbers are read; failure is checked once after the last,
    // before any value is used.
    const auto read = [&]<std::size_t N>(int(&values)[N]) {
        for (int& value : values)
            value = file.ReadInt();
        return !file.HasFailed();
    };
    switch (kind)
    {
    case ShapeKind::Rect:
    case ShapeKind::Box:
    case ShapeKind::LineSegment:
    case ShapeKind::Dot:
    {
        int v[6];
        if (!read(v))
            return nullptr;
        if (kind == ShapeKind::Box)
            return std::make_unique<CBox>(v[0], v[1], v[2], v[3], v[4], v[5]);
        if (kind == ShapeKind::LineSegment)
            return std::make_unique<C2DLineSegment>(v[0], v[1], v[2], v[3]);
        if (kind == ShapeKind::Dot)
            return std::make_unique<C2DDot>(v[0], v[1]);
        const int width = v[2] - v[0];
        const int height = v[3] - v[1];
        const int depth = v[5] - v[4];
        // Adding half the size to the low edge matches the way sizes reach around a centre: 8 to
        // 13 gives width 5 and centre 10, which covers 8 to 13 again.
        const int x = v[0] + width / 2;
        const int y = v[1] + height / 2;
        // One z value other than zero is enough to make it a box.
        if (v[4] != 0 || v[5] != 0)
            return std::make_unique<CRotatableBox>(std::array{x, y, v[4] + depth / 2}, std::array{width, height, depth},
                                                   0, 0, 0);
        return std::make_unique<CRotatableRect>(x, y, width, height, 0);
    }
    case ShapeKind::Circle:
    case ShapeKind::Sphere:
    {
        int v[4];
        if (!read(v))
            return nullptr;
        if (kind == ShapeKind::Sphere)
            return std::make_unique<CSphere>(v[0], v[1], v[2], v[3]);
        return std::make_unique<CCircle>(v[0], v[1], v[3]);
    }
    case ShapeKind::RotatableRect:
    {
        int v[7];
        if (!read(v))
            return nullptr;
        // The z centre and z size, v[2] and v[5], are in the record but have no use in a flat
        // shape.
        return std::make_unique<CRotatableRect>(v[0], v[1], v[3], v[4], v[6]);
    }
    case ShapeKind::RotatableBox:
    {
        int v[9];
        if (!read(v))
            return nullptr;
        return std::make_unique<CRotatableBox>(std::array{v[0], v[1], v[2]}, std::array{v[3], v[4], v[5]}, v[6], v[7],
                                               v[8]);
    }
    }
    return nullptr;
}

} // namespace collision
