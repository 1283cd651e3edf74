/*
 * Holds the story's state as one tree of maps. Stands, objects and object groups are keyed by
 * kind, plane and number, visuals and plane variables by plane alone. The getters create what they
 * miss, while the Has functions only look, so a question leaves no empty record behind.
 * ResetStateMap replaces the whole tree, so references from the getters must not be kept across
 * it.
 */
#include "state/StateMap.h"

#include "engine/platform/file/MapData.h"
#include "state/StateKeys.h"
#include "state/SystemData.h"

#include <algorithm>
#include <ranges>
#include <utility>

CMapData g_stateMap;

namespace
{

// Each operator[] inserts an empty map for a missing key, so after this call HasRecord answers
// true even if nothing was written.
CMapData& Record(const char* kind, int plane, int number)
{
    return g_stateMap.m_mapChild[kind].m_mapChild[std::to_string(plane)].m_mapChild[std::to_string(number)];
}

// `number` is the key right below the kind: the plane for visuals, stands and objects, the
// object's own number for call objects.
const CMapData* FindRecord(const char* kind, int number)
{
    const CMapData* records = g_stateMap.FindChild(kind);
    return records ? records->FindChild(std::to_string(number)) : nullptr;
}

bool HasRecord(const char* kind, int plane, int number)
{
    const CMapData* records = FindRecord(kind, plane);
    return records && records->FindChild(std::to_string(number));
}

} // namespace

int GetCurrentPlane()
{
    return g_stateMap.GetInt(key::CurrentPlane);
}

CMapData& GetPlaneVisualMap()
{
    return g_stateMap.m_mapChild[key::Visuals].m_mapChild[std::to_string(GetCurrentPlane())];
}

CMapData& GetPlaneVariables(int plane)
{
    return g_stateMap.m_mapChild[key::Planes].m_mapChild[std::to_string(plane)];
}

CMapData& GetCurrentPlaneVariables()
{
    return GetPlaneVariables(GetCurrentPlane());
}

CMapData& GetStandMap(int plane, int position)
{
    return Record(key::Stands, plane, position);
}

CMapData& GetObjectMap(int plane, int number)
{
    return Record(key::Objects, plane, number);
}

CMapData& GetObjectGroupMap(int plane, int number)
{
    return Record(key::ObjectGroups, plane, number);
}

// A zoom or a question without a picture leaves a record, too. Only a picture has a filter.
bool HasVisualCg(int plane)
{
    const CMapData* record = FindRecord(key::Visuals, plane);
    // The key's presence counts, not its value: a filter of 0 is still a picture.
    return record && record->m_mapInt.contains(key::Filter);
}

bool HasStand(int plane, int position)
{
    return HasRecord(key::Stands, plane, position);
}

bool HasObject(int plane, int number)
{
    return HasRecord(key::Objects, plane, number);
}

bool HasObjectGroup(int plane, int number)
{
    return HasRecord(key::ObjectGroups, plane, number);
}

bool HasCallObject(int number)
{
    return FindRecord(key::CallObjects, number);
}

bool IsChoiceDisabled(int index)
{
    const CMapData* const flags = g_stateMap.FindChild(key::ChoicesDisabled);
    return flags && flags->GetInt(std::to_string(index));
}

// With texts 0 and 2 offered, disabling only 0 gives false, disabling both gives true. A
// cancelable choice can be refused only while MenuShown is 0.
bool IsChoiceWithoutAnswer()
{
    const CMapData* const choices = g_stateMap.FindChild(key::Choices);
    const bool canRefuse = g_stateMap.GetInt(key::ChoiceCancelable) && !g_stateMap.GetInt(key::MenuShown);
    if (!choices || canRefuse || g_stateMap.GetInt(key::ChoiceTimeLimit) > 0)
        return false;
    const auto isOffered = [&](int index) { return choices->m_mapString.contains(std::to_string(index)); };
    auto offered = std::views::iota(0, kMaxChoices) | std::views::filter(isOffered);
    // all_of is true for an empty range, so a menu without texts is ruled out first.
    return !offered.empty() && std::ranges::all_of(offered, IsChoiceDisabled);
}

int GetScriptFlag(int number)
{
    const CMapData* flags = g_stateMap.FindChild(key::Flags);
    return flags ? flags->GetInt(std::to_string(number)) : 0;
}

void SetScriptFlag(int number, int value)
{
    g_stateMap.m_mapChild[key::Flags].m_mapInt[std::to_string(number)] = value;
}

void ResetStateMap()
{
    // Built beside the old map, which is still read for the values that carry over.
    CMapData fresh;
    for (const char* name :
         {key::Bank, key::ScriptLabel, key::ScriptLine, key::ScriptPosition, key::QuickJumpId, key::QuickJumpCounter})
    {
        if (const auto value = g_stateMap.m_mapInt.find(name); value != g_stateMap.m_mapInt.end())
            fresh.m_mapInt.insert(*value);
    }
    for (const char* name : {key::ScriptFileName, key::SystemFileName})
    {
        if (const auto text = g_stateMap.m_mapString.find(name); text != g_stateMap.m_mapString.end())
            fresh.m_mapString.insert(*text);
    }

    // The centres come from g_systemData, which has to be filled before: a width of 1280 gives a
    // CenterX of 640.
    const std::pair<const char*, int> initial[] = {
        {key::CurrentPlane, 0},
        {key::BgmNumber, -1},
        {key::VoiceVolume, 100},
        {key::ZoomX, 256},
        {key::ZoomY, 256},
        {key::ViewZoom, 256},
        {key::AfterimageLevel, 256},
        {key::CenterX, g_nBaseScreenWidth / 2},
        {key::CenterY, g_nBaseScreenHeight / 2},
        {key::ViewCenterX, g_nBaseScreenWidth / 2},
        {key::ViewCenterY, g_nBaseScreenHeight / 2},
        {key::EventNumber, -1},
        {key::Character, -1},
        {key::Expression, -1},
    };
    for (const auto& [name, value] : initial)
        fresh.m_mapInt[name] = value;
    // A label carried over from the old map stays; without this entry a missing one would read as
    // 0, not -1.
    fresh.m_mapInt.try_emplace(key::ScriptLabel, -1);
    fresh.m_mapChild[key::Planes].m_mapChild["0"].m_mapInt[key::Shown] = 1;

    g_stateMap = std::move(fresh);
}
