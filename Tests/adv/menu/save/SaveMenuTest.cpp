/*
 * Opens the save and load menus over real slot files in the sample game's folder and checks rows,
 * focus, questions, comments and protection. A test usually saves some slots, opens a menu, lets
 * it slide in and presses rows by their place on the page; the slot behind a row depends on
 * savePageTop. Press stops at the question and takes it back, so nothing is saved, loaded or
 * deleted by it. Tests that need the effect call the slot functions themselves and read the files
 * or the configuration again.
 */
#include "adv/menu/save/SaveMenu.h"

#include "adv/menu/StoryFixture.h"
#include "adv/menu/save/SaveInfo.h"
#include "adv/menu/save/SaveMenuActions.h"
#include "adv/menu/save/SaveMenuManager.h"
#include "adv/menu/save/SlotContents.h"
#include "base/Format.h"
#include "game/save/ConfigFile.h"
#include "game/save/SaveEditBox.h"
#include "game/save/SaveSlots.h"
#include "ui/ObjectSlots.h"
#include "ui/text/String.h"
#include "ui/widgets/ScrollBar.h"

namespace
{

namespace fs = std::filesystem;

class SaveMenu : public StoryFixture
{
protected:
    SaveMenu()
    {
        g_menuMakers = {CSaveMenuManager::GetMaker(MenuType::Save), CSaveMenuManager::GetMaker(MenuType::Load)};
        // Lets a saved slot refresh its row in the menu; the destructor puts an empty function
        // back.
        g_onSlotChanged = RefreshSaveSlot;
    }

    ~SaveMenu() override
    {
        g_onSlotChanged = [](int) {};
    }

    static void Save(int slot, const std::string& message)
    {
        // The message on the screen becomes the comment of the slot.
        g_stateMap.m_mapString[key::Message] = message;
        ASSERT_TRUE(GetGameManager().SaveSlot(slot));
    }

    static void Open(int type, int flag = -1)
    {
        CMenuManager::GetInstance().OpenMenu(type, flag);
        // Lets the rows finish sliding in; before that the menu takes no input.
        Play("", 40);
    }

    // The question that a press on a slot leads to; it is taken back.
    static int Press(int pagePosition)
    {
        GetSystemCommand().ExecuteAction(SystemButton::FirstSaveSlot + pagePosition);
        // An action that asks nothing opens no window, and the state is then left alone.
        if (g_checkWindow)
        {
            g_checkWindow->Release();
            g_nControllerState = ControllerState::Menu;
        }
        // Reads and clears in one go, so that a press without a question returns None and not the
        // answer of the press before.
        return std::exchange(g_pendingConfirmation, PendingConfirmation::None);
    }

    static std::string GetComment(int pagePosition)
    {
        const SlotContents& contents = FindSaveMenu(pagePosition)->GetContents();
        return contents.HasData() ? contents.GetComment(100) : contents.GetEmptyText();
    }

    static std::vector<std::string> GetChipTexts()
    {
        std::vector<std::string> texts;
        for (const CObjectPointer& text : g_saveInfoChip->GetChildren())
            if (text)
                texts.push_back(static_cast<CString&>(*text).GetLayout().GetText());
        return texts;
    }

    fs::path GetFile(int slot) const { return m_game.GetUserFile(Format("Save/Save%03d.dat", slot)); }
};

} // namespace

TEST_F(SaveMenu, RowsSlideOutOneAfterTheOtherAndBack)
{
    // The rows start one after the other from the right edge at 1280: after 13 frames row 7 has
    // not moved yet, one frame later it has.
    g_settings.menuSpeed = 0;
    CMenuManager::GetInstance().OpenMenu(MenuType::Save);
    RunFrames(13);
    EXPECT_LT(FindSaveMenu(0)->GetX(), 1280);
    EXPECT_EQ(FindSaveMenu(7)->GetX(), 1280);
    RunFrames(1);
    EXPECT_LT(FindSaveMenu(7)->GetX(), 1280);
    // Row 11 is still on its way, so Escape is ignored and the menu goes on opening.
    Play("0 tap Escape", 4); // too early
    EXPECT_EQ(g_nControllerState, ControllerState::MenuOpening);

    Play("", 60);
    EXPECT_EQ(FindSaveMenu(11)->GetX(), 0);
    Play("0 tap Escape", 40);
    EXPECT_EQ(FindSaveMenu(11)->GetX(), 1280);
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
}

