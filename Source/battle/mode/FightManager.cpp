/*
 * Runs a fight from its first frame to its result and then gives control back to the script. The
 * constructor of a derived mode calls BeginFight; after that Update moves through Fighting, Ending
 * and Over. Decide returns a delay in frames, or a negative number while the fight is open;
 * HasEnded counts the delay down, shows the result if that is still due and waits for the rewards.
 * EndBattle puts a script battle in place of the fight, which releases this manager and runs
 * ReleaseBattle.
 */
#include "battle/mode/FightManager.h"

#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "battle/mode/BattleModes.h"
#include "battle/mode/BattleSetup.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/object/VectorManager.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/EncountManager.h"
#include "battle/script/ScriptManager.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "battle/unit/UnitStatus.h"
#include "engine/platform/file/MapData.h"
#include "game/AttackLock.h"
#include "game/GameManager.h"
#include "game/HeldKeys.h"
#include "game/party/BattleStatus.h"
#include "host/window/Input.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

using CBattleCommon::g_battleStatus;

namespace
{

const GlobalState kState(g_battleMenuEndFlags);

constexpr int kAttackGraceFrames = 60;
constexpr int kEnemyPriority = -100; // behind the players

// For conditions that name no delay of their own.
constexpr int kDelayAfterFall = 100;
constexpr int kDelayAfterVictory = 10;

// She has something to say when she wins this fight.
constexpr int kUroChapter = 13;
constexpr char kUroUnitFile[] = "115_URO.unt";
constexpr int kDelayAfterUro = 400;

void ShowMenus(bool isShown)
{
    g_stateMap.m_mapInt[key::MenuShown] = isShown;
}

void PreparePlayer(CMeka& unit)
{
    unit.m_nWeaponListNo = 0;
    unit.SetControlType(ControlType::Player);
    unit.GetResults().ResetAll();
    unit.GetRecord().ApplyAsLeader(unit.GetRecord().m_nSlot);
    unit.UpdateDrawPriority();
}

void PreparePartner(CMeka& unit)
{
    unit.m_nWeaponListNo = 1;
    unit.SetControlType(ControlType::Partner);
    unit.GetRecord().ApplyAsPartner(unit.GetRecord().m_nSlot);
    unit.UpdateDrawPriority();
}

void PrepareEnemy(CMeka& unit)
{
    CUnit& record = unit.GetRecord();
    record.m_pStatus->ApplyDifficulty();
    // Difficulty comes first, so that the HP is filled to the maximum that then holds; only after
    // that does the live unit load the status.
    record.SetHp(record.GetMaxHp());
    unit.LoadUnitStatus();
    unit.m_place.priorityBase = kEnemyPriority;
    unit.UpdateDrawPriority();
}

void PrepareUnits()
{
    if (CMeka* player = GetPlayerUnit())
        PreparePlayer(*player);
    if (CMeka* partner = GetPartnerUnit())
        PreparePartner(*partner);
    CBattleCommon::SelectWazaInfoForAll(1);
    for (CMeka& unit : GetUnits())
    {
        unit.SetCancelState(CancelState::Free);
        unit.SetFlag(ObjectFlag::Frozen, false);
        unit.Reset();
    }
    for (CMeka& unit : GetUnits())
        if (unit.GetSide() == Side::Enemy)
            PrepareEnemy(unit);
}

void OpenPauseMenuOnRequest()
{
    const InputState& input = g_inputState;
    const bool isAsked =
        input.IsKeyPressed(host::key::Escape) || input.MiddleClick() || input.IsTriggered(InputBit::Pause);
    if (isAsked && FindMenuMaker(MenuType::Pause))
        CMenuManager::GetInstance().OpenMenu(MenuType::Pause, -1);
}

bool HasLostToUro()
{
    // A missing player unit counts as fallen.
    if (const CMeka* player = GetPlayerUnit(); g_battleStatus.chapter != kUroChapter || (player && !player->IsDead()))
        return false;
    for (const CMeka& unit : GetUnits())
        if (unit.GetSide() == Side::Enemy && unit.GetRecord().m_name == kUroUnitFile)
            return true;
    return false;
}

// Those who fall are gone, those who are still on their way are not. In a field battle these stay on the field map.
bool HasNobodyToFight()
{
    if (g_battleMode != BattleMode::FieldMap && m_lpEncountManager->CountPending() > 0)
        return false;
    // A fallen enemy that can be revived still counts; with no enemy unit at all the answer is
    // yes.
    for (const CMeka& unit : GetUnits())
        if (unit.GetSide() == Side::Enemy && (!unit.IsDead() || unit.IsRevivable()))
            return false;
    return true;
}

void ReleaseEnemyShots()
{
    for (const ObjectType type : {ObjectType::Bullet, ObjectType::Laser})
        for (CBattleObject& shot : GetObjectsOfType(type))
            if (shot.GetSide() == Side::Enemy)
                shot.Release();
}

} // namespace

