#include "battle/work/show/WorkEffect.h"

#include "base/Random.h"
#include "battle/object/BattleObjectList.h"
#include "battle/shot/Laser.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Camera.h"
#include "battle/stage/FiredModels.h"
#include "battle/stage/Map.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "battle/unit/MultiLock.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/ObjectManager.h"

#include <algorithm>

namespace
{

using Event = CEventEffect;

// Shots stop at enemies and slide along map objects, until a touch event of their move says otherwise.
constexpr TouchTable kShotTouchRules{1, 0, 0, 0, 2, 0, 2, 0, 0, 0, 0, 0, 0, 0, 1};

// A laser that draws a trail begins it after so many pixels.
constexpr int kTrailStartDistance = 16;

// Nothing is fired into a battle that holds so many objects, whatever the event allows.
constexpr int kMostObjects = 4096;
// What is fired moves in the same frame and may fire at once. After so many of those the next waits for a new frame.
constexpr int kMostGenerationsInFrame = 15;

// The tracks that are read as they stand at the moment; all others give their end value with its range.
bool RunsInTime(int slot)
{
    return slot == Event::kMove || slot == Event::kShotCount || slot == Event::kMaxSegments ||
           slot == Event::kInterval || slot == Event::kOffsetDirection || slot == Event::kFanAngle;
}

int DrawBelow(int range)
{
    return range == 0 ? 0 : Rand() % range;
}

int DrawAround(int range)
{
    return DrawBelow(range) - range / 2;
}

CCounter MakeFan(int count, int angle)
{
    CCounter fan;
    // In a full circle the last would lie on the first.
    if (count >= 2)
        fan.SetRange(angle == 360 ? count : count - 1, -(angle / 2), angle / 2);
    return fan;
}

// Segments that fit between the tip and the laser.
int CountMissingSegments(const CLaser& laser, const CBattleObject& tip)
{
    if (tip.m_nPattern < 0 || !tip.m_anime)
        return 0;
    std::uint32_t flags = 0;
    const int upright = tip.m_anime->GetPatternByAngle(flags, 0, tip.m_look.anime, tip.m_look.frame);
    const int length = -tip.GetFrameShapes(upright, ShapeChannel::Length, false).GetTop();
    if (length <= 0)
        return 0;
    const collision::CShapeList end = tip.GetFrameShapes(tip.m_nPattern, ShapeChannel::Length, true);
    const Vector3 way = laser.GetPosition() - tip.GetPosition();
    return GetDistance(way.x - end.GetLeft(), way.y - way.z - end.GetTop()) / length;
}

// The laser whose trail begins with the next object; null for all other firings.
const CLaser* GetStartingTrail(const Event& event, const CLaser* laser)
{
    return event.mode == Event::Mode::LaserTrail && laser && !laser->GetTip() ? laser : nullptr;
}

CBattleObject* Register(std::unique_ptr<CBattleObject> object, const CBattleObjectParam& param, bool isImmediate)
{
    const ObjectMove& maker = param.parent->m_move;
    const int generation = maker.gameFrames == 0 ? maker.generation + 1 : 0;
    if (!isImmediate || generation < kMostGenerationsInFrame)
    {
        object->m_move.generation = generation;
        return CBattleCommon::RegisterBattleObject(std::move(object), param, isImmediate);
    }
    object->m_move.command = PendingCommand::StartMove(param.moveGroup, param.move);
    return RegisterObject(std::move(object));
}

} // namespace

int CWorkEffect::Spread::Draw() const
{
    return value + DrawBelow(range);
}

int CWorkEffect::Spread::DrawFixed() const
{
    return value + ToFixed(DrawBelow(range));
}

void CWorkEffect::Attach(const CEventObject& played)
{
    CompositeWorkOf::Attach(played);
    if (CWorkObject* choice = m_sub.Update(Event::kMove, 1, 0))
    {
        m_nMoveGroup = choice->As<MoveChoiceOutput>().m_group;
        m_nMove = choice->As<MoveChoiceOutput>().m_move;
    }
    if (m_event->angleCount >= 2)
        m_angle.Start(m_event->angleEasing, m_event->angleCount - 1, m_event->startAngle, m_event->endAngle);
}

