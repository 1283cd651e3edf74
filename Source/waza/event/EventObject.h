#pragma once

#include "waza/event/EventKind.h"
#include "waza/move/Frame.h"

#include <memory>
#include <string>

class CAnvelt;

// One entry of a move's timeline: a window of frames and the values of its class. Events are data: their group or the
// event above them owns them, and the works that play them only read them, for any number of objects at once.
class CEventObject
{
public:
    virtual ~CEventObject() = default;

    CFrame frame;

    int GetFrameLength() const { return frame.GetFrameLength(); }
    int InsertFrames(int position, int count) { return frame.InsertFrames(position, count); }
    bool DeleteFrames(int position, int count) { return frame.DeleteFrames(position, count); }

    // Deep copies. Assigning an event of another class changes nothing.
    virtual std::unique_ptr<CEventObject> Clone() const = 0;
    virtual void Assign(const CEventObject& source) = 0;

    void Save(CWazaToolFile& file) const;
    bool Load(CWazaToolFile& file);
    void Walk(ToolFields& f); // its block: the window, then the fields

    // The fields behind the window.
    virtual void Fields(ToolFields& f) = 0;

    // Adds the sprites, sounds, motions and further moves that playing it needs.
    virtual void RegisterAnvelt(CAnvelt&) const {}

    // Fits the windows of its sub-events, which count from its own first frame, to its length.
    virtual void AdjustFrames() {}

    // One line for a list of events.
    virtual std::string GetDescription() const { return {}; }

protected:
    CEventObject() = default;
    CEventObject(const CEventObject&) = default;
    CEventObject& operator=(const CEventObject&) = default;

    virtual const char* GetTag() const = 0;

    // The window of a sub-event that runs as long as this event.
    CFrame GetInnerWindow() const { return {0, frame.end - frame.start}; }
};

// The base of an event class, which is a plain record with a tag: its own copy does the copying.
template <class Event>
class EventOf : public CEventObject
{
public:
    std::unique_ptr<CEventObject> Clone() const override
    {
        return std::make_unique<Event>(static_cast<const Event&>(*this));
    }

    void Assign(const CEventObject& source) override
    {
        if (const auto* same = dynamic_cast<const Event*>(&source))
            static_cast<Event&>(*this) = *same;
    }

protected:
    const char* GetTag() const override { return Event::kTag; }
};

// A new event with the defaults of that type; null for a type without a class.
std::unique_ptr<CEventObject> CreateEventObject(EventType type);
