// How a stand's picture is put together, and how one expression dissolves into the next.

#include "adv/scene/stand/Stand.h"

#include "adv/scene/PlaneObjects.h"
#include "adv/scene/Visual.h"
#include "base/FloatRect.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/Trace.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"

#include <algorithm>

namespace
{

// Null when the plane has no entry. The lookup goes through find, so asking leaves g_planeObjects
// as it is.
const CVisual* FindVisual(int plane)
{
    const auto objects = g_planeObjects.find(plane);
    return objects != g_planeObjects.end() ? objects->second.visual.Get() : nullptr;
}

// In memory, since the alpha of the chips is merged pixel by pixel.
std::shared_ptr<CSurface> MakePicture(int width, int height)
{
    // A size that IsPictureSize refuses gives null: LoadGraphic then returns false, and
    // ShowPattern gives up on the blur.
    return CActionObject::IsPictureSize(width, height) ? CreateSurfaceShared(width, height, SurfaceType::Texture)
                                                       : nullptr;
}

} // namespace

// The filter has to be settled before the loading, because its blur sets the size and offset of
// the picture and ComposePattern takes colour and mirroring from it.
bool CStand::ApplyFilter(const PictureFilter& filter)
{
    SetFilter(filter);
    return LoadGraphic();
}

// Without one it keeps its own, unless the visual has one for its stands.
void CStand::SetFilter(const PictureFilter& filter)
{
    const CVisual* const visual = FindVisual(m_nPlane);
    if (!filter.IsNone())
        m_filter = filter;
    else if (visual && visual->GetFilter().kind & FilterKind::ForStands)
        m_filter = visual->GetFilter();
}

// A filter that does not colour leaves that to the tone of the visual.
PictureFilter CStand::GetFilterDraw() const
{
    const int type = m_filter.kind & FilterKind::Mask;
    // The test relies on the order of the constants: the kinds after None up to Negative are those
    // that colour. Such a filter is used whole, and the tone of the visual is not asked for.
    if (type != FilterKind::None && type <= FilterKind::Negative)
        return m_filter;
    const int mirror = m_filter.kind & (FilterKind::MirrorX | FilterKind::MirrorY);
    const CVisual* const visual = FindVisual(m_nPlane);
    const VisualRow* const row = visual ? g_gameTables.visuals.Find(visual->GetNumber()) : nullptr;
    // Three channels of 255 or more would multiply to the same picture, so only the mirroring is
    // left. One lower channel, as in 255, 200, 255, is enough for a multiply.
    if (!row || std::min({row->toneRed, row->toneGreen, row->toneBlue}) >= 255)
        return {mirror};
    return {FilterKind::Multiply | mirror, row->toneRed, row->toneGreen, row->toneBlue};
}

// ComposeFace calls this again when LoadGraphic has already let the sprite go. A row without a
// file name counts as a failure.
bool CStand::LoadSprite()
{
    const std::string& file = GetRowData().stand;
    m_sprite = file.empty() ? nullptr : LoadAnimeShared(file);
    return m_sprite != nullptr;
}

// Builds the picture from nothing: sprite, bounds, surface, pattern and place, in that order.
// Without a sprite the stand releases itself.
bool CStand::LoadGraphic()
{
    const CharacterRow& row = GetRowData();
    if (!LoadSprite())
    {
        // Tells a row whose sprite could not be loaded from a number that has no row at all.
        if (g_gameTables.characters.Find(m_nId))
            Trace("立ちグラ(%s)の初期化に失敗しました", row.stand.c_str());
        else
            TraceMissingRow("Character", m_nId);
        Release();
        return false;
    }
    if (row.standAnimation < 0 || row.standAnimation >= m_sprite->GetAnimeCount())
        Trace("%s has no animation %d", row.stand.c_str(), row.standAnimation);
    // The extent of pattern 0 sizes the picture for the patterns shown later as well.
    m_bounds = m_sprite->GetDestRect(0, 0, 0);
    m_surface = MakePicture(m_bounds.Width(), m_bounds.Height());
    if (!m_surface)
        return false;

    // The new surface is still empty. With the old number kept, ShowPattern would take the same
    // pattern for one already drawn and leave it so.
    m_nPattern = -1;
    if (m_sprite->GetLayerCount() > 1)
        ComposeFace();
    else
        ShowPattern(m_sprite->GetPatternIndex(row.standAnimation, std::max(row.eyes, 0), std::max(row.mouth, 0)));
    // Only after the pattern: a blur puts a larger surface into m_surface, and the size is read
    // from there.
    PlacePicture();
    // A face that neither blinks nor speaks needs no further patterns, so the sprite can go.
    if (!CanBlink() && !CanLipsynch())
        m_sprite.reset();
    return true;
}

