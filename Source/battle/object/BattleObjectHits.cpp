// Hit points of a battle object, and whom it has hit.
#include "battle/object/Attack.h"
#include "battle/object/BattleObject.h"
#include "battle/object/EventSlots.h"
#include "battle/stage/BattleHud.h"
#include "battle/stage/Team.h"
#include "waza/event/EventKind.h"

#include <algorithm>

namespace
{

constexpr int kRecoveryDelay = 60;

bool CanBeHit(const CBattleObject& object)
{
    return object.IsUnit() || object.IsShot() || object.GetType() == ObjectType::MapObject;
}

} // namespace

int CBattleObject::GetSide() const
{
    return m_lpTeam ? m_lpTeam->GetSide(m_nTeamSlot) : Side::None;
}

// Asks up the chain of owners. An object without an owner, or one that owns itself, answers false
// here; without the check against `this` the latter would call itself forever.
bool CBattleObject::IsHeroine() const
{
    const CBattleObject* const owner = GetLink(Link::Owner);
    return owner && owner != this && owner->IsHeroine();
}

bool CBattleObject::IsLaser() const
{
    return m_type == ObjectType::Laser || (GetParent() && GetParent()->m_type == ObjectType::Laser);
}

// A real touch goes before a mere overlap; the result is null when there is neither.
CBattleObject* CBattleObject::GetTouchPartner(ObjectType type) const
{
    CBattleObject* const touched = m_contact.touching.Find(type);
    return touched ? touched : m_contact.overlapping.Find(type);
}

void CBattleObject::SetHp(int hp, bool isQuiet)
{
    m_combat.hp = hp;
    if (!isQuiet)
        GetBattleHud().OnHpChanged(*this);
}

// A living object shows at least 1, so 3 of 1000 hit points don't read as 0.
int CBattleObject::GetHpPercent() const
{
    const int percent = MulDiv(m_combat.hp, 100, m_combat.maxHp);
    return IsDead() ? percent : std::max(percent, 1);
}

// A heal is limited by the recoverable points and uses them up: 50 with 30 recoverable heals 30.
// Damage, a negative delta, passes unchanged. The sum is made in 64 bits and saturated, then
// capped at the maximum.
void CBattleObject::AddHp(int delta, bool isQuiet)
{
    if (delta > 0)
    {
        delta = std::clamp(m_combat.recoverableHp, 0, delta);
        m_combat.recoverableHp -= delta;
    }
    // The gauges find a heal by themselves; told of it, they would jump and show no heal layer.
    SetHp(std::min(Saturate(std::int64_t{m_combat.hp} + delta), m_combat.maxHp), isQuiet || delta >= 0);
}

// Each addition starts the delay afresh, it doesn't add to it.
void CBattleObject::AddRecoverableHp(int amount)
{
    m_combat.recoverableHp = Saturate(std::int64_t{m_combat.recoverableHp} + amount);
    m_combat.recoveryDelay = kRecoveryDelay;
}

// Here the attack counts as a hit but does no damage, since `damage` is set to zero for the
// caller.
HitResult CBattleObject::ReceiveAttack(CBattleObject&, CAttack&, const Vector3&, int& damage)
{
    damage = 0;
    return HitResult::Hit;
}

HitResult CBattleObject::LoseHp(int damage, CBattleObject& attacker)
{
    if (damage <= 0)
        return HitResult::Hit;
    // Taken before the subtraction, so that OnDestroyed runs only on the blow that kills; later
    // ones answer AlreadyDefeated.
    const bool wasDead = IsDead();
    m_combat.hp = Saturate(std::int64_t{m_combat.hp} - damage);
    if (!IsDead())
        return HitResult::Hit;
    if (wasDead)
        return HitResult::AlreadyDefeated;
    OnDestroyed(attacker);
    return HitResult::Defeated;
}

// Doesn't look for an entry of the same target; a second call adds another, and FindHitEntry would
// return the earlier one.
HitEntry& CBattleObject::AddHitEntry(CBattleObject& target)
{
    return m_combat.hits.emplace_back(&target);
}

HitEntry* CBattleObject::FindHitEntry(const CBattleObject& target)
{
    if (!CanBeHit(target))
        return nullptr;
    for (HitEntry& entry : m_combat.hits)
        if (entry.target.Get() == &target)
            return &entry;
    return nullptr;
}

// Clears either the shots or everything else, never both; the entries themselves stay.
void CBattleObject::ResetHitCounts(bool ofShots)
{
    for (HitEntry& entry : m_combat.hits)
        if (entry.target && entry.target->IsShot() == ofShots)
            entry.hits = entry.wait = 0;
}

void CBattleObject::PruneHitList()
{
    std::erase_if(m_combat.hits, [](const HitEntry& entry) { return !entry.target; });
}

// Forgets the last hit first, so the link afterwards can't be left over from an earlier check.
// Attacks against shots are tried only on request, those against units each time.
bool CBattleObject::CheckOwnHits(bool againstShots)
{
    ClearLink(Link::LastHit);
    PruneHitList();

    const WorkCall call;
    bool hasHit = false;
    for (const EventKind kind : {EventKind::HitTama, EventKind::HitMeka})
    {
        if (kind == EventKind::HitTama && !againstShots)
            continue;
        for (CWorkObject* work : GetWorksInWindow(kind))
        {
            CAttack& attack = work->As<CAttack>();
            attack.BeginHitCheck();
            // `|=` doesn't stop at the first success, so each attack in its window gets its check.
            hasHit |= attack.CheckHitTargets(nullptr);
            attack.EndHitCheck();
        }
    }
    return hasHit;
}
