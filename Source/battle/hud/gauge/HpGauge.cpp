/*
 * Shows hit points as overlapping bars and lets several counters trail behind the real value.
 * CHpGauge::Update compares the subject's hit points with m_nHp, aims the counters at the change,
 * moves them and matches the icons; Draw turns the results into spans of pixels through HpBar.
 * Icons and damage pieces are children with their own copy of HpBar, through which they find the
 * parent's place and alpha. SetAttacker has to come before a hit changes the hit points, or
 * ResetTracks swallows the loss.
 */
#include "battle/hud/gauge/HpGauge.h"

#include "adv/scene/action/ActionObject.h"
#include "base/Random.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>
#include <utility>

using namespace hud;

namespace
{

// Animations of "HpGauge.spm", and their frames.
enum Anime
{
    Fittings,
    Colors,
    Layers,
    Icons,
    AnimeCount,
};
enum Fitting
{
    Frame,
    EndCap,
    Overlay,
    EdgeMark,
};
enum HpLayer
{
    Piece,
    Damage,
    Heal,
    Armour,
    Recovery,
};
constexpr int kShardFrame = 15; // among the colours

constexpr int kComboHold = 15;
constexpr int kHealDelay = 60;
constexpr int kIconFadeFrames = 8;
constexpr int kPieceFrames = 100;
// Far more than a sprite has icons for; nine digits of hit points would make half a million.
constexpr int kMostIcons = 64;

// A sixteenth of the distance plus 4, within limits: 160 hit points take 14 frames, and from 1984
// on it stays at 128.
int GetEaseFrames(std::int64_t distance)
{
    return static_cast<int>(std::clamp<std::int64_t>(distance / 16 + 4, 1, 128));
}

void EaseTo(CCounter& track, int hp)
{
    // Widened first, since the difference of two ints may not fit into an int.
    track.StartTo(CounterMode::Decelerate, GetEaseFrames(std::abs(std::int64_t{hp} - track.GetValue())), hp);
}

// Null when the group has no data; DrawFrame then leaves the face out.
std::shared_ptr<CAnime> LoadFace(int group)
{
    const CMekaGroup* data = FindMekaGroup(group);
    return data ? LoadSpriteWithPictures("HpGaugeFace" + data->fileName + ".spm") : nullptr;
}

bool IsComboRunning(const CMeka* unit)
{
    return unit && unit->GetResults().m_nHitFlag == 1;
}

} // namespace

HpBar::HpBar(CObject& owner, const GaugeSubject& shown, Kind barKind)
    : parent(&owner), subject(shown), kind(barKind), edge{barKind == Kind::Main && !shown.IsOfPlayersSide()},
      sprite(GetGaugeSprite(GaugeSprite::Hp))
{
    // The first colour gives the size of a full bar. FindPattern needs kind and sprite, which are
    // set by now.
    const Rect& bound = sprite->Pattern(FindPattern(Colors, 0)).m_rcBound;
    size = {bound.Width(), bound.Height()};
}

void HpBar::Adopt(CObject& object) const
{
    object.m_anime = sprite;
    object.m_nPriority = kind == Kind::Main ? DrawPriority::Gauges : DrawPriority::MiniGauges;
    object.m_nLayer = kind == Kind::Main ? Layer::Ui : Layer::Battle;
}

// Only x goes through the edge. The parent is read without a check, so callers have to ask IsShown
// first.
Point HpBar::Locate(Point offset, int x, int y) const
{
    return {x + edge.At(parent->GetX() + offset.x), y + parent->GetY() + offset.y};
}

Point HpBar::GetOffset() const
{
    return kind == Kind::Main ? Point{126, 28} : Point{-38, 0};
}

int HpBar::FindPattern(int anime, int frame) const
{
    return sprite->GetPatternIndex(kind == Kind::Main ? anime : AnimeCount + anime, frame);
}

// The remainder within the topmost bar, scaled to its width: with 400 pixels, 4500 gives 500 * 400
// / 2000 = 100. A full bar gives 0 and not the width, which callers have to allow for.
int HpBar::ToPixels(std::int64_t hp) const
{
    return static_cast<int>(hp % kHpPerBar * size.x / kHpPerBar);
}

