#include "state/DataTables.h"

GameTables g_gameTables;
