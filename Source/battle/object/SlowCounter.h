#pragma once

#include "ui/Counter.h"

// A counter in slow motion: it takes `m_nFactor` calls for each of its steps, and its value moves on with every call.
class CSlowCounter : public CCounter
{
public:
    using CCounter::CCounter;

    // As the counter's own, and a step that was begun is forgotten.
    void Start(int mode, int frames, int from, int to);
    void SetRange(int length, int from, int to);
    void SetValue(int value);
    void Reset();
    void Finish();

    // At least 1. A step that was begun gets no longer than the new factor allows.
    void SetFactor(int factor);
    int GetFactor() const { return m_nFactor; }

    void Increment() override;
    void Decrement() override;
    int Interpolate(int from, int to) const override;
    // Between two steps it is at neither end.
    bool IsAtStart() const override;
    bool IsAtEnd() const override;

    // Two ways to hand out an amount that is due once a frame, when a frame has `ticks` ticks. Call one of them on
    // every tick; `amount` is read on the tick that begins a frame.
    //
    // An equal share on each tick. What a frame that was cut short still owes comes with the next one.
    int TakeShare(int amount, int ticks, bool beginsFrame);
    // All of it on the last tick. Of a frame that was cut short, the part that had passed comes with the next one.
    int TakeWhole(int amount, int ticks, bool beginsFrame);

private:
    int m_nFactor = 1;
    int m_nSubStep = 0; // calls left before the next step; 0 on a step
};
