#pragma once

#include "waza/event/EventObject.h"
#include "waza/move/Val.h"
#include "waza/term/Term.h"

// Drives one number of the object over its window.
struct CEventVal : EventOf<CEventVal>
{
    static constexpr const char* kTag = "Source\\event\\CEventVal";

    CVal value;

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override { return value.GetDescription(GetFrameLength()); }
};

struct CEventValRandom : EventOf<CEventValRandom>
{
    static constexpr const char* kTag = "Source\\event\\CEventValRandom";

    CValRandom value;

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override { return value.GetDescription(GetFrameLength()); }
};

// A position, a direction, a parameter or an attack power, as a term.
struct CEventTerm : EventOf<CEventTerm>
{
    static constexpr const char* kTag = "Source\\event\\CEventTerm";

    CTerm term;

    explicit CEventTerm(CTerm initial = CTerm()) : term(std::move(initial)) {}
    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override { term.RegisterAnvelt(set); }
    std::string GetDescription() const override { return term.GetDescription(); }
};
