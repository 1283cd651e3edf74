#pragma once

#include "battle/object/WorkObject.h"
#include "waza/event/show/EventScreen.h"

// These write the screen's settings on every tick of their window; the battle manager puts them back in each frame.

// A weaker shake than the present one changes nothing.
class CWorkScreenYure : public WorkOf<CEventScreenYure>
{
public:
    bool Update(int frame, int total, int remaining) override;
};

// Darkens, lightens or tints the screen or the map.
class CWorkScreenAttr : public WorkOf<CEventScreenAttr>
{
public:
    bool Update(int frame, int total, int remaining) override;
};

// A weaker blur than the present one changes nothing.
class CWorkBlur : public WorkOf<CEventBlur>
{
public:
    bool Update(int frame, int total, int remaining) override;
};

// For a hit of `attacker`: a shake at the event's end level that dies down over so many frames.
void StartShake(const CEventScreenYure& event, int frames, CBattleObject& attacker);
