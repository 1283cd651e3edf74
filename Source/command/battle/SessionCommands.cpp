/*
 * Opens and closes the battle mode for a script, starts and resets fights, and sets the switches,
 * teams, players, map and camera around them. StartBattleMode picks the game mode and can build
 * the battle mode; EndBattleMode releases it and returns to Story. The state lives in globals
 * shared with the rest of the battle. Several commands first test g_battleModeReady or the pointer
 * they work through, and do nothing while it is not set.
 */
#include "command/battle/BattleCommands.h"

#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleSetup.h"
#include "battle/mode/FightManager.h"
#include "battle/object/Phase.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/MapChange.h"
#include "battle/script/ScriptMeka.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Camera.h"
#include "battle/stage/DiraviGroups.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartyInBattle.h"
#include "challenge/floors/DiraviChallenge.h"
#include "command/battle/CommandTargets.h"
#include "engine/script/CommandTable.h"
#include "game/GameManager.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "game/party/PartyRoles.h"
#include "game/save/History.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/SystemData.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "waza/map/MapGroupManager.h"

using CBattleCommon::g_battleStatus;

namespace
{

// A game mode that leaves leader and partner as they are.
constexpr int kKeepPlayers = -99999;

void StartBattleMode(int gameMode, bool initialises)
{
    GetGameManager().CreateLoadingThread();
    // The switches are reset at the start, so values set in an earlier session do not carry over.
    g_scriptSwitches = {};
    g_gameMode = gameMode;
    if (gameMode == GameMode::Diravi)
    {
        // The storage is emptied before the challenge starts, so that nothing the challenge may
        // hand out is wiped along with the old items.
        GetItemStorage().Clear();
        StartDiraviChallenge(true);
    }
    // kKeepPlayers is still stored in g_gameMode above, so it lasts beyond this call: comparisons
    // with Diravi fail until EndBattleMode sets Story.
    if (gameMode != kKeepPlayers)
        PlayAsParty();
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
        g_battleStatus.ClearAssignment(heroine);
    CBattleCommon::ResetWeaponLevels();
    // Without `initialises` the call ends with the party's data reset. Otherwise the battle mode
    // is initialised first and the script's manager is created on top of it.
    if (!initialises)
        return;
    InitBattleMode();
    CreateBattleManager(BattleMode::Script, -1);
}

void EndBattleMode()
{
    // The mode is tested before it is overwritten below, because the Diravi cleanup depends on it.
    if (g_gameMode == GameMode::Diravi)
    {
        ReleaseDiraviWazaGroups();
        GetItemStorage().Clear();
    }
    g_gameMode = GameMode::Story;
    ReleaseBattleMode();
    OnPlayersGone();
}

// A fight that is lost can be tried again from here.
void SetBattleMode(int mode, int argument)
{
    if (!g_battleModeReady)
        return;
    // The snapshot comes before BeginBattle so that it holds the state from before the fight.
    // Modes other than these two start without one.
    if (mode == BattleMode::Adventure || mode == BattleMode::FieldMap)
        TakeBattleSessionSnapshot(mode, argument);
    BeginBattle(mode, argument);
}

void StandDown(CMeka& unit)
{
    unit.Reset();
    unit.SetControlType(ControlType::Computer);
    unit.GetPhase().SetPhase(Phase::Normal);
    // The pending command runs after the unit is reset, under computer control and in the Normal
    // phase. The refresh and the sprite update are needed only if it reports that something was
    // done.
    if (!unit.ExecPendingCommand())
        return;
    unit.Refresh();
    unit.UpdateSpriteFrame();
}

void ResetBattle(bool equipsAnew)
{
    if (!g_battleModeReady)
        return;
    // `equipsAnew` is part of the loop condition, so false skips the weapons altogether.
    for (int player = 0; equipsAnew && player < kPlayerCount; ++player)
        CBattleCommon::RenewWeapon(player, true);
    // Units are stood down while the battle still exists; objects, temporary records and the
    // battle itself go afterwards. As in EndBattleMode, OnPlayersGone comes after the release.
    for (CMeka& unit : GetUnits())
        StandDown(unit);
    CBattleCommon::DeleteFightObjects();
    DeleteTemporaryUnitRecords();
    ReleaseBattle();
    OnPlayersGone();

    // Zoom, shake and afterimage are set apart from the battle objects deleted above, so they are
    // put back one by one. The zoom centre is the middle of the base screen: 640, 360 for a size
    // of 1280 by 720.
    GetScreenEffects().SetScreenZoom(0, 256, 256, g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2);
    SetShakeLevel(0);
    SetBattleAfterimageLevel(256);
    SetBattleAfterimageZoom(0);
    SetBattleAfterimageAngle(0);
    g_battleScene.isScrollFree = false;
}

void MakeManager(int mode, int argument)
{
    CreateBattleManager(mode, argument);
}

void SetSlowMotion(int frames, int from, int to, int rampFrames)
{
    if (!m_lpScreenSpeed)
        return;
    // kKeepValue as `from` starts at the script channel's present value, so a change that begins
    // during another one does not jump. As `rampFrames` it leaves the slow frames untouched.
    const int start = from == kKeepValue ? m_lpScreenSpeed->GetChannelValue(SlowChannel::Script) : from;
    m_lpScreenSpeed->SetChannel(SlowChannel::Script, frames, start, to);
    if (rampFrames != kKeepValue)
        m_lpScreenSpeed->SetSlowFrames(rampFrames);
}

void ResetScreenShake()
{
    CBattleCommon::StartScreenShake(0, ShakeType::Random, 0, 0);
}

// The member pointer fixes the field at compile time, so one body serves several switches. A value
// that arrives before the battle mode is ready is dropped, not remembered.
template <int BattleScriptSwitches::*Switch>
void SetSwitch(int value)
{
    if (g_battleModeReady)
        g_scriptSwitches.*Switch = value;
}

void SetScriptEventSwitch(bool isOn)
{
    // The gauge and the HUD are told whenever a player unit exists; the switch itself still
    // depends on the readiness test in SetSwitch. The gauge is refreshed before the HUD hears of
    // the fight.
    if (CMeka* const player = GetPlayerUnit())
    {
        if (isOn)
            player->RefreshGauge();
        GetBattleHud().OnScriptFight(*player, isOn);
    }
    SetSwitch<&BattleScriptSwitches::event>(isOn);
}

void SetBattleEndFlags(bool isEndRequested, bool isTimeUp)
{
    g_battleMenuEndFlags = {isEndRequested, isTimeUp};
}

void ChangeLeaderChar(int charNo)
{
    CBattleCommon::SetLeaderCharacter(CBattleCommon::ResolveCharNo(charNo));
}

// The table wraps this in lambdas because the argument types are left open here and a command
// needs a fixed signature.
template <auto Operation, class... Arguments>
void ChangeTeams(Arguments... arguments)
{
    if (m_lpTeam)
        (*m_lpTeam.*Operation)(arguments...);
}

void LoadBattleMap(int map, int range, int showsLoading)
{
    // Projectiles and effects are removed while the old map is still in place, so none of them is
    // carried into the new one.
    CBattleCommon::DeleteProjectilesAndEffects();
    ChangeMap(map, {.range = range, .showsLoading = showsLoading != 0});
}

void ReleaseBattleMap()
{
    ReleaseMapAnvelt();
    CBattleCommon::DeleteProjectilesAndEffects();
}

void LockCamera(int id)
{
    // A negative id unlocks the camera by locking it to null. An id of 0 or more that no script
    // unit has leaves the present lock alone, instead of unlocking by mistake.
    const CScriptMeka* const unit = id < 0 ? nullptr : FindScriptUnit(id);
    if (m_opCamera && (id < 0 || unit))
        m_opCamera->LockObject(unit ? unit->GetObject() : nullptr);
}

void ResetMapObjects()
{
    // The present map objects go first; otherwise the new set would stand beside the old one.
    CBattleCommon::DeleteObjectsOfType(static_cast<int>(ObjectType::MapObject));
    CreateMapObjects();
}

template <bool IsOn>
void SetMapFlag()
{
    if (m_lpMapGroupManager)
        m_lpMapGroupManager->m_bMapFlag = IsOn;
}

void UpdateCamera()
{
    if (m_opCamera)
        m_opCamera->UpdateNow();
}

} // namespace

