/*
 * Runs training fights and rebuilds them from scratch on request. EnterPractice creates the
 * manager or resumes it. Once no menu is open, Update takes up changes through SyncCharacters and
 * then reads the keys. Unit groups are held across runs and reloaded when the party or its
 * equipment has changed, while unit records last for one run: StartRun deletes the old ones before
 * it makes new ones. The hooks for guard, hit points and gauges read g_battleStatus at the moment
 * they are called, whereas the target's mode is applied at the start of a run.
 */
#include "battle/mode/Practice.h"

#include "adv/menu/MenuManager.h"
#include "adv/scene/CallObject.h"
#include "adv/scene/SceneSteps.h"
#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleSetup.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/MapChange.h"
#include "battle/script/AlgorithmCommands.h"
#include "battle/stage/BattleAssets.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/BattleSounds.h"
#include "battle/stage/Camera.h"
#include "battle/stage/DiraviGroups.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/UnitStatus.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/MapData.h"
#include "game/party/BattleStatus.h"
#include "game/party/PartyRoles.h"
#include "host/window/Input.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenEffects.h"
#include "ui/Transitions.h"
#include "ui/widgets/Notices.h"
#include "waza/unit/MekaGroup.h"
#include "waza/unit/MekaGroupManager.h"
#include "waza/unit/MekaLoader.h"

#include <algorithm>
#include <array>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kDefaultLeader = 28;
constexpr int kLookingLeft = 90;
constexpr int kLookingRight = 270;
constexpr int kHalfDistance = 50;   // between leader and target
constexpr int kPartnerStart = -500; // out of sight, from where she comes running
constexpr int kTargetPriority = -100;
constexpr int kTargetLevelGap = 30;
constexpr int kEndlessHp = 24000;
constexpr int kOpenWeakPoint = 9;
constexpr int kStock = 10000; // of the excite and force gauges
constexpr int kNoAlgorithm = -999;
constexpr int kFadeFrames = 20;

bool IsTarget(const CMeka& unit)
{
    return unit.m_nControlType == ControlType::Computer;
}

bool IsGuardFull(const CMeka& unit)
{
    return IsTarget(unit) && g_battleStatus.practiceCpuGuard != PracticeGuard::Normal;
}

// Fills a record before its live unit loads its status; the overload below fills a unit that is
// already fighting.
void Refill(CUnit& record)
{
    record.SetHp(record.GetMaxHp());
    record.SetRecoverableHp(0);
}

void Refill(CMeka& unit)
{
    unit.SetHp(unit.m_combat.maxHp, true);
    unit.GetRecord().SetRecoverableHp(0);
}

int GetStartX()
{
    if (!m_opMap)
        return 0;
    return m_opMap->GetSurvivalPoints().empty() ? m_opMap->m_nWidth / 2 : m_opMap->GetSurvivalPoints().front().x;
}

// ApplyCpuMode clears the target's algorithms before this, so that the steps added here are the
// ones that start at 0.
void KeepJumping(CMeka& unit)
{
    BuildAlgorithm(unit.AddAlgorithm(), AlgorithmCommand::WaitIdle, std::array{0});
    BuildAlgorithm(unit.AddAlgorithm(), AlgorithmCommand::Jump, std::array{20, -999, -999, 0, 0});
    BuildAlgorithm(unit.AddAlgorithm(), AlgorithmCommand::Loop, std::array{0, -1});
    unit.StartAlgorithm(0);
}

} // namespace

const BattleModeRow g_practiceMode{
    BattleMode::Practice, [](int) -> std::unique_ptr<CBattleManager> { return std::make_unique<CPractice>(); }};

void CPractice::HeldGroup::Hold(int group, const MekaAssets& wanted)
{
    // From here on this object describes the new group, and former alone knows what the old one
    // was loaded with. If the leader changes from 28 to 30, group 30 is loaded first and former
    // then releases 28.
    HeldGroup former = std::exchange(*this, {group, wanted, TakeLoadout()});
    // A number without a group is recorded all the same, so HasPartyChanged does not report it
    // again in the next frame.
    if (CMekaGroup* found = FindMekaGroup(number))
    {
        m_lpMekaLoader->WaitLoaded(number);
        found->LoadAll(assets, loadout);
    }
    former.Release();
}

