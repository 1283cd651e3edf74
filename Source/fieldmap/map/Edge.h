#pragma once

#include "fieldmap/object/FieldMapObject.h"

#include <map>

namespace fieldmap
{

struct FieldMapFile;

// A piece of a terrain's edge sprite, by its animation, at a point of the map.
struct EdgePiece
{
    int terrain = 0;
    int piece = 0;
    Point at;

    bool operator==(const EdgePiece&) const = default;
};

// Where terrains meet, block by block: straight borders, diagonals, outer corners and the joints between them.
std::vector<EdgePiece> FindEdgePieces(const FieldMapFile& map);

// Draws those pieces, whatever is revealed.
class CEdge final : public CFieldMapObject
{
public:
    explicit CEdge(const FieldMapFile& map);

    void Draw(CSurface& target, int x, int y) override;

private:
    struct Piece
    {
        CAnime* sprite;
        int pattern;
        Point at;
    };

    std::map<int, std::shared_ptr<CAnime>> m_sprites; // by terrain
    std::vector<Piece> m_pieces;
};

} // namespace fieldmap
