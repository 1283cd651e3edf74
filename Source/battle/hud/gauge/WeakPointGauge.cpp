/*
 * Draws a bar for the amount of a unit's weak point, in a main and a mini form from one sprite.
 * Update copies the amount into m_nValue and moves the pulse on; Draw scales it to pixels, or lets
 * the bar glow once it is full. The parent's place is added only while drawing, so the bar moves
 * along with it and does not show without it.
 */
#include "battle/hud/gauge/WeakPointGauge.h"

#include "battle/hud/gauge/GaugeManager.h"
#include "battle/rule/BattleStep.h"
#include "battle/unit/Meka.h"
#include "battle/unit/WeakPoint.h"
#include "engine/graphics/sprite/Anime.h"

using namespace hud;

namespace
{

// Animations of "WeakPointGauge.spm"; those of the small gauge follow.
enum Anime
{
    Trough,
    Bars,
    AnimeCount,
};
enum BarFrame
{
    Fill = 1,
    Measure = 2, // only its width counts
    Time = 3,
};

constexpr int kBurstFrames = 525;

} // namespace

CWeakPointGauge::CWeakPointGauge(CObject& parent, CMeka* unit, bool isPlayers, Kind kind)
    : m_unit(unit), m_kind(kind), m_bPlayers(isPlayers), m_edge{kind == Kind::Main && !isPlayers}
{
    const bool isMain = kind == Kind::Main;
    m_parent.Set(&parent);
    m_anime = GetGaugeSprite(GaugeSprite::WeakPoint);
    m_nLayer = isMain ? Layer::Message : Layer::Battle;
    m_nPriority = isMain ? DrawPriority::Gauges : DrawPriority::MiniGauges;
    SetPos(isMain ? 150 : -40, isMain ? 57 : 10);
    // FindPattern reads m_anime, so the sprite has to be set before. Both the amount and the burst
    // time are scaled to this width.
    m_nWidth = m_anime->Pattern(FindPattern(Bars, Measure)).m_nWidth;
    m_counter = MakePulse(8, 0, 255);
    m_nValue = unit ? unit->GetWeakPointData()->GetAmount() : 0;
    Refresh();
}

int CWeakPointGauge::FindPattern(int anime, int frame) const
{
    // The small gauge's animations come after the two main ones: Bars is 1 for the main gauge and
    // 2 + 1 = 3 for the mini.
    return m_anime->GetPatternIndex(m_kind == Kind::Main ? anime : AnimeCount + anime, frame);
}

void CWeakPointGauge::Refresh()
{
    const int mainSwitch = m_bPlayers ? HudSwitch::WeakPoint : HudSwitch::EnemyWeakPoint;
    const int miniSwitch = HudSwitch::MiniWeakPoint + (m_bPlayers ? 0 : HudSwitch::MiniEnemy);
    if (m_unit)
        m_bEnabled = !m_unit->IsPartner() && IsHudOn(m_kind == Kind::Main ? mainSwitch : miniSwitch);
}

void CWeakPointGauge::Update()
{
    // When the unit is gone, the last amount stays and the glow stands still.
    if (!m_unit)
        return;
    m_nValue = m_unit->GetWeakPointData()->GetAmount();
    m_counter.Increment();
}

void CWeakPointGauge::DrawGlowing(CSurface& target, int pattern, Point at, int end) const
{
    // Two passes: one at full light, then the pulsing one on top.
    for (const int light : {kFullAlpha, m_counter.GetValue()})
        DrawSpan(*m_anime, target, pattern, at, 0, end, {DrawMode::Light | m_edge.Mirror(), light});
}

void CWeakPointGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_bEnabled || !m_parent || !m_parent->m_bEnabled)
        return;
    const Point at{x + m_edge.At(m_parent->GetX() + m_nX), y + m_parent->GetY() + m_nY};
    const Paint plain{DrawMode::Alpha | m_edge.Mirror()};
    const int fill = FindPattern(Bars, Fill);
    m_anime->Draw(target, FindPattern(Trough, 0), at.x, at.y, plain.mode, plain.param);
    if (m_nValue < CWeakPoint::kFull)
        DrawSpan(*m_anime, target, fill, at, 0, MulDiv(m_nValue, m_nWidth, CWeakPoint::kFull), plain);
    else
        DrawGlowing(target, fill, at, m_anime->Pattern(fill).m_rcBound.right);

    // The time that is left lies over the fill: with a width of 100, 210 of the 525 frames give 40
    // pixels.
    if (m_bPlayers && m_unit && m_unit->HasFlag(ObjectFlag::BurstMode))
        DrawGlowing(target, FindPattern(Bars, Time), at, MulDiv(g_battleTimers.burstMode, m_nWidth, kBurstFrames));
}
