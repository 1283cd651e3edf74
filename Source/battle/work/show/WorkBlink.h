#pragma once

#include "battle/object/SubSlots.h"
#include "waza/event/show/EventBlink.h"

#include <cstdint>

// Leaves afterimages: every few frames a still copy of the object, which fades and ends by itself.
class CWorkBlink : public CompositeWorkOf<CEventBlink>
{
public:
    bool Update(int frame, int total, int remaining) override;

private:
    // A draw mode, and its strength or colour at both ends of a copy's life.
    struct Fade
    {
        std::uint32_t mode;
        int from;
        int to;
    };

    Fade ChooseFade(CWorkObject* startTrack, CWorkObject* endTrack) const;
    void LeaveCopy(const Fade& fade) const;
};
