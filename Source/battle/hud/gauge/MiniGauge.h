#pragma once

#include "battle/hud/gauge/GaugeSubject.h"
#include "ui/Object.h"

class CHpGauge;

// The small gauges that follow a unit or a map object: above a heroine's head, at the feet of the others. It owns
// and places them, and closes itself when there is nothing left to follow.
class CMiniGauge : public CObject
{
public:
    CMiniGauge(CBattleObject& followed, bool fadesIn);

    void Update() override;
    void Close() override;
    void Refresh() override;

    const GaugeSubject& GetSubject() const { return m_subject; }
    CHpGauge* GetHpGauge() const;
    bool IsClosing() const { return m_bClosing; }

private:
    // What decides which of its gauges are shown.
    struct Role
    {
        bool isPartner = false;
        bool isLeaving = false;

        bool operator==(const Role&) const = default;
    };

    Role GetRole() const;
    void Follow();

    GaugeSubject m_subject;
    TObjectPointer<CHpGauge> m_hp;
    CObjectPointer m_weakPoint;
    CObjectPointer m_excite;
    Role m_role;
    bool m_bClosing = false;
};
