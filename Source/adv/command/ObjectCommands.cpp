/*
 * Changes script objects on the current plane in two places: the record in the state map, which a
 * replay also updates, and the live object, which a replay leaves alone. A change without a record
 * does nothing, so an object has to be created first. Actions go through RecordAction, whose order
 * then starts the live action and names the group to wait for; plain values are merged into the
 * record and applied at once. Questions are answered from the record where that is enough, and
 * otherwise from the live object.
 */
#include "adv/command/SceneCommands.h"

#include "adv/command/CommandShape.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/ScriptObject.h"
#include "adv/scene/ScriptObjectGroup.h"
#include "adv/scene/ScriptObjectRecord.h"
#include "adv/scene/action/ActionCommands.h"
#include "adv/scene/action/ActionRecord.h"
#include "base/Random.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "engine/script/Script.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <algorithm>
#include <functional>
#include <utility>

// Commands that change script objects, wait for them and ask about them. All work on the current plane.

namespace
{

CMapData* FindRecord(int number)
{
    // HasObject is asked first, so a number without an object gives null instead of reaching for
    // its record.
    return HasObject(GetCurrentPlane(), number) ? &GetObjectMap(GetCurrentPlane(), number) : nullptr;
}

CScriptObject* FindObject(int number)
{
    const auto& objects = GetCurrentPlaneObjects().objects;
    const auto found = objects.find(number);
    // The entry can be there while its object is gone, so callers must be ready for null in both
    // cases.
    return found != objects.end() ? found->second.Get() : nullptr;
}

// Null while the state is being replayed, too.
CScriptObject* FindObjectToChange(int number)
{
    return g_bStateReplay ? nullptr : FindObject(number);
}

// Actions

// Cycles go on for ever, so nobody can wait for them.
template <int Id>
using Flags = std::array<int, FindActionCommand(Id).time == ActionTime::Without ? 1 : 2>;

// The first flag goes to StartAction and the second asks the script to wait. Commands without a
// time have only the first, so the size test below keeps it from being taken for a wait.
template <int Id>
void ChangeObject(int number, std::array<int, FindActionCommand(Id).CountValues()> values, Flags<Id> flags)
{
    CMapData* const record = FindRecord(number);
    if (!record)
        return;
    const ActionOrder order = RecordAction(*record, Id, values);
    if (CScriptObject* const object = FindObjectToChange(number))
        StartAction(*object, order, flags[0]);
    // The wait is given as the position of the action's group in kObjectWaits, the same index that
    // WaitObject uses: the group at position 2 waits as kind 2. It does not depend on a live
    // object, so it also begins in a replay.
    if (flags.size() > 1 && flags.back())
        BeginWait(WaitWord::ScriptObject, std::ranges::find(kObjectWaits, order.group) - kObjectWaits, number);
}

// One line registers a run of commands, each with its own number as the action's id: First 303
// with the offsets 0 to 23 covers 303 to 326.
template <int First, int... Offsets>
void AddChanges(std::integer_sequence<int, Offsets...>)
{
    AddCommands({{First + Offsets, ChangeObject<First + Offsets>}...});
}

// Waits

// In its queued form what follows in the object's queue waits, and the script goes on.
template <int Kind>
void WaitObject(int number, bool isQueued)
{
    // The plain form begins its wait even in a replay; the queued form needs a live object and
    // does nothing without one.
    if (!isQueued)
        BeginWait(WaitWord::ScriptObject, Kind, number);
    else if (CScriptObject* const object = FindObjectToChange(number))
        object->QueueWait(kObjectWaits[Kind]);
}

// The offset is also the index in kObjectWaits, so the order of that list decides which command
// waits for what. From 335 on there is room for 18 kinds before 353, which is taken.
template <int First, int... Kinds>
void AddWaits(std::integer_sequence<int, Kinds...>)
{
    AddCommands({{First + Kinds, WaitObject<Kinds>}...});
}

// What is set at once

void Set(int number, const CMapData& values)
{
    CMapData* const record = FindRecord(number);
    if (!record)
        return;
    // Merged one by one, so other values of the object stay. The live object receives only the
    // changed ones.
    for (const auto& [name, value] : values.m_mapInt)
        record->m_mapInt[name] = value;
    if (CScriptObject* const object = FindObjectToChange(number))
        ApplyRecord(*object, values);
}

template <const char* const&... Keys>
void SetValues(int number, std::array<int, sizeof...(Keys)> values)
{
    Set(number, NameValues<Keys...>(values));
}

void SetReverse(int number, bool x, bool y)
{
    // Both directions share one value, so they are always set together: x alone also takes away an
    // earlier y, and neither gives 0.
    SetValues<key::Mirrored>(number, {static_cast<int>((x ? DrawMode::MirrorX : 0) | (y ? DrawMode::MirrorY : 0))});
}

void SetButton(int number, std::string name, std::array<int, 3> flags)
{
    if (CMapData* const record = FindRecord(number))
        record->m_mapString[key::ButtonName] = std::move(name);
    SetValues<key::Button, key::Enabled, key::HitsDrawnPixels>(number, flags);
}

void SetAttribute(int number, int attributes)
{
    SetValues<key::Attribute>(number, {attributes});
    // The live object's field is written directly, in addition to what SetValues has applied.
    if (CScriptObject* const object = FindObjectToChange(number))
        object->m_nAttributes = attributes;
}

// Of an object that shows a sprite. `frame` below 0 is the first, or any of one that begins anywhere.
void SetAnime(int number, int anime, int frame)
{
    CMapData* const record = FindRecord(number);
    // Does not test the record itself, so it may be called only after the check for null, as the
    // order of the condition below ensures.
    const auto has = [&](key::Key key) { return record->m_mapInt.contains(std::string_view(key)); };
    if (!record || !has(key::AnimeNumber) || record->GetString(key::FileName).empty())
        return;
    CScriptObject* const object = FindObjectToChange(number);
    // A live object that refuses the anime ends the command before the record changes, so the two
    // cannot disagree. In a replay there is no object to ask, and the number is recorded as given.
    if (object && !object->SetPattern(anime))
        return;
    record->m_mapInt[key::AnimeNumber] = anime;
    // Only an object that already has a pattern number gets it set back; the key is not added to
    // others.
    if (has(key::PatternNumber))
        record->m_mapInt[key::PatternNumber] = 0; // it stands still on the first frame
    if (!object)
        return;
    const int length = object->m_anime->GetAnimeLength(anime);
    if (frame >= 0)
        object->m_nAnimeTime = frame;
    else if (record->GetInt(key::Attribute) & ActionAttribute::RandomStart && length > 0)
        object->m_nAnimeTime = g_randomEngine() % length;
}

void SetStop(bool isStopped)
{
    const std::string plane = std::to_string(GetCurrentPlane());
    // FindChild at both levels keeps a plane without objects from getting empty records. Only what
    // exists now is marked, so an object created later is not stopped by this.
    for (const char* kind : {key::Objects, key::ObjectGroups})
        if (CMapData* const planes = g_stateMap.FindChild(kind))
            if (CMapData* const records = planes->FindChild(plane))
                for (auto& [number, record] : records->m_mapChild)
                    record.m_mapInt[key::Stopped] = isStopped;
    if (g_bStateReplay)
        return;
    for (const auto& [number, object] : GetCurrentPlaneObjects().objects)
        if (object)
            object->m_bStopped = isStopped;
    for (const auto& [number, group] : GetCurrentPlaneObjects().groups)
        if (group)
            group->SetStop(isStopped);
}

// Questions

template <const char* const& Key>
int GetRecorded(int number)
{
    // Taken from the record alone, so it needs no live object; a number without an object gives 0.
    const CMapData* const record = FindRecord(number);
    return record ? record->GetInt(Key) : 0;
}

// What only the live object knows. While the state is being replayed it is made for a moment.
template <auto Read>
int Ask(int number)
{
    // RestoreObject reports whether it had to make the object, and only then is it released again,
    // after the value has been read. One that was already live stays.
    const bool isMade = RestoreObject(number);
    CScriptObject* const object = FindObject(number);
    const int value = object ? std::invoke(Read, *object) : 0;
    if (isMade && object)
        object->Release();
    return value;
}

// Where it is now depends on when the script asks.
template <auto Read>
int AskPlace(int number)
{
    // A number without a record gives 0 without passing the hook, and no object is made for it.
    return FindRecord(number) ? ScriptValueHook(Ask<Read>(number)) : 0;
}

// The offset lies in a member of a member, which a single member pointer cannot name, so Ask gets
// a function for it.
int GetOriginX(const CObject& object)
{
    return object.m_planeOffset.x;
}

int GetOriginY(const CObject& object)
{
    return object.m_planeOffset.y;
}

bool IsObject(int number)
{
    return HasObject(GetCurrentPlane(), number);
}

int FindFree(int from, int to)
{
    // Searches in either direction and includes both ends. From 5 to 3 with 5 and 4 taken gives 3;
    // if 3 is taken too, the result is -1.
    const int step = from <= to ? 1 : -1;
    int number = from;
    for (; IsObject(number); number += step)
        if (number == to)
            return -1;
    return number;
}

int HitTest(int number, int x, int y, bool byDrawing)
{
    // The record decides whether a value passes the hook. An object that is recorded but not live
    // still passes a 0, so the hook sees one value for it in a replay as in play.
    if (!IsObject(number))
        return 0;
    CScriptObject* const object = FindObject(number);
    if (!object)
        return ScriptValueHook(0);
    // The way of testing is switched for this one question and put back, so the object's own
    // setting from SetButton stays in force.
    const bool before = std::exchange(object->m_bHitsDrawnPixels, byDrawing);
    const bool isHit = object->HitTestPixel(x, y);
    object->m_bHitsDrawnPixels = before;
    return ScriptValueHook(isHit);
}

} // namespace

