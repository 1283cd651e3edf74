/*
 * Exchanges the map that the battle is fought on. ChangeMap looks up the new map before it touches
 * the old one, then releases that, makes camera and map where they are missing, loads the assets
 * and places the objects. The manager's m_nCurrentMap ties the steps together: the release and
 * CreateMapObjects both work on the map it names, and -1 stands for none.
 */
#include "battle/rule/MapChange.h"

#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "battle/rule/MapObject.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "engine/platform/Trace.h"
#include "ui/ObjectManager.h"
#include "waza/map/MapGroupManager.h"

namespace
{

CMapGroup* FindMap(int map)
{
    return m_lpMapGroupManager ? m_lpMapGroupManager->Get(map) : nullptr;
}

CMapGroup* GetCurrentMap()
{
    return m_lpMapGroupManager ? FindMap(m_lpMapGroupManager->m_nCurrentMap) : nullptr;
}

// A placement becomes the map object that the table has for its number, else a decoration. Map objects take their
// ids from `nextId`.
void Populate(const CMapGroup& map, const CMapLayer& layer, const MapChange& wanted, int& nextId)
{
    for (const MapPlacement& placement : layer.GetPlacements())
    {
        // An entry below 0 means that the table has no map object for the number. The height
        // changes its sign for a map object, while a decoration gets the placement unchanged.
        const int entry = map.FindObjectEntry(placement.number);
        if (entry < 0 && wanted.withDecorations)
            CreateDecoration(layer, placement);
        else if (entry >= 0 && wanted.withMapObjects)
        {
            const MapObjectEntry& object = map.objects[entry];
            CreateMapObject(nextId++, entry, object.wazaGroup, object.wazaNo, placement.x, -placement.y, 0,
                            object.isMesh != 0);
        }
    }
}

void DeleteMapObjects()
{
    CBattleCommon::DeleteObjectsOfType(static_cast<int>(ObjectType::MapObject));
}

} // namespace

CMap* ChangeMap(int map, const MapChange& change)
{
    CMapGroup* group = FindMap(map);
    if (!group)
    {
        if (m_lpMapGroupManager)
            Trace("there is no battle map %d", map);
        return nullptr;
    }
    // The map and its decorations stay, and the wishes in `change` are not looked at.
    if (group == GetCurrentMap())
    {
        DeleteMapObjects();
        CreateMapObjects();
        return m_opMap.Get();
    }
    ReleaseMapAnvelt();
    if (!m_opCamera)
        m_opCamera = RegisterObject(std::make_unique<CCamera>());
    if (!m_opMap)
        RegisterObject(std::make_unique<CMap>(map, change.range, change.showsLoading));
    // Has to be set before CreateMapObjects, which fills whatever map is current.
    m_lpMapGroupManager->m_nCurrentMap = map;
    group->assets.Load();

    // Runs on across the layers, so that no two map objects of this map get the same id.
    int nextId = 0;
    if (change.withDecorations)
    {
        for (const auto& layer : m_opMap->GetLayers())
            Populate(*group, *layer, change, nextId);
    }
    else if (change.withMapObjects)
        CreateMapObjects();
    // Can only raise the flag; ReleaseMapAnvelt lowers it.
    m_lpMapGroupManager->m_bMapFlag |= change.setsMapFlag;
    return m_opMap.Get();
}

void ReleaseMapAnvelt()
{
    if (!GetCurrentMap())
        return;
    for (CBattleObject& decoration : GetObjectsOfType(ObjectType::Scenery))
        decoration.Release();
    DeleteMapObjects();
    if (m_opMap)
        m_opMap->Release();
    m_lpMapGroupManager->ReleaseAssets(m_lpMapGroupManager->m_nCurrentMap);
    m_lpMapGroupManager->m_bMapFlag = false;
    if (m_opCamera)
        m_opCamera->Release();
    // Comes last, since releasing the assets still needs the number.
    m_lpMapGroupManager->m_nCurrentMap = -1;
}

void CreateMapObjects()
{
    int nextId = 0;
    if (const CMapGroup* map = GetCurrentMap(); map && m_opMap)
        Populate(*map, *m_opMap, {.withDecorations = false}, nextId);
}