void HpBar::DrawBetween(CSurface& target, int pattern, Point at, std::int64_t low, std::int64_t high, Paint paint) const
{
    if (high <= low)
        return;
    paint.mode |= edge.Mirror();
    const int from = ToPixels(low);
    const int to = ToPixels(high);
    // This has to be asked before the pixels are compared, as 1000 and 3000 give the same column.
    if (high - low >= kHpPerBar)
    {
        DrawSpan(*sprite, target, pattern, at, 0, size.x, paint);
    }
    else if (to < from)
    {
        // Over the end of the bar: with 400 pixels, 1900 to 2100 becomes column 380 to 20, drawn
        // as 0 to 20 and 380 to 400.
        DrawSpan(*sprite, target, pattern, at, 0, to, paint);
        DrawSpan(*sprite, target, pattern, at, from, size.x, paint);
    }
    else
    {
        DrawSpan(*sprite, target, pattern, at, from, to, paint);
    }
}

bool HpBar::IsOn(int mainSwitch, int miniSwitch) const
{
    if (kind == Kind::Main)
        return IsHudOn(mainSwitch + (edge.isRight ? HudSwitch::Enemy : 0));
    return IsHudOn(miniSwitch + subject.GetMiniSwitchOffset()) && !IsBeingRemoved(subject.GetUnit());
}

CHpGauge::CHpGauge(CObject& parent, const GaugeSubject& subject, HpBar::Kind kind)
    : m_bar(parent, subject, kind), m_pulse(MakePulse(4, 256, 128)), m_nArmour(subject.GetArmour())
{
    m_bar.Adopt(*this);
    if (kind == HpBar::Kind::Main)
        m_face = LoadFace(subject.GetGroup());
    // MatchIcons counts from m_nHp, so ResetTracks has to set it first.
    ResetTracks();
    MatchIcons(false);
    UpdateMaxHp();
}

void CHpGauge::UpdateMaxHp()
{
    // The frame is shorter than a bar only for a maximum below 2000: with 400 pixels, 500 gives
    // 100.
    m_nLength = m_bar.size.x * std::min(m_bar.subject.GetMaxHp(), HpBar::kHpPerBar) / HpBar::kHpPerBar;
    Refresh();
}

void CHpGauge::ResetTracks()
{
    m_nHp = m_bar.subject.GetHp();
    for (CCounter* track : {&m_drained, &m_healed, &m_recovery})
        track->SetValue(m_nHp);
}

void CHpGauge::Refresh()
{
    m_bEnabled = m_bar.IsOn(HudSwitch::Hp, HudSwitch::MiniHp);
    m_bShowsArmour = m_bar.IsOn(HudSwitch::Armour, HudSwitch::MiniArmour);
    for (const auto& icon : m_icons)
        Tell(&CObject::Refresh, icon);
}

void CHpGauge::SetAttacker(CMeka* attacker)
{
    // Only the first attacker resets the layers; a further one joins in and keeps the damage shown
    // so far.
    if (!m_attacker)
        ResetTracks();
    m_attacker.Set(attacker);
    m_nHoldLimit = -1;
}

void CHpGauge::ReleaseAttacker()
{
    m_attacker.Set(nullptr);
    // The damage layer may still wait for the stun, but no longer than this.
    m_nHoldLimit = kComboHold;
}

CMeka* CHpGauge::GetAttacker() const
{
    return m_attacker.Get();
}

void CHpGauge::Update()
{
    m_pulse.Increment();
    FollowHp();

    const int drained = m_drained.GetValue();
    // Aimed anew in each frame, since both the drained value and the recoverable hit points can
    // move.
    m_recovery.StartTo(CounterMode::Decelerate, GetEaseFrames(std::int64_t{drained} - m_recovery.GetValue()),
                       Saturate(std::int64_t{drained} + m_bar.subject.GetRecoverableHp()));
    Drain();
    if (m_nHealDelay > 0)
        --m_nHealDelay;
    else
        m_healed.Increment();
    m_recovery.Increment();
    MatchIcons(true);
}

// Compares with the hit points of the last frame and aims the counters anew; equal values leave
// them alone. m_nHp itself jumps at once, and only the layers trail behind.
void CHpGauge::FollowHp()
{
    const int hp = m_bar.subject.GetHp();
    if (hp < m_nHp)
    {
        // The piece reads the new value from the subject itself, so it is given only the old one.
        if (m_bar.IsShown() && m_bEnabled && m_bar.subject.GetObject())
            MakeChild<CHpDamageGauge>(*this, m_bar, m_nHp);
        EaseTo(m_drained, hp);
        // An unfinished heal goes on if it still lies below: healed up to 500, a fall from 1000 to
        // 800 lets it ease to 800, but a fall to 400 moves it there at once.
        m_healed.GetValue() < hp ? EaseTo(m_healed, hp) : m_healed.SetValue(hp);
    }
    else if (hp > m_nHp)
    {
        EaseTo(m_healed, hp);
        // With damage shown up to 1500, a heal to 1200 lets the layer shrink to there, while one
        // to 1800 carries it up at once.
        hp < m_drained.GetValue() ? EaseTo(m_drained, hp) : m_drained.SetValue(hp);
        m_nHealDelay = kHealDelay;
    }
    m_nHp = hp;
}

