/*
 * Finds the edge sprite pieces for the places where terrains meet, and draws them. EdgeFinder
 * first reduces the map to blocks, whole or split along a diagonal, then visits them row by row
 * with a shared cursor and compares each with its neighbours. Whole blocks give borders and outer
 * corners, split ones diagonals, and both can give joints. CEdge resolves sprites and patterns
 * once, so that Draw only adds the screen position.
 */
#include "fieldmap/map/Edge.h"

#include "engine/graphics/sprite/Anime.h"
#include "fieldmap/map/FieldMapFile.h"
#include "fieldmap/map/Terrain.h"
#include "ui/LoadSprite.h"

namespace fieldmap
{
namespace
{

enum class Split
{
    None,
    Falling, // from upper left to lower right
    Rising,
};

struct Block
{
    int a = 0;  // the terrain in the middle of its left side
    int b = -1; // the other one of a split block
    Split split = Split::None;

    bool IsWhole() const { return split == Split::None; }
};

// One side of a border: its terrain, and its piece where the border goes on at both ends.
struct Side
{
    int terrain;
    int piece;
};

class EdgeFinder
{
public:
    explicit EdgeFinder(const FieldMapFile& map) : m_size{map.width / kCellsOfBlock, map.height / kCellsOfBlock}
    {
        for (int row = 0; row < m_size.y; ++row)
            for (int column = 0; column < m_size.x; ++column)
                m_blocks.push_back(Classify(map, column * kCellsOfBlock, row * kCellsOfBlock));
    }

    std::vector<EdgePiece> Find()
    {
        // The Add methods work on the block at m_at, so it must be set before they run. The result
        // is moved out, which makes a finder good for one call.
        for (m_at.y = 0; m_at.y < m_size.y; ++m_at.y)
        {
            for (m_at.x = 0; m_at.x < m_size.x; ++m_at.x)
            {
                const Block& own = *Get(0, 0);
                if (own.IsWhole())
                {
                    AddLowerBorder(own);
                    AddRightBorder(own);
                    AddOuterCorners(own);
                }
                else
                    AddDiagonal(own);
                AddJoint(own);
            }
        }
        return std::move(m_pieces);
    }

private:
    static Block Classify(const FieldMapFile& map, int left, int top)
    {
        constexpr int kMiddle = kCellsOfBlock / 2;
        const auto getTerrain = [&](int dx, int dy) {
            const FieldMapFile::Cell& cell = map.cells[(top + dy) * map.width + left + dx];
            return GetTerrainOfChip(cell.chipX, cell.chipY);
        };
        // Three samples tell the split. A falling diagonal parts the left middle from the top
        // middle; a rising one leaves both in the upper left half, and only the center differs.
        // Left 1, top 1 and center 2 give {1, 2, Rising}.
        const int own = getTerrain(0, kMiddle);
        if (const int upper = getTerrain(kMiddle, 0); upper != own)
            return {own, upper, Split::Falling};
        if (const int center = getTerrain(kMiddle, kMiddle); center != own)
            return {own, center, Split::Rising};
        return {own};
    }

    // From the current block; null outside the map.
    const Block* Get(int dx, int dy) const
    {
        const Point at{m_at.x + dx, m_at.y + dy};
        return Rect{0, 0, m_size.x, m_size.y}.Contains(at.x, at.y) ? &m_blocks[at.y * m_size.x + at.x] : nullptr;
    }

    bool IsSplit(int dx, int dy, Split split) const { return Get(dx, dy) && Get(dx, dy)->split == split; }

    // `corner` of the current block: 0 or 1 each.
    void Add(Side first, Side second, Point corner)
    {
        const Point at{(m_at.x + corner.x) * kBlockSize, (m_at.y + corner.y) * kBlockSize};
        m_pieces.push_back({first.terrain, first.piece, at});
        m_pieces.push_back({second.terrain, second.piece, at});
    }

    void AddPair(Side a, Side b, Point corner, bool firstGoesOn, bool secondGoesOn)
    {
        // Each side has four pieces in a row, the last for both ends going on. From piece 3, only
        // the first end gives 2, neither gives 1 and only the second gives 0.
        const int less = firstGoesOn ? (secondGoesOn ? 0 : 1) : (secondGoesOn ? 3 : 2);
        Add({a.terrain, a.piece - less}, {b.terrain, b.piece - less}, corner);
    }

    void AddLowerBorder(const Block& own)
    {
        const Block* below = Get(0, 1);
        // A split block below is left out, because its `a` belongs to its left side and need not
        // be the terrain at its top.
        if (!below || !below->IsWhole() || below->a == own.a)
            return;
        const auto goesOn = [&](int dx, int wholeRow) {
            // Get(dx, 1) needs no null test: the row below exists, and Get(dx, 0) has shown that
            // the column does.
            return !Get(dx, 0) || (Get(dx, 0)->a == own.a && Get(dx, 1)->a == below->a && Get(dx, wholeRow)->IsWhole());
        };
        AddPair({own.a, 3}, {below->a, 7}, {0, 1}, goesOn(-1, 0), goesOn(1, 1));
    }

