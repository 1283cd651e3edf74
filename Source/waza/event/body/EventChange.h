#pragma once

#include "waza/event/EventObject.h"
#include "waza/term/TermChange.h"

// Goes on to another turn or move, or ends the object, as soon as its condition holds.
struct CEventChange : EventOf<CEventChange>
{
    static constexpr const char* kTag = "Source\\event\\CEventChange";

    CTermChange change;

    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override { change.RegisterAnvelt(set); }
};