void CPractice::HeldGroup::Release()
{
    // The number is -1 afterwards and thus differs from the chosen leader, which makes
    // SyncCharacters load the groups again after ReleasePracticeAssets.
    if (CMekaGroup* found = FindMekaGroup(std::exchange(number, -1)))
        found->ReleaseAll(assets, loadout);
}

// The scene is copied in the initializer list, before the body changes MenuShown and the map.
// RecordScene and EndPractice depend on it holding the values from before.
CPractice::CPractice() : m_scene(g_stateMap)
{
    PutPicturesAway();
    g_stateMap.m_mapInt[key::MenuShown] = 0;
    g_cpuMoveEnabled = g_cpuAttackEnabled = false;
    if (g_leaderCharNo < 0)
        ChooseForBattle(0, kDefaultLeader);
    // The map has to be there before StartRun, which places the units by its survival points or
    // width. If the chosen map cannot be had, map 0 takes its place.
    if (!ChangeMap(g_battleStatus.practiceMap, {.showsLoading = true, .setsMapFlag = true}))
        ChangeMap(0, {.showsLoading = true, .setsMapFlag = true});
    ChooseStatisticsTarget(PartyConfig::Practice);
    LoadGroups();
    StartRun();
    if (m_opMap)
        m_opMap->ResetLayerScroll();
}

void CPractice::Release()
{
    // A second call would write the old snapshot over a state map that may have moved on since.
    if (IsReleased())
        return;
    TakeWayBackAway();
    ReleasePracticeAssets();
    ReleaseMapAnvelt();
    g_bAutoPlay = false;
    RecordScene();
    g_restsCallObjects = false;
    CBattleManager::Release();
}

// Puts back the screen effect records and MenuShown; the rest of the running state map is left as
// it is.
void CPractice::RecordScene() const
{
    GetScreenEffects().CopyRecords(m_scene);
    g_stateMap.m_mapInt[key::MenuShown] = m_scene.GetInt(key::MenuShown);
}

void CPractice::ReleasePracticeAssets()
{
    GetBattleHud().ShowPracticeMenu(false);
    // The units go before the groups whose assets they use.
    DeleteRunRecords();
    ClearBattleScreen(true);
    ReleaseDiraviUnitGroup();
    for (HeldGroup* group : {&m_partner, &m_leader, &m_targetGroup})
        group->Release();
    m_restartRequest = true;
}

// The snapshot behind a menu keeps it from running.
void CPractice::Update()
{
    CBattleManager::Update();
    // Changes made in a menu wait here and are taken up in the first frame of play after it.
    // SyncCharacters comes before TakeInput, so a key acts on the new run.
    if (g_bMenuOpen || !(g_nControllerState & ControllerState::Play))
        return;
    g_stateMap.m_mapInt[key::MenuShown] = 0; // a save has recorded the scene
    TakeWayBackAway();
    SyncCharacters();
    TakeInput();
}

// At most one of these happens in a frame, and a restart wins over the menus.
void CPractice::TakeInput()
{
    const InputState& input = g_inputState;
    if (input.IsKeyPressed(host::key::F6))
        StartRun();
    else if (input.IsKeyPressed(host::key::Escape) || input.MiddleClick() || input.IsTriggered(InputBit::Pause))
        OpenMenu(MenuType::Party);
    else if (input.IsKeyPressed(host::key::F5))
        OpenMenu(MenuType::Weapon);
}

void CPractice::OpenMenu(int type)
{
    // Set only for the weapon menu; SyncCharacters clears it again when play goes on.
    g_bAutoPlay = type == MenuType::Weapon;
    CMenuManager::GetInstance().OpenMenu(type, -1);
}

