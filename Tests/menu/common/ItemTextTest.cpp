/*
 * Checks the texts built for items: effect descriptions with tags, record and icon sheet names,
 * names of equipped items and full heroine names. The functions read global tables, game mode and
 * party, so the tests alter those globals, including rows that are otherwise const, and compare
 * the returned strings.
 */
#include "menu/common/ItemText.h"

#include "GameFixture.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemCreation.h"
#include "game/party/ItemStorage.h"
#include "state/ControllerState.h"
#include "state/SampleGame.h"

namespace
{

class ItemTextTest : public GameFixture
{
protected:
    // As the text of effect 0.
    static std::string Describe(const std::string& text, int first, int second)
    {
        // The text is looked up by effect id, so row 0 itself is overwritten before the call that
        // names id 0.
        const_cast<SkillDetailRow*>(g_gameTables.skills.Find(0))->text = text;
        return BuildItemParameterText({.id = 0, .points = 0, .level = first, .parameter = second});
    }

    SampleGame m_game;
};

TEST_F(ItemTextTest, TagsTakeTheValuesOfTheEffect)
{
    // A plain tag drops the sign, so -15 gives 15. With L, level 1 gives nothing and 3 gives
    // "Level.3"; S and M turn the number into a name, or into nothing for 7. A repeated tag is
    // replaced once, and tags with an unknown letter or no closing bracket stay as they are.
    const struct
    {
        const char* text;
        int first;
        int second;
        const char* expected;
    } cases[] = {
        {"[param1]下がる", -15, 0, "15下がる"},
        {"早足[param1:L]", 1, 0, "早足"},
        {"早足[param1:L]", 3, 0, "早足Level.3"},
        {"[param2:S]+[param1]", 4, 2, "腕力+4"},
        {"[param2:M]", 0, 6, "スタミナド"},
        {"[param2:S]!", 0, 7, "!"},
        {"[param1] [param1] [param2]", 1, 2, "1 [param1] 2"},
        {"[param1:X]", 1, 0, "[param1:X]"},
        {"cut [param1:L", 5, 0, "cut [param1:L"},
        {"cut [param1", 5, 0, "cut [param1"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Describe(test.text, test.first, test.second), test.expected);
    // Ids without a row, below or above the table, give an empty text.
    EXPECT_EQ(BuildItemParameterText({-1, 0, 0, 0}), "");
    EXPECT_EQ(BuildItemParameterText({99999, 0, 0, 0}), "");
}

TEST_F(ItemTextTest, WeaponsOfTheChallengeHaveNamesAndIconsOfTheirOwn)
{
    EXPECT_EQ(GetItemRecord(ItemKind::Weapon, 1), g_gameTables.weapons.Find(1)->name);
    g_gameMode = GameMode::Diravi;
    EXPECT_EQ(GetItemRecord(ItemKind::Weapon, 1), g_gameTables.diraviWeapons.Find(1)->name);
    EXPECT_EQ(GetItemIconSheetName(ItemKind::Weapon), "DiraviWeaponIcon.spm");
    EXPECT_EQ(GetItemIconSheetName(5), "");
    EXPECT_EQ(GetItemRecord(ItemKind::Command, -1), "");
}

TEST_F(ItemTextTest, AnEmptySlotIsNotTheFirstRow)
{
    CBattleCommon::g_battleStatus.Initialize(true);
    const CostumeItem costume = CreateCostumeItem(2, 1, false);
    GetItemStorage().AddCostume(costume);
    // The index of GetEquippedItemName is one ahead of the costume slot: slot 1 is read as 2, and
    // the empty slot 0 as 1, which must give dashes and not the name of row 0.
    CBattleCommon::g_battleStatus.heroines[3].costumes[1] = costume.id;
    EXPECT_EQ(GetEquippedItemName(3, 0), "---");
    EXPECT_EQ(GetEquippedItemName(3, 1), "---");
    EXPECT_EQ(GetEquippedItemName(3, 2), g_gameTables.costumes.Find(2)->name);
}

TEST_F(ItemTextTest, WhoIsNamedAnewLosesHerFamilyName)
{
    std::string& name = const_cast<CharStatusRow*>(g_gameTables.charStatus.Find(0))->name;
    EXPECT_EQ(GetFullHeroineName(0), "月見 " + name);
    // The family name is put before the table's first name, but not before the changed one.
    name = "マイラ";
    EXPECT_EQ(GetFullHeroineName(0), "マイラ");
    EXPECT_EQ(GetFullHeroineName(-1), "");
}

} // namespace
