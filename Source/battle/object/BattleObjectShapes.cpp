// The sprite frame or pose of a battle object, and the shapes that come with it.
#include "battle/object/BattleObject.h"
#include "battle/object/VectorManager.h"
#include "battle/stage/SlashEffect.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpParts.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/ObjectManager.h"
#include "waza/asset/MotionGroupManager.h"
#include "waza/asset/SpriteGroupManager.h"

#include <algorithm>
#include <utility>

using collision::CShapeList;

namespace
{

// An animation with this direction mode has one picture, which is drawn turned.
constexpr int kRotatingSprite = 7;
constexpr int kRootColumn = 0;

constexpr int kSlashFadeFrames = 16;
// The ends of the blade of the first trail; those of the second follow.
constexpr int kFirstBladeColumn = 22;

bool TakesSpriteBody(const CBattleObject& object)
{
    return object.IsShot() || object.GetType() == ObjectType::MapObject;
}

// Moves the centre to the origin, turns, and moves back. The centre is rounded once, so both moves
// cancel exactly: 10.4 goes by -10 and then by 10.
void RotateAround(CShapeList& shapes, int angle, PointF center)
{
    if (angle == 0)
        return;
    const int x = RoundHalfAway(center.x);
    const int y = RoundHalfAway(center.y);
    shapes.Move(-x, -y, 0);
    shapes.Rotate(angle);
    shapes.Move(x, y, 0);
}

// Only the shapes of the motion are turned here. Mirroring and scaling come after both sources are
// joined, so they apply to all alike.
CShapeList GetModelShapes(const CBattleObject& object, int channel, bool rotates, int sources, Point scale)
{
    const CDressUpUnit& model = *object.m_model.unit;
    CShapeList shapes;
    // The parts have turned with the model already.
    if (sources & ShapeSource::Motion)
    {
        model.GetCollisionShapes(shapes, channel, ShapeSource::Motion);
        if (rotates)
            RotateAround(shapes, object.GetModelAngle(), object.m_model.offset);
    }
    if (CShapeList ofParts; sources & ShapeSource::Parts)
        shapes.Add(model.GetCollisionShapes(ofParts, channel, ShapeSource::Parts));

    if (object.m_look.spriteFlags & DrawMode::MirrorX)
        shapes.FlipX();
    // The shapes are turned over once to have y upwards. A picture mirrored in y would need a
    // second flip, and the two cancel.
    if (!(object.m_look.spriteFlags & DrawMode::MirrorY))
        shapes.FlipY();
    if (scale != Point{kFullScale, kFullScale})
        shapes.Scale(scale.x, scale.y, kFullScale);
    return shapes;
}

void AddTrailShapes(CShapeList& shapes, const CBattleObject& object)
{
    for (const SlashTrailState& slash : object.m_model.slashTrails)
    {
        if (!slash.trail)
            continue;
        CShapeList band;
        static_cast<const CSlashEffect&>(*slash.trail).GetShapes(band);
        // The trail lies in drawing coordinates, where height and depth both go up the screen. For
        // an object at 100, 20, 30 the point 110, -60 becomes 10, -10, and the flip then puts it
        // 10 above the origin.
        band.Move(-object.m_nX, object.m_nY + object.m_nZ, 0);
        band.FlipY();
        shapes.Add(band);
    }
}

} // namespace

void CBattleObject::SetSpriteGroup(int group)
{
    // The same group is skipped only while a sprite is held, so a group that gave none is asked
    // for again.
    if (group == m_look.spriteGroup && m_anime)
        return;
    m_look.spriteGroup = group;
    m_anime = group >= 0 && g_spriteGroupManager ? g_spriteGroupManager->GetSprite(group) : nullptr;
}

