/*
 * Starts, queues and ends the timed changes of an action object. The action methods mostly set
 * targets in m_tracks, while shaking goes to m_shake; kGroups ties each group to its starting
 * method and its tracks, so that Start, IsActive and Complete can work from a group alone. Request
 * starts an action at once if nothing is queued and its group is idle, and otherwise puts it into
 * m_queue. RunActionQueue takes entries from the front until one has to wait, and FlushActionQueue
 * runs through all of them without waiting.
 */
#include "adv/scene/action/ActionObject.h"

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <utility>

// The actions, their groups, and the queue.

namespace
{

using enum ActionTrack;

// Each argument is converted to the type of its parameter, so a non-zero seventh argument of Clip
// becomes isOwn = true. The arguments must reach as far as the longest parameter list, the nine of
// Afterimage.
template <class... Parameters, std::size_t... Index>
void Call(CActionObject& object, void (CActionObject::*action)(Parameters...), const ActionArguments& arguments,
          std::index_sequence<Index...>)
{
    (object.*action)(static_cast<Parameters>(arguments[Index])...);
}

// Gives action methods with different parameter lists one signature, so that they fit into a
// single table. A method used here can't be overloaded, because its address alone has to identify
// it.
template <auto Action>
void Begin(CActionObject& object, const ActionArguments& arguments)
{
    const auto call = [&]<class... Parameters>(void (CActionObject::*action)(Parameters...)) {
        Call(object, action, arguments, std::index_sequence_for<Parameters...>());
    };
    call(Action);
}

struct GroupInfo
{
    void (*begin)(CActionObject&, const ActionArguments&);
    // The list doesn't own its elements. They live as long as kGroups because the table
    // initialises them in place; a GroupInfo filled from a temporary list elsewhere would be left
    // pointing at nothing.
    std::initializer_list<ActionTrack> tracks;
    // Counted from the front of tracks, so their order matters and the number must not exceed
    // their count. Move has 2 and runs while X or Y does; MoveVector has 1 and is over once
    // VectorSpeed is, whatever VectorAngle still does.
    std::size_t deciding = 1; // so many of them tell whether the group runs
    bool isCycle = false;     // has no end of its own
};

// By ActionGroup. The shaking has its own counter.
const GroupInfo kGroups[] = {
    {Begin<&CActionObject::Move>, {X, Y}, 2},
    {Begin<&CActionObject::MoveX>, {X}},
    {Begin<&CActionObject::MoveY>, {Y}},
    {Begin<&CActionObject::MoveSpeed>, {SpeedX, SpeedY}, 2},
    {Begin<&CActionObject::MoveSpeedX>, {SpeedX}},
    {Begin<&CActionObject::MoveSpeedY>, {SpeedY}},
    {Begin<&CActionObject::MoveVector>, {VectorSpeed, VectorAngle}},
    {Begin<&CActionObject::PolarOffset>, {PolarRadius, PolarAngle}},
    {Begin<&CActionObject::ViewZoom>, {ViewZoom}},
    {Begin<&CActionObject::Zoom>, {ZoomX, ZoomY}, 2},
    {Begin<&CActionObject::ZoomX>, {ZoomX}},
    {Begin<&CActionObject::ZoomY>, {ZoomY}},
    {Begin<&CActionObject::ZoomCycle>, {CycleZoomX, CycleZoomY}, 2, true},
    {Begin<&CActionObject::ZoomCycleX>, {CycleZoomX}, 1, true},
    {Begin<&CActionObject::ZoomCycleY>, {CycleZoomY}, 1, true},
    {Begin<&CActionObject::Rotate>, {Angle}},
    {Begin<&CActionObject::RotateSpeed>, {AngleSpeed}},
    {Begin<&CActionObject::RotateCycle>, {CycleAngle}, 1, true},
    {Begin<&CActionObject::Turn>, {TurnX, TurnY}},
    {Begin<&CActionObject::TurnSpeed>, {TurnSpeedX, TurnSpeedY}},
    {Begin<&CActionObject::TurnCycle>, {CycleTurnX, CycleTurnY}, 1, true},
    {Begin<&CActionObject::Shake>, {}, 0},
    {Begin<&CActionObject::Raster>, {RasterAmplitude, RasterPeriod}},
    {Begin<&CActionObject::Wave>, {WaveAmplitude, WavePeriod}},
    {Begin<&CActionObject::Noise>, {Noise, NoiseRate}},
    {Begin<&CActionObject::Stretch>, {Stretch}},
    {Begin<&CActionObject::Pinboke>, {PinbokeValue, PinbokeDistance, PinbokeCount}},
    {Begin<&CActionObject::Afterimage>, {AfterimageParam, AfterimageZoomX, AfterimageZoomY}},
    {Begin<&CActionObject::Fade>, {Fade}},
    {Begin<&CActionObject::Blink>, {Blink}, 1, true},
    {Begin<&CActionObject::Clip>, {ClipLeft, ClipTop, ClipRight, ClipBottom}},
};
// Catches a missing or surplus row, but not two swapped ones: the rows must stand in the order of
// the enum.
static_assert(std::size(kGroups) == static_cast<std::size_t>(ActionGroup::Count));

const GroupInfo& GetInfo(ActionGroup group)
{
    return kGroups[static_cast<std::size_t>(group)];
}

// The sum is taken in 64 bits so that two large values can't overflow. Halves are cut towards
// zero: 100 and 301 give 200, -3 and 0 give -1.
int GetMiddle(int from, int to)
{
    return static_cast<int>((std::int64_t{from} + to) / 2);
}

} // namespace

