#include "battle/object/Attack.h"

#include "battle/object/BattleObject.h"
#include "waza/event/fight/EventHit.h"

std::optional<Recoil> CAttack::ReadRecoilFor(const CBattleObject& receiver)
{
    if (!receiver.IsGrounded())
        return ReadRecoil(RecoilSlot::Air);
    return ReadRecoil(receiver.IsDown() ? RecoilSlot::Down : RecoilSlot::Ground);
}

const CEventHit& CAttack::GetHitEvent() const
{
    return static_cast<const CEventHit&>(*event);
}