void CWorkEffect::Start()
{
    for (const auto& sub : m_sub.GetSlots())
    {
        CWorkObject& work = *sub->works.front();
        if (RunsInTime(sub->kind))
            work.Start();
        else if (sub->kind != Event::kFireSe)
            work.Restart();
        sub->frame = 0;
    }
}

bool CWorkEffect::IsChain() const
{
    return m_event->mode == Event::Mode::LaserChain || m_event->mode == Event::Mode::LaserTrail;
}

CLaser* CWorkEffect::GetOwnerLaser() const
{
    return GetOwner().GetType() == ObjectType::Laser ? static_cast<CLaser*>(&GetOwner()) : nullptr;
}

bool CWorkEffect::Update(int, int, int remaining)
{
    if (remaining > 0 && m_event->mode != Event::Mode::LaserTrail)
        return false;
    if (m_nWait != 0)
    {
        --m_nWait;
        return true;
    }

    CLaser* const chain = IsChain() ? GetOwnerLaser() : nullptr;
    if (!MayFire())
    {
        if (chain)
            chain->ClearAttached();
        return true;
    }
    ReadNumber(Event::kShotCount, m_firing.count);
    ReadNumber(Event::kMaxSegments, m_firing.maxSegments);
    ReadNumber(Event::kInterval, m_nWait);
    if (const int count = chain ? CountSegmentsToFire(*chain) : m_firing.count; count > 0)
        Fire(std::min(count, kMostObjects));
    return true;
}

bool CWorkEffect::MayFire() const
{
    if (m_event->objectLimit >= 0 && CBattleCommon::GetDynamicObjectCount() >= m_event->objectLimit)
        return false;
    return !(m_event->flags & Event::kOnlyOnGround) || GetOwner().m_nY <= GetFloorHeight();
}

// A chain that is too long is shortened instead.
int CWorkEffect::CountSegmentsToFire(CLaser& laser) const
{
    if (m_event->mode == Event::Mode::LaserChain)
    {
        const int room = std::max(m_firing.maxSegments, 0) - laser.GetAttachedCount();
        laser.ReleaseFromTip(-room);
        return std::min(m_firing.count, room);
    }
    if (const CBattleObject* tip = laser.GetTip())
        return CountMissingSegments(laser, *tip);
    const Vector3 way = laser.GetPosition() - ToWhole(laser.m_origin);
    return GetDistance(way.x, way.y - way.z) >= kTrailStartDistance ? 1 : 0;
}

void CWorkEffect::ReadNumber(int sub, int& value) const
{
    if (const CWorkObject* track = RunsInTime(sub) ? m_sub.Update(sub, 1, 0) : m_sub.UpdateRestart(sub, 0, 0))
        value = track->GetIntValue();
}

void CWorkEffect::Read(int sub, Spread& spread, int unit) const
{
    if (const CWorkObject* track = m_sub.UpdateRestart(sub, 0, 0))
        spread = {Truncate(track->GetValue() * unit), track->GetRange()};
}

