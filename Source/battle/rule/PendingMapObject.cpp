/*
 * Makes no map objects: both creators return null, and loading one marks the file as failed.
 */
#include "battle/rule/MapObject.h"

#include "engine/platform/file/File.h"

CBattleObject* CreateDecoration(const CMapLayer&, const MapPlacement&)
{
    return nullptr;
}

CBattleObject* CreateMapObject(int, int, int, int, int, int, int, bool)
{
    return nullptr;
}

void LoadMapObject(CFile& file)
{
    file.SetFailed();
}
