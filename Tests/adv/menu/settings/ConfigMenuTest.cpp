/*
 * Opens the settings menu over a sample game and checks that its entries change the right words,
 * can be reached and seen, and show texts that follow the settings. Most tests press a button by
 * its number or click where it stands, and then compare g_settings or the persistent tables with a
 * copy taken before. The menu is already open when a test begins, so a test that changes the
 * system data or the mascot slots has to create the mascots again or let a frame pass. The last
 * tests follow the mascots from the menu onto the message window.
 */
#include "adv/menu/settings/ConfigMenu.h"

#include "adv/menu/FontDialog.h"
#include "adv/menu/StoryFixture.h"
#include "adv/menu/settings/ConfigString.h"
#include "adv/menu/settings/SettingsActions.h"
#include "adv/scene/Mascot.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageWindow.h"
#include "engine/graphics/DIBDraw.h"
#include "host/window/Input.h"
#include "state/DataTables.h"
#include "state/PersistentTables.h"
#include "ui/widgets/ScrollBar.h"

#include <gtest/gtest.h>

#include <set>

namespace
{

class ConfigMenu : public StoryFixture
{
protected:
    ConfigMenu()
    {
        // The sprites have to be in the folder before CreateMascots, which comes further down,
        // looks for them.
        for (const char* name : {"MascotGull", "MascotCat", "MascotPebble"})
            WriteSprite(name);
        g_contentPack->Reset();
        g_contentPack->OpenFolder(m_game.folder / "");
        g_persistentTables.Reset();
        g_menuMakers = {CConfigMenu::GetMaker()};
        CreateMascots();
        CMenuManager::GetInstance().OpenMenu(MenuType::Settings);
        // Lets the opening pass, so that a test starts with a menu that takes input.
        Play("20 wheel 0");
    }

    static std::vector<CButton*> GetEntries()
    {
        std::vector<CButton*> entries;
        // The list has empty places, and it also holds buttons that are not of a kind belonging to
        // the settings menu.
        for (CButton* button : g_buttonList)
            if (button && FindMenuRow(MenuType::Settings)->kinds.Has(button->GetKind()))
                entries.push_back(button);
        return entries;
    }

    static void Press(int id) { GetSystemCommand().ExecuteAction(id); }
    static std::string GetText(int entry) { return FindConfigMenu()->FindEntry(entry)->GetText(); }

    // The leading space lets it follow directly on a command such as click.
    static std::string At(int x, int y) { return " <" + std::to_string(x) + " " + std::to_string(y) + ">"; }

    static void ScrollTo(const CButton& button)
    {
        // Brings the button to a height of about 300: at position 100 a button at 700 asks for
        // 500. The bar may hold another position than the one asked for, so the setting takes it
        // from there.
        g_scrollBar->SetPosition(g_scrollBar->GetPosition() + button.GetY() - 300);
        g_settings.settingsMenuScroll = g_scrollBar->GetPosition();
        FindConfigMenu()->Refresh();
    }

    static std::vector<int> GetChangedWords(const Settings& before)
    {
        std::vector<int> words;
        // Looks at the settings word by word, so that a setting changed by mistake is found as
        // well as the intended one.
        for (int word = 0; word < Settings::kWordCount; ++word)
            if (before.Word(word) != g_settings.Word(word))
                words.push_back(word);
        return words;
    }

    // As many slots as there are mascots at the moment, not the full length of the setting.
    static std::vector<int> GetSlots() { return {g_settings.mascots, g_settings.mascots + g_mascots.size()}; }