// Picks the pattern for the direction and fills the mirror flags and the turn of the picture. It
// returns false when there is no picture to show, and then leaves the flags and the turn as they
// were.
bool CBattleObject::ChooseSpritePattern()
{
    if (!m_anime || m_anime->GetPatternIndex(m_look.anime, m_look.frame) < 0)
    {
        const bool hasFrame =
            m_anime && m_look.frame >= 0 && m_look.frame < std::ssize(m_anime->Sequence(m_look.anime).m_frames);
        // A sprite without such a frame gives kMissingPattern. No sprite at all, or a frame that
        // exists but has no pattern, gives kNoPattern.
        m_nPattern = m_anime && !hasFrame ? ObjectLook::kMissingPattern : ObjectLook::kNoPattern;
        return false;
    }
    const int degrees = ToDegrees(GetDirection());
    // Cleared first, because the call below is given the flags to fill in.
    m_look.spriteFlags = 0;
    m_nPattern = m_anime->GetPatternByAngle(m_look.spriteFlags, degrees, m_look.anime, m_look.frame);
    m_facing.spriteAngle = IsSpriteRotating() ? DegreesToTableAngle(degrees) : 0;
    return true;
}

bool CBattleObject::IsSpriteRotating() const
{
    return m_anime && m_anime->Sequence(m_look.anime).m_nDirMode == kRotatingSprite;
}

void CBattleObject::UpdateSpriteFrame()
{
    const bool hasPattern = ChooseSpritePattern();
    // Everything that the shapes of a sprite depend on. With an equal key the work below is
    // skipped, so a new influence on the shapes has to go into the key too.
    const ShapeKey key{m_anime.get(), m_nPattern, m_look.spriteFlags, GetShapeScale(ShapeChannel::Main),
                       m_facing.spriteAngle};
    if (key == m_shapeKey)
        return;
    m_shapeKey = key;
    OnShapesChanged();
    if (!hasPattern || !(IsUnit() || TakesSpriteBody(*this)))
        return;
    // A unit's first channel may be the reach of its blows.
    const bool hasBodyChannel = IsUnit() && m_anime->GetCollision(m_nPattern, ShapeChannel::Body);
    const int channel = hasBodyChannel ? ShapeChannel::Body : ShapeChannel::Main;
    // A frame without shapes in this channel keeps the body of the frame before.
    if (m_anime->GetCollision(m_nPattern, channel))
        m_contact.bodyShapes = GetFrameShapes(m_nPattern, channel, true);
}

bool CBattleObject::IsSpriteMirrored() const
{
    return m_look.spriteFlags & DrawMode::MirrorX;
}

void CBattleObject::UpdateDrawScale()
{
    Point scale = m_look.scale;
    // The stretch is shared out over the speed divisor: 50 with a divisor of 2 leaves a quarter of
    // the height. The lower limit of 1 avoids a division by zero.
    if (m_look.slowScaleY != 100)
        scale.y = MulDiv(scale.y, m_look.slowScaleY, 100) / std::max(m_move.speedDivisor, 1);
    // A model has its body scale built in.
    if (!m_model.unit)
        scale = {Percent(scale.x, m_look.bodyScale.x), Percent(scale.y, m_look.bodyScale.y)};
    m_look.drawScale = {std::max(scale.x, 0), std::max(scale.y, 0)};
}

// The scale of the attack shapes takes the place of the drawn size, for both axes. Below 0 it is
// unset and the shapes follow the picture; 0 is a scale like others.
Point CBattleObject::GetShapeScale(int channel) const
{
    int scale = m_contact.attackShapeScale;
    if (scale < 0)
        return m_look.drawScale;
    // A larger blow does not make a unit easier to hit.
    if (IsUnit() && channel >= ShapeChannel::Hurt && channel <= ShapeChannel::Body)
        scale = std::min(scale, kFullScale);
    return {scale, scale};
}

// The result has y upwards, relative to the object. `pattern` matters only for a sprite, and
// `sources` only for a model. The list is empty when neither has shapes.
CShapeList CBattleObject::GetFrameShapes(int pattern, int channel, bool rotates, int sources) const
{
    const Point scale = GetShapeScale(channel);
    CShapeList shapes;
    if (m_model.unit)
    {
        shapes = GetModelShapes(*this, channel, rotates, sources, scale);
        if (channel == ShapeChannel::Main && (sources & ShapeSource::SlashTrails))
            AddTrailShapes(shapes, *this);
    }
    else if (m_anime && m_anime->GetCollisionShape(shapes, pattern, channel, m_look.spriteFlags, scale.x, scale.y,
                                                   kFullScale, rotates ? m_facing.spriteAngle : 0))
    {
        shapes.FlipY();
    }
    return shapes;
}

