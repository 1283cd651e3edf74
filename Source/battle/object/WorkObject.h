#pragma once

#include <cassert>

class CBattleObject;
class CEventObject;
class CWorkSlot;

// Plays one event of a move for one battle object. It is made when the block begins and never changes its event.
//
// `frame` is the frame of the block, `total` the number of ticks that this frame takes, and `remaining` is 0 on the
// first of them and then counts from total - 1 down to 1.
class CWorkObject
{
public:
    CWorkObject() = default;
    CWorkObject(const CWorkObject&) = delete;
    virtual ~CWorkObject() = default;

    // `slot` is set by then. An override calls this one first.
    virtual void Attach(const CEventObject& played);
    // Before it is deleted; the place to end what it has started.
    virtual void Release() {}

    // The frame has entered its window.
    virtual void Start() {}
    // On every tick in its window. True makes it the active work, whose values count.
    virtual bool Update([[maybe_unused]] int frame, [[maybe_unused]] int total, [[maybe_unused]] int remaining)
    {
        return true;
    }
    // The two that CWorkSlot::UpdateRestart calls instead.
    virtual void Restart() { Start(); }
    virtual bool UpdateForward(int frame, int total, int remaining) { return Update(frame, total, remaining); }
    // At the end of each frame in its window.
    virtual void Tick() {}
    // A work that is no span is updated only on the first tick of its frame.
    virtual bool IsSpan() const { return m_nLastFrame != m_nFirstFrame; }

    // Works that give one number: value tracks, directions (times 1024), direction corrections (degrees), the
    // expression of a face, the weapon of a weapon change, the buttons of an early input.
    virtual double GetValue() const { return 0; }
    int GetIntValue() const;
    // What the object has now, for a track that starts from there. Before Start.
    virtual void SetBaseValue(double) {}
    // The random range of a track that is read through UpdateRestart.
    virtual int GetRange() const { return 0; }
    // Works with a condition: a direction goes by the object's own movement, a position is still valid.
    virtual bool Holds() const { return false; }
    // A change of the move: its conditions hold for that object, too.
    virtual bool HoldsFor(CBattleObject&) const { return false; }

    // One of the classes of WorkOutputs.h, or the work's own class.
    template <class T>
    T& As()
    {
        assert(dynamic_cast<T*>(this));
        return static_cast<T&>(*this);
    }

    CBattleObject& GetOwner() const;
    // The window of its event, both ends included.
    int GetFirstFrame() const { return m_nFirstFrame; }
    int GetLastFrame() const { return m_nLastFrame; }
    bool IsInWindow(int frame) const { return frame >= m_nFirstFrame && frame <= m_nLastFrame; }
    // From `from` on the first tick of the window to `to` on the last.
    int Interpolate(int from, int to, int frame, int total, int remaining) const;

    const CEventObject* event = nullptr;
    CWorkSlot* slot = nullptr;
    bool started = false;

private:
    int m_nFirstFrame = 0;
    int m_nLastFrame = 0;
};

// A work that knows the class of its event:
//
//     class CWorkSprite : public WorkOf<CEventSprite, SpriteOutput> { ... m_event->anime ... };
template <class Event, class Base = CWorkObject>
class WorkOf : public Base
{
public:
    void Attach(const CEventObject& played) override
    {
        Base::Attach(played);
        m_event = &static_cast<const Event&>(played);
    }

    const Event& GetEvent() const { return *m_event; }

protected:
    const Event* m_event = nullptr;
};
