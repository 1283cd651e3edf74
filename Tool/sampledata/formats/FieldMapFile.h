#pragma once

#include "fieldmap/map/FieldMapFile.h"

#include <cstdint>
#include <vector>

namespace sampledata
{

constexpr int kNewestFieldVersion = 104;

// A field map's file in version 102, 103 or 104. What an older version has no room for is left out.
std::vector<std::uint8_t> MakeFieldMapFile(const fieldmap::FieldMapFile& map, int version = kNewestFieldVersion);

} // namespace sampledata
