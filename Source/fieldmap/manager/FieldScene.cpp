#include "fieldmap/manager/FieldScene.h"

#include "engine/platform/file/MapData.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/talk/MobTalk.h"
#include "game/SceneSteps.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <utility>

namespace fieldmap
{

const SavePart g_fieldPart = {
    "field",
    [] {
        if (g_fieldMapManager)
            g_fieldMapManager->StoreUnitStates();
    },
    [](CFile& file) { CFieldMapData::GetInstance().Save(file); },
    [](CFile& file) { return CFieldMapData::GetInstance().Load(file); },
    [] { CFieldMapData::GetInstance().ResetField(false); },
};

const SavePart g_talkAreasPart = {
    "talk areas",
    nullptr,
    [](CFile& file) { GetFieldTalkAreas().Save(file); },
    [](CFile& file) { return GetFieldTalkAreas().Load(file); },
    [] { GetFieldTalkAreas().Clear(); },
};

const SavePart g_mobTalksPart = {
    "talks",
    nullptr,
    [](CFile& file) { GetFieldMobState().Save(file); },
    [](CFile& file) { return GetFieldMobState().Load(file); },
    [] { GetFieldMobState().Clear(); },
};

void ReleaseFieldScene(const SceneReset& reset)
{
    if (!reset.releaseField)
        return;
    if (g_fieldMapManager)
        g_fieldMapManager->Release();
    CFieldMapData::GetInstance().ResetField(false);
    GetFieldMobState().Clear();
}

void RebuildField()
{
    g_scriptLoadPending = false;
    const int mapNo = CBattleCommon::g_battleStatus.fieldMap;
    const CFieldMapData& data = CFieldMapData::GetInstance();
    // The camp at a place names its map before anybody is on it.
    if (!IsFixedMap(mapNo) || (g_campStarted && !data.FindPartyStatus(UnitKind::Leader)))
        return;

    const int formerAction = std::exchange(g_nCurrentAction, CurrentAction::IntoField);
    CFieldMapManager& manager = CreateFieldMapManager();
    manager.LoadMap(mapNo);
    g_nCurrentAction = formerAction;

    manager.SetPlayer(data.FindPartyStatus(UnitKind::Leader));
    manager.SetPartner(data.FindPartyStatus(UnitKind::Partner));
    manager.RestoreUnitStates();
    manager.ShowInfo();
    if (g_stateMap.GetInt(key::BattleMode, BattleMode::Script) == BattleMode::FieldMap)
        manager.RebuildBattleList();
    else if (g_nWaitWord == WaitWord::Stopped)
        manager.RestartUpdate();
}

} // namespace fieldmap
