/*
 * Moves an object towards its target pixel by pixel and holds it where its touch rules meet other
 * objects, the ends of the map or the floor. MoveWithContact chooses between a plain floor check
 * and MoveShapes, which has a ContactStep collect barriers, objects before map, and then walk
 * against them. What was met stays in the object's m_contact, and pairs go to the hit pair
 * registry to be pushed apart later. The barriers are shared by all moves, so one walk must end
 * before the next ContactStep is made.
 */
#include "battle/object/ContactStep.h"

#include "battle/object/BattleObject.h"
#include "battle/object/BattleObjectList.h"
#include "battle/object/ContactPairRegistry.h"
#include "battle/object/VectorManager.h"
#include "battle/stage/Map.h"
#include "engine/collision/Shapes.h"
#include "state/BattleScene.h"

#include <algorithm>
#include <optional>

using collision::CShapeList;

namespace
{

// Rectangles in this file include all four edges, and y grows upwards: `top` is the lower edge.

constexpr int kNoRelation = -1;
// The only rule that also ends the sideways way after a hit; other rules just refuse the single
// step.
constexpr int kStopRule = 1;
// These values come from the second half of the touch table and decide which horizontal edges of
// the other object hold this one. Its vertical edges do not depend on them.
constexpr int kPushBoth = 1;
constexpr int kPushFromBelow = 2;
constexpr int kPushFromAbove = 3;
constexpr int kEdgeAttribute = 2;
constexpr int kLineReach = 32767; // of the lines of the map, around the object

enum class Way
{
    Left,
    Right,
    Down,
    Up,
};

// Between a fighter's body and the end of the map. Limbs and weapon, and the whole figure when it lies, reach some
// three widths of that body beyond it.
constexpr int kMarginInBodies = 3;
constexpr int kLargestMargin = 160;

// A line that an object cannot cross in one direction.
struct Barrier
{
    Way way;
    Rect line; // from the object's start
    // The bit that a hit sets in the touching flags.
    std::uint32_t contact;
    // Null for the lines of the map.
    CBattleObject* object;
    int rule;
    bool pushesBack; // a hit also takes back the sideways steps made so far
    // When not 0, a hit stores it as the object's ground attribute.
    int attribute = 0;
    // Refused steps, which the registry later takes as a distance to push.
    int blockedSteps = 0;
};

// Kept between calls for their memory.
std::vector<Barrier> g_barriers;
std::vector<CBattleObject*> g_neighbours;
// The sets of the move before. They are swapped with those of the object, not copied, and swapped
// back if it stands still.
ContactSet g_formerTouching;
ContactSet g_formerOverlapping;

bool Meet(const Rect& a, const Rect& b)
{
    // Edges belong to the rectangles, so 0 to 10 and 10 to 20 do meet.
    return a.left <= b.right && b.left <= a.right && a.top <= b.bottom && b.top <= a.bottom;
}

Rect GetBounds(const CShapeList& shapes)
{
    return {shapes.GetLeft(), shapes.GetTop(), shapes.GetRight(), shapes.GetBottom()};
}

// The entry of `object`'s touch table that is about `other`.
int GetRelation(const CBattleObject& object, const CBattleObject& other)
{
    const bool isOwn = other.m_nTeamSlot == object.m_nTeamSlot;
    if (other.IsUnit())
        return isOwn ? Touch::OwnUnit : Touch::EnemyUnit;
    if (other.IsShot())
        return isOwn ? Touch::OwnShot : Touch::EnemyShot;
    if (other.GetType() == ObjectType::MapObject)
        return other.HasFlag(ObjectFlag::TouchesAsEnemy) ? Touch::EnemyUnit : Touch::MapObject;
    // Other types have no entry in the table; HasRule checks for this before it uses the relation
    // as an index.
    return kNoRelation;
}

bool HasRule(const CBattleObject& object, int relation)
{
    // The table has two halves, and an entry in either is enough to make the other object matter.
    const TouchTable& rules = object.m_contact.rules;
    return relation != kNoRelation && (rules[relation] != 0 || rules[Touch::Push + relation] != 0);
}

// An idle partner, and a fallen unit that no longer counts, are in nobody's way.
bool IsOutOfPlay(const CBattleObject& object)
{
    return (object.IsPartner() && !object.IsPartnerAttacking() && !object.IsInWaza()) ||
           (object.IsUnit() && object.IsDead() && object.IsTransient());
}

bool IsObstacle(const CBattleObject& object, const CBattleObject& other)
{
    if (other.GetPartnerObject() == &object || IsOutOfPlay(other))
        return false;
    // The object's own rule was checked in FindNeighbours. Here the other one must have a rule for
    // the object as well, unless the object is a shot.
    const bool answers = HasRule(other, GetRelation(other, object));
    if (!object.IsShot())
        return answers;
    // A shot needs no answering rule except from a unit with protection.
    if (!other.IsUnit() || other.m_combat.protection == 0)
        return true;
    return answers && !(other.IsPartner() && other.HasFlag(ObjectFlag::SupportUsed));
}

void Land(CBattleObject& object)
{
    CVectorManager& vectors = object.GetVectors();
    // Only the speed along the ground remains. The flag is set before OnLanded is called, which
    // happens only on the change from air to floor.
    vectors.m_nLength = vectors.m_nGroundLength;
    const bool wasInAir = !object.HasFlag(ObjectFlag::Grounded);
    object.SetFlag(ObjectFlag::Grounded);
    if (wasInAir)
        object.OnLanded();
}

void LeaveFloor(CBattleObject& object, const Vector3& way, bool tells)
{
    // When the real way differs from the planned displacement, the speed is taken from the real
    // one.
    if (CVectorManager& vectors = object.GetVectors(); way != vectors.m_displacement)
        vectors.m_nLength = GetLength(way);
    // OnLeftFloor runs while the object still counts as grounded; the flag is cleared after it,
    // whether or not the event is told.
    if (tells && object.HasFlag(ObjectFlag::Grounded))
        object.OnLeftFloor();
    object.SetFlag(ObjectFlag::Grounded, false);
}

// The pixels of a way in x and y, one at a time and evenly mixed; of two that fall together, x first.
class UnitSteps
{
public:
    explicit UnitSteps(const Vector3& way)
        : m_leftX(std::abs(way.x)), m_leftY(std::abs(way.y)), m_wayX(way.x < 0 ? Way::Left : Way::Right),
          m_wayY(way.y < 0 ? Way::Down : Way::Up)
    {
        // The depth only makes the scale finer, and more than two changes no order.
        const int depth = std::clamp(std::abs(way.z), 1, 2);
        // The interval of each axis is the length of the other, so the longer way comes due more
        // often. A way of 4 and 2 gives intervals of 2 and 4 and the order x, y, x, x, y, x. The
        // due times grow to about the product of both lengths, hence 64 bits.
        m_intervalX = std::int64_t{std::max(m_leftY, 1)} * depth;
        m_intervalY = std::int64_t{std::max(m_leftX, 1)} * depth;
        m_dueX = m_intervalX / 2;
        m_dueY = m_intervalY / 2;
    }