void CPractice::TellWayBack(int menu)
{
    // The old notice goes even when the new menu gets none, since one flag can stand for one
    // notice only.
    TakeWayBackAway();
    if (menu != MenuType::Party && menu != MenuType::Weapon)
        return; // back leads to the party menu
    // In the party menu g_campStarted decides what going back means: it continues the training in
    // a camp and ends it otherwise.
    ShowInfoMessage(menu == MenuType::Weapon ? "ここを閉じると、トレーニングを続けます"
                    : g_campStarted          ? "「前の画面へ」で続け、「次へ」で準備を終えます"
                                             : "「前の画面へ」で、トレーニングを終わります",
                    Notice::Lasting);
    m_bTellsWayBack = true;
}

void CPractice::TakeWayBackAway()
{
    // The flag limits this to a notice put up by TellWayBack, so Update can call it in each frame
    // of play without closing others.
    if (std::exchange(m_bTellsWayBack, false))
        CloseInfoMessage();
}

// Compares with what LoadGroups has recorded, so it turns false once that has run. Several
// equipment changes in one menu visit lead to a single reload.
bool CPractice::HasPartyChanged() const
{
    return m_leader.number != g_leaderCharNo || m_partner.number != g_partnerCharNo ||
           m_seenEquipment != g_battleStatus.equipmentChanges;
}

void CPractice::SyncCharacters()
{
    g_bAutoPlay = false;
    if (HasPartyChanged())
    {
        // The units must be gone before LoadGroups, as Hold may release the group that they were
        // made from.
        DeleteRunRecords();
        ClearBattleScreen(true);
        LoadGroups();
        m_restartRequest = true;
    }
    // A changed party and a request from outside share this one restart; with neither, the run
    // goes on where it stood.
    if (m_restartRequest)
        StartRun();
}

void CPractice::LoadGroups()
{
    // Hold takes the loadout with TakeLoadout, so the equipment sets have to be applied before it.
    for (int player = 0; player < kPlayerCount; ++player)
        CBattleCommon::ApplyEquipmentSet(player);
    m_seenEquipment = g_battleStatus.equipmentChanges;

    // A target that stands still or only jumps gets its motions without the extras.
    const bool isTargetActive = g_battleStatus.practiceCpuMode == PracticeCpu::Moving ||
                                g_battleStatus.practiceCpuMode == PracticeCpu::Attacking;
    const int extras = isTargetActive ? MekaAssets::kFirst : MekaAssets::kNone;
    m_leader.Hold(g_leaderCharNo, {MekaAssets::kAllMotions, MekaAssets::kFirst, MekaAssets::kEquipment});
    m_partner.Hold(g_partnerCharNo, {MekaAssets::kAllMotions, MekaAssets::kFirst, MekaAssets::kAsPartner});
    m_targetGroup.Hold(g_battleStatus.practiceTarget, {MekaAssets::kAllMotions, extras, extras});
}

void CPractice::DeleteRunRecords()
{
    // The list is already empty when the first record is deleted, and handles that test false are
    // skipped.
    for (const UnitHandle& record : std::exchange(m_runRecords, {}))
        if (record)
            record->Delete();
}

void CPractice::StartRun()
{
    m_restartRequest = false;
    DeleteRunRecords();
    ClearBattleScreen(true);
    ClearSeRequests();
    CBattleSE::ReleaseAll();
    CreateMapObjects();
    g_battleStatus.practiceTension = GetGameLevel();

    // With a start x of 600 the leader stands at 550 and the target at 650, while the partner
    // starts at -500 in both x and z. The players come first because the target's level is taken
    // from the player's unit.
    CMeka* leader = PutPlayer(0, GetStartX() - kHalfDistance, GetFloorHeight(), 0);
    CMeka* partner = PutPlayer(1, kPartnerStart, 0, kPartnerStart);
    PutTarget(GetStartX() + kHalfDistance);
    for (CMeka* player : {leader, partner})
        if (player && m_target)
            LockUnitOn(*player, m_target.Get());
    if (m_target)
        LockUnitOn(*m_target, leader);
    // This goes to all units on the field, so the target gets it as well.
    if (g_battleStatus.practiceForceStart)
        for (CMeka& unit : GetUnits())
            unit.AddForce(kStock, false);
    if (leader && leader->m_model.unit)
        LoadDiraviUnitGroup(leader->m_model.unit->GetFileName());

    ResetBattle();
    if (m_target)
        GetBattleHud().OnFirstTarget(*m_target);
    PlayBattleStartVoices();
    if (m_opCamera)
        m_opCamera->UpdateNow();
    ApplyCpuMode();
    GetBattleHud().ShowPracticeMenu(true);
}