    static void ShowMessageWindow()
    {
        // Leaves the menu first, since mascots are dragged on the message window and not in the
        // settings.
        CMenuManager::GetInstance().GoBack();
        CreateMessageWindow(0);
        Play("30 wheel 0");
    }
};

// A script can open it while it is open.
TEST_F(ConfigMenu, ASecondOneLetsTheFirstGo)
{
    // The pointer empties when the first menu is destroyed, while the second must be there under
    // the same type.
    const CObjectPointer first = GetMenuObject(MenuType::Settings);
    CMenuManager::GetInstance().OpenMenu(MenuType::Settings);
    Play("40 wheel 0");
    EXPECT_FALSE(first);
    EXPECT_TRUE(GetMenuObject(MenuType::Settings));
}

TEST_F(ConfigMenu, EachPlainEntryChangesItsOwnSettingAndNoOther)
{
    std::set<int> edited;
    for (CButton* button : GetEntries())
    {
        const int id = button->m_nId;
        const ButtonRow& row = GetButtonRow(id);
        // Entries without a setting of their own are left out, and so are window modes and sizes,
        // which have tests of their own.
        if (row.setting < 0 || (id >= SystemButton::FirstWindowMode && id <= SystemButton::LastWindowSize))
            continue;
        SCOPED_TRACE(id);
        // Starts from a value that the click can't leave in place: a choice of value 0 starts at
        // 1, everything else at 0.
        const bool isSwitch = row.kind == ButtonKind::SettingSwitch;
        *g_settings.FindWord(row.setting) = !isSwitch && row.value == 0;
        ScrollTo(*button);
        const Settings before = g_settings;
        // A slider is clicked at its very right end, which is its highest value; other buttons 8
        // inside their edge.
        Play("0 click" + At(button->GetX() + button->m_nWidth - (button->IsSlider() ? 0 : 8), button->GetY() + 14), 3);
        EXPECT_EQ(GetChangedWords(before), std::vector{row.setting});
        EXPECT_EQ(g_settings.Word(row.setting), row.value);
        // The check works on a copy, as at a start of the game, and must not correct the value
        // that was just chosen.
        Settings checked = g_settings;
        CheckSettings(checked);
        EXPECT_EQ(checked.Word(row.setting), row.value) << "the next start would not keep it";
        EXPECT_FALSE(row.help.empty());
        edited.insert(row.setting);
    }

    // Both ends of a range count: 489 to 504 are sixteen words. With 423 this makes 84, and a new
    // plain entry has to be added here.
    std::set<int> expected{423};
    for (const auto& [first, last] : {std::pair{489, 504}, {506, 513}, {515, 529}, {533, 549}, {558, 578}, {597, 602}})
        for (int word = first; word <= last; ++word)
            expected.insert(word);
    EXPECT_EQ(edited, expected);
}

TEST_F(ConfigMenu, DownAndRightReachEveryEntryAndKeepItInView)
{
    std::set<int> reached;
    const auto tap = [&](const std::string& key) {
        Play("0 tap " + key, 3);
        EXPECT_TRUE(FindConfigMenu()->GetClipRect().Contains(g_focus->GetX(), g_focus->GetY()));
        // A row is 28 high, so its top and its last line both have to lie inside the visible part.
        EXPECT_TRUE(FindConfigMenu()->GetClipRect().Contains(g_focus->GetX(), g_focus->GetY() + 27));
    };
    do
    {
        // Right goes on until it comes to an entry already seen, then Down changes the row. The
        // walk ends when Down itself leads to a known entry, which is back at the top.
        while (reached.insert(GetFocus()).second)
            tap("Right");
        tap("Down");
    } while (!reached.contains(GetFocus()));
    EXPECT_EQ(g_scrollBar->GetPosition(), 0);
    EXPECT_EQ(reached.size(), GetEntries().size());
}

TEST_F(ConfigMenu, APadGoesToATabAndMovesASlider)
{
    // The hat gives its direction in hundredths of a degree: 9000 is right, 27000 left and -1 the
    // middle. It has to return to the middle between two steps to count twice.
    Play("0 pad 0 press 3; 2 pad 0 release 3; 4 pad 0 hat 9000; 6 pad 0 hat -1; 8 pad 0 hat 9000; 10 pad 0 hat -1;"
         "12 pad 0 press 0; 14 pad 0 release 0; 16 pad 0 press 3; 18 pad 0 release 3");
    EXPECT_EQ(GetFocus(), SystemButton::MasterVolume);
    EXPECT_EQ(g_scrollBar->GetPosition(), FindConfigMenu()->GetTabScroll(2));
    // Button 0 is held while the hat goes left, which moves the slider instead of the focus.
    Play("0 pad 0 press 0; 2 pad 0 hat 27000; 4 pad 0 hat -1; 6 pad 0 release 0");
    EXPECT_EQ(g_settings.masterVolume, 23);
}

TEST_F(ConfigMenu, TheWindowKeepsSizeAndFrameInFullScreen)
{
    // While the game covers the screen neither the size nor the frame may change, not even unseen.
    g_settings.windowMode = WindowMode::CoverScreen;
    const Settings before = g_settings;
    Press(SystemButton::FirstWindowSize);
    Press(SystemButton::WindowFrame);
    EXPECT_TRUE(GetChangedWords(before).empty());

    g_settings.windowMode = WindowMode::Window;
    Press(SystemButton::FirstWindowSize);
    EXPECT_EQ(g_settings.windowSize, 1);
    // A size that no screen can hold is refused, and the one chosen before stays.
    g_systemData.windowSizes[7] = {30000, 16875};
    Press(SystemButton::LastWindowSize);
    EXPECT_EQ(g_settings.windowSize, 1);
}

// The settings tool names the game's own size by its place in the list of sizes.
TEST_F(ConfigMenu, OneSizeIsShownAsChosen)
{
    // Sizes count from 1, so 4 belongs to button 3 and 5 to button 4; 0 also means button 3. A
    // size can also be packed, height in the upper half and width in the lower: 1280 by 720 is
    // found in the list, 1244 by 700 is not and marks no button.
    for (const auto& [size, button] : {std::pair{0, 3}, {4, 3}, {5, 4}, {720 << 16 | 1280, 3}, {700 << 16 | 1244, -1}})
    {
        g_settings.windowSize = size;
        RunFrames(1);
        for (int i = 0; i < 8; ++i)
        {
            const CButton& other = *g_buttonList.Find(SystemButton::FirstWindowSize + i);
            EXPECT_EQ(*other.GetSetting() == other.GetValue(), i == button) << size << ", button " << i;
        }
    }
    // Choosing the size that is already set leaves it as 4 and does not turn it into another way
    // of writing the same size.
    g_settings.windowSize = 4;
    Press(SystemButton::FirstWindowSize + 3);
    EXPECT_EQ(g_settings.windowSize, 4);
}

TEST_F(ConfigMenu, TextsFollowAssignedKeysAndFonts)
{
    EXPECT_EQ(GetText(ConfigEntry::FirstPadButton), "BUTTON1");
    GetSystemCommand().SetFocus(SystemButton::FirstKeyAssignment + 1);
    // Enter starts the assignment and V answers it. The key that held V gets X in exchange, so two
    // texts change.
    Play("0 tap Enter; 10 press V; 14 release V");
    EXPECT_EQ(GetText(ConfigEntry::FirstKey + 1), "V");
    EXPECT_EQ(GetText(ConfigEntry::FirstKey + 3), "X");

    // From a font that is not offered the next one is the game's own. From the last it goes round
    // to the first, and back again.
    std::strcpy(g_settings.fontFace, "no such font");
    Press(SystemButton::NextFont);
    EXPECT_EQ(GetText(ConfigEntry::Font), g_systemData.fontFace);
    const std::vector<std::string> fonts = GetOfferedFonts();
    ASSERT_FALSE(fonts.empty());
    std::strcpy(g_settings.fontFace, fonts.back().c_str());
    Press(SystemButton::NextFont);
    EXPECT_EQ(GetText(ConfigEntry::Font), fonts.front());
    Press(SystemButton::PreviousFont);
    EXPECT_EQ(GetText(ConfigEntry::Font), fonts.back());
}

// Nobody can choose it any more, but a settings file of an earlier version may hold it.
TEST_F(ConfigMenu, EnterIsToldWhereItIsStillChosen)
{
    g_settings.keyMap[8] = host::key::Enter;
    g_settings.settingsMenuKey = host::key::Enter;
    // The plus turns the enumerator into an int, so that both elements of the list have the same
    // type.
    for (const int entry : {+ConfigEntry::FirstKey, ConfigEntry::FirstHotkey + 6})
    {
        FindConfigMenu()->FindEntry(entry)->Refresh();
        EXPECT_EQ(GetText(entry), "Enter");
    }
}

TEST_F(ConfigMenu, ThePreviewGoesRoundTheSentencesThatAreThere)
{
    // Empty sentences stand at both ends and in the middle, so that each way of passing one over
    // is tried.
    std::ranges::copy(std::array{"", "あ", "", "い", ""}, g_systemData.sampleTexts);
    g_settings.autoSpeed = 30;
    EXPECT_EQ(GetText(ConfigEntry::Preview), "");
    Press(SystemButton::Preview);
    std::vector<std::string> shown;
    // The limit of 200 frames makes a preview that stands still fail in the comparison below
    // instead of running for ever.
    for (int frame = 0; frame < 200 && shown.size() < 3; ++frame)
    {
        RunFrames(1);
        // Notes the text only when it changes; an empty sentence that was shown would therefore
        // appear in the list.
        if (shown.empty() || shown.back() != GetText(ConfigEntry::Preview))
            shown.push_back(GetText(ConfigEntry::Preview));
    }
    EXPECT_EQ(shown, (std::vector<std::string>{"あ", "い", "あ"}));
    // With nothing left to show the search for the next sentence has to end, and the text becomes
    // empty.
    std::ranges::fill(g_systemData.sampleTexts, "");
    RunFrames(60);
    EXPECT_EQ(GetText(ConfigEntry::Preview), "");
}

TEST_F(ConfigMenu, ColorsAndVoicesBelongToTheirCharacter)
{
    const ButtonList::Ranges ranges = ButtonList::GetRanges();
    // The reset button is followed by the red slider.
    const int reset = ranges.colors + 4; // ソリハ's
    const CButton& red = *g_buttonList.Find(reset + 1);
    ScrollTo(red);
    // The middle of the slider is half of the range: 0xFFC060 turns into 0x80C060, and the next
    // character's color stays.
    Play("0 click" + At(red.GetX() + red.m_nWidth / 2, red.GetY() + 14));
    EXPECT_EQ(GetCharTextColorNo(28), 0x80C060u);
    EXPECT_EQ(GetCharTextColorNo(29), 0x80D0FFu);
    EXPECT_TRUE(CMenuManager::GetInstance().m_bSettingsChanged);
    Press(reset);
    EXPECT_EQ(GetCharTextColorNo(28), 0xFFC060u);
    EXPECT_EQ(GetText(ConfigEntry::FirstColor + 8), "？？？");

    Press(ranges.voiceSwitches + 30);
    EXPECT_EQ(g_persistentTables.voiceSwitches.Get(3), 0);
    // Exactly one switch may have gone off.
    EXPECT_EQ(std::ranges::count(g_persistentTables.voiceSwitches.GetValues(), 0), 1);

    Press(ranges.voiceCharacters + 35);
    // Character 35 is refused until system value 100 is set, and 28 remains chosen.
    EXPECT_EQ(g_settings.systemVoiceCharacter, 28);
    g_persistentTables.systemValues.Set(100, 1);
    Press(ranges.voiceCharacters + 35);
    EXPECT_EQ(g_settings.systemVoiceCharacter, 35);
}

TEST_F(ConfigMenu, TheDefaultsComeBackForAllThatTheMenuShows)
{
    // The fixture's state is taken as the default, so the copies are made before anything is
    // changed.
    const Settings before = g_settings;
    const std::array tables{g_persistentTables.voiceSwitches, g_persistentTables.colors,
                            g_persistentTables.characterColors};
    const ButtonList::Ranges ranges = ButtonList::GetRanges();
    g_persistentTables.colors.Set(3, 1);
    ApplyCharColor(1);
    for (const int button : {ranges.voiceSwitches + 30, ranges.mascots, int{SystemButton::ConfineCursor}})
        Press(button);
    // What the player has earned is not a setting: this value has to be there still after the
    // reset.
    g_persistentTables.systemValues.Set(100, 1);

    g_draw = std::make_unique<CDIBDraw>(GetMainWindow().GetHostWindow());
    ASSERT_TRUE(g_draw->Init(1280, 720));
    ConfirmDefaultsInMenu();
    g_draw.reset();
    EXPECT_TRUE(GetChangedWords(before).empty());
    EXPECT_TRUE(std::ranges::equal(g_persistentTables.voiceSwitches.GetValues(), tables[0].GetValues()));
    EXPECT_TRUE(std::ranges::equal(g_persistentTables.colors.GetValues(), tables[1].GetValues()));
    EXPECT_TRUE(std::ranges::equal(g_persistentTables.characterColors.GetValues(), tables[2].GetValues()));
    EXPECT_EQ(GetSystemValue(100), 1);
}

TEST_F(ConfigMenu, AMascotTakesAFreeSlotOrTheLast)
{
    const int first = ButtonList::GetRanges().mascots;
    // The third mascot needs system value 100; until then the press changes nothing, and -1 marks
    // an empty slot.
    Press(first + 2); // not earned yet
    EXPECT_EQ(GetSlots(), (std::vector{-1, -1, -1}));
    g_persistentTables.systemValues.Set(100, 1);

    g_systemData.mascotSlots = 2;
    CreateMascots();
    // 0 and 1 fill both slots, so 2 takes the place of the last one and 1 goes.
    for (const int mascot : {0, 1, 2})
        Press(first + mascot);
    EXPECT_EQ(GetSlots(), (std::vector{0, 2}));
    // The button learns in the next frame that its mascot has been displaced.
    RunFrames(1);
    EXPECT_EQ(*g_buttonList.Find(first + 1)->GetSetting(), 0);
    // Pressing a mascot that is shown takes it away and leaves its slot empty; the other does not
    // move up.
    Press(first);
    EXPECT_EQ(GetSlots(), (std::vector{-1, 2}));

    g_systemData.mascotSlots = 1;
    CreateMascots();
    Press(first);
    Press(first + 1);
    EXPECT_EQ(GetSlots(), std::vector{1});

    // The number of slots is held at 32, whatever the game's data asks for.
    g_systemData.mascotSlots = 1000;
    CreateMascots();
    EXPECT_EQ(g_mascots.size(), 32u);
}

TEST_F(ConfigMenu, AMascotIsDraggedAlongTheWindowAndIsThereAgain)
{
    g_settings.mascotX[0] = 500;
    g_settings.mascotX[1] = 520;
    // Lies far outside the window and has to be brought back to its right limit.
    g_settings.mascotX[2] = 5000;
    CreateMascots();
    ShowMascot(0);
    ShowMascot(1);
    ShowMessageWindow();
    const int limit = 120 + g_messageWindow->m_nWidth - 40;
    EXPECT_EQ(g_mascots[2]->GetX(), limit);

    // Touching a mascot moves it to the last slot, which is in front, and the slots behind its old
    // one move up: 0, 1, -1 becomes 0, -1, 1.
    Play("0 click <510 510>"); // on both: the one in front
    EXPECT_EQ(GetSlots(), (std::vector{0, -1, 1}));
    // At 456 only mascot 0 is hit. It comes to the front in the same way, and the drag to 1270
    // stops at the limit; its position is stored under its new slot.
    Play("0 move <456 510>; 2 mouse press left; 4 move <1270 300>; 8 mouse release left");
    EXPECT_EQ(GetSlots(), (std::vector{-1, 1, 0}));
    EXPECT_EQ(g_settings.mascotX[2], limit);
    // After it is let go the animation runs down by itself from 2 through 1 to 0.
    EXPECT_EQ(g_mascots[2]->m_nAnime, 2);
    RunFrames(250);
    EXPECT_EQ(g_mascots[2]->m_nAnime, 1);
    RunFrames(90);
    EXPECT_EQ(g_mascots[2]->m_nAnime, 0);

    // Building the mascots anew has to find the dragged one where it was left, while an empty slot
    // can't be hit.
    CreateMascots();
    EXPECT_TRUE(g_mascots[2]->HitTest(limit, 510));
    EXPECT_FALSE(g_mascots[0]->HitTest(g_mascots[0]->GetX(), 510));
}

} // namespace