TEST_F(SaveMenu, ScrollingReadsOnlyTheSlotsThatComeOntoThePage)
{
    for (const int slot : {0, 1, 12})
        Save(slot, std::to_string(slot));
    Open(MenuType::Load);
    // The file goes away after the menu has read it. Slot 1 must keep its comment while it moves
    // between rows, which shows that it is not read again.
    fs::remove(GetFile(1));
    GetSystemCommand().ScrollDown(false);
    EXPECT_EQ(GetComment(0), "1");
    EXPECT_EQ(GetComment(11), "12");
    GetSystemCommand().ScrollUp(false);
    EXPECT_EQ(GetComment(0), "0");
    EXPECT_EQ(GetComment(1), "1");
    EXPECT_EQ(GetComment(2), "<<　ＮＯ　ＤＡＴＡ　>>");

    // A page has twelve rows and the second tab begins at slot 24.
    GetSystemCommand().ExecuteAction(SystemButton::FirstSaveTab + 1);
    EXPECT_EQ(FindSaveMenu(0)->GetSlot(), 24);
    EXPECT_EQ(g_scrollBar->GetPosition(), 24);
}

// The same button has the focus before and after.
TEST_F(SaveMenu, PagingGivesTheFocusAnew)
{
    Open(MenuType::Save);
    Tap({"Right"}); // to the last row
    // The pointer empties when its object is gone, so it tells a new chip from one that was merely
    // kept.
    const CObjectPointer chip = g_saveInfoChip;
    Play("0 tap Right", 30);
    EXPECT_EQ(g_settings.savePageTop, 12);
    EXPECT_EQ(GetFocus(), SystemButton::FirstSaveSlot + 11);
    EXPECT_TRUE(g_saveInfoChip && !chip);

    Tap({"Tab"});
    EXPECT_EQ(GetFocus(), SystemButton::FirstSaveTab);
}

TEST_F(SaveMenu, APressDoesWhatTheModeAndTheSlotAllow)
{
    // Filled, protected, empty, damaged.
    for (const int slot : {0, 1, 3})
        Save(slot, "灯り");
    g_settings.slotProtected[1] = 1;
    // Cut to 20 bytes the file is still there but can't be read as a save.
    fs::resize_file(GetFile(3), 20);
    RefreshSaveSlots();
    EXPECT_EQ(GetComment(3), "<<　データ異常　>>");

    using namespace PendingConfirmation;
    // The braces make the presses run from left to right. Moving depends on this, as its first
    // press chooses the source.
    const auto pressAll = [] { return std::vector{Press(0), Press(1), Press(2), Press(3)}; };
    Open(MenuType::Save);
    EXPECT_THAT(pressAll(), testing::ElementsAre(SaveFromMenu, None, SaveFromMenu, SaveFromMenu));
    CMenuManager::GetInstance().SwitchMenu(MenuType::Load, -1);
    Play("", 40);
    EXPECT_THAT(pressAll(), testing::ElementsAre(LoadFromMenu, LoadFromMenu, None, None));
    GetSystemCommand().ExecuteAction(SystemButton::DeleteSaves);
    EXPECT_THAT(pressAll(),
                testing::ElementsAre(PendingConfirmation::DeleteSlot, None, None, PendingConfirmation::DeleteSlot));
    GetSystemCommand().ExecuteAction(SystemButton::MoveSaves);
    // Row 0 becomes the source and asks nothing, the protected row 1 is refused, and 2 and 3 offer
    // the exchange. Empty and damaged slots can be a target.
    EXPECT_THAT(pressAll(), testing::ElementsAre(None, None, PendingConfirmation::ExchangeSlots,
                                                 PendingConfirmation::ExchangeSlots));
    EXPECT_EQ(g_slotChoice.moveSource, 0);
    // The source is no target for itself.
    EXPECT_EQ(Press(0), None);

    CMenuManager::GetInstance().CloseAll();
    EXPECT_EQ(g_saveMenuMode, SaveMenuMode::Normal);
}

