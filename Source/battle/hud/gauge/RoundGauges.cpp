/*
 * Draws the two round gauges of a main gauge: a dial with a partner's face, whose needle tells how
 * much charge is missing, and a wedge that turns with the force. Both read place, alpha and
 * visibility from the parent while drawing, and draw nothing without it. Update moves pulses and
 * flashes on and notices when the charge is complete, while the amounts are read afresh for each
 * drawing. A refused call or a failed action starts a flash, and until it ends further ones are
 * ignored.
 */
#include "battle/hud/gauge/RoundGauges.h"

#include "base/FloatRect.h"
#include "battle/hud/gauge/GaugeManager.h"
#include "battle/stage/BattleCommon.h"
#include "battle/unit/ExciteGaugeData.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/ClipScope.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/sound/WaveManager.h"
#include "game/party/BattleStatus.h"
#include "game/party/SkillEffect.h"
#include "ui/SystemSounds.h"
#include "ui/Units.h"
#include "ui/widgets/Notices.h"

#include <algorithm>
#include <utility>

using namespace hud;
using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kQuarterTurn = FromDegrees(90);
constexpr int kFlashFrames = 30;
constexpr const char* kFailSound = "TensionFail_SE";

// Animations of "LibidoGauge.spm".
enum LibidoAnime
{
    Dial = 0, // dial, glow
    Faces = 1,
    Needle = 3,
};

// Frames of "ForceGauge.spm".
enum ForceFrame
{
    Base,
    Cover,
    Wedge,
};

bool IsRoundGaugeOn(Edge edge)
{
    // Dial and wedge hang on the same switch, one for each side, so they go on and off together.
    return IsHudOn(HudSwitch::Force + (edge.isRight ? HudSwitch::Enemy : 0));
}

} // namespace

// m_bEmpty starts from the present value, so a dial that opens with nothing missing does not play
// the ready sound. GetValue reads m_subject, which therefore has to be declared before it.
CLibidoGauge::CLibidoGauge(CObject& parent, const GaugeSubject& subject)
    : m_subject(subject), m_edge{!subject.IsOfPlayersSide()}, m_nHeroine(g_battleStatus.battlePartner),
      m_readySound(LoadSoundForLater("LibidoBurst_Full")), m_failSound(LoadSoundForLater(kFailSound)),
      m_readyPulse(MakePulse(64, 0, 256)), m_glowPulse(MakePulse(60, 0, 256)), m_attackPulse(MakePulse(8, 0, 256)),
      m_bEmpty(GetValue() == 0)
{
    m_parent.Set(&parent);
    m_nPriority = DrawPriority::Gauges;
    m_anime = GetGaugeSprite(GaugeSprite::Libido);
    const ANIMEPATTERN& dial = m_anime->Pattern(m_anime->GetPatternIndex(Dial, 0));
    // PaintDial takes the center from the width alone, so the surface has to be square. A dial
    // pattern without a size gets no surface, and Draw then leaves early.
    if (const int side = std::max(dial.m_nWidth, dial.m_nHeight); side > 0)
        m_surface = CreateSurfaceShared(side, side, SurfaceType::Texture | SurfaceType::RenderTarget);
    Refresh();
}

void CLibidoGauge::Refresh()
{
    m_bEnabled = IsRoundGaugeOn(m_edge);
}

bool CLibidoGauge::CanBeCalled() const
{
    return g_battleStatus.HasSkillEffect(m_nHeroine, -1, SkillEffect::PartnerCall);
}

bool CLibidoGauge::IsAtWork() const
{
    return IsHeroine(m_nHeroine) && (CanBeCalled() || g_battleStatus.CanUseSpecial(SkillEffect::BurstSupport));
}

const CMeka* CLibidoGauge::GetPartner() const
{
    const CUnit* record = m_subject.GetRecord();
    // The subject's own unit comes first, then the live unit of its record. With neither there is
    // no partner to ask.
    const CMeka* unit = m_subject.GetUnit() ? m_subject.GetUnit() : record ? record->GetLiveUnit() : nullptr;
    return unit ? unit->m_opPartner.Get() : nullptr;
}

int CLibidoGauge::GetValue() const
{
    const CMeka* partner = GetPartner();
    const CUnit* leader = m_subject.GetRecord();
    // This is what is missing, so 0 means a complete charge. Without a partner the first charge of
    // the leader stands in. The division below rounds down, so less than one whole point already
    // counts as 0.
    const int missing = partner ? partner->m_nLibidoTimer : leader ? CMeka::GetFirstCharge(leader->m_nHeroine) : 0;
    return missing / CMeka::kLibidoPerPoint;
}

