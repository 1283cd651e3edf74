#include "game/party/StartItems.h"

#include "GameFixture.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/ControllerState.h"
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
        EXPECT_EQ(party.GetEquippedCommandCost(heroine, weapon.id), weapon.capacity);
        // The chains, and an arrow or down with the button.
        for (const int slot : {0, 1, 6, 7, 8, 14, 15})
            EXPECT_GE(party.FindEquipmentSet(CharNoFromHeroineIndex(heroine))->moves[slot], 0);
    }
    EXPECT_FALSE(GetItemStorage().HasNewWeapon());
}

// A heroine finds techniques for each of her slots while the story lasts; only the finisher is always given.
TEST_F(StartItemsTest, TheSamplesItemsFillEverySlotBeforeTheStoryEnds)
{
    constexpr int kLevelAtTheEnd = 14; // of what is found on NORMAL
    const SampleGame game;
    g_gameMode = GameMode::Story;
    for (int heroine = 0; heroine < kHeroineCount; ++heroine)
    {
        GetItemStorage().Clear();
        for (int row = 0; row < GetCommandTableSize(); ++row)
            if (const ItemDrawing& drawing = GetCommandData(row)->drawing;
                drawing.weight > 0 && drawing.minLevel <= kLevelAtTheEnd)
                GetItemStorage().AddCommand(CreateCommandItem(row, 1, false));
        for (int slot = 0; slot < CommandSlot::Count - 1; ++slot)
            EXPECT_FALSE(GetItemStorage().ListCommands(heroine, slot).empty()) << heroine << ' ' << slot;
    }
    for (const CommandRow& row : g_gameTables.commands) // others would fit nobody
        EXPECT_TRUE(row.owner >= 0 || row.category == CommandSlot::Ground || row.category == CommandSlot::Air);
}

} // namespace
