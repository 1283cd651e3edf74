// The frame of a battle object, and how it plays a move.
#include "battle/object/BattleObject.h"
#include "battle/object/EventSlots.h"
#include "battle/object/ObjAlgorithm.h"
#include "battle/object/Phase.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/object/WorkTable.h"
#include "battle/stage/Camera.h"
#include "dressup/model/DressUpUnit.h"
#include "state/BattleScene.h"
#include "waza/move/Waza.h"
#include "waza/move/WazaGroup.h"

#include <algorithm>
#include <utility>

namespace
{

// Effects go on through a hit-stop, with this many more ticks to a frame.
constexpr int kStoppedEffectTicks = 3;
// Commands that lead to each other; one more waits for the next frame.
constexpr int kMaxChainedCommands = 15;
// The terms that ask about the followed object; a follower asks them again after that one has moved.
constexpr int kFollowerTermGroup = 15;

// Null without a manager, which callers treat like a move that doesn't exist.
std::shared_ptr<const CWaza> FindWaza(int group, int move)
{
    return g_wazaGroupManager ? g_wazaGroupManager->GetWaza(group, move) : nullptr;
}

// The first change leaves both at the new value.
void Change(int& running, int& previous, int value)
{
    // From -1 and -1, the value 5 gives 5 and 5; a following 7 gives running 7 and previous 5.
    previous = previous < 0 ? value : running;
    running = value;
}

void CountDown(int& frames)
{
    if (frames > 0)
        --frames;
}

} // namespace

// Runs one frame, perhaps in two calls. A follower whose turn comes before that of the followed
// object returns with FrameBegun still set, and the later call goes on from there without running
// BeginFrame again. FinishUpdate clears the flag.
void CBattleObject::Update()
{
    bool isHeld = IsHeld();
    SetFlag(ObjectFlag::Active, !isHeld);
    if (!HasFlag(ObjectFlag::FrameBegun) && !BeginFrame(isHeld))
        return;
    isHeld |= HasFlag(ObjectFlag::Frozen);

    RunPositionEvents();
    const bool isDirectionFirst = IsDirectionFirst();
    if (IsFollowing())
    {
        const CBattleObject& followed = *GetLink(Link::Followed);
        if (&followed != this && RunsAfter(followed))
            return;
        // A follower stands still together with the object it follows, and passes that on to its
        // own followers through its Active flag.
        if (!followed.HasFlag(ObjectFlag::Active))
        {
            SetFlag(ObjectFlag::Active, false);
            isHeld = true;
        }
        if (!UpdateFollowing(isHeld, isDirectionFirst))
            return;
    }
    else
    {
        UpdateFree(isHeld, isDirectionFirst);
    }
    if (!IsReleased())
        FinishUpdate();
}

// Ends the frame: commands run after the move's events and the new position, and not at all in a
// hit-stop. The view check comes last, so it judges the final place.
void CBattleObject::FinishUpdate()
{
    RunScreenEffectEvents();
    if (!HasFlag(ObjectFlag::Frozen))
    {
        StepAlgorithm();
        m_move.gameFrames = std::max(m_move.gameFrames, 1);
    }
    // Clearing FrameBegun lets the next Update begin a new frame; Frozen holds for one frame and
    // is set again by BeginFrame if the stop goes on.
    SetFlag(ObjectFlag::FrameBegun | ObjectFlag::Frozen, false);

    const CBattleObject* const followed = IsFollowing() ? GetLink(Link::Followed) : nullptr;
    // Only the object's own parent or owner unit can withhold it from drawing, not just anything
    // it follows.
    const bool followsItsUnit =
        followed && followed->IsUnit() && (followed == GetParent() || followed == GetOwnerUnit());
    const CWorkObject* const change = followsItsUnit ? followed->GetActiveWork(EventKind::Change) : nullptr;
    m_isWithheld = change && change->HoldsFor(*this);

    // A negative margin lets the object live on outside the view.
    if (m_nRemoveMargin >= 0 && m_opCamera && !m_opCamera->IsInView(m_nX, m_nY, m_nZ, m_nRemoveMargin))
        Release();
}

