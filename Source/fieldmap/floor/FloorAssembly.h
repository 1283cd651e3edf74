#pragma once

#include "fieldmap/floor/FloorParams.h"
#include "fieldmap/map/FieldMapFile.h"

#include <optional>

namespace fieldmap
{

// A dungeon floor as plain values, ready for CFieldMap::Build. docs/floors.md tells how it is put together.
struct Floor
{
    FLOORPARAMS params;
    FieldMapFile plan;
};

// From the random numbers of g_randomEngine and Rand, and nothing else. The cells name chips of a sheet that is
// `sheetWidth` pixels wide. Nothing when many tries have failed: not all parameters have a solution.
std::optional<Floor> AssembleFloor(FLOORPARAMS params, int sheetWidth);

// The current floor; parameters without a solution are drawn again.
std::optional<Floor> AssembleCurrentFloor(int sheetWidth);

} // namespace fieldmap
