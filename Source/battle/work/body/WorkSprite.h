#pragma once

#include "battle/object/WorkOutputs.h"
#include "waza/event/body/EventSprite.h"

// The works that say what an object looks like.

class CWorkSprite : public WorkOf<CEventSprite, SpriteOutput>
{
public:
    bool Update(int frame, int total, int remaining) override;
};

// Holds the time of a key, or glides towards the neighbouring key that the next event names.
class CWorkMotion : public WorkOf<CEventMotion, MotionOutput>
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;

private:
    const CEventMotion* FindNeighbour() const;

    double m_keyTime = 0;
    double m_glide = 0; // to the time of the neighbouring key
};

class CWorkSpriteAttr : public WorkOf<CEventSpriteAttr, AttrOutput>
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;
    std::uint32_t GetAttrFlags() const override { return ::GetAttrFlags(m_event->type); }
    // The colour or the strength, as the type needs it.
    int GetAttrValue() const override;

private:
    AttrValues m_start;
    AttrValues m_end;
    AttrValues m_current;
};

// Swings between a point and its opposite, or goes round in a circle.
class CWorkSpriteYure : public WorkOf<CEventSpriteYure, ShakeOutput>
{
public:
    bool Update(int frame, int total, int remaining) override;

private:
    bool IsCircling() const;
    int ChooseDirection() const;
    void BeginSwing();
    Point GetPoint() const;

    // Times 1024.
    int m_framesLeft = 0; // of the swing
    Point m_from;
    Point m_to;
    bool m_swingsBack = false;
};

class CWorkFace : public WorkOf<CEventFace>
{
public:
    double GetValue() const override { return m_event->number; }
};
