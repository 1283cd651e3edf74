/*
 * Lets scripts select, delete, show, hide and move planes. A plane has a record under key::Planes,
 * with its number as text for a key, and a live counterpart in g_objectManager. Selecting,
 * deleting and showing change the record first and return before the live part while
 * g_bStateReplay is set.
 */
#include "adv/command/SceneCommands.h"

#include "adv/scene/PlaneObjects.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenEffects.h"

#include <cstdlib>
#include <string>
#include <vector>

namespace
{

NameMap<CMapData>& GetPlaneRecords()
{
    return g_stateMap.m_mapChild[key::Planes].m_mapChild;
}

void RemoveRecords(const std::string& plane)
{
    // The plane's number is the key in all five kinds, so this drops its contents and its own
    // entry alike. A kind that has no records yet is passed over.
    for (const char* kind : {key::Visuals, key::Stands, key::Objects, key::ObjectGroups, key::Planes})
        if (CMapData* const records = g_stateMap.FindChild(kind))
            records->m_mapChild.erase(plane);
}

void SelectPlane(int plane)
{
    if (plane < 0)
        return;
    g_stateMap.m_mapInt[key::CurrentPlane] = plane;
    // An existing record is left as it is, so selecting a hidden plane again does not mark it as
    // shown. Only a new one starts with Shown at 1.
    if (const auto [record, isNew] = GetPlaneRecords().try_emplace(std::to_string(plane)); isNew)
        record->second.m_mapInt[key::Shown] = 1;
    if (!g_bStateReplay)
        g_objectManager->CreatePlane(plane);
}

void DeletePlane(int plane)
{
    // Plane 0 and the current plane are kept whatever the script asks, so the current plane cannot
    // vanish under it.
    if (plane == 0 || plane == GetCurrentPlane())
        return;
    RemoveRecords(std::to_string(plane));
    if (g_bStateReplay)
        return;
    g_screenEffectTracks.planes.erase(plane);
    ReleasePlaneObjects(plane);
    g_objectManager->DeletePlane(plane);
}

void DelPlane(int plane)
{
    if (plane >= 0)
    {
        DeletePlane(plane);
        return;
    }
    // All but plane 0, which is the current one from here on.
    g_stateMap.m_mapInt[key::CurrentPlane] = 0;
    // The numbers are collected first because DeletePlane erases from the very map this loop
    // walks.
    std::vector<int> planes;
    for (const auto& [number, record] : GetPlaneRecords())
        planes.push_back(std::atoi(number.c_str()));
    for (const int number : planes)
        DeletePlane(number);
}

void SetPlaneShown(int plane, bool isShown)
{
    const auto record = GetPlaneRecords().find(std::to_string(plane));
    // An unknown plane is ignored, and looking it up with find adds no record for it.
    if (record == GetPlaneRecords().end())
        return;
    record->second.m_mapInt[key::Shown] = isShown;
    if (g_bStateReplay)
        return;
    if (isShown)
        g_objectManager->ShowPlane(plane, false);
    else
        g_objectManager->HidePlane(plane, false);
}

void ShowPlane(int plane)
{
    SetPlaneShown(plane, true);
}

void HidePlane(int plane)
{
    SetPlaneShown(plane, false);
}

void WaitMovePlane()
{
    BeginWait(WaitWord::Effect, EffectWait::PlanePosition);
}

void MovePlane(int time, int x, int y, bool wait)
{
    GetScreenEffects().SetPlanePosition(time, x, y);
    // This is the same wait as command 392, so a script can also start the move without waiting
    // and wait for it later.
    if (wait)
        WaitMovePlane();
}

} // namespace

void AddPlaneCommands()
{
    AddCommands({
        {387, SelectPlane},
        {388, DelPlane},
        {389, ShowPlane},
        {390, HidePlane},
        {391, MovePlane},
        {392, WaitMovePlane},
        {393, GetCurrentPlane},
    });
}