void CWorkEffect::ReadFiring()
{
    Firing& firing = m_firing;
    ReadNumber(Event::kOffsetDirection, firing.offsetDirection);
    ReadNumber(Event::kFanAngle, firing.fanAngle);
    if (CWorkObject* track = m_sub.UpdateRestart(Event::kOffsetCorrection, 0, 0))
        firing.offsetCorrection = {track->As<CorrectionOutput>().GetAngle(firing.offsetDirection), track->GetRange()};
    Read(Event::kOffsetDistance, firing.offsetDistance, kFixedOne);
    Read(Event::kOffsetHeight, firing.offsetHeight, kFixedOne);
    Read(Event::kDirectionOffset, firing.directionOffset);
    Read(Event::kPositionSpread, firing.scatterRadius);

    // Only the scale for both axes makes y follow x.
    firing.scaleY = {m_sub.GetSlot(Event::kScale) ? kNoValue : kFullScale};
    Read(Event::kScale, firing.scaleX);
    Read(Event::kScaleX, firing.scaleX);
    Read(Event::kScaleY, firing.scaleY);
    Read(Event::kScaleYSlow, firing.slowScaleY);
    Read(Event::kDirectionSpeed, firing.turnSpeed, kFixedOne);

    Read(Event::kVectorTurnSpeed, firing.vectorTurnSpeed, kFixedOne);
    firing.speed = {};
    Read(Event::kSpeed, firing.speed, kFixedOne);
    if (const CBattleObject* unit = GetOwner().GetOwnerUnit(); unit && !m_sub.GetSlot(Event::kPosition))
        firing.speed.value = Percent(firing.speed.value, unit->GetAttackSpeedRate(true));
    Read(Event::kVectorHeight, firing.jumpPower, kFixedOne);
    Read(Event::kGravity, firing.mass);
    Read(Event::kMinimumHeight, firing.minimumHeight);
    Read(Event::kInertia, firing.inertia);
    Read(Event::kDurability, firing.durability);
}

void CWorkEffect::ReadStartValues(CBattleObjectParam& param) const
{
    if (CWorkObject* shake = m_sub.UpdateRestart(Event::kShake, 0, 0))
        param.quakeOffset = shake->As<ShakeOutput>().m_offset;
    if (CWorkObject* attr = m_sub.UpdateRestart(Event::kAttr, 0, 0))
    {
        param.drawMode = attr->As<AttrOutput>().GetAttrFlags();
        param.drawParam = attr->As<AttrOutput>().GetAttrValue();
    }
    if (CWorkObject* work = m_sub.UpdateRestart(Event::kTravel, 0, 0))
    {
        const TravelOutput& travel = work->As<TravelOutput>();
        param.offset = travel.m_position;
        param.moveFrom = travel.m_fromObject.Get();
        param.moveTo = travel.m_toObject.Get();
        param.moveFromPoint = travel.m_fromPoint;
        param.moveToPoint = travel.m_toPoint;
    }
    ReadNumber(Event::kVariable, param.generalValue);
    ReadNumber(Event::kCharge, param.charge);
    ReadNumber(Event::kShadowDensity, param.shadowDensity);
    ReadNumber(Event::kPriorityCorrection, param.priorityBase);
}

void CWorkEffect::PlayFiringSound() const
{
    CWorkSlot* const sound = m_sub.GetSlot(Event::kFireSe);
    if (!sound)
        return;
    sound->frame = 0;
    sound->works.front()->started = false;
    sound->Update(0, 0, false);
}

CBattleObjectParam CWorkEffect::MakeSharedParam() const
{
    CBattleObjectParam param;
    param.parent = &GetOwner();
    param.moveGroup = m_nMoveGroup;
    param.move = m_nMove;
    param.pierces = m_event->flags & Event::kPierces;
    param.isEffectOnly = m_event->firesShots == 0;
    param.attachesToLaser = IsChain();
    param.removeMargin = m_event->deleteMargin;
    param.hitLimit = m_event->rememberedCount;
    param.hp = m_firing.durability.value;
    if (m_event->mode == Event::Mode::Laser || m_event->firesShots != 0)
        param.touchRules = kShotTouchRules;
    if (m_event->flags & Event::kNoFloorContact)
        param.touchRules[Touch::Floor] = 0;
    ReadStartValues(param);
    return param;
}

void CWorkEffect::Fire(int count)
{
    ReadFiring();
    CBattleObjectParam param = MakeSharedParam();
    PlayFiringSound();

    CCounter fan = MakeFan(count, m_firing.fanAngle);
    for (int i = 0; i < count && GetAllBattleObjects().GetCount() < kMostObjects; ++i)
    {
        if (!ChooseObjects(param))
            return;
        ChoosePlace(param);
        const Vector3& place = param.position;
        const int margin = m_event->createMargin;
        if (margin >= 0 && m_opCamera && !m_opCamera->IsInView(place.x, place.y, place.z, margin))
        {
            if (!GetOwnerLaser())
                continue;
            GetOwnerLaser()->ClearAttached();
            break;
        }

        ChooseDirections(param, fan.GetValue());
        ChooseValues(param);
        if (!Create(param))
            break;
        fan.Increment();
        if (!StepThroughLocks())
            break;
    }
    m_angle.Increment();
}

