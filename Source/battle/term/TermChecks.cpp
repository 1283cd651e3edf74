/*
 * Answers the single steps of a term. RunTermCheck picks a function from TermCheckTable by the
 * group's number and hands it the item's number; OfObject first finds the term's object for the
 * checks that need one. A check either gives a verdict or loads a number into the TermRun, which
 * CheckCompare can judge in a later step. In a path the quantity must therefore come before its
 * comparison. The enums in the checks are item numbers, so their values and order must stay in
 * step with the term table.
 */
#include "base/Random.h"
#include "battle/object/Attack.h"
#include "battle/object/InputHistory.h"
#include "battle/rule/BattleRoster.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/term/TermReadings.h"
#include "battle/term/TermRun.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Meka.h"
#include "battle/unit/MultiLock.h"
#include "battle/unit/WeakPoint.h"
#include "state/ControllerState.h"
#include "waza/event/fight/EventHit.h"
#include "waza/term/Term.h"
#include "waza/unit/MekaWazaGroup.h"

#include <algorithm>

// The items of each group are numbered as in the term table.
namespace
{

using enum TermAnswer;

TermAnswer CheckRoot(TermRun&, int item)
{
    return Verdict(item == 0);
}

// Items 0 to 7 compare the value, 8 to 15 its percentage.
TermAnswer CheckCompare(TermRun& run, int item)
{
    constexpr int kComparisons = 8;
    if (item >= 2 * kComparisons)
        return No;
    // Value 30 with base 120 gives 25, so item 10, the percentage form of item 2, says yes for a
    // limit of 25. Only the loaded value is converted; the term's own numbers already count as
    // percentages then.
    const int v = item < kComparisons ? run.value : MulDiv(run.value, 100, run.percentBase);
    const int a = run.term.GetValue(0);
    const int b = run.term.GetValue(1);
    const bool verdicts[kComparisons] = {v == a, v != a, v <= a, v >= a, v<a, v> a, a <= v && v <= b, v < a || v > b};
    return Verdict(verdicts[item % kComparisons]);
}

TermAnswer CheckRandom(TermRun& run, int item)
{
    enum
    {
        kChance = 0,
        kEnemiesLeft = 3
    };
    // Tests ticksLeft first, so no random number is drawn while it is not 0. The term's value
    // counts in ten-thousandths: 2500 holds about a quarter of the time.
    if (item == kChance)
        return Verdict(run.subject.m_move.ticksLeft == 0 && Rand() % 10000 < run.term.GetValue(0));
    return item == kEnemiesLeft ? run.Load(CBattleCommon::CountRemainingEnemies()) : No;
}

// A hit that it has just taken will change its move.
bool IsAboutToReel(const CBattleObject& object)
{
    const CMeka* unit = AsUnit(&object);
    return unit && unit->m_nMotionRequest != MotionRequest::None;
}

TermAnswer CheckParentsMoveChange(const CBattleObject& object, int item)
{
    enum
    {
        kGroup = 5,
        kMove,
        kTurn,
        kBlock,
        kAny
    };
    const CBattleObject* parent = object.GetParent();
    // The caller passes only items from 5 up. Without a parent, every change but that of the group
    // counts as having happened.
    if (item > kAny || !parent)
        return Verdict(item > kGroup && item <= kAny);
    const MoveId& now = parent->m_move.running;
    const MoveId& then = object.m_move.parents;
    // Each number is compared by itself: a parent that goes from group 2, move 5 to group 3, move
    // 5 has changed its group but not its move.
    const bool changes[] = {now.group != then.group, now.move != then.move, now.entry != then.entry,
                            now.block != then.block, now != then};
    return Verdict(changes[item - kGroup] || (item != kGroup && IsAboutToReel(*parent)));
}

TermAnswer CheckMoveChange(TermRun&, CBattleObject& object, int item)
{
    enum
    {
        kGroup,
        kMove,
        kTurn,
        kBlock,
        kAny
    };
    if (item > kAny)
        return CheckParentsMoveChange(object, item);
    const MoveId& now = object.m_move.running;
    const MoveId& then = object.m_move.previous;
    const bool isOtherMove = now.group != then.group || now.move != then.move;
    // Another move makes entry and block count as changed too, even when their numbers are equal:
    // going from move 3, entry 1 to move 4, entry 1 says yes to kTurn.
    const bool changes[] = {now.group != then.group, isOtherMove, isOtherMove || now.entry != then.entry,
                            isOtherMove || now.block != then.block, now != then};
    // A reel that is due counts as a change already, except for the group.
    return Verdict(changes[item] || (item != kGroup && IsAboutToReel(object)));
}

// Null when no work of that kind is active. The work is taken as a CAttack, so `kind` must be one
// whose work is an attack, such as HitMeka or HitTama.
const CAttack* GetActiveAttack(const CBattleObject& object, EventKind kind)
{
    CWorkObject* work = object.GetActiveWork(kind);
    return work ? &work->As<CAttack>() : nullptr;
}

// One active attack with exactly 0 hits left is enough. A negative count means unlimited, as in
// CheckAttackState, and without an active attack nothing is used up.
bool HasNoHitsLeft(const CBattleObject& object)
{
    return std::ranges::any_of(std::array{EventKind::HitMeka, EventKind::HitTama}, [&](EventKind kind) {
        const CAttack* attack = GetActiveAttack(object, kind);
        return attack && attack->m_nHitsLeft == 0;
    });
}

// A term's bits 0 to 4 are the five contacts that are no object.
bool MeetsMap(const ContactSet& contacts, const CTerm& term)
{
    // The shift passes over the lowest contact bit: a term value of 5 asks for bits 1 and 3. The
    // mask drops what higher bits of the term would reach.
    return contacts.flags & (static_cast<std::uint32_t>(term.GetValue(0)) << 1) & Contact::AnyButObjects;
}

// The record of the command by which the object attacks; null without one.
const CAttackResultRecord* GetWeaponRecord(const CBattleObject& object)
{
    const CAttackResultManager* results = object.GetAttackResult();
    return results ? results->GetRecord(object.m_combat.commandSlot) : nullptr;
}

TermAnswer CheckQuantities(TermRun& run, CBattleObject& object, int item)
{
    enum
    {
        kVariable,
        kMoveFrame,
        kSameValue,
        kCombo,
        kWeaponHits,
        kUsedUp,
        kUsedUpOrTouching,
        kArea = 8
    };
    switch (item)
    {
    case kVariable:
        return run.Load(object.m_move.generalValue);
    case kMoveFrame:
        return run.Load(object.m_move.moveFrames);
    case kSameValue:
        // Answers with the number that is already in `run`, left there by an earlier step of the
        // path.
        return run.Load(run.value);
    case kCombo:
        return run.Load(object.GetAttackResult() ? object.GetAttackResult()->m_hits.combo : 0);
    case kWeaponHits:
        return run.Load(GetWeaponRecord(object) ? GetWeaponRecord(object)->m_hits.combo : 0);
    case kUsedUp:
        return Verdict(object.IsDead() || HasNoHitsLeft(object));
    case kUsedUpOrTouching:
        // The term's first value picks the map contacts that count, whether the object touches or
        // overlaps them.
        return Verdict(object.IsDead() || MeetsMap(object.m_contact.touching, run.term) ||
                       MeetsMap(object.m_contact.overlapping, run.term) || HasNoHitsLeft(object));
    case kArea:
        return run.Load(m_opMap ? m_opMap->GetGroundValue(object.GetX()) : 0);
    }
    return No;
}

// In the dungeon a heroine's move may come from the group of its record.
bool IsPlaying(const CMeka& unit, int group, int move)
{
    const bool isRecordsGroup =
        g_gameMode == GameMode::Diravi && unit.IsHeroine() && unit.m_pWazaData && unit.m_pWazaData->wazaGroup == group;
    return (unit.m_move.running.group == group || isRecordsGroup) && unit.m_move.running.move == move;
}

TermAnswer CheckFacing(TermRun& run, const CBattleObject& object, int item)
{
    enum
    {
        kFaceToFace = 24,
        kBackToBack,
        kBehind,
        kInFront
    };
    const CBattleObject* other = GetObject(run.term, 1, run.subject);
    if (!other)
        return NoObject2;
    // At equal x there is no ahead or behind, so none of the four items holds.
    if (other->GetX() == object.GetX())
        return No;
    const bool facesRight = IsFacingRight(object.GetDirection());
    const bool isAhead = (other->GetX() > object.GetX()) == facesRight;
    const bool isSameWay = IsFacingRight(other->GetDirection()) == facesRight;
    // Exactly one of the four items fits a pair. An object at 100 facing right and another at 200
    // facing left are face to face; if the other faces right too, the object is behind it.
    return Verdict(item == (isSameWay ? (isAhead ? kBehind : kInFront) : (isAhead ? kFaceToFace : kBackToBack)));
}

// The motion that an item of the unit states asks for; None for the others.
int GetAskedMotion(int item)
{
    using namespace MotionNo;
    // The item is the index: 11 asks for Down. None marks places that ask for no motion, among
    // them 8 and 13, which CheckUnitState has answered before it gets here.
    constexpr int kMotions[] = {None,      Stand,        Walk,        Dash, SearchDash,
                                None,      FrontRolling, BackRolling, None, MotionNo::Recoil,
                                KnockAway, Down,         Stun,        None, WakeUp};
    return item < std::ssize(kMotions) ? kMotions[item] : None;
}

TermAnswer CheckUnitState(TermRun& run, CBattleObject& object, int item)
{
    enum
    {
        kGuarding = 8,
        kUncontrollable = 13,
        kPlaying = 16,
        kEngaged,
        kHeroine,
        kAlly,
        kNoHeroine,
        kProtected,
        kSupportUsed,
        kIsSubject,
        kFirstFacing,
        kLastFacing = kFirstFacing + 3,
    };
    constexpr int kPlayersSide = 1;
    // Null for an object that is no unit. The questions that go through `unit` then say no, while
    // kNoHeroine can still say yes.
    const CMeka* unit = AsUnit(&object);
    switch (item)
    {
    case kGuarding:
        return Verdict(unit && unit->IsGuarding());
    case kUncontrollable:
        return Verdict(unit && unit->IsUncontrollable());
    case kPlaying:
        return Verdict(unit && IsPlaying(*unit, run.term.GetValue(0), run.term.GetValue(1)));
    case kEngaged:
        return Verdict(object.GetAttackResult() && object.GetAttackResult()->m_nEngagedTimer > 0);
    case kHeroine:
        return Verdict(object.IsHeroine());
    case kAlly:
        return Verdict(!object.IsHeroine() && object.GetSide() == kPlayersSide);
    case kNoHeroine:
        return Verdict(!object.IsHeroine());
    case kProtected:
        return Verdict(unit && unit->m_combat.protection != 0);
    case kSupportUsed:
        return Verdict(unit && unit->HasFlag(ObjectFlag::SupportUsed));
    case kIsSubject:
        return Verdict(&object == &run.subject);
    }
    if (item >= kFirstFacing && item <= kLastFacing)
        return CheckFacing(run, object, item);
    return Verdict(unit && GetAskedMotion(item) != MotionNo::None && unit->m_motionNo == GetAskedMotion(item));
}

// Items 0 to 3 look at the objects that its weapon keeps alive, 4 to 7 at those of its owner.
TermAnswer CheckLiveObjects(TermRun& run, CBattleObject& object, int item)
{
    enum
    {
        kIsOldest,
        kIsOverLimit,
        kIndex,
        kCount,
        kQuestions
    };
    static const std::vector<CObjectPointer> kNone;
    // Items 4 to 7 repeat the questions of 0 to 3 for another list, so the remainder by 4 picks
    // the question and this flag the list.
    const bool isOfOwner = item >= kQuestions;
    const CMeka* owner = GetActingUnit(object);
    if (item >= 2 * kQuestions)
        return No;
    if (isOfOwner && !owner)
        return NoObject1;

    const CAttackResultRecord* weapon = GetWeaponRecord(object);
    // Without a weapon record the empty list stands in, which gives index -1 and count 0.
    const std::vector<CObjectPointer>& list = isOfOwner ? owner->m_ownedObjects : weapon ? weapon->m_touched : kNone;
    const auto found = std::ranges::find(list, &object, &CObjectPointer::Get);
    const int index = found == list.end() ? -1 : static_cast<int>(found - list.begin());
    const int base = isOfOwner ? run.percentBase : 0;
    switch (item % kQuestions)
    {
    case kIsOldest:
        return Verdict(index == 0);
    case kIsOverLimit:
        // The index starts at 0: with limit 3, the objects at 0 to 2 are within it and the fourth
        // is over.
        return Verdict(index >= (isOfOwner ? owner->m_nOwnedLimit : object.m_combat.hitLimit));
    case kIndex:
        return run.Load(index, base);
    default:
        return run.Load(static_cast<int>(list.size()), base);
    }
}

// Pressed, held, and twice not held.
TermAnswer CheckButton(const ObjectInput& input, std::uint32_t button, int question)
{
    // Questions 2 and 3 are the same. A button mask of 0 is never pressed or held, so it gets a
    // yes only from those two.
    return Verdict(question == 0   ? input.pressed & button
                   : question == 1 ? input.held & button
                                   : !(input.held & button));
}

TermAnswer CheckInput(TermRun&, CBattleObject& object, int item)
{
    enum
    {
        kWeaponButton = 0,
        kSteering = 4,
        kNotSteering = 6,
        kBoost = 8,
        kDoubleTap = 12
    };
    const CMeka* owner = GetActingUnit(object);
    // A missing owner is a plain No here, not NoObject1, so inverting the term makes it true.
    if (!owner || item > kDoubleTap)
        return No;
    if (item == kDoubleTap)
        return Verdict(owner->GetInputHistory().doubleTap);
    // The ranges are tested from the top down, so each test needs only its lower bound: 8 to 11
    // are the boost, 4 to 7 the steering, and the rest the weapon's button.
    if (item >= kBoost)
        return CheckButton(owner->m_input, BattleButton::Boost, item - kBoost);
    // A direction of 0 or more means steering. Items 4 and 5 ask for it, 6 and 7 for its absence.
    if (item >= kSteering)
        return Verdict((owner->GetInputHistory().direction >= 0) == (item < kNotSteering));

    // For the computer, button A stands for the command, whichever slot the object belongs to.
    if (owner->m_nControlType == ControlType::Computer)
        return CheckButton(owner->m_input, BattleButton::A, item - kWeaponButton);
    if (owner->m_nControlType != ControlType::Player && owner->m_nControlType != ControlType::Partner)
        return No;
    const int index = object.GetCommandButton();
    // Index 2 gives A shifted by two places. An object without a button has an index below 0 and
    // gets mask 0, for which CheckButton says yes only to the questions for not held.
    return CheckButton(owner->m_input, index >= 0 ? BattleButton::A << index : 0, item - kWeaponButton);
}

TermAnswer CheckGauges(TermRun& run, CBattleObject& object, int item)
{
    enum
    {
        kHp,
        kExcite,
        kExciteRoom,
        kExciteAgain = 6,
        kWeakPoint
    };
    const CMeka* unit = GetActingUnit(object);
    switch (item)
    {
    case kHp:
        // Hit points are the object's own; the other gauges are those of the unit that acts for
        // it.
        return run.Load(object.m_combat.hp, object.m_combat.maxHp);
    case kExcite:
    case kExciteAgain:
        return unit ? run.Load(unit->GetExcite(), unit->GetExciteGaugeMax()) : run.Load(0);
    case kExciteRoom:
        // With 120 of 300 filled, the room is 180, which CheckCompare sees as 60 percent.
        return unit ? run.Load(unit->GetExciteGaugeMax() - unit->GetExcite(), unit->GetExciteGaugeMax()) : run.Load(0);
    case kWeakPoint:
        return unit ? run.Load(unit->GetWeakPointData()->GetAmount(), CWeakPoint::kFull) : run.Load(0);
    }
    return No;
}

// A heroine opens her chain on the ground or in the air, against a target that cannot answer or with a burst move.
bool IsFirstOfChain(const CMeka& unit)
{
    constexpr int kChainLength = 6;
    constexpr int kBurstCategory = 1;
    const CMeka* target = AsUnit(unit.GetTarget());
    const bool isBurstMove = unit.m_pWazaData && unit.m_pWazaData->category == kBurstCategory;
    if (!unit.IsHeroine() || !target || !(target->IsUncontrollable() || isBurstMove))
        return false;
    // Two rows of six command slots are searched, 0 to 5 and 8 to 13. The first slot of a row that
    // has a move is its opener: with 0 and 1 empty, that is slot 2. A row without moves has no
    // opener. FindCommandSlot must give a slot for each of these numbers, since its result is used
    // at once.
    for (const int first : {0, 8})
    {
        int slot = first;
        while (slot < first + kChainLength && CBattleCommon::FindCommandSlot(0, slot)->move < 0)
            ++slot;
        if (slot < first + kChainLength && slot == unit.m_combat.commandSlot)
            return true;
    }
    return false;
}

TermAnswer CheckAttackState(TermRun& run, CBattleObject& object, int item)
{
    enum
    {
        kUnitHitsLeft,
        kShotHitsLeft,
        kHasHit,
        kCanCancel,
        kCpuCanCancel,
        kWasHit,
        kArmourWasHit,
        kBroken,
        kBursting,
        kFirstOfChain,
    };
    constexpr int kUnlimitedHits = 9999;
    const CMeka* unit = AsUnit(&object);
    switch (item)
    {
    case kUnitHitsLeft:
    case kShotHitsLeft:
        // A negative count is loaded as 9999, so that comparisons see plenty left. The event's hit
        // count is the base: 2 left of 5 are 40 percent.
        if (const CAttack* attack =
                GetActiveAttack(object, item == kUnitHitsLeft ? EventKind::HitMeka : EventKind::HitTama))
            run.Load(attack->m_nHitsLeft < 0 ? kUnlimitedHits : attack->m_nHitsLeft, attack->GetHitEvent().hitCount);
        // Yes even without an active attack; `run` then still holds what an earlier step loaded.
        return Yes;
    case kHasHit:
        return Verdict(object.GetLink(Link::LastHit));
    case kCanCancel:
        return Verdict(unit && unit->m_nCancelState == CancelState::Free);
    case kCpuCanCancel:
        return Verdict(unit && unit->m_nCancelState == CancelState::FreeForCpu);
    case kWasHit:
        return Verdict(object.GetLink(Link::LastAttacker));
    case kArmourWasHit:
        return Verdict(unit && unit->GetLink(Link::LastAttacker) && unit->GetArmourSum() >= 1);
    case kBroken:
        return Verdict(unit && unit->HasFlag(ObjectFlag::GuardBroken));
    case kBursting:
        return Verdict(unit && unit->HasFlag(ObjectFlag::BurstMode));
    case kFirstOfChain:
        return Verdict(unit && IsFirstOfChain(*unit));
    }
    return No;
}

bool HasMet(const ContactSet& contacts, const CTerm& term, int question)
{
    enum
    {
        kAnything,
        kUnit,
        kShot,
        kBullet,
        kLaser,
        kMapObject,
        kMap,
        kMapOrObject
    };
    const auto meets = [&](ObjectType type) { return contacts.Meets(Contact::Object, type); };
    switch (question)
    {
    case kAnything:
        return contacts.Meets(Contact::Any, kAnyObjectType);
    case kUnit:
        return meets(ObjectType::Unit);
    case kShot:
        return meets(ObjectType::Bullet) || meets(ObjectType::Laser);
    case kBullet:
        return meets(ObjectType::Bullet);
    case kLaser:
        return meets(ObjectType::Laser);
    case kMapObject:
        return meets(ObjectType::MapObject);
    case kMap:
        return MeetsMap(contacts, term);
    default:
        return meets(ObjectType::MapObject) || MeetsMap(contacts, term);
    }
}

bool IsOutsideView(const CBattleObject& object, int margin)
{
    if (!m_opCamera)
        return false;
    const Rect& view = m_opCamera->GetViewRect();
    const int x = object.GetX();
    // Both y and the height z move an object up the screen, while rows count downwards, hence the
    // minus.
    const int row = -(object.GetY() + object.GetZ());
    // A positive margin widens the view: with 50 and a right edge at 800, x 850 is still inside
    // and 851 is not.
    return x < view.left - margin || x > view.right + margin || row < view.top - margin || row > view.bottom + margin;
}

TermAnswer CheckContact(TermRun& run, CBattleObject& object, int item)
{
    enum
    {
        kTouching = 0,
        kOverlapping = 8,
        kGrounded = 16,
        kLanded,
        kGroundedAbove,
        kOffScreen
    };
    // Items 0 to 7 and 8 to 15 put the same eight questions to the two contact sets.
    if (item < kOverlapping)
        return Verdict(HasMet(object.m_contact.touching, run.term, item - kTouching));
    if (item < kGrounded)
        return Verdict(HasMet(object.m_contact.overlapping, run.term, item - kOverlapping));
    switch (item)
    {
    case kGrounded:
        return Verdict(object.IsGrounded());
    case kLanded:
        return Verdict(object.IsGrounded() || object.IsTouching(Contact::Floor, kAnyObjectType));
    case kGroundedAbove:
        return Verdict(object.IsGrounded() && object.GetZ() > 0);
    case kOffScreen:
        return Verdict(IsOutsideView(object, run.term.GetValue(0)));
    }
    return No;
}

TermAnswer CheckMultiLock(TermRun& run, CBattleObject& object, int item)
{
    enum
    {
        kCount,
        kLocksLeft,
        kStocksLeft,
        kUnlockedInRange,
        kUnlocked,
        kEnemiesInRange,
        kEnemies,
        kIndex,
        kLocksAhead,
        kRangeFull,
    };
    const CMultiLock* locks = FindMultiLock(object);
    if (!locks)
        return NoObject1;
    switch (item)
    {
    case kCount:
        return run.Load(locks->GetCount());
    case kLocksLeft:
        return run.Load(CMultiLock::kMostLocks - locks->GetCount());
    case kStocksLeft:
        // Whole stocks only, as the division drops a started one. Each lock already held takes one
        // stock off.
        return run.Load(GetActingUnit(object)->GetExcite() / kGaugeStock - locks->GetCount());
    case kUnlockedInRange:
    case kUnlocked:
        return run.Load(locks->CountTargets(false, item == kUnlockedInRange));
    case kEnemiesInRange:
    case kEnemies:
        return run.Load(locks->CountTargets(true, item == kEnemiesInRange));
    case kIndex:
        return run.Load(locks->m_nCurrent);
    case kLocksAhead:
        return run.Load(locks->GetCount() - locks->m_nCurrent);
    case kRangeFull:
        return Verdict(locks->IsRangeFull());
    }
    return No;
}

TermAnswer CheckUnitExtras(TermRun& run, CBattleObject& object, int item)
{
    constexpr int kAlternateForm = 0;
    constexpr int kSkillEffects[] = {90, 140, 141}; // of the items from 1 on
    const CMeka* unit = GetActingUnit(object);
    if (item == kAlternateForm)
        return run.Load(unit ? unit->m_nAlternateForm : 0);
    // Item 0 has returned already, so 1 to 3 remain and item - 1 is the index: item 2 asks for
    // 140.
    if (item > std::ssize(kSkillEffects))
        return No;
    if (!unit)
        return NoObject1;
    return Verdict(unit->GetHeroine() >= 0 && unit->HasSkill(kSkillEffects[item - 1]));
}

using GroupCheck = TermAnswer (*)(TermRun&, int item);

// A check of the term's first object.
template <TermAnswer (*CheckOf)(TermRun&, CBattleObject&, int), TermAnswer WithoutObject = NoObject1>
TermAnswer OfObject(TermRun& run, int item)
{
    // `WithoutObject` is the answer when the object cannot be found. NoObject1 survives the
    // inversion of a term, while the Yes of the live objects turns into No.
    CBattleObject* object = GetObject(run.term, 0, run.subject);
    return object ? CheckOf(run, *object, item) : WithoutObject;
}

// The first of the unit states is that there is no such object.
TermAnswer CheckStateOrMissing(TermRun& run, int item)
{
    // For item 0 CheckUnitState itself says No, as that item asks for no motion. NoObject1 can
    // then only come from OfObject, which makes it the sign of a missing object.
    const TermAnswer answer = OfObject<CheckUnitState>(run, item);
    return item == 0 ? Verdict(answer == NoObject1) : answer;
}

// Groups without a check are menus, or are read instead of checked.
constexpr std::array<GroupCheck, kTermCheckCount> TermCheckTable = [] {
    // All places start as null. RunTermCheck answers No for those, and Evaluate still walks on
    // through such a group when its item has a jump.
    std::array<GroupCheck, kTermCheckCount> checks{};
    checks[kTermRoot] = CheckRoot;
    checks[kTermMoveChange] = OfObject<CheckMoveChange>;
    checks[kTermCompare] = CheckCompare;
    checks[kTermRandom] = CheckRandom;
    checks[kTermQuantities] = OfObject<CheckQuantities>;
    checks[kTermUnitState] = CheckStateOrMissing;
    checks[kTermLiveObjects] = OfObject<CheckLiveObjects, Yes>;
    checks[kTermGeometry] = CheckGeometry;
    checks[kTermInput] = OfObject<CheckInput>;
    checks[kTermGauges] = OfObject<CheckGauges>;
    checks[kTermAttackState] = OfObject<CheckAttackState>;
    checks[kTermContact] = OfObject<CheckContact>;
    checks[kTermMultiLock] = OfObject<CheckMultiLock>;
    checks[kTermUnitExtras] = OfObject<CheckUnitExtras>;
    return checks;
}();

} // namespace

// Does not test the group: the caller must keep it from 0 to below kTermCheckCount, as Evaluate
// does.
TermAnswer RunTermCheck(TermRun& run, int group, int item)
{
    return TermCheckTable[group] ? TermCheckTable[group](run, item) : No;
}