void AddObjectCommands()
{
    using namespace key;
    AddObjectCreation();
    AddChanges<303>(std::make_integer_sequence<int, 24>());
    AddWaits<335>(std::make_integer_sequence<int, std::size(kObjectWaits)>());
    // Commands 358 to 360 read what is recorded, while 361 and 362 ask the live object where it is
    // at this moment, which can differ while it moves.
    AddCommands({
        {327, SetValues<ScrollRateX, ScrollRateY, MaxScrollRateX, MaxScrollRateY>},
        {328, SetValues<BgmLinkMoveX, BgmLinkMoveY, BgmLinkStart, BgmLinkEnd>},
        {329, SetValues<AngleLinked>},
        {330, SetReverse},
        {331, SetValues<TileX, TileY>},
        {332, SetButton},
        {334, SetAttribute},
        {353, SetStop},
        {354, SetValues<OriginX, OriginY>},
        {355, SetValues<CenterX, CenterY>},
        {356, SetValues<PivotX, PivotY>},
        {357, SetAnime},
        {358, GetRecorded<AnimeNumber>},
        {359, GetRecorded<X>},
        {360, GetRecorded<Y>},
        {361, AskPlace<&CObject::GetX>},
        {362, AskPlace<&CObject::GetY>},
        {363, Ask<GetOriginX>},
        {364, Ask<GetOriginY>},
        {365, Ask<&CObject::m_nWidth>},
        {366, Ask<&CObject::m_nHeight>},
        {367, IsObject},
        {368, FindFree},
        {369, HitTest},
    });
}
