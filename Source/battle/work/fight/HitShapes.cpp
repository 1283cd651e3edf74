#include "battle/work/fight/HitShapes.h"

#include "battle/object/BattleObject.h"

#include <algorithm>

using collision::CShapeList;

namespace
{
constexpr int kAttackChannels = 4;
constexpr int kWeaponChannels = 5; // that take hits while a move says so
constexpr int kHitLift = 16;       // pixels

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
    shapes.Add(body.IsEmpty() ? object.GetRotatedBodyShapes() : body);
    shapes.Move(object.m_nX, object.m_nY, object.m_nZ);
    if (object.HasFlag(ObjectFlag::WeaponHurts))
        shapes.Add(object.HasDressUpModel() ? GetModelShapes(object, kWeaponChannels, ShapeSource::Parts)
                                            : BuildAttackShapes(object, ShapeSource::All));
    return shapes;
}
} // namespace

CShapeList BuildAttackShapes(const CBattleObject& body, int sources)
{
    if (body.HasDressUpModel())
        return GetModelShapes(body, kAttackChannels, sources);
    CShapeList shapes = GetSpriteAttackShapes(body);
    shapes.Inflate(2, 2, 0);
    return shapes;
}

CShapeList BuildTargetShapes(const CBattleObject& target, const CBattleObject& body)
{
    if (target.IsUnit() || target.HasDressUpModel())
        return GetBodyShapes(target);
    CShapeList shapes = GetSpriteAttackShapes(target);
    // Fast shots would pass through each other.
    if (target.GetType() == ObjectType::Bullet && body.GetType() == ObjectType::Bullet)
        shapes.Inflate(16, 2, 16);
    return shapes;
}

Vector3 GetHitPosition(const CShapeList& attack, const CShapeList& target)
{
    const int left = std::max(attack.GetLeft(), target.GetLeft());
    const int right = std::min(attack.GetRight(), target.GetRight());
    const int top = std::max(attack.GetTop(), target.GetTop());
    const int bottom = std::min(attack.GetBottom(), target.GetBottom());
    return ToFixed(Vector3{left + (right - left) / 2, top + (bottom - top) / 2 + kHitLift, 0});
}
