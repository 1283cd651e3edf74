#pragma once

#include "ui/ObjectPointer.h"

class CMeka;

// A unit's weak point. Its moves lay it open (the gauge); a strong hit on an open weak point holds the unit
// until the gauge has run down, and then the unit collapses. Shared by the unit and the gauge that shows it.
class CWeakPoint
{
public:
    static constexpr int kFull = 10000;

    enum class State
    {
        None = 0,
        Held = 1, // hit before it was full
        HeldOver = 2,
        Broken = 3, // hit when it was full
        BrokenOver = 4,
    };

    explicit CWeakPoint(CMeka* owner);

    // A hit of a reaction kind; `mode` is the reaction that it asked for: 1 a recoil, others run down faster.
    void Start(CMeka* source, int commandSlot, int kind, int mode);
    void AddTime(int delta);
    void Tick();
    // The source's move has ended.
    void CancelIfIdle(const CMeka* unit);
    // The amount stays.
    void Clear();
    // What the unit's move lays open; ignored while the weak point is locked.
    void SetAmount(int amount);

    bool IsActiveFor(const CMeka* unit) const;
    bool IsLocked() const { return m_state != State::None; }
    bool IsHolding() const { return m_state == State::Held || m_state == State::Broken; }
    bool IsOver() const { return m_state == State::HeldOver || m_state == State::BrokenOver; }
    State GetState() const { return m_state; }
    int GetAmount() const { return m_nAmount; }
    CMeka* GetSource() const;

private:
    TObjectPointer<CMeka> m_opOwner;
    TObjectPointer<CMeka> m_opSource;
    TObjectPointer<CMeka> m_opBreaker; // the source of a hit on the full gauge
    int m_nAmount = 0;
    State m_state = State::None;
    int m_nMode = 0;
};

using CUnitTimedStatus = CWeakPoint;
