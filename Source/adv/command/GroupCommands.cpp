// Commands for the object groups of the current plane.

#include "adv/command/SceneCommands.h"

#include "adv/command/CommandShape.h"
#include "adv/command/PreloadCommands.h"
#include "adv/scene/ObjectGroupRecord.h"
#include "adv/scene/PlaneObjects.h"
#include "adv/scene/ScriptObjectGroup.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "ui/Units.h"

#include <algorithm>

namespace
{

// Null while the state is being replayed, too.
CScriptObjectGroup* FindGroupToChange(int number)
{
    return g_bStateReplay ? nullptr : FindObjectGroup(number);
}

// Assigning the whole record drops what was tuned for an earlier group of this number. The file
// name has to follow that assignment, which would wipe it, and MakeObjectGroup comes last because
// it is given nothing but the number.
void CreateObjectGroup(int number, std::string file, int firstAnime, int lastAnime, int attributes)
{
    using namespace key;
    CMapData& record = GetObjectGroupMap(GetCurrentPlane(), number);
    record = NameValues<Attribute, MinAnimeNumber, MaxAnimeNumber, MinZoomX, MaxZoomX, MinZoomY, MaxZoomY>(
        {attributes, firstAnime, lastAnime, 256, 256, 256, 256});
    record.m_mapString[FileName] = std::move(file);
    if (!g_bStateReplay)
        MakeObjectGroup(number);
}

// Below 0: all of the plane.
void DelObjectGroup(int number)
{
    RemovePlaneRecords(key::ObjectGroups, GetCurrentPlane(), number);
    if (g_bStateReplay)
        return;
    // An entry may hold no group, so each is tested before its release.
    for (const auto& [own, group] : GetCurrentPlaneObjects().groups)
        if (group && (number < 0 || own == number))
            group->Release();
}

// Also for a group that does not exist.
template <int Id, std::size_t Count>
void Tune(int number, std::array<int, Count> values)
{
    // The values become a small record of named settings. They are merged one by one, so other
    // settings of the group stay, and the live group receives just these and not its whole record.
    const CMapData setting = RecordGroupSetting(Id, values);
    for (const auto& [name, value] : setting.m_mapInt)
        GetObjectGroupMap(GetCurrentPlane(), number).m_mapInt[name] = value;
    if (CScriptObjectGroup* const group = FindGroupToChange(number))
        ApplyGroupSettings(*group, setting);
}

void SetObjectGroupShake(int number, int type, int amplitude, int period)
{
    // A period below 1 is raised before anything is stored, so the record and the live group
    // agree: 0 and -5 both become 1.
    Tune<380, 3>(number, {type, amplitude, std::max(period, 1)});
}

void SetObjectGroupRotateLink(int number, bool isOn)
{
    Tune<382, 1>(number, {isOn});
}

void SetObjectGroupDrawMode(int number, int time, int mode, int value, bool wait)
{
    // The time is not recorded, only the mode and value at the end of the change.
    CMapData& record = GetObjectGroupMap(GetCurrentPlane(), number);
    record.m_mapInt[key::DrawMode] = ToDrawMode(mode);
    record.m_mapInt[key::DrawParameter] = FromPercent(value);
    // In a replay this is null, so neither the change nor the wait below takes place, while the
    // record is already up to date.
    CScriptObjectGroup* const group = FindGroupToChange(number);
    if (!group)
        return;
    group->SetDrawMode(time, ToDrawMode(mode), FromPercent(value));
    if (wait)
        BeginWait(WaitWord::ScriptObjectGroup, kGroupFadeWait, number);
}

bool IsObjectGroup(int number)
{
    return HasObjectGroup(GetCurrentPlane(), number);
}

} // namespace

void AddGroupCommands()
{
    // The first number of Tune repeats the command's own, since RecordGroupSetting tells the
    // settings apart by it. The second says how many values follow the group's number: command 373
    // takes the group and four values.
    AddCommands({
        {370, CreateObjectGroup, preload::SpriteAnimes},
        {371, DelObjectGroup},
        {372, Tune<372, 2>},
        {373, Tune<373, 4>},
        {374, Tune<374, 4>},
        {375, Tune<375, 4>},
        {376, Tune<376, 4>},
        {377, Tune<377, 4>},
        {378, Tune<378, 2>},
        {379, Tune<379, 2>},
        {380, SetObjectGroupShake},
        {381, SetObjectGroupDrawMode},
        {382, SetObjectGroupRotateLink},
        {383, IsObjectGroup},
    });
}
