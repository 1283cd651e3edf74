/*
 * Drives the location map by mouse and keys and checks what the party and the script receive. Four
 * locations are opened for each test, and the map starts on the one where the party is. A choice
 * is stored at once, but the script runs on only after the fade. The party menu can lie over the
 * map, which has to come back as it was.
 */
#include "menu/camp/LocationSelectMenu.h"

#include "menu/camp/CampFixture.h"
#include "menu/camp/LocationStates.h"

namespace
{

class LocationSelectTest : public CampFixture
{
protected:
    LocationSelectTest()
    {
        for (const int location : {0, 2, 4, 20}) // the last has no row
            SetLocationBits(location, LocationBit::Open);
    }

    static int GetSelected() { return Get<CLocationSelectMenu>(MenuType::Location).GetSelected(); }
};

TEST_F(LocationSelectTest, TheChoiceGoesToTheScriptWhenTheMapHasFaded)
{
    m_party.location = 4;
    Open(MenuType::Location);
    EXPECT_EQ(GetSelected(), 4);
    Play("0 click <330 280>"); // closed
    EXPECT_EQ(g_currentMenuType, MenuType::Location);
    Play("0 click <980 250>");
    EXPECT_EQ(g_mainScript->m_nRegisterA, 2);
    EXPECT_EQ(m_party.location, 2);
    EXPECT_EQ(GetLocationState(2), LocationBit::Open | LocationBit::Visited);
    // Register, location and visited mark are set by the click itself. The script still waits, as
    // the map has yet to fade; 30 frames are enough for that.
    EXPECT_EQ(g_nWaitWord, WaitWord::Stopped);
    RunFrames(30);
    EXPECT_EQ(g_nWaitWord, WaitWord::Run);
    EXPECT_FALSE(m_party.isLocationSelectOpen);
}

TEST_F(LocationSelectTest, ItTakesNoInputUnderOtherMenus)
{
    Open(MenuType::Location);
    // Holding the object lets the later comparison tell a map that stayed from one built anew.
    const CObjectPointer map = GetMenuObject(MenuType::Location);
    Play("0 tap Escape; +20 click <820 560>");
    EXPECT_EQ(g_currentMenuType, MenuType::Party);
    EXPECT_LT(map->m_nPriority, DrawPriority::MenuBackground);
    // The same spot as the click that was ignored, one pixel lower so that the pointer really
    // moves. Now it selects location 4.
    Play("0 tap Escape; +20 move <820 561>");
    EXPECT_EQ(GetMenuObject(MenuType::Location), map);
    EXPECT_EQ(GetSelected(), 4);
}

TEST_F(LocationSelectTest, TheKeysGoOnWhereTheyWereBeforeAnotherMenu)
{
    m_party.location = 0; // the first button
    Open(MenuType::Location);
    Play("0 tap Right; +20 wheel 0");
    const int selected = GetSelected();
    ASSERT_GT(selected, 0);
    // The first Escape opens the party menu, the second returns to the map. The party is still at
    // 0, so falling back to its location would show.
    Play("0 tap Escape; +20 tap Escape; +20 wheel 0");
    ASSERT_EQ(g_currentMenuType, MenuType::Location);
    EXPECT_EQ(GetSelected(), selected);
    Play("0 tap Enter; +2 wheel 0");
    EXPECT_EQ(m_party.location, selected);
}

TEST_F(LocationSelectTest, TheLevelFigureFollowsTheDifficulty)
{
    // Difficulties 0 and 2 show 20 less than 3, from the same entry. If levels[3] were 50, they
    // would show 33 and difficulty 3 would show 53; difficulty 4 uses levels[4].
    const auto& levels = g_gameTables.locations.Find(4)->levels;
    for (const auto& [difficulty, figure] :
         {std::pair{0, levels[3] - 17}, {2, levels[3] - 17}, {3, levels[3] + 3}, {4, levels[4] + 3}})
    {
        SetGameLevel(difficulty);
        EXPECT_EQ(GetLocationLevelFigure(4), figure);
    }
    EXPECT_FALSE(GetLocationLevelFigure(3));
    // Location 3 has no figure until this entry of the sequence list is set.
    m_party.sequenceList[1] = 85;
    EXPECT_TRUE(GetLocationLevelFigure(3));
}

} // namespace
