/*
 * Keeps the live objects of each plane and releases them together. The records in the state map
 * are separate: releasing a plane here leaves them alone, and removing records releases no object.
 */
#include "adv/scene/PlaneObjects.h"

#include "engine/platform/file/MapData.h"
#include "state/GlobalState.h"
#include "state/StateMap.h"
#include "ui/Object.h"

std::map<int, PlaneObjects> g_planeObjects;
const GlobalState kState([] { g_planeObjects.clear(); });

namespace
{

template <class T>
void ReleaseAll(const std::map<int, TObjectPointer<T>>& objects)
{
    for (const auto& [number, object] : objects)
        if (const CObjectPointer& pointer = object)
            pointer->Release();
}

} // namespace

PlaneObjects& GetCurrentPlaneObjects()
{
    // Makes an empty entry for a plane that has none yet, so asking is enough to add the plane to
    // the map.
    return g_planeObjects[GetCurrentPlane()];
}

void RemovePlaneRecords(const char* kind, int plane, int number)
{
    CMapData* const planes = g_stateMap.FindChild(kind);
    if (planes && number < 0)
        planes->m_mapChild.erase(std::to_string(plane));
    else if (CMapData* const records = planes ? planes->FindChild(std::to_string(plane)) : nullptr)
        records->m_mapChild.erase(std::to_string(number));
}

void ReleasePlaneObjects(int plane)
{
    // The entry leaves the map before its objects are released, so the map no longer lists them
    // while they go.
    const auto entry = g_planeObjects.extract(plane);
    if (entry.empty())
        return;
    if (const CObjectPointer& visual = entry.mapped().visual)
        visual->Release();
    ReleaseAll(entry.mapped().stands);
    ReleaseAll(entry.mapped().objects);
    ReleaseAll(entry.mapped().groups);
}
