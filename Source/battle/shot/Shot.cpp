/*
 * Ties a shot to the unit behind it and settles what happens when the shot itself is hit. The
 * constructor copies the values that must stay as they were at firing, while charge, armour and
 * control are asked of the owner unit at each call.
 */
#include "battle/shot/Shot.h"

#include "battle/object/Attack.h"
#include "battle/object/VectorManager.h"
#include "waza/event/fight/EventHit.h"

#include <algorithm>

CShot::CShot(const CBattleObjectParam& param, ObjectType type, int teamSlot, bool countsForUnit)
    : CBattleObject(param, type, teamSlot)
{
    const CBattleObject* const parent = param.parent;
    if (!parent)
        return;
    SetLink(Link::Owner, parent->GetOwnerUnit());
    m_unitRecord = parent->m_unitRecord;
    if (!countsForUnit)
        return;

    InheritAttack(*parent);
    m_wazaData = parent->GetWazaData();
    // A shot fired by another shot takes over only the parent value; its command button and owner
    // value stay at -1.
    if (parent->IsUnit())
    {
        m_nCommandButton = parent->GetCommandButton();
        m_nOwnerValue = parent->GetOwnerValue();
    }
    else
    {
        m_nParentValue = parent->GetParentValue();
    }
}

HitResult CShot::ReceiveAttack(CBattleObject& attacker, CAttack& attack, const Vector3&, int& damage)
{
    damage = attack.CalcAttackPower(attacker, *this, -1);
    const HitResult result = LoseHp(damage, attacker);
    // Durability is taken off before the recoil, and the result of that loss is what the caller
    // gets.
    Nokezori(attacker, attack, 0);
    if (const int frames = attack.GetHitEvent().flashFrames; frames > 0)
        SetFlash(Flash::Damage, frames);
    return result;
}

void CShot::Nokezori(CBattleObject&, CAttack& attack, int)
{
    const std::optional<Recoil> recoil = attack.ReadRecoilFor(*this);
    if (!recoil)
        return;
    GetVectors().m_recoil.Start(*recoil);
    // The longer hold wins: with 5 frames left, a stop of 3 changes nothing. Lasers recoil but are
    // not held.
    if (GetType() == ObjectType::Bullet)
        m_move.holdFrames = std::max(m_move.holdFrames, recoil->event->stopFrames);
}

int CShot::GetChargeValue() const
{
    const CBattleObject* const owner = GetOwnerUnit();
    // Its own charge comes first, then the owner's; without an owner it is 0.
    return m_combat.charge > 0 ? m_combat.charge : owner ? owner->GetChargeValue() : 0;
}

void CShot::AddArmour(int delta)
{
    if (CBattleObject* owner = GetOwnerUnit())
        owner->AddArmour(delta);
}

bool CShot::IsPlayerControlled() const
{
    return GetOwnerUnit() && GetOwnerUnit()->IsPlayerControlled();
}

bool CShot::IsPartner() const
{
    return GetOwnerUnit() && GetOwnerUnit()->IsPartner();
}