// Wherever the load menu was left.
TEST_F(SaveMenu, SavingBeginsWithThePlayersOwnSlots)
{
    struct Case
    {
        int left;
        int saving;
    };
    // A top of 99 or more sends saving back to slot 0, while 98 and below stay where they are.
    for (const auto& [left, saving] : {Case{99, 0}, Case{107, 0}, Case{98, 98}, Case{30, 30}})
    {
        g_settings.savePageTop = left;
        Open(MenuType::Load);
        EXPECT_EQ(FindSaveMenu(0)->GetSlot(), left);
        CMenuManager::GetInstance().SwitchMenu(MenuType::Save, -1);
        Play("", 40);
        EXPECT_EQ(FindSaveMenu(0)->GetSlot(), saving);
        EXPECT_EQ(g_scrollBar->GetPosition(), saving);
        CMenuManager::GetInstance().CloseAll();
        // Each round needs a closed menu and the state of play before it can open the load menu
        // again.
        g_nControllerState = ControllerState::Play;
    }

    Save(0, "灯り");
    // Moves the rows to slot 99 behind the menu's back. Opening for saving has to read slot 0 anew
    // instead of showing what the rows last held.
    g_settings.savePageTop = 99;
    g_saveMenuManager->Refresh();
    EXPECT_EQ(GetComment(0), "<<　ＮＯ　ＤＡＴＡ　>>");
    Open(MenuType::Save);
    EXPECT_EQ(GetComment(0), "灯り");
    EXPECT_EQ(Press(0), PendingConfirmation::SaveFromMenu);
}

TEST_F(SaveMenu, WhatBecomesOfASlotOutlivesAKill)
{
    // Loading the configuration again in the middle of the test does what a restart after a kill
    // would do: only what has reached the file is left.
    LoadConfigFile();
    for (const int slot : {0, 1})
        Save(slot, "灯り");
    GetSystemCommand().OnSubAction(SystemButton::FirstSaveSlot);
    ASSERT_TRUE(LoadConfigFile());
    EXPECT_TRUE(IsSlotProtected(0));

    // Protection goes with the contents from slot 0 to slot 5 and ends when they are deleted.
    ASSERT_TRUE(ExchangeSlots(0, 5));
    ASSERT_TRUE(LoadConfigFile());
    EXPECT_FALSE(IsSlotProtected(0));
    EXPECT_TRUE(IsSlotProtected(5));

    ASSERT_TRUE(DeleteSlot(5));
    ASSERT_TRUE(LoadConfigFile());
    EXPECT_FALSE(IsSlotProtected(5));
}

// Behind the slots' own words the settings hold other things.
TEST_F(SaveMenu, TheGamesOwnSlotsStayProtected)
{
    // The two rows stand for slots 118 and 119.
    g_settings.savePageTop = 118;
    g_settings.useDirect3D = 0;
    const Settings before = g_settings;
    for (const int position : {0, 1})
    {
        GetSystemCommand().OnSubAction(SystemButton::FirstSaveSlot + position);
        EXPECT_EQ(Press(position), PendingConfirmation::None);
    }
    // Compares the settings byte by byte, so a protection mark written past its own words shows up
    // whichever setting it hits.
    EXPECT_EQ(std::memcmp(&before, &g_settings, sizeof before), 0);
}

