#pragma once

#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "battle/unit/MekaState.h"
#include "ui/Counter.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

class CAttack;
class CCpu;
class CDashEffect;
class CMekaGroup;
class CMotion;
class CUnit;
enum class RecoilSlot;
struct ATTACKRESULT;
struct CEventHit;
struct MekaStatusData;

// What a command search answers in place of a command slot.
namespace CommandResult
{
enum : int
{
    NoExcite = -1,
    NoForce = -2,
    NoMove = -3,
    Nothing = -4,
};
}

// How the player asks for an evasion.
namespace EvasionInput
{
enum : int
{
    FromGuard = 0,
    Backward = 1,
    GuardWithDirection = 2,
    FromMove = 3,
};
}

// A fighter on the field: a heroine, her partner or an enemy. To the battle object it adds the motion states, somebody
// who steers it, reactions to hits, gauges, armour and defeat.
//
// A unit record makes it (CUnit::CreateLiveUnit), and gets hit points and force back when it is released. In each
// frame the battle manager first lets it start the reaction to a hit (ApplyMotionRequest); its own update then reads
// the input, changes the motion and starts a move (BeginFrame) before it moves like any battle object.
class CMeka : public CBattleObject,
              public MekaControl,
              public MekaMove,
              public MekaReaction,
              public MekaGauges,
              public MekaPair,
              public MekaFace
{
public:
    static constexpr int MOTION_SPRITE = MotionNo::Sprite;
    static constexpr int kMaxUnits = 256;

    // Through CreateMeka, which sees to it that the record's unit group exists and that there is room.
    CMeka(const CBattleObjectParam& param, CUnit& record);
    ~CMeka() override;

    // Life and frame (Meka.cpp).
    void Update() override;
    void Release() override;
    void Reset();
    void ResetState() override;
    void ResetTouchTable() override;
    void OnFrameTick() override;
    void OnLanded() override;
    void OnLeftFloor() override;
    bool OnMoveFailed() override;
    void OnWazaStopped() override;
    void ApplyMotionRequest();
    void ChangeMotion(int motion);
    void EndWaza(bool keepFacing);
    void RestoreMoveValues();
    void ApplyPostMoveInertia() override { RestoreMoveValues(); }
    void OnMoved() override;
    void OnOwnObjectRemoved() override;
    void OnVanished() override { m_nDownTimer = kRemoveAtOnce; }
    void RestartLockOnPenalty() override;
    void EndCombo();
    void RefreshGauge();
    void SetCancelState(int state) { m_nCancelState = state; }
    void ResetAirActions();
    // The eleven reset groups of a battle object.
    void ResetMoveValues();
    // Adds 1 to a word of the statistics, when it is the player's unit and the battle counts.
    void CountStatistic(std::uint32_t ATTACKRESULT::*word) const;

    CMotion& GetCurrentMotion() const { return *m_pMotion[m_motionNo]; }
    // GetMotion<CMotionGuard>().
    template <class State>
    State& GetMotion() const
    {
        return static_cast<State&>(*m_pMotion[State::kNo]);
    }

    // Its data (MekaQueries.cpp).
    CUnit& GetRecord() const { return *m_record; }
    CAttackResultManager& GetResults() const { return *m_pAttackResult; }
    const MekaStatusData& GetStatusData() const { return *m_statusData; }
    bool HasMekaFlag(std::uint32_t flags) const;
    // The final value of a StatusParam.
    int GetStatusParam(int parameter) const;
    // -1 for a unit that is nobody of the party.
    int GetHeroine() const;
    // The value of a SkillEffect of its heroine: with the running command, and without any.
    int GetSkill(int effect) const;
    int GetBaseSkill(int effect) const;
    bool HasSkill(int effect) const;
    bool HasBaseSkill(int effect) const;
    // By her skills each fight begins with so much force, and with so much missing until her partner can be called.
    static int GetFirstForce(int heroine, int stocks);
    static int GetFirstCharge(int leader);
    static int GetCharacterOfMekaGroup(int group);
    int GetCpuLevel() const;
    // For a MotionNo; -1 is the current one. Pixels a frame.
    int GetMotionSpeed(int motion = -1) const;
    int GetMoveSpeed() const;
    int GetExciteCost(int waza) const;
    int GetMoveSpeedRate() const override;
    int GetAttackSpeedRate(bool ofShots) const override;
    int GetLockOnPenalty() const override { return m_lockOnPenalty.GetValue(); }
    CBattleObject* GetPartnerObject() const override;
    std::shared_ptr<const CMekaWazaGroup> GetWazaData() const override { return m_pWazaData; }
    int GetWazaGroup() const override;
    int GetCommandButton() const override;
    int GetInertia() const override;
    int GetPriorityBonus() const override { return m_nPriorityBonus; }
    // Of a side (or of the others), by how well it would do as a target.
    CMeka* ChooseNearestUnit(int side, bool sameSide) const;

    // Its state (MekaQueries.cpp).
    bool IsUncontrollable() const override;
    bool IsTransient() const override;
    bool IsImmovable() const override { return HasMekaFlag(MekaFlag::NoReaction); }
    bool IsGuarding() const;
    bool IsGrounded() const override;
    bool IsDown() const override { return m_motionNo == MotionNo::Down; }
    bool IsInWaza() const override { return m_nWazaNo >= 0; }
    bool IsIdle() const;
    bool IsPlayerControlled() const override { return m_nControlType == ControlType::Player; }
    bool IsMainPlayer() const override;
    bool IsHeroine() const override;
    bool IsPartner() const override { return m_bPartnerSide; }
    bool IsPartnerAttacking() const override { return m_bPartnerAttacking; }
    bool IsPartnerPromptShown() const override { return m_bPartnerPrompt; }
    bool IsFaceOverridden() const override { return m_bFaceOverride; }
    bool HasLockOnPenalty() const override;
    bool HasGroupLockOnPenalty() const override { return HasLockOnPenalty(); }
    bool HasBossFlag() const override { return HasMekaFlag(MekaFlag::Boss); }
    bool CanReflect() const override;
    bool CanFly() const;
    bool CanChainAction() const;
    bool HasMoveInput() const;
    bool HasHitInCombo() const;
    bool IsTargetInReach() const;
    bool IsJustGuardWindow() const;
    bool IsBroken() const;
    bool IsBursting() const;
    bool IsPairBursting() const;
    // In burst mode, or its special presentation shows.
    bool IsShowingOff() const;
    // At most a quarter of its hit points.
    bool IsInPinch() const;
    // Degrees; -1 while it is neutral.
    int GetStick() const;
    // Held, and neither straight up nor straight down.
    bool IsStickSideways() const;

    // Model, facing and voice (MekaLook.cpp).
    void UpdateSpriteFrame() override;
    bool GetColorPulse(ColorPulse& pulse) const override;
    // False when the file is missing.
    bool LoadModel(const std::string& unitFile);
    void ApplyDefaultBodyScale();
    // The model plays it by itself, until a motion state or a move shows another.
    void SetModelMotion(std::shared_ptr<CDressUpMotion> motion);
    void UpdateFloorLayer();
    // Another weapon for the time of a move; -1 gives it back its own.
    void ShowSlotItem(int item);
    void TakeOffWeapon();
    void SetFace(int eyes, int mouth, int lashes);
    void ApplyFace();
    void ClearFace();
    // Degrees times 1024. In the air only with `inAir`.
    void TurnTo(int angle, bool inAir);
    // To the left or to the right, whichever the degrees lean to.
    void TurnToSide(int degrees, bool inAir = false);
    void SnapFacing();
    bool HasVoice() const override;
    int GetVoiceChar() const override { return m_nVoiceChar; }
    CObjectPointer* GetVoiceHolder() const override;
    void Speak(const VoiceRequest& request) override;
    // Plays move `effect` of the common move group at a place, in pixels; null while no effects are made.
    CBattleObject* SpawnEffect(int effect, int x, int y, int z);
    // The same at half its height.
    CBattleObject* SpawnBodyEffect(int effect);

    // Act step and control (MekaControl.cpp).
    bool BeginFrame(bool& isHeld) override;
    void SetControlType(int type);
    void SelectWazaInfo(int index);
    void SelectCpuAlgorithm(int algorithm);
    // A number that is no unit group changes nothing.
    void ChangeMekaGroup(int group, int requestedMotion, bool endsMove);
    void ChangeMekaGroup(int group) override { ChangeMekaGroup(group, MotionNo::Stand, true); }
    void SetTarget(CBattleObject* target);
    bool RequestGuard();
    // Pixels a frame, and degrees.
    void SetKeyMove(int speed, int degrees);
    void SetChargeState(int state);

    // Gauges and armour (MekaGauges.cpp).
    void LoadUnitStatus();
    void AddExcite(int amount);
    void SetExcite(int value);
    void ClearExcite();
    int GetExcite() const;
    int GetExciteGaugeMax() const;
    int GetExciteRoom() const;
    int GetExciteStocks() const;
    int GetExciteStocksLeft() const;
    int GetExcitePercent() const;
    const std::shared_ptr<CExciteGaugeData>& GetExciteGaugeData() const { return m_spExcite; }
    const std::shared_ptr<CWeakPoint>& GetWeakPointData() const { return m_spWeakPoint; }
    void AddForce(int amount, bool scaled);
    // Outside real battles only where the script has switched armour on.
    void SetArmour(int layer, int value);
    void SetArmour1(int value) { SetArmour(ArmourLayer::Skill, value); }
    void SetArmour2(int value) { SetArmour(ArmourLayer::Move, value); }
    void SetArmour3(int value) { SetArmour(ArmourLayer::WakeUp, value); }
    void SetArmour4(int value) { SetArmour(ArmourLayer::Permanent, value); }
    void AddArmour(int delta) override;
    int GetArmourSum() const;
    // The partner's libido charge may run down.
    bool CanChargePartner() const;
    // Once a move frame.
    void TickGauges();

    // Hits (MekaDamage.cpp, MekaReaction.cpp).
    bool CheckHits() override;
    HitResult ReceiveAttack(CBattleObject& attacker, CAttack& attack, const Vector3& point, int& damage) override;
    int DecideReaction(const CEventHit& hit, CBattleObject& attacker) const;
    int ModifyDamage(int power, CBattleObject& attacker, const CEventHit& hit) const;
    RecoilSlot GetReactionList(int kind) const;
    void Nokezori(CBattleObject& attacker, CAttack& attack, int kind) override;
    void EndHitReaction() override;
    void OnWallReflect() override;
    // `value` halved for each use of a command after the first.
    static int HalveByRepeat(int value, int uses);
    static int BoostByPartnerAttacks(int value, int attacks);

    // Defeat (MekaDefeat.cpp). OnDefeated answers false when the battle saves the unit; its arguments may be null.
    virtual bool OnDefeated(CBattleObject* attacker, CMeka* attackingUnit, CAttack* attack);
    bool IsRevivable() const { return m_nDefeatCount == 1; }
    void Revive();
    // False when it has left the field.
    bool RemoveIfDefeated();
    void GiveDefeatRewards();
    void DropMoney(int amount, CMeka& player, int x, int y, int z);

    // Commands and the start of a move (MekaCommands.cpp, MekaMoveStart.cpp).
    void SelectWaza(int waza) override;
    // 0 when a command was chosen, else a CommandResult.
    int ChooseCommand();
    // While a hit-stop freezes it; and on the last frame of that.
    void BufferCommand();
    void TakeBufferedCommand();
    int ResolveCommand(int group, int kind);
    int ResolveAttackButton();
    int ResolveSecondButton();
    int ResolveBurstCommand();
    int FilterCancel(int slot) const;
    void ReopenCommands(int mask);
    bool IsLastComboCommand() const;
    // An EvasionInput.
    void RequestEvasion(int kind);
    void PlayCancelEffect();
    void PlayEvasionCancelEffect();

    // Partner, burst and just guard (MekaPartner.cpp).
    void SetPartner(CMeka* partner);
    void SetPriorityBonus(int bonus);
    bool CallPartner(int kind, int slot);
    void CallPartnerOnHit(const CEventHit& hit, CMeka* attacker, int slot, int kind);
    // By attack and guard, pressed together. True when she comes.
    bool TryPartnerCall();
    void StartPartnerCall();
    void EndLibidoRun();
    void EndCpuAction();
    // It has a partner who may join in its burst move.
    bool CanCallBurstSupport() const;
    void CheckBurstSupport();
    void StartBurstSupport();
    void StartBurst();
    void EndBurst();
    void EndCounter();
    void JustGuard(int guardValue);
    void PlayBurstPresentation();
    void PlaySupportPresentation();
    // Lines and tint of burst mode, counter mode and a partner call; once a frame.
    void ShowModeVisuals();
    void UpdateSpeedDivisor();

    // Saves (MekaRecord.cpp).
    void Save(CFile& file) const override;
    void Load(CFile& file) override;

    CMekaGroup* m_pMekaGroup = nullptr; // never null
    int m_nMekaGroupNo = -1;
    std::array<std::unique_ptr<CMotion>, MotionNo::Count> m_pMotion;
    std::unique_ptr<CCpu> m_pCpu; // for the partner and the computer
    std::unique_ptr<CDashEffect> m_pDashEffect;
    CObjectPointer m_opMultiLock; // a CMultiLock
    std::vector<CObjectPointer> m_ownedObjects;
    int m_nOwnedLimit = 0; // how many of them it remembers, as its last effect event said

    int m_nTensionLevel = 0;   // above or below that of its side
    int m_nLevel = 0;          // of its unit group
    int m_nReserved1 = 0;      // only saved
    int m_nVoiceChar = 0;      // the emotion of its lines
    int m_nScriptReaction = 0; // to hits in a scene: 0 it reels, 1 it shrugs them off, else nothing
    CCounter m_lockOnPenalty;

private:
    void RenewCpu(int algorithm); // without one when its group has none
    void TakeMekaGroup(int group);
    void CreateModel();
    void LoadSavedModel(CFile& file);
    void ShowStateClip();

    std::shared_ptr<CUnit> m_record; // kept until the unit is deleted, even when the battle has let go of it
    std::shared_ptr<const MekaStatusData> m_statusData;
    DisplayClip m_shownClip;
    CObjectPointer m_shownTarget; // that the displays were last told of
};

// All units on the field, in order of creation.
inline CBattleObjectList::View<CMeka> GetUnits()
{
    return GetObjectsAs<CMeka>(ObjectType::Unit);
}

// Null for an object that is no unit.
CMeka* AsUnit(CBattleObject* object);
const CMeka* AsUnit(const CBattleObject* object);
// The unit that an object acts for; null without one.
CMeka* GetActingUnit(const CBattleObject& object);

// The value of a SkillEffect for a unit or for what it has fired, with the command that this came from.
int GetSkillOf(const CBattleObject& object, int effect);

// The units of the players, by player slot.
inline std::array<TObjectPointer<CMeka>, 2> g_playerUnits;
inline std::array<TObjectPointer<CMeka>, 2> g_partnerUnits;

inline CMeka* GetPlayerUnit()
{
    return g_playerUnits[0].Get();
}

inline CMeka* GetPartnerUnit()
{
    return g_partnerUnits[0].Get();
}

// Puts the live unit of a record on the field; `facing` is in degrees. Null when none came of it.
CMeka* CreateMeka(CUnit& record, int x, int y, int z, int facing);
