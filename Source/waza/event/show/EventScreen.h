#pragma once

#include "waza/event/DrawAttr.h"
#include "waza/event/EventObject.h"
#include "waza/term/Term.h"

// The events that shake, tint and blur the whole screen, with values that run over their window.

struct CEventScreenYure : EventOf<CEventScreenYure>
{
    static constexpr const char* kTag = "Source\\event\\CEventScreenYure";

    CTerm direction = CTerm(kTermDirection, {kDirectionOfObject, 0});
    YureType type = YureType::Random;
    int startLevel = 0;
    int endLevel = 0;
    int period = 1;

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

struct CEventScreenAttr : EventOf<CEventScreenAttr>
{
    static constexpr const char* kTag = "Source\\event\\CEventScreenAttr";

    // From Negative on for the map only.
    enum class Row : int
    {
        Fade = 0,
        Flash = 1,
        FadeColor = 2,
        FlashColor = 3,
        Negative = 4,
        AlphaFill = 5,
        AddFill = 6,
        SubtractFill = 7,
    };

    static constexpr int kOnMap = 0x10000000; // instead of the screen

    int type = 0; // a row, and perhaps kOnMap
    AttrValues start;
    AttrValues end;

    Row GetRow() const { return static_cast<Row>(type & ~kOnMap); }
    bool IsOnMap() const { return type & kOnMap; }

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

// Lets the last frames linger, and drift along a direction.
struct CEventBlur : EventOf<CEventBlur>
{
    static constexpr const char* kTag = "Source\\event\\CEventBlur";

    struct Values
    {
        int blur = 0;
        int zoom = 0;
        int speed = 0;
    };

    CTerm direction = CTerm(kTermDirection, {kDirectionBetween});
    Values start;
    Values end;

    CEventBlur() { direction.angleCorrection = 1; }
    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};
