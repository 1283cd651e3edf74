/*
 * Connects the field with saving, loading and a new game. The save parts read and write the field
 * data, the talk areas and the mob talks, while the live manager is not saved itself. RebuildField
 * makes a new manager from the loaded data, puts leader and partner on the map and brings back the
 * overlay, then resumes a battle or the walk. ReleaseFieldScene takes manager and data down again.
 */
#include "fieldmap/manager/FieldScene.h"

#include "battle/rule/BattleRoster.h"
#include "battle/unit/Unit.h"
#include "engine/platform/file/MapData.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/overlay/MiniMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/talk/MobTalk.h"
#include "fieldmap/unit/Unit.h"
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
        // Save writes only CFieldMapData, so the states of the units on the map have to be put
        // there first.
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

namespace
{

// Earlier versions kept the recoverable hit points of who leads the walk only in her battle record.
void TakeRecoverableHp(const UnitStatusPointer& leader)
{
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    const ::CUnit* record = leader ? CBattleCommon::FindUnit(leader->m_nId) : nullptr;
    if (!record || !IsHeroine(leader->m_nEnemyNo))
        return;
    // A negative reserveHp marks the value as not recorded. Only then is it taken from the battle
    // record; currentHp is passed on as it is.
    if (const HeroineStatus& own = party.heroines[leader->m_nEnemyNo]; own.reserveHp < 0)
        party.SetHp(leader->m_nEnemyNo, own.currentHp, record->GetRecoverableHp());
}

constexpr key::Key kOverlay = "探索情報表示";

// Earlier versions did not record it.
Overlay FindOverlay()
{
    const bool isWalking = g_nWaitWord == WaitWord::Stopped;
    // A recorded value wins. Without one, a stopped wait word means walking and shows all, and
    // anything else shows nothing.
    return Overlay{g_stateMap.GetInt(kOverlay, static_cast<int>(isWalking ? Overlay::All : Overlay::None))};
}

void RestoreOverlay(CFieldMapManager& manager, Overlay shown)
{
    // MiniMap matches neither branch: the view is only centred and the value recorded again.
    if (shown == Overlay::All)
    {
        manager.ShowInfo();
        return;
    }
    if (shown == Overlay::None)
    {
        manager.PauseAfterTalk(); // the walk goes on when it is over
        if (manager.GetMiniMap())
            manager.GetMiniMap()->Hide();
    }
    if (const CUnit* leader = manager.GetLeader())
        leader->CenterView(0);
    RecordOverlay(shown);
}

} // namespace

void RecordOverlay(Overlay shown)
{
    g_stateMap.m_mapInt[kOverlay] = static_cast<int>(shown);
}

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
    // Cleared before the early return, so also when there is no field to rebuild.
    g_scriptLoadPending = false;
    const int mapNo = CBattleCommon::g_battleStatus.fieldMap;
    const CFieldMapData& data = CFieldMapData::GetInstance();
    // The camp at a place names its map before anybody is on it.
    if (!IsFixedMap(mapNo) || (g_campStarted && !data.FindPartyStatus(UnitKind::Leader)))
        return;

    const bool isFighting = g_stateMap.GetInt(key::BattleMode, BattleMode::Script) == BattleMode::FieldMap;
    // A battle on the field shows all, whatever was recorded.
    const Overlay overlay = isFighting ? Overlay::All : FindOverlay();
    // The action is IntoField only while the manager is made and the map loaded; the former one is
    // put back right after.
    const int formerAction = std::exchange(g_nCurrentAction, CurrentAction::IntoField);
    CFieldMapManager& manager = CreateFieldMapManager();
    manager.LoadMap(mapNo);
    g_nCurrentAction = formerAction;

    TakeRecoverableHp(data.FindPartyStatus(UnitKind::Leader));
    // Leader and partner come before the unit states and the overlay, since RestoreOverlay centres
    // the view through GetLeader.
    manager.SetPlayer(data.FindPartyStatus(UnitKind::Leader));
    manager.SetPartner(data.FindPartyStatus(UnitKind::Partner));
    manager.RestoreUnitStates();
    RestoreOverlay(manager, overlay);
    // In a talk neither branch applies, and the update is not restarted here.
    if (isFighting)
        manager.RebuildBattleList();
    else if (g_nWaitWord == WaitWord::Stopped)
        manager.RestartUpdate(false);
}

void FollowPlayers()
{
    if (!g_fieldMapManager)
        return;
    g_fieldMapManager->ChangeLeader();
    g_fieldMapManager->ChangePartner();
}

} // namespace fieldmap
