/*
 * Builds the picture of a frame in two parts: the scene, drawn onto a surface of its own from the
 * pool, and the interface, drawn straight onto the target over it. DrawScreen and Draw both get
 * the scene from MakePicture, which sorts the draw order, has DrawScene walk the planes from back
 * to front, and then applies effects and filter. Objects may ask for a scene picture while they
 * are being drawn; the count of running draws keeps such an inner call from changing the draw
 * order under the outer walk.
 */
#include "ui/ObjectManager.h"

#include "base/FloatRect.h"
#include "engine/graphics/ClipScope.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/LateImages.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "state/SystemData.h"
#include "ui/ObjectSlots.h"
#include "ui/ScenePicture.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffectTracks.h"
#include "ui/Transition.h"

#include <algorithm>

namespace
{

const ScreenEffectTracks& tracks = g_screenEffectTracks;

// Nothing moves the scene's pixels about, so an object that covers the screen hides what lies behind it.
bool IsSceneAtRest()
{
    // The smallest of the three zooms decides: below 256, an object that fills the screen may no
    // longer fill the picture.
    const bool isZoomedOut = std::min({GetZoomX(), GetZoomY(), tracks.viewZoom.GetValue()}) < 256;
    const bool isTurned = tracks.angle.GetValue() || tracks.turnX.GetValue() || tracks.turnY.GetValue();
    return !isZoomedOut && !isTurned;
}

bool CoversScreen(const CObject& object, Point origin)
{
    // Mirroring leaves a picture opaque, so its bits are ignored. With any other mode, or with a
    // clip rectangle of its own, the object may let through what lies behind it.
    const std::uint32_t mode = object.m_nDrawMode & ~DrawMode::MirrorMask;
    const bool isOpaque = mode == DrawMode::Normal || mode == DrawMode::Dark || mode == DrawMode::Light;
    return isOpaque && object.CoversScreen(origin) && object.GetClipRect().IsEmpty();
}

Point ShakeOf(int layerBit)
{
    Point offset;
    for (const CShake* shake : {&tracks.shake, &tracks.battleShake})
    {
        if (shake->GetType() & layerBit)
        {
            offset.x += shake->GetOffset().x;
            offset.y += shake->GetOffset().y;
        }
    }
    return offset;
}

// An empty area limits nothing.
void LimitTo(ClipScope& scope, const Rect& area)
{
    if (!area.IsEmpty())
        scope.Limit(ToFloat(area));
}

int Share(int scroll, int rate, int whole)
{
    // A scroll of 200 at a rate of 50 gives 100 when the whole is 100 or 0. The product is taken
    // in 64 bits, so large values do not overflow before the division.
    return static_cast<int>(std::int64_t{scroll} * rate / (whole ? whole : 100));
}

} // namespace

Rect CObjectManager::GetViewRect() const
{
    return {0, 0, g_nBaseScreenWidth, g_nBaseScreenHeight};
}

CSurface* CObjectManager::GetWorkSurface()
{
    if (!m_workSurface)
        m_workSurface = CreateSurfaceShared(g_nBaseScreenWidth, g_nBaseScreenHeight,
                                            SurfaceType::Texture | SurfaceType::RenderTarget);
    return m_workSurface.get();
}

void CObjectManager::SortDrawOrder()
{
    // Objects change their priority freely, so the copies are renewed before each sort. The stable
    // sort leaves equal ones in their old order, the newer on top.
    for (DrawEntry& entry : m_drawOrder)
        entry.priority = entry.object->m_nPriority;
    const auto isBelow = [](const DrawEntry& a, const DrawEntry& b) { return a.priority < b.priority; };
    if (!std::is_sorted(m_drawOrder.begin(), m_drawOrder.end(), isBelow))
        std::stable_sort(m_drawOrder.begin(), m_drawOrder.end(), isBelow);
}

int CObjectManager::FindPlaneOf(const CObject& object) const
{
    return object.m_nPlane != 0 && HasPlane(object.m_nPlane) ? object.m_nPlane : 0;
}

