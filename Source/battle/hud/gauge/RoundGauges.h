#pragma once

#include "battle/hud/HudKit.h"
#include "battle/hud/gauge/GaugeSubject.h"
#include "ui/Object.h"

#include <memory>

class CWave;

// The two round children of a main gauge, which gives them place, alpha and visibility.

// A dial around the partner's face: it is full when she can be called, and fills again after a call.
class CLibidoGauge : public CObject
{
public:
    CLibidoGauge(CObject& parent, const GaugeSubject& subject);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;

    // She was called and does not come: the dial says so with a sound and a flash, unless it still does. When it is for
    // the weapons of the two, a notice says that.
    void OnCallRefused();
    bool IsFlashing() const { return !m_flash.IsAtEnd(); }

    // For what is left of her charge; 65536 to a turn.
    static int GetNeedleAngle(int value);

private:
    bool IsAtWork() const;
    bool CanBeCalled() const;
    const CMeka* GetPartner() const;
    int GetValue() const;
    void PaintDial(hud::Paint flash);

    GaugeSubject m_subject;
    hud::Edge m_edge;
    int m_nHeroine;
    std::shared_ptr<CWave> m_readySound;
    std::shared_ptr<CWave> m_failSound;
    CCounter m_flash;
    CCounter m_readyPulse;
    CCounter m_glowPulse;
    CCounter m_attackPulse;
    bool m_bEmpty;
};

// A wedge that turns into view, by a quarter turn for each stock of force.
class CForceGauge : public CObject
{
public:
    CForceGauge(CObject& parent, const GaugeSubject& subject);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Refresh() override;

    // The player wanted to spend a stock that is not there. The gauge shows with a sound how much that is, unless it
    // still does.
    void OnActionFailedOnce();
    bool IsFlashing() const { return !m_flash.IsAtEnd(); }

    static int GetWedgeAngle(int force);

private:
    // The player has a burst move to spend it on.
    bool IsReady() const;

    GaugeSubject m_subject;
    hud::Edge m_edge;
    std::shared_ptr<CWave> m_failSound;
    CCounter m_flash;
    CCounter m_slowPulse;
    CCounter m_fullPulse;
    bool m_bHasBase;
};
