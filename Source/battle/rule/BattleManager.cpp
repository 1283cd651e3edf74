/*
 * Runs the parts of a battle that belong to no single unit: countdowns, the clock, HUD switches,
 * the reset before a fight and the settlement after it. A frame has three stages. UpdateBattleView
 * drops the last frame's screen requests, then the objects update, this manager among them, and
 * RunBattlePostUpdate handles contacts, hits, camera and sounds. What is earned gathers in m_gains
 * until ShowBattleResult shows and empties it. Screen, HUD and camera state is largely global, so
 * ResetBattle and ClearBattleScreen have to put it back explicitly.
 */
#include "battle/rule/BattleManager.h"

#include "base/Random.h"
#include "battle/object/AimTarget.h"
#include "battle/object/ContactPairRegistry.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/rule/BattleRoster.h"
#include "battle/rule/BattleStep.h"
#include "battle/rule/EncountManager.h"
#include "battle/stage/BattleAssets.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/BattleSE.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/BattleSounds.h"
#include "battle/stage/BattleVoices.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/PartyInBattle.h"
#include "battle/unit/Unit.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/InputState.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"
#include "waza/unit/MekaGroup.h"
#include "waza/unit/MekaGroupManager.h"

#include <cstdlib>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kScrollResetDelay = 4;

// Values and numbers of g_hudSwitch.
constexpr int kShown = 4;
constexpr int kHidden = 8;
constexpr int kToggledSwitches[] = {36, 50};

// Both ends of a range belong to it. Numbers left out keep their value through a reset, among them
// 36 and 50, which ToggleHud sets.
constexpr struct
{
    int first;
    int last;
    int value;
} kStartSwitches[] = {
    {19, 35, kHidden}, {37, 38, kShown}, {39, 41, kHidden}, {42, 42, kShown},  {44, 49, kHidden}, {51, 52, kShown},
    {53, 55, kHidden}, {56, 56, kShown}, {57, 58, kHidden}, {60, 71, kHidden}, {76, 95, kHidden},
};

// For every fight that is won together.
constexpr int kLibidoBonus = 20;
constexpr int kTrustBonus = 10;

// The flag in which a script names the heroine that the party fights against.
constexpr int kOpponentFlag = 247;
constexpr int kClearLevelGap = 20;

// What the player and her partner say when a fight begins.
struct StartLines
{
    int category;
    int situation;
};

constexpr StartLines kEvenFight{17, 12};
constexpr StartLines kEasyFight{18, 13};
constexpr StartLines kHardFight{19, 14};
constexpr StartLines kAgainstHerself{20, 15};

// The more they are, the stronger the others count.
int GetOpponentLevel(const CMeka& player)
{
    std::int64_t sum = 0;
    int count = 0;
    for (const CMeka& unit : GetUnits())
    {
        if (&unit == &player || &unit == GetPartnerUnit())
            continue;
        sum += CBattleCommon::GetUnitLevel(&unit);
        ++count;
    }
    // The average rises by a tenth for each opponent beyond the first: one of level 20 counts 20,
    // three of level 20 count 20 * 12 / 10 = 24. The sum has 64 bits and is saturated on return.
    // Without opponents the player's own level is used, which makes an even fight.
    return count == 0 ? CBattleCommon::GetUnitLevel(&player) : Saturate(sum / count * (count + 9) / 10);
}

StartLines ChooseStartLines(const CMeka& player)
{
    // A named opponent overrides the levels. Leader and partner are judged separately: if she is
    // the leader, the leader gets category 20 and the partner situation 14.
    if (const int opponent = GetScriptFlag(kOpponentFlag))
        return {(opponent == g_battleStatus.battleLeader ? kAgainstHerself : kHardFight).category,
                (opponent == g_battleStatus.battlePartner ? kAgainstHerself : kHardFight).situation};
    const int lead = CBattleCommon::GetUnitLevel(&player) - GetOpponentLevel(player);
    // A lead of 20 or more is easy, -20 or less is hard, and -19 to 19 is even.
    return lead >= kClearLevelGap ? kEasyFight : lead > -kClearLevelGap ? kEvenFight : kHardFight;
}

void ToggleHud()
{
    g_hudToggleState = !g_hudToggleState;
    for (const int number : kToggledSwitches)
        g_hudSwitch[number] = g_hudToggleState ? kShown : kHidden;
    GetBattleHud().OnSwitchesChanged();
}

