/*
 * Makes a plane's background from a copy of the screen or from the pictures of a table row, and
 * draws it with its fade and defocus. Whether the picture is opaque is found out once, at loading;
 * the blur and CoversScreen both build on that. In thumbnail mode the small picture is loaded and
 * filtered anew for each draw, and takes the place of the large one.
 */
#include "adv/scene/Visual.h"

#include "engine/graphics/SplitSurfaceManager.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/Paths.h"
#include "state/DataTables.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/DrawPriority.h"
#include "ui/ObjectManager.h"
#include "ui/Pinboke.h"
#include "ui/Transition.h"

#include <algorithm>

namespace
{

constexpr std::uint32_t kScreenSurface = SurfaceType::Texture | SurfaceType::RenderTarget;

// Alpha is the top byte, so one comparison tests it: 0xFF000000 passes, 0xFEFFFFFF does not. A
// surface that cannot be locked counts as not opaque, and then CoversScreen makes no claim for it.
bool IsOpaque(CSurface& surface)
{
    const SurfaceLock lock(surface);
    if (!lock)
        return false;
    const int width = surface.GetPhysicalWidth();
    for (int y = 0; y < surface.GetPhysicalHeight(); ++y)
    {
        const std::uint32_t* const row = surface.GetRow(y);
        if (!std::all_of(row, row + width, [](std::uint32_t pixel) { return pixel >= 0xFF000000; }))
            return false;
    }
    return true;
}

} // namespace

// The overlay's name goes before the picture's: "A.png" with the overlay "B.png" gives "T_B.bmp".
std::string GetThumbnailName(const VisualRow& row)
{
    return "T_" + ReplaceExtension(row.overlay.empty() ? row.picture : row.overlay, "bmp");
}

CVisual::CVisual(int visual, const PictureFilter& filter) : CActionObject(nullptr, DrawPriority::Visual, 0)
{
    m_nId = visual;
    m_nPlane = GetCurrentPlane();
    m_filter = filter;
    if (visual < 0)
        CaptureScreen();
    else if (const VisualRow* const row = g_gameTables.visuals.Find(visual))
        OpenRow(*row);
    else
    {
        TraceMissingRow("Visual", visual);
        Release();
    }
    // Must follow the loading, because SetPictureSize puts the centre in the middle of the
    // picture, which may be larger than the screen.
    m_zoomCenter = {g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2};
}

void CVisual::CaptureScreen()
{
    m_surface = CreateSurfaceShared(g_nBaseScreenWidth, g_nBaseScreenHeight, kScreenSurface);
    if (!m_surface)
    {
        Release();
        return;
    }
    g_objectManager->Draw(*m_surface, CObjectManager::Picture::Plain);
    // Only after the copy: switched off earlier, the fill would be gone before the screen was
    // taken.
    g_fillDraw.isOn = false;
    m_bOpaque = true;
    SetPictureSize(g_nBaseScreenWidth, g_nBaseScreenHeight);
}

void CVisual::OpenRow(const VisualRow& row)
{
    if (!LoadPicture(row.picture, 0, 0, DrawFamily::Blt) ||
        (!row.overlay.empty() && !LoadPicture(row.overlay, row.overlayX, row.overlayY, DrawFamily::Draw)))
    {
        Trace("ビジュアルCG(%s)の初期化に失敗しました", row.picture.c_str());
        Release();
        return;
    }
    m_planeOffset = {row.offsetX, row.offsetY};
    // Mirroring swaps the margins. With a picture 1000 wide, a screen of 800 and an offset of 50,
    // 150 pixels are left over on the right; mirrored they lie on the left, so the offset becomes
    // 150.
    if (m_filter.kind & FilterKind::MirrorX)
        m_planeOffset.x = m_nWidth - row.offsetX - g_nBaseScreenWidth;
    if (m_filter.kind & FilterKind::MirrorY)
        m_planeOffset.y = m_nHeight - row.offsetY - g_nBaseScreenHeight;
    m_scrollRate = {row.scrollRateX, row.scrollRateY};
    // Tested before the blur, which makes the edges translucent and needs the answer itself. A
    // split picture has no m_surface: it counts as not opaque and stays sharp.
    m_bOpaque = m_surface && IsOpaque(*m_surface);
    if (m_surface && m_filter.IsBlurred())
        BlurPicture();
}

