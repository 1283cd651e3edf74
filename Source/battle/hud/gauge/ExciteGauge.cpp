/*
 * Shows a unit's excite value as a bar for the current stock plus a row of child icons for the
 * full ones. Update reads the unit, lets a counter run towards the new value and then adds or
 * removes icons to match what the counter shows, so bar and icons agree while it moves. Draw
 * paints the bar, and for the main kind the badge; the icons draw themselves at the gauge's
 * position. The main kind places itself, the mini kind follows its parent.
 */
#include "battle/hud/gauge/ExciteGauge.h"

#include "battle/hud/gauge/GaugeManager.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/sound/WaveManager.h"
#include "game/party/BattleStatus.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"
#include "ui/TellObjects.h"

#include <algorithm>

using namespace hud;

namespace
{

// Animations of "ExciteGauge.spm"; those of the small gauge follow.
enum Anime
{
    Bar,   // frame, fill
    Badge, // badge, spinner
    Stock,
    AnimeCount,
};

constexpr int kMainX = 140;
constexpr Point kMiniOffset{-40, 18};
constexpr Point kBadgeOffset{-86, -17};
constexpr int kCountFrames = 60;
constexpr int kFlashFrames = 30;
constexpr int kStockFadeFrames = 8;
constexpr int kMostStocks = 64; // a row across the whole screen
constexpr Paint kFlash{DrawMode::Dark, 32};

} // namespace

CExciteGauge::CExciteGauge(CObject* parent, CMeka& unit, bool isAnimated, Kind kind)
    : m_unit(&unit), m_kind(kind), m_shown(unit.GetExcite()), m_fullPulse(MakePulse(16, 0, 256)),
      m_nValue(unit.GetExcite()), m_nMaximum(unit.GetExciteGaugeData()->m_nMaximum)
{
    m_parent.Set(parent);
    // Sprite, priority and layer must be set before MatchStocks runs below, because each new icon
    // copies them from the gauge.
    m_anime = GetGaugeSprite(GaugeSprite::Excite);
    m_nPriority = kind == Kind::Main ? DrawPriority::Gauges : DrawPriority::MiniGauges;
    m_nLayer = kind == Kind::Main ? Layer::Ui : Layer::Battle;
    if (kind == Kind::Main)
    {
        m_stockSound = LoadSoundForLater("ExciteGaugeStockUp");
        m_failSound = LoadSoundForLater("TensionFail_SE");
        m_slide.Start(CounterMode::Decelerate, isAnimated ? kSlideFrames : 0, g_nBaseScreenHeight + 16,
                      g_nBaseScreenHeight - 18);
    }
    MatchStocks(isAnimated);
    Refresh();
}

void CExciteGauge::Refresh()
{
    m_bEnabled = m_kind == Kind::Main ? IsHudOn(HudSwitch::Excite) : g_hudToggleState != 0;
}

void CExciteGauge::Close()
{
    if (m_slide.IsAtEnd())
        Release();
}

void CExciteGauge::Show()
{
    // Runs the extra offset back from 200 pixels to 0. The mini gauge takes its y from its parent,
    // so the offset would have no effect there.
    if (m_kind == Kind::Main)
        m_lowered.SetRange(kSlideFrames, kSlideWay, 0);
}

void CExciteGauge::Hide()
{
    if (m_kind == Kind::Main)
        m_lowered.SetRange(kSlideFrames, 0, kSlideWay);
}

void CExciteGauge::OnActionFailed()
{
    if (m_kind != Kind::Main)
        return;
    PlaySystemSe(m_failSound);
    m_nFlashFrames = kFlashFrames;
}

void CExciteGauge::OnActionFailedOnce()
{
    // A shortage reported in every frame thus sounds at most once per flash of 30 frames instead
    // of restarting it each time.
    if (!IsFlashing())
        OnActionFailed();
}

bool CExciteGauge::IsFlashing() const
{
    return m_nFlashFrames > 0;
}