// Where it is fired from, whom it follows and what it aims at. False ends the firing.
bool CWorkEffect::ChooseObjects(CBattleObjectParam& param) const
{
    m_sub.UpdateRestart(Event::kFirePosition, 0, 0);
    if (CWorkObject* place = m_sub.UpdateRestart(Event::kPosition, 0, 0))
    {
        param.followed = place->As<PlaceOutput>().m_object.Get();
        param.referencePoint = place->As<PlaceOutput>().m_point;
    }
    if ((m_event->flags & Event::kNotAtPartner) && param.followed && param.followed->IsPartner())
        return false;

    CWorkObject* const aim = m_sub.UpdateRestart(Event::kTarget, 0, 0);
    CBattleObject* const target = aim ? aim->As<PlaceOutput>().m_object.Get() : nullptr;
    param.target = target ? target : GetOwner().GetTarget();
    return true;
}

void CWorkEffect::ChoosePlace(CBattleObjectParam& param) const
{
    if (const CLaser* laser = GetStartingTrail(*m_event, GetOwnerLaser()))
    {
        param.position = ToWhole(laser->m_origin);
    }
    else
    {
        CWorkObject* const source = m_sub.GetWork(Event::kFirePosition);
        const int turn = ToFixed(DrawAround(m_firing.offsetCorrection.range));
        const int distance = m_firing.offsetDistance.DrawFixed();
        Vector3 place = source ? source->As<PlaceOutput>().m_position : Vector3{};
        const int direction = m_firing.offsetDirection + m_firing.offsetCorrection.value + turn;
        place += FixedAngleVector(SwapUpAndDown(direction), distance);
        place.y += m_firing.offsetHeight.DrawFixed();
        param.position = ToWhole(place);
    }

    param.scatterRadius = m_firing.scatterRadius.Draw();
    param.scatter = {};
    if (param.scatterRadius >= 1)
    {
        const int distance = ToFixed(Rand() % param.scatterRadius);
        const int angle = ToFixed(Rand() % 360);
        param.scatter = {-TimesSin(distance, angle), -TimesCos(distance, angle), 0};
    }
    GetOwner().m_place.firingPoint = ToFixed(param.position) + param.scatter;
}

int CWorkEffect::DrawCorrection(int sub, int direction) const
{
    CWorkObject* const work = m_sub.UpdateRestart(sub, 0, 0);
    if (!work)
        return 0;
    const CorrectionOutput& track = work->As<CorrectionOutput>();
    const int drawn = track.GetRange() < 0 ? -DrawBelow(track.GetRange()) : DrawBelow(track.GetRange());
    return track.GetAngle(direction) + ToFixed(track.IsElevation() && IsFacingRight(direction) ? -drawn : drawn);
}

