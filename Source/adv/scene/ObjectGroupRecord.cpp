/*
 * Turns the settings of object groups into records and back. One table, kSettings, serves both
 * ways: RecordGroupSetting() converts a command's values and files them under the row's keys, and
 * ApplyGroupSettings() reads those keys and calls the row's setter. MakeObjectGroup() builds a
 * group from its record on the current plane, and RestoreObjectGroup() also gives it its draw
 * mode. HasGroupWaitEnded() tells a waiting script when the fades are over.
 */
#include "adv/scene/ObjectGroupRecord.h"

#include "adv/scene/PlaneObjects.h"
#include "adv/scene/ScriptObjectGroup.h"
#include "adv/scene/action/ActionCommands.h"
#include "adv/scene/action/ActionRecord.h"
#include "engine/platform/file/MapData.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <cassert>

namespace
{

using Group = CScriptObjectGroup;
using Values = std::array<int, 4>;
using enum ActionUnit;
using namespace key;

constexpr int kRestoreFadeTime = 30;

// All keys of a row stand in the record together.
struct Setting
{
    int command;
    // Rows with fewer than four values leave the rest with a null key, which marks the end when a
    // record is read.
    std::array<ActionValue, 4> values; // in the order of the command
    void (*apply)(Group& group, const Values& v);
};

// In the order in which a record is put onto a group.
const Setting kSettings[] = {
    {353, {{{Stopped}}}, [](Group& group, const Values& v) { group.SetStop(v[0]); }},
    {382, {{{AngleLinked}}}, [](Group& group, const Values& v) { group.m_bAngleLinked = v[0]; }},
    {372,
     {{{MinInterval, Hundredths}, {MaxInterval, Hundredths}}},
     [](Group& group, const Values& v) {
         group.SetAppearInterval({v[0], v[1]});
     }},
    {373,
     {{{ClipLeft}, {ClipTop}, {ClipRight}, {ClipBottom}}},
     [](Group& group, const Values& v) {
         group.SetClipRect({v[0], v[1], v[2], v[3]});
     }},
    {374,
     {{{MinAppearX}, {MinAppearY}, {MaxAppearX}, {MaxAppearY}}},
     [](Group& group, const Values& v) {
         // The command gives both minima and then both maxima, while the setter takes a range per
         // axis: 10, 20, 110, 220 becomes x 10 to 110 and y 20 to 220.
         group.SetAppearArea({v[0], v[2]}, {v[1], v[3]});
     }},
    {377,
     {{{MinZoomX, Percent}, {MaxZoomX, Percent}, {MinZoomY, Percent}, {MaxZoomY, Percent}}},
     [](Group& group, const Values& v) {
         group.SetZoomRange({v[0], v[1]}, {v[2], v[3]});
     }},
    {378,
     {{{MinAngle, Degrees}, {MaxAngle, Degrees}}},
     [](Group& group, const Values& v) {
         group.SetRotateRange({v[0], v[1]});
     }},
    {375,
     {{{MinSpeedX, Percent}, {MaxSpeedX, Percent}, {MinSpeedY, Percent}, {MaxSpeedY, Percent}}},
     [](Group& group, const Values& v) {
         group.SetSpeedRange({v[0], v[1]}, {v[2], v[3]});
     }},
    {376,
     {{{MinSpeed, Percent}, {MaxSpeed, Percent}, {MinMoveAngle, Degrees}, {MaxMoveAngle, Degrees}}},
     [](Group& group, const Values& v) {
         group.SetVectorRange({v[0], v[1]}, {v[2], v[3]});
     }},
    {379,
     {{{MinRotateSpeed, CentiDegrees}, {MaxRotateSpeed, CentiDegrees}}},
     [](Group& group, const Values& v) {
         group.SetRotateSpeedRange({v[0], v[1]});
     }},
    {380,
     {{{ShakeType}, {ShakeValue}, {ShakePeriod}}},
     [](Group& group, const Values& v) { group.SetShake(v[0], v[1], v[2]); }},
};

} // namespace

// Null both for a number without an entry and for an entry whose pointer is empty. Uses find() so
// that asking does not add an entry.
CScriptObjectGroup* FindObjectGroup(int number)
{
    const auto& groups = GetCurrentPlaneObjects().groups;
    const auto found = groups.find(number);
    return found != groups.end() ? found->second.Get() : nullptr;
}

// The command must have a row in kSettings, and there must be no more values than that row has
// keys, since each value is stored under the key at its position.
CMapData RecordGroupSetting(int command, std::span<const int> values)
{
    const Setting* const setting = std::ranges::find(kSettings, command, &Setting::command);
    assert(setting != std::end(kSettings));
    CMapData record;
    for (std::size_t i = 0; i < values.size(); ++i)
        record.m_mapInt[setting->values[i].key] = ConvertActionValue(setting->values[i].unit, values[i]);
    return record;
}

void ApplyGroupSettings(CScriptObjectGroup& group, const CMapData& values)
{
    for (const Setting& setting : kSettings)
    {
        // The first key stands for the whole row. A setting that was not recorded is skipped, so
        // the group keeps what it was constructed with instead of being set to zeros.
        if (!values.m_mapInt.contains(std::string_view(setting.values[0].key)))
            continue;
        Values read{};
        // Row 380 has three keys, so the loop stops after three and the fourth value stays 0.
        for (std::size_t i = 0; i < read.size() && setting.values[i].key; ++i)
            read[i] = values.GetInt(setting.values[i].key);
        setting.apply(group, read);
    }
}

CScriptObjectGroup& MakeObjectGroup(int number)
{
    const CMapData& record = GetObjectGroupMap(GetCurrentPlane(), number);
    // A reference to the place in the plane's groups, so the assignment below puts the new group
    // where the released one stood.
    TObjectPointer<Group>& group = GetCurrentPlaneObjects().groups[number];
    if (group)
        group->Release();
    // The file, the range of animes and the attribute are needed by the constructor; the rest of
    // the record follows through the table once the group exists.
    const Group::Range animes{record.GetInt(MinAnimeNumber), record.GetInt(MaxAnimeNumber)};
    group =
        RegisterObject(std::make_unique<Group>(number, record.GetString(FileName), animes, record.GetInt(Attribute)));
    ApplyGroupSettings(*group, record);
    return *group;
}

void RestoreObjectGroup(int number)
{
    const CMapData& record = GetObjectGroupMap(GetCurrentPlane(), number);
    // MakeObjectGroup() does not touch the draw mode, so it is set here, with a parameter of 256
    // where the record has none.
    MakeObjectGroup(number).SetDrawMode(kRestoreFadeTime, record.GetInt(key::DrawMode),
                                        record.GetInt(DrawParameter, 256));
}

bool HasGroupWaitEnded()
{
    // A wait of another kind is not held up by groups, so it counts as over.
    if (g_wait.kind != 0 && g_wait.kind != kGroupFadeWait)
        return true;
    // An id below 0 waits for every group of the plane; with id 3, a fading group 5 does not
    // matter. Without groups the wait is over at once.
    return std::ranges::none_of(GetCurrentPlaneObjects().groups, [](const auto& entry) {
        const auto& [number, group] = entry;
        return group && (g_wait.id < 0 || g_wait.id == number) && group->IsFading();
    });
}
