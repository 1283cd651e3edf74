/*
 * Turns the commands of a battle script into changes of a battle object: its movement, aim, look
 * and input, and the waits between them. BuildAlgorithm packs the arguments of a command into the
 * lists of a CObjAlgorithm. The table at the end, handed over by SignUpAlgorithmCommands, names
 * the start and update functions, either of which may be null. These read the lists back by index,
 * so layouts and readers must agree. They return true once the command is over; what has to last
 * between calls is kept in the algorithm itself.
 */
#include "battle/script/AlgorithmCommands.h"

#include "battle/motion/DownMotions.h"
#include "battle/motion/GroundMotions.h"
#include "battle/motion/JumpMotions.h"
#include "battle/motion/MotionSprite.h"
#include "battle/object/AimTarget.h"
#include "battle/object/ObjAlgorithm.h"
#include "battle/object/Phase.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/script/ScriptedActs.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/Trace.h"
#include "waza/unit/MekaStatus.h"

#include <algorithm>
#include <cstdlib>

namespace
{

using Command = AlgorithmCommand;

constexpr int kExcitePerStock = 10000;
// BuildAlgorithm passes this one on unscaled; multiplied like other turn speeds it would become
// -10.
constexpr int kFastestTurn = -1;

// How a command keeps its arguments where they are not simply a list of what was given.
constexpr struct Layout
{
    Command command;
    int turnSpeed = -1; // this one is kept times 10
    int extra = -1;     // this one goes into the second list
    // Slots added behind the given arguments for state that changes while the command runs. They
    // are found by fixed index, so a command needs its full number of arguments.
    int workingValues = 0;
} kLayouts[] = {
    {.command = Command::Loop, .workingValues = 1},
    {.command = Command::AimPoint, .turnSpeed = 3},
    {.command = Command::AimAngle, .turnSpeed = 2},
    {.command = Command::AimObject, .turnSpeed = 2},
    {.command = Command::AimReset, .turnSpeed = 1},
    {.command = Command::BodyScale, .workingValues = 4},
    {.command = Command::DrawMode, .extra = 0},
    {.command = Command::Quake, .extra = 2},
    {.command = Command::Input, .extra = 1},
    {.command = Command::WaitLanded, .workingValues = 1},
    {.command = Command::WaitHits, .workingValues = 1},
    {.command = Command::WaitHitsTaken, .workingValues = 1},
};

template <std::size_t Count>
std::array<int, Count> GetArguments(const CObjAlgorithm& algorithm)
{
    std::array<int, Count> values;
    for (std::size_t i = 0; i < Count; ++i)
        values[i] = algorithm.GetArgument(static_cast<int>(i));
    return values;
}

// A list from a save may be shorter than it should be.
int& GetWorkingValue(CObjAlgorithm& algorithm, std::size_t index)
{
    // Grows the list but never shortens it. The reference holds until the list grows again.
    algorithm.m_arguments.resize(std::max(algorithm.m_arguments.size(), index + 1));
    return algorithm.m_arguments[index];
}

int GetExtra(const CObjAlgorithm& algorithm)
{
    return algorithm.m_extraArguments.empty() ? 0 : algorithm.m_extraArguments[0];
}

// What `current` is decides what a kept value means: 0 makes it no offset, as in MoveBy, and the
// object's own coordinate makes it stay there, as in MoveTo.
int UnlessKept(int value, int current)
{
    return value == kKeepValue ? current : value;
}

CMeka* GetUnit(const CObjAlgorithm& algorithm)
{
    return AsUnit(&algorithm.m_object);
}

bool Is(const CObjAlgorithm& algorithm, Command command)
{
    return algorithm.m_nCommand == static_cast<int>(command);
}

// Commands that begin with a number of frames last that long.
bool BeginTimed(CObjAlgorithm& algorithm)
{
    algorithm.m_nLimit = algorithm.GetArgument(0);
    return algorithm.m_nLimit < 1;
}

// The answer of BeginTimed is dropped, so a wait of 0 frames is not over at its start. Otherwise
// WaitIdle with 0 frames would end without asking whether the unit is idle.
bool BeginWait(CObjAlgorithm& algorithm)
{
    BeginTimed(algorithm);
    return false;
}

bool HasTimePassed(CObjAlgorithm& algorithm)
{
    return algorithm.m_nFrames >= algorithm.m_nLimit;
}

void StopWalking(CBattleObject& object)
{
    object.GetVectors().m_key.Reset();
    object.GetVectors().m_searchDash.Reset();
}

// It hangs in the air until somebody gives it a weight again.
void StopFalling(CBattleObject& object)
{
    StopWalking(object);
    object.GetVectors().m_gravity.Reset();
    object.m_vectors.rates[VectorRate::Mass] = 0;
}

// Jumps while the count lasts, then refills it from the spare copy, so that an outer loop can run
// this one again. Loop(2, 3) is kept as {2, 3, 3}: three visits jump and leave 2, 1 and 0, the
// fourth restores 3 and goes on. A negative count is not lowered, so it jumps every time.
bool StartLoop(CObjAlgorithm& algorithm)
{
    int& count = GetWorkingValue(algorithm, 1);
    if (count == 0)
    {
        count = algorithm.GetArgument(2);
        return true;
    }
    // The index is set one below the target: 2 gives 1. Targets below 0 count as 0, which gives
    // -1.
    algorithm.m_object.m_nAlgorithm = std::max(algorithm.GetArgument(0), 0) - 1;
    count -= count > 0;
    return true;
}

// Walking.

// False for a roll, which has a speed of its own.
bool EnterMoveKind(CMeka& unit, int kind, bool isRelative)
{
    // Read before the request is cleared at the end. When an earlier move has asked the unit to
    // stop, a dash or a relative walk is entered anew, although its motion already runs.
    const bool isStopping = unit.m_nRequestedMotion == MotionNo::Stop;
    const auto enter = [&](int motion, bool again) {
        if (unit.m_motionNo != motion || again)
            unit.ChangeMotion(motion);
    };
    switch (kind)
    {
    case MoveKind::Stand:
        if (isRelative && unit.IsInWaza())
            unit.EndWaza(false);
        enter(MotionNo::Stand, false);
        break;
    case MoveKind::Walk:
        enter(MotionNo::Walk, isRelative && isStopping);
        break;
    case MoveKind::Dash:
        enter(MotionNo::Dash, isStopping || unit.GetMotion<CMotionDash>().m_nSubState == CMotionDash::PlainStop);
        break;
    case MoveKind::RollThere:
        unit.ChangeMotion(MotionNo::Sprite);
        [[fallthrough]];
    case MoveKind::FrontRoll:
    case MoveKind::BackRoll:
        // RollThere rolls forwards too. Returning here leaves the requested motion as it was, and
        // StartMoving then sets up no walking vector.
        unit.ChangeMotion(kind == MoveKind::BackRoll ? MotionNo::BackRolling : MotionNo::FrontRolling);
        return false;
    }
    unit.m_nRequestedMotion = MotionNo::None;
    return true;
}

// A command without a speed has the unit's own one, and who has none for what she does now goes as if she walked.
int GetPace(const CObjAlgorithm& algorithm)
{
    int speed = algorithm.GetArgument(3);
    if (const CMeka* unit = GetUnit(algorithm); unit && speed < 1)
        speed = unit->GetMotionSpeed() > 0 ? unit->GetMotionSpeed() : unit->GetMotionSpeed(MotionNo::Walk);
    speed = ToFixed(std::max(speed, 1));
    // Walking takes 100/160 of the speed, even of one that the command names: 16 gives 10.
    return algorithm.GetArgument(2) == MoveKind::Walk ? MulDiv(speed, 100, 160) : speed;
}

// The way is level, however high its goal lies. A landing or the end of a slide may have stopped her on it, and
// standing leaves a deceleration behind.
void KeepMoving(CObjAlgorithm& algorithm)
{
    CBattleObject& object = algorithm.m_object;
    CAimTarget& goal = object.GetAim(Aim::General);
    goal.m_point.y = object.m_nY;
    goal.Update();
    CVectorKey& key = object.GetVectors().m_key;
    // A speed that is still set is kept. GetPace is asked when it is 0 and there is way left, so
    // an object standing on its goal gets none.
    if (key.m_nSpeed == 0 && goal.m_nGroundDistance > 0)
        key.m_nSpeed = GetPace(algorithm);
    key.SetDeceleration(0);
    key.Set(key.m_nSpeed, goal.m_nAngle, 0);
}

// Sets goal and motion; UpdateMoving does the rest. From x 300, MoveBy 50 heads for 350 and MoveTo
// 50 for 50, while a kept coordinate means the object's own in both.
bool StartMoving(CObjAlgorithm& algorithm)
{
    CBattleObject& object = algorithm.m_object;
    const auto [x, y, kind, speed, looksAhead] = GetArguments<5>(algorithm);
    const bool isRelative = Is(algorithm, Command::MoveBy);
    CAimTarget& goal = object.GetAim(Aim::General);
    if (isRelative)
        goal.SetPoint(object.m_nX + UnlessKept(x, 0), object.m_nY + UnlessKept(y, 0));
    else
        goal.SetPoint(UnlessKept(x, object.m_nX), UnlessKept(y, object.m_nY));
    goal.m_point.z = object.m_nZ;
    goal.Update();
    if (looksAhead == 1)
        object.GetAim(Aim::Attack).SetMoveDirection();

    CMeka* unit = GetUnit(algorithm);
    if (unit && !EnterMoveKind(*unit, kind, isRelative))
        return false;
    object.m_vectors.rates[VectorRate::Move] = 100;
    object.GetVectors().m_key.Reset();
    KeepMoving(algorithm);
    // Not over even when the goal is reached already: UpdateMoving finds that out and calls
    // EndMoving.
    return false;
}

// Between two moves in a row the unit is not asked to stop, so that her motion can run on. The
// vectors are cleared either way, and StartMoving sets them up for the next goal.
void EndMoving(CBattleObject& object)
{
    const CObjAlgorithm* next = object.GetNextAlgorithm();
    CMeka* unit = AsUnit(&object);
    if (unit && !(next && (Is(*next, Command::MoveTo) || Is(*next, Command::MoveBy))))
    {
        unit->m_nRequestedMotion = MotionNo::Stop;
        unit->GetMotion<CMotionDash>().m_bDashing = false;
    }
    StopWalking(object);
}

bool IsRolling(const CMeka* unit)
{
    return unit && (unit->m_motionNo == MotionNo::BackRolling || unit->m_motionNo == MotionNo::FrontRolling);
}

// Within one step of its goal it is put there, once its last step is done: the rest would lead it past. Steps begin on
// the last tick of a move frame. The step of a roll is the speed that the command names.
bool Arrive(CObjAlgorithm& algorithm)
{
    CBattleObject& object = algorithm.m_object;
    if (object.m_move.ticksPerFrame > 1 && object.m_move.ticksLeft != 1)
        return false;
    const CAimTarget& goal = object.GetAim(Aim::General);
    // The speed is rounded up to whole pixels: a walk with speed 10 makes 6.25 a frame, so 7 or
    // less to go counts as arrived.
    const int step = algorithm.GetArgument(2) == MoveKind::RollThere
                         ? algorithm.GetArgument(3)
                         : (std::abs(object.GetVectors().m_key.m_nSpeed) + kFixedOne - 1) / kFixedOne;
    if (goal.m_nGroundDistance > step)
        return false;
    object.SetPosition(goal.m_point.x, object.m_nY, object.m_nZ);
    return true;
}

// A roll that misses its goal would never get there any more.
bool UpdateMoving(CObjAlgorithm& algorithm)
{
    const int kind = algorithm.GetArgument(2);
    // Front and back rolls have no goal and end with their motion; RollThere ends at its goal or
    // with its motion, whichever comes first. An object that is no unit cannot roll: its goalless
    // kinds are over at the first update, and its RollThere is an ordinary move.
    const bool hasGoal = kind != MoveKind::BackRoll && kind != MoveKind::FrontRoll;
    const bool rolls = !hasGoal || (kind == MoveKind::RollThere && GetUnit(algorithm));
    const bool isDone = (hasGoal && Arrive(algorithm)) || (rolls && !IsRolling(GetUnit(algorithm)));
    if (isDone)
        EndMoving(algorithm.m_object);
    else if (!rolls)
        KeepMoving(algorithm);
    return isDone;
}

bool PlaceOnTracks(CObjAlgorithm& algorithm)
{
    // x speaks for all three tracks, because StartGlide gives them the same length and UpdateGlide
    // the same factor.
    const auto& [x, y, z] = algorithm.m_tracks;
    algorithm.m_object.SetPosition(x.GetValue(), y.GetValue(), z.GetValue());
    return x.IsAtEnd();
}

bool StartGlide(CObjAlgorithm& algorithm)
{
    const CBattleObject& object = algorithm.m_object;
    const int from[] = {object.m_nX, object.m_nY, object.m_nZ};
    const bool isAtOnce = BeginTimed(algorithm);
    for (int axis = 0; axis < 3; ++axis)
    {
        const int value = algorithm.GetArgument(axis + 1);
        const int to =
            Is(algorithm, Command::GlideBy) ? from[axis] + UnlessKept(value, 0) : UnlessKept(value, from[axis]);
        algorithm.m_tracks[axis].Start(CounterMode::Linear, isAtOnce ? 0 : algorithm.m_nLimit, from[axis], to);
    }
    // A glide of no frames is put on its goal here; a longer one does not move until its first
    // update.
    return isAtOnce && PlaceOnTracks(algorithm);
}

bool UpdateGlide(CObjAlgorithm& algorithm)
{
    for (CSlowCounter& track : algorithm.m_tracks)
    {
        track.SetFactor(algorithm.m_object.m_move.ticksPerFrame);
        track.Increment();
    }
    return PlaceOnTracks(algorithm);
}

// Flying.

bool StartJump(CObjAlgorithm& algorithm)
{
    CMeka* unit = GetUnit(algorithm);
    if (!unit)
        return true;
    const auto [power, weight, minGravity, degrees, speed] = GetArguments<5>(algorithm);
    const MekaStatusData& status = unit->GetStatusData();
    StopWalking(*unit);
    unit->ChangeMotion(MotionNo::Jump);
    CMotionJump& jump = unit->GetMotion<CMotionJump>();
    jump.m_nReturnMotion = MotionNo::Landing;
    // These follow the change of motion, so a kept value is what the jump holds once entered.
    // kNoValue takes the unit's status value. Power is scaled to fixed point from either source,
    // weight and minimum gravity are not.
    if (power != kKeepValue)
        jump.SetJumpPower(ToFixed(power == kNoValue ? status.jumpPower : power));
    jump.m_nJumpWeight = weight == kNoValue ? status.jumpWeight : UnlessKept(weight, jump.m_nJumpWeight);
    jump.m_nMinGravity = minGravity == kNoValue ? status.jumpMinGravity : UnlessKept(minGravity, jump.m_nMinGravity);
    // The sign picks the way and the amount the speed: -8 jumps backward at 8, with the unit
    // turned to `degrees`. With 0 the jump is vertical, and aim and direction stay untouched.
    if (speed != 0)
    {
        jump.m_nJumpSpeedX = ToFixed(speed < 0 ? -speed : speed);
        unit->GetAim(Aim::General).SetAngle(degrees);
        unit->GetAim(Aim::Attack).SetAngle(degrees);
        unit->SetDirection(ToFixed(degrees));
    }
    jump.m_nForcedDirKind = speed < 0   ? CMotionJump::Backward
                            : speed > 0 ? CMotionJump::Forward
                                        : CMotionJump::Vertical;
    return true;
}

bool SetVerticalSpeed(CObjAlgorithm& algorithm)
{
    const auto [speed, strength] = GetArguments<2>(algorithm);
    // Comes first because it clears the gravity vector written below; the other way round the new
    // speed would be lost.
    StopFalling(algorithm.m_object);
    CVectorGravity& gravity = algorithm.m_object.GetVectors().m_gravity;
    if (speed != kKeepValue)
        gravity.SetVelocityY(ToFixed(speed));
    if (strength != kKeepValue)
        gravity.m_nGravity = strength == kNoValue ? CVectorGravity::kUsualGravity : ToFixed(strength);
    return true;
}

bool KnockUnitBack(CObjAlgorithm& algorithm)
{
    CMeka* unit = GetUnit(algorithm);
    if (!unit)
        return true;
    const auto [holdFrames, stunFrames, speed, deceleration, rise, massRate] = GetArguments<6>(algorithm);
    StopFalling(*unit);
    unit->m_move.holdFrames = holdFrames;
    unit->m_nStunFrames = stunFrames;
    CVectorManager& vectors = unit->GetVectors();
    // Speed and deceleration come in tenths, so 25 means 2.5. The half turn sends the unit away
    // from where it aims.
    vectors.m_recoil.Set(MulDiv(speed, kFixedOne, 10), unit->GetAim(Aim::Attack).m_nAngle + kHalfTurn, 0);
    vectors.m_recoil.SetDeceleration(MulDiv(deceleration, kFixedOne, 10));
    if (rise != 0)
        ThrowUp(*unit, rise, massRate);
    unit->ChangeMotion(rise == 0 ? MotionNo::Recoil : MotionNo::KnockAway);
    return true;
}

// Aiming.

bool BeginTurning(CObjAlgorithm& algorithm, int turnSpeed)
{
    // BuildAlgorithm has already multiplied this speed by 10. The frames say how long the command
    // lasts, not how long the aim holds: with 0 it is over at once, and the aim set before
    // remains.
    if (turnSpeed != kKeepValue)
        algorithm.m_object.m_facing.sprite.SetSpeed(ToFixed(turnSpeed));
    return BeginTimed(algorithm);
}

bool AimAtPoint(CObjAlgorithm& algorithm)
{
    const auto [frames, x, y, turnSpeed] = GetArguments<4>(algorithm);
    algorithm.m_object.GetAim(Aim::Attack).SetPoint(x, y);
    return BeginTurning(algorithm, turnSpeed);
}

bool AimAtAngle(CObjAlgorithm& algorithm)
{
    const auto [frames, degrees, turnSpeed] = GetArguments<3>(algorithm);
    algorithm.m_object.GetAim(Aim::Attack).SetAngle(degrees);
    return BeginTurning(algorithm, turnSpeed);
}

bool AimAtObject(CObjAlgorithm& algorithm)
{
    const auto [frames, id, turnSpeed, isOnce] = GetArguments<4>(algorithm);
    CMeka* target = CBattleCommon::FindBattleUnitById(id);
    if (!target)
        return true;
    CAimTarget& aim = algorithm.m_object.GetAim(Aim::Attack);
    isOnce ? aim.SetPoint(target->m_nX, target->m_nY) : aim.SetObject(target);
    return BeginTurning(algorithm, turnSpeed);
}

bool AimAhead(CObjAlgorithm& algorithm)
{
    algorithm.m_object.GetAim(Aim::Attack).SetMoveDirection();
    return BeginTurning(algorithm, algorithm.GetArgument(1));
}

// The look.

// The working values are the ends of the way across, then those upwards.
bool StartScaling(CObjAlgorithm& algorithm)
{
    Point& scale = algorithm.m_object.m_look.bodyScale;
    const auto [frames, from, to] = GetArguments<3>(algorithm);
    std::size_t index = 3;
    // One pair of ends serves both axes, but a kept end is settled for each axis by itself: at a
    // scale of {100, 50}, going from kept to 200 stores 100, 200, 50, 200. This has to happen
    // before the scale changes.
    for (const int value :
         {UnlessKept(from, scale.x), UnlessKept(to, scale.x), UnlessKept(from, scale.y), UnlessKept(to, scale.y)})
        GetWorkingValue(algorithm, index++) = value;
    if (frames < 1)
        scale = {UnlessKept(to, scale.x), UnlessKept(to, scale.y)};
    return BeginTimed(algorithm);
}

bool UpdateScaling(CObjAlgorithm& algorithm)
{
    const ObjectMove& move = algorithm.m_object.m_move;
    // Counts ticks instead of frames, so that slow motion stays smooth and the last tick shows the
    // end value. 10 frames of 1 tick and 5 of 2 ticks both give 9; at tick 3 a way from 100 to 190
    // stands at 130.
    const int lastTick = algorithm.m_nLimit * move.ticksPerFrame - 1;
    const int tick =
        algorithm.m_nFrames * move.ticksPerFrame + (move.ticksLeft > 0 ? move.ticksPerFrame - move.ticksLeft : 0);
    const auto between = [&](int first) {
        const int from = algorithm.GetArgument(first);
        const int to = algorithm.GetArgument(first + 1);
        // The comparison also keeps a command of a single tick, where lastTick is 0, from dividing
        // by 0.
        return tick >= lastTick ? to : from + MulDiv(to - from, tick, lastTick);
    };
    algorithm.m_object.m_look.bodyScale = {between(3), between(5)};
    return HasTimePassed(algorithm);
}

bool SetMinimumHeight(CObjAlgorithm& algorithm)
{
    algorithm.m_object.m_place.minimumHeight = algorithm.GetArgument(0);
    return true;
}

bool SetDrawMode(CObjAlgorithm& algorithm)
{
    CBattleObject& object = algorithm.m_object;
    // The mode is given first but goes into the second list, so alpha becomes argument 0.
    object.m_nDrawMode = UnlessKept(GetExtra(algorithm), object.m_nDrawMode);
    object.m_nAlpha = UnlessKept(algorithm.GetArgument(0), object.m_nAlpha);
    return true;
}

bool StartQuake(CObjAlgorithm& algorithm)
{
    const auto [amplitude, frames] = GetArguments<2>(algorithm);
    algorithm.m_object.SetQuake(frames, GetExtra(algorithm), amplitude, 1, 0);
    return true;
}

bool SetShadowDensity(CObjAlgorithm& algorithm)
{
    algorithm.m_object.m_look.shadowDensity = algorithm.GetArgument(0);
    return true;
}

bool SetSlowRate(CObjAlgorithm& algorithm)
{
    algorithm.m_object.m_move.slowRate = algorithm.GetArgument(0);
    return true;
}

bool ShowSprite(CObjAlgorithm& algorithm)
{
    const auto [frames, anime, frame] = GetArguments<3>(algorithm);
    ObjectLook& look = algorithm.m_object.m_look;
    look.anime = UnlessKept(anime, look.anime);
    look.frame = frame;
    if (CMeka* unit = GetUnit(algorithm))
        unit->ChangeMotion(MotionNo::Sprite);
    return BeginTimed(algorithm);
}

bool PlayOwnMotion(CObjAlgorithm& algorithm)
{
    const auto [motion, repeats, firstFrame, lastFrame] = GetArguments<4>(algorithm);
    CMeka* unit = GetUnit(algorithm);
    if (!unit || !unit->m_model.unit)
        return true;
    unit->m_model.unit->ChangeMotion(motion, repeats < 0);
    PlayModelMotion(*unit, repeats, firstFrame, lastFrame);
    return true;
}

bool PlayMotionFile(CObjAlgorithm& algorithm)
{
    const auto [group, number, repeats, firstFrame, lastFrame] = GetArguments<5>(algorithm);
    CMeka* unit = GetUnit(algorithm);
    if (!unit || !unit->m_model.unit || !SetMotionFile(*unit->m_model.unit, group, number, repeats < 0))
        return true;
    PlayModelMotion(*unit, repeats, firstFrame, lastFrame);
    unit->GetMotion<CMotionSprite>().m_nSpriteTime = ToFixed(firstFrame);
    return true;
}

// A template, so that each phase has a plain function for the table, whose entries take no further
// parameter.
template <Phase Entered>
bool EnterPhase(CObjAlgorithm& algorithm)
{
    algorithm.m_object.GetPhase().SetPhase(Entered, algorithm.GetArgument(0));
    return true;
}

bool Hide(CObjAlgorithm& algorithm)
{
    algorithm.m_object.Hide();
    // With no frames the command is over at once and the object stays hidden; otherwise ShowAgain
    // brings it back when the time has passed.
    return BeginTimed(algorithm);
}

bool ShowAgain(CObjAlgorithm& algorithm)
{
    if (!HasTimePassed(algorithm))
        return false;
    if (algorithm.m_nLimit > 0)
        algorithm.m_object.Show();
    return true;
}

// Acting.

bool UseWaza(CObjAlgorithm& algorithm)
{
    CMeka* unit = GetUnit(algorithm);
    if (!unit)
        return false;
    const auto [waza, unused, stocks, slot] = GetArguments<4>(algorithm);
    unit->m_nPendingWaza = waza;
    // Stocks are paid in excite: 2 stocks take away 20000. Neither 0 nor a kept value costs
    // anything.
    if (stocks != 0 && stocks != kKeepValue)
        unit->AddExcite(-MulDiv(stocks, kExcitePerStock, 1));
    unit->m_combat.commandSlot = UnlessKept(slot, unit->m_combat.commandSlot);
    return false;
}

bool StartMove(CObjAlgorithm& algorithm)
{
    const auto [group, move, entry] = GetArguments<3>(algorithm);
    algorithm.m_object.m_move.command = PendingCommand::StartMove(group, move, entry);
    // False, as in UseWaza: the start just leaves a request on the object and does not report the
    // command as over.
    return false;
}

bool WakeUp(CObjAlgorithm& algorithm)
{
    if (CMeka* unit = GetUnit(algorithm))
        unit->ChangeMotion(MotionNo::WakeUp);
    return true;
}

bool MakeRemovable(CObjAlgorithm& algorithm)
{
    if (CMeka* unit = GetUnit(algorithm))
        unit->m_nDownTimer = CMeka::kReadyForRemoval;
    return true;
}

bool HoldButtons(CObjAlgorithm& algorithm)
{
    const bool isOver = HasTimePassed(algorithm);
    ObjectInput& input = algorithm.m_object.m_input;
    // Written at every update, so the buttons count as pressed as well as held each time, and
    // cleared at the end so that none sticks. With 0 frames the first update already clears them.
    input.pressed = input.held = isOver ? 0 : GetExtra(algorithm);
    return isOver;
}

// Waiting. What only a unit can do is not waited for in other objects.

bool IsIdle(CObjAlgorithm& algorithm)
{
    const CMeka* unit = GetUnit(algorithm);
    return (!unit || unit->IsIdle()) && HasTimePassed(algorithm);
}

bool HasStopped(CObjAlgorithm& algorithm)
{
    // The argument is how many whole pixels of movement still count as standing still. It is
    // widened to 64 bits, so that scaling a large one cannot overflow.
    return std::int64_t{algorithm.GetArgument(0)} * kFixedOne >= algorithm.m_object.m_place.distanceMoved;
}

bool BeginWaitForLanding(CObjAlgorithm& algorithm)
{
    // Cleared at each start, because a loop may run the same command again with the mark of its
    // last landing.
    GetWorkingValue(algorithm, 1) = false;
    return BeginWait(algorithm);
}

bool HasLanded(CObjAlgorithm& algorithm)
{
    int& hasLeftGround = GetWorkingValue(algorithm, 1);
    // Standing on the ground is no landing: the object has to be seen in the air first.
    // WaitGrounded does without that.
    if (!algorithm.m_object.IsGrounded())
        hasLeftGround = true;
    return hasLeftGround && algorithm.m_object.IsGrounded() && HasTimePassed(algorithm);
}

bool IsGrounded(CObjAlgorithm& algorithm)
{
    return algorithm.m_object.IsGrounded();
}

bool StaysDown(CObjAlgorithm& algorithm)
{
    const CMeka* unit = GetUnit(algorithm);
    // IsDown is asked first, so that the state of the down motion is read while the unit is down.
    const bool isDown =
        !unit || (unit->IsDown() && unit->GetMotion<CMotionDown>().m_nSubState == CMotionDown::StaysDown);
    return isDown && HasTimePassed(algorithm);
}

int CountHits(const CObjAlgorithm& algorithm)
{
    const CAttackResultManager* results = algorithm.m_object.GetAttackResult();
    return !results ? 0 : Is(algorithm, Command::WaitHits) ? results->m_hits.combo : results->m_hitsReceived.combo;
}

bool BeginWaitForHits(CObjAlgorithm& algorithm)
{
    // Remembers the count at the start, so that earlier hits do not help: from 3, a wait for 2 is
    // over at 5.
    GetWorkingValue(algorithm, 1) = CountHits(algorithm);
    return false;
}

bool HasEnoughHits(CObjAlgorithm& algorithm)
{
    return CountHits(algorithm) - algorithm.GetArgument(1) >= algorithm.GetArgument(0);
}

bool IsPhaseOver(CObjAlgorithm& algorithm)
{
    return algorithm.m_object.GetPhase().IsNormal();
}

bool HasExciteStocks(CObjAlgorithm& algorithm)
{
    const CMeka* unit = GetUnit(algorithm);
    // Asks for the exact number: with 2 stocks, a wait for 1 goes on.
    return !unit || unit->GetExciteStocks() == algorithm.GetArgument(0);
}

bool ControlWaitDressUpMotion(CObjAlgorithm& algorithm)
{
    const CMeka* unit = GetUnit(algorithm);
    if (!unit)
        return true;
    // Another motion has taken over. The counters below belong to the sprite motion, so waiting
    // for them could hold up the script for good.
    if (unit->m_motionNo != CMeka::MOTION_SPRITE)
    {
        TraceDetail("【CObjAlgorithm::ControlWaitDressUpMotion】CMeka の m_motionNo が CMeka::MOTION_SPRITE "
                    "でなくなっています（m_motionNo : %d）",
                    unit->m_motionNo);
        return true;
    }
    const CMotionSprite& state = unit->GetMotion<CMotionSprite>();
    // Without a limit there is no last round to wait for, so one full round is enough.
    if (state.m_nRepeatLimit < 0)
        return state.m_nRepeat > 0;
    const int frame = algorithm.GetArgument(0) < 1 ? state.m_nEndFrame : algorithm.GetArgument(0);
    // Over in the last round at the named frame, or at the end frame when none is named: with a
    // limit of 3 and end frame 40, once m_nRepeat is 2 and the time has reached 40.
    return state.m_nRepeat >= state.m_nRepeatLimit - 1 && state.m_nSpriteTime >= ToFixed(frame);
}

constexpr AlgorithmRow Row(Command command, bool (*start)(CObjAlgorithm&), bool (*update)(CObjAlgorithm&) = nullptr)
{
    return {static_cast<int>(command), start, update};
}

// MoveTo and MoveBy, GlideTo and GlideBy, WaitHits and WaitHitsTaken share their functions, which
// tell them apart with Is. A command that lasts needs an update such as HasTimePassed, since its
// start merely sets the limit.
constexpr AlgorithmRow kRows[] = {
    Row(Command::Loop, StartLoop),
    Row(Command::MoveTo, StartMoving, UpdateMoving),
    Row(Command::MoveBy, StartMoving, UpdateMoving),
    Row(Command::GlideTo, StartGlide, UpdateGlide),
    Row(Command::GlideBy, StartGlide, UpdateGlide),
    Row(Command::Jump, StartJump),
    Row(Command::VerticalSpeed, SetVerticalSpeed),
    Row(Command::AimPoint, AimAtPoint, HasTimePassed),
    Row(Command::AimAngle, AimAtAngle, HasTimePassed),
    Row(Command::AimObject, AimAtObject, HasTimePassed),
    Row(Command::AimReset, AimAhead, HasTimePassed),
    Row(Command::BodyScale, StartScaling, UpdateScaling),
    Row(Command::MinimumHeight, SetMinimumHeight),
    Row(Command::DrawMode, SetDrawMode),
    Row(Command::Quake, StartQuake),
    Row(Command::ShadowDensity, SetShadowDensity),
    Row(Command::SlowRate, SetSlowRate),
    Row(Command::UseWaza, UseWaza),
    Row(Command::StartMove, StartMove),
    Row(Command::WakeUp, WakeUp),
    Row(Command::KnockBack, KnockUnitBack),
    Row(Command::SpriteAnime, ShowSprite, HasTimePassed),
    Row(Command::ModelMotion, PlayOwnMotion),
    Row(Command::ModelMotionFile, PlayMotionFile),
    Row(Command::Appear, EnterPhase<Phase::Appear>),
    Row(Command::Vanish, EnterPhase<Phase::Vanish>),
    Row(Command::Removable, MakeRemovable),
    Row(Command::Hidden, Hide, ShowAgain),
    Row(Command::Input, BeginWait, HoldButtons),
    Row(Command::WaitFrame, nullptr),
    Row(Command::Wait, BeginWait, HasTimePassed),
    Row(Command::WaitIdle, BeginWait, IsIdle),
    Row(Command::WaitStopped, nullptr, HasStopped),
    Row(Command::WaitLanded, BeginWaitForLanding, HasLanded),
    Row(Command::WaitGrounded, nullptr, IsGrounded),
    Row(Command::WaitDown, BeginWait, StaysDown),
    Row(Command::WaitHits, BeginWaitForHits, HasEnoughHits),
    Row(Command::WaitHitsTaken, BeginWaitForHits, HasEnoughHits),
    Row(Command::WaitPhaseIdle, nullptr, IsPhaseOver),
    Row(Command::WaitExciteStocks, nullptr, HasExciteStocks),
    Row(Command::WaitModelMotion, nullptr, ControlWaitDressUpMotion),
};

} // namespace

