/*
 * Draws a prompt above the partner: a base, the glyph of its kind and a ring in two halves that
 * shrinks as the charge grows. Kind, charge and length are read from the partner at each Draw,
 * after IsShown has found them usable. Close only sets a flag, and the next Update releases the
 * object.
 */
#include "battle/hud/info/PartnerAttackButton.h"

#include "base/FloatRect.h"
#include "battle/hud/HudKit.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/ClipScope.h"
#include "engine/graphics/sprite/Anime.h"
#include "ui/LoadSprite.h"
#include "ui/Units.h"

using namespace hud;

namespace
{

// Animations of "PartnerAttackButton.spm". The patterns of all but the first follow each other by the prompt's kind.
enum Anime
{
    Base,
    FirstHalf,
    SecondHalf,
    Glyph,
};

constexpr int kKindCount = 5;
constexpr int kFirstCenteredKind = 3;
constexpr int kAboveCenter = 165;
constexpr int kBeside = 25;

} // namespace

CPartnerAttackButton::CPartnerAttackButton(CMeka& partner) : m_partner(&partner)
{
    if (!GetPlayerUnit())
    {
        Release();
        return;
    }
    m_nLayer = Layer::Battle;
    m_nPriority = DrawPriority::UnitMarks;
    m_anime = LoadSpriteWithPictures("PartnerAttackButton.spm");
}

void CPartnerAttackButton::Update()
{
    if (m_bClosing || !m_partner || !GetPlayerUnit())
        Release();
}

bool CPartnerAttackButton::IsShown() const
{
    const CMeka* player = GetPlayerUnit();
    // The kind is added to pattern indices, so one outside 0 to 4 would pick a pattern that is not
    // its own.
    return player && m_partner && m_partner->IsPartnerPromptShown() && !player->HasFlag(ObjectFlag::BurstMode) &&
           !m_partner->HasFlag(ObjectFlag::BurstMode | ObjectFlag::SupportUsed) &&
           m_partner->m_nPartnerPromptKind >= 0 && m_partner->m_nPartnerPromptKind < kKindCount;
}

void CPartnerAttackButton::Draw(CSurface& target, int x, int y)
{
    if (!IsShown())
        return;
    const int kind = m_partner->m_nPartnerPromptKind;
    const int base = m_anime->GetPatternIndex(Base, 0);
    const Point center = GetBodyCenter(*m_partner);
    Point at{x + center.x, y + center.y - kAboveCenter};
    if (kind < kFirstCenteredKind)
    {
        const int way = m_anime->Pattern(base).m_nWidth / 2 + kBeside;
        // Kinds 0 to 2 stand beside her: with a base 60 wide, 55 pixels to the right for
        // directions from 0 to 179, otherwise to the left.
        at.x += Wrap(ToWhole(m_partner->GetDirection()), 360) < 180 ? way : -way;
    }
    m_anime->Draw(target, base, at.x, at.y, DrawMode::Alpha);
    m_anime->Draw(target, m_anime->GetPatternIndex(Glyph, 0) + kind, at.x, at.y, DrawMode::Alpha);
    DrawCharge(target, at);
}

// Each half of the ring turns out of its own place.
void CPartnerAttackButton::DrawCharge(CSurface& target, Point at) const
{
    const int kind = m_partner->m_nPartnerPromptKind;
    const int charge = m_partner->m_nPartnerPromptPos;
    const int half = m_partner->m_nPartnerPromptLen / 2;
    const int second = m_anime->GetPatternIndex(SecondHalf, 0) + kind;
    // A length of 0 or 1 has no half to divide by.
    if (half < 1)
        return;
    // With a length of 60, charge 15 turns the first half by -90 degrees and leaves the second in
    // place; from 30 on the first is gone, and at 45 the second has turned by -90.
    if (charge < half)
        DrawHalfTurned(target, m_anime->GetPatternIndex(FirstHalf, 0) + kind, at,
                       MulDiv(-charge, FromDegrees(180), half));
    DrawHalfTurned(target, second, at, charge < half ? 0 : MulDiv(half - charge, FromDegrees(180), half));
}

void CPartnerAttackButton::DrawHalfTurned(CSurface& target, int pattern, Point at, int angle) const
{
    // The clip is the bound of the unturned half, so whatever turns out of it disappears.
    const ClipScope clip(target, ToFloat(m_anime->Pattern(pattern).m_rcBound.Shifted(at.x, at.y)));
    m_anime->DrawRotated(target, pattern, at.x, at.y, kFullScale, kFullScale, {angle}, DrawMode::Add);
}
