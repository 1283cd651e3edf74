/*
 * Checks where the arrow keys lead from the story screen: to one of its bars, into a menu, or
 * nowhere. Lead presses a key, names the place by the open menu or the kind of the focused button,
 * and then closes the menus again, so that several keys can be tried in a row. A choice that
 * reports its edge in the plain directions stands in for a real one and remembers what it was
 * asked.
 */
#include "adv/menu/StoryFixture.h"
#include "state/Backlog.h"
#include "ui/widgets/HelpChip.h"

namespace
{

// Choices whose focus stands at their edge, whichever way the player goes.
class CChoiceAtEdge final : public CChoice
{
public:
    // False means there is nothing further that way. Default and the values from LeftMost up
    // succeed, which relies on the order of ChoiceMove.
    bool MoveFocus(int move) override
    {
        lastMove = move;
        return move == ChoiceMove::Default || move >= ChoiceMove::LeftMost;
    }
    bool HasFocus() const override { return true; }
    void ClearFocus() override {}

    // Tells which move was asked for last, even where the screen shows no change.
    int lastMove = -1;
};

class StoryFocus : public StoryFixture
{
protected:
    // Where a key leads, from a screen on which no button has the focus.
    static std::string Lead(const char* key)
    {
        Tap({key});
        const int kind = g_focus ? g_focus->GetKind() : -1;
        // The menus come first, since a button inside one may have the focus as well. The place is
        // put into words before CloseAll can change it.
        const std::string place = g_currentMenuType == MenuType::Backlog ? "backlog"
                                  : g_currentMenuType == MenuType::Load  ? "load menu"
                                  : !g_focus                             ? "nowhere"
                                  : g_saveBar->GetKinds().Has(kind)      ? "save bar"
                                  : g_quickBar->GetKinds().Has(kind)     ? "quick bar"
                                  : g_controlBar->GetKinds().Has(kind)   ? "control bar"
                                                                         : "another bar";
        // Read before closing, because only a screen that had a menu is set back to play.
        const bool wasMenu = g_bMenuOpen;
        CMenuManager::GetInstance().CloseAll();
        if (wasMenu)
            GetGameManager().SelectPlayState();
        Play("30 wheel 0");
        return place;
    }
};

} // namespace

TEST_F(StoryFocus, LeftAndRightNeedTheSaveBar)
{
    EXPECT_EQ(Lead("Right"), "save bar");
    EXPECT_EQ(Lead("Left"), "quick bar");
    g_settings.quickSettingsEnabled = 0;
    EXPECT_EQ(Lead("Left"), "load menu");

    // Left goes to the quick bar or the load menu, yet it needs the save bar all the same.
    g_saveBar->Release();
    EXPECT_EQ(Lead("Left"), "nowhere");
}

TEST_F(StoryFocus, TheEdgeOfAChoiceMenuLeadsOnOnlyWhereMenusAndSavingAreAllowed)
{
    auto* const choice = RegisterObject(std::make_unique<CChoiceAtEdge>());
    g_choiceMenu = choice;
    g_nWaitWord = WaitWord::Stopped;
    EXPECT_EQ(Lead("Left"), "quick bar");
    EXPECT_EQ(Lead("Right"), "save bar");
    EXPECT_EQ(Lead("Down"), "control bar");

    g_stateMap.m_mapInt[key::SaveDisabled] = 1;
    EXPECT_EQ(Lead("Left"), "nowhere");
    // The plain move was the last one, so the choice was not sent round to its other end.
    EXPECT_EQ(choice->lastMove, ChoiceMove::Left);

    g_stateMap.m_mapInt[key::SaveDisabled] = 0;
    g_stateMap.m_mapInt[key::MenuShown] = 0;
    EXPECT_EQ(Lead("Left"), "nowhere");
    EXPECT_EQ(Lead("Down"), "nowhere");
    // Where no bar may take the focus, Down starts again at the first answer.
    EXPECT_EQ(choice->lastMove, ChoiceMove::First);
}

TEST_F(StoryFocus, ChoiceButtonsLeadToTheSaveBarOnBothSides)
{
    auto* const choice = RegisterObject(std::make_unique<CChoiceAtEdge>());
    g_choiceButtons = choice;
    g_nWaitWord = WaitWord::ChoiceButtons;
    EXPECT_EQ(Lead("Left"), "save bar");
    EXPECT_EQ(Lead("Right"), "save bar");

    g_settings.saveEnabled = 0;
    EXPECT_EQ(Lead("Left"), "nowhere");
    // With saving off the keys go round inside the choice: Left comes in at the right end, Right
    // at the left end.
    EXPECT_EQ(choice->lastMove, ChoiceMove::RightMost);
    EXPECT_EQ(Lead("Right"), "nowhere");
    EXPECT_EQ(choice->lastMove, ChoiceMove::LeftMost);
}

// In auto mode it does so even where the script has hidden the menus; the wheel does not.
TEST_F(StoryFocus, UpOpensTheBacklog)
{
    EXPECT_EQ(Lead("Up"), "nowhere"); // it is empty
    AddBacklogEntry(-1, -1, {}, "灯り");
    EXPECT_EQ(Lead("Up"), "backlog");
    g_stateMap.m_mapInt[key::MenuShown] = 0;
    EXPECT_EQ(Lead("Up"), "nowhere");

    g_bAutoMode = true;
    g_nControllerState = ControllerState::Auto;
    Play("0 wheel 1");
    EXPECT_FALSE(g_bMenuOpen);
    EXPECT_EQ(Lead("Up"), "backlog");
}

TEST_F(StoryFocus, HelpStandsBelowWhereThereIsRoomAndNeverOnItsButton)
{
    CObject tab;
    tab.m_nWidth = 80;
    tab.m_nHeight = 36;
    tab.SetPos(100, 100);
    // The button ends at 100 + 36 = 136, and the chip follows 8 below it.
    EXPECT_EQ(CHelpChip("灯り", &tab, ChipPlace::Below).GetY(), 144);
    tab.SetPos(100, 670);
    const CHelpChip chip("灯り", &tab, ChipPlace::Below);
    // Below the button it would begin at 670 + 36 + 8 = 714, with hardly anything left of the 720,
    // so it ends 8 above instead.
    EXPECT_EQ(chip.GetY() + chip.m_nHeight, 662);
}