CObjectManager::PlaneView CObjectManager::GetPlaneView(int plane) const
{
    PlaneView view;
    if (const auto track = tracks.planes.find(plane); track != tracks.planes.end())
    {
        view.scroll = {track->second.scrollX.GetValue(), track->second.scrollY.GetValue()};
        view.position = {track->second.x.GetValue(), track->second.y.GetValue()};
    }
    // Plane 0 takes its scroll from the clamped values instead of a track, but keeps the position
    // its track gives.
    if (plane == 0)
        view.scroll = {GetScrollXClamped(true), GetScrollYClamped(true)};
    if (!g_snap)
        view.shake = ShakeOf(ShakeType::Scene);
    return view;
}

Point CObjectManager::GetDrawOrigin(const CObject& object) const
{
    return GetDrawOrigin(object, GetPlaneView(FindPlaneOf(object)));
}

Point CObjectManager::GetDrawOrigin(const CObject& object, const PlaneView& view) const
{
    if (object.m_nLayer & Layer::AnyUi)
        return {};
    if (object.m_nLayer & Layer::Snapshot)
        return m_drawOffset;
    const auto [rate, whole] = std::pair(object.m_scrollRate, object.m_scrollRateMax);
    // With no draw offset, a plane offset of 30 and a scroll of 200 at a rate of 50 of 100, the
    // origin lies at 0 - 30 - 100 = -130, before position and shake are added.
    Point origin{m_drawOffset.x - object.m_planeOffset.x - Share(view.scroll.x, rate.x, whole.x),
                 m_drawOffset.y - object.m_planeOffset.y - Share(view.scroll.y, rate.y, whole.y)};
    if (object.m_bFollowsPlane)
        origin = {origin.x + view.position.x, origin.y + view.position.y};
    if (object.m_bShakes)
        origin = {origin.x + view.shake.x, origin.y + view.shake.y};
    return origin;
}

void CObjectManager::DrawScreen(CSurface& target)
{
    const Pass pass(*this);
    const std::shared_ptr<CSurface> scene = MakePicture(Picture::Finished, true);
    if (!scene)
        target.Clear(0xFF000000);
    else if (g_activeTransition)
        g_activeTransition->Compose(target, *scene);
    else
        scene->BltAll(target, 0, 0);
    // Set before the interface is drawn, so its objects already find this frame's scene here; it
    // is null when no surface could be had.
    m_lastPicture = scene;
    DrawInterface(target);
}

// Whoever skips meets a choice, which saves, in the frame in which its scene was made: the finished picture shows what
// is about to join the lists, too.
void CObjectManager::Draw(CSurface& target, Picture picture)
{
    const Pass pass(*this);
    // Only the outermost call adds them, since an inner one would lengthen the draw order while it
    // is being walked.
    const bool showsNew = picture == Picture::Finished && m_nDraws == 0 && !m_newObjects.empty();
    if (showsNew)
        for (const std::unique_ptr<CObject>& object : m_newObjects)
            m_drawOrder.push_back({object->m_nPriority, object.get()});
    if (const std::shared_ptr<CSurface> scene = MakePicture(picture, false))
        scene->BltAll(target, 0, 0);
    // They are still in the list of new objects, because the pass holds back every flush. Left in
    // the draw order, they would stand there twice after the next one.
    if (showsNew)
        std::erase_if(m_drawOrder, [this](const DrawEntry& entry) {
            return std::ranges::find(m_newObjects, entry.object, &std::unique_ptr<CObject>::get) != m_newObjects.end();
        });
}

// Only the frame itself leaves an afterimage for the next one.
std::shared_ptr<CSurface> CObjectManager::MakePicture(Picture picture, bool isFrame)
{
    // An inner call uses the order as it stands; sorting now could make the walk in DrawInterface
    // skip or repeat objects.
    if (m_nDraws == 0)
        SortDrawOrder();
    if (g_fillDraw.isOn)
    {
        const auto surface = m_pool.Take(g_nBaseScreenWidth, g_nBaseScreenHeight);
        if (surface)
            surface->Clear(0xFF000000 | g_fillDraw.color);
        if (isFrame)
            m_lastUnfiltered = surface;
        return surface;
    }

    // A snapshot was taken with all effects.
    const bool hasEffects = picture == Picture::Finished && !g_snap;
    const Rect area = hasEffects ? CScenePicture::GetVisibleArea() : GetViewRect();
    CScenePicture scene(m_pool, area);
    if (!scene.GetSurface())
        return nullptr;
    const Point offset = m_drawOffset;
    // Moves the top left corner of the area to the surface's origin: with an area that begins at
    // -40, what belongs at 0 is drawn at 40. The old offset is put back after the drawing.
    m_drawOffset = {offset.x - area.left, offset.y - area.top};
    ++m_nDraws;
    const bool isCovered = DrawScene(*scene.GetSurface());
    --m_nDraws;
    m_drawOffset = offset;

    if (!isCovered)
        scene.CloseGaps(GetPlaneView(0).shake);
    if (hasEffects)
        scene.ApplyEffects(m_lastUnfiltered.get());
    // Replaced only now, because the effects above still needed the previous frame's picture, and
    // before the filter is applied.
    if (isFrame)
        m_lastUnfiltered = scene.GetSurface();
    if (hasEffects)
        scene.ApplyFilter();
    return scene.GetSurface();
}