// Appends to both lists, so they should be empty before. AimAngle(10, 90, 5) is kept as {10, 90,
// 50}; Input(30, 4) puts 30 in the first list and 4 in the second.
void BuildAlgorithm(CObjAlgorithm& algorithm, AlgorithmCommand command, std::span<const int> arguments)
{
    const auto found = std::ranges::find(kLayouts, command, &Layout::command);
    // A command without an entry gets -1 for both positions, which no index equals, so its
    // arguments are copied as given.
    const Layout layout = found != std::end(kLayouts) ? *found : Layout{command};
    algorithm.m_nCommand = static_cast<int>(command);
    for (int i = 0; i < std::ssize(arguments); ++i)
    {
        const int value = arguments[i];
        const bool isTurnSpeed = i == layout.turnSpeed && value != kKeepValue && value != kFastestTurn;
        (i == layout.extra ? algorithm.m_extraArguments : algorithm.m_arguments)
            .push_back(isTurnSpeed ? value * 10 : value);
    }
    // A loop keeps its count a second time, for its next round.
    const int working = command == Command::Loop ? algorithm.GetArgument(1) : 0;
    algorithm.m_arguments.insert(algorithm.m_arguments.end(), layout.workingValues, working);
}

void SignUpAlgorithmCommands()
{
    SignUpAlgorithms(kRows);
}
