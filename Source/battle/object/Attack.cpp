/*
 * Picks the hit tests and the recoil for a running attack, from the kind of its event and the
 * state of the receiver.
 */
#include "battle/object/Attack.h"

#include "battle/object/BattleObject.h"
#include "battle/object/WorkSlot.h"
#include "waza/event/fight/EventHit.h"

bool CAttack::CheckHitTargets(CBattleObject* body)
{
    if (slot->kind == static_cast<int>(EventKind::HitTama))
        return CheckHitTamaList(body);
    // Kept in a variable so that map objects are tested even after a unit was hit.
    const bool hasHitUnit = CheckHitMekaList(body);
    return CheckHitMapObjectList(body) || hasHitUnit;
}

std::optional<Recoil> CAttack::ReadRecoilFor(const CBattleObject& receiver)
{
    if (!receiver.IsGrounded())
        return ReadRecoil(RecoilSlot::Air);
    return ReadRecoil(receiver.IsDown() ? RecoilSlot::Down : RecoilSlot::Ground);
}

const CEventNokezori* CAttack::FindRecoil(RecoilSlot which) const
{
    // Relies on the event's recoils being numbered in the order of RecoilSlot.
    return GetHitEvent().ResolveRecoil(CEventHit::kRecoilGround + static_cast<int>(which));
}

const CEventHit& CAttack::GetHitEvent() const
{
    return static_cast<const CEventHit&>(*event);
}
