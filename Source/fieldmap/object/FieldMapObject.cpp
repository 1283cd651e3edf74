/*
 * Gives the things on the field map their place on the screen, their visibility, shadow, balloon
 * and clipping. Positions count from the middle of the screen, and GetScreenPoint turns them into
 * pixels. Visibility comes from the column's area unless a derived class overrides it. Shadow,
 * sprites and balloon are children of the object, and a balloon being replaced fades out by itself
 * beside the new one.
 */
#include "fieldmap/object/FieldMapObject.h"

#include "adv/scene/action/ActionObject.h"
#include "base/FloatRect.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/object/Balloon.h"
#include "state/SystemData.h"
#include "ui/EaseWord.h"
#include "ui/LoadSprite.h"
#include "ui/ScreenAccess.h"
#include "ui/ScreenEffects.h"

#include <algorithm>
#include <cmath>

namespace fieldmap
{
namespace
{

constexpr int kScrollSpeed = 50; // pixels in a hundredth of a second

// Has no position of its own but reads the owner's at each drawing, together with its alpha, and
// so follows without an Update.
class CShadow final : public CFieldMapObject
{
public:
    explicit CShadow(CFieldMapObject& owner) : m_opOwner(&owner)
    {
        m_nPriority = DrawPriority::FieldShadow;
        m_anime = LoadSpriteOrEmpty("FieldMapShadow.spm");
    }

    void Draw(CSurface& target, int x, int y) override
    {
        const CArea* area = m_opOwner ? m_opOwner->GetArea() : nullptr;
        // An owner without an area still casts a shadow, which is then not clipped.
        if (!m_opOwner || IsFieldCovered() || (area && !area->IsRevealed()))
            return;
        const ClipToAreas clip(target, x, y, area);
        const Point at = GetScreenPoint(x + m_opOwner->GetX(), y + m_opOwner->GetY());
        m_anime->Draw(target, 0, at.x, at.y, DrawMode::Alpha, m_opOwner->m_nAlpha);
    }

private:
    TObjectPointer<CFieldMapObject> m_opOwner;
};

} // namespace

CFieldMapObject::CFieldMapObject()
{
    m_nLayer = Layer::Scene;
    m_nPriority = DrawPriority::FieldObject;
}

void CFieldMapObject::Draw(CSurface& target, int x, int y)
{
    const Point at = GetScreenPoint(x, y);
    if (m_anime && !IsFieldCovered())
        m_anime->DrawOpaque(target, m_nPattern, at.x, at.y);
}

bool CFieldMapObject::IsAreaVisible() const
{
    // An object that stands in no column counts as hidden.
    return m_pColumn && m_pColumn->area->IsRevealed();
}

bool CFieldMapObject::IsSeen() const
{
    return !IsFieldCovered() && IsAreaVisible();
}

Point CFieldMapObject::GetScreenPoint(int x, int y) const
{
    const Point center = GetScreenCenter();
    // On a screen 800 wide, an object at -100 with no shift comes to 300.
    return {m_nX + center.x + x, m_nY + center.y + y};
}

void CFieldMapObject::CreateShadow()
{
    MakeChild<CShadow>(*this, *this);
}

CActionObject* CFieldMapObject::CreateSprite(int anime, Point offset, int priority)
{
    const Point center = GetScreenCenter();
    return MakeChild<CActionObject>(*this, this, priority, SpriteAnime(m_anime, anime), center.x + offset.x,
                                    center.y + offset.y, 0);
}

void CFieldMapObject::ShowBalloon(BalloonKind kind)
{
    // The same kind keeps running, so repeated calls do not restart its animation.
    if (kind == GetBalloonKind())
        return;
    CloseBalloon();
    if (kind != BalloonKind::None)
        m_opBalloon = MakeChild<CBalloon>(*this, *this, kind);
}

void CFieldMapObject::CloseBalloon()
{
    if (m_opBalloon)
        m_opBalloon->Close();
    // Let go at once, although the balloon still fades: GetBalloonKind already returns None, and
    // the same kind can be shown anew.
    m_opBalloon = nullptr;
}

BalloonKind CFieldMapObject::GetBalloonKind() const
{
    return m_opBalloon ? m_opBalloon->GetKind() : BalloonKind::None;
}

void CFieldMapObject::CenterView(int ease) const
{
    const CFieldMap* map = GetShownMap();
    if (!map)
        return;
    // Aims at half the object's height above its position, as far as the map's limits allow.
    const Point to = map->ClampScroll({GetX(), GetY() - m_nHeight / 2});
    if (ease < 0)
    {
        const double way = std::hypot(to.x - GetScrollXClamped(true), to.y - GetScrollYClamped(true));
        // The low 16 bits are the duration, and the limit keeps a long way from running into the
        // ease bits. 500 pixels take 500 / 50 = 10; less than 50 gives 0.
        ease = std::min(static_cast<int>(way) / kScrollSpeed, 0xFFFF) | kEaseOut;
    }
    GetScreenEffects().SetPlaneScroll(ease, to.x, to.y);
}

ClipToAreas::ClipToAreas(CSurface& target, int x, int y, const CArea* area) : ClipScope(target)
{
    // Without an area nothing is limited.
    if (!area)
        return;
    Rect clip = area->GetRect();
    for (const CArea* neighbour : area->GetNeighbours())
    {
        const Rect other = neighbour->GetRect();
        if (!neighbour->IsRevealed())
            continue;
        // A neighbour at the same height widens the clip sideways, another one up or down. An area
        // from 0 to 100 beside one from 100 to 250 gives 0 to 250 with its own height, even if the
        // neighbour is taller.
        if (neighbour->m_nY == area->m_nY)
            clip = {std::min(clip.left, other.left), clip.top, std::max(clip.right, other.right), clip.bottom};
        else
            clip = {clip.left, std::min(clip.top, other.top), clip.right, std::max(clip.bottom, other.bottom)};
    }
    const Point center = GetScreenCenter();
    // Needs the same shift as GetScreenPoint, or the clip would not lie over the drawn area.
    Limit(ToFloat(clip.Shifted(center.x + x, center.y + y)));
}

bool IsFieldCovered()
{
    // Without a manager the field counts as uncovered, so objects can still be drawn.
    return g_fieldMapManager && g_fieldMapManager->IsFieldCovered();
}

Point GetScreenCenter()
{
    return {g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2};
}

} // namespace fieldmap