const CShapeList& CBattleObject::GetHitShapes() const
{
    // Worked out on demand and kept until OnShapesChanged. The bounds are measured in the same
    // step, so they cannot differ from the shapes. Without shapes in the standing channel the body
    // stands in.
    if (!m_hasHitShapes)
    {
        m_hitShapes = GetFrameShapes(m_nPattern, ShapeChannel::Standing, false);
        if (m_hitShapes.IsEmpty())
            m_hitShapes = m_contact.bodyShapes;
        m_hitBounds = {m_hitShapes.GetLeft(), m_hitShapes.GetTop(), m_hitShapes.GetRight(), m_hitShapes.GetBottom()};
        m_hasHitShapes = true;
    }
    return m_hitShapes;
}

const Rect& CBattleObject::GetHitBounds() const
{
    // Called for its effect: it brings `m_hitBounds` up to date.
    GetHitShapes();
    return m_hitBounds;
}

// Has to be called after each change of frame, pose, scale or direction. Otherwise GetHitShapes
// goes on answering with the old shapes.
void CBattleObject::OnShapesChanged()
{
    m_hasHitShapes = false;
    m_contact.hurtBounds.reset();
}

CShapeList CBattleObject::GetRotatedBodyShapes() const
{
    // The body of a sprite has turned with its picture.
    CShapeList shapes = m_contact.bodyShapes;
    // The body shapes have y upwards and the offset of the model has it downwards, so both the
    // angle and the y of the centre change sign.
    if (m_model.unit)
        RotateAround(shapes, -GetModelAngle(), {m_model.offset.x, -m_model.offset.y});
    return shapes;
}

void CBattleObject::MeasureBodyHeight()
{
    int& height = m_contact.bodyHeight;
    if (m_model.unit)
    {
        // The body of the motion comes first; the shapes of the parts serve only when it is empty.
        height = m_contact.bodyShapes.IsEmpty()
                     ? GetFrameShapes(0, ShapeChannel::Body, false, ShapeSource::Parts).GetHeight()
                     : m_contact.bodyShapes.GetHeight();
        return;
    }
    // A sprite is measured once, and again only when another one takes its place. A model is
    // measured at each call.
    if (m_anime.get() == m_measuredSprite)
        return;
    m_measuredSprite = m_anime.get();
    height = 0;
    if (m_anime && IsUnit())
    {
        const CShapeList body = GetFrameShapes(m_anime->GetPatternIndex(0, 0), ShapeChannel::Body, false);
        height = body.GetBottom() + body.GetTop();
    }
    else if (TakesSpriteBody(*this))
    {
        const CShapeList box = GetFrameShapes(m_nPattern, ShapeChannel::Height, false);
        height = std::abs(std::abs(box.GetBottom()) - std::abs(box.GetTop()));
    }
}

bool CBattleObject::HasDressUpModel() const
{
    return m_model.unit && (m_model.motion || m_model.unit->GetMotion());
}

