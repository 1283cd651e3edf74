#pragma once

#include "engine/platform/file/MapData.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

// The running game, to be held against itself at another time: what a save would hold, and what the player sees and
// hears.
struct Moment
{
    // `former` lends what has not changed since.
    static std::shared_ptr<const Moment> Take(const Moment* former = nullptr);

    // For a moment that was found ahead and the same one when it is reached, and for the beginning of a passage.
    Moment WithoutChance() const;

    using Part = std::shared_ptr<const std::vector<std::uint8_t>>;

    CMapData scene;
    std::map<std::string, Part> parts;       // party, items and what else a save holds, by name
    std::map<std::string, std::string> seen; // by the words of recorded plays
};

// What another moment has in another way, a line for each thing; empty when they are the same.
std::vector<std::string> ListDifferences(const Moment& found, const Moment& expected);
