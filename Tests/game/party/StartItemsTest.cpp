#include "game/party/StartItems.h"

#include "GameFixture.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "state/SampleGame.h"

namespace
{

using StartItemsTest = GameFixture;

TEST_F(StartItemsTest, EachHeroineOfTheSampleCanStrikeFromTheBeginning)
{
    const SampleGame game;
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    party.Initialize(false);
    GiveStartItems();
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
    {
        const WeaponItem& weapon = GetItemStorage().GetWeapon(heroine, 0);
        EXPECT_EQ(party.heroines[heroine].weapon, weapon.id);
        EXPECT_LE(party.GetEquippedCommandCost(heroine, weapon.id), weapon.capacity);
        for (const int slot : {CommandSlot::Ground, CommandSlot::GroundSingle, CommandSlot::Air})
            EXPECT_GE(party.FindEquipmentSet(CharNoFromHeroineIndex(heroine))->moves[slot], 0);
    }
    EXPECT_FALSE(GetItemStorage().HasNewWeapon());
}

} // namespace