// Positions are kept in 1/256 units, so x = 10 becomes a target of 2560, and x must stay within
// ±8388607 to fit an int. The speeds are set to zero first, or they would go on beside the easing.
void CActionObject::Move(int frames, int mode, int x, int y)
{
    m_tracks.SetToZero({SpeedX, SpeedY, VectorSpeed});
    m_tracks.Ease(frames, mode, {{X, x * 256}, {Y, y * 256}});
}

// Only the speed of this axis is stopped, but VectorSpeed has to go as well, since it isn't bound
// to one axis.
void CActionObject::MoveX(int frames, int mode, int x)
{
    m_tracks.SetToZero({SpeedX, VectorSpeed});
    m_tracks.Ease(frames, mode, {{X, x * 256}});
}

void CActionObject::MoveY(int frames, int mode, int y)
{
    m_tracks.SetToZero({SpeedY, VectorSpeed});
    m_tracks.Ease(frames, mode, {{Y, y * 256}});
}

// The counterpart of Move: a position still being eased is brought to its end before the speed
// takes over. Speeds are passed on as they are, without the factor of 256.
void CActionObject::MoveSpeed(int frames, int mode, int speedX, int speedY)
{
    m_tracks.Finish({X, Y});
    m_tracks.Ease(frames, mode, {{SpeedX, speedX}, {SpeedY, speedY}});
}

void CActionObject::MoveSpeedX(int frames, int mode, int speed)
{
    m_tracks.Finish({X});
    m_tracks.Ease(frames, mode, {{SpeedX, speed}});
}

void CActionObject::MoveSpeedY(int frames, int mode, int speed)
{
    m_tracks.Finish({Y});
    m_tracks.Ease(frames, mode, {{SpeedY, speed}});
}

void CActionObject::MoveVector(int frames, int mode, int speed, int angle)
{
    m_tracks.Finish({X, Y});
    m_tracks.Ease(frames, mode, {{VectorSpeed, speed}, {VectorAngle, angle}});
}

void CActionObject::PolarOffset(int frames, int mode, int radius, int angle)
{
    m_tracks.Ease(frames, mode, {{PolarRadius, radius}, {PolarAngle, angle}});
}

void CActionObject::ViewZoom(int frames, int mode, int zoom)
{
    // The track needs its full name here, because inside the class ViewZoom alone means this
    // method. The same holds for the other tracks that share a name with an action.
    m_tracks.Ease(frames, mode, {{ActionTrack::ViewZoom, zoom}});
}

void CActionObject::Zoom(int frames, int mode, int zoomX, int zoomY)
{
    m_tracks.Ease(frames, mode, {{ActionTrack::ZoomX, zoomX}, {ActionTrack::ZoomY, zoomY}});
}

void CActionObject::ZoomX(int frames, int mode, int zoom)
{
    m_tracks.Ease(frames, mode, {{ActionTrack::ZoomX, zoom}});
}

void CActionObject::ZoomY(int frames, int mode, int zoom)
{
    m_tracks.Ease(frames, mode, {{ActionTrack::ZoomY, zoom}});
}

// Both axes get the same period, but each keeps its own cycle track, so ZoomCycleX or ZoomCycleY
// can later replace one of them alone.
void CActionObject::ZoomCycle(int period, int fromX, int toX, int fromY, int toY)
{
    ZoomCycleX(period, fromX, toX);
    ZoomCycleY(period, fromY, toY);
}

void CActionObject::ZoomCycleX(int period, int from, int to)
{
    m_tracks.StartCycle(CycleZoomX, period, from, to);
}

void CActionObject::ZoomCycleY(int period, int from, int to)
{
    m_tracks.StartCycle(CycleZoomY, period, from, to);
}

// Angle, AngleSpeed and CycleAngle all bear on the rotation, so each of the three rotating actions
// first settles the tracks of the other two.
void CActionObject::Rotate(int frames, int mode, int angle)
{
    m_tracks.SetToZero({AngleSpeed, CycleAngle});
    m_tracks.Ease(frames, mode, {{Angle, angle}});
}

