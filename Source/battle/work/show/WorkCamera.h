#pragma once

#include "battle/object/SubSlots.h"
#include "waza/event/show/EventCamera.h"

// Locks the camera and moves it aside, in the moves of a player's unit. The camera drifts back by itself.
class CWorkCamera : public CompositeWorkOf<CEventCamera>
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;
};

// These three start what covers the whole screen, and keep it going for as long as their window lasts. The battle lets
// it fade when nobody does that any more (battle/stage/BattleScreen.h).

class CWorkRadialLine : public WorkOf<CEventRadialLine>
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;

private:
    const CEventRadialLine& GetEventWithCenter() const;
};

class CWorkScreenLine : public WorkOf<CEventScreenLine>
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;
};

class CWorkScreenEffect : public WorkOf<CEventScreenEffect>
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;
};
