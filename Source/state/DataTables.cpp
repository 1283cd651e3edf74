/*
 * Holds the game's tables and looks up enemy rows, tracing numbers without one.
 */
#include "state/DataTables.h"

#include "engine/platform/Trace.h"

GameTables g_gameTables;

const EnemyUnitInfoRow* FindEnemy(int row)
{
    const EnemyUnitInfoRow* const enemy = g_gameTables.enemies.Find(row);
    if (!enemy)
        TraceMissingRow("EnemyUnitInfo", row);
    return enemy;
}