int CExciteGauge::GetX() const
{
    // A parent at x 300 puts the small gauge at 260. Without a parent the main place is used.
    return m_parent ? m_parent->GetX() + kMiniOffset.x : kMainX;
}

int CExciteGauge::GetY() const
{
    return m_parent ? m_parent->GetY() + kMiniOffset.y : m_slide.GetValue() + m_lowered.GetValue();
}

bool CExciteGauge::IsShown() const
{
    // A small gauge whose parent is gone must not be shown, or it would be drawn at the main
    // gauge's place.
    return m_bEnabled && (m_kind == Kind::Main || (m_parent && m_parent->m_bEnabled));
}

int CExciteGauge::CountShownStocks() const
{
    return static_cast<int>(
        std::ranges::count_if(m_stocks, [](const auto& stock) { return stock && stock->m_bEnabled; }));
}

int CExciteGauge::FindPattern(int anime, int frame) const
{
    // The small gauge's animations follow the three main ones, so its Stock is number 2 + 3 = 5.
    return m_anime->GetPatternIndex(m_kind == Kind::Main ? anime : AnimeCount + anime, frame);
}

void CExciteGauge::Update()
{
    // Both slides run on even when the unit is gone; the value then stays as last shown.
    m_slide.Increment();
    m_lowered.Increment();
    if (!m_unit)
        return;
    // Has to be read before FollowValue, which overwrites m_nValue. A single drop therefore counts
    // as falling for one frame, and only a drain that goes on in each frame keeps the spinner
    // slow.
    const bool isFalling = m_unit->GetExcite() < m_nValue;
    FollowValue();
    m_fullPulse.Increment();
    m_nFlashFrames = std::max(m_nFlashFrames - 1, 0);
    TurnSpinner(isFalling);
    MatchStocks(true);
}

void CExciteGauge::FollowValue()
{
    m_nMaximum = m_unit->GetExciteGaugeData()->m_nMaximum;
    // A change of 1200 takes 1200 / 60 + 60 = 80 frames to run out in m_rise. A drop of 6000 would
    // give -40, which the lower limit turns into 1. The shown value always gets 60 frames.
    if (const int change = m_unit->GetExcite() - m_nValue; change != 0)
    {
        m_nValue += change;
        m_rise.Start(CounterMode::Decelerate, std::max(change / 60 + 60, 1), change, 0);
        m_shown.StartTo(CounterMode::Decelerate, kCountFrames, m_nValue);
    }
    // Counted before and after the step, so the sound plays when the shown value passes a stock on
    // its way up. Passing several in one frame gives one sound, and falling gives none.
    const int stocks = GetShownValue() / kGaugeStock;
    m_shown.Increment();
    if (GetShownValue() / kGaugeStock > stocks)
        PlaySystemSe(m_stockSound);
}

void CExciteGauge::TurnSpinner(bool isFalling)
{
    // A remaining rise of 300 turns it by 30 degrees a frame. The limits keep it at 4 when nothing
    // rises and at 60 for very large gains.
    m_nSpinnerDegrees = (m_nSpinnerDegrees + (isFalling ? 1 : std::clamp(m_rise.GetValue() / 10, 4, 60))) % 360;
    m_rise.Increment();
}

void CExciteGauge::MatchStocks(bool isAnimated)
{
    // The lower limit also matters for the type: a negative count would become a huge unsigned
    // number and the loop below would run on.
    const std::size_t wanted = std::clamp(GetShownValue() / kGaugeStock, 0, kMostStocks);
    const int pattern = FindPattern(Stock, 0);
    const int width = m_anime->Pattern(pattern).m_nWidth;
    while (m_stocks.size() < wanted)
    {
        const int index = static_cast<int>(m_stocks.size());
        // With icons 20 wide, the third one (index 2) stands at 2 * 22 + 6 = 50 in the main gauge
        // and at 40 in the small one.
        const Point offset = m_kind == Kind::Main ? Point{index * (width + 2) + 6, -24} : Point{index * width, 4};
        m_stocks.emplace_back(MakeChild<CExciteGaugeStock>(*this, *this, pattern, offset, isAnimated));
    }
    // Surplus icons go from the end of the row, and each is told to close before its pointer is
    // dropped.
    for (; m_stocks.size() > wanted; m_stocks.pop_back())
        Tell(&CObject::Close, m_stocks.back());

    // At the maximum the full bar stands for the last stock.
    for (const auto& stock : m_stocks)
    {
        // Set anew on each pass, so the last icon returns once the value falls below the maximum.
        // Icons are told apart by their address in the vector.
        if (stock)
            stock->m_bEnabled = !IsFull() || &stock != &m_stocks.back();
    }
}