// Answers whether some object fills the screen.
bool CObjectManager::DrawScene(CSurface& target)
{
    struct Entry
    {
        CObject* object;
        int plane;
        Point origin;
    };

    const bool hasSnap = bool(g_snap);
    std::vector<Entry> scene;
    for (const DrawEntry& entry : m_drawOrder)
    {
        CObject& object = *entry.object;
        if (object.IsReleased() || !(object.m_nLayer & (hasSnap ? Layer::Snapshot : Layer::AnyScene)))
            continue;
        const int plane = FindPlaneOf(object);
        if (hasSnap || IsPlaneShown(plane))
            scene.push_back({&object, plane, {}});
    }
    // The plane counts before the priority: an object of priority 900 on plane 1 lies below one of
    // priority 10 on plane 2. Being stable, the sort keeps the order by priority within each
    // plane.
    std::stable_sort(scene.begin(), scene.end(), [](const Entry& a, const Entry& b) { return a.plane < b.plane; });

    const bool isAtRest = IsSceneAtRest();
    bool isCovered = false;
    std::size_t first = 0; // that can be seen
    PlaneView view;
    for (std::size_t i = 0; i < scene.size(); ++i)
    {
        if (i == 0 || scene[i].plane != scene[i - 1].plane)
            view = GetPlaneView(scene[i].plane);
        scene[i].origin = GetDrawOrigin(*scene[i].object, view);
        // The last object that covers the screen wins: if those at 3 and 7 do, drawing begins at
        // 7.
        if (isAtRest && CoversScreen(*scene[i].object, scene[i].origin))
        {
            first = i;
            isCovered = true;
        }
    }

    const auto& [left, top, right, bottom] = tracks.clip;
    const Rect clip{left.GetValue(), top.GetValue(), right.GetValue(), bottom.GetValue()};
    ClipScope scope(target);
    if (!hasSnap)
        LimitTo(scope, clip.Shifted(m_drawOffset.x, m_drawOffset.y));
    for (std::size_t i = first; i < scene.size(); ++i)
        DrawObject(*scene[i].object, target, scene[i].origin);
    return isCovered;
}

// Everything in front of the scene, on every plane, in one pass: the text of a balloon lies on its body.
void CObjectManager::DrawInterface(CSurface& target)
{
    const Point shake = ShakeOf(ShakeType::Messages);
    g_livePicture = &target;
    ForgetMissing();
    // Counted as a draw, so that a scene picture asked for by an object here neither sorts nor
    // extends the list. Objects added at once can still join its end, hence the walk by index.
    ++m_nDraws;
    for (std::size_t i = 0; i < m_drawOrder.size(); ++i)
    {
        CObject& object = *m_drawOrder[i].object;
        if (object.m_nLayer & Layer::AnyUi)
            DrawObject(object, target, object.m_nLayer & Layer::Message ? shake : Point{});
    }
    --m_nDraws;
    g_livePicture = nullptr;
}

void CObjectManager::DrawObject(CObject& object, CSurface& target, Point origin) const
{
    // An object drawn earlier in the same walk may have released this one.
    if (object.IsReleased())
        return;
    const Point offset = object.m_nLayer & Layer::AnyUi ? Point{} : m_drawOffset;
    ClipScope scope(target);
    // Scene objects give their rectangle without the draw offset, so it is added here; those of
    // the interface are not moved by it.
    LimitTo(scope, object.GetClipRect().Shifted(offset.x, offset.y));
    if (!target.GetClipRect().IsEmpty())
        object.Draw(target, origin.x, origin.y);
}