// The damage layer stands for as long as the unit reels or its attacker's combo runs.
void CHpGauge::Drain()
{
    const CMeka* unit = m_bar.subject.GetUnit();
    m_nArmour = m_bar.subject.GetArmour();
    // A dead or absent unit gives no stun to wait for.
    m_nHoldTime = unit && !unit->IsDead() ? std::max(unit->m_nStunFrames, 0) : 0;
    if (m_nHoldLimit >= 0)
    {
        m_nHoldTime = std::min(m_nHoldTime, m_nHoldLimit);
        // The limit stays at 0 once it gets there, so stun cannot hold the layer again until
        // SetAttacker lifts the limit with -1.
        m_nHoldLimit = std::max(m_nHoldLimit - 1, 0);
    }
    // Renewed in each frame of the combo, even when the stun is shorter.
    if (IsComboRunning(m_attacker.Get()))
        m_nHoldTime = std::max(m_nHoldTime, kComboHold);
    if (m_nHoldTime > 0)
        return;

    // A unit that is uncontrollable while it guards keeps the layer still, though IsHolding is
    // false then.
    if (!(unit && unit->IsUncontrollable() && unit->IsGuarding()))
        m_drained.Increment();
    // The layer has caught up, so the attacker is forgotten and the next SetAttacker starts from
    // fresh layers.
    if (m_drained.GetValue() == m_nHp)
    {
        m_nHoldTime = -1;
        m_attacker.Set(nullptr);
    }
}

void CHpGauge::MatchIcons(bool isAnimated)
{
    // The topmost bar has no icon, hence the 1: 2000 gives none, 2001 gives one and 4000 still
    // one. At 0 the division rounds to 0.
    const int wanted = std::min((m_nHp - 1) / HpBar::kHpPerBar, kMostIcons);
    while (GetIconCount() < wanted)
        m_icons.emplace_back(MakeChild<CHpRestGauge>(*this, m_bar, GetIconCount(), isAnimated));
    while (GetIconCount() > wanted)
    {
        // The list lets go at once, while the icon itself fades out before it releases itself.
        Tell(&CObject::Close, m_icons.back());
        m_icons.pop_back();
    }
}

void CHpGauge::SpawnArmourShards()
{
    if (!m_bar.subject.GetUnit())
        return;
    // Taken over before the checks, so that armour lost while the gauge is hidden does not fly off
    // later.
    const int before = std::exchange(m_nArmour, m_bar.subject.GetArmour());
    if (!m_bar.IsShown() || !m_bEnabled || !m_bShowsArmour || m_bar.size.x <= 0 || m_bar.size.y <= 0)
        return;

    // No more than the bar has columns: further ones would lie on top of those.
    const auto column = [this](int armour) { return (std::int64_t{m_nHp} + armour) * m_bar.size.x / HpBar::kHpPerBar; };
    // With 400 pixels, 1000 hit points and armour falling from 500 to 300, the columns run from
    // 300 down to 261. Armour that has grown leaves the loop empty.
    const std::int64_t end = std::max(column(m_nArmour), column(before) - m_bar.size.x);
    for (std::int64_t i = column(before); i > end; --i)
        SpawnShard(static_cast<int>(i % m_bar.size.x));
}

void CHpGauge::SpawnShard(int column)
{
    const auto draw = [](int least, int spread) { return least + g_battleRandom() % spread; };
    const int row = draw(0, m_bar.size.y);
    const Point offset = m_bar.GetOffset();
    // Each lower row lies one pixel further along, so the row counts in x as well.
    const Point at = m_bar.Locate({offset.x + column + row, offset.y + row}, 0, 0);
    const int layer = m_bar.kind == HpBar::Kind::Main ? ActionAttribute::Ui : ActionAttribute::Battle;
    auto* shard = MakeChild<CActionObject>(*this, nullptr, m_nPriority, SpriteAnime(m_anime, Colors, kShardFrame), at.x,
                                           at.y, layer);
    if (!shard)
        return;

    // Drawn in a statement of its own, like zoomX below: two draws within one argument list would
    // have no fixed order.
    const int speedX = m_bar.edge.Inwards(draw(128, 512));
    shard->MoveSpeed(0, 0, speedX, draw(-128, 256));
    shard->Fade(0, 0, DrawMode::Add, draw(128, 128));
    shard->Fade(32, 0, DrawMode::Add, 0);
    const int zoomX = draw(256, 256);
    shard->Zoom(0, 0, zoomX, draw(256, 256));
    shard->RotateSpeed(0, 0, draw(1024, 1024));
    shard->Delete();
}

void CHpGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_bar.IsShown() || !m_bEnabled || !m_bar.subject.Exists())
        return;
    const Point at = m_bar.Locate(m_bar.GetOffset(), x, y);
    const int alpha = m_bar.parent->m_nAlpha;
    const int pulse = m_pulse.GetValue();
    const int drained = m_drained.GetValue();
    const auto layer = [this](HpLayer frame) { return m_bar.FindPattern(Layers, frame); };

    // From back to front. The layers meet at shared values: with 1000 hit points, 1300 drained and
    // 200 to recover, damage covers 1000 to 1300 and recovery, once it has settled, 1300 to 1500.
    DrawFrame(target, at, GetFlashPaint(m_bar.subject.GetObject(), alpha));
    DrawBars(target, at, alpha);
    m_bar.DrawBetween(target, layer(Damage), at, m_nHp, drained, {DrawMode::Alpha, alpha * pulse / 128});
    m_bar.DrawBetween(target, layer(Recovery), at, drained, m_recovery.GetValue(), {DrawMode::Light, pulse});
    m_bar.DrawBetween(target, layer(Heal), at, m_healed.GetValue(), m_nHp, {DrawMode::Alpha, alpha * 2 / 3});
    DrawArmourLayer(target, at);
    DrawEdgeMarks(target, at, alpha);
    if (m_bar.kind == HpBar::Kind::Main)
    {
        const int overlay = m_bar.FindPattern(Fittings, Overlay);
        DrawSpan(*m_anime, target, overlay, at, m_anime->Pattern(overlay).m_rcBound.left, m_nLength,
                 {DrawMode::Alpha | m_bar.edge.Mirror(), alpha});
    }
}

void CHpGauge::DrawFrame(CSurface& target, Point at, Paint flash) const
{
    constexpr Point kFaceOffset{-156, -48};
    const Edge edge = m_bar.edge;
    flash.mode |= edge.Mirror();
    const int frame = m_bar.FindPattern(Fittings, Frame);
    DrawSpan(*m_anime, target, frame, at, m_anime->Pattern(frame).m_rcBound.left, m_nLength, flash);
    m_anime->Draw(target, m_bar.FindPattern(Fittings, EndCap), at.x + edge.Inwards(m_nLength), at.y, flash.mode,
                  flash.param);
    if (!m_face)
        return;
    const CUnit* record = m_bar.subject.GetRecord();
    // Only on the right does the record choose the face; a number without a picture falls back to
    // 0.
    const int face =
        edge.isRight && record && m_face->HasPattern(record->m_nCpuAlgorithm) ? record->m_nCpuAlgorithm : 0;
    m_face->Draw(target, face, at.x + edge.Inwards(kFaceOffset.x), at.y + kFaceOffset.y, flash.mode, flash.param);
}

// The colours follow each other among the patterns; beyond the last one it stays.
void CHpGauge::DrawBars(CSurface& target, Point at, int alpha) const
{
    const int lastColor = static_cast<int>(m_anime->Sequence(Colors).m_frames.size()) - 1;
    const int first = m_bar.FindPattern(Colors, 0);
    // The frame of the splinters lies among the colours, so the bars have to stop before it.
    const int bar = std::min(m_nHp / HpBar::kHpPerBar, std::min(lastColor, kShardFrame - 1));
    const int end = m_bar.ToPixels(m_nHp);
    const Paint paint{DrawMode::Alpha | m_bar.edge.Mirror(), alpha};
    // With 400 pixels, 4500 hit points show colour 2 up to 100 and colour 1 from there on. At 4000
    // the end is 0, and colour 1 fills the whole bar.
    DrawSpan(*m_anime, target, first + bar, at, 0, end, paint);
    if (bar >= 1)
        DrawSpan(*m_anime, target, first + bar - 1, at, end, m_bar.size.x, paint);
}

// What has no room before the end of the frame goes on at its start.
void CHpGauge::DrawArmourLayer(CSurface& target, Point at) const
{
    if (!m_bShowsArmour || m_nArmour == 0)
        return;
    const int start = m_bar.ToPixels(m_nHp);
    const int end = m_bar.ToPixels(std::int64_t{m_nHp} + m_nArmour);
    const Paint paint{DrawMode::Light | m_bar.edge.Mirror(), m_pulse.GetValue() / 4 * 2};
    const auto draw = [&](int from, int to) {
        DrawSpan(*m_anime, target, m_bar.FindPattern(Layers, Armour), at, from, to, paint);
    };
    if (m_nArmour >= HpBar::kHpPerBar)
    {
        draw(start, m_nLength);
        draw(0, start);
    }
    else if (start < end)
    {
        // Armour can pass the end of a short frame before that of a full bar. With a length of 300
        // out of 400 pixels, a start of 200 and an end of 350, it covers 200 to 300 and carries
        // the other 50 to the front.
        draw(0, end - m_nLength);
        draw(start, std::min(end, m_nLength));
    }
    else if (end < start)
    {
        draw(0, end);
        draw(start, m_nLength);
    }
}

