#pragma once

#include "battle/object/SubSlots.h"
#include "battle/object/WorkOutputs.h"
#include "waza/event/EventVal.h"
#include "waza/event/body/EventMovement.h"

// The works that place and move an object.

// A position by a term: read once, or on every tick when it follows an object.
class CWorkPos : public WorkOf<CEventTerm, PlaceOutput>
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;

private:
    void Read();
};

// Says whether the followed object still plays what it played when the block began. Once it does not, it never will.
class CWorkPosInvalid : public WorkOf<CEventTerm>
{
public:
    void Attach(const CEventObject& played) override;
    bool Update(int frame, int total, int remaining) override;
    bool Holds() const override { return m_isValid; }

private:
    bool IsUnchanged(const CBattleObject& followed) const;

    MoveId m_move;
    bool m_isValid = true;
};

// A position at a distance and a height from that of a term.
class CWorkPosSpecial : public CompositeWorkOf<CEventPosSpecial, PlaceOutput>
{
public:
    bool Update(int frame, int total, int remaining) override;

private:
    int m_direction = 0;
};

// The way from one position to another. The end is read anew on every tick, and stays while there is none to be found.
class CWorkMove : public WorkOf<CEventMove, TravelOutput>
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;
    bool IsSpan() const override { return true; }

private:
    Vector3 m_start;
    Vector3 m_end;
};

class CWorkHeight : public CompositeWorkOf<CEventHeight, HomingOutput>
{
public:
    bool Update(int frame, int total, int remaining) override;
};

class CWorkSlipHosei : public WorkOf<CEventSlipHosei, InertiaOutput>
{
public:
    void Start() override;
};

// A number, or a measure between two objects, times 1024.
class CWorkParam : public WorkOf<CEventTerm>
{
public:
    bool Update(int frame, int total, int remaining) override;
    double GetValue() const override { return m_value; }

private:
    int m_value = 0;
};
