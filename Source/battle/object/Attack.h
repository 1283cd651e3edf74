#pragma once

#include "battle/object/WorkObject.h"

#include <optional>

struct CEventHit;
struct CEventNokezori;

// The four recoils that an attack has.
enum class RecoilSlot
{
    Ground,
    Air,
    Guard,
    Down,
};

// How a target is thrown back, with what the recoil's terms and tracks give at this moment.
struct Recoil
{
    const CEventNokezori* event = nullptr; // lives as long as the attack
    int direction = 0;                     // times 1024, like the next two
    int speed = 0;
    int verticalSpeed = 0;
    std::optional<int> pose; // the angle at which it flies, where the recoil fixes one
};

// What the targets of one hit check tell the attack.
struct HitRecord
{
    int extraHitStop = 0;
    int damage = 0;
    int hitStopKind = 0;
    int hitStopRate = 100; // percent
    int weakPoint = 0;     // above 0 forces a long hit-stop and a close zoom
    int effectGroup = -1;  // the move of the hit effect; -1 none
    int effectMove = -1;
};

// A running attack, as attackers and targets see it; CWorkHit is the one class of it.
//
// A hit check is BeginHitCheck, one or more tests, and EndHitCheck. `body` is the object whose shapes attack; null
// means the attacker itself. Each test answers whether anything was touched.
class CAttack : public CWorkObject
{
public:
    virtual void BeginHitCheck() = 0;
    virtual bool CheckHitMekaList(CBattleObject* body) = 0;
    virtual bool CheckHitTamaList(CBattleObject* body) = 0;
    virtual bool CheckHitMapObjectList(CBattleObject* body) = 0;
    virtual void EndHitCheck() = 0;
    // The tests of its kind: shots, or units and then map objects.
    bool CheckHitTargets(CBattleObject* body);

    // At `rate` percent; a negative rate is for shots that are hit.
    virtual int CalcAttackPower(const CBattleObject& attacker, const CBattleObject& receiver, int rate) const = 0;
    // After following "the same as"; none when there is no reaction.
    virtual std::optional<Recoil> ReadRecoil(RecoilSlot which) = 0;
    // The same without reading anything; also one of the type None.
    const CEventNokezori* FindRecoil(RecoilSlot which) const;
    // The one for a target that does not guard.
    std::optional<Recoil> ReadRecoilFor(const CBattleObject& receiver);

    const CEventHit& GetHitEvent() const;

    HitRecord m_record;
    int m_nHitsLeft = 0; // checks with hits that it may still have; terms read it
};
