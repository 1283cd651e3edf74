/*
 * Starts the challenge from a table of default items and checks what the first heroine then wears
 * and carries. StartDiraviChallenge(true) begins afresh and clears away earlier things; with
 * false, as after a camp, it keeps her choices and fills only what is missing. SetDefaults writes
 * the table and opens it as g_settingsPack, so it has to come before the start that shall use it.
 * Her slots hold item ids, which the tests follow into the shared storage.
 */
#include "challenge/floors/DiraviChallenge.h"

#include "adv/menu/MenuFixture.h"
#include "game/SmallTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/DiraviRows.h"
#include "state/GameData.h"

#include <map>
#include <string>

using testing::ElementsAre;

namespace
{

constexpr int kDeep = 5; // the challenge's own technique, of cost 2

// Its weapon carries 20, in two places on the ground and one in the air.
class DiraviChallenge : public MenuFixture
{
protected:
    DiraviChallenge()
    {
        g_mainScript = std::make_unique<CScript>();
        small::LoadTables();
        m_party.Initialize(true);
        g_gameMode = GameMode::Diravi;
        SetDefaults(
            {{0, kDeep}, {1, small::Punch}, {2, kDeep}, {6, small::Slash}, {8, small::AirPunch}, {20, small::Finish}});
    }

    // By slot; with the first weapon and the shirt.
    void SetDefaults(const std::map<int, int>& techniques)
    {
        std::string names = "-\t-";
        std::string row = "0\t1";
        // An item and a 1 for each command slot, then for the five costume slots, of which the
        // first gets the shirt. -1 leaves a slot empty. The line of names must have as many
        // columns as the row.
        for (int slot = 0; slot < CommandSlot::Count + 5; ++slot)
        {
            const int item = slot == CommandSlot::Count  ? small::Shirt
                             : techniques.contains(slot) ? techniques.at(slot)
                                                         : -1;
            names += "\t-\t-";
            row += "\t" + std::to_string(item) + "\t1";
        }
        const sampledata::Bytes bytes = sampledata::MakeTable<DiraviDefaultItemRow>(names + "\n" + row + "\n");
        m_game.folder.Write("DiraviDefaultItem.dat", {bytes.begin(), bytes.end()});
        // A new pack over the same folder, so that a second call in one test replaces the first
        // table.
        g_settingsPack = std::make_unique<CPack>();
        g_settingsPack->OpenFolder(m_game.folder / "");
    }

    // Slots and the rows in them.
    std::map<int, int> GetTechniques() const
    {
        std::map<int, int> rows;
        // Negative slots are empty and left out, so a test names only the slots that are filled.
        for (int slot = 0; slot < CommandSlot::Count; ++slot)
            if (m_heroine.commands[slot] >= 0)
                rows[slot] = m_items.FindCommand(m_heroine.commands[slot]).row;
        return rows;
    }

    int CountItems() const
    {
        return m_items.GetWeaponCount(0) + m_items.GetCommandCount(0) + m_items.GetSharedCommandCount() +
               m_items.GetCostumeCount();
    }

    BATTLESTATUS& m_party = CBattleCommon::g_battleStatus;
    HeroineStatus& m_heroine = m_party.heroines[0];
    ITEMSTORAGE& m_items = GetItemStorage();
};

TEST_F(DiraviChallenge, BeginsWithWhatItsWeaponCarriesAndNothingElse)
{
    // Another heroine wears a coat from before. The start must remove it from the storage and also
    // empty her slot, which would otherwise keep the id of an item that is gone.
    m_items.AddCostume(CreateCostumeItem(small::Coat, 1, false));
    m_party.heroines[6].costumes[0] = m_items.GetCostume(0).id;
    StartDiraviChallenge(true);

    EXPECT_EQ(m_items.FindWeapon(m_heroine.weapon).capacity, 20);
    // Slot 2 is not open, and for slot 20 only 2 are left.
    EXPECT_THAT(GetTechniques(), ElementsAre(std::pair(0, kDeep), std::pair(1, small::Punch),
                                             std::pair(6, small::Slash), std::pair(8, small::AirPunch)));
    EXPECT_EQ(m_items.GetCostumeCount(), 1);
    EXPECT_EQ(m_items.FindCostume(m_heroine.costumes[0]).row, small::Shirt);
    EXPECT_EQ(m_party.heroines[6].costumes[0], -1);
    EXPECT_EQ(m_party.dungeonTotals[GameMode::Diravi].commands, 0); // they are no finds
}

TEST_F(DiraviChallenge, ACampLeavesWhatSheHasChosen)
{
    StartDiraviChallenge(true);
    const WeaponItem found = CreateWeaponItem(0, 1, true);
    // The new weapon and the swapped techniques differ from the table, so a start that gave out
    // the defaults again would show in the slots or in the number of items.
    m_items.AddWeapon(found);
    m_heroine.weapon = found.id;
    std::swap(m_heroine.commands[0], m_heroine.commands[1]);
    const HeroineStatus before = m_heroine;
    const int items = CountItems();

    StartDiraviChallenge(false);
    EXPECT_EQ(m_heroine.weapon, found.id);
    EXPECT_EQ(m_heroine.commands, before.commands);
    EXPECT_EQ(m_heroine.costumes, before.costumes);
    EXPECT_EQ(CountItems(), items);
}

TEST_F(DiraviChallenge, WhatIsLostIsMadeUpForFromHerOwnThingsFirst)
{
    SetDefaults({{0, kDeep}, {1, kDeep}});
    StartDiraviChallenge(true);
    const WeaponItem spare = CreateWeaponItem(0, 1, true);
    m_items.AddWeapon(spare);
    // Her slot still holds the id of the removed weapon. The next start has to notice that and
    // take the spare one, not make another.
    m_items.RemoveWeapon(m_heroine.weapon);
    const int second = m_heroine.commands[1];
    // Both techniques are of the same row and differ only by id. Slot 0 now has the second, slot 1
    // is empty, and the first lies unused in the storage. Filling slot 1 must therefore pick the
    // first, as the second is already in use.
    const int first = std::exchange(m_heroine.commands[0], second);
    m_heroine.commands[1] = -1;

    StartDiraviChallenge(false);
    EXPECT_EQ(m_heroine.weapon, spare.id);
    EXPECT_EQ(m_heroine.commands[0], second);
    EXPECT_EQ(m_heroine.commands[1], first); // not the same one twice
}

// Its beginning can be read, so a save over it would not keep it.
TEST_F(DiraviChallenge, AGameThatCannotBeLoadedIsKept)
{
    const auto getSize = [this](const char* name) { return std::filesystem::file_size(m_game.GetUserFile(name)); };
    StartDiraviChallenge(true);
    // The start has saved the game. Without its last five bytes the file can no longer be loaded
    // whole, and the next start must move it to the .bak before writing a full one in its place.
    const auto cut = getSize("Save/Save-01.dat") - 5;
    std::filesystem::resize_file(m_game.GetUserFile("Save/Save-01.dat"), cut);
    StartDiraviChallenge(true);
    EXPECT_EQ(getSize("Save/Save-01.bak"), cut);
    EXPECT_NE(getSize("Save/Save-01.dat"), cut);
}

TEST_F(DiraviChallenge, WithoutItsTableSheGoesEmptyHanded)
{
    // An empty pack has no default table. The start must still run through, with no weapon given
    // and nothing in the storage.
    g_settingsPack = std::make_unique<CPack>();
    StartDiraviChallenge(true);
    EXPECT_EQ(m_heroine.weapon, -1);
    EXPECT_EQ(CountItems(), 0);
}

} // namespace