    // What is left of the way along y goes on as before.
    void DropSideways() { m_leftX = 0; }

    std::optional<Way> Next()
    {
        if (m_leftX > 0 && (m_leftY == 0 || m_dueX <= m_dueY))
        {
            --m_leftX;
            m_dueX += m_intervalX;
            return m_wayX;
        }
        if (m_leftY == 0)
            return std::nullopt;
        --m_leftY;
        m_dueY += m_intervalY;
        return m_wayY;
    }

private:
    int m_leftX;
    int m_leftY;
    Way m_wayX;
    Way m_wayY;
    std::int64_t m_intervalX;
    std::int64_t m_intervalY;
    std::int64_t m_dueX;
    std::int64_t m_dueY;
};

// One move of an object with shapes. Places are pixels from its start.
class ContactStep
{
public:
    // The way is the difference of whole pixels, so a move within one pixel has no steps. The
    // swept area is a pixel wider on both sides to find what stands right beside the object: edges
    // at -10 and 10 with a way of 5 give -11 to 16.
    ContactStep(CBattleObject& object, const Vector3& start, const Vector3& target)
        : m_object(object), m_contact(object.m_contact), m_start(ToWhole(start)), m_way(ToWhole(target) - m_start),
          m_shapes(object.GetHitShapes()),
          m_bounds(object.GetHitBounds()), m_innerBounds{m_bounds.left + 1, m_bounds.top + 1, m_bounds.right - 1,
                                                         m_bounds.bottom - 1},
          m_swept{m_bounds.left + std::min(m_way.x, 0) - 1, m_bounds.top + std::min(m_way.y, 0),
                  m_bounds.right + std::max(m_way.x, 0) + 1, m_bounds.bottom + std::max(m_way.y, 0)}
    {
        g_barriers.clear();
    }

