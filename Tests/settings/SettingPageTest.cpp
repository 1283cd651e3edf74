/*
 * Loads settings into the real page, presses at most one key, and compares what the page saves
 * with what went in. The fixture fills g_systemData, from which the page takes the window sizes
 * and the update address. Edit then runs the whole path from Create through Load, Show and the key
 * press to Save. Where a test compares the structs byte by byte, a control that changes a
 * neighbouring setting is caught as well.
 */
#include "settings/SettingPage.h"

#include "engine/platform/window/DialogObject.h"
#include "state/SystemData.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

namespace
{

using Kind = host::DialogItemKind;

class SettingPageTest : public testing::Test
{
protected:
    SettingPageTest()
    {
        // The global outlives each test, so it starts empty here; one test clears the update
        // address.
        g_systemData = {};
        g_systemData.baseWidth = 1280;
        g_systemData.baseHeight = 720;
        g_systemData.updateUrls[0] = "https://example.org/version";
        // The second does not fit on any desktop.
        constexpr Point sizes[] = {{640, 360}, {1000000, 720}, {800, 450}, {-1, -1}};
        std::ranges::copy(sizes, g_systemData.windowSizes);
    }

    // What becomes of the settings when the player presses a key on a control.
    Settings Edit(Settings settings, int control = 0, const std::string& key = {})
    {
        CDialog dialog;
        dialog.Create({"", 0, 0, {{Kind::Tabs, 1}}});
        CDialogObject tabs;
        tabs.AttachById(dialog, 1);
        CSettingPage page;
        EXPECT_TRUE(page.Create(tabs));
        page.Load(settings);
        dialog.Show();
        // The key goes to the control that has the focus. Without a key this still happens, so
        // merely visiting a control must not change a setting.
        page.GetHostWindow().GetControl(control).SetFocus();
        if (!key.empty())
            page.GetHostWindow().Act("press " + key);
        // Save writes into the same copy that was loaded, so settings without a control on the
        // page keep their values. The caller's own struct stays as it was.
        page.Save(settings);
        return settings;
    }
};

TEST_F(SettingPageTest, LeavesAloneWhatThePlayerDoesNotTouch)
{
    Settings settings{};
    settings.bgmVolume = 7;
    settings.mascots[2] = 5;
    settings.windowMode = WindowMode::CoverScreen;
    settings.backlogSize = 300;
    settings.historySize = 10;
    settings.imageCacheMb = 128;
    settings.moviePlayer = 2;
    settings.trayWhenMinimized = 1;
    // Sizes count from 1, so 2 is the one that fits no desktop and 8 is none that the fixture
    // filled in. A size of its own packs the height above the width: 720 << 16 | 1280 is 47187200.
    // All of them must survive a page that nobody touches.
    for (const int size : {0, 1, 2, 3, 8, 720 << 16 | 1280, -1})
    {
        settings.windowSize = size;
        const Settings saved = Edit(settings);
        EXPECT_EQ(saved.windowSize, size);
        EXPECT_EQ(std::memcmp(&saved, &settings, sizeof settings), 0) << size;
    }
}

TEST_F(SettingPageTest, ValuesThatNobodyOffers)
{
    Settings settings{};
    settings.refreshRate = 7;
    settings.backlogSize = 250;
    settings.historySize = 4;
    settings.imageCacheMb = 48;
    settings.moviePlayer = 9;
    settings.windowMode = 5;
    const Settings saved = Edit(settings);
    EXPECT_EQ(saved.refreshRate, 0);
    // Not rounded to a neighbour: 250 becomes 100, although 200 is on offer too.
    EXPECT_EQ(saved.backlogSize, 100);
    EXPECT_EQ(saved.historySize, 1);
    EXPECT_EQ(saved.imageCacheMb, 0);
    EXPECT_EQ(saved.moviePlayer, 9) << "stays until another one is chosen";
    EXPECT_EQ(saved.windowMode, WindowMode::Window);
}

TEST_F(SettingPageTest, EveryControlChangesItsOwnSetting)
{
    constexpr struct
    {
        int control;
        const char* key;
        // A pointer to member lets each row name the one field that its control may change.
        std::int32_t Settings::*setting;
        std::int32_t value;
    } cases[] = {
        {1004, "Space", &Settings::windowMode, WindowMode::CoverScreen},
        {1005, "Space", &Settings::windowMode, WindowMode::Window},
        {1014, "Space", &Settings::useJoypads, 1},
        {1015, "Space", &Settings::noScreenSaver, 1},
        {1016, "Space", &Settings::continueFromLastSlot, 1},
        {1017, "Space", &Settings::trayWhenMinimized, 1},
        {1022, "Space", &Settings::autoUpdate, 1},
        {1023, "Space", &Settings::noLookahead, 1},
        {1018, "End", &Settings::windowSize, 3}, // the game's third, though the second is not offered
        {1019, "End", &Settings::moviePlayer, 2},
        {1020, "Down", &Settings::backlogSize, 200},
        {1021, "End", &Settings::imageCacheMb, 128},
    };
    Settings settings{};
    // The page gives back 100 and 1 unchanged, so the pressed control makes the only difference.
    settings.backlogSize = 100;
    settings.historySize = 1;
    for (const auto& row : cases)
    {
        Settings expected = settings;
        expected.*row.setting = row.value;
        const Settings saved = Edit(settings, row.control, row.key);
        EXPECT_EQ(std::memcmp(&saved, &expected, sizeof saved), 0) << row.control;
    }
}

TEST_F(SettingPageTest, AGameWithoutUpdatesLooksForNone)
{
    g_systemData.updateUrls[0].clear();
    Settings settings{};
    // The same key sets autoUpdate to 1 when there is an address. Without one it has no effect,
    // but a stored 1 is kept, as the next check shows.
    EXPECT_EQ(Edit(settings, 1022, "Space").autoUpdate, 0);
    settings.autoUpdate = 1;
    EXPECT_EQ(Edit(settings).autoUpdate, 1);
}

} // namespace
