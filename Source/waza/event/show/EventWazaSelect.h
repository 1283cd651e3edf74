#pragma once

#include "waza/event/EventObject.h"

// Names the move of an effect object; only ever a sub-event.
struct CEventWazaSelect : EventOf<CEventWazaSelect>
{
    static constexpr const char* kTag = "Source\\event\\CEventWazaSelect";

    int group = 0;
    int move = 0;

    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override;
    std::string GetDescription() const override;
};