void CBattleObject::ShowMotion(int group, int number, int poseKey, int time)
{
    // Compared before the fields below are overwritten. Another number or a step back in time is a
    // restart, such as time 5 after 8.
    m_model.hasRestarted = number != m_model.motionNumber || time < m_model.time;
    m_model.motionGroup = group;
    m_model.motionNumber = number;
    m_model.poseKey = poseKey;
    // The former time is kept, because UpdateSlashTrails needs it for the pose half way.
    m_model.previousTime = std::exchange(m_model.time, time);

    // The pair is remembered even when nothing was found, so a missing motion is not searched for
    // at each call.
    if (m_shownMotionId != std::pair(group, number))
    {
        const CMotionData* const data = g_motionGroupManager ? g_motionGroupManager->FindEntry(group, number) : nullptr;
        m_shownMotion = data ? data->CreateDressUpMotion() : nullptr;
        m_shownMotionId = {group, number};
    }
    // When none was found, the former motion stays in the model.
    if (m_shownMotion)
        m_model.motion = m_shownMotion;
    if (!m_model.unit)
        return;
    // Set only on a restart or when the unit plays another motion. While the same motion runs on,
    // just its time is moved below.
    if (m_shownMotion && (m_model.hasRestarted || m_model.unit->GetMotion() != m_shownMotion))
        m_model.unit->SetMotion(m_shownMotion, true);
    SetModelTime(static_cast<double>(time) / kFixedOne);
}

void CBattleObject::SetModelScale(double bodyScale, double scale, double ownScale)
{
    // A positive own scale replaces `scale` and is not multiplied with it.
    if (ownScale > 0)
        scale = ownScale;
    if (m_model.unit)
        m_model.unit->SetMotionRange(bodyScale, scale);
    // In percent: a body scale of 0.5 with a scale of 1.5 gives 75. UpdateDrawScale does not apply
    // it to a model, which has it in its motion range.
    const int percent = RoundHalfAway(bodyScale * scale * 100);
    m_look.bodyScale = {percent, percent};
    OnShapesChanged();
}

// Poses the model and turns its root by the model angle. The turn of the last call is taken off
// first, so that turns do not add up from call to call.
void CBattleObject::SetModelTime(double frames)
{
    if (!m_model.unit)
        return;
    CDressUpUnit& model = *m_model.unit;
    CDressUpParts* const root = model.GetPart(kRootColumn);
    // A motion without a track for the root would leave the last turn in it.
    if (root && m_nRootAngle != 0)
        root->SetAngle(root->GetAngle() - m_nRootAngle, true);
    model.SetMotionTime(frames);
    OnShapesChanged();
    if (!root)
        return;

    // The sign depends on the facing of the unit. The value is kept because the next call has to
    // take off exactly this turn.
    m_nRootAngle = model.GetFacing() ? -GetModelAngle() : GetModelAngle();
    if (m_nRootAngle != 0)
        root->SetAngle(root->GetAngle() + m_nRootAngle, true);
    // Read after the motion has moved the root, as this is the centre that the shapes are turned
    // around.
    m_model.offset = root->GetPosition();
}

int CBattleObject::GetModelAngle() const
{
    // 270 degrees to the right and 90 to the left count as no turn. While it faces right, 300
    // degrees gives 30, plus the rotation.
    const int upright = IsFacingRight(GetDirection()) ? 270 : 90;
    return DegreesToTableAngle(ToDegrees(GetDirection()) - upright + ToWhole(m_facing.rotation));
}

void CBattleObject::KeepMotionCopy()
{
    if (!m_model.unit)
        return;
    m_model.keptMotion = m_model.unit->GetMotion();
    m_model.keptTime = m_model.unit->GetMotionTime();
}

void CBattleObject::DropMotionCopy()
{
    m_model.keptMotion.reset();
    m_model.keptTime = 0;
}

// Three keys in a row are the poses for aiming up, ahead and down.
void CBattleObject::UpdateAttackPose()
{
    if (!m_model.unit || !m_model.motion || m_model.poseKey < 0)
        return;
    const std::vector<int>& keyTimes = m_model.motion->GetKeyTimes();
    // The pose needs two more keys after its own: with 5 keys, 2 is the highest `poseKey` that
    // passes.
    if (m_model.poseKey >= std::ssize(keyTimes) - 2)
        return;

    // The difference is brought into -180 to 179. An attack at 350 degrees with a direction of 10
    // gives -20, not 340.
    int aside = Wrap(ToDegrees(m_facing.attack.angle) - ToDegrees(GetDirection()) + 180, 360) - 180;
    bool facesRight = IsFacingRight(GetDirection());
    // An aim behind the back turns the model round and is measured from the other side: 120
    // becomes -60, and -120 becomes 60.
    if (std::abs(aside) > 90)
    {
        facesRight = !facesRight;
        aside += aside < 0 ? 180 : -180;
        m_model.unit->SetFacing(facesRight);
    }
    // From 0 for the first pose over 90 for the second to 180 for the third. With keys at 0, 10
    // and 20, a value of 120 lies 30 of 90 past the second key, at about 13.3.
    const int fromAbove = 90 + (facesRight ? aside : -aside);
    const int key = m_model.poseKey + (fromAbove < 90 ? 0 : 1);
    const int part = fromAbove < 90 ? fromAbove : fromAbove - 90;
    m_model.time = ToFixed(keyTimes[key]) + MulDiv(ToFixed(keyTimes[key + 1] - keyTimes[key]), part, 90);
    SetModelTime(static_cast<double>(m_model.time) / kFixedOne);
}