void CFightManager::BeginFight()
{
    UnlockAttackButton();
    ShowMenus(false);
    PrepareUnits();
    ResetBattle();
    if (m_opMap)
        m_opMap->ResetLayerScroll();
    LockNearestEnemy();
    m_lpScriptManager->ForEachScriptUnitReset();
    g_cpuMoveEnabled = true;
    g_cpuAttackEnabled = false;
    StartAttackGrace(kAttackGraceFrames);
    PlayBattleStartVoices();
    if (m_opCamera)
        m_opCamera->UpdateNow();
}

void CFightManager::Release()
{
    // A second call must not run ReleaseBattle again, as a new battle may be set up by then.
    if (IsReleased())
        return;
    CBattleManager::Release();
    ReleaseBattle();
}

void CFightManager::Update()
{
    CBattleManager::Update();
    m_lpEncountManager->Update();
    // Nobody loses a fight that is won.
    if (HasNobodyToFight())
        ReleaseEnemyShots();
    switch (m_state)
    {
    case State::Fighting:
        // 0 is already a decision: only a negative number leaves the fight open.
        m_nWaitFrames = Decide();
        if (m_nWaitFrames >= 0)
            m_state = State::Ending;
        break;
    case State::Ending:
        if (HasEnded())
            m_state = State::Over;
        break;
    case State::Over:
        EndBattle();
        break;
    }
    TakeControls();
}

// Where a condition has ended the fight, those who still stand go on until the result, and so does the player.
void CFightManager::TakeControls()
{
    // Acts once, when the fight is decided and either the result is up or no enemy is left;
    // SkipResult works only after that.
    if (m_isDecided || m_state == State::Fighting || !(m_isResultShown || HasNobodyToFight()))
        return;
    m_isDecided = true;
    LockAttackButton();
}

int CFightManager::Decide()
{
    OpenPauseMenuOnRequest();
    const int delay = m_lpBattleEventManager->GetResult();
    if (delay < 0)
        return -1;
    // A condition may name its delay; with 0, GetDelayOfCondition chooses one. Any other decision
    // shows its result at once.
    if (m_lpBattleEventManager->GetState() == CBattleEventManager::State::ByCondition)
        return delay > 0 ? delay : GetDelayOfCondition();
    ShowResult();
    return delay;
}

int CFightManager::GetDelayOfCondition()
{
    const CBattleEventManager::Condition& condition = *m_lpBattleEventManager->GetFirstMetCondition();
    // A UnitDefeated condition whose first is 0 waits 100 frames, other conditions 0, and HasEnded
    // shows the result later. Only the defeat of all enemies shows it here, followed by 10 frames.
    if (condition.type != BattleCondition::AllEnemiesDefeated)
        return condition.type == BattleCondition::UnitDefeated && condition.first == 0 ? kDelayAfterFall : 0;
    ShowResult();
    return kDelayAfterVictory;
}

void CFightManager::ShowResult()
{
    ShowBattleResult();
    SettleUnitRecords();
    m_isResultShown = true;
}

// Coins that are still in the air are waited for.
bool CFightManager::HasEnded()
{
    // Hit stop holds the count. A delay of 10 reaches 0 in the tenth call without hit stop, which
    // then goes straight on to the checks below.
    if (m_nWaitFrames > 0 && m_lpScreenSpeed->GetHitStopFrames() < 1)
        --m_nWaitFrames;
    if (m_nWaitFrames > 0 || (GetPlayerUnit() && GetObjectsOfType(ObjectType::Coin).GetCount() > 0))
        return false;
    if (!m_isResultShown)
    {
        // The fight goes on for at least one more frame, so the result that has just been put up
        // is not cleared away at once.
        ShowResult();
        return false;
    }
    AfterResult();
    return !GetBattleRewards().IsBusy();
}

