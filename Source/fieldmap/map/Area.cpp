/*
 * Draws an area with the frame around it and keeps its revealed, visited and lit bits. The bits
 * live in the field data and are looked up at each use, so the area holds no copy of them; only
 * the brightness is its own, as a fade that SetLit starts and Draw reads. Reveal is the central
 * step: it sets the bit, then passes the news on to the room, the frame, the mini map and the
 * links.
 */
#include "fieldmap/map/Area.h"

#include "engine/graphics/DrawMode.h"
#include "engine/graphics/sprite/Anime.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/map/GroupRoom.h"
#include "fieldmap/map/Link.h"
#include "fieldmap/map/Terrain.h"
#include "fieldmap/overlay/AchievementGauge.h"
#include "fieldmap/state/FieldMapData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"

namespace fieldmap
{
namespace
{

constexpr int kDimAlpha = 128;
constexpr int kLightFrames = 8;

} // namespace

// What grows around an area: a left, a middle and a right piece, which open once when the area is revealed. It is
// drawn twice, behind the units and half transparent in front of them.
class CFrame : public CFieldMapObject
{
public:
    explicit CFrame(CArea& area);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    // The frame keeps no state of its own and appears with the area's bit.
    bool IsAreaVisible() const override { return m_area.IsRevealed(); }

    // Without animation it stands open at once.
    void ShowEnd(bool isAnimated);

protected:
    CFrame(CArea& area, int priority, std::uint32_t drawMode, int alpha);

private:
    enum Piece
    {
        Left,
        Middle,
        Right,
    };

