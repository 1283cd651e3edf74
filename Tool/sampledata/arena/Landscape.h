#pragma once

#include "sampledata/art/Paint.h"
#include "sampledata/sprite/SpriteText.h"

#include <span>

namespace sampledata
{

// Paints lines of the sprite language, which here also knows the words for skies, houses, trees and ground that
// docs/battle.md lists. Throws std::runtime_error that names a line which cannot be understood.
paint::Picture PaintLandscape(int width, int height, std::span<const SpriteLine> lines);

} // namespace sampledata