void CheckAllHits()
{
    // All bounds are dropped before the first check, because a check involves other objects too.
    // In a single loop, early checks could meet bounds left from before.
    for (CBattleObject& object : GetAllBattleObjects())
        object.m_contact.hurtBounds.reset();
    for (CBattleObject& object : GetAllBattleObjects())
        if (object.HasFlag(ObjectFlag::Active) && m_lpScreenSpeed->GetObjectSpeedState(object) != SpeedState::HitStop)
            object.CheckHits();
}

// Moves ask for these anew in every frame. It has to come before all objects: the units that a script has put on the
// field are updated ahead of the manager.
void ForgetScreenRequests()
{
    ResetFrameEffects();
    if (m_opCamera)
        m_opCamera->m_bFraming = true;
    if (HasBattleRules())
    {
        ResetScreenColors();
        SetFilterParam1(256);
    }
}

void MoveCamera(CCamera& camera)
{
    // Taking the request leaves -1 behind, so it holds for one frame unless it is made again.
    // While the battle is stopped, the request waits and the camera keeps its automatic zoom.
    if (!m_lpScreenSpeed->IsStopped())
        camera.m_nAutoZoom = std::exchange(g_pendingCameraValue, -1);
    camera.UpdateZoom(false);
    camera.UpdatePosition(false);
}

} // namespace

CBattleManager::CBattleManager()
{
    m_nLayer = Layer::Battle;
    g_battleSpawnEnabled = true;
}

void CBattleManager::Release()
{
    // Only the manager still known as m_opBattle clears the shared flags. One that has been
    // replaced must not clear them for its successor.
    if (m_opBattle == this)
    {
        g_battleScene.hasManager = false;
        g_bPlayOnly = false;
    }
    CObject::Release();
}

void CBattleManager::Update()
{
    CountDownAttackGrace();
    UpdateBattleClock();
    for (CMeka& unit : GetUnits())
        unit.ApplyMotionRequest();
    if (IsBattleSceneLive() && g_inputState.IsTriggered(InputBit::Fourth))
        ToggleHud();
    CountDownScrollReset();
}

void CBattleManager::CountDownAttackGrace()
{
    // After StartAttackGrace(3) the third update allows the attacks. The count then rests at 0,
    // and the initial -1 does not count at all, so the flag is set once for each start.
    if (m_nAttackGraceFrames > 0 && --m_nAttackGraceFrames == 0)
        g_cpuAttackEnabled = true;
}

void CBattleManager::RequestScrollReset()
{
    // A new request during the countdown starts it again from 4.
    m_nScrollResetFrames = kScrollResetDelay;
}

void CBattleManager::CountDownScrollReset()
{
    // The count runs down even without a map, and the request is then spent.
    if (m_nScrollResetFrames > 0 && --m_nScrollResetFrames == 0 && m_opMap)
        m_opMap->ResetLayerScroll();
}

void CBattleManager::ResetBattle()
{
    for (const auto& [first, last, value] : kStartSwitches)
        std::fill(&g_hudSwitch[first], &g_hudSwitch[last + 1], value);

    g_battleClock = {};
    g_screenEffectFrames = g_speedLineFrames = g_radialLineFrames = 0;
    // Unlike -1, 0 is a value that MoveCamera hands to the camera on the next frame that is not
    // stopped.
    g_pendingCameraValue = 0;
    ResetBattleSpeed();
    g_battleTimers.groundHits = 0;

    for (CMeka& unit : GetUnits())
    {
        unit.ChangeMotion(MotionNo::Stand);
        unit.RefreshGauge();
        OnUnitReset(unit);
        unit.GetRecord().m_nFlags &= ~UnitFlag::Unarmed;
    }
    m_gains = {};
    GetBattleHud().OnBattleReset();

    CBattleCommon::StartScreenShake(0, ShakeType::Random, 0, 0);
    ResetBattleScreenEffects();
    if (m_opCamera)
    {
        if (CMeka* player = GetPlayerUnit())
            m_opCamera->LockObject(player);
        m_opCamera->ResetTracking();
    }
    RequestScrollReset();
}

void CBattleManager::LoadMechaGroupAssets(int group)
{
    // A group that is not found is passed over. Loading and releasing use the same arguments, so a
    // change to one belongs in the other.
    if (CMekaGroup* found = FindMekaGroup(group))
        found->LoadWeaponWazaAnvelt(MekaAssets::kAsPartner, 0, TakeLoadout());
}

void CBattleManager::ReleaseMechaGroupAssets(int group)
{
    if (CMekaGroup* found = FindMekaGroup(group))
        found->ReleaseWeaponWazaAnvelt(MekaAssets::kAsPartner, 0, TakeLoadout());
}

