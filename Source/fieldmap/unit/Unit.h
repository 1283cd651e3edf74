#pragma once

#include "fieldmap/object/FieldMapObject.h"
#include "fieldmap/state/UnitStatus.h"

#include <algorithm>
#include <array>
#include <deque>

class CDressUpMotion;
class CDressUpUnit;
class CUnit;
struct CostumeUnit;

namespace fieldmap
{

class CFieldMap;

// Somebody on the field map that is shown: leader, partner, enemy, or a passive unit of a script. It walks from column
// to column along its route. The manager steers the party and gives the others their turns.
//
// It is made from its status record, and writes itself back before a save. It always has a column.
class CUnit final : public CFieldMapObject
{
public:
    // The map has a column.
    CUnit(CFieldMap& map, UnitStatusPointer status);
    ~CUnit() override;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Release() override;
    bool CheckUnitFlag() const override { return m_lpStatus->m_nKind == UnitKind::Leader; }

    UnitStatus& GetStatus() const { return *m_lpStatus; }
    bool IsPartner() const { return m_lpStatus->m_nKind == UnitKind::Partner; }
    bool IsPassive() const { return m_lpStatus->m_bScripted; }
    bool IsFacingRight() const { return m_lpStatus->m_nFacing == 1; }
    // The party's record for battles; null without one.
    ::CUnit* FindBattleRecord() const;

    void RefreshLevelLabel();

    // Into its record and the state map, and back when all units are there (UnitSave.cpp).
    void StoreState() const;
    void RestoreState();

    // Walking (UnitWalk.cpp). A destination goes to the end of the route.
    void SetDestination(Column& column);
    void ClearRoute() { m_route.clear(); }
    bool IsWalkingTo(const Column& column) const { return !m_route.empty() && m_route.front() == &column; }
    void WarpTo(Column& column);
    void SwapWith(CUnit& other);
    // To the next free column, when a wall takes its place.
    void PushOff();
    void SetFacing(bool isRight);
    void FaceColumn(const Column& column) { SetFacing(column.column >= m_pColumn->column); }
    // Null where no way leads on.
    Column* GetFrontColumn() const;

    // Reactions.
    void TakeFloorDamage();
    void LieDown() { m_state = State::Down; }
    void GetUp();
    // It stays so until it is told otherwise.
    void PlayPickUpMotion();
    void FadeOut();
    void ReturnToIdle();

    bool IsIdle() const { return m_state == State::Idle; }
    bool IsDown() const { return m_state == State::Down; }
    bool IsReaching() const { return m_motion == Motion::PickUp; }
    bool IsHurt() const { return m_motion == Motion::Hit || m_motion == Motion::Recover; }
    bool HasMotionEnded() const;

    // An enemy's turn (UnitBehaviour.cpp). True when it wants to take a step.
    bool ThinkMove();
    // Null when it has none, or its route is full.
    Column* GetWantedStep() const { return std::ssize(m_route) < std::max(m_nSpeed, 1) ? m_lpStep : nullptr; }
    void LookAround(CUnit& leader);

    bool IsChasing() const { return m_nChaseTurns > 0; }
    bool IsStationary() const;
    bool IsWeakerThanLeader() const;
    // Meeting it starts a battle.
    bool IsHostile() const;
    int GetPathDistance() const { return m_nPathDistance; }

    bool CanFollow() const;
    bool CanLead() const;
    // Null: it follows nobody any more.
    void JoinLeader(CUnit* leader);
    CUnit* GetFollowed() const { return m_opLeaderUnit.Get(); }

    int m_nBattleDistance = -1; // columns; from so far away it comes late to the battle
    bool m_bInBattle = false;

private:
    enum class State
    {
        Idle,
        Walking,
        Down,
        GettingUp,
        Hurt,
        Recovering,
        FadingIn,
        Held,
    };

    enum class Motion
    {
        None = -1,
        Stand,
        Walk,
        Down,
        GetUp,
        Hit,
        Recover,
        PickUp,
        Show, // what was picked up
        Count,
    };

    Column& ChooseStartColumn() const;
    void LoadModel();
    const std::shared_ptr<CDressUpMotion>& GetMotion(Motion motion);
    void PlayMotion(Motion motion, int time = 0);
    // Unless it plays already; from anywhere.
    void KeepMotion(Motion motion);
    void RunState();
    void UpdateModel();
    void Recover();
    void SpeakOfDamage(bool hasCollapsed);

    Point GetStandingPoint(const Column& column) const;
    void PutOn(Column& column);
    void MoveOver(Column& column);
    void LeaveColumn();
    void EnterArea();
    void ChangeArea(CArea& former);
    void OpenDoorAt(const Column& column, bool isAnimated);
    void Walk();
    bool BeginStep();
    void Arrive();

    void Rest(int turns);
    void CountDownWait();
    void ChooseNext();
    void ChooseFollowStep();
    void ChooseChaseStep(CUnit& target);
    Column* ChooseSideStep(Column& target, int directions);
    void ChooseRushStep();
    void ChooseWanderStep();
    Column* ChooseRoamColumn();
    Column& PickColumnOfArea() const;
    void Spot(CUnit& leader);
    void GiveUp();
    void SetFollowed(CUnit* leader);
    bool TakePathStep();
    bool IsTakenByGroup(const Column& column) const;
    bool IsBusyWithOthers() const { return IsChasing() || m_nRushTurns > 0 || m_opLeaderUnit; }

    CFieldMap& m_map;
    UnitStatusPointer m_lpStatus;
    State m_state = State::Idle;

    std::unique_ptr<CDressUpUnit> m_spModel;
    std::shared_ptr<CostumeUnit> m_costume; // the party's
    std::array<std::shared_ptr<CDressUpMotion>, static_cast<int>(Motion::Count)> m_motions;
    Motion m_motion = Motion::None;
    int m_nMotionTime = 0;
    int m_nMotionDebt = 0; // frames that the model has missed outside the screen
    CCounter m_fade{kFullAlpha};
    CCounter m_blink;
    std::uint32_t m_nBlinkColour = 0;
    CObjectPointer m_opLevelLabel;

    std::deque<Column*> m_route;
    bool m_isStepping = false; // towards the first column of the route
    CCounter m_trackX;
    CCounter m_trackY;
    int m_nStartDelay = 0;
    int m_nSpeed = 1;

    Column* m_lpHome = nullptr;
    Column* m_lpNext = nullptr; // where it wants to go
    Column* m_lpStep = nullptr; // the next column on the way there
    TObjectPointer<CUnit> m_opChaseTarget;
    TObjectPointer<CUnit> m_opLeaderUnit; // the enemy that it follows
    int m_nPathDistance = 0;
    int m_nChaseTurns = 0;
    int m_nWaitTurns = 0;
    int m_nWaitLength = 0;
    int m_nRushTurns = 0;
    int m_nRoamTimer = 0; // turns until it leaves its area again
    int m_nSideTimer = 0; // until it chooses the next Direction
    int m_nSideDir = 0;
    int m_nFollowerCount = 0;
    bool m_bGaveUp = false;
    bool m_bSpare = false; // only saved
};

// Of the heroine who leads.
int GetLeaderLevel();

// When the leader comes into another area, the heroines regain some of their recoverable hit points.
void HealParty(const CUnit& leader);

} // namespace fieldmap