// It zooms and turns about points that lie at a fixed height of the screen while it stands on the lower edge.
void CStand::PlacePicture()
{
    m_nWidth = m_surface->GetWidth();
    m_nHeight = m_surface->GetHeight();
    // The blur adds a margin on each side, so the picture starts that much earlier: left 40 with a
    // blur of 8 gives 32.
    m_drawOffset = {m_bounds.left - m_filter.GetBlurX(), m_bounds.top - m_filter.GetBlurY()};
    // The top of the screen in rows of the picture. With a screen of 720, a picture 700 high that
    // reaches 30 below its origin gives 700 - 720 - 30 = -50: the screen begins 50 rows above it.
    const int screenTop = m_nHeight - g_nBaseScreenHeight - m_bounds.bottom;
    m_zoomCenter = {m_nWidth / 2, screenTop + g_systemData.standZoomCenter};
    m_rotationCenter = {m_nWidth / 2, screenTop + g_systemData.standRotateCenter};
    // Upside down it hangs from the upper edge, and what reached below the lower edge now reaches
    // above the upper one. The centres are counted from the other end: 100 of 700 becomes 600.
    if (m_filter.kind & FilterKind::MirrorY)
    {
        m_drawOffset.y = -(g_nBaseScreenHeight + m_bounds.bottom);
        m_zoomCenter.y = m_nHeight - m_zoomCenter.y;
        m_rotationCenter.y = m_nHeight - m_rotationCenter.y;
    }
}

bool CStand::PreparePicture()
{
    // A surface that has lost its content is as good as none; LoadGraphic then makes the whole
    // picture again.
    return (m_surface && !m_surface->IsContentLost()) || LoadGraphic();
}

void CStand::ComposeFace()
{
    if (!m_surface || (!m_sprite && !LoadSprite()))
        return;
    m_nMouth = ChooseMouth();
    ShowPattern(m_sprite->GetPatternIndex(GetRowData().standAnimation, ChooseEyes(), m_nMouth));
}

// Without a pattern the picture stays as it is.
void CStand::ShowPattern(int pattern)
{
    // A face that has not changed costs no drawing.
    if (pattern < 0 || pattern == m_nPattern)
        return;
    m_nPattern = pattern;
    if (!m_filter.IsBlurred())
    {
        // The same surface is used again, so the previous pattern must go first, or it would show
        // wherever the new one is transparent.
        m_surface->Clear(0);
        ComposePattern(*m_surface, pattern);
        return;
    }
    const Point blur{m_filter.GetBlurX(), m_filter.GetBlurY()};
    const auto sharp = MakePicture(m_bounds.Width(), m_bounds.Height());
    // The blur spreads beyond the edges and gets room on both sides: 300 wide with a blur of 8
    // makes 316.
    const auto blurred = MakePicture(m_bounds.Width() + 2 * blur.x, m_bounds.Height() + 2 * blur.y);
    if (!sharp || !blurred)
        return;
    ComposePattern(*sharp, pattern);
    sharp->DrawBlurAll(*blurred, float(blur.x), float(blur.y), blur.x, blur.y);
    m_surface = blurred;
}

// The first chip is the body. The others lie on it, and bring their own alpha along.
void CStand::ComposePattern(CSurface& picture, int pattern)
{
    const PictureFilter filter = GetFilterDraw();
    const std::uint32_t mode = filter.GetDrawMode();
    // Chips are placed relative to the corner of their own pattern, not to m_bounds.
    const Rect bounds = m_sprite->GetDestRect(pattern, 0, 0);
    const std::vector<ANIMECHIP>& chips = m_sprite->Pattern(pattern).m_chips;
    for (const ANIMECHIP& chip : chips)
    {
        CSurface* const image = m_sprite->EnsureSurface(chip.m_nSurface);
        if (!image)
            continue;
        const Rect& dest = chip.m_rcDest;
        // Mirrored, the right edge of the chip counts from the right edge of the picture. With a
        // width of 300 and bounds.left -150, a chip from 20 to 100 lies at 170, and mirrored at
        // 300 - 150 - 100 = 50.
        const float x =
            mode & DrawMode::MirrorX ? picture.GetWidth() + bounds.left - dest.right : dest.left - bounds.left;
        const float y =
            mode & DrawMode::MirrorY ? picture.GetHeight() + bounds.top - dest.bottom : dest.top - bounds.top;
        const RectF source = ToFloat(chip.m_rcSrc);
        const bool isFirst = &chip == &chips.front();
        image->DrawAs(isFirst ? DrawFamily::Blt : DrawFamily::Draw, picture, x, y, source, mode, filter.GetDrawParam());
        // Takes the same place, source and mirroring as the drawing above, so that the alpha lands
        // on the pixels just drawn.
        if (!isFirst)
            picture.MergeAlphaChannel(*image, picture, x, y, source, mode & DrawMode::MirrorMask);
    }
}