// For an opaque picture the blurred copy is drawn over the sharp one, whose pixels fill in where
// the copy thins out at the edges. Any other picture is replaced by its copy. Without a surface
// for the copy the picture stays sharp.
void CVisual::BlurPicture()
{
    const std::shared_ptr<CSurface> blurred = CreateSurfaceShared(m_nWidth, m_nHeight, SurfaceType::Texture);
    if (!blurred)
        return;
    m_surface->DrawBlurAll(*blurred, 0, 0, m_filter.GetBlurX(), m_filter.GetBlurY());
    // A blur fades out at the edges; a picture that fills the screen must not.
    if (m_bOpaque)
        blurred->DrawAll(*m_surface, 0, 0);
    else
        m_surface = blurred;
}

void CVisual::Update()
{
    m_bShown = true;
    CActionObject::Update();
}

bool CVisual::CoversScreen(Point origin) const
{
    const Rect rect = GetDestRect(origin.x, origin.y, false);
    return m_bOpaque && rect.left <= 0 && rect.top <= 0 && rect.right >= g_nBaseScreenWidth &&
           rect.bottom >= g_nBaseScreenHeight;
}

// The row must exist. Draw asks only for numbers from 0 up, and a number without a row has
// released the object in the constructor.
std::shared_ptr<CSurface> CVisual::MakeThumbnail() const
{
    const VisualRow& row = *g_gameTables.visuals.Find(m_nId);
    const std::string name = GetThumbnailName(row);
    const std::shared_ptr<CSurface> source = LoadSurfaceByName(name, SurfaceType::Texture);
    if (!source)
    {
        Trace("サムネイル(%s)の初期化に失敗しました", name.c_str());
        return nullptr;
    }
    const auto thumbnail = CreateSurfaceShared(source->GetWidth(), source->GetHeight(), kScreenSurface);
    if (thumbnail)
        source->BltAll(*thumbnail, 0, 0, m_filter.GetDrawMode(), m_filter.GetDrawParam());
    return thumbnail;
}

void CVisual::Draw(CSurface& target, int x, int y)
{
    const int strength = GetValue(ActionTrack::Fade);
    const bool isThumbnail = m_bThumbnail && m_nId >= 0;
    // A split picture is drawn at its place as a whole; zoom and defocus copies do not reach it.
    if (m_splitSurface && !isThumbnail)
    {
        m_splitSurface->BlendWhole(target, static_cast<float>(x), static_cast<float>(y), m_nDrawMode, strength);
        return;
    }
    const std::shared_ptr<CSurface> picture = isThumbnail ? MakeThumbnail() : m_surface;
    if (!picture)
        return;

    const auto drawAt = [&](Point offset, std::uint32_t mode, int param) {
        const Rect rect = GetDestRect(x + offset.x, y + offset.y, false);
        const RectF dest{static_cast<float>(rect.left), static_cast<float>(rect.top), static_cast<float>(rect.right),
                         static_cast<float>(rect.bottom)};
        // The rectangle comes from the large picture's size, so a thumbnail 200 wide is stretched
        // over a rectangle of 800. Equal sizes are drawn one to one.
        if (rect.Width() == picture->GetWidth() && rect.Height() == picture->GetHeight())
            picture->DrawAll(target, dest.left, dest.top, mode, param);
        else
            picture->DrawStretch(target, dest, picture->GetRect(), mode, param);
    };
    drawAt({}, m_nDrawMode, strength);
    for (const PinbokeCopy& copy :
         GetPinbokeCopies(m_nPinbokeType, GetValue(ActionTrack::PinbokeValue), GetValue(ActionTrack::PinbokeDistance),
                          GetValue(ActionTrack::PinbokeCount)))
        drawAt(copy.offset, DrawMode::Alpha, copy.strength);
}