// Does what must happen once in a frame, before waiting for a followed object. It returns false
// when the object is gone, and FrameBegun is then not set. `isHeld` comes back true when the move
// must not go on.
bool CBattleObject::BeginFrame(bool& isHeld)
{
    CountDown(m_look.flashFrames);
    // The quake swings on in a hit-stop, though its remaining time is counted in move frames and
    // stands still there.
    m_look.quakeOffset = m_look.quake.Step();
    m_move.previous = m_move.running;

    // A hit-stop freezes everything but effects, and slashes freeze although they are effects. A
    // frozen follower still checks its changes, so it can react to the object it follows.
    const bool isStopped = IsStoppedBySpeed(*this);
    if (isStopped && (m_type != ObjectType::Effect || m_look.isSlash))
    {
        SetFlag(ObjectFlag::Frozen);
        isHeld = true;
        if (IsFollowing())
        {
            RunChangeEvents();
            if (!ExecPendingCommand())
                return false;
        }
    }
    else
    {
        m_move.speedDivisor = m_lpScreenSpeed ? m_lpScreenSpeed->GetObjectDivisor(*this) : 1;
        if (!isHeld)
        {
            if (IsFollowing())
                UpdateSlot(EventKind::Effect, false);
            RunChangeEvents();
        }
        // A waiting command takes the place of this frame's clock tick and overrides a hold, so
        // the new block shows its first frame now.
        if (m_move.command)
        {
            if (!ExecPendingCommand())
                return false;
            isHeld = false;
        }
        else
        {
            AdvanceMoveClock(isStopped ? kStoppedEffectTicks : 0);
            // `|=` keeps a hold that ran out in this very tick in force until the next frame.
            isHeld |= IsHeld();
        }
    }

    constexpr std::uint32_t kObstacles = Contact::Object | Contact::Wall | Contact::MapEdge;
    // Meeting a map object turns the movement of the move itself by half a turn.
    if (IsTouching(kObstacles, ObjectType::MapObject) || IsOverlapping(kObstacles, ObjectType::MapObject))
        m_vectorManager->m_waza.m_nAngle = WrapAngle(m_vectorManager->m_waza.m_nAngle + kHalfTurn);
    SetFlag(ObjectFlag::FrameBegun);
    return !IsReleased();
}

// Splits a move frame into ticks. A speed divisor of 2 makes a move frame last two updates; an
// effect in a hit-stop with divisor 1 takes 1 + 3 = 4. The divisor is read only when a new move
// frame starts, while gameFrames counts each call.
void CBattleObject::AdvanceMoveClock(int extraTicks)
{
    if (m_move.ticksLeft <= 0)
        m_move.ticksLeft = m_move.ticksPerFrame = std::max(m_move.speedDivisor + extraTicks, 1);
    if (--m_move.ticksLeft == 0)
    {
        // During a hold the tick is spent on the hold counters alone; the move's own counters and
        // its slots wait.
        if (IsHeld())
        {
            CountDown(m_move.holdFrames);
            CountDown(m_move.secondHoldFrames);
        }
        else
        {
            PassMoveFrame();
        }
    }
    m_phase->Step();
    ++m_move.gameFrames;
}

// Whatever is timed in move frames is counted here, so all of it slows down with the object and
// stops in a hold.
void CBattleObject::PassMoveFrame()
{
    ++m_move.groupFrames;
    ++m_move.moveFrames;
    ++m_move.blockFrames;
    if (Quake& quake = m_look.quake; quake.framesLeft > 0 && --quake.framesLeft == 0)
        quake = {};
    for (HitEntry& entry : m_combat.hits)
        CountDown(entry.wait);
    for (const auto& algorithm : m_algorithms)
        ++algorithm->m_nFrames;
    CountDown(m_move.countdown);
    CountDown(m_vectors.gravityOffFrames);
    OnFrameTick();
    TickVoice();
    for (SlashTrailState& slash : m_model.slashTrails)
    {
        // Tested before the countdown, so a trail whose counter reaches zero now is released one
        // move frame later.
        if (slash.frames <= 0 && slash.trail)
            slash.trail->Release();
        CountDown(slash.frames);
    }
    m_slots->Advance();
}

// A position event suspends the hold, so that the object can still be placed.
bool CBattleObject::IsHeld() const
{
    return (m_move.holdFrames > 0 || m_move.secondHoldFrames > 0) && !HasPositionEvent();
}

