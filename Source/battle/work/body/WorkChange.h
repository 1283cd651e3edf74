#pragma once

#include "battle/object/WorkObject.h"
#include "battle/term/TermCheck.h"
#include "waza/event/body/EventChange.h"

// Queues its action on every tick on which its condition holds. It is how a block ends.
class CWorkChange : public WorkOf<CEventChange>
{
public:
    bool Update(int, int, int) override
    {
        if (!Check(m_event->change, GetOwner()))
            return false;
        Apply(m_event->change, GetOwner());
        return true;
    }

    bool HoldsFor(CBattleObject& object) const override { return Check(m_event->change, object); }
    bool IsSpan() const override { return true; }
};
