#pragma once

namespace fieldmap
{

// The level of a chest's item, drawn around that of its map; `value` is the chest's own.
int DrawTreasureLevel(int mapNo, int value);

// Makes an item, puts it into the storage and shows it; another one when there is no room for that. When there is room
// for none, the player is told. A chest is empty on a map without drops, and when no item is found at that level.
void PayTreasure(int mapNo, int value);

} // namespace fieldmap