void CBattleObject::UpdateFree(bool isHeld, bool isDirectionFirst)
{
    if (isHeld)
        return;
    RunMoveEvents(isDirectionFirst);
    UpdatePosition();
    UpdateSlot(EventKind::Effect, false);
}

// Even a held follower refreshes its vectors, sprite and position, or it would be left behind by
// the object it follows. False means that Update must not finish the frame.
bool CBattleObject::UpdateFollowing(bool isHeld, bool isDirectionFirst)
{
    if (isHeld)
    {
        RunEvents(*this, Pass::Vector);
        UpdateVectorDirection();
        RunSpriteEvents();
        m_vectorManager->Update(m_move.speedDivisor);
        RunEvent(*this, EventKind::Touch);
        RefreshSprite();
    }
    else
    {
        RunMoveEvents(isDirectionFirst);
    }
    UpdatePosition();
    return RunLateChanges();
}

// Change events are asked a second time, now that the followed object has moved, with the terms
// restricted to the follower group. The restriction is global and must be lifted before any
// command runs.
bool CBattleObject::RunLateChanges()
{
    g_termRestrictGroup = kFollowerTermGroup;
    RunChangeEvents();
    g_termRestrictGroup = -1;
    if (!m_move.command)
        return !IsReleased();
    return ExecPendingCommand() && !RunAgain();
}

// The order decides which side sees fresh values. With the direction first, vectors are turned and
// stepped before the sprite events, so the picture fits the new heading; otherwise the sprite goes
// first and the vectors step at the very end.
void CBattleObject::RunMoveEvents(bool isDirectionFirst)
{
    RunEvents(*this, Pass::Screen);
    if (isDirectionFirst)
    {
        RunEvents(*this, Pass::Vector);
        UpdateVectorDirection();
        m_vectorManager->Update(m_move.speedDivisor);
        RunSpriteEvents();
        UpdateFacing();
        RunEvents(*this, Pass::Frame);
        RefreshSprite();
    }
    else
    {
        RunSpriteEvents();
        RunEvents(*this, Pass::Vector);
        UpdateFacing();
        UpdateVectorDirection();
        RunEvents(*this, Pass::Frame);
        RefreshSprite();
        m_vectorManager->Update(m_move.speedDivisor);
    }
}

// Runs the events of the current moment without stepping the vectors, the position or the move
// clock, so no time passes.
void CBattleObject::Refresh()
{
    RunEvents(*this, Pass::Screen);
    RunSpriteEvents();
    UpdateFacing();
    RefreshSprite();
    RunEvents(*this, Pass::Vector);
    RunPositionEvents();
    RunEvents(*this, Pass::Frame);
    RunScreenEffectEvents();
    UpdateVectorDirection();
}

void CBattleObject::RunSpriteEvents()
{
    RunEvents(*this, Pass::Sprite);
    UpdateDrawScale();
    if (IsFollowing())
        UpdateSlot(EventKind::Blink);
    UpdateSlot(EventKind::SlashEffect, false);
    UpdateSlashTrails();
}

void CBattleObject::RefreshSprite()
{
    UpdateSpriteFrame();
    if (m_model.unit)
    {
        // The model gets a fraction of a frame: with a divisor of 2 it advances by 0.5 in each
        // update.
        m_model.unit->Update(1.0 / std::max(m_move.speedDivisor, 1));
        OnShapesChanged();
    }
    else if (IsUnit())
    {
        OnShapesChanged();
    }
    MeasureBodyHeight();
}

void CBattleObject::RunScreenEffectEvents()
{
    RunEvents(*this, Pass::ScreenEffect);
}

// The first command wins: a waiting one blocks both kinds, and one set by Change blocks
// PartnerAttack.
void CBattleObject::RunChangeEvents()
{
    if (!m_move.command)
        UpdateSlot(EventKind::Change);
    if (!m_move.command)
        UpdateSlot(EventKind::PartnerAttack);
}

bool CBattleObject::IsDirectionFirst() const
{
    if (!m_slots->IsUsed(EventKind::Direction))
        return false;
    const CWorkObject* const direction = GetSlot(EventKind::Direction).FindWorkInWindow();
    return direction && direction->Holds();
}

CWorkSlot& CBattleObject::GetSlot(EventKind kind) const
{
    return (*m_slots)[kind];
}