    void CollectObjects();
    void CollectMap();
    // Where it ends, when something has been in its way.
    std::optional<Point> Walk();
    bool HasLanded() const { return m_hasLanded; }

private:
    void FindNeighbours(ObjectType type);
    void CollectObject(CBattleObject& other);
    bool IsSwept(const CShapeList& shapes) const;
    const CShapeList& GetInnerShapes();
    Barrier* FindBarrier(Way way, Point place);
    void NoteHit(Barrier& barrier);

    CBattleObject& m_object;
    ObjectContact& m_contact;
    const Vector3 m_start;
    const Vector3 m_way;
    const CShapeList& m_shapes;
    const Rect m_bounds;
    const Rect m_innerBounds;
    const Rect m_swept;
    CShapeList m_innerShapes; // a pixel smaller, so that touching does not count
    bool m_hasLanded = false;
};

const CShapeList& ContactStep::GetInnerShapes()
{
    // Made on first use, since many moves meet nothing.
    if (m_innerShapes.IsEmpty())
    {
        m_innerShapes = m_shapes;
        m_innerShapes.Inflate(-1, -1, -1);
    }
    return m_innerShapes;
}

void ContactStep::CollectObjects()
{
    g_neighbours.clear();
    FindNeighbours(ObjectType::Unit);
    FindNeighbours(ObjectType::MapObject);
    if (HasRule(m_object, Touch::EnemyShot) || HasRule(m_object, Touch::OwnShot))
    {
        FindNeighbours(ObjectType::Bullet);
        FindNeighbours(ObjectType::Laser);
    }
    // An object that is out of play itself is not held by others either.
    if (g_neighbours.empty() || IsOutOfPlay(m_object))
        return;
    // They were gathered type by type. FindBarrier takes the first barrier that fits, so their
    // order decides which object is hit, and sorting ties it to the serials.
    std::ranges::sort(g_neighbours, {}, &CBattleObject::GetSerial);
    for (CBattleObject* other : g_neighbours)
        if (IsObstacle(m_object, *other))
            CollectObject(*other);
}

// Those that it has a rule for and may reach.
void ContactStep::FindNeighbours(ObjectType type)
{
    // Neighbours are compared at their places in the world, so the swept area is shifted there
    // from the start.
    const Rect swept = m_swept.Shifted(m_start.x, m_start.y);
    for (CBattleObject& other : GetObjectsOfType(type))
    {
        if (&other == &m_object || !HasRule(m_object, GetRelation(m_object, other)))
            continue;
        const Rect bounds = other.IsUnit()       ? other.GetHitBounds()
                            : other.m_model.unit ? GetBounds(other.GetRotatedBodyShapes())
                                                 : GetBounds(other.m_contact.bodyShapes);
        if (Meet(bounds.Shifted(other.m_nX, other.m_nY), swept))
            g_neighbours.push_back(&other);
    }
}

bool ContactStep::IsSwept(const CShapeList& shapes) const
{
    // The first shape alone tells whether depth counts, so the list must not be empty;
    // MoveWithContact sees to that.
    const collision::CShape& own = *m_shapes.GetShapes().front();
    const collision::CRect flat(m_swept.left, m_swept.top, m_swept.right, m_swept.bottom);
    const collision::CBox deep(m_swept.left, m_swept.top, m_swept.right, m_swept.bottom,
                               own.GetFront() + std::min(m_way.z, 0), own.GetBack() + std::max(m_way.z, 0));
    return std::ranges::any_of(shapes.GetShapes(), [&](const auto& shape) {
        return own.HasDepth() ? shape->IsHit(deep) : shape->IsHit(flat);
    });
}

void ContactStep::CollectObject(CBattleObject& other)
{
    CShapeList shapes = other.IsUnit() ? other.GetHitShapes() : other.GetRotatedBodyShapes();
    // From here on the other object is placed relative to the start, so the object's own shapes
    // need no shifting.
    const Vector3 place = other.GetPosition() - m_start;
    shapes.Move(place.x, place.y, place.z);
    if (!IsSwept(shapes))
        return;

    const int relation = GetRelation(m_object, other);
    const int rule = m_contact.rules[relation];
    const bool meets = shapes.IsHit(m_shapes);
    // Shapes that share only an edge meet at full size but not when one is shrunk by a pixel: that
    // is touching, not overlapping.
    const bool overlaps = meets && shapes.IsHit(GetInnerShapes());
    if (overlaps)
    {
        m_contact.overlapping.Add(other);
        // Added without steps, because Resolve measures the overlap itself.
        CBattleCommon::GetHitPairRegistry().AddPair(m_object, other);
    }
    else if (meets)
    {
        m_contact.touching.Add(other);
    }

    // Something that was already touched at the start should give no ground at all, so a hit on it
    // returns x to the start.
    const bool pushesBack = meets && !overlaps && rule == kStopRule;
    const auto add = [&](Way way, const Rect& line) {
        g_barriers.push_back({way, line, Contact::Object, &other, rule, pushesBack});
    };
    // Out of an overlap there is always a way.
    const Rect box = GetBounds(shapes);
    // In an overlap only the side towards the other object is closed. At the same x it counts as
    // being on the right, so the way to the left stays open.
    const bool isOnTheLeft = other.m_nX < m_object.m_nX;
    if (!overlaps || isOnTheLeft)
        add(Way::Left, {box.right, box.top, box.right, box.bottom});
    if (!overlaps || !isOnTheLeft)
        add(Way::Right, {box.left, box.top, box.left, box.bottom});

    // These edges hold even in an overlap. The way down ends at box.bottom, the upper edge, which
    // lets an object stand on another.
    const int push = m_contact.rules[Touch::Push + relation];
    if (push == kPushBoth || push == kPushFromAbove)
        add(Way::Down, {box.left, box.bottom, box.right, box.bottom});
    if (push == kPushBoth || push == kPushFromBelow)
        add(Way::Up, {box.left, box.top, box.right, box.top});
}

void ContactStep::CollectMap()
{
    if (const int rule = m_contact.rules[Touch::MapEdge]; rule != 0)
    {
        const Rect limits = GetSideLimits(m_object);
        const int left = limits.left - m_start.x;
        const int right = limits.right - m_start.x;
        // Reaching the line is enough. With the end at -30 and the object's edge at -30, the inner
        // edge is at -29, so the object touches but does not overlap.
        const auto crosses = [&](const Rect& area) { return area.left <= left || area.right >= right; };
        const bool overlaps = crosses(m_innerBounds);
        const bool touches = !overlaps && crosses(m_bounds);
        m_contact.overlapping.flags |= overlaps ? Contact::MapEdge : 0u;
        m_contact.touching.flags |= touches ? Contact::MapEdge : 0u;

        const auto add = [&](Way way, int x) {
            const Rect line{x, m_swept.top - kLineReach, x, m_swept.bottom + kLineReach};
            g_barriers.push_back(
                {way, line, Contact::MapEdge, nullptr, rule, touches && rule == kStopRule, kEdgeAttribute});
        };
        if (m_swept.left <= left)
            add(Way::Left, left);
        if (m_swept.right >= right)
            add(Way::Right, right);
    }

    // Relative to the start as well: from a height of 100 above a floor at 0 it lies at -100, and
    // a fall of 30 pixels does not reach it.
    const int floor = GetFloorHeight() - m_start.y;
    if (const int rule = m_contact.rules[Touch::Floor]; rule != 0 && m_swept.top <= floor)
    {
        const Rect line{m_swept.left - kLineReach, floor, m_swept.right + kLineReach, floor};
        g_barriers.push_back({Way::Down, line, Contact::Floor, nullptr, rule, false});
    }
}

Barrier* ContactStep::FindBarrier(Way way, Point place)
{
    for (Barrier& barrier : g_barriers)
    {
        // The line is shifted against the way, which saves moving all shapes at each step. With
        // the right edge at 10, the inner one at 9 and a line at 15, five steps bring the line to
        // 10 and pass; the sixth brings it to 9 and is refused. The object thus ends with its edge
        // on the line.
        const Rect line = barrier.line.Shifted(-place.x, -place.y);
        if (barrier.way != way || !Meet(line, m_innerBounds))
            continue;
        // The lines of the map reach past any shape.
        if (!barrier.object)
            return &barrier;
        // The rectangle was only a first check; the gaps between the shapes inside it let the line
        // through.
        const collision::C2DLineSegment segment(line.left, line.top, line.right, line.bottom);
        if (std::ranges::any_of(GetInnerShapes().GetShapes(), [&](const auto& shape) { return shape->IsHit(segment); }))
            return &barrier;
    }
    return nullptr;
}

void ContactStep::NoteHit(Barrier& barrier)
{
    ++barrier.blockedSteps;
    m_contact.touching.flags |= barrier.contact;
    if (barrier.attribute != 0)
        m_contact.groundAttribute = barrier.attribute;
    // Any barrier below counts as a landing, another object as much as the floor.
    m_hasLanded |= barrier.way == Way::Down;
}

std::optional<Point> ContactStep::Walk()
{
    // A shot that sticks in something only rises and falls.
    bool isHindered = m_object.IsShot() && m_contact.overlapping.flags != 0;
    UnitSteps steps(m_way);
    if (isHindered)
        steps.DropSideways();

    Point place;
    while (const std::optional<Way> way = steps.Next())
    {
        // A refused step is used up and the place stays as it was, so an object held at the side
        // can still fall.
        const Point next{place.x + (*way == Way::Right) - (*way == Way::Left),
                         place.y + (*way == Way::Up) - (*way == Way::Down)};
        Barrier* const barrier = FindBarrier(*way, next);
        if (!barrier)
        {
            place = next;
            continue;
        }
        isHindered = true;
        NoteHit(*barrier);
        // Under other rules each further step tries again and adds to blockedSteps: five refused
        // steps to the left become a push distance of 5.
        if (barrier->rule != kStopRule)
            continue;
        // This holds for barriers in any direction, so landing on a floor with this rule also ends
        // the sideways way.
        steps.DropSideways();
        if (barrier->pushesBack)
            place.x = 0;
    }

    for (const Barrier& barrier : g_barriers)
    {
        if (!barrier.object || barrier.blockedSteps == 0)
            continue;
        // One object can have several barriers that were hit. Add keeps it once in the set, while
        // AddCount sums the steps of all.
        m_contact.touching.Add(*barrier.object);
        CBattleCommon::GetHitPairRegistry().AddCount(m_object, *barrier.object, barrier.blockedSteps);
    }
    // An object that was held ends on a whole pixel; without a result the caller keeps the exact
    // target with its fraction.
    return isHindered ? std::optional(Point{m_start.x + place.x, m_start.y + place.y}) : std::nullopt;
}

void ClearContact(ObjectContact& contact)
{
    contact.touching.Clear();
    contact.overlapping.Clear();
    contact.groundValue = contact.groundAttribute = 0;
}

Vector3 MoveShapes(CBattleObject& object, const Vector3& start, Vector3 target)
{
    ObjectContact& contact = object.m_contact;
    const int formerAttribute = contact.groundAttribute;
    std::swap(contact.touching, g_formerTouching);
    std::swap(contact.overlapping, g_formerOverlapping);
    ClearContact(contact);

    ContactStep step(object, start, target);
    step.CollectObjects();
    if (m_opMap)
        step.CollectMap();
    // The contact sets stay cleared here, so an object with nothing near forgets what it touched
    // before.
    if (g_barriers.empty())
        return target;

    // What stands still goes on touching what it ran into.
    if (target == start)
    {
        // No steps means no hits, so a fresh result would lose the touch. The former sets and
        // ground attribute are put back instead.
        std::swap(contact.touching, g_formerTouching);
        std::swap(contact.overlapping, g_formerOverlapping);
        contact.groundAttribute = formerAttribute;
        return target;
    }
    // A hindered object also keeps the depth it started with.
    if (const std::optional<Point> end = step.Walk())
        target = {ToFixed(end->x), ToFixed(end->y), start.z};
    if (step.HasLanded())
        Land(object);
    return target;
}

bool HasContactRules(const CBattleObject& object)
{
    // Outside such battles contact works only while the script switch is on, and a table of zeros
    // counts as no rules.
    return (IsHudBattle() || g_scriptSwitches.contact != 0) && object.m_contact.rules != TouchTable{};
}

} // namespace

