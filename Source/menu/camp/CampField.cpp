/*
 * Answers the camp's questions about the field map from its manager and its data, so that the camp
 * need not test for a missing map, and passes its commands on to them.
 */
#include "menu/camp/CampField.h"

#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/state/FieldMapData.h"
#include "game/party/BattleStatus.h"

using namespace fieldmap;

bool HasFieldMap()
{
    return GetShownMap() != nullptr;
}

bool IsOnGeneratedFloor()
{
    // A shown map is taken to imply a manager, which is not tested again.
    return HasFieldMap() && g_fieldMapManager->GetMapNo() == FieldMapNo::Random;
}

bool IsFieldAwaited()
{
    return g_fieldMapManager && g_fieldMapManager->HasTurn();
}

void TakeLocationFromField()
{
    if (HasFieldMap())
        CBattleCommon::g_battleStatus.fieldMap = g_fieldMapManager->GetMapNo();
}

bool IsOnSavePoint()
{
    return g_fieldMapManager && g_fieldMapManager->IsLeaderOnSavePoint();
}

bool CanEndExploration()
{
    // -1 means that no event is set for giving up.
    return IsFieldAwaited() && CFieldMapData::GetInstance().GetEventIdOfKind(EventKind::Quit) != -1;
}

void EndExploration()
{
    if (g_fieldMapManager)
        g_fieldMapManager->EndField(CFieldMapData::GetInstance().GetEventIdOfKind(EventKind::Quit));
}

void RefillTreasures()
{
    CFieldMapData::GetInstance().ClearTreasureStates();
}
