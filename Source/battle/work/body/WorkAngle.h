#pragma once

#include "battle/object/SubSlots.h"
#include "battle/object/WorkOutputs.h"
#include "waza/event/EventVal.h"
#include "waza/event/body/EventAngleEx.h"

// Gives a direction by a term. An event without a term of its own goes by the one that the object keeps; every event
// that has one leaves it with the object, for the sprite.
class CWorkAngle : public WorkOf<CEventTerm>
{
public:
    // Which of the object's two terms it falls back on.
    enum Mode
    {
        kSprite = 0,
        kVector = 1,
    };

    explicit CWorkAngle(Mode mode = kSprite) : m_mode(mode) {}

    void Attach(const CEventObject& played) override;
    bool Update(int frame, int total, int remaining) override;
    double GetValue() const override { return m_angle; }
    void SetBaseValue(double angle) override { m_angle = Truncate(angle); }
    // The direction goes by the object's own movement.
    bool Holds() const override;

private:
    bool HasOwnTerm() const { return m_event->term.GetPathEntry(0) != kDirectionKeep; }
    const CTerm& GetTerm() const;

    Mode m_mode;
    int m_angle = 0;
};

// Gives a correction of a direction, in degrees, by a track.
class CWorkAngleEx : public CompositeWorkOf<CEventAngleEx, CorrectionOutput>
{
public:
    void Start() override;
    void Restart() override;
    bool Update(int frame, int total, int remaining) override;
    bool UpdateForward(int frame, int total, int remaining) override;

    double GetValue() const override { return m_degrees; }
    int GetRange() const override { return m_range; }
    int GetAngle(int facing) const override;
    bool IsElevation() const override { return m_event->flags & CEventAngleEx::kElevation; }

private:
    double m_degrees = 0;
    int m_range = 0;
};
