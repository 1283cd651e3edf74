/*
 * Arithmetic on the grid of blocks, which are numbered row by row, and two random helpers that
 * draw from different generators.
 */
#include "fieldmap/floor/FloorDraft.h"

#include "base/Random.h"

namespace fieldmap
{

// Only a reference to the parameters is kept, so they must outlive the draft.
FloorDraft::FloorDraft(const FLOORPARAMS& floorParams) : params(floorParams), blocks(params.Columns * params.Rows) {}

int FloorDraft::FindBlock(int column, int row) const
{
    const bool isInside = column >= 0 && column < params.Columns && row >= 0 && row < params.Rows;
    return isInside ? row * params.Columns + column : kNone;
}

int FloorDraft::GetNeighbour(int block, int side) const
{
    // In the order of the Side codes. With 10 columns, right of block 9 is kNone, not block 10.
    static constexpr Point kSteps[Side::Count] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}};
    return FindBlock(GetColumn(block) + kSteps[side].x, GetRow(block) + kSteps[side].y);
}

GridPlace FloorDraft::GetPlace(int block) const
{
    return {GetColumn(block) * kColumnsOfBlock + kColumnsOfBlock / 2, GetRow(block)};
}

int RandomBelow(int limit)
{
    return limit > 0 ? g_randomEngine() % limit : 0;
}

void Shuffle(std::vector<int>& values)
{
    for (std::size_t i = 1; i < values.size(); ++i)
        std::swap(values[i], values[Rand() % (i + 1)]);
}

} // namespace fieldmap