void CWorkEffect::ChooseDirections(CBattleObjectParam& param, int fanOffset) const
{
    // The tracks count tenths of a degree.
    const auto drawTurnSpeed = [](const Spread& speed) {
        return speed.value < 0 ? speed.value : speed.DrawFixed() / 10;
    };

    param.direction = 0;
    ReadNumber(Event::kDirection, param.direction);
    const CLaser* const trail = GetStartingTrail(*m_event, GetOwnerLaser());
    if (trail)
    {
        const Vector3 origin = ToWhole(trail->m_origin);
        param.direction = GetAngle(origin.x, -(origin.y + origin.z), trail->m_nX, -(trail->m_nY + trail->m_nZ));
    }
    param.directionCorrection = DrawCorrection(Event::kDirectionCorrection, param.direction);
    param.turnSpeed = drawTurnSpeed(m_firing.turnSpeed);

    ReadNumber(Event::kVectorDirection, param.vectorDirection);
    param.vectorCorrection = DrawCorrection(Event::kVectorCorrection, param.vectorDirection);
    param.vectorTurnSpeed = drawTurnSpeed(m_firing.vectorTurnSpeed);
    param.vectorDegrees =
        m_angle.GetValue() + fanOffset + m_firing.directionOffset.value + DrawAround(m_firing.directionOffset.range);

    const CBattleObject* const unit = GetOwner().GetOwnerUnit();
    if ((m_event->flags & Event::kMirrorsWithOwner) && unit && unit->IsSpriteMirrored())
    {
        for (int* correction : {&param.directionCorrection, &param.vectorCorrection})
            if (!IsQuarterTurn(*correction))
                *correction = -*correction;
        param.vectorDegrees = -param.vectorDegrees;
    }
    // Without a direction of its own it looks where it flies.
    if (!trail && !m_sub.GetSlot(Event::kDirection))
        param.direction = param.vectorDirection + ToFixed(param.vectorDegrees) +
                          (IsQuarterTurn(param.vectorCorrection) ? 0 : param.vectorCorrection);
}

void CWorkEffect::ChooseValues(CBattleObjectParam& param) const
{
    param.scale.x = m_firing.scaleX.Draw();
    param.scale.y = m_firing.scaleY.value == kNoValue ? param.scale.x : m_firing.scaleY.Draw();
    param.slowScaleY = m_firing.slowScaleY.Draw();
    param.speed = m_firing.speed.DrawFixed();
    param.jumpPower = m_firing.jumpPower.DrawFixed();
    param.mass = m_firing.mass.Draw();
    param.minimumHeight = m_firing.minimumHeight.Draw();
    param.inertia = m_firing.inertia.Draw();
}

// False when a shot could not be made.
bool CWorkEffect::Create(const CBattleObjectParam& param) const
{
    const int team = GetOwner().m_nTeamSlot;
    const bool isLaser = m_event->mode == Event::Mode::Laser;
    const bool isShot = isLaser || m_event->firesShots != 0;
    // The next segment of a chain needs this one's picture to find its place.
    CBattleObject* const object = isLaser  ? Register(std::make_unique<CLaser>(param, team), param, true)
                                  : isShot ? Register(std::make_unique<CTama>(param, team), param, true)
                                           : Register(std::make_unique<CBattleObject>(param), param, !IsChain());
    if (!object)
        return !isShot;
    if (isShot)
        Remember(*object);
    if (!m_event->unitName.empty())
        object->m_model.unit = MakeFiredModel(m_event->unitName);
    return true;
}

void CWorkEffect::Remember(CBattleObject& shot) const
{
    CBattleObject& owner = GetOwner();
    owner.SetLink(Link::LastFired, &shot);
    if (CAttackResultManager* results = owner.GetAttackResult(); results && (m_event->flags & Event::kListedWithWeapon))
        if (CAttackResultRecord* record = results->GetRecord(owner.m_combat.commandSlot))
            record->AddTouched(&shot);
    if (CMeka* unit = GetActingUnit(owner); unit && (m_event->flags & Event::kRemembered))
    {
        unit->m_ownedObjects.emplace_back(&shot);
        unit->m_nOwnedLimit = m_event->rememberedCount;
    }
}

// False when the last lock has had its shot.
bool CWorkEffect::StepThroughLocks() const
{
    CMultiLock* const locks = m_event->flags & Event::kStepsThroughLocks ? FindMultiLock(GetOwner()) : nullptr;
    return !locks || ++locks->m_nCurrent < locks->GetCount();
}

bool CWorkSlashEffect::Update(int, int, int)
{
    auto& trails = GetOwner().m_model.slashTrails;
    if (m_event->trail >= 0 && m_event->trail < std::ssize(trails))
    {
        trails[m_event->trail].frames = m_event->lifetime;
        trails[m_event->trail].isVisible = m_event->drawType != CEventSlashEffect::DrawType::Hidden;
    }
    return true;
}

bool CWorkWazaSelect::Update(int, int, int)
{
    m_group = m_event->group;
    m_move = m_event->move;
    return true;
}
