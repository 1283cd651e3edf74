/*
 * Runs the hit checks of an attack event. A check opens with BeginHitCheck, goes through the lists
 * of units, shots and map objects, and closes with EndHitCheck, while m_tally and m_record collect
 * the outcome across all the lists. Each candidate passes a cheap distance and permission filter,
 * then the exact shape test, and then receives the attack. m_hitList stops a target from being
 * struck twice in one check, and the attacker's hit entries limit the hits and the wait between
 * them across checks.
 */
#include "battle/work/fight/WorkHit.h"

#include "base/Random.h"
#include "battle/object/WorkOutputs.h"
#include "battle/object/WorkSlot.h"
#include "battle/stage/BattleCommon.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Damage.h"
#include "battle/unit/Meka.h"
#include "battle/unit/UnitEffects.h"
#include "battle/work/fight/HitFeedback.h"
#include "battle/work/fight/HitShapes.h"
#include "battle/work/fight/WorkUnitState.h"
#include "state/BattleScene.h"
#include "waza/event/EventKind.h"

#include <algorithm>

namespace
{
constexpr int kMapObjectHitStop = 25; // frames, when it breaks
constexpr int kEffectScatter = 8;     // pixels
} // namespace

// Works the value out on the spot at frame 0. An empty slot reads as 0, so callers cannot tell it
// from a real zero.
int CWorkNokezori::Read(int index) const
{
    CWorkObject* work = m_sub.GetWork(index);
    if (work == nullptr)
        return 0;
    work->Update(0, 0, 0);
    return work->GetIntValue();
}

bool CWorkAt::Update(int, int, int remaining)
{
    // For other terms m_value keeps what it had.
    if (remaining == 0 && m_event->term.GetPathEntry(0) == kPowerByStatus)
        m_value = m_event->term.GetValue(0);
    return true;
}

void CWorkHit::Attach(const CEventObject& played)
{
    CompositeWorkOf::Attach(played);
    m_nHitsLeft = m_event->hitCount;
    // The choice of effect is made once here and kept in m_record, where BeginHitCheck leaves it
    // alone.
    if (CWorkObject* effect = m_sub.Update(CEventHit::kHitEffect, 1, 0))
    {
        m_record.effectGroup = effect->As<MoveChoiceOutput>().m_group;
        m_record.effectMove = effect->As<MoveChoiceOutput>().m_move;
    }
}

void CWorkHit::Start()
{
    if (m_event->resetsHitRecords != 0)
    {
        // The flag is true for every slot kind except HitMeka. Clearing the counts lets targets
        // that had reached the limit be hit again, so m_nHitsLeft is refilled with them.
        GetOwner().ResetHitCounts(slot->kind != static_cast<int>(EventKind::HitMeka));
        m_nHitsLeft = m_event->hitCount;
    }
    for (const std::unique_ptr<CWorkSlot>& sub : m_sub.GetSlots())
    {
        // The sound waits for a hit.
        if (sub->kind != CEventHit::kHitSe && !sub->works.empty())
            sub->works.front()->Start();
        sub->frame = 0;
    }
}

void CWorkHit::Tick()
{
    // After a hit the parts of the event stand still: a hitStop of 8 makes the next eight calls
    // return here.
    if (m_nFreeze != 0)
    {
        --m_nFreeze;
        return;
    }
    for (const std::unique_ptr<CWorkSlot>& sub : m_sub.GetSlots())
    {
        if (sub->kind != CEventHit::kHitSe)
            sub->Advance();
    }
}

int CWorkHit::CalcAttackPower(const CBattleObject& attacker, const CBattleObject& receiver, int rate) const
{
    // The leading colons pick the free function; without them this method would call itself.
    return ::CalcAttackPower(*m_event, attacker, receiver, rate);
}