void ContactSet::Add(CBattleObject& object)
{
    flags |= Contact::Object;
    // The set is ordered by serial and holds an object once. Pointers that have become null are
    // skipped in the search.
    const auto later = std::ranges::find_if(
        objects, [&](const BattleObjectPointer& each) { return each && each->GetSerial() >= object.GetSerial(); });
    if (later == objects.end() || later->Get() != &object)
        objects.insert(later, &object);
}

void ContactSet::Clear()
{
    flags = 0;
    objects.clear();
}

CBattleObject* ContactSet::Find(ObjectType type) const
{
    // The first match is the one with the lowest serial; a negative type accepts all.
    for (const BattleObjectPointer& object : objects)
        if (object && (static_cast<int>(type) < 0 || object->GetType() == type))
            return object.Get();
    return nullptr;
}

bool ContactSet::Meets(std::uint32_t mask, ObjectType type) const
{
    // Any flag satisfies this mask, whatever the type. Otherwise the object bit needs an object of
    // that type that still exists.
    if (mask == Contact::Any && flags != 0)
        return true;
    return (mask & flags & Contact::AnyButObjects) || ((mask & Contact::Object) && Find(type));
}

Rect GetSideLimits(const CBattleObject& object)
{
    // The map must exist; callers check m_opMap first.
    Rect limits = m_opMap->GetValidRect();
    if (object.IsUnit() && IsHudBattle())
    {
        const Rect bounds = object.GetHitBounds().Shifted(object.m_nX, 0);
        const int margin = std::clamp(kMarginInBodies * bounds.Width(), 0, kLargestMargin); // a file may say -2
        // The margin holds a unit back but never moves it out. With the map starting at 0 and a
        // margin of 120, a body edge at 300 gives a limit of 120, one at 70 a limit of 70, and one
        // at -5 a limit of 0.
        limits.left = std::clamp(bounds.left, limits.left, limits.left + margin);
        limits.right = std::clamp(bounds.right, limits.right - margin, limits.right);
    }
    return limits;
}

