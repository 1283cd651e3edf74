#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

class CAnime;
class CMeka;

// What the two combo lists share.

struct CommandName
{
    std::string text;
    std::uint32_t color; // 0xRRGGBB
};

// Of the technique in a command slot, coloured by its strength; none for an empty slot, and without a unit.
std::optional<CommandName> FindCommandName(const CMeka* unit, int slot);

// The sprite that every battle has loaded; an empty one outside battles.
std::shared_ptr<CAnime> GetCommonBattleSprite();
