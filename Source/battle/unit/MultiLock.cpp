/*
 * Keeps a unit's list of up to eight locks and the area around it in which objects can be locked.
 * The AddLock methods all go through AddEntry, which makes an entry with its own aim target, and
 * the caller then fills that target in. Update moves the range and each entry's counter, and Draw
 * turns the same counters into zooms and angles, so timing and looks hang together. The search
 * methods pick targets by distance from the base object, and the free functions at the end lead
 * from a battle object to its list.
 */
#include "battle/unit/MultiLock.h"

#include "base/Random.h"
#include "battle/object/AimTarget.h"
#include "battle/object/BattleObjectList.h"
#include "battle/unit/Meka.h"
#include "battle/unit/UnitEffects.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "state/Settings.h"
#include "ui/ObjectManager.h"

#include <algorithm>

namespace
{

// The first two frames of the sprite's three animations.
enum Part
{
    // The order matters: DrawPart takes the value halved as the animation and the remainder as the
    // pattern, so kLockingCorner, 3, is pattern 1 of animation 1.
    kArea,
    kAreaMarker,
    kLockingCursor,
    kLockingCorner,
    kLockedCursor,
    kLockedOrnament,
};

constexpr int kUsualMaxRange = 800; // pixels
// At a growth rate of 100 percent the usual 800 pixels take 80 frames to open; shrinking by 60
// pixels a frame closes them in 14.
constexpr int kGrowth = 1000;       // hundredths of a pixel, each frame
constexpr int kShrinking = 6000;
constexpr int kMarkerPeriod = 120;
constexpr int kLockingFrames = 8;
constexpr int kReleasingFrames = 10;

} // namespace

CMultiLock::CMultiLock(CBattleObject& owner) : m_owner(&owner), m_sound(LoadSoundForLater("MultiLocking"))
{
    m_nLayer = Layer::Battle;
    m_nPriority = DrawPriority::MultiLock;
    m_anime = LoadAnimeShared("MultiLock.spm");
    Reset();
}

CMultiLock::~CMultiLock() = default;

void CMultiLock::Reset()
{
    m_locks.clear();
    m_nCurrent = 0;
    m_nRange = 0;
    m_bAreaVisible = m_bCursorsVisible = true;
    m_startObject.Set(nullptr);
    m_nMaxRange = kUsualMaxRange * kRangeUnit;
    m_nGrowthRate = 100;
}

void CMultiLock::BeginLock()
{
    // The limit, the growth rate and the start object are left as they are, so a move can set them
    // before it begins to lock. Reset is what puts them back.
    m_rangeStep = RangeStep::Grow;
    m_locks.clear();
    m_nCurrent = 0;
    m_nRange = 0;
    m_bAreaVisible = m_bCursorsVisible = true;
}

void CMultiLock::SetRange(int pixels)
{
    // The limit stays at least 1 even for zero or negative pixels, which keeps the bounds of the
    // clamp below in order. A lower limit pulls the present range in at once.
    m_nMaxRange = std::max(MulDiv(pixels, kRangeUnit, 1), 1);
    m_nRange = std::clamp(m_nRange, 0, m_nMaxRange);
}

void CMultiLock::ReleaseLocks()
{
    // The entries stay in the list while their cursors go, and until then GetCount and IsLocked
    // still include them. Update removes them once the counter falls from 10 to below zero, on the
    // eleventh frame.
    m_rangeStep = RangeStep::Shrink;
    for (MultiLockEntry& entry : m_locks)
    {
        entry.state = MultiLockEntry::State::Releasing;
        entry.counter = kReleasingFrames;
    }
}

// Null when the list is full.
CAimTarget* CMultiLock::AddEntry()
{
    if (GetCount() >= kMostLocks)
        return nullptr;
    MultiLockEntry& entry = m_locks.emplace_back();
    // The aim target lives on the heap, so the returned pointer survives when the vector moves its
    // entries. It dies with its entry.
    entry.lock = std::make_unique<CAimTarget>(m_owner.Get());
    // Counted down from 8, the entry turns to Locked on the ninth Update.
    entry.counter = kLockingFrames;
    // A small offset, from -3 to 2 for a non-negative Rand(), keeps the cursors of several locks
    // on one target from covering each other exactly.
    entry.jitter.x = Rand() % 6 - 3;
    entry.jitter.y = Rand() % 6 - 3;
    if (m_sound)
    {
        m_sound->SetVolume(g_settings.systemSeVolume * 8);
        m_sound->Play();
    }
    return entry.lock.get();
}

bool CMultiLock::AddLockObject(CBattleObject* object, bool isHorizontal)
{
    // The range is tested first, so a null or distant object neither takes a place nor plays the
    // sound. An object that is locked already is accepted again; FindNextTarget relies on that for
    // its rounds.
    CAimTarget* lock = IsInRange(object) ? AddEntry() : nullptr;
    if (lock && isHorizontal)
        lock->SetObjectHorizontal(object);
    else if (lock)
        lock->SetObject(object);
    return lock != nullptr;
}