    CArea& m_area;
    TObjectPointer<CFrame> m_opGround;
};

class CFrameGround final : public CFrame
{
public:
    explicit CFrameGround(CArea& area) : CFrame(area, DrawPriority::FieldFrameGround, DrawMode::Normal, kFullAlpha) {}
};

CFrame::CFrame(CArea& area) : CFrame(area, DrawPriority::FieldFrame, DrawMode::Alpha, kFullAlpha / 2)
{
    // The ground frame uses the protected constructor, which makes no child, so the nesting ends
    // here and its own m_opGround stays null.
    m_opGround = MakeChild<CFrameGround>(*this, area);
}

CFrame::CFrame(CArea& area, int priority, std::uint32_t drawMode, int alpha) : m_area(area)
{
    const Terrain* terrain = FindTerrain(area.GetType());
    m_anime = LoadSpriteOrEmpty(terrain ? terrain->GetFrameSprite() : std::string());
    m_nX = area.m_nX;
    m_nY = area.m_nY;
    m_nWidth = area.m_nWidth;
    m_nHeight = area.m_nHeight;
    m_nPriority = priority;
    m_nDrawMode = drawMode;
    m_nAlpha = alpha;
}

void CFrame::Update()
{
    // m_nAnimeTime is one clock for all three pieces, run by the left one.
    if (IsSeen())
        m_anime->GetPattern(m_nAnimeTime, Left, 1, 0, false);
}

void CFrame::ShowEnd(bool isAnimated)
{
    // The ground frame has its own clock and must be told as well.
    if (m_opGround)
        m_opGround->ShowEnd(isAnimated);
    // The last frame: a length of 30 gives 29, and an empty sprite of length 0 stays at 0.
    if (!isAnimated)
        m_nAnimeTime = std::max(m_anime->GetAnimeLength(Left) - 1, 0);
}

void CFrame::Draw(CSurface& target, int x, int y)
{
    constexpr int kEndWidth = kBlockSize / 2;
    if (!IsSeen())
        return;
    const Point at = GetScreenPoint(x, y);
    const auto drawPiece = [&](Piece piece, int offset) {
        const int pattern = m_anime->GetPatternIndex(piece, m_anime->GetFrameIndex(piece, m_nAnimeTime));
        m_anime->Draw(target, pattern, at.x + offset, at.y, m_nDrawMode, m_nAlpha);
    };
    drawPiece(Left, 0);
    drawPiece(Right, m_nWidth - kEndWidth);
    // The end pieces are half a block wide. An area of three blocks has middles at 0.5 and 1.5
    // blocks and its right end at 2.5; one of a single block has no middle.
    for (int offset = kEndWidth; offset < m_nWidth - kEndWidth; offset += kBlockSize)
        drawPiece(Middle, offset);
}

CArea::CArea(CFieldMap& map, const FieldMapFile::Area& record, int stateIndex)
    : m_map(map), m_record(record), m_nStateIndex(stateIndex), m_fade(kDimAlpha)
{
    m_nPriority = DrawPriority::FieldArea;
    m_anime = LoadSpriteOrEmpty("FieldMapArea.spm");
    // Sizes count from 1, the patterns of a type from 0.
    m_nPattern = m_anime->GetPatternIndex(record.type, record.size - 1);
    m_nX = record.place.column * kColumnWidth;
    m_nY = record.place.row * kRowHeight;
    m_nWidth = record.size * kBlockSize;
    m_nHeight = kRowHeight;
    // Made after position and size are set, because the frame copies them in its constructor.
    m_opFrame = MakeChild<CFrame>(*this, *this);
    CreateColumns();
}

void CArea::CreateColumns()
{
    // Sized once, before any pointer is taken: left and right point into this vector, and a later
    // resize would leave them dangling.
    m_columns.resize(m_record.size * kColumnsOfBlock);
    for (int i = 0; i < std::ssize(m_columns); ++i)
    {
        Column& column = m_columns[i];
        column.area = this;
        column.column = m_record.place.column + i;
        column.row = m_record.place.row;
        column.left = i > 0 ? &m_columns[i - 1] : nullptr;
        column.right = i + 1 < std::ssize(m_columns) ? &m_columns[i + 1] : nullptr;
        // At either end the flag First or Last stands in place of the direction, so Left and Right
        // are set only where a neighbour exists.
        column.flags = (column.left ? int{Direction::Left} : int{ColumnFlag::First}) |
                       (column.right ? int{Direction::Right} : int{ColumnFlag::Last});
    }
}

std::uint8_t* CArea::BindState() const
{
    MapState* map = CFieldMapData::GetInstance().FindMapState(m_map.GetMapNo());
    // Null for a map without a state or an index past its end. The bits then read as off, and
    // setting them does nothing.
    return map && m_nStateIndex < std::ssize(map->areaStates) ? &map->areaStates[m_nStateIndex] : nullptr;
}

bool CArea::HasState(int bit) const
{
    const std::uint8_t* state = BindState();
    return state && *state & bit;
}

void CArea::SetState(int bit, bool isOn)
{
    if (std::uint8_t* state = BindState())
        *state = isOn ? *state | bit : *state & ~bit;
}

bool CArea::IsRevealed() const
{
    return HasState(AreaState::Revealed);
}

bool CArea::IsVisited() const
{
    return HasState(AreaState::Visited);
}

void CArea::MarkVisited()
{
    SetState(AreaState::Visited, true);
}

void CArea::SetLit(bool isLit, bool isAnimated)
{
    SetState(AreaState::Lit, isLit);
    // The bit changes at once while the brightness follows over eight frames, or immediately
    // without animation.
    m_fade.StartTo(CounterMode::Linear, isAnimated ? kLightFrames : 0, isLit ? kFullAlpha : kDimAlpha);
}

void CArea::StoreLight()
{
    // The fade's target counts, not its present value: an area at 190 on its way to 256 is stored
    // as lit.
    SetState(AreaState::Lit, m_fade.GetTo() == kFullAlpha);
}

void CArea::RestoreLight()
{
    SetLit(HasState(AreaState::Lit), false);
}

void CArea::Reveal(bool isAnimated)
{
    // Asked before the bit is set, so that revealing an area twice counts once. Without a state
    // byte there is no progress.
    if (BindState() && !IsRevealed())
        AddAchievementProgress(1);
    // Set before room, mini map and links are refreshed, as IsRevealed reads this bit.
    SetState(AreaState::Revealed, true);
    if (m_pGroupRoom && !m_pGroupRoom->IsAreaVisible())
        m_pGroupRoom->Reveal(isAnimated);
    if (m_opFrame)
        m_opFrame->ShowEnd(isAnimated);
    for (const Column& column : m_columns)
    {
        RefreshMiniMapCell(&column);
        for (CLink* link : column.links)
            link->Refresh(isAnimated);
    }
    if (isAnimated)
        PlayRevealBurst(*this);
}

void CArea::Draw(CSurface& target, int x, int y)
{
    const Point at = GetScreenPoint(x, y);
    // Below full brightness the area is drawn dark by this value, 128 when unlit; at 256 it is
    // drawn normally.
    const int alpha = GetFadeAlpha();
    if (IsSeen())
        m_anime->DrawOpaque(target, m_nPattern, at.x, at.y, alpha < kFullAlpha ? DrawMode::Dark : DrawMode::Normal,
                            alpha);
}

} // namespace fieldmap
