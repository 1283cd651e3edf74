#pragma once

#include "engine/platform/file/MapData.h"

#include <string_view>

namespace sampledata
{

// A property map from UTF-8 text. What belongs to a map stands two spaces further in than the map:
//
//     id 7
//     int X座標 = 120
//     text 場所 = 灯台
//     bytes 既読 = 00 01 FF
//     map プレーン
//       int 表示中か = 1
//
// Lines that are empty or begin with '#' are passed over. Throws std::runtime_error that names the line.
CMapData MakeMapData(std::string_view source);

} // namespace sampledata
