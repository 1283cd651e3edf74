// Life and resets of a battle object.
#include "battle/object/BattleObject.h"

#include "battle/object/AimTarget.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/BattleObjectShadow.h"
#include "battle/object/EventSlots.h"
#include "battle/object/InputHistory.h"
#include "battle/object/ObjAlgorithm.h"
#include "battle/object/Phase.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/shot/AttackMemory.h"
#include "battle/shot/Laser.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "ui/ObjectManager.h"

#include <algorithm>

namespace
{

// Sets up a battle object from its parameters, takes it apart again, and puts parts of its state
// back to defaults. The constructor enters the object in two lists, copies the parameters, and
// then builds on the links, position and direction just copied. Release and the destructor both
// leave those lists, but works, slash trails, attack memory, a running screen stop and the team
// are dealt with in Release alone. The Reset methods cover different parts of the state with a
// little overlap, so one of them alone does not bring back a new object.
constexpr int kFullShadow = 256;
// A turning step covers a tenth of the speed, so ten turns as speed allow one whole turn in a
// single frame: any angle is reached at once.
constexpr int kFullTurnEachFrame = 10 * kFixedTurn;

// Incremented before it is read, so the first object gets serial 1.
std::uint64_t g_nObjectsMade = 0;

// `speed` is the angle of one frame.
void StartTurning(Turning& turning, int base, int correction, int speed)
{
    turning.base = base;
    // The draw may swap one quarter turn for the other. The start angle below tests the undrawn
    // value, which is enough, since either quarter turn starts at the base itself.
    turning.correction = DrawQuarterTurn(correction);
    // Turning speeds are stored tenfold: 2048, or 2 degrees a frame, becomes 20480, of which each
    // step uses a tenth. A negative speed means no limit and is kept as it is.
    turning.SetSpeed(speed < 0 ? speed : speed * 10);
    turning.angle = WrapAngle(IsQuarterTurn(correction) ? base : base + correction);
}

} // namespace

CBattleObject::CBattleObject(const CBattleObjectParam& param, ObjectType type, int teamSlot)
    : m_nTeamSlot(teamSlot), m_type(type), m_nSerial(++g_nObjectsMade), m_nRemoveMargin(param.removeMargin),
      m_slots(std::make_unique<CEventSlots>(*this)), m_vectorManager(std::make_unique<CVectorManager>(*this)),
      m_inputHistory(std::make_unique<CInputHistory>()), m_phase(std::make_unique<CBattleObjectPhase>(*this))
{
    m_nId = -1;
    m_nLayer = Layer::Battle;
    m_nPattern = 0;
    // LeaveLists undoes both entries; the type is const, so it finds the same list again.
    GetAllBattleObjects().Add(*this);
    GetObjectsOfType(type).Add(*this);

    // Has to come first: the parent link, the place and the sprite direction that the following
    // steps read are set in here.
    TakeParam(param);
    if (param.parent)
        InheritFrom(*param.parent);
    if (CLaser* laser = AsLaser(GetParent()); laser && param.attachesToLaser)
    {
        SetFlag(ObjectFlag::OnLaser);
        laser->AttachObject(*this);
    }

    UpdatePositionFromVectors();
    SetPosition(m_nX, m_nY, m_nZ);
    m_vectorManager->m_gravity.m_nGravity = ToFixed(param.mass);
    m_vectorManager->m_gravity.SetVelocityY(param.jumpPower);
    // Objects begin with the Grounded flag set; one that starts with an upward jump must not count
    // as standing.
    if (param.jumpPower > 0)
        SetFlag(ObjectFlag::Grounded, false);

    for (auto& aim : m_aims)
        aim = std::make_unique<CAimTarget>(this);
    // Needs the aims made just above, and the sprite direction from TakeParam, which the attack
    // aim copies.
    ResetAims();
    m_shadow = MakeChild<CBattleObjectShadow>(*this, *this);
    ShowMotion(param.motionGroup, param.motionNumber, param.poseKey, param.motionTime);
    // Written after ShowMotion, so these two values hold whatever that call does to them.
    m_model.previousTime = param.motionTime;
    m_model.hasRestarted = false;
}

// Covers an object that is destroyed without Release. After a Release the lists are asked to
// remove it a second time.
CBattleObject::~CBattleObject()
{
    LeaveLists();
}

