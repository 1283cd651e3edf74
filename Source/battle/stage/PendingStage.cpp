/*
 * Both functions ignore their arguments and return an empty string or null.
 */
#include "battle/stage/BattleSE.h"

#include <string>

std::string GetMapFileName(int)
{
    return {};
}

CBattleSE* CBattleCommon::PlayBattleSe(CObject*, int, int, bool, bool, bool, int)
{
    return nullptr;
}