CMeka* CPractice::PutPlayer(int player, int x, int y, int z)
{
    const bool isLeader = player == 0;
    const int charNo = CBattleCommon::GetPlayerCharNo(player);
    if (charNo < 0)
        return nullptr;
    CUnit* record = CBattleCommon::CreateUnitRecord(isLeader ? kLeaderUnitId : kPartnerUnitId, Side::Player, player,
                                                    charNo, CUnit::kRelativeTension);
    // Listed before the live unit is made, so that DeleteRunRecords also finds the record if that
    // fails.
    m_runRecords.push_back(record);
    CMeka* unit = record->CreateLiveUnit(x, y, z, kLookingRight);
    if (!unit)
        return nullptr;
    isLeader ? record->ApplyAsLeader(0) : record->ApplyAsPartner(0);
    // The role is applied first, so that the hit points are filled to the maximum that holds with
    // it.
    Refill(*record);
    unit->LoadUnitStatus();
    unit->SelectWazaInfo(1);
    unit->UpdateDrawPriority();
    if (isLeader && record->GetQvGaugeCount() > 0)
        record->SetForce(kStock);
    return unit;
}

void CPractice::PutTarget(int x)
{
    m_target = CBattleCommon::CreateUnitRecordAt(Side::Enemy, -1, g_battleStatus.practiceTarget,
                                                 CUnit::kRelativeTension, x, GetFloorHeight(), 0, kLookingLeft);
    if (!m_target)
        return;
    CUnit& record = m_target->GetRecord();
    m_runRecords.push_back(&record);
    // Thirty levels below the player but at least 1: level 50 gives 20, and level 25 gives 1
    // instead of -5.
    record.m_nLevel = std::max(CBattleCommon::GetUnitLevel(GetPlayerUnit()) - kTargetLevelGap, 1);
    record.m_pStatus->RecalcAll();
    // The larger maximum is set after RecalcAll, so that the recalculation cannot replace it, and
    // before Refill, which fills up to it.
    if (g_battleStatus.practiceHpMode == PracticeHp::AfterCombo)
        record.SetBaseMaxHp(kEndlessHp);
    Refill(record);
    m_target->LoadUnitStatus();
    m_target->m_place.priorityBase = kTargetPriority;
    m_target->UpdateDrawPriority();
}

CMeka* CPractice::GetTarget() const
{
    return m_target.Get();
}

// Attacking switches movement on as well. In Moving the target follows algorithm 0, and since
// SetTargetWaza stores its index, this also sets the remembered choice to 0. Still and Jumping
// select no algorithm of the unit's own; Jumping then adds its loop.
void CPractice::ApplyCpuMode()
{
    const int mode = g_battleStatus.practiceCpuMode;
    g_cpuAttackEnabled = mode == PracticeCpu::Attacking;
    g_cpuMoveEnabled = g_cpuAttackEnabled || mode == PracticeCpu::Moving;
    if (!m_target)
        return;
    m_target->ClearAlgorithms();
    if (g_cpuMoveEnabled)
        SetTargetWaza(mode == PracticeCpu::Attacking ? m_cpuWazaIndex : 0);
    else
        m_target->SelectCpuAlgorithm(kNoAlgorithm);
    if (mode == PracticeCpu::Jumping)
        KeepJumping(*m_target);
}

void CPractice::SetTargetWaza(int index)
{
    // Kept even without a target, so that the next run in Attacking mode can use it.
    m_cpuWazaIndex = index;
    if (!m_target)
        return;
    m_target->SelectCpuAlgorithm(0); // stays when there is no such algorithm
    m_target->SelectCpuAlgorithm(index);
}