void CExciteGauge::Draw(CSurface& target, int x, int y)
{
    if (!IsShown())
        return;
    const Point at{GetX() + x, GetY() + y};
    m_anime->Draw(target, FindPattern(Bar, 0), at.x, at.y);
    if (IsFlashing())
        m_anime->Draw(target, FindPattern(Bar, 0), at.x, at.y, kFlash.mode, kFlash.param);
    DrawFill(target, at);
    if (m_kind != Kind::Main)
        return;
    DrawBadge(target, at, {});
    if (IsFlashing())
        DrawBadge(target, at, kFlash);
}

void CExciteGauge::DrawFill(CSurface& target, Point at) const
{
    const int fill = FindPattern(Bar, 1);
    // A maximum that is a whole number of stocks leaves a remainder of 0, and the bar would look
    // empty; hence the full fill with a pulse on top.
    if (IsFull())
    {
        m_anime->Draw(target, fill, at.x, at.y);
        m_anime->Draw(target, fill, at.x, at.y, DrawMode::Add, m_fullPulse.GetValue());
        return;
    }
    const ANIMEPATTERN& pattern = m_anime->Pattern(fill);
    // Multiplied before dividing, since the integer division would otherwise give 0. Half a stock
    // on a pattern 120 wide ends at column 60. An end at or left of the pattern's bound draws
    // nothing.
    const int end = GetShownValue() % kGaugeStock * pattern.m_nWidth / kGaugeStock;
    DrawSpan(*m_anime, target, fill, at, pattern.m_rcBound.left, end, {});
    if (IsFlashing())
        DrawSpan(*m_anime, target, fill, at, pattern.m_rcBound.left, end, kFlash);
}

void CExciteGauge::DrawBadge(CSurface& target, Point at, Paint paint) const
{
    const Point center{at.x + kBadgeOffset.x, at.y + kBadgeOffset.y};
    // The degrees do not rotate the spinner but set its scale. During a flash that is quartered,
    // so 140 and 260 become 35 and 65.
    const int scale = CalcEaseInOut(m_nSpinnerDegrees, 360, 140, 260) / (IsFlashing() ? 4 : 1);
    m_anime->Draw(target, FindPattern(Badge, 0), center.x, center.y, paint.mode, paint.param);
    m_anime->DrawScaled(target, FindPattern(Badge, 1), center.x, center.y, scale, scale, paint.mode, paint.param);
}

CExciteGaugeStock::CExciteGaugeStock(CExciteGauge& gauge, int pattern, Point offset, bool isAnimated) : m_gauge(&gauge)
{
    m_anime = gauge.m_anime;
    m_nPriority = gauge.m_nPriority;
    m_nLayer = gauge.m_nLayer;
    m_nPattern = pattern;
    SetPos(offset.x, offset.y);
    // Fades in over 8 frames; icons made along with an unanimated gauge get no fade.
    m_counter.Start(CounterMode::Linear, isAnimated ? kStockFadeFrames : 0, 0, kFullAlpha);
}

void CExciteGaugeStock::Draw(CSurface& target, int x, int y)
{
    // The icon asks the gauge for visibility and position in every draw, so it moves and vanishes
    // with it.
    if (m_bEnabled && m_gauge && m_gauge->IsShown())
    {
        m_anime->Draw(target, m_nPattern, m_gauge->GetX() + m_nX + x, m_gauge->GetY() + m_nY + y, DrawMode::Alpha,
                      m_counter.GetValue());
    }
}