void CHpGauge::DrawEdgeMarks(CSurface& target, Point at, int alpha) const
{
    for (const int hp : {m_nHp, m_drained.GetValue()})
    {
        // One pixel back, onto the last filled column. Both marks coincide once the damage layer
        // has caught up.
        m_anime->Draw(target, m_bar.FindPattern(Fittings, EdgeMark), at.x + m_bar.edge.Inwards(m_bar.ToPixels(hp) - 1),
                      at.y, DrawMode::Alpha | m_bar.edge.Mirror(), 2 * alpha);
    }
}

CHpRestGauge::CHpRestGauge(const HpBar& bar, int index, bool isAnimated) : m_bar(bar)
{
    bar.Adopt(*this);
    m_nPattern = bar.FindPattern(Icons, index);
    m_offset = {index * 6 - 38, -8};
    if (bar.kind == HpBar::Kind::Main)
    {
        m_offset = {index * (m_anime->Pattern(m_nPattern).m_nWidth + 1) + 165, 6};
        // The order among neighbours is mirrored too: priorities fall with the index on the right
        // and rise on the left.
        m_nPriority = bar.edge.isRight ? DrawPriority::LastGaugeIcon - index : DrawPriority::GaugeIcons + index;
    }
    m_counter.Start(CounterMode::Accelerate, isAnimated ? kIconFadeFrames : 0, 0, kFullAlpha);
    Refresh();
}

void CHpRestGauge::Refresh()
{
    m_bEnabled = m_bar.IsOn(HudSwitch::HpIcons, HudSwitch::MiniHpIcons);
}

void CHpRestGauge::Close()
{
    // A second Close must not start the fade again. The counter runs upwards here too, and Draw
    // turns it round.
    if (!std::exchange(m_bClosing, true))
        m_counter.Start(CounterMode::Accelerate, kIconFadeFrames, 0, kFullAlpha);
}

void CHpRestGauge::Update()
{
    m_counter.Increment();
    if (m_bClosing && m_counter.IsAtEnd())
        Release();
}

void CHpRestGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_bar.IsShown() || !m_bEnabled || m_nPattern < 0)
        return;
    const Point at = m_bar.Locate(m_offset, x, y);
    const std::uint32_t mirror = m_bar.edge.Mirror();
    const int alpha = m_bar.parent->m_nAlpha;
    const int fade = m_counter.GetValue();
    const int share = m_bClosing ? kFullAlpha - fade : fade;
    const Paint back = GetFlashPaint(m_bar.subject.GetObject(), alpha * share / kFullAlpha);

    m_anime->Draw(target, m_bar.FindPattern(Icons, 0), at.x, at.y, back.mode | mirror, back.param);
    m_anime->Draw(target, m_nPattern, at.x, at.y, DrawMode::AlphaAdd | mirror, share * (alpha / 2) / kFullAlpha);
    // While the counter runs, coming or going, a copy on top grows and fades out.
    if (!m_counter.IsAtEnd())
        m_anime->DrawScaled(target, m_nPattern, at.x, at.y, fade + 256, fade + 256, DrawMode::Add | mirror,
                            kFullAlpha - fade);
}

// Both values are fixed here, so later hits leave the piece as it is. It has to be made after the
// subject's hit points have changed.
CHpDamageGauge::CHpDamageGauge(const HpBar& bar, int oldHp) : m_bar(bar), m_nOldHp(oldHp), m_nNewHp(bar.subject.GetHp())
{
    bar.Adopt(*this);
    m_counter.Start(CounterMode::Accelerate, kPieceFrames, 0, 100);
}

void CHpDamageGauge::Update()
{
    m_counter.Increment();
    if (m_counter.IsAtEnd())
        Release();
}

void CHpDamageGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_bar.IsShown())
        return;
    m_bar.DrawBetween(target, m_bar.FindPattern(Layers, Piece), m_bar.Locate(m_bar.GetOffset(), x, y), m_nNewHp,
                      m_nOldHp, {DrawMode::Alpha, m_counter.Interpolate(m_bar.parent->m_nAlpha, 0)});
}
