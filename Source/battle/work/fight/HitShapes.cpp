/*
 * Builds the shape lists of a hit test at the objects' places, and the cheap box test that comes
 * before it. A caller takes the attack shapes and their bounds once, drops distant targets with
 * IsWithinReach, and only then builds a target's shapes and asks for the point of contact. The box
 * test caches each target's bounds relative to its position, so moving the target does not make
 * them stale, but a change of its shapes does.
 */
#include "battle/work/fight/HitShapes.h"

#include "battle/object/BattleObject.h"

#include <algorithm>

using collision::CShapeList;

namespace
{
constexpr int kAttackChannels = 4;
constexpr int kWeaponChannels = 5; // that take hits while a move says so
constexpr int kHitLift = 16;       // pixels
constexpr int kBulletMargin = 16;

// The result is still relative to the object, and callers move it into place. Channels without
// valid shapes are skipped, so the list may be empty.
CShapeList GetChannels(const CBattleObject& object, int first, int count, int sources)
{
    CShapeList all;
    for (int channel = first; channel < first + count; ++channel)
    {
        if (const CShapeList shapes = object.GetFrameShapes(object.m_nPattern, channel, true, sources);
            shapes.IsValid())
            all.Add(shapes);
    }
    return all;
}

CShapeList GetSpriteAttackShapes(const CBattleObject& object)
{
    CShapeList shapes = GetChannels(object, ShapeChannel::Main, kAttackChannels, ShapeSource::All);
    // Sprite shapes take no depth from the object, while model shapes are also moved by m_nZ.
    shapes.Move(object.m_nX, object.m_nY, 0);
    return shapes;
}

CShapeList GetModelShapes(const CBattleObject& object, int channels, int sources)
{
    CShapeList shapes = GetChannels(object, ShapeChannel::Main, channels, sources);
    shapes.Move(object.m_nX, object.m_nY, object.m_nZ);
    return shapes;
}

CShapeList GetBodyShapes(const CBattleObject& object)
{
    CShapeList shapes = GetChannels(object, ShapeChannel::Hurt, 2, ShapeSource::All);
    const CShapeList body = GetChannels(object, ShapeChannel::Body, 1, ShapeSource::All);
    // Without shapes in the body channel, the rotated body stands in for them.
    shapes.Add(body.IsEmpty() ? object.GetRotatedBodyShapes() : body);
    shapes.Move(object.m_nX, object.m_nY, object.m_nZ);
    // Added after the move above, because these shapes already stand at the object's place and
    // would otherwise be shifted twice.
    if (object.HasFlag(ObjectFlag::WeaponHurts))
        shapes.Add(object.HasDressUpModel() ? GetModelShapes(object, kWeaponChannels, ShapeSource::Parts)
                                            : BuildAttackShapes(object, ShapeSource::All));
    return shapes;
}

CShapeList GetHurtShapes(const CBattleObject& target)
{
    return target.IsUnit() || target.HasDressUpModel() ? GetBodyShapes(target) : GetSpriteAttackShapes(target);
}

// From the target's own place. As wide on both sides, since a hit may turn it round.
Rect FindHurtBounds(const CBattleObject& target)
{
    CShapeList shapes = GetHurtShapes(target);
    shapes.Move(-target.m_nX, -target.m_nY, 0);
    const Rect bounds = GetBounds(shapes);
    const int spare = 2 * kBulletMargin; // a turned shape grows by more than its margin
    // Edges at -20 and 50 give a reach of 50 + 32 = 82, so the box runs from -82 to 82.
    const int reach = std::max(-bounds.left, bounds.right) + spare;
    return {-reach, bounds.top - spare, reach, bounds.bottom + spare};
}
} // namespace

CShapeList BuildAttackShapes(const CBattleObject& body, int sources)
{
    if (body.HasDressUpModel())
        return GetModelShapes(body, kAttackChannels, sources);
    CShapeList shapes = GetSpriteAttackShapes(body);
    // Sprite attacks get two pixels more on x and y; models are used as they are.
    shapes.Inflate(2, 2, 0);
    return shapes;
}

// Only the target's list grows here. The spare in FindHurtBounds has to cover this margin, or
// IsWithinReach would turn away shots that could still touch.
CShapeList BuildTargetShapes(const CBattleObject& target, const CBattleObject& body)
{
    CShapeList shapes = GetHurtShapes(target);
    // Fast shots would pass through each other.
    if (target.GetType() == ObjectType::Bullet && body.GetType() == ObjectType::Bullet && !target.HasDressUpModel())
        shapes.Inflate(kBulletMargin, 2, kBulletMargin);
    return shapes;
}

Rect GetBounds(const CShapeList& shapes)
{
    // A segment from x 50 back to x 10 starts as left 50 and right 10, and the loop below swaps
    // these to 10 and 50.
    Rect bounds{shapes.GetLeft(), shapes.GetTop(), shapes.GetRight(), shapes.GetBottom()};
    // A line segment may run backwards.
    for (const auto& shape : shapes.GetShapes())
        bounds = {std::min(bounds.left, shape->GetRight()), std::min(bounds.top, shape->GetBottom()),
                  std::max(bounds.right, shape->GetLeft()), std::max(bounds.bottom, shape->GetTop())};
    return bounds;
}

bool IsWithinReach(const Rect& attack, CBattleObject& target)
{
    std::optional<Rect>& bounds = target.m_contact.hurtBounds;
    if (!bounds)
        bounds = FindHurtBounds(target);
    return attack.left <= target.m_nX + bounds->right && attack.right >= target.m_nX + bounds->left &&
           attack.top <= target.m_nY + bounds->bottom && attack.bottom >= target.m_nY + bounds->top;
}

// Uses the outer edges of both lists: 100 to 160 against 140 to 200 overlap from 140 to 160, so x
// is 150. The point may therefore lie beside the single shapes that met. Depth is left at 0.
Vector3 GetHitPosition(const CShapeList& attack, const CShapeList& target)
{
    const int left = std::max(attack.GetLeft(), target.GetLeft());
    const int right = std::min(attack.GetRight(), target.GetRight());
    const int top = std::max(attack.GetTop(), target.GetTop());
    const int bottom = std::min(attack.GetBottom(), target.GetBottom());
    return ToFixed(Vector3{left + (right - left) / 2, top + (bottom - top) / 2 + kHitLift, 0});
}
