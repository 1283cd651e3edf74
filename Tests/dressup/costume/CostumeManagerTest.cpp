/*
 * Checks how the costume manager finds registered models by number and dresses them in what a
 * heroine wears. Changing a weapon through the manager updates her registered models at once,
 * while a costume written straight into the party's data needs a refresh. The models here only
 * note the items they are given.
 */
#include "dressup/costume/CostumeManager.h"

#include "GameFixture.h"
#include "game/SmallTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/ControllerState.h"

using CostumeManager = GameFixture;

namespace
{

class Model : public CostumeModel
{
public:
    explicit Model(std::string file) : m_file(std::move(file)) {}

    const std::string& GetFileName() const override { return m_file; }
    bool Reload() override
    {
        // Dressing starts with a reload, so the list shows only what the model wears now.
        items.clear();
        return true;
    }
    bool AddItem(int item) override
    {
        items.push_back(item);
        return true;
    }

    std::vector<int> items;

private:
    std::string m_file;
};

} // namespace

TEST_F(CostumeManager, AHeroinesModelsFollowWhatSheWears)
{
    small::LoadTables();
    g_gameMode = GameMode::Story;
    GetItemStorage().Clear();
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
    party.Initialize(false);
    const WeaponItem hammer = CreateWeaponItem(small::Hammer, 1, true);
    const CostumeItem shirt = CreateCostumeItem(small::Shirt, 1, true);
    ASSERT_TRUE(GetItemStorage().AddWeapon(hammer) && GetItemStorage().AddCostume(shirt));

    CCostumeManager manager;
    Model onField("002_MIRUSE.unt");
    Model inMenu("002_MIRUSE.unt");
    Model other("001_SORIHA.unt");
    const auto unit = manager.RegisterUnit(29, onField, 1);
    manager.RegisterUnit(28, other, 0);
    EXPECT_EQ(manager.FindUnit(29), unit);
    EXPECT_EQ(manager.FindUnit(30), nullptr);
    EXPECT_EQ(manager.GetUnitHeroine(inMenu), -1);

    // There is no heroine 7, so the call must fail; the next one succeeds, and equipping the
    // hammer also takes away its mark as new.
    EXPECT_FALSE(manager.SetHeroineWeapon(7, hammer.id));
    EXPECT_TRUE(manager.SetHeroineWeapon(1, hammer.id));
    EXPECT_FALSE(GetItemStorage().HasNewWeapon());
    EXPECT_EQ(onField.items, std::vector{102});
    EXPECT_TRUE(other.items.empty());

    party.heroines[1].costumes[0] = shirt.id;
    manager.RefreshHeroineUnits(1);
    // The weapon is put on again together with the shirt, and 102 still appears only once because
    // the list was emptied first.
    EXPECT_EQ(onField.items, (std::vector{102, 200}));
    manager.ApplyHeroineCostume(inMenu); // not registered: its file tells whom it shows
    EXPECT_EQ(inMenu.items, onField.items);

    manager.UnregisterUnit(onField);
    EXPECT_EQ(manager.FindUnit(29), nullptr);
}

TEST_F(CostumeManager, ABattleUnitOfThePlayerGoesBeforeAnotherOfItsNumber)
{
    CCostumeManager manager;
    Model story("002_URO.unt");
    Model battle("002_URO.unt");
    manager.RegisterUnit(34, story, 6);
    // The last argument marks the battle unit, which then hides the story unit of the same number.
    // The story unit stays registered and is found again once the other has gone.
    manager.RegisterUnit(34, battle, 6, true);
    EXPECT_EQ(manager.FindUnit(34)->model, &battle);
    manager.UnregisterUnit(battle);
    EXPECT_EQ(manager.FindUnit(34)->model, &story);
}
