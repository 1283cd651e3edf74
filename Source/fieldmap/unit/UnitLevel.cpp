/*
 * Draws a unit's level as a label that is rendered once and then stretched on each draw.
 * BuildLabel bakes text and colour into m_surface, so a changed level, the unit's or the leader's,
 * needs a Refresh, while Draw works out size and opacity anew.
 */
#include "fieldmap/unit/UnitLevel.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/GFont.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/unit/Unit.h"
#include "ui/SystemFonts.h"
#include "ui/Units.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

constexpr char kLabel[] = "Lv.";
constexpr int kOverlap = 5;
constexpr int kLevelsToDouble = 20;

} // namespace

CUnitLevel::CUnitLevel(CUnit& unit) : m_unit(unit)
{
    m_nPriority = DrawPriority::FieldLabel;
    BuildLabel();
}

int CUnitLevel::GetLevelsAboveLeader() const
{
    return std::clamp(m_unit.GetStatus().m_nLevel, 0, 9999) - GetLeaderLevel();
}

// Each level of difference takes 16 from the pale channels, down to 64 from 12 levels on. Five
// levels above gives 255 - 80 = 175, a light red; an equal level gives white.
std::uint32_t CUnitLevel::GetColor(int levelsAboveLeader)
{
    const int pale = std::max(255 - std::abs(levelsAboveLeader) * 16, 64);
    return levelsAboveLeader < 1 ? PackColor(pale, pale, 255) : PackColor(255, pale, pale);
}

void CUnitLevel::BuildLabel()
{
    CGFont* small = g_glyphFonts[SystemFont::Ascii12B].get();
    CGFont* large = g_glyphFonts[SystemFont::Ascii16B].get();
    if (!small || !large)
        return;
    const std::string digits = std::to_string(m_unit.GetStatus().m_nLevel);
    const Rect label = small->GetTextRect(kLabel);
    const Rect number = large->GetTextRect(digits);
    const int height = std::max(label.Height(), number.Height());
    m_surface =
        CreateSurfaceShared(label.Width() + number.Width(), height, SurfaceType::Texture | SurfaceType::RenderTarget);
    if (!m_surface)
        return;
    const std::uint32_t color = GetColor(GetLevelsAboveLeader());
    // Taking off left and bottom puts both texts on the lower edge, whatever margins their fonts
    // have.
    small->Draw(*m_surface, kLabel, -label.left, height - label.bottom, color);
    large->Draw(*m_surface, digits, label.Width() - number.left - kOverlap, height - number.bottom, color);
}

void CUnitLevel::Draw(CSurface& target, int x, int y)
{
    if (!m_surface || IsFieldCovered() || !m_unit.IsAreaVisible())
        return;
    const Point at = GetScreenPoint(x + m_unit.GetX(), y + m_unit.GetY());
    // Five levels above gives 1.25, twenty or more gives 2, and weaker units stay at 1.
    const float scale = 1 + std::clamp(GetLevelsAboveLeader(), 0, kLevelsToDouble) / float{kLevelsToDouble};
    const PointF half{m_surface->GetWidth() * scale / 2, m_surface->GetHeight() * scale / 2};
    const int faintness = m_unit.GetStatus().m_nFlags & FieldFlag::Faint ? 4 : 1;
    // The doubled fade is 0 when the area is half faded in and full only with it, so the label
    // appears later than the area.
    const int alpha = GetShare(2 * m_unit.GetArea()->GetFadeAlpha() - kFullAlpha, m_unit.m_nAlpha) / faintness;
    m_surface->DrawStretch(target, {at.x - half.x, at.y - half.y, at.x + half.x, at.y + half.y}, m_surface->GetRect(),
                           DrawMode::Alpha, alpha);
}

} // namespace fieldmap