void CActionObject::RotateSpeed(int frames, int mode, int speed)
{
    m_tracks.Finish({Angle});
    m_tracks.SetToZero({CycleAngle});
    m_tracks.Ease(frames, mode, {{AngleSpeed, speed}});
}

void CActionObject::RotateCycle(int period, int from, int to)
{
    m_tracks.Finish({Angle, AngleSpeed});
    m_tracks.StartCycle(CycleAngle, period, from, to);
    // Without a positive period the angle is set to the middle of the range instead: from -100 to
    // 300 gives 100.
    if (period > 0)
        m_tracks.SetInCycle({{CycleAngle, Angle}});
    else
        SetValue(Angle, GetMiddle(from, to));
}

void CActionObject::Turn(int frames, int mode, int angleX, int angleY)
{
    m_tracks.SetToZero({TurnSpeedX, TurnSpeedY, CycleTurnX, CycleTurnY});
    m_tracks.Ease(frames, mode, {{TurnX, angleX}, {TurnY, angleY}});
}

void CActionObject::TurnSpeed(int frames, int mode, int speedX, int speedY)
{
    m_tracks.Finish({TurnX, TurnY});
    m_tracks.SetToZero({CycleTurnX, CycleTurnY});
    m_tracks.Ease(frames, mode, {{TurnSpeedX, speedX}, {TurnSpeedY, speedY}});
}

// The order is both starts and then both ends, unlike ZoomCycle, which takes start and end axis by
// axis. Queued arguments are passed by position, so mixing them up goes unnoticed.
void CActionObject::TurnCycle(int period, int fromX, int fromY, int toX, int toY)
{
    m_tracks.Finish({TurnX, TurnY, TurnSpeedX, TurnSpeedY});
    m_tracks.StartCycle(CycleTurnX, period, fromX, toX);
    m_tracks.StartCycle(CycleTurnY, period, fromY, toY);
    if (period > 0)
    {
        m_tracks.SetInCycle({{CycleTurnX, TurnX}, {CycleTurnY, TurnY}});
    }
    else
    {
        SetValue(TurnX, GetMiddle(fromX, toX));
        SetValue(TurnY, GetMiddle(fromY, toY));
    }
}

void CActionObject::Shake(int frames, int type, int strength, int period, int angle)
{
    m_shake.Start(frames, type, strength, period, angle);
}

void CActionObject::Raster(int frames, int mode, int axis, int amplitude, int length, int period)
{
    // Raster, Wave, Noise and Stretch share this one axis, so the one started last decides it for
    // those still running.
    m_nAxis = axis;
    // Replaces the whole struct, so the phase goes back to its initial value along with the new
    // length.
    m_raster = {length};
    m_tracks.Ease(frames, mode, {{RasterAmplitude, amplitude}, {RasterPeriod, period}});
}

void CActionObject::Wave(int frames, int mode, int axis, int amplitude, int length, int period)
{
    m_nAxis = axis;
    m_wave = {length};
    m_tracks.Ease(frames, mode, {{WaveAmplitude, amplitude}, {WavePeriod, period}});
}

void CActionObject::Noise(int frames, int mode, int axis, int value, int rate)
{
    m_nAxis = axis;
    m_tracks.Ease(frames, mode, {{ActionTrack::Noise, value}, {NoiseRate, rate}});
}

void CActionObject::Stretch(int frames, int mode, int axis, int value)
{
    m_nAxis = axis;
    m_tracks.Ease(frames, mode, {{ActionTrack::Stretch, value}});
}

void CActionObject::Pinboke(int frames, int mode, int type, int value, int distance, int count)
{
    m_nPinbokeType = type;
    m_tracks.Ease(frames, mode,
                  {{PinbokeValue, value}, {PinbokeDistance, distance}, {PinbokeCount, std::max(count, 1)}});
}

void CActionObject::Afterimage(int frames, int mode, int interval, int priority, int fadeTime, int drawMode,
                               int drawParam, int zoomX, int zoomY)
{
    // These four apply at once, even to a run in progress; only the draw parameter and the zooms
    // are eased.
    m_afterimage.interval = interval;
    m_afterimage.priority = priority;
    m_afterimage.fadeTime = fadeTime;
    m_afterimage.drawMode = drawMode;
    m_tracks.Ease(frames, mode, {{AfterimageParam, drawParam}, {AfterimageZoomX, zoomX}, {AfterimageZoomY, zoomY}});
}

void CActionObject::Fade(int frames, int mode, int drawMode, int drawParam)
{
    m_nDrawMode = drawMode;
    // Tells GetDrawParam that a parameter of 0 is now meant as such and no longer stands for "not
    // set".
    m_bFaded = true;
    m_tracks.Ease(frames, mode, {{ActionTrack::Fade, drawParam}});
}