// No result means that the attack sets no recoil for this case: the slot resolves to nothing, has
// no work, or is of type None. The recoil points into the event, so it must not outlive it.
std::optional<Recoil> CWorkHit::ReadRecoil(RecoilSlot which)
{
    const int index = m_event->ResolveRecoilSlot(CEventHit::kRecoilGround + static_cast<int>(which));
    CWorkObject* work = index >= 0 ? m_sub.GetWork(index) : nullptr;
    if (work == nullptr)
        return std::nullopt;
    const CWorkNokezori& reading = work->As<CWorkNokezori>();
    if (reading.GetEvent().type == CEventNokezori::Type::None)
        return std::nullopt;

    Recoil recoil;
    recoil.event = &reading.GetEvent();
    recoil.direction = reading.GetFirstSubValue();
    recoil.speed = reading.GetSpeedType();
    // The pose is filled only if the event has an angle slot, which keeps "no pose" apart from an
    // angle of 0.
    if (recoil.event->sub.Get(CEventNokezori::kKnockAngle) != nullptr)
        recoil.pose = reading.GetKnockAngle();
    return recoil;
}

void CWorkHit::BeginHitCheck()
{
    m_tally = {};
    // Everything in the record is reset except the effect that Attach chose.
    m_record = {.effectGroup = m_record.effectGroup, .effectMove = m_record.effectMove};
    m_hitList.clear();
}

bool CWorkHit::IsOnAllowedSide(const CBattleObject& target) const
{
    const CBattleObject& attacker = GetOwner();
    if (attacker.m_nTeamSlot != target.m_nTeamSlot)
        return (m_event->sides & CEventHit::kOtherTeams) != 0;
    // A part of a laser is judged by its parent's owner.
    const CBattleObject* whole =
        target.IsAttachedToLaser() && target.GetParent() != nullptr ? target.GetParent() : &target;
    const bool isSameOwner = whole->GetOwnerUnit() == attacker.GetOwnerUnit();
    // The two flags do not overlap: kOwnTeam alone spares targets with the attacker's own owner,
    // and these need kSameOwner.
    return (m_event->sides & (isSameOwner ? CEventHit::kSameOwner : CEventHit::kOwnTeam)) != 0;
}

bool CWorkHit::IsInFront(const CBattleObject& target) const
{
    const CBattleObject& attacker = GetOwner();
    // A target at exactly the attacker's x counts as in front, whichever way the attacker faces.
    return !Has(CEventHit::kOnlyInFront) ||
           (IsFacingRight(attacker.GetDirection()) ? target.m_nX >= attacker.m_nX : target.m_nX <= attacker.m_nX);
}

bool CWorkHit::IsAimedAt(const CBattleObject& target) const
{
    return target.m_combat.protection == 0 && IsOnAllowedSide(target) && IsInFront(target) &&
           (!Has(CEventHit::kOnlyLockOnTarget) || GetOwner().GetTarget() == &target);
}

bool CWorkHit::CanHitUnit(const CMeka& unit) const
{
    // A dead unit can still be hit until it is also down and transient.
    if (!IsAimedAt(unit) || (unit.IsDead() && unit.IsDown() && unit.IsTransient()))
        return false;
    if (!unit.IsPartner())
        return true;
    // A partner who only follows is out of the fight.
    const bool isExposed =
        unit.IsPartnerAttacking() || (unit.m_opPartner && unit.m_opPartner->IsBroken()) || unit.IsUncontrollable();
    return isExposed && !unit.HasFlag(ObjectFlag::SupportUsed) && !Has(CEventHit::kSparesPartner);
}

bool CWorkHit::CheckHitMekaList(CBattleObject* shapeOwner)
{
    if ((m_event->targetClasses & CEventHit::kUnits) == 0)
        return false;
    // The shapes may come from another object, but sides, facing and hit counts still go by
    // GetOwner().
    Body body{shapeOwner != nullptr ? *shapeOwner : GetOwner()};
    for (CMeka& unit : GetUnits())
    {
        if (MayTouch(body, unit) && CanHitUnit(unit))
            TryHit(body, unit, unit);
    }
    // The tally covers the whole check, so this is also true when an earlier list touched
    // something and this one did not.
    return m_tally.touched > 0;
}

bool CWorkHit::CheckHitTamaList(CBattleObject* shapeOwner)
{
    if ((m_event->targetClasses & CEventHit::kShots) == 0)
        return false;
    Body body{shapeOwner != nullptr ? *shapeOwner : GetOwner()};
    for (CBattleObject& shot : GetObjectsOfType(ObjectType::Bullet))
    {
        if (!MayTouch(body, shot))
            continue;
        // The part is what gets touched, but the hit goes to the whole laser. Since m_hitList
        // holds the whole, several touching parts count as one hit. The whole must also have an
        // active HitTama work of its own to be hit.
        CBattleObject* whole = shot.IsAttachedToLaser() ? shot.GetParent() : &shot;
        if (whole != nullptr && whole->m_combat.protection == 0 &&
            whole->GetActiveWork(EventKind::HitTama) != nullptr && IsAimedAt(shot))
            TryHit(body, shot, *whole);
    }
    return m_tally.touched > 0;
}

