#pragma once

namespace fieldmap
{

// The level of a chest's item, drawn around that of its map; `value` is the chest's own.
int DrawTreasureLevel(int mapNo, int value);

// Makes the item, puts it into the storage and shows it. A chest can be empty: on a map without drops, when no item
// is found at that level, and when the storage is full.
void PayTreasure(int mapNo, int value);

} // namespace fieldmap
