// Commands that put stands onto the stage of the current plane, change them, and take them away.

#include "adv/command/SceneCommands.h"

#include "adv/command/CommandShape.h"
#include "adv/command/PreloadCommands.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/Scene.h"
#include "adv/scene/action/ActionCommands.h"
#include "adv/scene/action/ActionRecord.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/stand/Expression.h"
#include "adv/scene/stand/Lipsynch.h"
#include "adv/scene/stand/Stand.h"
#include "adv/scene/stand/StandRecord.h"
#include "engine/graphics/DrawMode.h"
#include "engine/platform/Trace.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "ui/ObjectManager.h"
#include "ui/Transition.h"
#include "ui/Units.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace
{

using FilterValues = std::array<int, 4>;

// The time of a script comes in hundredths of a second. It becomes frames first, and those are
// then scaled to the speed of effects.
int ToFrames(int time)
{
    return ScaleEffectDuration(HundredthsToFrames(time));
}

// Null while the state is being replayed, too.
CStand* FindStandToChange(int position)
{
    // Callers write the record first and stop at null afterwards, so this one check serves both
    // the replay and a position without a stand.
    return g_bStateReplay ? nullptr : FindStand(position);
}

// The wait is told the index of the group in kStandWaits, so the third entry gives 2. A group has
// to be in that table: for a missing one the search would give the table's length. The order of
// the table is therefore part of the wait's meaning.
void WaitFor(ActionGroup group, int position)
{
    BeginWait(WaitWord::Stand, std::ranges::find(kStandWaits, group) - kStandWaits, position);
}

// Coming and going

// A stand that is there keeps its place, and its filter unless another one is given.
void RecordEntry(int position, const StandEntry& entry, int opacity)
{
    using namespace key;
    // An unknown position is only traced; the entry is recorded all the same.
    if (!IsStandPosition(position))
        TraceMissingRow("StandPosition", position);
    // This has to be asked before GetStandMap, which hands out a map even for a position that had
    // no record.
    const bool isNew = !FindStandRecord(position);
    CMapData& record = GetStandMap(GetCurrentPlane(), position);
    // Offset, view zoom and opacity of the entry count only for a new record. A stand that is
    // there keeps its own, whatever the command says.
    if (isNew)
        record = NameValues<X, Y, ViewZoom, key::DrawMode, DrawParameter, ZoomX, ZoomY>(
            {entry.offset.x, entry.offset.y, entry.viewZoom, ::DrawMode::Alpha, opacity, 256, 256});
    // A new record gets its filter fields even when there is no filter, so that they are all set.
    // An old one is only overwritten by a real filter.
    if (isNew || !entry.filter.IsNone())
    {
        record.m_mapInt[Filter] = entry.filter.kind;
        record.m_mapInt[Parameter1] = entry.filter.value1;
        record.m_mapInt[Parameter2] = entry.filter.value2;
        record.m_mapInt[Parameter3] = entry.filter.value3;
    }
    RecordStandRow(record, entry.row);
}

// Slide and frames are left at their defaults here; CreateStand fills them in only for an entrance
// that can be seen.
StandEntry MakeEntry(int row, int x, int y, int zoom, const FilterValues& filter)
{
    return {.row = row,
            .offset = {x, y},
            .viewZoom = FromPercent(zoom),
            .filter = {filter[0], filter[1], filter[2], filter[3]}};
}

// The face is compared by character and not by row, so it changes along when the same character
// appears with another row. The face of somebody else stays.
void LetFaceFollow(int row)
{
    if (g_currentFace && GetRowCharacter(g_currentFace->m_nId) == GetRowCharacter(row))
        ShowFace(row);
}

// Records the stand first, which is all that a replay needs, and then brings the live one in line.
// A stand already at the position is changed to the new row, otherwise a new one is placed.
void CreateStand(int position, int row, int x, int y, int zoom, int slide, int time, bool goOn, FilterValues filter)
{
    StandEntry entry = MakeEntry(row, x, y, zoom, filter);
    RecordEntry(position, entry, 256);
    if (g_bStateReplay)
        return;
    if (g_activeTransition)
        g_activeTransition->Release();
    // Here nobody would see an entrance, so the stand is placed without slide or frames, and the
    // script goes on even if goOn is false.
    if (IsSceneHidden() || IsExitPosition(position))
    {
        PlaceStand(GetCurrentPlane(), position, entry);
    }
    else
    {
        entry.slide = slide;
        entry.frames = ToFrames(time);
        // Only a stand that is placed anew uses the slide; one that is there just changes to the
        // row over the same number of frames.
        if (CStand* const stand = FindStand(position))
            stand->Setup(row, entry.frames);
        else
            PlaceStand(GetCurrentPlane(), position, entry);
        if (!goOn)
            WaitFor(ActionGroup::Whole, position);
    }
    LetFaceFollow(row);
}

// Offset 0, 0 and a zoom of 100 percent matter only for a new record, since RecordEntry leaves
// those of an existing stand alone.
void CreateStandEx(int position, int row, int slide, int time, bool goOn, FilterValues filter)
{
    CreateStand(position, row, 0, 0, 100, slide, time, goOn, filter);
}

// The stand is transparent afterwards, ready for an entrance of the script's own.
void ChangeStand(int position, int row, int x, int y, int zoom, FilterValues filter)
{
    const StandEntry entry = MakeEntry(row, x, y, zoom, filter);
    RecordEntry(position, entry, 0);
    if (g_bStateReplay)
        return;
    // A live stand is rebuilt from its record, so RecordEntry must have run before this.
    if (FindStand(position))
        RestoreStandFromState(position);
    else
        PlaceStand(GetCurrentPlane(), position, entry);
    // The stand is looked up again because either branch above may have put it there.
    if (CStand* const stand = FindStand(position))
        stand->Fade(0, 0, DrawMode::Alpha, 0);
    LetFaceFollow(row);
}

void ChangeStandEx(int position, int row, FilterValues filter)
{
    ChangeStand(position, row, 0, 0, 100, filter);
}

// Below 0: all of the plane.
void RemoveRecords(int position)
{
    // Only records go here; the live stands are up to the caller.
    RemovePlaneRecords(key::Stands, GetCurrentPlane(), position);
}

// Whoever comes to an exit has no record any more.
void ExchangeRecords(int from, int to)
{
    // Asked before the swap, because GetStandMap makes a map for a free position. Moving from 1 to
    // a free 2 leaves that empty map at 1, and it has to be removed, or 1 would count as taken.
    // The caller has to check both positions, as RemoveRecords takes a number below 0 for the
    // whole plane.
    const bool isTaken = FindStandRecord(to);
    std::swap(GetStandMap(GetCurrentPlane(), from), GetStandMap(GetCurrentPlane(), to));
    if (!isTaken || IsExitPosition(from))
        RemoveRecords(from);
    if (IsExitPosition(to))
        RemoveRecords(to);
}

// Moves a stand to another position, and whoever stands there takes its old one. Records are
// exchanged first, also in a replay; then the entries of the live stands, and last the stands
// start to move.
void ChangeStandPosition(int from, int to, int time, bool goOn)
{
    if (!FindStandRecord(from) || !IsStandPosition(from) || !IsStandPosition(to))
        return;
    // After the exchange the record at the target is the moved stand's, so this has to be
    // remembered beforehand.
    const bool isTaken = FindStandRecord(to);
    ExchangeRecords(from, to);
    const TObjectPointer<CStand> stand = FindStandToChange(from);
    if (!stand)
        return;

    // One without a record is on its way out, and goes on with that.
    const TObjectPointer<CStand> other = isTaken && from != to ? FindStand(to) : nullptr;
    // The order counts when both positions are the same: the first line empties the entry, as
    // other is null then, and the second puts the stand back.
    GetCurrentPlaneObjects().stands[from] = other;
    GetCurrentPlaneObjects().stands[to] = stand;
    const bool isHidden = IsSceneHidden();
    const int frames = isHidden ? 0 : ToFrames(time);
    // The stand may be gone once its queue has been worked off, which is why the pointer is asked
    // again before the move.
    stand->FlushActionQueue();
    if (stand)
        stand->ChangePosition(to, frames);
    if (other)
        other->ChangePosition(from, frames);
    // The wait is for the stand that was asked to move, not for the one that makes room.
    if (!goOn && !isHidden)
        WaitFor(ActionGroup::Move, to);
}

// The entries of the stand table that hold a stand; below 0 all of them.
std::vector<TObjectPointer<CStand>*> FindEntries(int position)
{
    // Pointers to the entries are returned, not the stands, so that callers can empty them.
    // Collecting them first also means that no stand is released while the loop walks the table.
    std::vector<TObjectPointer<CStand>*> entries;
    for (auto& [number, stand] : GetCurrentPlaneObjects().stands)
        if (stand && (position < 0 || number == position))
            entries.push_back(&stand);
    return entries;
}

// Records go at once, so a stand on its way out already counts as absent for IsStand and for a
// save.
void DelStand(int position, int slide, int time, bool goOn)
{
    RemoveRecords(position);
    const bool isAtOnce = g_bStateReplay || IsSceneHidden() || g_activeTransition;
    for (TObjectPointer<CStand>* const entry : FindEntries(position))
    {
        if (isAtOnce)
            (*entry)->Release();
        else
            (*entry)->Leave(slide, ToFrames(time));
        // With goOn the entry lets go of a stand that may still be leaving. Otherwise the entry
        // stays, and the wait is for the stand to be gone. Any number below 0 becomes -1 for the
        // wait: -5 gives -1, 3 stays 3. Where no stand was found, no wait begins.
        if (goOn)
            entry->Set(nullptr); // the position is free for the next one
        else
            BeginWait(WaitWord::Stand, kStandExistsWait, std::max(position, -1));
    }
}

void DelStandNow(int position, bool isQueued)
{
    RemoveRecords(position);
    for (TObjectPointer<CStand>* const entry : FindEntries(position))
    {
        // The queued form lets the stand finish what is in its queue, but the entry is emptied
        // right away in both cases. A replay does not use the queue.
        if (isQueued && !g_bStateReplay)
            (*entry)->Delete();
        else
            (*entry)->Release();
        entry->Set(nullptr);
    }
}

// Actions

// Cycles go on for ever, so nobody can wait for them.
template <int Id>
using Flags = std::array<int, FindActionCommand(Id).time == ActionTime::Without ? 1 : 2>;

// Common path of all the action commands. RecordAction notes the action in the record and returns
// the order for the live stand, so that both work from the same arguments; a replay stops after
// the record.
void Animate(int command, int position, std::span<const int> values, bool isQueued, bool waits)
{
    CMapData* const record = FindStandRecord(position);
    if (!record)
        return;
    const ActionOrder order = RecordAction(*record, command, values);
    CStand* const stand = FindStandToChange(position);
    if (!stand)
        return;
    const ActionArguments& arguments = order.arguments;
    if (order.group == ActionGroup::Move)
        stand->MoveToPosition(arguments[0], arguments[1], {arguments[2], arguments[3]}, isQueued);
    else
        StartAction(*stand, order, isQueued);
    if (waits)
        WaitFor(order.group, position);
}

// The command's number fixes the count of values and flags at compile time, so a script call has
// the shape that the action table asks for.
template <int Id>
void AnimateStand(int position, std::array<int, FindActionCommand(Id).CountValues()> values, Flags<Id> flags)
{
    // The first flag is isQueued, the second waits. A cycle has only the first, and without the
    // check of the size back() would return isQueued as waits.
    Animate(Id, position, values, flags[0], flags.size() > 1 && flags.back());
}

template <int First, int... Offsets>
void AddActions(std::integer_sequence<int, Offsets...>)
{
    AddCommands({{First + Offsets, AnimateStand<First + Offsets>}...});
}

// The lips move with the voice for so long, and then stay in that layer.
void LipsynchStand(int position, int mouth, int time)
{
    CMapData* const record = FindStandRecord(position);
    if (!record)
        return;
    // The record gets the final mouth at once, so a load in the middle of the movement shows the
    // lips at rest.
    record->m_mapInt[key::MouthNumber] = mouth;
    CStand* const stand = FindStandToChange(position);
    if (stand && time < 1)
        stand->m_nMouthOverride = mouth;
    else if (stand)
        MakeChild<CLipsynch>(*stand, *stand, mouth, time * 10);
}

// In its queued form what follows in the stand's queue waits, and the script goes on.
template <ActionGroup Group>
void WaitStand(int position, bool isQueued)
{
    if (!isQueued)
        WaitFor(Group, position);
    else if (CStand* const stand = FindStandToChange(position))
        stand->QueueWait(Group);
}

// Questions

template <const char* const& Key>
int GetRecorded(int position)
{
    // 0 can also be a recorded value; IsStand tells the two cases apart.
    const CMapData* const record = FindStandRecord(position);
    return record ? record->GetInt(Key) : 0;
}

template <int Point::*Axis>
int GetPoint(int position)
{
    return GetStandPoint(position).*Axis;
}

// The corner of its picture when it is at rest.
template <int Point::*Axis, const char* const& Key>
int GetCorner(int position)
{
    // Recorded offset, point of the position and drawing offset are added: 10 + 400 - 150 gives
    // 260. The 0 remains if ReadStand does not call the function.
    int corner = 0;
    ReadStand(position, [&](const CStand& stand) {
        corner = GetRecorded<Key>(position) + GetPoint<Axis>(position) + stand.m_drawOffset.*Axis;
    });
    return corner;
}

// The corner where it is now, and the point of its position once more: scripts take that off again.
template <int Point::*Axis>
int GetScreenCorner(int position)
{
    // For a stand at 410 whose position lies at 400, with a drawing offset of -150, this gives
    // 660; the script takes off 400 and has 260. Leaving out the extra point would shift the
    // result in those scripts.
    int corner = 0;
    ReadStand(position, [&](const CStand& stand) {
        corner = Point{stand.GetX(), stand.GetY()}.*Axis + GetPoint<Axis>(position) + stand.m_drawOffset.*Axis;
    });
    return ScriptValueHook(corner);
}

template <int CObject::*Size>
int GetSize(int position)
{
    int size = 0;
    ReadStand(position, [&](const CStand& stand) { size = stand.*Size; });
    return size;
}

bool IsStand(int position)
{
    return FindStandRecord(position);
}

} // namespace