int CBattleManager::GetUnitWeakPoint(const CMeka& unit) const
{
    return unit.m_combat.weakPoint;
}

void CBattleManager::ShowBattleResult()
{
    if (g_gameMode == GameMode::Checker)
        return;
    ClearBattleScreen(false);
    // The screen is cleared even when nothing was earned, but the bonuses need experience for the
    // leader.
    if (m_gains.expLeader < 1)
        return;
    const bool isAlone = g_gameMode == GameMode::Diravi;
    // A gain of 5 becomes 25 in a shared fight and 0 in one fought alone.
    m_gains.libido = isAlone ? 0 : m_gains.libido + kLibidoBonus;
    m_gains.trust = isAlone ? 0 : m_gains.trust + kTrustBonus;
    if (const CMeka* player = GetPlayerUnit(); player && !player->IsDead())
        GetBattleRewards().Show(m_gains);
    // Emptied even if the player is dead and nothing was shown, so a second call cannot pay out
    // the same gains.
    m_gains = {};
}

void CBattleManager::SettleUnitRecords()
{
    CMeka* player = GetPlayerUnit();
    if (!player || player->IsDead())
        return;
    // Healing comes before the record is kept. A negative value means there is nothing to heal,
    // and a dead player has already left above.
    if (const int recovery = player->GetBaseSkill(SkillEffect::HealAfterBattle); recovery >= 0)
        player->AddHp(recovery, true);
    g_battleStatus.SetAssignment(player->GetHeroine(), -1, player->m_nForce, player->GetExcite());
    KeepHp(player->GetRecord());
}

void CBattleManager::PlayBattleStartVoices()
{
    constexpr int kPriority = 4;
    constexpr int kNaviDelay = 60;
    CMeka* player = GetPlayerUnit();
    if (!player)
        return;
    const StartLines lines = ChooseStartLines(*player);
    player->RequestVoice(kPriority, 0, lines.category, player->m_nVoiceChar, -1, true);
    // The remainder picks one of three variants, 0 to 2.
    SelectNaviVoice(kNaviDelay, lines.situation, Rand() % 3);
}

void CBattleManager::LockNearestEnemy()
{
    CMeka* player = GetPlayerUnit();
    if (!player)
        return;
    // Only the horizontal distance counts, so an enemy high above may be the nearest. At equal
    // distance the first in the unit list stays.
    const auto distanceTo = [&](const CMeka& unit) { return GetDistance(unit.m_nX - player->m_nX, 0); };
    CMeka* nearest = nullptr;
    for (CMeka& unit : GetUnits())
        if (unit.GetSide() == Side::Enemy && (!nearest || distanceTo(unit) < distanceTo(*nearest)))
            nearest = &unit;
    // Without an enemy, earlier targets are left as they are.
    if (!nearest)
        return;
    LockUnitOn(*player, nearest);
    if (player->m_opPartner)
        LockUnitOn(*player->m_opPartner, nearest);
    GetBattleHud().OnFirstTarget(*nearest);
}

void CBattleManager::LockUnitOn(CMeka& unit, CBattleObject* target)
{
    unit.SetLink(Link::Target, target);
    unit.GetAim(Aim::General).SetObjectHorizontal(target);
    unit.GetAim(Aim::Attack).SetObjectHorizontal(target);
    unit.GetAim(Aim::Facing).SetFacing();
}

void CBattleManager::ClearBattleScreen(bool deleteObjects)
{
    ClearScreenEffects();
    GetScreenEffects().SetScreenAfterimage(0, 0, 0, 0, 0);
    ResetBattleSpeed();
    GetBattleHud().OnBattleCleared();
    if (m_lpEncountManager)
        m_lpEncountManager->Clear();
    if (deleteObjects)
        CBattleCommon::DeleteFightObjects();
    // Comes last so that objects given up by DeleteFightObjects also leave within this call.
    g_objectManager->FlushDeadObjects();
}

void CBattleCommon::UpdateBattleView()
{
    if (m_opCamera)
        m_opCamera->UpdateViewRect();
    if (IsBattleScrollLimited(false))
        ForgetScreenRequests();
}

void CBattleCommon::RunBattlePostUpdate()
{
    if (!IsBattleSceneLive())
        return;
    // The order matters: objects are pushed apart first so that hits are checked at their final
    // positions. The camera follows those positions, and the sounds come last so that requests
    // made by the hits play in the same frame.
    GetHitPairRegistry().Resolve();
    CheckAllHits();
    if (m_opCamera)
        MoveCamera(*m_opCamera);
    FlushSeRequests(GetDefaultBattleVolume());
}
