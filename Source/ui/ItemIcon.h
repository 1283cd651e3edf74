#pragma once

class CSurface;

// The background behind an item's icon: grades 1 and 2 have one, others nothing. 256 is the size as drawn.
void DrawItemIcon(CSurface& target, int rarity, int x, int y, int scale = 256);