// A target with a full guard holds still until it is broken; the other units are not restricted.
bool CPractice::AllowUnitAction(const CMeka& unit) const
{
    return !IsGuardFull(unit) || unit.IsBroken();
}

void CPractice::OnComboEnd(CMeka& unit)
{
    if (g_battleStatus.practiceHpMode == PracticeHp::AfterCombo)
        Refill(unit);
}

// AfterCombo refills the unit right here, while WhenDown leaves that to OnDefeatedUnitDown. Normal
// answers false, and the unit can be defeated.
bool CPractice::KeepUnitAlive(CMeka& unit)
{
    OnComboEnd(unit);
    return g_battleStatus.practiceHpMode != PracticeHp::Normal;
}

bool CPractice::OnDefeatedUnitDown(CMeka& unit)
{
    if (g_battleStatus.practiceHpMode == PracticeHp::WhenDown)
        Refill(unit);
    return g_battleStatus.practiceHpMode != PracticeHp::Normal;
}

void CPractice::OnUnitReset(CMeka& unit)
{
    if (unit.IsPlayerControlled() && g_battleStatus.practiceExciteRefill)
        unit.SetExcite(unit.GetExciteGaugeMax() / kStock * kStock);
    else if (IsGuardFull(unit))
        unit.SetExcite(unit.GetExciteGaugeMax());
}

int CPractice::GetUnitWeakPoint(const CMeka& unit) const
{
    if (unit.m_nControlType == ControlType::Partner)
        return 0;
    // The open weak point closes to 0 while the target is uncontrollable; with the other guard
    // settings the usual rule decides.
    if (IsTarget(unit) && g_battleStatus.practiceCpuGuard == PracticeGuard::WeakOpen)
        return unit.IsUncontrollable() ? 0 : kOpenWeakPoint;
    return CBattleManager::GetUnitWeakPoint(unit);
}

CPractice* GetPractice()
{
    // The cast gives null for an empty m_opBattle too, so callers need to test only the result.
    return g_battleMode == BattleMode::Practice ? dynamic_cast<CPractice*>(m_opBattle.Get()) : nullptr;
}

bool EnterPractice()
{
    if (CPractice* practice = GetPractice())
    {
        g_nControllerState = ControllerState::Play;
        // Done at once and not left to the next Update, so the fade already opens on the new
        // party.
        practice->SyncCharacters();
    }
    else
    {
        // Must be read before InitBattleMode. EndPractice uses the result to choose between
        // releasing battle play and going back to a script battle.
        const bool wasReady = g_battleModeReady;
        InitBattleMode();
        BeginBattle(BattleMode::Practice, -1);
        if (!GetPractice())
            return false;
        GetPractice()->m_ownsBattlePlay = !wasReady;
        g_restsCallObjects = true;
    }
    StartFadeType0(kFadeFrames, 0, 100, 100, g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2, false);
    return true;
}

void TellWayBackToPractice(int menu)
{
    if (CPractice* practice = GetPractice())
        practice->TellWayBack(menu);
}

void EndPractice()
{
    const CPractice* practice = GetPractice();
    if (!practice)
        return;
    // Both values are copied out because practice must not be used after ReleasePractice.
    const bool endsBattlePlay = practice->m_ownsBattlePlay;
    const CMapData scene = practice->GetScene();
    CBattleCommon::ReleasePractice();
    if (endsBattlePlay)
        ReleaseBattleMode();
    else
        CreateBattleManager(BattleMode::Script, -1);
    GetScreenEffects().CopyRecords(scene); // the battle camera has left its own
    GetScreenEffects().LoadFromStateMap(false);
    BringPicturesBack();
}

void CBattleCommon::RequestPracticeRestart(int heroine)
{
    const bool takesPart =
        heroine < 0 || heroine == g_battleStatus.battleLeader || heroine == g_battleStatus.battlePartner;
    // This only sets the request; the new run starts with the next SyncCharacters, after the menu
    // has closed.
    if (CPractice* practice = GetPractice(); practice && takesPart)
        practice->RequestRestart();
}
