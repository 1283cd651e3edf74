#include "menu/equip/ItemList.h"

#include "GameFixture.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"

using CBattleCommon::g_battleStatus;
using testing::ElementsAre;

namespace
{

class ItemListTest : public GameFixture
{
protected:
    ItemListTest()
    {
        Add(7, 5, 10);
        Add(8, 2, 30);
        Add(9, 5, 5);
    }

    static void Add(int id, int level, int toughness)
    {
        CostumeItem item{};
        item.id = id;
        item.level = level;
        item.toughness = toughness;
        EXPECT_TRUE(GetItemStorage().AddCostume(item));
    }

    static ItemList Build() { return BuildItemList(ItemType::Costume, ItemAction::Convert, 0, -1); }

    static std::vector<int> Sorted(ItemList list, int order, bool isDescending)
    {
        SortItemList(list, ItemType::Costume, order, isDescending);
        std::vector<int> ids;
        for (const ItemListEntry& entry : list)
            ids.push_back(entry.id);
        return ids;
    }
};

TEST_F(ItemListTest, DescendingReversesTieBreaksAndKeepsNoneFirst)
{
    ItemList list = Build();
    list.emplace_back();
    EXPECT_THAT(Sorted(list, 1, false), ElementsAre(-1, 8, 9, 7));
    EXPECT_THAT(Sorted(list, 1, true), ElementsAre(-1, 7, 9, 8));
    EXPECT_THAT(Sorted(list, 2, false), ElementsAre(-1, 9, 7, 8));
    EXPECT_THAT(Sorted(list, 0, true), ElementsAre(-1, 9, 8, 7));
    EXPECT_THAT(Sorted(list, 6, true), ElementsAre(7, 8, 9, -1));
    EXPECT_EQ(GetSortValue(ItemType::Costume, 2, 8), 30);
    EXPECT_FALSE(GetSortValue(ItemType::Costume, 4, 8));
}

TEST_F(ItemListTest, WhoLeavesThePartyTakesHerCostumesExceptInTheChallenge)
{
    g_battleStatus.heroines[3].costumes[0] = 8;
    g_battleStatus.heroines[3].isMember = 1;
    ASSERT_EQ(Build().size(), 3u);
    EXPECT_TRUE(Build()[1].isEquippedElsewhere);
    g_battleStatus.heroines[3].isMember = 0;
    EXPECT_THAT(Sorted(Build(), 0, false), ElementsAre(7, 9));
    g_gameMode = GameMode::Diravi;
    EXPECT_THAT(Sorted(Build(), 0, false), ElementsAre(7, 8, 9));
}

} // namespace