bool CWorkHit::CheckHitMapObjectList(CBattleObject* shapeOwner)
{
    if ((m_event->targetClasses & CEventHit::kMapObjects) == 0)
        return false;
    Body body{shapeOwner != nullptr ? *shapeOwner : GetOwner()};
    for (CBattleObject& object : GetObjectsOfType(ObjectType::MapObject))
    {
        // Sides and lock-on are not asked here; a map object needs TakesHits, no protection and a
        // place in front.
        if (MayTouch(body, object) && object.m_combat.protection == 0 && object.HasFlag(ObjectFlag::TakesHits) &&
            IsInFront(object))
            TryHit(body, object, object);
    }
    return m_tally.touched > 0;
}

bool CWorkHit::MayTouch(Body& body, CBattleObject& target) const
{
    if (Has(CEventHit::kNoShapeTest))
        return true;
    // Built for the first candidate and reused for the rest, so an empty list of targets costs no
    // shape work.
    if (!body.shapes)
    {
        body.shapes = BuildAttackShapes(body.object, m_event->shapeKind);
        body.bounds = GetBounds(*body.shapes);
    }
    return !body.shapes->IsEmpty() && IsWithinReach(body.bounds, target);
}

std::optional<Vector3> CWorkHit::TestShapes(const Body& body, const CBattleObject& target) const
{
    // Has to match the same test in MayTouch, which leaves body.shapes unset in this case.
    if (Has(CEventHit::kNoShapeTest))
        return ToFixed(Vector3{target.m_nX, target.GetCenterY(), target.m_nZ});
    const collision::CShapeList shapes = BuildTargetShapes(target, body.object);
    if (!body.shapes->IsHit(shapes))
        return std::nullopt;
    return GetHitPosition(*body.shapes, shapes);
}

void CWorkHit::TryHit(Body& body, CBattleObject& touched, CBattleObject& target)
{
    CBattleObject& attacker = GetOwner();
    // An earlier hit in the same loop may have released the attacker, so this is asked for each
    // target.
    if (attacker.IsReleased() || std::ranges::count(m_hitList, &target, &BattleObjectPointer::Get) > 0)
        return;
    HitEntry* entry = attacker.FindHitEntry(target);
    // A hitCount below 1 sets no limit. With 3, a target that has taken three hits is passed over
    // before it counts as touched.
    if (entry != nullptr && m_event->hitCount >= 1 && entry->hits >= m_event->hitCount)
        return;
    const std::optional<Vector3> position = TestShapes(body, touched);
    if (!position)
        return;

    m_hitList.emplace_back(&target);
    // Contact is noted before the wait is looked at: a target between two hits counts as touched
    // and becomes the last hit, but is not added to `applied`.
    ++m_tally.touched;
    body.object.SetLink(Link::LastHit, &target);
    if (body.object.IsAttachedToLaser())
        attacker.SetLink(Link::LastHit, &target);
    if (entry == nullptr)
        entry = &attacker.AddHitEntry(target);
    if (entry->wait > 0)
        return;

    // Before the target receives it, which may change the attacker's list.
    ++entry->hits;
    entry->wait = m_event->hitInterval;
    entry->position = *position;
    ++m_tally.applied;
    ApplyHit(target, *position);
}

void CWorkHit::ApplyHit(CBattleObject& target, const Vector3& position)
{
    PlaceTarget(target);
    // A guard puts its own effect into the record, which holds for this target only.
    const HitRecord before = m_record;
    CMeka* unit = AsUnit(&target);
    // A guard in its window replaces Receive altogether, so `received` stays as it was. The hit
    // still counts as applied, and EndHitCheck goes on as usual.
    if (unit != nullptr && !Has(CEventHit::kNoJustGuard) && unit->IsJustGuardWindow())
    {
        unit->JustGuard(m_event->level);
        SpawnEffect(target, position, 0, UnitEffectMove::Guard, 2 * kFullScale);
    }
    else
    {
        Receive(target, position);
    }
    SpawnEffect(target, position, m_record.effectGroup, m_record.effectMove, kFullScale);
    // Only the effect goes back to the event's own for the next target; the rest of the record
    // goes on collecting.
    m_record.effectGroup = before.effectGroup;
    m_record.effectMove = before.effectMove;

    m_tally.hasHitPlayer |= target.IsPlayerControlled();
    // Reached after a just guard as well.
    if (CWorkObject* status = unit != nullptr ? m_sub.GetWork(CEventHit::kStatus) : nullptr)
        status->As<CWorkStatus>().Apply(GetActingUnit(GetOwner()), unit);
}

