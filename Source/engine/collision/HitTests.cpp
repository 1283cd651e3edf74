/*
 * Decides whether two shapes meet and whether one lies inside another. CShape::IsHit and
 * CShape::IsInside send both shapes through WithKind, which turns the kind that a shape reports
 * into its class, and then call the Hits or Holds overload that fits best. Circles and spheres
 * compare squared distances in 64 bits, without roots. Two rotatable shapes, or one and an upright
 * rectangle or box, become Bodies of doubles, which meet unless a gap shows along one of their
 * edges.
 */
#include "engine/collision/Shapes.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <type_traits>

// Which rule a pair uses is left to overload resolution: a kind with depth falls back on the flat kind
// that it derives from, and a pair without a rule in one order is asked in the other.
namespace collision
{

namespace
{

template <class Function>
bool WithKind(const CShape& shape, const Function& function)
{
    // The casts rely on GetKind naming the real class. A kind without a case here counts as not
    // hit and not inside.
    switch (shape.GetKind())
    {
    case ShapeKind::Rect:
        return function(static_cast<const CRect&>(shape));
    case ShapeKind::RotatableRect:
        return function(static_cast<const CRotatableRect&>(shape));
    case ShapeKind::Circle:
        return function(static_cast<const CCircle&>(shape));
    case ShapeKind::LineSegment:
        return function(static_cast<const C2DLineSegment&>(shape));
    case ShapeKind::Dot:
        return function(static_cast<const C2DDot&>(shape));
    case ShapeKind::Box:
        return function(static_cast<const CBox&>(shape));
    case ShapeKind::RotatableBox:
        return function(static_cast<const CRotatableBox&>(shape));
    case ShapeKind::Sphere:
        return function(static_cast<const CSphere&>(shape));
    }
    return false;
}

std::int64_t Square(std::int64_t value)
{
    return value * value;
}

std::int64_t SquaredDistance(Point a, Point b)
{
    // Widened before the subtraction, since neither the difference nor its square has to fit an
    // int: 50000 squared is 2.5 billion.
    return Square(std::int64_t{a.x} - b.x) + Square(std::int64_t{a.y} - b.y);
}

bool Overlap(int low1, int high1, int low2, int high2)
{
    // Ranges that share just an end overlap, as 0 to 10 and 10 to 20 do. Each low has to be no
    // greater than its high.
    return low1 <= high2 && low2 <= high1;
}

bool IsBetween(int low, int value, int high)
{
    return low <= value && value <= high;
}

Point CenterOf(const CShape& shape)
{
    return {shape.GetCenterX(), shape.GetCenterY()};
}

// Dots

bool Hits(const C2DDot& dot, const CShape& other)
{
    return other.IsHitPoint2D(dot.GetLeft(), dot.GetTop());
}

// Line segments

// 1, 0 or -1 for a point to one side of the line, on it, or to the other side.
int Side(Point from, Point to, Point point)
{
    // The cross product of the line and the way to the point: from (0, 0) to (10, 0) with the
    // point (5, 3) it is 10 * 3 - 0 * 5 = 30, so the side is 1.
    const std::int64_t cross = (std::int64_t{to.x} - from.x) * (std::int64_t{point.y} - from.y) -
                               (std::int64_t{to.y} - from.y) * (std::int64_t{point.x} - from.x);
    return (cross > 0) - (cross < 0);
}

bool SegmentsMeet(Point p1, Point p2, Point q1, Point q2)
{
    // Each segment must have its ends on different sides of the other's line, or on it. For pieces
    // of one line all sides are 0, and only the extents keep (0, 0)-(2, 0) and (5, 0)-(7, 0)
    // apart.
    return Overlap(std::min(p1.x, p2.x), std::max(p1.x, p2.x), std::min(q1.x, q2.x), std::max(q1.x, q2.x)) &&
           Overlap(std::min(p1.y, p2.y), std::max(p1.y, p2.y), std::min(q1.y, q2.y), std::max(q1.y, q2.y)) &&
           Side(p1, p2, q1) * Side(p1, p2, q2) <= 0 && Side(q1, q2, p1) * Side(q1, q2, p2) <= 0;
}

// Both ends are enough for the whole segment, as long as the shape has no dents.
bool HoldsBothEnds(const CShape& shape, const C2DLineSegment& segment)
{
    const Point start = segment.Start();
    const Point end = segment.End();
    return shape.IsHitPoint2D(start.x, start.y) && shape.IsHitPoint2D(end.x, end.y);
}

// The corners have to go round the shape, in either direction; in another order two of the edges
// would be diagonals.
bool MeetsOutline(const C2DLineSegment& segment, const std::array<Point, 4>& corners)
{
    for (int i = 0; i < 4; ++i)
    {
        if (SegmentsMeet(segment.Start(), segment.End(), corners[i], corners[(i + 1) % 4]))
            return true;
    }
    return false;
}

bool Hits(const C2DLineSegment& a, const C2DLineSegment& b)
{
    return SegmentsMeet(a.Start(), a.End(), b.Start(), b.End());
}

bool Hits(const C2DLineSegment& segment, const CCircle& circle)
{
    const Point from = segment.Start();
    const Point to = segment.End();
    const Point center = CenterOf(circle);
    const std::int64_t reach = Square(circle.GetWidth() / 2);
    const std::int64_t length = SquaredDistance(from, to);
    // Places the centre along the segment, from 0 at the start to length, which is the squared
    // length, at the end. Outside that range the nearer end decides; a segment without length is
    // treated as its start.
    const std::int64_t along = (std::int64_t{to.x} - from.x) * (std::int64_t{center.x} - from.x) +
                               (std::int64_t{to.y} - from.y) * (std::int64_t{center.y} - from.y);
    if (along < 0 || length == 0)
        return SquaredDistance(center, from) <= reach;
    if (along > length)
        return SquaredDistance(center, to) <= reach;
    // Pythagoras, squared: for (0, 0)-(10, 0), a centre (5, 3) and a width of 6, length is 100 and
    // along 50, so 34 - 2500 / 100 = 9 is just within the reach of 9.
    return SquaredDistance(center, from) - along * along / length <= reach;
}

bool Hits(const C2DLineSegment& segment, const CRect& rect)
{
    const int left = rect.GetLeft();
    const int top = rect.GetTop();
    const int right = rect.GetRight();
    const int bottom = rect.GetBottom();
    // A segment wholly inside crosses no edge, so the ends are asked about first.
    return HoldsBothEnds(rect, segment) ||
           MeetsOutline(segment, {{{left, top}, {left, bottom}, {right, bottom}, {right, top}}});
}

bool Hits(const C2DLineSegment& segment, const CRotatableRect& shape)
{
    // Of a box, its front as it lies when it is turned in the plane alone.
    const CRotatableRect rect(shape.GetCenterX(), shape.GetCenterY(), shape.GetWidth(), shape.GetHeight(),
                              shape.GetRotation());
    const auto corner = [&](int number) -> Point {
        const std::array<int, 3> place = rect.Corner(number);
        return {place[0], place[1]};
    };
    return HoldsBothEnds(rect, segment) || MeetsOutline(segment, {{corner(0), corner(1), corner(2), corner(3)}});
}

// Circles and spheres

bool Hits(const CCircle& a, const CCircle& b)
{
    return SquaredDistance(CenterOf(a), CenterOf(b)) <= Square(std::int64_t{a.GetRadius()} + b.GetRadius());
}

bool Hits(const CSphere& a, const CSphere& b)
{
    return SquaredDistance(CenterOf(a), CenterOf(b)) + Square(std::int64_t{a.GetCenterZ()} - b.GetCenterZ()) <=
           Square(std::int64_t{a.GetRadius()} + b.GetRadius());
}

bool Hits(const CCircle& circle, const CRect& rect)
{
    const int left = rect.GetLeft();
    const int top = rect.GetTop();
    const int right = rect.GetRight();
    const int bottom = rect.GetBottom();
    // With the centre between the left and right edges the vertical extents decide; the next test
    // does the same for the other axis. Otherwise the nearest point is a corner.
    if (IsBetween(left, circle.GetCenterX(), right) && Overlap(circle.GetTop(), circle.GetBottom(), top, bottom))
        return true;
    if (IsBetween(top, circle.GetCenterY(), bottom) && Overlap(circle.GetLeft(), circle.GetRight(), left, right))
        return true;
    return circle.IsHitPoint2D(left, top) || circle.IsHitPoint2D(right, bottom) || circle.IsHitPoint2D(left, bottom) ||
           circle.IsHitPoint2D(right, top);
}

// Edges away from the corners are not looked at.
bool Hits(const CSphere& sphere, const CBox& box)
{
    const bool x = IsBetween(box.GetLeft(), sphere.GetCenterX(), box.GetRight());
    const bool y = IsBetween(box.GetTop(), sphere.GetCenterY(), box.GetBottom());
    const bool z = IsBetween(box.GetFront(), sphere.GetCenterZ(), box.GetBack());
    // With the centre in range on two axes the sphere faces a side of the box, and the extents on
    // the third axis decide.
    if (x && y && Overlap(sphere.GetFront(), sphere.GetBack(), box.GetFront(), box.GetBack()))
        return true;
    if (x && z && Overlap(sphere.GetTop(), sphere.GetBottom(), box.GetTop(), box.GetBottom()))
        return true;
    if (y && z && Overlap(sphere.GetLeft(), sphere.GetRight(), box.GetLeft(), box.GetRight()))
        return true;
    for (int corner = 0; corner < 8; ++corner)
    {
        // The three bits choose the sides: corner 5, binary 101, is right, top and back.
        if (sphere.IsHitPoint(corner & 1 ? box.GetRight() : box.GetLeft(), corner & 2 ? box.GetBottom() : box.GetTop(),
                              corner & 4 ? box.GetBack() : box.GetFront()))
            return true;
    }
    return false;
}

bool Hits(const CCircle&, const CRotatableRect&)
{
    return false;
}

// Rectangles and boxes

bool Hits(const CRect& a, const CRect& b)
{
    return Overlap(a.GetLeft(), a.GetRight(), b.GetLeft(), b.GetRight()) &&
           Overlap(a.GetTop(), a.GetBottom(), b.GetTop(), b.GetBottom());
}

bool Hits(const CBox& a, const CBox& b)
{
    // The casts pick the rule for flat rectangles; without them this rule would call itself.
    return Overlap(a.GetFront(), a.GetBack(), b.GetFront(), b.GetBack()) &&
           Hits(static_cast<const CRect&>(a), static_cast<const CRect&>(b));
}

// Rotatable rectangles and boxes: two bodies, each a centre and half-edges, are apart when the direction
// of some half-edge shows a gap between them. An edge without length still has a direction when the body
// lies along the axes; of a turned one it has none and shows no gap.

template <std::size_t N>
using Vector = std::array<double, N>;

// A rectangle or a box. Half-edges lead from the centre to the middle of a side; the direction of
// the same index has length 1, or 0 for a turned body without extent there.
template <std::size_t N>
struct Body
{
    Vector<N> center;
    std::array<Vector<N>, N> halfEdges;
    std::array<Vector<N>, N> directions;
};

template <std::size_t N>
double Dot(const Vector<N>& a, const Vector<N>& b)
{
    double sum = 0;
    for (std::size_t i = 0; i < N; ++i)
        sum += a[i] * b[i];
    return sum;
}

template <std::size_t N>
double Length(const Vector<N>& vector)
{
    return std::sqrt(Dot(vector, vector));
}

// Projects both bodies on each direction of the first. They are apart when the centres are further
// from each other there than both half extents together: squares with half-edges of 5 touch with
// centres 10 apart and show a gap at 11.
template <std::size_t N>
bool HasGapAlongEdges(const Body<N>& body, const Body<N>& other)
{
    Vector<N> way;
    for (std::size_t i = 0; i < N; ++i)
        way[i] = other.center[i] - body.center[i];
    for (std::size_t i = 0; i < N; ++i)
    {
        const Vector<N>& direction = body.directions[i];
        double reach = Length(body.halfEdges[i]);
        for (const Vector<N>& otherEdge : other.halfEdges)
            reach += std::abs(Dot(direction, otherEdge));
        if (reach < std::abs(Dot(way, direction)))
            return true;
    }
    return false;
}

template <std::size_t N>
bool BodiesMeet(const Body<N>& a, const Body<N>& b)
{
    // A gap may show along the edges of just one of them, so both are asked.
    return !HasGapAlongEdges(a, b) && !HasGapAlongEdges(b, a);
}

template <std::size_t N>
Body<N> TurnedBody(const Vector<N>& center, const std::array<Vector<N>, N>& halfEdges)
{
    // The directions start as copies of the half-edges and are then scaled; one of length 0 stays
    // 0 instead of becoming 0 / 0.
    Body<N> body{center, halfEdges, halfEdges};
    for (Vector<N>& direction : body.directions)
    {
        const double length = Length(direction);
        for (double& part : direction)
            part = length == 0 ? 0 : part / length;
    }
    return body;
}

template <std::size_t N>
Body<N> UprightBody(const Vector<N>& center, const Vector<N>& size)
{
    Body<N> body{center, {}, {}};
    for (std::size_t i = 0; i < N; ++i)
    {
        // Edge i lies along axis i: a size of 10 by 4 gives (5, 0) and (0, 2).
        body.halfEdges[i][i] = size[i] * 0.5;
        body.directions[i][i] = 1;
    }
    return body;
}

Body<2> BodyOf(const CRotatableRect& rect)
{
    const std::array<TPoint<double>, 2> axes = rect.HalfAxes();
    return TurnedBody<2>({double(rect.GetCenterX()), double(rect.GetCenterY())},
                         {{{axes[0].x, axes[0].y}, {axes[1].x, axes[1].y}}});
}

Body<2> BodyOf(const CRect& rect)
{
    // The centre is worked out in double, as left 0 and right 5 have theirs at 2.5.
    return UprightBody<2>(
        {(double(rect.GetLeft()) + rect.GetRight()) * 0.5, (double(rect.GetTop()) + rect.GetBottom()) * 0.5},
        {double(rect.GetWidth()), double(rect.GetHeight())});
}

Body<3> BodyOf(const CRotatableBox& box)
{
    return TurnedBody<3>(box.Middle(), box.HalfEdges());
}

Body<3> BodyOf(const CBox& box)
{
    const Vector<2> front = BodyOf(static_cast<const CRect&>(box)).center;
    return UprightBody<3>({front[0], front[1], (double(box.GetFront()) + box.GetBack()) * 0.5},
                          {double(box.GetWidth()), double(box.GetHeight()), double(box.GetDepth())});
}

bool Hits(const CRotatableRect& a, const CRotatableRect& b)
{
    return BodiesMeet(BodyOf(a), BodyOf(b));
}

bool Hits(const CRotatableRect& a, const CRect& b)
{
    return BodiesMeet(BodyOf(a), BodyOf(b));
}

bool Hits(const CRotatableBox& a, const CRotatableBox& b)
{
    return BodiesMeet(BodyOf(a), BodyOf(b));
}

bool Hits(const CRotatableBox& a, const CBox& b)
{
    return BodiesMeet(BodyOf(a), BodyOf(b));
}

// What lies wholly inside what. Nothing holds a rotatable shape, and only what is named here holds
// anything.

bool Holds(const CShape&, const CShape&)
{
    return false;
}

bool Holds(const CShape& outer, const C2DDot& dot)
{
    return outer.IsHitPoint2D(dot.GetLeft(), dot.GetTop());
}

bool Holds(const CShape& outer, const C2DLineSegment& segment)
{
    return HoldsBothEnds(outer, segment);
}

bool Holds(const C2DDot&, const C2DLineSegment&)
{
    return false;
}

// Parallel, and its ends in the range between the outer one's ends, in their order.
bool Holds(const C2DLineSegment& outer, const C2DLineSegment& inner)
{
    // An upright segment has no slope to compute, so it is parallel just to another upright one.
    const bool upright = outer.GetWidth() == 0;
    if (upright != (inner.GetWidth() == 0))
        return false;
    if (!upright && double(outer.GetHeight()) / outer.GetWidth() != double(inner.GetHeight()) / inner.GetWidth())
        return false;
    const auto inRange = [](int outer1, int outer2, int inner1, int inner2) {
        // The outer segment may run backwards: from 10 to 0 it holds 8 to 2, as 2 >= 0 and 8 <=
        // 10.
        return outer1 <= outer2 ? inner1 >= outer1 && inner2 <= outer2 : inner2 >= outer2 && inner1 <= outer1;
    };
    return inRange(outer.GetLeft(), outer.GetRight(), inner.GetLeft(), inner.GetRight()) &&
           inRange(outer.GetTop(), outer.GetBottom(), inner.GetTop(), inner.GetBottom());
}

// Borders may coincide. Since only extents are compared, it serves circles as well: one fits when
// its extents do.
bool ExtentHolds(const CRect& outer, const CShape& inner)
{
    return inner.GetLeft() >= outer.GetLeft() && inner.GetRight() <= outer.GetRight() &&
           inner.GetTop() >= outer.GetTop() && inner.GetBottom() <= outer.GetBottom();
}

bool ExtentHolds(const CBox& outer, const CShape& inner)
{
    return inner.GetFront() >= outer.GetFront() && inner.GetBack() <= outer.GetBack() &&
           ExtentHolds(static_cast<const CRect&>(outer), inner);
}

bool Holds(const CRect& outer, const CRect& inner)
{
    return ExtentHolds(outer, inner);
}

bool Holds(const CRect& outer, const CCircle& inner)
{
    return ExtentHolds(outer, inner);
}

bool Holds(const CBox& outer, const CBox& inner)
{
    return ExtentHolds(outer, inner);
}

bool Holds(const CBox& outer, const CSphere& inner)
{
    return ExtentHolds(outer, inner);
}

bool Holds(const CCircle& outer, const CRect& inner)
{
    return outer.IsHitPoint2D(inner.GetLeft(), inner.GetTop()) &&
           outer.IsHitPoint2D(inner.GetRight(), inner.GetBottom());
}

bool Holds(const CSphere& outer, const CBox& inner)
{
    return outer.IsHitPoint(inner.GetLeft(), inner.GetTop(), inner.GetFront()) &&
           outer.IsHitPoint(inner.GetRight(), inner.GetBottom(), inner.GetBack());
}

bool Holds(const CCircle& outer, const CCircle& inner)
{
    // The radii are compared first, because the square would hide which is larger. Radii 10 and 3
    // allow centres up to 7 apart.
    return outer.GetRadius() >= inner.GetRadius() && SquaredDistance(CenterOf(outer), CenterOf(inner)) <=
                                                         Square(std::int64_t{outer.GetRadius()} - inner.GetRadius());
}

bool Holds(const CSphere& outer, const CSphere& inner)
{
    return outer.GetRadius() >= inner.GetRadius() &&
           SquaredDistance(CenterOf(outer), CenterOf(inner)) +
                   Square(std::int64_t{outer.GetCenterZ()} - inner.GetCenterZ()) <=
               Square(std::int64_t{outer.GetRadius()} - inner.GetRadius());
}

} // namespace

bool CShape::IsHit(const CShape& other) const
{
    // In the inner function both classes are known at compile time. When no rule takes them in
    // this order the pair is turned round, which changes nothing, as meeting is mutual.
    return WithKind(*this, [&](const auto& a) {
        return WithKind(other, [&](const auto& b) {
            if constexpr (requires { Hits(a, b); })
                return Hits(a, b);
            else
                return Hits(b, a);
        });
    });
}

bool CShape::IsInside(const CShape& container) const
{
    return WithKind(*this, [&](const auto& inner) {
        // The container goes first. Order matters here, so nothing is turned round; a pair without
        // a rule of its own ends at the general Holds, which says no.
        return WithKind(container, [&](const auto& outer) { return Holds(outer, inner); });
    });
}

} // namespace collision
