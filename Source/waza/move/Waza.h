#pragma once

#include "waza/move/EventGroup.h"

#include <array>
#include <string>
#include <vector>

// One timeline of a move: an event group for each kind.
class CWazaBlock
{
public:
    static constexpr const char* kTag = "Source\\waza\\CWazaBlock";

    CWazaBlock();

    const CEventGroup& GetGroup(EventKind kind) const { return m_groups[static_cast<int>(kind)]; }
    CEventGroup& GetGroup(EventKind kind) { return m_groups[static_cast<int>(kind)]; }
    const std::array<CEventGroup, kEventKindCount>& GetGroups() const { return m_groups; }

    int GetEventCount(EventKind kind) const { return GetGroup(kind).GetEventCount(); }
    const CEventObject* GetEvent(EventKind kind, int index) const { return GetGroup(kind).GetEvent(index); }
    int GetLoopCount(EventKind kind) const { return GetGroup(kind).GetLoopCount(); }
    const CLoop* GetLoop(EventKind kind, int index) const { return GetGroup(kind).GetLoop(index); }

    void RegisterAnvelt(CAnvelt& set) const;
    void Fields(ToolFields& f);

    // Adds an event with its defaults; `Event` is the class of the kind.
    template <class Event = CEventObject>
    Event& AddEvent(EventKind kind, int start, int end)
    {
        return dynamic_cast<Event&>(GetGroup(kind).AddEvent(start, end));
    }
    void SetLoop(EventKind kind, int start, int end, int count) { GetGroup(kind).SetLoop(start, end, count); }

    // Editing and lengths over all kinds.
    void SetLoop(int start, int end, int count);
    void InsertFrames(int position, int count);
    void DeleteFrames(int position, int count);
    void Clear();
    int GetFrameLength() const { return GetLargest(&CEventGroup::GetFrameLength); }
    int GetPlayedLength() const { return GetLargest(&CEventGroup::GetPlayedLength); }
    int GetEventFrames() const { return GetLargest(&CEventGroup::GetEventFrames); }
    int GetPlayedEventFrames() const { return GetLargest(&CEventGroup::GetPlayedEventFrames); }
    int GetMaxLoopDepth() const { return GetLargest(&CEventGroup::GetMaxLoopDepth); }
    int CountLoopsAt(int frame) const; // of the kind that has most there
    bool HasEndlessLoop() const;

private:
    int GetLargest(int (CEventGroup::*measure)() const) const;

    std::array<CEventGroup, kEventKindCount> m_groups;
};

// One entry in the order of play: the block `number`, or, with a loop count above 0, a marker that sends the
// play back to the turn `number` until that stretch has run so many times.
struct CWazaTurn
{
    static constexpr const char* kTag = "Source\\waza\\CWazaTurn";

    int number = 0;
    int loopCount = 0;

    bool IsLoopMarker() const { return loopCount > 0; }
    void Fields(ToolFields& f);
};

// A move: one action of a battle object, as data. Its group and everybody who plays it share it, and never change it.
struct CWaza
{
    static constexpr const char* kTag = "Source\\waza\\CWaza";

    std::string name;
    std::string headerName = "0001";
    int saveIndex = -1;
    std::vector<CWazaBlock> blocks;
    std::vector<CWazaTurn> turns;

    // Null for a number outside the list.
    const CWazaBlock* GetBlock(int number) const;
    const CWazaTurn* GetTurn(int number) const;

    // How many fired objects the unit remembers for this move; 0 when it sets no limit.
    int GetEffectObjectCount() const;

    void RegisterAnvelt(CAnvelt& set) const;
    void Fields(ToolFields& f);
    void Save(CWazaToolFile& file) const;
    bool Load(CWazaToolFile& file);
};
