/*
 * Gives the things on a map's columns their looks and their small state machines. The CThing
 * constructor ties a thing to its column by occupant and flags; Draw then asks whether it can be
 * seen and hands the screen point and the area's alpha to DrawAt, which doors, chests, walls and
 * warp stones replace. Updates only move frames, counters and fades. What a chest has given lies
 * in the map's saved state, not in the object.
 */
#include "fieldmap/object/Things.h"

#include "base/Random.h"
#include "engine/graphics/DrawMode.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/Unit.h"
#include "ui/LoadSprite.h"

#include <algorithm>

namespace fieldmap
{
namespace
{

constexpr int kAjarFrames = 4;

constexpr int kOpenedTreasure = 1; // animation
constexpr int kTreasureGlow = 2;   // pattern
constexpr int kGlowFadeSpeed = 3;

constexpr int kWallFadeFrames = 16;

constexpr int kWarpStonePattern = 12;

constexpr int kSprungFloor = 1; // animation

// From 61 to 120 frames, drawn anew for every swing, so that several stones do not glow in step.
int DrawGlowFrames()
{
    return 61 + g_randomEngine() % 60;
}

} // namespace

CThing::CThing(Column& column, ObjectKind kind, int columnFlag, const char* sprite)
{
    m_pColumn = &column;
    m_kind = kind;
    m_nX = column.GetGroundPoint().x;
    m_nY = column.GetGroundPoint().y;
    m_nPriority = DrawPriority::FieldThing;
    m_anime = LoadSpriteOrEmpty(sprite);
    m_nPattern = 0;
    // The column must be set up by now and must outlive the thing's use of it. Flags are added to
    // those it has; chests and warp stones pass 0 and are known by the occupant alone.
    column.occupant = this;
    column.flags |= columnFlag;
    RefreshMiniMapCell(&column);
}

void CThing::Draw(CSurface& target, int x, int y)
{
    if (IsSeen())
        DrawAt(target, GetScreenPoint(x, y), GetArea()->GetFadeAlpha());
}

void CThing::DrawAt(CSurface& target, Point at, int areaAlpha)
{
    m_anime->Draw(target, m_nPattern, at.x, at.y, DrawMode::Alpha, areaAlpha);
}

void CThing::Animate(bool loops)
{
    m_nPattern = m_anime->GetPattern(m_nAnimeTime, m_nAnime, 1, 0, loops);
}

void CThing::ShowAnime(int anime)
{
    m_nAnime = anime;
    m_nAnimeTime = 0;
    // The pattern is set at once, so a Draw before the next Update does not show the old
    // animation.
    m_nPattern = m_anime->GetPatternIndex(anime, 0);
}

CDoor::CDoor(Column& column, int type, int lockMark)
    : CThing(column, ObjectKind::Door, ColumnFlag::Door, "FieldMapDoor.spm"),
      m_lockSprite(LoadSpriteOrEmpty("FieldMapDoorLock.spm")), m_lockMark(lockMark)
{
    // The type is the animation, and its frames are those of the enum Frame. Nothing plays it by
    // time; DrawAt picks the pattern from m_frame.
    m_nAnime = type;
    // Somebody already in the doorway finds it wide open, without the ajar frame.
    if (!column.units.empty())
        Open(column.units.front()->IsFacingRight(), false);
}

void CDoor::Open(bool isFacingRight, bool isAnimated)
{
    // A second visitor changes neither the side nor the frame of an open door, and makes no sound.
    if (std::exchange(m_isOpen, true))
        return;
    m_holdFrames = 0;
    m_frame = isAnimated ? Ajar : Wide;
    // Only added to: a door reopened while it is still closing keeps the side to which it was
    // mirrored.
    m_isMirrored |= isFacingRight;
    PlayFieldSe(FieldSe{static_cast<int>(FieldSe::FirstDoor) + m_nAnime}, this);
}

void CDoor::Close()
{
    m_isOpen = false;
    m_holdFrames = 0;
    // The mirroring stays until Update has shut the door, or it would swap sides while ajar.
    m_frame = Ajar;
}

void CDoor::Update()
{
    // Ajar is the way in both directions. It is held until the fourth update, and m_isOpen then
    // tells whether Wide or Shut follows.
    if (m_frame != Ajar || ++m_holdFrames < kAjarFrames)
        return;
    m_frame = m_isOpen ? Wide : Shut;
    m_isMirrored &= m_isOpen;
}

void CDoor::DrawAt(CSurface& target, Point at, int areaAlpha)
{
    m_anime->Draw(target, m_anime->GetPatternIndex(m_nAnime, m_frame), at.x, at.y,
                  DrawMode::Alpha | (m_isMirrored ? DrawMode::MirrorX : 0), areaAlpha);
    if (!IsLocked())
        return;
    m_lockSprite->Draw(target, m_lockSprite->GetPatternIndex(0, 0), at.x - 10, at.y - 50);
    m_lockSprite->Draw(target, m_lockSprite->GetPatternIndex(1, m_lockMark), at.x - 10, at.y - 80);
}

// Its alpha is the strength of the glow.
CTreasure::CTreasure(Column& column, int index, int value)
    : CThing(column, ObjectKind::Treasure, 0, "FieldMapTreasure.spm"), m_index(index), m_value(value)
{
    m_nPriority = DrawPriority::FieldObject;
    m_nAlpha = 0;
    // IsOpened needs the column and m_index, which the initializers above have set.
    ShowAnime(IsOpened() ? kOpenedTreasure : 0);
    CreateShadow();
}

// Looked up each time instead of being kept, as it points into the map's list of states. Null when
// the map has no state or its list is too short for this index; the index must not be negative.
std::uint8_t* CTreasure::FindState() const
{
    MapState* map = CFieldMapData::GetInstance().FindMapState(GetArea()->GetMap().GetMapNo());
    return map && m_index < std::ssize(map->treasureStates) ? &map->treasureStates[m_index] : nullptr;
}

bool CTreasure::IsOpened() const
{
    const std::uint8_t* state = FindState();
    // A chest without a saved state counts as opened.
    return !state || *state != 0;
}

// Changes the looks alone: IsOpened still goes by the saved state, which MarkEmpty sets. Until
// then the glow stays at its full 255.
void CTreasure::Open()
{
    PlayFieldSe(FieldSe::OpenTreasure);
    ShowAnime(kOpenedTreasure);
    m_nAlpha = 255;
    m_isGlowFading = false;
}

void CTreasure::MarkEmpty()
{
    if (std::uint8_t* state = FindState())
        *state = 1;
    m_isGlowFading = true;
}

void CTreasure::Update()
{
    // From 255 the glow is gone after 85 updates.
    if (m_isGlowFading)
        m_nAlpha = std::max(m_nAlpha - kGlowFadeSpeed, 0);
    Animate(true);
}

// Not to be seen in an area that is not lit.
void CTreasure::DrawAt(CSurface& target, Point at, int areaAlpha)
{
    // Nothing up to half of the full alpha, then twice as steep: three quarters give half, and
    // full stays full.
    const int alpha = std::max(areaAlpha * 2 - kFullAlpha, 0);
    CThing::DrawAt(target, at, alpha);
    if (m_nAlpha > 0)
        m_anime->Draw(target, kTreasureGlow, at.x, at.y, DrawMode::Alpha, alpha * m_nAlpha / kFullAlpha);
}

CWall::CWall(Column& column, int type) : CThing(column, ObjectKind::Wall, ColumnFlag::Wall, "FieldMapWall.spm")
{
    m_nAnime = type;
    // A copy is walked, since PushOff may take units out of the column's own list. The wall flag
    // is already set by then.
    for (CUnit* unit : std::vector(column.units))
        unit->PushOff();
}

void CWall::Break()
{
    // The flag goes at once, though the fade takes 16 frames: the way is free and neighbouring
    // walls draw their closed ends while this one still fades.
    m_pColumn->flags &= ~ColumnFlag::Wall;
    m_fade.SetRange(kWallFadeFrames, kFullAlpha, 0);
    RefreshMiniMapCell(m_pColumn);
}

// Frames 1 and 2 close it on the left and on the right, where no other wall joins.
void CWall::DrawAt(CSurface& target, Point at, int areaAlpha)
{
    const auto drawFrame = [&](int frame) {
        m_anime->Draw(target, m_anime->GetPatternIndex(m_nAnime, frame), at.x, at.y, DrawMode::Alpha,
                      areaAlpha * m_fade.GetValue() / kFullAlpha);
    };
    drawFrame(0);
    for (const auto& [frame, side] : {std::pair(1, -1), std::pair(2, 1)})
    {
        // Beyond the edge of the map there is no column, and the wall is closed there too.
        const Column* beside = GetArea()->GetMap().GetColumn({m_pColumn->column + side, m_pColumn->row});
        if (!beside || !beside->Has(ColumnFlag::Wall))
            drawFrame(frame);
    }
}

// Its counter is the glow; its alpha is that of its shadow.
CWarpStone::CWarpStone(Column& column) : CThing(column, ObjectKind::WarpStone, 0, "FieldMapRelayPoint.spm")
{
    m_bob.Start(CounterMode::Cycle, 180, 20, 70);
    m_tilt.Start(CounterMode::Cycle, 100, 9102, 14563);
    m_counter.SetRange(DrawGlowFrames(), 64, kFullAlpha);
    CreateShadow();
}

void CWarpStone::Update()
{
    // Out of sight, bob, tilt and glow stand still and later go on from where they were.
    if (!IsSeen())
        return;
    m_bob.Increment();
    m_tilt.Increment();
    // The higher the stone floats, the fainter its shadow.
    m_nAlpha = kFullAlpha - m_bob.GetValue();
    m_counter.Increment();
    if (m_counter.IsAtEnd())
        m_counter.SetRange(DrawGlowFrames(), m_counter.GetTo(), m_counter.GetFrom());
}

void CWarpStone::DrawAt(CSurface& target, Point at, int)
{
    const int y = at.y - m_bob.GetValue();
    const Rotation tilt{m_tilt.GetValue()};
    // Drawn twice at the same place and angle: first plain, then added on top with the strength of
    // the glow.
    m_anime->DrawRotated(target, kWarpStonePattern, at.x, y, 256, 256, tilt);
    m_anime->DrawRotated(target, kWarpStonePattern, at.x, y, 256, 256, tilt, DrawMode::AlphaAdd, m_counter.GetValue());
}

CDamageFloor::CDamageFloor(Column& column)
    : CThing(column, ObjectKind::DamageFloor, ColumnFlag::DamageFloor, "FieldMapDamageFloor.spm")
{
    ShowAnime(0);
}

void CDamageFloor::Trigger()
{
    PlayFieldSe(FieldSe::DamageFloor);
    // Raised while the trap plays, and put back by Update as soon as pattern 0 is reached.
    m_nPriority = DrawPriority::FieldFrame;
    ShowAnime(kSprungFloor);
}

// The trap's animation ends with the pattern of its rest.
void CDamageFloor::Update()
{
    Animate(false);
    // Any other pattern means that it is still playing. A trap at rest passes here too and merely
    // gets the same values again.
    if (m_nPattern != 0)
        return;
    m_nPriority = DrawPriority::FieldThing;
    m_nAnime = 0;
}

CSign::CSign(Column& column) : CThing(column, ObjectKind::Sign, ColumnFlag::Sign, "FieldMapSign.spm") {}

CSavePoint::CSavePoint(Column& column)
    : CThing(column, ObjectKind::SavePoint, ColumnFlag::SavePoint, "FieldMapSavePoint.spm")
{
    ShowAnime(0);
}

} // namespace fieldmap