// A kind that the block doesn't use gives null at once. Otherwise the slot gets the tick position
// within the move frame along with the length of that frame.
CWorkObject* CBattleObject::UpdateSlot(EventKind kind, bool stopsAtFirst)
{
    if (!m_slots->IsUsed(kind))
        return nullptr;
    return GetSlot(kind).Update(m_move.ticksPerFrame, m_move.ticksLeft, stopsAtFirst);
}

CWorkObject* CBattleObject::GetActiveWork(EventKind kind) const
{
    return m_slots->IsUsed(kind) ? GetSlot(kind).GetActiveWork() : nullptr;
}

std::vector<CWorkObject*> CBattleObject::GetWorksInWindow(EventKind kind) const
{
    return m_slots->IsUsed(kind) ? GetSlot(kind).GetWorksInWindow() : std::vector<CWorkObject*>{};
}

bool CBattleObject::ExecPendingCommand()
{
    // Each command is taken out before it runs, so running it may leave the next one in its place.
    // After 15 the rest waits for the next BeginFrame, which breaks circles of commands that lead
    // to each other.
    for (int count = 0; m_move.command && count < kMaxChainedCommands && !IsReleased(); ++count)
        if (!RunCommand(std::exchange(m_move.command, {})))
            Release();
    return !IsReleased();
}

// False ends the object.
bool CBattleObject::RunCommand(const PendingCommand& command)
{
    const auto [first, second, third] = command.arguments;
    switch (command.kind)
    {
    case PendingCommand::Kind::GoToEntry:
        // When the entry can't be set, OnMoveFailed decides whether the object lives on.
        return SetLoopEntry(first) || OnMoveFailed();
    case PendingCommand::Kind::StartMove:
        return StartCommandedMove(first, second, third) || OnMoveFailed();
    case PendingCommand::Kind::StartUnitMove:
        // The third argument is the group plus one: 3 means group 2, while 0 keeps the current
        // group. A negative move stops the unit instead, and objects that aren't units ignore the
        // command.
        if (IsUnit() && second >= 0)
            return StartWaza(third > 0 ? third - 1 : GetWazaGroup(), second, 0) || OnMoveFailed();
        if (IsUnit())
            StopWaza();
        return true;
    case PendingCommand::Kind::ChangeMekaGroup:
        if (IsUnit())
            first >= 0 ? ChangeMekaGroup(first) : StopWaza();
        return true;
    case PendingCommand::Kind::Remove:
        return false;
    default:
        return true;
    }
}

bool CBattleObject::StartCommandedMove(int group, int move, int entry)
{
    // Negative numbers other than kKeepValue mean stopping. That counts as success, so the object
    // isn't removed.
    if ((group < 0 && group != kKeepValue) || (move < 0 && move != kKeepValue))
    {
        StopWaza();
        return true;
    }
    // A unit stays in its own group.
    if (group != kKeepValue && group != m_move.running.group && !IsUnit())
        return ChangeWaza(group, move == kKeepValue ? m_move.running.move : move, entry);
    // A given move starts afresh even if it is already running; kKeepValue only changes the entry
    // within it.
    return move == kKeepValue ? ChangeWaza(-1, -1, entry) : SetWaza(move, entry);
}

// Makes the smallest change that is needed: group, then move, then entry. Negative values and
// values that already run are skipped, and with nothing to do it still returns true.
bool CBattleObject::ChangeWaza(int group, int move, int entry)
{
    if (group >= 0 && group != m_move.running.group)
        return SetWazaGroup(group, move, entry);
    if (move >= 0 && move != m_move.running.move)
        return SetWaza(move, entry);
    return entry < 0 || entry == m_move.running.entry || SetLoopEntry(entry);
}

bool CBattleObject::SetWazaGroup(int group, int move, int entry)
{
    if (!g_wazaGroupManager || !g_wazaGroupManager->Get(group))
        return false;
    Change(m_move.running.group, m_move.previous.group, group);
    m_move.groupFrames = 0;
    return SetWaza(move, entry);
}

bool CBattleObject::SetWaza(int move, int entry)
{
    return StartWaza(GetWazaGroup(), move, entry);
}