Vector3 MoveWithContact(CBattleObject& object, const Vector3& start, const Vector3& target)
{
    const bool hasFloor = m_opMap && object.m_contact.rules[Touch::Floor] != 0;
    const int floor = GetFloorHeight();
    const bool isAboveFloor = target.y > ToFixed(floor);
    const bool hasRules = HasContactRules(object);
    // Done before the move, so that a landing during it can set the flag again. With contact
    // rules, an object higher than the floor, such as one standing on another, leaves without the
    // event.
    if (hasFloor && isAboveFloor)
        LeaveFloor(object, target - start, !hasRules || floor >= object.m_nY);

    if (hasRules && !object.m_contact.bodyShapes.IsEmpty() && !object.GetHitShapes().IsEmpty())
    {
        const Vector3 end = MoveShapes(object, start, target);
        // A minimum height on the floor stops it before it can bump into that.
        if (hasFloor && object.m_place.minimumHeight == floor && end.y == ToFixed(floor))
            Land(object);
        return end;
    }

    ClearContact(object.m_contact);
    // With rules, a fraction of a pixel above the floor still counts as being on it; without them
    // the exact height decides.
    if (!hasFloor || (hasRules ? ToWhole(target.y) > floor : isAboveFloor))
        return target;
    Land(object);
    return {target.x, ToFixed(hasRules ? ToWhole(start.y) : floor), target.z};
}