// What was earned after the first display gets one of its own.
void CFightManager::AfterResult()
{
    if (m_gains.expLeader > 0)
        ShowBattleResult();
}

void CFightManager::EndBattle()
{
    OnEndBattle();
    ClearBattleScreen(false);
    GetBattleHud().OnBattleEnded();
    if (CMeka* player = GetPlayerUnit())
        player->EndCombo();
    for (CMeka& unit : GetUnits())
    {
        if (unit.IsDead())
            continue;
        if (unit.IsInWaza())
            unit.EndWaza(false);
        // Nobody steers the unit from now on, or slows it down.
        unit.GetVectors().m_key.Reset();
        unit.ChangeMotion(MotionNo::Stand);
        unit.m_look.scale = {kFullScale, kFullScale};
    }
    // CreateBattleManager releases the running manager, which is this one. The object has to
    // outlive that call, since Update still goes on to TakeControls.
    CreateBattleManager(BattleMode::Script, -1);
    g_nWaitWord = WaitWord::Run;
    GetGameManager().SelectPlayState();
    LockHeldKeys();
}

bool CFightManager::SkipResult()
{
    const CMeka* player = GetPlayerUnit();
    if (!m_isDecided || !player || player->IsDead())
        return false;
    CBattleCommon::DeleteObjectsOfType(static_cast<int>(ObjectType::Coin)); // each pays as it goes
    // The coins above have paid by now, so their gain can still be shown, either in the first
    // display or in the one after it.
    m_isResultShown ? AfterResult() : ShowResult();
    GetBattleRewards().Finish();
    EndBattle();
    return true;
}

CAdvBattle::CAdvBattle()
{
    ChooseStatisticsTarget(PartyConfig::MainBattles);
    BeginFight();
}

void CAdvBattle::Update()
{
    // In any other controller state the whole fight stands still, the count to its end included.
    if (g_nControllerState == ControllerState::Play)
        CFightManager::Update();
}

void CAdvBattle::Release()
{
    // Asked before the base class releases, so that the menus hidden by BeginFight are brought
    // back once only.
    if (!IsReleased())
        ShowMenus(true);
    CFightManager::Release();
}

int CAdvBattle::Decide()
{
    const int delay = CFightManager::Decide();
    const bool isByCondition = m_lpBattleEventManager->GetState() == CBattleEventManager::State::ByCondition;
    // The base has already chosen a delay; defeat by this enemy replaces it, whatever it was.
    return delay >= 0 && isByCondition && HasLostToUro() ? kDelayAfterUro : delay;
}

CCheckerBattle::CCheckerBattle()
{
    ATTACKRESULT& statistics = g_battleStatus.statistics[PartyConfig::Checker];
    // Cleared before ChooseStatisticsTarget counts the battle, so the count stands at 1
    // afterwards.
    statistics = {};
    ChooseStatisticsTarget(PartyConfig::Checker);
    m_lpBattleEventManager->ResetState();
    BeginFight();
    CancelScrollReset();
    if (const CMeka* player = GetPlayerUnit())
        statistics.leaderHpAtStart = player->m_combat.maxHp;
}

int CCheckerBattle::Decide()
{
    OpenPauseMenuOnRequest();
    // Neither shows the result nor fills in a delay; HasEnded shows it when the count is over.
    return m_lpBattleEventManager->GetResult();
}

void CCheckerBattle::EndBattle()
{
    const CMeka* player = GetPlayerUnit();
    // Read before the base class clears the battle screen. HP below 0 count as 0, as does a
    // missing player.
    g_battleStatus.statistics[PartyConfig::Checker].leaderHpAtEnd = player ? std::max(player->m_combat.hp, 0) : 0;
    CFightManager::EndBattle();
}

int GetBattleOutcome()
{
    if (g_gameMode == GameMode::Checker && g_battleMenuEndFlags.isTimeUp)
        return BattleOutcome::TimeUp;
    if (g_gameMode == GameMode::Checker && g_battleMenuEndFlags.isEndRequested)
        return BattleOutcome::GivenUp;
    // The event manager exists only during battle play; outside it there is no outcome, hence -1.
    return m_lpBattleEventManager ? m_lpBattleEventManager->GetDecidingId() : -1;
}