TEST_F(SaveMenu, ACommentKeepsItsAtSigns)
{
    // The voice name and the line break go, @r keeps 灯台 and drops its reading, and the pair at the
    // end stays doubled, as a written at sign is stored.
    Save(0, "@vSoriha_001ファイト@n@r灯台@とうだい@@@");
    EXPECT_EQ(GetComment(0), "ファイト灯台@@"); // the second byte of ァ is no sign
    Open(MenuType::Save);
    GetSystemCommand().ExecuteAction(SystemButton::CommentSaves);
    const auto edit = [](const std::string& typed) {
        Press(0);
        ASSERT_TRUE(g_saveEditBox);
        // The box opens with the present comment; End makes sure that the typed text is added
        // behind it.
        g_saveEditBox->OnKeyDown(host::key::End);
        g_saveEditBox->OnText(typed);
        g_saveEditBox->OnKeyDown(host::key::Enter);
    };
    edit("ァ@n");
    // A typed at sign is doubled, so that @n stays text and does not become a line break.
    EXPECT_EQ(GetComment(0), "ファイト灯台@@ァ@@n");

    // An hour back is far enough to notice a write. Confirming an unchanged comment must leave the
    // file alone.
    const auto old = fs::last_write_time(GetFile(0)) - std::chrono::hours(1);
    fs::last_write_time(GetFile(0), old);
    edit("");
    EXPECT_EQ(fs::last_write_time(GetFile(0)), old);

    // A folder with something in it takes the name of the temporary file, so the write fails and
    // the old comment must survive.
    fs::create_directories(m_game.GetUserFile("Save/Save.tmp/in the way"));
    edit("だめ");
    EXPECT_EQ(GetComment(0), "ファイト灯台@@ァ@@n");
}

// The pad has no key to write with, but it can get there.
TEST_F(SaveMenu, ACommentIsLeftWithThePadsCancelButton)
{
    Save(0, "灯台");
    Open(MenuType::Save);
    GetSystemCommand().ExecuteAction(SystemButton::CommentSaves);
    Press(0);
    // Button 0 leaves the box open; button 1 closes it.
    Play("0 pad 0 press 0; 2 pad 0 release 0");
    EXPECT_TRUE(g_saveEditBox);
    Play("0 pad 0 press 1; 2 pad 0 release 1");
    EXPECT_FALSE(g_saveEditBox);
    EXPECT_EQ(g_currentMenuType, MenuType::Save); // it does nothing else
}

TEST_F(SaveMenu, TheChipTellsOfTheSlot)
{
    // Slot 1 is saved with no event, and its chip shows a dash in the first place.
    g_stateMap.m_mapInt[key::EventNumber] = -1;
    Save(1, "灯り");
    Tap({"Right", "Down"}); // onto the save bar, and from its arrow to the first slot
    ASSERT_EQ(GetFocus(), SystemButton::FirstSaveSlot);
    EXPECT_THAT(GetChipTexts(),
                testing::ElementsAre(testing::EndsWith("Ｃボタンでデータ保護"), "@c<<　ＮＯ　ＤＡＴＡ　>>"));
    // The right edge of the chip is at 1240.
    EXPECT_EQ(g_saveInfoChip->GetX() + g_saveInfoChip->m_nWidth, 1280 - 32 - 8);
    Tap({"C"});
    EXPECT_THAT(GetChipTexts()[0], testing::EndsWith("Ｃボタンでデータ保護解除"));
    Tap({"Down"});
    EXPECT_THAT(GetChipTexts(), testing::ElementsAre("－", "灯り", testing::StartsWith("@c2")));
}

TEST_F(SaveMenu, TheScriptLearnsWhetherThePlayerHasSaved)
{
    // The menu was opened with flag 7, which a save sets to 1. After closing it the flag is no
    // longer tied to saving.
    Open(MenuType::Save, 7);
    Save(0, "灯り");
    EXPECT_EQ(GetScriptFlag(7), 1);
    SetScriptFlag(7, 0);
    CMenuManager::GetInstance().CloseAll();
    Save(0, "灯り");
    EXPECT_EQ(GetScriptFlag(7), 0);
}