void CBattleObject::UpdateSlashTrails()
{
    auto& trails = m_model.slashTrails;
    if (!m_model.unit || (trails[0].frames <= 0 && trails[1].frames <= 0))
        return;
    for (SlashTrailState& slash : trails)
    {
        // A trail is made when its frames first call for it. One that exists still gets its
        // priority and visibility here, even when its own frames have run out.
        if (slash.frames > 0 && !slash.trail)
            slash.trail = RegisterObject(std::make_unique<CSpmSlashEffect>("Zangeki.spm", kSlashFadeFrames));
        if (!slash.trail)
            continue;
        slash.trail->m_nPriority = m_nPriority;
        slash.isVisible ? slash.trail->Show() : slash.trail->Hide();
    }

    // One more blade half way keeps a fast swing round.
    const Point place = GetDrawPoint(0, 0);
    // After a restart the former time does not lead up to this one, so there is no half-way pose.
    // Otherwise times 4 and 6 give a blade at 5 first, which keeps the blades in order of time.
    if (!m_model.hasRestarted)
    {
        const Vector3 back = ToWhole(m_vectorManager->m_previousDisplacement);
        SetModelTime((static_cast<double>(m_model.previousTime) + m_model.time) / 2 / kFixedOne);
        // Half the last step is taken back. Height and depth count downwards on the screen, so a
        // step of 10, 4, 2 gives -5 across and +3 down.
        AddBlades({place.x - back.x / 2, place.y + (back.y + back.z) / 2});
        // Puts the model back to its real time, for the blade below and for whatever uses the pose
        // afterwards.
        SetModelTime(static_cast<double>(m_model.time) / kFixedOne);
    }
    AddBlades(place);
}

void CBattleObject::AddBlades(Point place)
{
    // Part positions are relative to the object and unscaled, so the drawn scale is applied before
    // the place is added.
    const auto locate = [&](const CDressUpParts& part) {
        return Point{place.x + RoundHalfAway(part.GetPosition().x * m_look.drawScale.x / kFullScale),
                     place.y + RoundHalfAway(part.GetPosition().y * m_look.drawScale.y / kFullScale)};
    };
    const CDressUpUnit& model = *m_model.unit;
    int column = kFirstBladeColumn;
    for (const SlashTrailState& slash : m_model.slashTrails)
    {
        // Both columns are counted before the trail can be skipped. The second trail thus has 24
        // and 25 even when the first is idle.
        const CDressUpParts* const root = model.GetPart(column++);
        const CDressUpParts* const tip = model.GetPart(column++);
        if (slash.frames <= 0 || !slash.trail || !root || !tip)
            continue;
        const Point from = locate(*root);
        const Point to = locate(*tip);
        static_cast<CSlashEffect&>(*slash.trail).AddBlade(from.x, from.y, to.x, to.y, 0);
    }
}

void CBattleObject::ReleaseSlashTrails()
{
    for (SlashTrailState& slash : m_model.slashTrails)
    {
        if (slash.trail)
            slash.trail->Release();
        // With no frames left, UpdateSlashTrails makes no new trail and AddBlades adds nothing to
        // this one.
        slash.frames = 0;
    }
}
