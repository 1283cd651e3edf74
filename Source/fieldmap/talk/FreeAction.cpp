/*
 * Runs a free walk: it gives the player's unit to the keys, then looks in each update for a talk
 * to start or a menu to open. The constructor sets up control, camera, keys and icons; EndBattle
 * takes back the control and the camera lock and creates a manager of script mode. Talk areas and
 * mobs come from the shared tables of MobTalk.
 */
#include "fieldmap/talk/FreeAction.h"

#include "adv/menu/MenuManager.h"
#include "adv/scene/message/Message.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/unit/Meka.h"
#include "engine/platform/file/MapData.h"
#include "fieldmap/talk/MobTalk.h"
#include "game/GameManager.h"
#include "game/HeldKeys.h"
#include "game/party/BattleStatus.h"
#include "game/save/SaveSlots.h"
#include "state/BattleScene.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

using CBattleCommon::g_battleStatus;

const BattleModeRow g_freeActionMode{
    BattleMode::FreeAction, [](int) -> std::unique_ptr<CBattleManager> { return std::make_unique<CFreeAction>(); }};

CFreeAction::CFreeAction()
{
    GetGameManager().SaveReadFlags();
    if (CMeka* player = GetPlayerUnit())
    {
        player->SetControlType(ControlType::Player);
        if (m_opCamera)
        {
            m_opCamera->LockObject(player);
            m_opCamera->UpdateNow();
        }
    }
    g_stateMap.m_mapInt[key::MenuShown] = 0;
    g_stateMap.m_mapInt[key::PanelsHidden] = 1;
    CBattleCommon::SetDefaultKeyMap(BattleMode::Script);
    StopAutoMode();
    StopSkipMode();
    g_battleStatus.freeAction = 1;
    // HideAllIcons closed the signs when the last talk began; this brings them back from the
    // stored kinds.
    GetFieldMobState().SetIconState(-1, 0);
    if (m_opMap)
        m_opMap->ResetLayerScroll();
    RequestScrollReset();
    RotateBackups();
}

void CFreeAction::Update()
{
    CBattleScript::Update();
    const CMeka* player = GetPlayerUnit();
    // While a script runs or the controller is in another state, neither a talk nor the menu may
    // start.
    if (g_nWaitWord != WaitWord::Stopped || g_nControllerState != ControllerState::Play || !player)
        return;
    if (StartsTalk(*player))
        EndBattle();
    else if (g_inputState.IsTriggered(InputBit::Cancel) || g_inputState.MiddleClick())
        CMenuManager::GetInstance().OpenOverGame(MenuType::Party);
}

bool CFreeAction::StartsTalk(const CMeka& player)
{
    // Tested before the delay, so an area starts its script at once; the delay holds back only
    // mobs.
    if (GetFieldTalkAreas().TryTalk(player.m_nX))
        return true;
    if (m_nTalkDelay > 0)
    {
        // From 30, the first 30 calls that get here return false, and the 31st looks for a mob.
        --m_nTalkDelay;
        return false;
    }
    return GetFieldMobState().CheckTalk(player.m_nX, player.GetDirection() == kFaceLeft);
}

void CFreeAction::EndBattle()
{
    if (CMeka* player = GetPlayerUnit())
        player->SetControlType(ControlType::Computer);
    if (m_opCamera)
        m_opCamera->LockObject(nullptr);
    LockHeldKeys();
    g_stateMap.m_mapInt[key::MenuShown] = 1;
    // The lines after this touch only global state, no member of this object.
    CreateBattleManager(BattleMode::Script, -1);
    g_nWaitWord = WaitWord::Run;
    GetGameManager().SelectPlayState();
    // From now on the mobs' signs get alpha 0 in CMobTalkableIcon::Update.
    g_battleStatus.freeAction = 0;
}
