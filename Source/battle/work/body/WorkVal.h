#pragma once

#include "battle/object/WorkObject.h"

struct CValRandom;

// Plays a value track: a number that runs from a start to an end over the window, tick by tick. `Number` is int or
// double. The track of a CEventVal has no random ranges.
template <class Number>
class CWorkVal : public CWorkObject
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;
    double GetValue() const override { return m_current; }
    void SetBaseValue(double value) override;

protected:
    // The two ends; with `draws`, each gets a random part of its range.
    void TakeEnds(const CValRandom& track, bool draws);
    Number GetAt(int frame, int total, int remaining) const;

    Number m_start = 0;
    Number m_end = 0;
    Number m_current = 0;
};

// The same for a CEventValRandom. A reader that draws for itself uses Restart and UpdateForward, and gets the range.
template <class Number>
class CWorkValRandom : public CWorkVal<Number>
{
public:
    void Start() override { this->TakeEnds(GetTrack(), true); }
    void Restart() override { this->TakeEnds(GetTrack(), false); }
    bool UpdateForward(int frame, int total, int remaining) override;
    int GetRange() const override { return m_currentRange; }

private:
    const CValRandom& GetTrack() const;

    int m_currentRange = 0;
};

// Changes once a frame, however many ticks that takes.
template <class Number>
class CWorkValRandomNoSlow : public CWorkValRandom<Number>
{
public:
    bool Update(int frame, int, int) override { return CWorkVal<Number>::Update(frame, 1, 0); }
};

extern template class CWorkVal<int>;
extern template class CWorkVal<double>;
extern template class CWorkValRandom<int>;
extern template class CWorkValRandom<double>;
