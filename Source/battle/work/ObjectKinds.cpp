// What any battle object does with the works of its events.
#include "base/Random.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/object/WorkOutputs.h"
#include "battle/shot/Laser.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Map.h"
#include "battle/work/KindRows.h"
#include "battle/work/Works.h"
#include "dressup/model/DressUpUnit.h"
#include "state/BattleScene.h"
#include "waza/asset/MotionFaceGroupManager.h"
#include "waza/event/body/EventMovement.h"

#include <algorithm>
#include <utility>

namespace
{

using Kind = EventKind;
using Object = CBattleObject;
using Work = CWorkObject;

// The look.

void ApplySprite(Object& object, Work& work)
{
    const SpriteOutput& sprite = work.As<SpriteOutput>();
    object.SetSpriteGroup(sprite.m_group);
    // The group is set in any case, while a negative animation or pattern keeps the one now shown.
    if (sprite.m_anime >= 0)
        object.m_look.anime = sprite.m_anime;
    if (sprite.m_pattern >= 0)
        object.m_look.frame = sprite.m_pattern;
}

void ApplyMotion(Object& object, Work& work)
{
    const MotionOutput& motion = work.As<MotionOutput>();
    // The time is passed on times 1024, so 1.5 becomes 1536.
    object.ShowMotion(motion.m_group, motion.m_motion, motion.m_keyFrame, Truncate(motion.m_time * kFixedOne));
}

void ApplyAttr(Object& object, Work& work)
{
    object.m_nDrawMode = work.As<AttrOutput>().GetAttrFlags();
    object.m_nAlpha = work.As<AttrOutput>().GetAttrValue();
}

void ShowFace(Object& object, const CMotionFaceGroup& face)
{
    object.m_model.unit->SetPatternOfKind(PartKind::Eyes, face.eye);
    object.m_model.unit->SetPatternOfKind(PartKind::Mouth, face.mouth);
    object.m_model.unit->SetPatternOfKind(PartKind::Lashes, face.eyelash);
}

bool TakesFaces(const Object& object)
{
    // ShowFace uses the model's unit without a check of its own, so both of its callers ask here
    // first.
    return object.m_model.unit && IsHudBattle();
}

void ApplyFace(Object& object, Work& work)
{
    if (!TakesFaces(object) || !g_motionFaceGroupManager)
        return;
    // A number for which the manager has no face leaves the present one in place.
    if (const CMotionFaceGroup* face = g_motionFaceGroupManager->Get(work.GetIntValue()))
        ShowFace(object, *face);
}

void ClearFace(Object& object)
{
    // A face that something else has put on the object must survive the end of a face event.
    if (!TakesFaces(object) || object.IsFaceOverridden())
        return;
    static const CMotionFaceGroup kOwnFace;
    ShowFace(object, kOwnFace);
}

// Directions.

void ApplyCorrection(Object& object, Turning& turning, Work& work)
{
    // The random mark is tested first, in whole degrees, because turning its sign would hide it.
    // Other corrections follow the owner's mirrored sprite, so 30 becomes -30, except those that
    // IsQuarterTurn recognises.
    int correction = work.As<CorrectionOutput>().GetAngle(turning.base);
    const Object* const owner = object.GetOwnerUnit();
    if (ToWhole(correction) == kRandomAngle)
        correction = ToFixed(Rand() % 360);
    else if (!IsQuarterTurn(correction) && owner && owner->IsSpriteMirrored())
        correction = -correction;
    turning.correction = correction;
}

// In slow motion each tick takes its share of the frame's turn.
void TakeTurnSpeed(const Object& object, Turning& turning)
{
    // Each call starts again from the default speed, so a share is never taken of an earlier
    // share. A negative speed is passed on undivided, and TakeShare is told when the last tick of
    // the frame has come.
    turning.speed = turning.defaultSpeed;
    if (const int ticks = object.m_move.speedDivisor; ticks > 1 && turning.speed >= 0)
        turning.speed = turning.slowCounter.TakeShare(turning.speed, ticks, object.m_move.ticksLeft == 0);
}

// Builds the row for a turning that has a slow motion counter. Member picks one of the turnings of
// a record, and hasBaseValue says whether a track may start from the present speed.
template <auto Record, auto Member>
constexpr KindRow TurnSpeedRow(Kind kind, Pass pass, bool hasBaseValue)
{
    // The base value comes from defaultSpeed, since speed may hold only one tick's share. The plus
    // makes the lambda a plain function pointer, which can stand beside nullptr in the choice
    // below.
    constexpr auto kBase = +[](const Object& o) -> BaseValue { return FromFixed((o.*Record.*Member).defaultSpeed); };
    return {kind, pass,
            [](Object& object, Work& work) {
                (object.*Record.*Member).defaultSpeed = GetFixedValue(work);
                // The speed is renewed in the same call, so a new default works from this tick on.
                // The last function of the row does the same without a work, from the default that
                // was kept.
                TakeTurnSpeed(object, object.*Record.*Member);
            },
            hasBaseValue ? kBase : nullptr, [](Object& object) { TakeTurnSpeed(object, object.*Record.*Member); }};
}

void ApplyAttackAngle(Object& object, Work& work)
{
    object.m_facing.attack.base = work.GetIntValue();
    // The flag tells an attack angle of 0 from having none, so it is set and cleared together with
    // the angle.
    object.m_facing.hasAttackAngle = true;
}

void EndAttackAngle(Object& object)
{
    object.m_facing.attack.base = object.m_facing.attack.angle = 0;
    object.m_facing.hasAttackAngle = false;
}

void ApplyRotation(Object& object, Work& work)
{
    // The angle is turned round only for units that face right: 30 becomes -30 there, while other
    // objects keep the sign of the event.
    const bool isMirrored = object.IsUnit() && IsFacingRight(object.GetDirection());
    object.m_facing.rotation = ToFixed(isMirrored ? -work.GetIntValue() : work.GetIntValue());
}

// Vectors.

void ApplyVectorCorrection(Object& object, Work& work)
{
    Turning& direction = object.m_vectors.direction;
    // Unlike ApplyCorrection, this looks neither for the random mark nor at the owner's mirroring;
    // DrawQuarterTurn alone settles the angle.
    direction.correction = DrawQuarterTurn(work.As<CorrectionOutput>().GetAngle(direction.base));
}

void ApplySpeed(Object& object, Work& work)
{
    // Followers are left without an owner here and so keep the plain speed, as do objects that are
    // neither units nor bullets. For the rest the owner's rate counts: 8 pixels are held as 8192,
    // and a rate of 150 makes that 12288.
    const Object* const owner = object.IsFollowing() ? nullptr : object.GetOwnerUnit();
    const bool isBullet = object.GetType() == ObjectType::Bullet;
    const int rate = owner && (object.IsUnit() || isBullet) ? owner->GetAttackSpeedRate(isBullet) : 100;
    object.m_vectors.speed = Percent(GetFixedValue(work), rate);
}

void ApplyJumpPower(Object& object, Work& work)
{
    object.m_vectors.jumpPower = GetFixedValue(work);
    // The power goes straight in as the vertical velocity, replacing whatever fall or rise was
    // under way. A positive one leads upwards.
    object.GetVectors().m_gravity.SetVelocityY(object.m_vectors.jumpPower);
}

// The rise that brings it to the other one's height by the time that it gets there.
int GetHomingRise(const Object& object, const Object& aim, const HomingOutput& homing)
{
    const int height = aim.GetCenterY() - object.GetCenterY() + homing.m_heightCorrection;
    const int distance = GetDistance(object.m_nX - aim.m_nX, object.m_nY - aim.m_nY);
    const int speed = object.m_vectors.speed;
    // Height and distance are covered in the same time: with a speed of 8192, a height of 100 and
    // a distance of 200 the rise is 4096, that is 4 pixels for every 8 forward. Without distance
    // or speed there is no such time, and the whole height is asked for at once.
    int rise = distance != 0 && speed != 0 ? MulDiv(speed, height, distance) : ToFixed(height);

    const int present = object.GetVectors().m_gravity.m_velocity.y;
    const int limit = homing.m_maxIncrement / 100;
    // A change that is too large is cut to one step from the present velocity. With a maximum
    // increment of 204800 the limit is 2048, so a wanted rise of 4096 from rest becomes 2048.
    if (rise != 0 && ToFixed(std::abs(ToWhole(rise) - ToWhole(present))) > limit)
        rise = present + (rise > 0 ? limit : -limit);

    const int excess = std::abs(ToWhole(rise)) - std::abs(height);
    return excess <= 0 ? rise : ToFixed(rise > 0 ? excess : -excess);
}

void ApplyHomingJump(Object& object, Work& work)
{
    // In slow motion the rise is worked out only in the last tick of a frame; the other ticks set
    // the stored one again, so the limit on the change applies once per frame and not once per
    // tick.
    if (object.m_move.speedDivisor <= 1 || object.m_move.ticksLeft == 0)
    {
        // The cast holds because this function stands only in the row of HomingJump, whose events
        // have to be of this type.
        const CEventHeight::Aim aim = static_cast<const CEventHeight&>(*work.event).aim;
        const Object* const other = aim == CEventHeight::Aim::Target   ? object.GetTarget()
                                    : aim == CEventHeight::Aim::Parent ? object.GetParent()
                                                                       : nullptr;
        // Without an object to aim at, both the stored power and the velocity stay untouched.
        if (!other)
            return;
        object.m_vectors.homingJumpPower = GetHomingRise(object, *other, work.As<HomingOutput>());
    }
    object.GetVectors().m_gravity.SetVelocityY(object.m_vectors.homingJumpPower);
}

void ApplyMass(Object& object, Work& work)
{
    object.m_vectors.mass = work.GetIntValue();
    // The mass is kept as a whole number for the base values, while the gravity vector needs it
    // times 1024.
    object.GetVectors().m_gravity.m_nGravity = ToFixed(object.m_vectors.mass);
}

void ApplyPostMoveInertia(Object& object, Work& work)
{
    object.m_vectors.postMoveInertia = work.As<InertiaOutput>().m_inertia;
    // The assignment above replaces the whole record, flag included, so the flag has to be set
    // after it.
    object.m_vectors.postMoveInertia.isOn = true;
}

// The rate's index is a template argument because a row holds plain functions, which cannot
// capture it. The jump power rate is the one that offers no base value to its track.
template <int Rate>
constexpr KindRow RateRow(Kind kind)
{
    constexpr auto kBase = +[](const Object& o) -> BaseValue { return o.m_vectors.rates[Rate]; };
    return {kind, Pass::Vector, [](Object& o, Work& w) { o.m_vectors.rates[Rate] = w.GetIntValue(); },
            Rate == VectorRate::JumpPower ? nullptr : kBase};
}

// Fighting.

void ApplyDurability(Object& object, Work& work)
{
    ObjectCombat& combat = object.m_combat;
    // Only the change of the durability reaches the hit points, so damage already taken stays and
    // a repeated value adds nothing. With 40 points left, a rise from 100 to 150 gives 90. The
    // maximum can grow here but not shrink.
    combat.hp += work.GetIntValue() - std::exchange(combat.durability, work.GetIntValue());
    combat.maxHp = std::max(combat.maxHp, combat.hp);
}

void ApplyPreInput(Object& object, Work& work)
{
    // A value of 0 leaves the buttons of an earlier work in place.
    if (const int buttons = work.GetIntValue(); buttons != 0)
        object.m_input.preInput = buttons;
}

// The casts to CLaser are valid only for lasers, so the type test at the end of the row must stay
// with them.
template <int CLaser::*Member>
constexpr KindRow LaserRow(Kind kind)
{
    return {kind,
            Pass::Frame,
            [](Object& o, Work& w) { static_cast<CLaser&>(o).*Member = w.GetIntValue(); },
            [](const Object& o) -> BaseValue { return static_cast<const CLaser&>(o).*Member; },
            nullptr,
            [](Object& o) { return o.GetType() == ObjectType::Laser; }};
}

// The screen.

void StopScreen(Object& object, Work&)
{
    object.SetFlag(ObjectFlag::StopsScreen);
    // The work may be applied in many ticks, but the exchange lets just the first one pause.
    // ResumeScreen uses the same flag, so each pause is matched by one resume, and an object that
    // never stopped the screen resumes nothing.
    if (!std::exchange(object.m_move.isScreenStopRunning, true) && m_lpScreenSpeed)
        m_lpScreenSpeed->Pause();
}

void ResumeScreen(Object& object)
{
    if (std::exchange(object.m_move.isScreenStopRunning, false) && m_lpScreenSpeed)
        m_lpScreenSpeed->Resume();
}

void ApplySlowEffect(Object& object, Work& work)
{
    // The strength is stored first, since it is also the base value of the next track. The channel
    // gets a sixth of it as well: 60 gives 10, and anything from 0 to 5 gives 0.
    const int strength = object.m_move.slowEffect = work.GetIntValue();
    if (m_lpScreenSpeed)
        m_lpScreenSpeed->SetChannel(SlowChannel::MoveEvent, strength / 6, strength, 0, &object);
}

// Scale uses this for both axes, so its track starts from the horizontal scale even when the
// vertical one differs.
BaseValue GetScaleX(const Object& object)
{
    return object.m_look.scale.x;
}

// After the kind and the pass, a row names the function that applies a work, the one that gives a
// track its base value, one that takes the object alone to undo or refresh the effect, and a
// condition on the object. An empty place means that the kind has no such step.
const KindRow kSpriteKinds[] = {
    {Kind::Sprite, Pass::Sprite, ApplySprite},
    {Kind::Motion, Pass::Sprite, ApplyMotion},
    {Kind::Scale, Pass::Sprite, [](Object& o, Work& w) { o.m_look.scale.x = o.m_look.scale.y = w.GetIntValue(); },
     GetScaleX},
    {Kind::ScaleX, Pass::Sprite, [](Object& o, Work& w) { o.m_look.scale.x = w.GetIntValue(); }, GetScaleX},
    {Kind::ScaleY, Pass::Sprite, [](Object& o, Work& w) { o.m_look.scale.y = w.GetIntValue(); },
     [](const Object& o) -> BaseValue { return o.m_look.scale.y; }},
    TrackRow<&Object::m_look, &ObjectLook::slowScaleY>(Kind::ScaleYSlow, Pass::Sprite),
    {Kind::ScaleBase, Pass::Sprite,
     [](Object& o, Work& w) { o.m_look.bodyScale.x = o.m_look.bodyScale.y = w.GetIntValue(); },
     [](const Object& o) -> BaseValue { return o.m_look.bodyScale.x; }},
    {Kind::SpriteYure, Pass::Sprite, [](Object& o, Work& w) { o.m_look.quakeOffset = w.As<ShakeOutput>().m_offset; }},
    {Kind::SpriteAttr, Pass::Sprite, ApplyAttr},
    {Kind::Direction, Pass::Sprite, [](Object& o, Work& w) { o.m_facing.sprite.base = w.GetIntValue(); }},
    {Kind::DirectionCorrection, Pass::Sprite, [](Object& o, Work& w) { ApplyCorrection(o, o.m_facing.sprite, w); },
     [](const Object& o) -> BaseValue { return FromFixed(o.m_facing.sprite.correction); }},
    TurnSpeedRow<&Object::m_facing, &ObjectFacing::sprite>(Kind::DirectionSpeed, Pass::Sprite, true),
    {Kind::AttackAngle, Pass::Sprite, ApplyAttackAngle, nullptr, EndAttackAngle},
    {Kind::AttackAngleCorrection, Pass::Sprite, [](Object& o, Work& w) { ApplyCorrection(o, o.m_facing.attack, w); }},
    TurnSpeedRow<&Object::m_facing, &ObjectFacing::attack>(Kind::AttackAngleSpeed, Pass::Sprite, false),
    {Kind::Rotation, Pass::Sprite, ApplyRotation,
     [](const Object& o) -> BaseValue { return ToWhole(o.m_facing.rotation); }},
    {Kind::Face, Pass::Sprite, ApplyFace, nullptr, ClearFace},
};

// PositionSpread has no function to apply and only supplies a base value. Gravity sets a velocity
// with its sign turned, so a positive value leads down, and its track starts from the mass.
// MinimumHeight is held with the floor's height added, which its base value has to take off again.
const KindRow kVectorKinds[] = {
    {Kind::PositionSpread, Pass::None, nullptr, [](const Object& o) -> BaseValue { return o.m_place.scatterRadius; }},
    {Kind::VectorDirection, Pass::Vector, [](Object& o, Work& w) { o.m_vectors.direction.base = w.GetIntValue(); }},
    {Kind::VectorCorrection, Pass::Vector, ApplyVectorCorrection,
     [](const Object& o) -> BaseValue { return FromFixed(o.m_vectors.direction.correction); }},
    TurnSpeedRow<&Object::m_vectors, &ObjectVectors::direction>(Kind::VectorTurnSpeed, Pass::Vector, true),
    {Kind::Speed, Pass::Vector, ApplySpeed, [](const Object& o) -> BaseValue { return FromFixed(o.m_vectors.speed); }},
    {Kind::JumpPower, Pass::Vector, ApplyJumpPower,
     [](const Object& o) -> BaseValue { return FromFixed(o.m_vectors.jumpPower); }},
    {Kind::HomingJump, Pass::Vector, ApplyHomingJump},
    {Kind::Gravity, Pass::Vector,
     [](Object& o, Work& w) { o.GetVectors().m_gravity.SetVelocityY(-ToFixed(w.GetIntValue())); },
     [](const Object& o) -> BaseValue { return o.m_vectors.mass; }},
    {Kind::Mass, Pass::Vector, ApplyMass},
    {Kind::MinimumHeight, Pass::Vector,
     [](Object& o, Work& w) { o.m_place.minimumHeight = GetFloorHeight() + w.GetIntValue(); },
     [](const Object& o) -> BaseValue { return o.m_place.minimumHeight - GetFloorHeight(); }},
    TrackRow<&Object::m_vectors, &ObjectVectors::inertia>(Kind::Inertia, Pass::Vector),
    RateRow<VectorRate::Move>(Kind::RateMove),
    RateRow<VectorRate::MoveAttack>(Kind::RateWaza),
    RateRow<VectorRate::Recoil>(Kind::RateRecoil),
    RateRow<VectorRate::Mass>(Kind::RateMass),
    RateRow<VectorRate::Gravity>(Kind::RateGravity),
    RateRow<VectorRate::Float>(Kind::RateFloat),
    RateRow<VectorRate::SearchDash>(Kind::RateSearchDash),
    RateRow<VectorRate::Inertia>(Kind::RateInertia),
    RateRow<VectorRate::PushBack>(Kind::RatePushBack),
    RateRow<VectorRate::JumpPower>(Kind::RateJump),
    {Kind::PostMoveInertia, Pass::Vector, ApplyPostMoveInertia},
};

// Invincible and WeaponHurtArea switch on while a work applies and have a function that switches
// only their own bit off. SpriteSlashFlag counts any value from 0 up as on. When PrecedeInput is
// undone, the buttons move to previousPreInput and -1 marks that there are none.
const KindRow kFrameKinds[] = {
    {Kind::Durability, Pass::Frame, ApplyDurability,
     [](const Object& o) -> BaseValue { return o.m_combat.durability; }},
    TrackRow<&Object::m_move, &ObjectMove::generalValue>(Kind::Variable, Pass::Frame),
    {Kind::ToolParam, Pass::Frame},
    TrackRow<&Object::m_combat, &ObjectCombat::armourHitStopRate>(Kind::ArmourHitStopRate, Pass::Frame),
    {Kind::Invincible, Pass::Frame, [](Object& o, Work&) { o.m_combat.protection |= Protection::Invincible; }, nullptr,
     [](Object& o) { o.m_combat.protection &= ~Protection::Invincible; }},
    {Kind::WeaponHurtArea, Pass::Frame, [](Object& o, Work&) { o.SetFlag(ObjectFlag::WeaponHurts); }, nullptr,
     [](Object& o) { o.SetFlag(ObjectFlag::WeaponHurts, false); }},
    ActingRow(Kind::HitMeka, Pass::Frame),
    ActingRow(Kind::HitTama, Pass::Frame),
    TrackRow<&Object::m_contact, &ObjectContact::attackShapeScale>(Kind::AttackShapeScale, Pass::Frame),
    ActingRow(Kind::Status, Pass::Frame),
    {Kind::Escape, Pass::Frame},
    // A follower leaves its copies with its sprite events.
    {Kind::Blink, Pass::Frame, nullptr, nullptr, nullptr, [](Object& o) { return !o.IsFollowing(); }},
    {Kind::SpriteSlashFlag, Pass::Frame, [](Object& o, Work& w) { o.m_look.isSlash = w.GetIntValue() >= 0; }},
    FreshTrackRow<&Object::m_combat, &ObjectCombat::charge>(Kind::Charge, Pass::Frame),
    {Kind::Touch, Pass::Frame, [](Object& o, Work& w) { o.m_contact.rules = w.As<TouchOutput>().m_rules; }},
    ActingRow(Kind::Se, Pass::Frame),
    ActingRow(Kind::Voice, Pass::Frame),
    TrackRow<&Object::m_look, &ObjectLook::shadowDensity>(Kind::ShadowDensity, Pass::Frame),
    FreshTrackRow<&Object::m_place, &ObjectPlace::priorityBase>(Kind::PriorityCorrection, Pass::Frame),
    {Kind::ForceFeedback, Pass::Frame}, // the engine drives no pad's motor
    LaserRow<&CLaser::m_nAmplitude>(Kind::LaserAmplitude),
    LaserRow<&CLaser::m_nPeriod>(Kind::LaserPeriod),
    {Kind::PrecedeInput, Pass::Frame, ApplyPreInput, nullptr,
     [](Object& o) { o.m_input.previousPreInput = std::exchange(o.m_input.preInput, -1); }},
};

// ScreenZoom gives its one value to both zoom arguments. AttackDirection falls back to kKeepValue
// when it is undone, so no direction of an old event lingers. ScreenStop has a fixed base value,
// as it stores no number of its own.
const KindRow kScreenKinds[] = {
    {Kind::ScreenZoom, Pass::ScreenEffect,
     [](Object&, Work& w) { CBattleCommon::StartCameraZoom(1, w.GetIntValue(), w.GetIntValue()); }},
    ActingRow(Kind::ScreenYure, Pass::ScreenEffect),
    ActingRow(Kind::ScreenAttr, Pass::ScreenEffect),
    ActingRow(Kind::ScreenEffect, Pass::ScreenEffect),
    ActingRow(Kind::ScreenLine, Pass::ScreenEffect),
    ActingRow(Kind::RadialLine, Pass::ScreenEffect),
    ActingRow(Kind::Blur, Pass::ScreenEffect),
    {Kind::AttackDirection, Pass::ScreenEffect,
     [](Object& o, Work& w) { o.m_facing.attackDirection = w.GetIntValue(); },
     [](const Object& o) -> BaseValue { return o.m_facing.attackDirection; },
     [](Object& o) { o.m_facing.attackDirection = kKeepValue; }},
    {Kind::ScreenStop, Pass::Screen, StopScreen, [](const Object&) -> BaseValue { return kNoValue; }, ResumeScreen},
    {Kind::SlowEffect, Pass::Screen, ApplySlowEffect, [](const Object& o) -> BaseValue { return o.m_move.slowEffect; }},
    TrackRow<&Object::m_move, &ObjectMove::slowRate>(Kind::SlowRate, Pass::Screen),
};

} // namespace

// A new row takes effect only if its table is handed over here. The tables are static, so they
// stay valid for as long as the program runs.
void SignUpObjectKinds()
{
    SignUpKindRows(kSpriteKinds);
    SignUpKindRows(kVectorKinds);
    SignUpKindRows(kFrameKinds);
    SignUpKindRows(kScreenKinds);
}