// The number at preload::Stand counts the parameters behind the row, with the filter as four:
// CreateStandEx has slide, time, goOn and the filter, hence 7. It has to change together with the
// signature.
void AddStandCommands()
{
    using enum ActionGroup;
    // Signs up 238 to 258, one instance of AnimateStand for each; the table below goes on with
    // 259.
    AddActions<238>(std::make_integer_sequence<int, 21>());
    AddCommands({
        {231, CreateStandEx, preload::Stand<7>},
        {232, CreateStand, preload::Stand<10>},
        {233, DelStand, preload::DelStand},
        {234, ChangeStandPosition, preload::ChangeStandPosition},
        {235, ChangeStandEx, preload::Stand<4>},
        {236, ChangeStand, preload::Stand<7>},
        {237, DelStandNow},
        {259, LipsynchStand},
        {260, WaitStand<Whole>},
        {261, WaitStand<Move>},
        {262, WaitStand<Zoom>},
        {263, WaitStand<ViewZoom>},
        {264, WaitStand<Rotate>},
        {265, WaitStand<RotateSpeed>},
        {266, WaitStand<Turn>},
        {267, WaitStand<TurnSpeed>},
        {268, WaitStand<Shake>},
        {269, WaitStand<Raster>},
        {270, WaitStand<Wave>},
        {271, WaitStand<Noise>},
        {272, WaitStand<Pinboke>},
        {273, WaitStand<Afterimage>},
        {274, WaitStand<Fade>},
        {275, GetRecorded<key::Number>},
        {276, GetRowCharacter},
        {277, GetCorner<&Point::x, key::X>},
        {278, GetCorner<&Point::y, key::Y>},
        {279, GetScreenCorner<&Point::x>},
        {280, GetScreenCorner<&Point::y>},
        {281, GetPoint<&Point::x>},
        {282, GetPoint<&Point::y>},
        {283, GetRecorded<key::X>},
        {284, GetRecorded<key::Y>},
        {285, GetSize<&CObject::m_nWidth>},
        {286, GetSize<&CObject::m_nHeight>},
        {287, IsStand},
    });
}
