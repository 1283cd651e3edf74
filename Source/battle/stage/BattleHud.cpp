/*
 * Keeps one current display, with a silent BattleHud standing in for null.
 */
#include "battle/stage/BattleHud.h"

namespace
{

BattleHud g_noHud;
BattleHud* g_hud = &g_noHud;

} // namespace

BattleHud& GetBattleHud()
{
    return *g_hud;
}

void SetBattleHud(BattleHud* hud)
{
    g_hud = hud ? hud : &g_noHud;
}