bool CBattleObject::StartWaza(int group, int move, int entry)
{
    // Looked up before anything is changed, so an unknown move leaves the running one untouched.
    std::shared_ptr<const CWaza> waza = FindWaza(group, move);
    if (!waza)
        return false;
    m_waza = std::move(waza);
    RestartMoveCounts();
    // Loop markers are gathered before the first entry is played. A marker at index 4 is stored
    // with 3, the entry before it.
    for (int i = 0; const CWazaTurn* turn = m_waza->GetTurn(i); ++i)
        if (turn->IsLoopMarker())
            m_slots->m_entryLoops.emplace_back(turn->number, i - 1, turn->loopCount);
    Change(m_move.running.move, m_move.previous.move, move);
    return SetLoopEntry(entry);
}

// Hit entries are kept but their counts start at zero, so hits of the last move don't count
// against the new one.
void CBattleObject::RestartMoveCounts()
{
    m_slots->m_entryLoops.clear();
    m_move.moveFrames = 0;
    for (HitEntry& entry : m_combat.hits)
        entry.hits = entry.wait = 0;
}

bool CBattleObject::SetLoopEntry(int entry)
{
    if (!m_waza)
        m_waza = FindWaza(GetWazaGroup(), m_move.running.move);
    // Markers aren't playable: if entry 2 is one, entry 3 is tried next. Running past the last
    // turn returns false.
    for (; const CWazaTurn* turn = m_waza ? m_waza->GetTurn(entry) : nullptr; ++entry)
    {
        if (turn->IsLoopMarker())
            continue;
        Change(m_move.running.entry, m_move.previous.entry, entry);
        return SetBlock(turn->number);
    }
    return false;
}

bool CBattleObject::SetBlock(int block)
{
    if (!m_waza)
        m_waza = FindWaza(GetWazaGroup(), m_move.running.move);
    const CWazaBlock* const data = m_waza ? m_waza->GetBlock(block) : nullptr;
    // Checked before the first change, so a missing block leaves the current one playing.
    if (!data || IsReleased())
        return false;

    Change(m_move.running.block, m_move.previous.block, block);
    // A copy of what the parent plays at this moment; it doesn't follow the parent's later
    // changes.
    if (const CBattleObject* parent = GetParent())
        m_move.parents = parent->m_move.running;
    // Must come before m_playedWaza is replaced: the old works go first, and the waza they were
    // built from is handed to WorkCall::Keep. m_waza can't serve for that, as StartWaza may have
    // exchanged it already.
    ClearWorks();
    m_playedWaza = m_waza;
    m_slots->Build(*data);

    // Inertia kept from the last move is applied once and then reset, so later blocks don't apply
    // it again.
    if (IsUnit() && (m_vectors.postMoveInertia.flags & PostMoveInertia::kAppliesAtBlockStart))
    {
        ApplyPostMoveInertia();
        ResetPostMoveInertia();
    }
    m_move.blockFrames = 0;
    // Zero makes the next AdvanceMoveClock start a whole move frame with the divisor of that time.
    m_move.ticksLeft = 0;
    return true;
}

void CBattleObject::ClearWorks()
{
    m_slots->Clear();
    WorkCall::Keep(std::exchange(m_playedWaza, nullptr));
}

void CBattleObject::StopWaza()
{
    RestartMoveCounts();
    ClearWorks();
    m_waza.reset();
    // Only the group survives; move, entry and block fall back to their defaults.
    m_move.running = {.group = m_move.running.group};
    m_move.blockFrames = 0;
    m_move.ticksLeft = 0;
    if (const CBattleObject* parent = GetParent())
        m_move.parents = parent->m_move.running;
    OnWazaStopped();
}

// The first loop whose Check answers true decides the entry; without one, play goes on to the
// next.
int CBattleObject::TakeNextLoopEntry()
{
    int entry = m_move.running.entry;
    for (CWorkLoop& loop : m_slots->m_entryLoops)
        if (loop.Check(entry))
            return entry;
    return entry + 1;
}

std::string CBattleObject::GetWazaName() const
{
    // Looked up by number rather than taken from m_waza, so it gives "ERROR" when the group has no
    // such move.
    const std::shared_ptr<const CWaza> waza = FindWaza(GetWazaGroup(), m_move.running.move);
    return waza ? waza->name : "ERROR";
}
