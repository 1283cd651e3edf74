/*
 * Calls the commands of the camp and the party and reads the result from the party status, the
 * state map, the item storage or a second command. The fixture adds the commands if they are not
 * bound yet and starts with a new script and a new party, since both are global. The steps of a
 * test depend on their order, above all where heroines come and go.
 */
#include "command/CampCommands.h"

#include "GameFixture.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CallCommand.h"
#include "engine/script/CommandList.h"
#include "engine/script/CommandTable.h"
#include "game/SmallTables.h"
#include "game/party/BattleStatus.h"
#include "game/party/ItemStorage.h"
#include "menu/camp/LocationStates.h"
#include "menu/common/HelpInfoWindow.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

namespace
{

class CampCommandsTest : public GameFixture
{
protected:
    CampCommandsTest()
    {
        if (!FindCommand(443))
            AddCampCommands();
        if (!FindCommand(462))
            AddPartyCommands();
        g_mainScript = std::make_unique<CScript>();
        m_party.Initialize(true);
    }

    BATTLESTATUS& m_party = CBattleCommon::g_battleStatus;
};

TEST_F(CampCommandsTest, RolesPassOnAsHeroinesComeAndGo)
{
    // Heroine 0 begins alone. 7 joins without becoming partner, 3 does, and 5 has to stand behind
    // her. When 0 leaves, 3 leads and 5 moves up. 4 is no partner for 3, and -1 removes nobody.
    // Once 3 has left as well, the lead falls back to 0, with 4 beside her.
    const struct
    {
        const char* command;
        int heroine;
        std::pair<int, int> roles;
    } steps[] = {
        {"PartyJoin", 7, {0, -1}},  {"PartyJoin", 3, {0, 3}},  {"PartyJoin", 5, {0, 3}},    {"PartyLeave", 0, {3, 5}},
        {"PartyLeave", 5, {3, -1}}, {"PartyJoin", 4, {3, -1}}, {"PartyLeave", -1, {3, -1}}, {"PartyLeave", 3, {0, 4}},
    };
    for (const auto& step : steps)
    {
        Call(step.command, {step.heroine});
        EXPECT_EQ(std::pair(m_party.leader, m_party.partner), step.roles) << step.command << step.heroine;
    }
}

TEST_F(CampCommandsTest, ChapterComesBackAndPanelsAreSwitched)
{
    Call("SetChapterNo", {7});
    EXPECT_EQ(Call("GetChapterNo"), 7);
    Call("HidePanel");
    EXPECT_EQ(g_stateMap.GetInt(key::PanelsHidden), 1);
    Call("ShowPanel");
    EXPECT_EQ(g_stateMap.GetInt(key::PanelsHidden), 0);
}

TEST_F(CampCommandsTest, BasesKeepTheirBitsApart)
{
    Call("SetBaseFlags", {10, 6});
    Call("SetBaseMainFlag", {10});
    Call("ClearBaseFlags", {10, 2});
    // The flags 6 and the main flag 0x80 make 0x86, and clearing 2 leaves 0x84. The main flag then
    // goes without touching the 4.
    EXPECT_EQ(GetLocationState(10), 0x84);
    Call("ClearBaseMainFlag", {10});
    EXPECT_EQ(GetLocationState(10), 4);
    // 9999 is the last base. Setting the flag of a base outside the range does nothing, and asking
    // for it gives 0.
    for (const int base : {-1, 9999, 10000})
    {
        Call("SetBaseMainFlag", {base});
        EXPECT_EQ(Call("GetBaseMainFlag", {base}), base == 9999);
    }
}

TEST_F(CampCommandsTest, AReplayKeepsTheFactsAndShowsNothing)
{
    g_bStateReplay = true;
    Call("ShowHelpInfoWindow", {33});
    Call("ShowCheckWindow", {std::string("?")});
    // The windows stay shut during the replay, but the five calls are counted, so the bonus of
    // heroine 2 is ready.
    for (int i = 0; i < 5; ++i)
        Call("ShowTensionUpWindow", {2});
    EXPECT_EQ(Call("IsHeroineBonusReady", {2}), 1);
    g_bStateReplay = false;
    // Page 33 counts as seen since the replay and does not open again. Page 34 is new, so it opens
    // and the script waits for it.
    Call("ShowHelpInfoWindow", {33});
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    Call("ShowHelpInfoWindow", {34});
    EXPECT_TRUE(g_helpWindow);
    EXPECT_EQ(g_nWaitWord, WaitWord::Show);
}

TEST_F(CampCommandsTest, ItemsGoToTheirOwners)
{
    small::LoadTables();
    // The plus turns the enumerator into a plain int, which a script value can be made from.
    Call("AddWeaponItem", {+small::Hammer, 7, 1});
    Call("AddCommandItem", {+small::Slash, 1, 0});
    Call("AddCostumeItem", {+small::Hat, 1, 0});
    // There is no row 99 in the tables, so these three calls must leave the counts below as they
    // are.
    for (const char* command : {"AddWeaponItem", "AddCommandItem", "AddCostumeItem"})
        Call(command, {99, 1, 0});
    const ITEMSTORAGE& items = GetItemStorage();
    EXPECT_EQ(items.GetWeapon(1, 0).level, 7);
    EXPECT_TRUE(items.HasNewWeaponOf(1));
    EXPECT_EQ(items.GetCommand(0, 0).row, small::Slash);
    // The last argument marks an item as new: 1 for the weapon, 0 for the command.
    EXPECT_FALSE(items.HasNewCommand());
    EXPECT_EQ(items.GetWeaponCount(0) + items.GetSharedCommandCount(), 0);
    EXPECT_EQ(items.GetCostumeCount(), 1);
}

TEST_F(CampCommandsTest, MoneyDoesNotWrap)
{
    Call("AddEnigmatite", {5});
    // 5 more than the largest int would wrap to a negative number. The sum stops at 999999999
    // instead.
    Call("AddEnigmatite", {0x7FFFFFFF});
    EXPECT_EQ(Call("GetEnigmatite"), 999999999);
    // 999999999 - 2147483647 is -1147483648, which is cut off at the lower limit. Debts are
    // allowed down to there.
    Call("SubEnigmatite", {0x7FFFFFFF});
    EXPECT_EQ(Call("GetEnigmatite"), -999999999);
}

} // namespace
