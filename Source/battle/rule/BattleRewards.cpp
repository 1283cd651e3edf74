/*
 * Keeps one current receiver of battle rewards, which is never null because a do-nothing default
 * steps in.
 */
#include "battle/rule/BattleRewards.h"

namespace
{

BattleRewards g_noRewards;
BattleRewards* g_rewards = &g_noRewards;

} // namespace

BattleRewards& GetBattleRewards()
{
    return *g_rewards;
}

void SetBattleRewards(BattleRewards* rewards)
{
    g_rewards = rewards ? rewards : &g_noRewards;
}
