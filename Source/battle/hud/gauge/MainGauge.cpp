/*
 * Builds the large gauge of a fighter or map object and slides it in and out. The constructor
 * makes the parts as children, then places and refreshes them; afterwards Update runs the counters
 * of place and alpha, and TakePlace applies them. Show, Hide and Close only aim these counters,
 * and a closing gauge releases itself when its slide ends.
 */
#include "battle/hud/gauge/MainGauge.h"

#include "adv/scene/action/ActionObject.h"
#include "battle/hud/gauge/ExciteGauge.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "battle/hud/gauge/HpGauge.h"
#include "battle/hud/gauge/RoundGauges.h"
#include "battle/hud/gauge/WeakPointGauge.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/BattleStatus.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/TellObjects.h"

#include <algorithm>
#include <utility>

using namespace hud;

namespace
{

constexpr int kOutside = -250;
constexpr int kIdleFrames = 60;

constexpr int kTraitCount = 22;
constexpr std::uint32_t kSizeTraits = UnitEffect::Large | UnitEffect::Huge | UnitEffect::Small | UnitEffect::Tiny;
constexpr std::size_t kMostTraits = 6;

int GetLeaderLevel()
{
    const BATTLESTATUS& status = CBattleCommon::g_battleStatus;
    // A battle leader of 0 or more comes before the other; a leader who is no heroine counts as
    // level 1.
    const int leader = status.battleLeader >= 0 ? status.battleLeader : status.leader;
    return IsHeroine(leader) ? status.heroines[leader].level : 1;
}

} // namespace

std::string FormatLevel(int level)
{
    return (level <= 9 ? "Lv.0" : "Lv.") + std::to_string(level);
}

std::uint32_t GetLevelColor(int levelsAboveLeader)
{
    // The tint grows with the distance: 3 levels above give 255 - 48 = 207 and so 0xFFCFCF, 3
    // below give 0xCFCFFF, and from 12 on it stays at 64. Equal levels give white.
    const auto pale =
        static_cast<std::uint32_t>(std::max<std::int64_t>(255 - 16 * std::abs(std::int64_t{levelsAboveLeader}), 64));
    return levelsAboveLeader > 0 ? 0xFF0000 | pale << 8 | pale : pale << 16 | pale << 8 | 0xFF;
}

CMainGauge::CMainGauge(const GaugeSubject& subject, bool isAnimated)
    : m_subject(subject), m_edge{!subject.IsOfPlayersSide()}, m_slide(isAnimated ? kOutside : 0),
      m_fade(isAnimated ? 0 : kFullAlpha)
{
    m_nPriority = DrawPriority::Gauges;
    if (isAnimated)
        SlideTo(0, kFullAlpha);
    m_hp.Set(MakeChild<CHpGauge>(*this, *this, subject, HpBar::Kind::Main));
    if (subject.IsFighter())
    {
        MakeFighterGauges(isAnimated);
        MakeLevelText();
        // Traits are listed only for the side opposite the player, and without those of size.
        if (const CUnit* record = subject.GetRecord(); record && m_edge.isRight)
            ListTraits(record->m_nEffects & ~kSizeTraits);
    }
    // This has to come last, as TakePlace moves the level text and Refresh tells the parts made
    // above.
    TakePlace();
    Refresh();
}

void CMainGauge::MakeFighterGauges(bool isAnimated)
{
    CMeka* unit = m_subject.GetUnit();
    if (m_subject.IsOfPlayersSide())
    {
        m_libido.Set(MakeChild<CLibidoGauge>(*this, *this, m_subject));
        // This gauge needs the unit itself; a bare record is not enough.
        if (unit)
            m_excite.Set(MakeChild<CExciteGauge>(*this, nullptr, *unit, isAnimated, CExciteGauge::Kind::Main));
    }
    m_force.Set(MakeChild<CForceGauge>(*this, *this, m_subject));
    MakeChild<CWeakPointGauge>(*this, *this, unit, m_subject.IsPlayer(), CWeakPointGauge::Kind::Main);
}

void CMainGauge::MakeLevelText()
{
    const CUnit* record = m_subject.GetRecord();
    const bool isOfParty = record && record->m_nHeroine >= 0;
    // Members of the party show the leader's level, so their difference is 0 and the text is
    // white. Others show their own, coloured by its distance from the leader's.
    const int level = isOfParty ? GetLeaderLevel() : record ? record->GetLevel() : 1;
    const FontText text(g_glyphFonts[SystemFont::Ascii16B], FormatLevel(level),
                        GetLevelColor(level - GetLeaderLevel()));
    m_level.Set(
        MakeChild<CActionObject>(*this, nullptr, m_nPriority + 1, text, kOutside, kOutside, ActionAttribute::Ui));
}