bool CMultiLock::AddLockDirection(int angle, int distance)
{
    CAimTarget* lock = AddEntry();
    if (lock)
        lock->SetAngle(ToWhole(angle), distance);
    return lock != nullptr;
}

bool CMultiLock::AddLockPoint(int x, int y)
{
    CAimTarget* lock = AddEntry();
    if (lock)
        lock->SetPoint(x, y);
    return lock != nullptr;
}

const CAimTarget* CMultiLock::GetLock(int index) const
{
    return index >= 0 && index < GetCount() ? m_locks[index].lock.get() : nullptr;
}

bool CMultiLock::IsLocked(const CBattleObject* object) const
{
    // Only locks in the two unit states count; one on a point or a direction does not make an
    // object locked.
    return object && std::ranges::any_of(m_locks, [object](const MultiLockEntry& entry) {
               const CAimTarget::State state = entry.lock->GetState();
               return (state == CAimTarget::State::Unit || state == CAimTarget::State::UnitLevel) &&
                      entry.lock->GetTarget() == object;
           });
}

CBattleObject* CMultiLock::GetBaseObject() const
{
    // Null when neither pointer holds an object, so callers test it before they measure or draw.
    return m_startObject ? m_startObject.Get() : m_owner.Get();
}

// There must be a base object.
int CMultiLock::GetDistanceTo(const CBattleObject& object) const
{
    return GetDistance(object.GetX() - GetBaseObject()->GetX(), object.GetY() - GetBaseObject()->GetY());
}

bool CMultiLock::IsInRange(const CBattleObject* object) const
{
    // The edge of the area belongs to it here, while IsCandidate asks for a distance below the
    // range. At range 0 an object on the very spot is in range, yet no candidate.
    return object && GetBaseObject() && GetDistanceTo(*object) <= GetRange();
}

bool CMultiLock::IsCandidate(const CMeka& unit, bool includeLocked, bool inRangeOnly) const
{
    const CBattleObject* base = GetBaseObject();
    // Sides are compared with the base object's, not the owner's, so a start object of another
    // side changes who counts as an enemy.
    if (!base || m_owner == &unit || m_startObject == &unit || unit.GetSide() == base->GetSide())
        return false;
    return (!inRangeOnly || GetDistanceTo(unit) < GetRange()) && (includeLocked || !IsLocked(&unit));
}

int CMultiLock::CountTargets(bool countLocked, bool inRangeOnly) const
{
    int count = 0;
    for (const CMeka& unit : GetUnits())
        count += IsCandidate(unit, countLocked, inRangeOnly);
    return count;
}

CMeka* CMultiLock::FindNearestTarget(bool includeLocked, bool inRangeOnly) const
{
    CMeka* found = nullptr;
    for (CMeka& unit : GetUnits())
    {
        // Without inRangeOnly each candidate replaces the one before, so the last in GetUnits()
        // wins. With it, only a strictly nearer unit does, and the first wins a tie.
        if (IsCandidate(unit, includeLocked, inRangeOnly) &&
            (!found || !inRangeOnly || GetDistanceTo(unit) < GetDistanceTo(*found)))
            found = &unit;
    }
    return found;
}

CBattleObject* CMultiLock::FindNextTarget(bool includeLocked, bool cycles, bool inRangeOnly) const
{
    // The caller's inRangeOnly matters on this path alone; the cycling search below looks for new
    // targets inside the area.
    if (!cycles || includeLocked)
        return FindNearestTarget(includeLocked, inRangeOnly);
    if (CMeka* fresh = FindNearestTarget(false, true))
        return fresh;
    if (m_locks.empty())
        return nullptr;

    // The target of the last lock stands earlier in the list too, once the round has begun again.
    const auto targetOf = [](const MultiLockEntry& entry) { return entry.lock->GetTarget(); };
    // The search finds the last lock's target at its first place and steps one on. With locks A,
    // B, C the step reaches the end and A is next; with A, B, C, A it finds the first A and gives
    // B. The last entry at least matches itself, so the step never starts from the end.
    const auto next = std::ranges::find(m_locks, targetOf(m_locks.back()), targetOf) + 1;
    return targetOf(next != m_locks.end() ? *next : m_locks.front());
}

void CMultiLock::StepRange()
{
    // The sum is made in 64 bits and saturated, so a large growth rate cannot overflow before the
    // limit is applied.
    if (m_rangeStep == RangeStep::Grow)
        m_nRange = std::min(Saturate(std::int64_t{m_nRange} + Percent(kGrowth, m_nGrowthRate)), m_nMaxRange);
    else if (m_rangeStep == RangeStep::Shrink)
        m_nRange = std::max(m_nRange, kShrinking) - kShrinking;
    if (m_nRange == (m_rangeStep == RangeStep::Grow ? m_nMaxRange : 0))
        m_rangeStep = RangeStep::None;
}

