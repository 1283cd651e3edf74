#pragma once

#include "battle/object/WorkObject.h"

#include <memory>
#include <vector>

enum class EventType;

// Plays a range of frames, or of a move's turns, several times.
struct CWorkLoop
{
    // `count` plays in all; 0 or less without end.
    CWorkLoop(int first, int last, int plays)
        : start(first), end(last), count(plays), remaining(plays < 1 ? -1 : plays - 1)
    {
    }

    // At the end of the range, with plays left, `frame` goes back to the start and the answer is true.
    bool Check(int& frame);

    int start;
    int end;
    int count;
    int remaining; // jumps
};

// The works of one event kind of a battle object, or the one work of a sub-event of a composite work, with the frame
// that they are at.
class CWorkSlot
{
public:
    CWorkSlot() = default;
    CWorkSlot(const CWorkSlot&) = delete;

    // Only the slots of the object itself (`isOwn`) give their works the object's value to start from.
    void Init(bool isOwn, int slotKind, CBattleObject* slotOwner);
    // A new work of that type that plays the event. Null for a type without a work.
    CWorkObject* AddWork(EventType type, const CEventObject& event);
    void AddLoop(int start, int end, int count) { loops.emplace_back(start, end, count); }
    void ClearWorks();
    void ClearLoops() { loops.clear(); }
    void Clear();

    // Starts and updates the works whose window holds the frame. Answers the first active one with `stopsAtFirst`,
    // else the last; null without one.
    CWorkObject* Update(int total, int remaining, bool stopsAtFirst);
    // For tracks that are read anew each time: a work starts again whenever the frame comes back into its window.
    CWorkObject* UpdateRestart(int total, int remaining);
    // At the end of a frame: true when a loop has put the frame back, and its works will start again.
    bool CheckLoops();
    void Advance();

    CWorkObject* GetActiveWork() const { return active >= 0 ? works[active].get() : nullptr; }
    CWorkObject* FindWorkInWindow() const;
    std::vector<CWorkObject*> GetWorksInWindow() const;
    // -1 for a work of another slot.
    int IndexOf(const CWorkObject& work) const;

    std::vector<std::unique_ptr<CWorkObject>> works;
    std::vector<CWorkLoop> loops;
    CBattleObject* owner = nullptr;
    int kind = 0; // an EventKind, or the number of the sub-event
    int frame = 0;
    int active = -1;

private:
    void GiveBaseValue(CWorkObject& work) const;

    bool m_isOwn = false;
    unsigned m_nClears = 0;
};

// While one of these exists, works whose slot is cleared stay alive; they are released when the last one goes. Slots
// have one around each call of a work. Whoever else calls a work that may end its own move needs one too.
class WorkCall
{
public:
    WorkCall();
    ~WorkCall();
    WorkCall(const WorkCall&) = delete;

    // Keeps the data that such works play for as long.
    static void Keep(std::shared_ptr<const void> data);
};