void AddBattleSessionCommands()
{
    // The lambdas fill in fixed arguments or the global object, so the script passes just the
    // rest: 490 and 493 both reach ChooseForBattle, as player 0 and player 1.
    AddCommands({
        {469, StartBattleMode},
        {470, EndBattleMode},
        {471, SetBattleMode},
        {472, ResetBattle},
        {473, ReleaseBattle},
        {478, SetGameLevel},
        {479, GetGameLevel},
        {480, MakeManager},
        {481, SetSlowMotion},
        {482, ResetScreenShake},
        {483, SetSwitch<&BattleScriptSwitches::contact>},
        {484, SetScriptEventSwitch},
        {485, SetSwitch<&BattleScriptSwitches::armour>},
        {486, SetBattleEndFlags},
        {487, +[](int slot) { ChangeTeams<&CTeam::ClearSlot>(slot); }},
        {488, +[] { CBattleCommon::DeleteUnitRecord(nullptr); }},
        {489, FlushBattleLoaders},
        {490, +[](int charNo) { ChooseForBattle(0, charNo); }},
        {491, +[] { return g_leaderCharNo; }},
        {492, ChangeLeaderChar},
        {493, +[](int charNo) { ChooseForBattle(1, charNo); }},
        {494, +[] { return g_partnerCharNo; }},
        {495, +[](int heroine, int level, bool reset) { g_battleStatus.SetHeroineLevel(heroine, level, reset); }},
        {496, +[] { ApplyToUnit(nullptr); }},
        {497, +[](int heroine) { g_battleStatus.SaveAssignments(heroine); }},
        {498, +[](int heroine) { g_battleStatus.RestoreAssignments(heroine); }},
        {501, +[](int heroine, int amount) { g_battleStatus.AddGauge(heroine, amount); }},
        {502, +[](int side) { ChangeTeams<&CTeam::AddSlot>(side); }},
        {503, +[] { ChangeTeams<&CTeam::RemoveAllSlots>(); }},
        {504, LoadBattleMap},
        {505, ReleaseBattleMap},
        {506, LockCamera},
        {507, ResetMapObjects},
        {508, SetMapFlag<true>},
        {509, SetMapFlag<false>},
        {511, SetBattleViewRect},
        {512, GetFloorHeight},
        {514, UpdateCamera},
    });
}
