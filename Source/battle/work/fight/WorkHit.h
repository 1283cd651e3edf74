#pragma once

#include "battle/object/Attack.h"
#include "battle/object/ObjectState.h"
#include "battle/object/SubSlots.h"
#include "engine/collision/ShapeList.h"
#include "waza/event/EventVal.h"
#include "waza/event/fight/EventHit.h"
#include "waza/event/fight/EventNokezori.h"

#include <optional>
#include <vector>

class CMeka;

// The direction, speed and pose of a recoil, read from its terms at the moment of the hit.
class CWorkNokezori : public CompositeWorkOf<CEventNokezori>
{
public:
    void Tick() override {}

    // Times 1024; 0 without such a term.
    int GetFirstSubValue() const { return Read(CEventNokezori::kDirection); }
    int GetSpeedType() const { return Read(CEventNokezori::kSpeedType); }
    int GetKnockAngle() const { return Read(CEventNokezori::kKnockAngle); }

private:
    int Read(int index) const;
};

// The percent of an attack that goes by the attacker's status.
class CWorkAt : public WorkOf<CEventTerm>
{
public:
    bool Update(int frame, int total, int remaining) override;
    double GetValue() const override { return m_value; }

private:
    int m_value = 0;
};

// What one hit check has done.
struct HitTally
{
    int touched = 0;
    int applied = 0;  // the others were hit a moment ago
    int received = 0; // by units and map objects; a just guard does not count
    int defeated = 0;
    int alreadyDefeated = 0;
    int defeatHitStop = 0;
    bool hasHitPlayer = false;
};

// A running attack. Its object lets it test its shapes once a frame; whatever they touch and it may hit receives it,
// and at the end of the check the attacker and the screen feel the hits (HitFeedback.h).
class CWorkHit : public CompositeWorkOf<CEventHit, CAttack>
{
public:
    void Attach(const CEventObject& played) override;
    void Start() override;
    void Tick() override;

    void BeginHitCheck() override;
    bool CheckHitMekaList(CBattleObject* body) override;
    bool CheckHitTamaList(CBattleObject* body) override;
    bool CheckHitMapObjectList(CBattleObject* body) override;
    void EndHitCheck() override;

    int CalcAttackPower(const CBattleObject& attacker, const CBattleObject& receiver, int rate) const override;
    std::optional<Recoil> ReadRecoil(RecoilSlot which) override;

private:
    // The object whose shapes attack; they are built when the first target needs them.
    struct Body
    {
        CBattleObject& object;
        std::optional<collision::CShapeList> shapes = {};
        Rect bounds = {};
    };

    bool Has(std::uint32_t flag) const { return (m_event->flags & flag) != 0; }
    bool IsOnAllowedSide(const CBattleObject& target) const;
    bool IsInFront(const CBattleObject& target) const;
    bool IsAimedAt(const CBattleObject& target) const;
    bool CanHitUnit(const CMeka& unit) const;
    bool MayTouch(Body& body, CBattleObject& target) const;
    // `target` receives the hit, `touched` has the shapes: they differ for a laser.
    void TryHit(Body& body, CBattleObject& touched, CBattleObject& target);
    std::optional<Vector3> TestShapes(const Body& body, const CBattleObject& target) const;
    void ApplyHit(CBattleObject& target, const Vector3& position);
    void Receive(CBattleObject& target, const Vector3& position);
    void PlaceTarget(CBattleObject& target) const;
    void SpawnEffect(const CBattleObject& target, const Vector3& position, int group, int move, int scale) const;
    void PlayHitSound() const;

    std::vector<BattleObjectPointer> m_hitList; // touched in this check
    HitTally m_tally;
    int m_nFreeze = 0; // frames for which its sub-events stand still
};