int CLibidoGauge::GetNeedleAngle(int value)
{
    constexpr int kWhole = CMeka::kLibidoCharge / CMeka::kLibidoPerPoint;
    constexpr int kAtRest = -910;
    constexpr int kFarthest = -31857;
    // With everything missing the needle stands at -31857, about -175 degrees; with nothing
    // missing at -910, about -5 degrees. Half the charge gives -16384, a quarter turn. Multiplying
    // before dividing keeps the small steps.
    return kFarthest + (kWhole - std::clamp(value, 0, kWhole)) * (kAtRest - kFarthest) / kWhole;
}

void CLibidoGauge::OnCallRefused()
{
    if (IsFlashing() || !IsHeroine(m_nHeroine))
        return;
    m_flash.SetRange(kFlashFrames, kFullAlpha, 0);
    const CMeka* leader = m_subject.GetUnit();
    // Here only the charge is missing, and waiting helps, so a sound is enough. In the other cases
    // it would not, and the notice gives the reason. The flash has started either way.
    if (CanBeCalled() && leader && leader->CanChargePartner())
        PlaySystemSe(m_failSound); // not yet
    else
        Refuse("いまの武器では、パートナーを呼べません");
}

void CLibidoGauge::Update()
{
    // The flash runs even when the dial is not at work. If it stopped, IsFlashing would stay true
    // and block later refusals.
    m_flash.Increment();
    if (!IsAtWork())
        return;
    // The exchange stores the new state and returns the old one, and && reads m_bEmpty only after
    // that. So the sound plays just on the step from something missing to nothing missing.
    if (!std::exchange(m_bEmpty, GetValue() == 0) && m_bEmpty)
        PlaySystemSe(m_readySound);
    for (CCounter* pulse : {&m_readyPulse, &m_glowPulse, &m_attackPulse})
        pulse->Increment();
}

// Paints the dial upright into m_surface, so that Draw can turn dial, needle and glow together by
// 45 degrees.
void CLibidoGauge::PaintDial(Paint flash)
{
    const int side = m_surface->GetWidth();
    const int center = side / 2;
    m_surface->Clear(0);
    m_anime->Draw(*m_surface, m_anime->GetPatternIndex(Dial, 0), center, center, flash.mode, flash.param);
    {
        // Only the lower half shows the needle: with a side of 100, from row 50 down. The braces
        // end the clip before the glow goes over the whole dial.
        const ClipScope lowerHalf(*m_surface, ToFloat({0, center, side, side}));
        m_anime->DrawRotated(*m_surface, m_anime->GetPatternIndex(Needle, 0), center, center, kFullScale, kFullScale,
                             {GetNeedleAngle(GetValue())}, flash.mode | m_edge.Mirror(), flash.param);
    }
    m_anime->Draw(*m_surface, m_anime->GetPatternIndex(Dial, 1), center, center, DrawMode::Light,
                  m_glowPulse.GetValue() / 2);
}

void CLibidoGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_parent || !m_parent->m_bEnabled || !m_bEnabled || !m_surface || !IsAtWork())
        return;
    const CMeka* partner = GetPartner();
    // Without a partner unit the state follows from the amount: something missing means charging,
    // nothing missing means ready.
    const int state = partner ? partner->m_nLibidoState : GetValue() > 0 ? LibidoState::Charging : LibidoState::Ready;
    Paint paint = GetFlashPaint(partner, m_parent->m_nAlpha);
    PaintDial(paint);

    // The dial is already painted, so paint can now serve the finished surface. When attacking,
    // the pulse becomes the red byte, and the mask keeps it within eight bits: 200 gives 0xC80000.
    if (state == LibidoState::Ready)
        paint = {DrawMode::Light, m_readyPulse.GetValue() / 2};
    else if (state == LibidoState::Attacking)
        paint = {DrawMode::AddColor, (m_attackPulse.GetValue() & 0xFF) << 16};
    const Point center{x + m_edge.At(m_parent->GetX() + 48) + 8, y + m_parent->GetY() + 210 - 8};
    const int half = m_surface->GetWidth() / 2;
    m_surface->DrawRotate(target, m_surface->GetDrawRect(center.x - half, center.y - half), m_surface->GetRect(),
                          {float(center.x), float(center.y)}, {kQuarterTurn / 2}, paint.mode, paint.param);

    // The dial also appears for BurstSupport alone. Her face is then darkened whatever the state,
    // so this test comes before the one for charging.
    if (!CanBeCalled())
        paint = {DrawMode::Dark, 64};
    else if (state == LibidoState::Charging)
        paint = {DrawMode::Dark, 128};
    m_anime->Draw(target, m_anime->GetPatternIndex(Faces, 0) + m_nHeroine, center.x - 1, center.y,
                  paint.mode | m_edge.Mirror(), paint.param);
    if (IsFlashing())
        m_anime->Draw(target, m_anime->GetPatternIndex(Faces, 0) + m_nHeroine, center.x - 1, center.y,
                      DrawMode::Add | m_edge.Mirror(), m_flash.GetValue() / 2);
}

