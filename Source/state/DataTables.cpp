#include "state/DataTables.h"

#include "engine/platform/Trace.h"

GameTables g_gameTables;

const EnemyUnitInfoRow* FindEnemy(int row)
{
    const EnemyUnitInfoRow* const enemy = g_gameTables.enemies.Find(row);
    if (!enemy)
        Trace("EnemyUnitInfo.dat has no row %d", row);
    return enemy;
}