int CMainGauge::FindTraitPattern(int frame) const
{
    return frame == TraitIcon::kMore ? m_anime->GetPatternIndex(1, 1) : m_anime->GetPatternIndex(0, frame);
}

void CMainGauge::ListTraits(std::uint32_t traits)
{
    if (traits == 0)
        return;
    // Loaded only when there are traits. Otherwise m_traits stays empty, and Draw does not touch
    // m_anime.
    m_anime = LoadSpriteWithPictures("RareInfo.spm");
    int y = 50;
    for (int trait = 0; trait < kTraitCount && m_traits.size() < kMostTraits; ++trait)
    {
        // The number of the bit is also the frame of its icon; a bit without a picture takes no
        // room in the column.
        if (!(traits >> trait & 1) || FindTraitPattern(trait) < 0)
            continue;
        const ANIMEPATTERN& icon = m_anime->Pattern(FindTraitPattern(trait));
        m_traits.push_back({trait, y});
        m_nTraitWidth = std::max(m_nTraitWidth, icon.m_nWidth);
        y += icon.m_nHeight;
    }
    if (m_traits.size() == kMostTraits)
        m_traits.push_back({TraitIcon::kMore, y});
}

CHpGauge* CMainGauge::GetHpGauge() const
{
    return m_hp.Get();
}

CExciteGauge* CMainGauge::GetExciteGauge() const
{
    return m_excite.Get();
}

CForceGauge* CMainGauge::GetForceGauge() const
{
    return m_force.Get();
}

CLibidoGauge* CMainGauge::GetLibidoGauge() const
{
    return m_libido.Get();
}

void CMainGauge::SlideTo(int place, int alpha)
{
    // Both counters get the same length, so place and alpha arrive together.
    m_slide.StartTo(CounterMode::Decelerate, kSlideFrames, place);
    m_fade.StartTo(CounterMode::Linear, kSlideFrames, alpha);
}

void CMainGauge::Close()
{
    // A second Close must not start the slide again, or the release would be put off.
    if (std::exchange(m_bClosing, true))
        return;
    Tell(&CObject::Close, m_excite);
    SlideTo(kOutside, 0);
}

void CMainGauge::Show()
{
    // A closing gauge cannot be called back.
    if (m_bClosing)
        return;
    Tell(&CObject::Show, m_excite);
    SlideTo(0, kFullAlpha);
}

void CMainGauge::Hide()
{
    Tell(&CObject::Hide, m_excite);
    // The same way out as in Close, but m_bClosing stays as it was, so a gauge that is merely
    // hidden is not released and Show can bring it back.
    SlideTo(kOutside, 0);
}

void CMainGauge::Refresh()
{
    const int side = m_edge.isRight ? HudSwitch::Enemy : 0;
    m_bEnabled = IsHudOn(HudSwitch::MainGauge + side);
    // The level text needs its own switch as well as that of the whole gauge.
    Tell(m_bEnabled && IsHudOn(HudSwitch::Level + side) ? &CObject::Show : &CObject::Hide, m_level);
    Tell(&CObject::Refresh, m_hp, m_force, m_excite);
}

void CMainGauge::TakePlace()
{
    // One value serves both axes, so the gauge comes in diagonally, from -250, -250 to 0, 0.
    m_nX = m_nY = m_slide.GetValue();
    m_nAlpha = m_fade.GetValue();
    // The level text does not follow the gauge by itself and has to be moved in each frame. On the
    // left it lies 28 pixels lower while the stock gauge is visible.
    if (!m_level)
        return;
    if (m_edge.isRight)
        m_level->Move(0, 0, m_edge.At(m_level->m_nWidth + m_nX + 145), m_nY + 72);
    else if (m_opGaugeManager && m_opGaugeManager->IsStockExpGaugeVisible())
        m_level->Move(0, 0, m_nX + 146, m_nY + 100);
    else
        m_level->Move(0, 0, m_nX + 150, m_nY + 72);
}

void CMainGauge::Update()
{
    m_fade.Increment();
    m_slide.Increment();
    TakePlace();
    // Otherwise a gauge without a subject closes after 60 frames in which the damage layer does
    // not hold. The test for equality makes this call to Close happen just once.
    if (m_bClosing && m_slide.IsAtEnd())
        Release();
    else if (!m_subject.Exists() && m_hp && !m_hp->IsHolding() && ++m_nIdleFrames == kIdleFrames)
        Close();
}

void CMainGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_bEnabled)
        return;
    for (const TraitIcon& icon : m_traits)
    {
        m_anime->Draw(target, FindTraitPattern(icon.frame), x + m_nX + m_edge.At(180 + m_nTraitWidth),
                      y + m_nY + 25 + icon.y, DrawMode::Alpha, m_nAlpha);
    }
}
