/*
 * Keeps a small group of gauges at the place of a followed unit or map object. The constructor
 * takes its place before it makes the children, and each update then follows, compares the role
 * and moves the fade on. Closing only starts the fade out: Update releases the object once that
 * has ended, and starts the closing itself when the followed object is gone.
 */
#include "battle/hud/gauge/MiniGauge.h"

#include "battle/hud/gauge/ExciteGauge.h"
#include "battle/hud/gauge/HpGauge.h"
#include "battle/hud/gauge/WeakPointGauge.h"
#include "battle/unit/Meka.h"
#include "game/party/BattleStatus.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"

#include <utility>

using namespace hud;

namespace
{

constexpr int kFadeFrames = 8;
constexpr int kAboveFeet = 20;
constexpr int kAboveHead = 30;

} // namespace

CMiniGauge::CMiniGauge(CBattleObject& followed, bool fadesIn) : m_subject(&followed), m_role(GetRole())
{
    m_nLayer = Layer::Battle;
    m_counter.Start(CounterMode::Linear, fadesIn ? kFadeFrames : 0, 0, kFullAlpha);
    m_nAlpha = m_counter.GetValue();
    Follow();

    m_hp.Set(MakeChild<CHpGauge>(*this, *this, m_subject, HpBar::Kind::Mini));
    if (CMeka* unit = m_subject.GetUnit())
    {
        m_weakPoint.Set(
            MakeChild<CWeakPointGauge>(*this, *this, unit, m_subject.IsPlayer(), CWeakPointGauge::Kind::Mini));
        if (unit->IsHeroine())
            m_excite.Set(MakeChild<CExciteGauge>(*this, this, *unit, fadesIn, CExciteGauge::Kind::Mini));
    }
    Refresh();
}

CHpGauge* CMiniGauge::GetHpGauge() const
{
    return m_hp.Get();
}

CMiniGauge::Role CMiniGauge::GetRole() const
{
    const CMeka* unit = m_subject.GetUnit();
    return {unit && unit->IsPartner(), IsBeingRemoved(unit)};
}

void CMiniGauge::Follow()
{
    const CBattleObject* followed = m_subject.GetObject();
    if (!followed)
        return;
    // A heroine 100 high at y = 50 puts the gauges at -50 - 130 = -180. An object that is no unit
    // gets no lift at all.
    const int height = followed->IsHeroine() ? followed->GetHitShapes().GetHeight() + kAboveHead : kAboveFeet;
    SetPos(followed->GetX(), -followed->GetY() - (followed->IsUnit() ? height : 0));
}

void CMiniGauge::Refresh()
{
    m_bEnabled = CBattleCommon::g_battleStatus.miniGauges != 0;
    Tell(&CObject::Refresh, m_hp, m_weakPoint, m_excite);
}

void CMiniGauge::Close()
{
    // Update calls this again in each frame without a followed object. Starting the fade anew each
    // time would put off its end, and with it the release.
    if (!std::exchange(m_bClosing, true))
        m_counter.StartTo(CounterMode::Linear, kFadeFrames, 0);
}

void CMiniGauge::Update()
{
    const CBattleObject* followed = m_subject.GetObject();
    if (followed && RunsAfter(*followed))
        return;
    Follow();
    // The exchange returns the old role, while the comparison reads the new one from m_role.
    if (followed && std::exchange(m_role, GetRole()) != m_role)
        Refresh();
    m_counter.Increment();
    m_nAlpha = m_counter.GetValue();
    if (m_bClosing && m_counter.IsAtEnd())
        Release();
    else if (!followed)
        Close();
}