void CActionObject::Blink(int period, int from, int to, int advance)
{
    m_tracks.StartCycle(ActionTrack::Blink, period, from, to);
    // Whole periods are dropped: a period of 60 with an advance of 150 takes 30 steps. The lower
    // bound of 1 avoids a division by zero, and a negative advance takes no step.
    for (int i = 0; i < advance % std::max(period, 1); ++i)
        m_tracks[ActionTrack::Blink].Increment();
}

void CActionObject::Clip(int frames, int mode, int left, int top, int right, int bottom, bool isOwn)
{
    // Must be set before GetUnclippedRect is called, which chooses its coordinates by it.
    m_bOwnClip = isOwn;
    // An empty clip means that nothing is cut off. Easing from it would begin with a vanishing
    // picture, so the tracks first get the rectangle that shows everything.
    if (GetClip().IsEmpty())
    {
        const Rect whole = GetUnclippedRect();
        SetValue(ClipLeft, whole.left);
        SetValue(ClipTop, whole.top);
        SetValue(ClipRight, whole.right);
        SetValue(ClipBottom, whole.bottom);
    }
    m_tracks.Ease(frames, mode, {{ClipLeft, left}, {ClipTop, top}, {ClipRight, right}, {ClipBottom, bottom}});
}

void CActionObject::Start(ActionGroup group, const ActionArguments& arguments)
{
    GetInfo(group).begin(*this, arguments);
}

bool CActionObject::IsActive(ActionGroup group) const
{
    if (group == ActionGroup::Whole)
        return IsBusy();
    if (group == ActionGroup::Shake)
        return !m_shake.IsAtEnd();
    const GroupInfo& info = GetInfo(group);
    // Looks only at the deciding tracks, whereas Complete finishes all tracks of the group.
    return std::any_of(info.tracks.begin(), info.tracks.begin() + info.deciding,
                       [this](ActionTrack track) { return !m_tracks[track].IsAtEnd(); });
}

void CActionObject::Complete(ActionGroup group)
{
    if (group == ActionGroup::Whole)
        FinishAll();
    else if (group == ActionGroup::Shake)
        m_shake.Stop();
    else
        m_tracks.Finish(GetInfo(group).tracks);
}

bool CActionObject::IsBusy() const
{
    if (IsPlayingOnce())
        return true;
    // Cycles are left out because they don't end by themselves: a queued deletion waits for this
    // to become false and would never get its turn.
    for (std::size_t i = 0; i < std::size(kGroups); ++i)
        if (!kGroups[i].isCycle && IsActive(static_cast<ActionGroup>(i)))
            return true;
    return false;
}

void CActionObject::Request(ActionGroup group, const ActionArguments& arguments)
{
    // With anything queued, even an action for an idle group goes to the back, so that requests
    // keep their order.
    if (m_queue.empty() && !IsActive(group))
        Start(group, arguments);
    else
        m_queue.push_back({QueuedAction::Action, group, arguments});
}

// Holds back everything queued after it until the group has come to its end; with Whole, until
// IsBusy is false.
void CActionObject::QueueWait(ActionGroup group)
{
    m_queue.push_back({QueuedAction::Wait, group, {}});
}

void CActionObject::Delete()
{
    if (m_queue.empty() && !IsBusy())
        Release();
    else
        m_queue.push_back({QueuedAction::Delete, ActionGroup::Whole, {}});
}

void CActionObject::RunActionQueue()
{
    while (!m_queue.empty())
    {
        // A copy, because pop_front destroys the entry before it is used.
        const QueuedAction next = m_queue.front();
        // A cycle replaces a running one without waiting for it. The kind is tested first because
        // a deletion carries Whole, which has no row of its own in the table.
        const bool isCycle = next.kind == QueuedAction::Action && GetInfo(next.group).isCycle;
        if (!isCycle && IsActive(next.group))
            return;
        m_queue.pop_front();
        if (next.kind == QueuedAction::Delete)
            Release();
        else if (next.kind == QueuedAction::Action)
            Start(next.group, next.arguments);
    }
}

void CActionObject::FlushActionQueue()
{
    // The queue is emptied before the first entry runs, so the loop walks a list that nothing
    // called from it can change. Waits are simply dropped.
    for (const QueuedAction& next : std::exchange(m_queue, {}))
    {
        if (next.kind == QueuedAction::Delete)
        {
            Release();
        }
        else if (next.kind == QueuedAction::Action)
        {
            // Brings the group to its end first, so that several queued actions of one group build
            // on each other's final values.
            Complete(next.group);
            Start(next.group, next.arguments);
        }
    }
}

void CActionObject::FinishAll()
{
    // Has to come first: it starts the queued actions, and the two calls below then bring those to
    // their end too.
    FlushActionQueue();
    m_tracks.FinishAll();
    m_shake.Stop();
}