void CBattleObject::TakeParam(const CBattleObjectParam& param)
{
    SetLink(Link::Parent, param.parent);
    SetLink(Link::Target, param.target);
    SetLink(Link::Followed, param.followed);
    SetLink(Link::MoveFrom, param.moveFrom);
    SetLink(Link::MoveTo, param.moveTo);

    Vector3 position = param.position;
    // Lifts a start below the floor up to it, but only if there is a map and the object has a rule
    // for touching the floor. With the floor at 0, a y of -20 becomes 0.
    if (m_opMap && param.touchRules[Touch::Floor] != 0)
        position.y = std::max(position.y, GetFloorHeight());
    m_place.base = ToFixed(position);
    m_place.referencePoint = param.referencePoint;
    m_place.offset = param.offset;
    m_place.moveFromPoint = param.moveFromPoint;
    m_place.moveToPoint = param.moveToPoint;
    m_place.scatter = param.scatter;
    m_place.scatterRadius = param.scatterRadius;
    // The parameter counts from the floor; the stored height is absolute.
    m_place.minimumHeight = GetFloorHeight() + param.minimumHeight;
    m_place.priorityBase = param.priorityBase;
    m_contact.rules = param.touchRules;
    m_contact.attackShapeScale = param.attackShapeScale;

    m_look.spriteGroup = param.spriteGroup;
    m_look.anime = param.anime;
    m_look.frame = param.frame;
    m_look.scale = param.scale;
    m_look.slowScaleY = param.slowScaleY;
    m_look.quakeOffset = param.quakeOffset;
    m_look.shadowDensity = param.shadowDensity;
    m_nDrawMode = param.drawMode;
    m_nAlpha = param.drawParam;

    StartTurning(m_facing.sprite, param.direction, param.directionCorrection, param.turnSpeed);
    // Whole degrees and a fixed-point angle add up: 90 and 512 give 92160 + 512 = 92672, which is
    // 90.5 degrees.
    StartTurning(m_vectors.direction, ToFixed(param.vectorDegrees) + param.vectorDirection, param.vectorCorrection,
                 param.vectorTurnSpeed);
    m_vectors.speed = param.speed;
    m_vectors.jumpPower = param.jumpPower;
    m_vectors.mass = param.mass;
    m_vectors.inertia = param.inertia;
    m_vectors.rates = param.rates;
    m_vectors.postMoveInertia = param.postMoveInertia;

    m_move.generalValue = param.generalValue;
    m_move.slowEffect = param.slowEffect;
    m_move.slowRate = param.slowRate;
    m_combat.hp = m_combat.maxHp = m_combat.durability = param.hp;
    m_combat.dodgeWindows.fill(param.dodgeWindow);
    m_combat.charge = param.charge;
    m_combat.exciteCost = param.exciteCost;
    m_combat.armour = param.armour;
    m_combat.protection = param.protection;
    m_combat.weakPoint = param.weakPoint;
    m_combat.hitLimit = param.hitLimit;
}

void CBattleObject::InheritFrom(CBattleObject& parent)
{
    m_facing.terms = parent.m_facing.terms;
    m_look.bodyScale = parent.m_look.bodyScale;
    // A copy of what the parent runs at this moment; later moves of the parent do not show here.
    m_move.parents = parent.m_move.running;
    // Only adds flags: one that the parent lacks is not cleared.
    SetFlag(parent.m_nFlags & (ObjectFlag::StopsScreen | ObjectFlag::IgnoresHitStop));
}

void CBattleObject::InheritAttack(const CBattleObject& parent)
{
    m_unitRecord = parent.m_unitRecord;
    // Copied together with the record, because GetAttackResult uses this raw pointer only while
    // the record lives.
    m_pAttackResult = parent.m_pAttackResult;
    m_combat.commandSlot = parent.m_combat.commandSlot;
    // Needs the owner link to be in place already, except for a unit, which is its own owner.
    // Without a player-controlled owner the attack memory stays as it was.
    if (const CBattleObject* owner = GetOwnerUnit(); owner && owner->IsPlayerControlled())
        SetAttackMemory(parent.m_attackMemory);
}

void CBattleObject::SetAttackMemory(std::shared_ptr<AttackMemory> memory)
{
    CarryAttackMemory(m_attackMemory, std::move(memory));
}

void CBattleObject::LeaveLists()
{
    GetAllBattleObjects().Remove(*this);
    GetObjectsOfType(m_type).Remove(*this);
}

void CBattleObject::Release()
{
    if (IsReleased())
        return;
    LeaveLists();
    ClearWorks();
    ReleaseSlashTrails();
    SetAttackMemory(nullptr);
    // Nobody else would end its pause.
    if (std::exchange(m_move.isScreenStopRunning, false) && m_lpScreenSpeed)
        m_lpScreenSpeed->Resume();
    // Fetched before the base class releases the object, but told only afterwards. A unit is its
    // own owner and so gets the call for itself.
    CBattleObject* const owner = GetOwnerUnit();

    CObject::Release();
    if (owner)
        owner->OnOwnObjectRemoved();
    if (CLaser* laser = AsLaser(GetParent()); laser && IsAttachedToLaser())
        laser->PruneAttached();
    if (m_lpTeam)
        m_lpTeam->RemoveObject(this);
}

