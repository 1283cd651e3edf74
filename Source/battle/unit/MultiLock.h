#pragma once

#include "battle/object/ObjectState.h"
#include "ui/Object.h"

#include <memory>
#include <vector>

class CAimTarget;
class CMeka;
class CWave;

// Locks on to several targets at once: an area grows around the unit, the events of its move lock what is inside one by
// one, and later events and terms aim at the locks. It draws the area and a cursor for each lock.
//
// Every unit has one as a child. It is reset when a move begins, and lets go when the move ends.
class CMultiLock : public CObject
{
public:
    static constexpr int kMostLocks = 8;

    explicit CMultiLock(CBattleObject& owner);
    ~CMultiLock() override;

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;

    void Reset();
    // Drops all locks; the area grows from nothing.
    void BeginLock();
    // How far it may grow, in pixels.
    void SetRange(int pixels);
    // The area shrinks, and the cursors open and go.
    void ReleaseLocks();

    // False when there are locks enough, or the object is out of range. Angles times 1024, the rest in pixels.
    bool AddLockObject(CBattleObject* object, bool isHorizontal);
    bool AddLockDirection(int angle, int distance);
    bool AddLockPoint(int x, int y);

    int GetCount() const { return static_cast<int>(m_locks.size()); }
    // Null outside the list.
    const CAimTarget* GetLock(int index) const;
    const CAimTarget* GetCurrentLock() const { return GetLock(m_nCurrent); }
    bool IsLocked(const CBattleObject* object) const;

    int GetRange() const { return m_nRange / kRangeUnit; }
    bool IsRangeFull() const { return m_nRange >= m_nMaxRange; }
    bool IsInRange(const CBattleObject* object) const;

    // Among the units of other sides. Without `inRangeOnly` the "nearest" is the youngest.
    int CountTargets(bool countLocked, bool inRangeOnly) const;
    CMeka* FindNearestTarget(bool includeLocked, bool inRangeOnly) const;
    // With `cycles`, the locked targets take turns when there is no new one.
    CBattleObject* FindNextTarget(bool includeLocked, bool cycles, bool inRangeOnly) const;

    BattleObjectPointer m_startObject; // the middle of the area, in place of the owner
    int m_nCurrent = 0;                // the lock that terms mean
    int m_nGrowthRate = 100;           // percent of 10 pixels a frame
    bool m_bAreaVisible = true;
    bool m_bCursorsVisible = true;

private:
    static constexpr int kRangeUnit = 100; // to a pixel

    enum class RangeStep
    {
        None,
        Grow,
        Shrink,
    };

    struct MultiLockEntry
    {
        enum class State
        {
            Locking,
            Locked,
            Releasing,
        };

        std::unique_ptr<CAimTarget> lock;
        State state = State::Locking;
        int counter = 0;
        Point jitter;
    };

    CBattleObject* GetBaseObject() const;
    int GetDistanceTo(const CBattleObject& object) const;
    bool IsCandidate(const CMeka& unit, bool includeLocked, bool inRangeOnly) const;
    CAimTarget* AddEntry();
    void StepRange();

    void DrawArea(CSurface& target, int x, int y) const;
    void DrawCursor(CSurface& target, const MultiLockEntry& entry, int x, int y) const;
    void DrawPart(CSurface& target, int part, Point center, int zoom, int degrees, int alpha) const;

    BattleObjectPointer m_owner;
    std::shared_ptr<CWave> m_sound;
    std::vector<MultiLockEntry> m_locks;
    int m_nRange = 0;
    int m_nMaxRange = 0;
    RangeStep m_rangeStep = RangeStep::None;
    int m_nMarkerFrame = 0;
};

// That of the unit which the object acts for, and the lock so many places behind its current one. Null without.
CMultiLock* FindMultiLock(const CBattleObject& object);
const CAimTarget* FindLock(const CBattleObject& object, int offset);
