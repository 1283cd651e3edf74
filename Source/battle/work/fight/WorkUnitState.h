#pragma once

#include "battle/object/SubSlots.h"
#include "battle/work/body/WorkVal.h"
#include "waza/event/fight/EventUnitState.h"

class CMeka;

// Changes status parameters for a time: when its window begins, or for each unit that its hit reaches.
class CWorkStatus : public CompositeWorkOf<CEventStatus>
{
public:
    void Attach(const CEventObject& played) override;
    void Start() override;
    // Either may be null.
    void Apply(CMeka* own, CMeka* hit) const;

private:
    void ApplyTo(CMeka& target) const;
    void PlayEffect(CMeka& target) const;

    int m_nEffectGroup = -1;
    int m_nEffectMove = -1;
};

// Its value is the dress-up item of the weapon; -1 for a weapon without one.
class CWorkChangeWeapon : public WorkOf<CEventChangeWeapon>
{
public:
    int GetItemId() const;
    double GetValue() const override { return GetItemId(); }
};

class CWorkWazaToolParam : public WorkOf<CEventWazaToolParam>
{
public:
    bool Update(int frame, int total, int remaining) override;
};

// Adds its track to the weak point that the move lays open.
class CWorkWeakPoint : public CWorkVal<int>
{
public:
    bool Update(int frame, int total, int remaining) override;
};