void CBattleObject::ResetAims()
{
    for (const auto& aim : m_aims)
        aim->Reset();
    GetAim(Aim::Facing).SetFacing();
    // Until it walks, it aims where it looks.
    CAimTarget& attack = GetAim(Aim::Attack);
    attack.SetMoveDirection();
    // Sets the present and the base angle alike, so the aim starts without a turn to make.
    attack.m_nAngle = attack.m_nBaseAngle = GetDirection();
}

void CBattleObject::ResetState()
{
    using namespace ObjectFlag;
    SetFlag(IgnoresHitStop | FrameBegun | Frozen | StopsScreen | Active, false);
    SetFlag(Grounded);
    m_vectorManager->ResetVectors();
    m_inputHistory->Clear();
    // Drops the owner and parent too, so an object that is no unit has no owner after this.
    m_links = {};
    m_combat.hits.clear();
    m_voiceRequest = {};
    ClearAlgorithms();
    ResetAims();
    m_input = {};

    m_look.isVisible = true;
    SetFlash(Flash::None, 0);
    m_look.scale = m_look.drawScale = {kFullScale, kFullScale};
    m_look.shadowDensity = kFullShadow;

    m_move.speedDivisor = 1;
    m_move.holdFrames = m_move.secondHoldFrames = 0;
    m_move.countdown = -1;
    m_combat.commandSlot = -1;
    m_contact.touching.flags = m_contact.overlapping.flags = 0;
    m_contact.groundValue = 0;
    m_place.distanceMoved = 0;
    m_place.scatter = m_place.offset = {};

    m_vectors.direction.angle = m_vectors.direction.base = 0;
    m_vectors.jumpPower = m_vectors.homingJumpPower = 0;
    m_vectors.gravityOffFrames = 0;
    m_vectors.mass = 100;
    // Has to be reset here, since ResetVectorRates deliberately carries this rate over.
    m_vectors.rates[VectorRate::Mass] = 100;
}

void CBattleObject::ResetScaleY()
{
    m_look.slowScaleY = 100;
}

// Keeps the angles and bases of both turnings; only corrections and speed limits go.
void CBattleObject::ResetDirection()
{
    for (Turning* turning : {&m_facing.sprite, &m_facing.attack})
    {
        turning->correction = 0;
        turning->SetSpeed(kUnlimitedTurn);
    }
    m_facing.rotation = 0;
    m_facing.hasAttackAngle = false;
}

void CBattleObject::ResetFollowing()
{
    ClearLink(Link::Followed);
    m_place.referencePoint = 0;
    m_place.scatterRadius = 0;
}

void CBattleObject::ResetCoordinateMove()
{
    ClearLink(Link::MoveFrom);
    ClearLink(Link::MoveTo);
    m_place.moveFromPoint = m_place.moveToPoint = 0;
}

// Leaves the direction's angle and base, the mass and the rates alone. The minimum height becomes
// an absolute value far below the field, not one counted from the floor.
void CBattleObject::ResetVector()
{
    m_vectors.direction.correction = 0;
    m_vectors.direction.SetSpeed(kFullTurnEachFrame);
    m_vectors.speed = 0;
    m_vectors.inertia = 0;
    m_place.minimumHeight = kNoMinimumHeight;
}

void CBattleObject::ResetVectorRates()
{
    // Saved and put back, because the assignment replaces the whole set of rates.
    const int mass = m_vectors.rates[VectorRate::Mass];
    m_vectors.rates = kFullRates;
    m_vectors.rates[VectorRate::Mass] = mass;
}

void CBattleObject::ResetPostMoveInertia()
{
    // Members not named here fall back to their own defaults.
    m_vectors.postMoveInertia = {.maxGravity = 100};
}

void CBattleObject::ResetQuake()
{
    m_look.quakeOffset = {};
}

void CBattleObject::ResetDrawMode()
{
    m_nDrawMode = 0;
    m_nAlpha = 256;
}

void CBattleObject::ResetTouchTable()
{
    m_contact.rules = kFloorOnly;
}

void CBattleObject::ResetAttackState()
{
    // Clears just these three bits; other protection stays.
    m_combat.protection &= ~(Protection::Invincible | Protection::Evading | Protection::Vanishing);
    m_combat.dodgeWindows.fill(-1);
    // Durability starts equal to the hit points but drops to 0 here, while hp and maxHp are kept.
    m_combat.charge = m_combat.durability = m_combat.exciteCost = m_combat.armour = m_combat.weakPoint = 0;
    m_combat.armourHitStopRate = 100;
    m_look.shadowDensity = kFullShadow;
    m_place.priorityBase = 0;
    m_contact.attackShapeScale = -1;
    m_facing.attackDirection = kKeepValue;
    m_move.generalValue = 0;
    m_move.slowEffect = 0;
    m_move.slowRate = 100;
    m_move.secondHoldFrames = 0;
    // ResetState does not clear this flag, so an object stays attached to its laser until this
    // runs.
    SetFlag(ObjectFlag::OnLaser, false);
}