CForceGauge::CForceGauge(CObject& parent, const GaugeSubject& subject)
    : m_subject(subject), m_edge{!subject.IsOfPlayersSide()}, m_failSound(LoadSoundForLater(kFailSound)),
      m_slowPulse(MakePulse(64, 0, 64)), m_fullPulse(MakePulse(4, 0, 256)), m_bHasBase(subject.GetMaxForce() > 0)
{
    m_parent.Set(&parent);
    m_nPriority = DrawPriority::Gauges;
    m_anime = GetGaugeSprite(GaugeSprite::Force);
    Refresh();
}

void CForceGauge::Refresh()
{
    m_bEnabled = IsRoundGaugeOn(m_edge);
}

void CForceGauge::Update()
{
    m_slowPulse.Increment();
    m_fullPulse.Increment();
    m_flash.Increment();
}

void CForceGauge::OnActionFailedOnce()
{
    if (IsFlashing() || m_subject.GetMaxForce() <= 0) // it is not there
        return;
    PlaySystemSe(m_failSound);
    m_flash.SetRange(kFlashFrames, kFullAlpha, 0);
}

bool CForceGauge::IsReady() const
{
    // Between fights the stored commands of the heroine are asked, otherwise the command slot. In
    // both a negative entry means that there is no move.
    if (m_subject.IsBetweenFights())
        return g_battleStatus.heroines[m_subject.GetRecord()->m_nHeroine].commands[CommandSlot::Break] >= 0;
    return CBattleCommon::FindCommandSlot(0, CommandSlot::Break)->move >= 0;
}

int CForceGauge::GetWedgeAngle(int force)
{
    // No force gives a full quarter turn, 16384, half a stock 8192 and a whole stock 0. More force
    // turns the wedge on past its place: one and a half stocks give -8192.
    return kQuarterTurn - MulDiv(force, kQuarterTurn, kGaugeStock);
}

void CForceGauge::Draw(CSurface& target, int x, int y)
{
    if (!m_parent || !m_parent->m_bEnabled || !m_bEnabled || m_subject.GetMaxForce() <= 0)
        return;
    const Point at{x + m_edge.At(m_parent->GetX() + 34), y + m_parent->GetY() + 48};
    const int alpha = m_parent->m_nAlpha;
    const bool isDimmed = m_subject.IsOfPlayersSide() && !IsReady();
    // Dimming takes the place of the flash paint, and with it of the parent's alpha.
    Paint paint = isDimmed ? Paint{DrawMode::Dark, 32} : GetFlashPaint(m_subject.GetObject(), alpha);
    paint.mode |= m_edge.Mirror();
    if (m_bHasBase)
        m_anime->Draw(target, m_anime->GetPatternIndex(0, Base), at.x, at.y, paint.mode, paint.param);
    {
        const int force = m_subject.GetForce();
        const int wedge = m_anime->GetPatternIndex(0, Wedge);
        const Rect place = m_anime->Pattern(wedge).m_rcBound.Shifted(at.x, at.y);
        // The clip covers the place of the unturned wedge, so what is turned away is cut off.
        // Mirroring flips the picture about at.x but not its bounds, so on the right they are
        // moved by one width.
        const ClipScope clip(target, ToFloat(m_edge.isRight ? place.Shifted(-place.Width(), 0) : place));
        const Rotation turn{m_edge.Inwards(GetWedgeAngle(force))};
        const int pulse = (force < kGaugeStock ? m_slowPulse : m_fullPulse).GetValue();
        m_anime->DrawRotated(target, wedge, at.x, at.y, kFullScale, kFullScale, turn, paint.mode, paint.param);
        // The glow is scaled by the alpha, to fade along with the parent, or by the weaker 32 of a
        // dimmed gauge.
        m_anime->DrawRotated(target, wedge, at.x, at.y, kFullScale, kFullScale, turn, DrawMode::Add | m_edge.Mirror(),
                             pulse * (isDimmed ? paint.param : alpha) / kFullAlpha);
        // As much as there has to be.
        if (IsFlashing())
            m_anime->Draw(target, wedge, at.x, at.y, DrawMode::Add | m_edge.Mirror(),
                          alpha * m_flash.GetValue() / kFullAlpha);
    }
    // Comes last, to lie over the wedge, and after the braces have ended the clip.
    m_anime->Draw(target, m_anime->GetPatternIndex(0, Cover), at.x, at.y, paint.mode, paint.param);
}
