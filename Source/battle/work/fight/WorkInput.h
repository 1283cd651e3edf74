#pragma once

#include "battle/object/WorkOutputs.h"
#include "waza/event/fight/EventInput.h"

class CMeka;

// The works about buttons, warnings and contact.

class CWorkCpuButton : public WorkOf<CEventCpuButton>
{
public:
    bool Update(int frame, int total, int remaining) override;
};

// Tells the opponents in its area that an attack is coming, and where to dodge.
class CWorkEscape : public WorkOf<CEventEscape>
{
public:
    bool Update(int frame, int total, int remaining) override;

private:
    int GetDodgeDirection(CMeka& opponent) const;
};

class CWorkTouch : public WorkOf<CEventTouch, TouchOutput>
{
public:
    void Start() override { m_rules = m_event->rules; }
};

// Its value is the bit of its key while that is pressed.
class CWorkPrecedeInput : public WorkOf<CEventPrecedeInput>
{
public:
    void Start() override { m_nPressed = 0; }
    bool Update(int frame, int total, int remaining) override;
    double GetValue() const override { return m_nPressed; }

private:
    std::uint32_t m_nPressed = 0;
};

// In a partner's attack: shows the prompt, and goes on to the next move when her leader presses the key.
class CWorkPartnerAttack : public WorkOf<CEventPartnerAttack>
{
public:
    void Start() override;
    bool Update(int frame, int total, int remaining) override;

private:
    // The playing unit, when it attacks for a leader; else null.
    CMeka* GetAttackingPartner() const;
    bool IsKeyPressed(const CMeka& leader) const;
};