// Shares the surface instead of copying it. The old picture survives a change because LoadGraphic
// puts a new surface into m_surface and does not draw over the old one.
CStand::GraphicState CStand::SaveGraphicState() const
{
    return {m_surface, {m_nWidth, m_nHeight}, m_drawOffset, m_zoomCenter, m_rotationCenter};
}

// Neither the pattern number nor the bounds are part of the state, so it serves for drawing, not
// for composing a face.
void CStand::RestoreGraphicState(const GraphicState& state)
{
    m_surface = state.picture;
    m_nWidth = state.size.x;
    m_nHeight = state.size.y;
    m_drawOffset = state.drawOffset;
    m_zoomCenter = state.zoomCenter;
    m_rotationCenter = state.rotationCenter;
}

// Turns the stand into another row of the character table. With 0 frames the change is immediate;
// a negative number counts as 1.
void CStand::Setup(int row, int frames)
{
    CompleteFade();
    m_nId = row;
    m_nEyeOverride = m_nMouthOverride = kNoOverride;
    m_crossFade = {};
    // Here only the row and the filter are set. The picture is put off until PreparePicture is
    // called for it.
    if (g_nSkipLevel == SkipLevel::Forced || g_bStateReplay || g_nControllerState == ControllerState::PendingAction)
    {
        SetFilter({});
        m_surface.reset();
        return;
    }
    // Has to be taken before ApplyFilter, which replaces the surface, the size and the offsets.
    const GraphicState from = SaveGraphicState();
    if (ApplyFilter({}) && frames != 0)
        m_crossFade = {.length = std::max(frames, 1), .progress = 0, .from = from, .work = nullptr};
}

void CStand::UpdateCrossFade()
{
    // With a length of 10 the tenth call ends the fade, so progress stays below the length while
    // it is drawn. The reset also lets go of the old picture and the work surface.
    if (g_nSkipLevel == SkipLevel::Forced || ++m_crossFade.progress == m_crossFade.length)
        m_crossFade = {};
}

void CStand::Draw(CSurface& target, int x, int y)
{
    if (!PreparePicture())
        return;
    if (m_crossFade.IsRunning())
        DrawCrossFade(target, x, y);
    else
        CActionObject::Draw(target, x, y);
}

// The scene with the old picture dissolves into the scene with the new one: where both are opaque, nothing shines
// through.
void CStand::DrawCrossFade(CSurface& target, int x, int y)
{
    // GetDestRect and the drawing of the base class work on the members, so the old picture is
    // swapped in for a while and the new one kept here.
    const GraphicState to = SaveGraphicState();
    const Rect next = GetDestRect(x, y, true);
    RestoreGraphicState(m_crossFade.from);
    const Rect old = GetDestRect(x, y, true);
    // The smallest area that holds both pictures, cut to the target: 100 to 400 and 150 to 500
    // give 100 to 500.
    const Rect area{std::max(std::min(old.left, next.left), 0), std::max(std::min(old.top, next.top), 0),
                    std::min(std::max(old.right, next.right), target.GetWidth()),
                    std::min(std::max(old.bottom, next.bottom), target.GetHeight())};
    if (area.IsEmpty())
    {
        // Leaving without this would make the old picture the current one.
        RestoreGraphicState(to);
        return;
    }

    std::shared_ptr<CSurface>& work = m_crossFade.work;
    // The surface is kept from frame to frame and made again only when the size of the area
    // changes, as it may while the stand moves or zooms.
    if (!work || work->GetWidth() != area.Width() || work->GetHeight() != area.Height())
        work = CreateSurfaceShared(area.Width(), area.Height(), SurfaceType::Texture | SurfaceType::RenderTarget);
    if (work)
    {
        target.Blt(*work, 0, 0, ToFloat(area));
        const Point drawOffset = g_objectManager->m_drawOffset;
        // The corner of the work surface stands for the corner of the area, so the position and
        // the offset are both shifted by it. The offset belongs to the manager that all share and
        // is put back right after the drawing.
        g_objectManager->m_drawOffset = {drawOffset.x - area.left, drawOffset.y - area.top};
        CActionObject::Draw(*work, x - area.left, y - area.top);
        g_objectManager->m_drawOffset = drawOffset;
    }

    RestoreGraphicState(to);
    CActionObject::Draw(target, x, y);
    // The old scene lies on top and fades: at progress 3 of 10 its weight is 256 - 76 = 180 of
    // 256. Without a work surface the new picture simply appears.
    if (work)
        work->BltAll(target, float(area.left), float(area.top), DrawMode::Alpha,
                     256 - 256 * m_crossFade.progress / m_crossFade.length);
}
