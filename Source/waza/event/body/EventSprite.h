#pragma once

#include "waza/event/DrawAttr.h"
#include "waza/event/EventObject.h"
#include "waza/move/Val.h"
#include "waza/term/Term.h"

// The events that say what an object looks like.

// Shows one position of an animation. A negative animation or pattern keeps the one that is shown.
struct CEventSprite : EventOf<CEventSprite>
{
    static constexpr const char* kTag = "Source\\event\\CEventSprite";
    static constexpr int kOwnGroup = -1; // the sprite group of the unit that plays it

    int group = kOwnGroup;
    int anime = -1;
    int pattern = -1;

    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override;
};

// Poses the model at a key of a motion, and glides on when the next event names the neighbouring key.
struct CEventMotion : EventOf<CEventMotion>
{
    static constexpr const char* kTag = "Source\\event\\CEventMotion";

    int group = 0;
    int motion = -1;
    int keyFrame = -1;

    void Fields(ToolFields& f) override;
    void RegisterAnvelt(CAnvelt& set) const override;
};

// Blends the sprite, with a strength or a colour that runs over the window.
struct CEventSpriteAttr : EventOf<CEventSpriteAttr>
{
    static constexpr const char* kTag = "Source\\event\\CEventSpriteAttr";

    SpriteAttrType type = SpriteAttrType::Normal;
    ValueBase startType = ValueBase::Zero;
    AttrValues start;
    ValueBase endType = ValueBase::Zero;
    AttrValues end;

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

// Shakes the sprite around its place.
struct CEventSpriteYure : EventOf<CEventSpriteYure>
{
    static constexpr const char* kTag = "Source\\event\\CEventSpriteYure";

    CTerm direction = CTerm(kTermDirection, {kDirectionOfObject, 0});
    YureType type = YureType::Random;
    int startAmplitude = 0; // pixels
    int endAmplitude = 0;
    int period = 1; // frames of one swing

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};

// Gives the model a facial expression.
struct CEventFace : EventOf<CEventFace>
{
    static constexpr const char* kTag = "Source\\event\\CEventFace";

    int number = -1; // in the expression table; negative: none

    void Fields(ToolFields& f) override;
    std::string GetDescription() const override;
};
