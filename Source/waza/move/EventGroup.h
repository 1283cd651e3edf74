#pragma once

#include "waza/event/EventObject.h"

#include <memory>
#include <vector>

// The events of one kind in a block, and the loops that repeat parts of their timeline. Copies are deep.
class CEventGroup
{
public:
    static constexpr const char* kTag = "Source\\waza\\CEventGroup";

    explicit CEventGroup(EventKind kind = EventKind::None) : m_kind(kind) {}
    CEventGroup(const CEventGroup& other);
    CEventGroup(CEventGroup&&) = default;
    CEventGroup& operator=(const CEventGroup& other) { return *this = CEventGroup(other); }
    CEventGroup& operator=(CEventGroup&&) = default;

    EventKind GetKind() const { return m_kind; }
    void SetKind(EventKind kind) { m_kind = kind; }

    // Null for an index outside the list.
    int GetEventCount() const { return static_cast<int>(m_events.size()); }
    const CEventObject* GetEvent(int index) const;
    CEventObject* GetEvent(int index);
    int GetLoopCount() const { return static_cast<int>(m_loops.size()); }
    const CLoop* GetLoop(int index) const;

    const std::vector<std::unique_ptr<CEventObject>>& GetEvents() const { return m_events; }
    const std::vector<CLoop>& GetLoops() const { return m_loops; }

    void RegisterAnvelt(CAnvelt& set) const;
    void Fields(ToolFields& f);

    // Editing. An event must be of the class of the group's kind; an index outside the list appends.
    CEventObject& AddEvent(std::unique_ptr<CEventObject> event) { return InsertEvent(-1, std::move(event)); }
    CEventObject& AddEvent(int start, int end); // a new one with its defaults
    CEventObject& InsertEvent(int index, std::unique_ptr<CEventObject> event);
    void RemoveEvent(int index);
    void RemoveEvent(const CEventObject& event);
    void RemoveLoop(int index);
    void RemoveLoop(const CLoop& loop);
    void DeleteEvents() { m_events.clear(); }
    void DeleteLoops() { m_loops.clear(); }
    void Clear();

    // Adds the loop with this window, changes its count, or removes it with a count of 0 or 1; -1 is endless.
    void SetLoop(int start, int end, int count);

    // Events and loops that lose all their frames go.
    void InsertFrames(int position, int count);
    void DeleteFrames(int position, int count);

    // Lengths in frames. "Played" counts the repetitions of the loops too.
    int GetFrameLength() const; // up to the end of the latest event
    int GetPlayedLength() const { return GetFrameLength() + GetRepeatedFrames(); }
    int GetEventFrames() const; // the lengths of all events together
    int GetPlayedEventFrames() const { return GetEventFrames() + GetRepeatedFrames(); }
    int GetPlayedLength(const CLoop& loop) const; // one pass, with the loops inside it
    int GetMaxLoopDepth() const;
    int CountLoopsAt(int frame) const;
    bool HasEndlessLoop() const;

private:
    void MeasureLoops();
    int GetRepeatedFrames() const;

    std::vector<std::unique_ptr<CEventObject>> m_events;
    std::vector<CLoop> m_loops;
    EventKind m_kind;
};