void CMultiLock::Update()
{
    using State = MultiLockEntry::State;
    StepRange();
    m_nMarkerFrame = (m_nMarkerFrame + 1) % kMarkerPeriod;
    for (MultiLockEntry& entry : m_locks)
    {
        entry.lock->Update();
        // The counter runs on below zero after locking, because DrawCursor uses it as the angle of
        // the locked cursor.
        if (--entry.counter < 0 && entry.state == State::Locking)
            entry.state = State::Locked;
    }
    // Removal waits until the loop is over, since erasing inside it would invalidate its
    // iterators.
    std::erase_if(m_locks,
                  [](const MultiLockEntry& entry) { return entry.state == State::Releasing && entry.counter < 0; });
}

void CMultiLock::Draw(CSurface& target, int x, int y)
{
    if (!m_anime)
        return;
    // DrawArea dereferences the base object without a test of its own and relies on this one.
    if (m_bAreaVisible && GetBaseObject() && GetRange() > 0)
        DrawArea(target, x, y);
    if (!m_bCursorsVisible)
        return;
    for (const MultiLockEntry& entry : m_locks)
        DrawCursor(target, entry, x, y);
}

void CMultiLock::DrawArea(CSurface& target, int x, int y) const
{
    // Half the width of the unscaled picture is the radius that the zoom is measured against; zero
    // would be a division by zero.
    const int radius = m_anime->GetDestRect(m_anime->GetPatternIndex(0, kArea), 0, 0).Width() / 2;
    if (radius <= 0)
        return;
    const CBattleObject& base = *GetBaseObject();
    const Point center{x + base.GetX(), y - base.GetCenterY() - base.GetZ()};
    // A range of 400 pixels with a picture radius of 200 gives twice the full scale.
    const int zoom = MulDiv(GetRange(), kFullScale, radius);
    m_anime->DrawScaled(target, m_anime->GetPatternIndex(0, kArea), center.x, center.y, zoom, zoom, DrawMode::Alpha,
                        96);
    // Four markers a quarter turn apart go round by 3 degrees a frame, 360 over the period of 120.
    for (int quarter = 0; quarter < 360; quarter += 90)
        DrawPart(target, kAreaMarker, center, zoom / 4, quarter + 360 * m_nMarkerFrame / kMarkerPeriod, 256);
}

void CMultiLock::DrawCursor(CSurface& target, const MultiLockEntry& entry, int x, int y) const
{
    const Point center{x + entry.lock->m_point.x + entry.jitter.x, y - entry.lock->m_point.y + entry.jitter.y};
    const int counter = entry.counter;
    switch (entry.state)
    {
    case MultiLockEntry::State::Locking: // the corners close in while it turns
        // As the counter falls from 8 to 0, the angle goes from 0 to 56 degrees and the corners
        // lose their 256 of extra zoom.
        DrawPart(target, kLockingCursor, center, kFullScale, 56 - 7 * counter, 256);
        for (int quarter = 0; quarter < 360; quarter += 90)
            DrawPart(target, kLockingCorner, center, kFullScale + 32 * counter, 56 - 7 * counter + 135 + quarter, 256);
        break;
    case MultiLockEntry::State::Locked:
        // The counter is -1 when this state begins and falls by one each frame, so the cursor
        // turns one degree a frame.
        DrawPart(target, kLockedCursor, center, kFullScale, counter, 192);
        for (const int side : {225, 45})
            DrawPart(target, kLockedOrnament, center, kFullScale, counter + side, 200);
        break;
    case MultiLockEntry::State::Releasing:
        // The zoom grows from one to four times full scale over a whole turn: at counter 5 it is
        // two and a half times, at -180 degrees.
        DrawPart(target, kLockingCursor, center, 4 * kFullScale - 3 * kFullScale * counter / kReleasingFrames,
                 (counter - kReleasingFrames) * 36, 200);
        break;
    }
}

void CMultiLock::DrawPart(CSurface& target, int part, Point center, int zoom, int degrees, int alpha) const
{
    m_anime->DrawRotated(target, m_anime->GetPatternIndex(part / 2, part % 2), center.x, center.y, zoom, zoom,
                         {DegreesToTableAngle(degrees)}, DrawMode::Alpha, alpha);
}

void CreateMultiLock(CMeka& unit)
{
    // RegisterObject takes over the ownership; the unit keeps only a pointer and the child link.
    CMultiLock* locks = RegisterObject(std::make_unique<CMultiLock>(unit));
    unit.m_opMultiLock.Set(locks);
    unit.AddChild(locks);
}

void ReleaseLockTargets(CMeka& unit)
{
    if (CMultiLock* locks = FindMultiLock(unit))
        locks->ReleaseLocks();
}

CMultiLock* FindMultiLock(const CBattleObject& object)
{
    const CMeka* unit = GetActingUnit(object);
    // The cast relies on m_opMultiLock holding a CMultiLock, as CreateMultiLock sets it.
    return unit ? static_cast<CMultiLock*>(unit->m_opMultiLock.Get()) : nullptr;
}

const CAimTarget* FindLock(const CBattleObject& object, int offset)
{
    const CMultiLock* locks = FindMultiLock(object);
    // The offset counts from the current lock: with m_nCurrent 2, offset 1 means index 3. GetLock
    // answers null for a sum outside the list.
    return locks ? locks->GetLock(locks->m_nCurrent + offset) : nullptr;
}
