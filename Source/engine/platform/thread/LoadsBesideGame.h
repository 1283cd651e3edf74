#pragma once

// While a player plays, whoever needs what is still being loaded lets the game go on meanwhile. Otherwise he waits for
// the loader, so that everything is the same each time.
inline bool g_loadsBesideGame = false;