void CWorkHit::Receive(CBattleObject& target, const Vector3& position)
{
    int damage = 0;
    const HitResult result = target.ReceiveAttack(GetOwner(), *this, position, damage);
    // Shots stay out of `received` and the defeat counts, so hitting one gives hit-stop but
    // neither slow motion nor the defeating sound.
    if (target.IsShot())
        return;
    ++m_tally.received;
    const CMeka* unit = AsUnit(&target);
    if (result == HitResult::Defeated)
    {
        ++m_tally.defeated;
        // The longest value wins when one check defeats several targets. A broken map object
        // counts as 25, which GetHitStop raises to 30 and then caps at 25.
        m_tally.defeatHitStop =
            std::max(m_tally.defeatHitStop, unit != nullptr ? unit->m_nDownTimer : kMapObjectHitStop);
    }
    else if (result == HitResult::AlreadyDefeated && unit != nullptr)
    {
        ++m_tally.alreadyDefeated;
    }
}

// A throw puts its target where it wants it.
void CWorkHit::PlaceTarget(CBattleObject& target) const
{
    CWorkObject* work = m_sub.GetWork(CEventHit::kTargetPosition);
    if (work == nullptr)
        return;
    work->Start(); // reads the place anew
    work->Update(0, 0, 0);
    const Vector3 place = ToWhole(work->As<PlaceOutput>().m_position);
    target.SetPosition(place.x, place.y, place.z);
}

void CWorkHit::SpawnEffect(const CBattleObject& target, const Vector3& position, int group, int move, int scale) const
{
    // A negative group or move stands for no effect.
    if (!g_battleSpawnEnabled || group < 0 || move < 0)
        return;
    CBattleObject& attacker = GetOwner();
    CBattleObjectParam param;
    param.parent = &attacker;
    param.moveGroup = group;
    param.move = move;
    param.position = ToWhole(position);
    // The remainder runs from 0 to 16, so the shift runs from 8 down to -8.
    param.position.x += kEffectScatter - Rand() % (2 * kEffectScatter + 1);
    param.position.y += kEffectScatter - Rand() % (2 * kEffectScatter + 1);
    param.direction = GetAngle(attacker.m_nX, attacker.m_nY, target.m_nX, target.m_nY);
    param.scale = {scale, scale};
    CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false);
}

void CWorkHit::PlayHitSound() const
{
    // Start and Tick leave the sound slot out, so it is played from here. Clearing `started` lets
    // the next hit start it again.
    if (CWorkObject* sound = m_sub.Update(CEventHit::kHitSe, 0, 0, false))
        sound->started = false;
}

void CWorkHit::EndHitCheck()
{
    // Contact alone, with each target still waiting, uses up no hit and frees no cancel.
    if (m_tally.applied == 0)
        return;
    CBattleObject& attacker = GetOwner();
    attacker.m_move.secondHoldFrames = m_event->selfStopFrames;
    if (CAttackResultManager* results = attacker.GetAttackResult())
        results->m_nHitFlag = 1;

    // Fights among the computer's units do not stop the player's game.
    if (attacker.IsPlayerControlled() || attacker.IsPartner() || m_tally.hasHitPlayer || !IsHudBattle() || g_bAutoPlay)
        ApplyHitResults(attacker, *m_event, m_record, m_tally);
    ApplyCancelState(attacker, *m_event);
    PlayHitSound();
    // Takes the event's plain hitStop, not the scaled length that GetHitStop works out for the
    // screen.
    m_nFreeze = m_event->hitStop;
    // One check costs one hit however many targets it struck, and a count of 0 stays at 0.
    if (m_nHitsLeft > 0)
        --m_nHitsLeft;
}
