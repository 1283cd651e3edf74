#pragma once

#include "engine/graphics/sprite/Anime.h"

#include <cstdint>
#include <string>
#include <vector>

namespace sampledata
{

// What a sprite or parts file holds; docs/sprites.md shows the layout.
struct SpriteFile
{
    int version = 200;
    std::vector<ANIMEPATTERN> patterns;
    std::vector<std::string> images; // CP932, as everything here
    int layerCount = 1;
    std::vector<ANIMESEQUENCE> sequences;

    // Parts files (*.prt) only.
    bool isParts = false;
    std::int16_t modelType = 0;
    std::uint16_t partEntry = 0;
    std::uint16_t patternEntry = 0; // versions 201 and 202
    bool followsParent = false;     // from version 202 on
    bool isRaised = false;          // from version 206 on

    std::vector<std::uint8_t> Write() const;
};

// Adds a chip and lets the pattern's bound grow around it.
void AddChip(ANIMEPATTERN& pattern, ANIMECHIP chip);

} // namespace sampledata
