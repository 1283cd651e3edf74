#pragma once

// Tells of the limit that a heroine's new level has raised: an accessory slot, or her tension in the dungeon-floor
// challenge. False when it has raised none.
bool AnnounceLevelLimits(int heroine, int level);
