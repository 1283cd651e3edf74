#include "battle/mode/BattleFixture.h"

namespace
{

using Fight = BattleFixture;

TEST_F(Fight, ThePlayerWalks)
{
    CMeka& player = AddPlayer(1000);
    AddUnit(kSmallFoe, Side::Enemy, 2000);
    BeginFight();
    Run(5);
    EXPECT_EQ(player.m_nY, kFloor);
    EXPECT_TRUE(IsFacingRight(player.GetDirection()));
    Hold(InputBit::Right);
    Run(30);
    EXPECT_GT(player.m_nX, 1030);
}

} // namespace