    void AddRightBorder(const Block& own)
    {
        const Block* right = Get(1, 0);
        // A split neighbour is welcome here, since its `a` is the very terrain that touches this
        // block's right side.
        if (!right || right->a == own.a)
            return;
        const auto goesOn = [&](int dy) {
            return !Get(0, dy) || (Get(0, dy)->a == own.a && Get(1, dy)->a == right->a && Get(0, dy)->IsWhole());
        };
        AddPair({own.a, 11}, {right->a, 15}, {1, 0}, goesOn(-1), goesOn(1));
    }

    void AddDiagonal(const Block& own)
    {
        if (own.split == Split::Rising)
            AddPair({own.a, 31}, {own.b, 19}, {1, 0}, !Get(1, -1) || IsSplit(1, -1, Split::Rising),
                    !Get(-1, 1) || IsSplit(-1, 1, Split::Rising));
        else // at the map's border it is the far end that counts as going on
            AddPair({own.a, 23}, {own.b, 27}, {0, 0}, !Get(1, 1) || IsSplit(-1, -1, Split::Falling),
                    !Get(-1, -1) || IsSplit(1, 1, Split::Falling));
    }

    void AddOuterCorners(const Block& own)
    {
        for (int number = 0; number < 4; ++number)
        {
            // The numbers run upper left, upper right, lower left, lower right. Number 2 compares
            // the left and lower neighbours and gives pieces 34 and 38.
            const Point corner{number % 2, number / 2};
            const Block* beside = Get(corner.x * 2 - 1, 0);
            const Block* other = Get(0, corner.y * 2 - 1);
            if (beside && other && beside->IsWhole() && other->IsWhole() && other->a != own.a && other->a == beside->a)
                Add({other->a, 32 + number}, {own.a, 36 + number}, corner);
        }
    }

    // Where a diagonal ends at the block's lower right corner.
    void AddJoint(const Block& own)
    {
        // If the block across exists, so do the ones below and to the right, which makes the
        // dereferences below valid.
        if (!Get(1, 1))
            return;
        const auto [below, right, across] = std::tie(*Get(0, 1), *Get(1, 0), *Get(1, 1));
        // These diagonals pass the shared corner by. After this test a split neighbour has its
        // diagonal end there.
        if (below.split == Split::Falling || right.split == Split::Falling || across.split == Split::Rising)
            return;

        constexpr Point kCorner{1, 1};
        // A diagonal that goes straight on from this block into the one across gets no joint: it
        // fails this test and leaves at the next one.
        if (own.split == Split::Falling && across.IsWhole())
            own.a == across.a ? Add({own.a, 50}, {right.a, 54}, kCorner) : Add({own.b, 41}, {below.a, 45}, kCorner);
        else if (!own.IsWhole())
            return;
        else if (!across.IsWhole())
            own.a == across.a ? Add({own.a, 42}, {across.b, 46}, kCorner) : Add({own.a, 49}, {across.a, 53}, kCorner);
        else if (!below.IsWhole() && right.IsWhole())
            own.a == right.a ? Add({own.a, 48}, {below.b, 52}, kCorner) : Add({own.a, 47}, {below.b, 43}, kCorner);
        else if (!right.IsWhole() && below.IsWhole())
            own.a == below.a ? Add({own.a, 40}, {right.b, 44}, kCorner) : Add({own.a, 55}, {right.b, 51}, kCorner);
    }

    Point m_size; // blocks
    std::vector<Block> m_blocks;
    Point m_at;
    std::vector<EdgePiece> m_pieces;
};

} // namespace

std::vector<EdgePiece> FindEdgePieces(const FieldMapFile& map)
{
    return EdgeFinder(map).Find();
}

CEdge::CEdge(const FieldMapFile& map)
{
    m_nPriority = DrawPriority::FieldEdge;
    for (const EdgePiece& piece : FindEdgePieces(map))
    {
        const Terrain* terrain = FindTerrain(piece.terrain);
        if (!terrain)
            continue;
        // Loaded when the first piece of a terrain turns up. m_sprites owns the sprite and the
        // pieces keep bare pointers, so no entry may be dropped while they are in use.
        std::shared_ptr<CAnime>& sprite = m_sprites[piece.terrain];
        if (!sprite)
            sprite = LoadSpriteOrEmpty(terrain->GetEdgeSprite());
        m_pieces.push_back({sprite.get(), sprite->GetPatternIndex(piece.piece, 0), piece.at});
    }
}

void CEdge::Draw(CSurface& target, int x, int y)
{
    if (IsFieldCovered())
        return;
    const Point origin = GetScreenPoint(x, y);
    for (const Piece& piece : m_pieces)
        piece.sprite->Draw(target, piece.pattern, origin.x + piece.at.x, origin.y + piece.at.y);
}

} // namespace fieldmap
