/*
 * Checks how settings are forced into range, defaulted, imported and restored, and how the
 * player's own tables of colors and known names work. SampleGame comes first in the settings tests
 * because some ranges and defaults depend on the loaded definition and tables. The functions work
 * on globals such as g_settings and g_persistentTables, so each test sets the values it relies on.
 */
#include "state/SampleGame.h"

#include "state/LoadRows.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"

#include <cstring>
#include <limits>

#include <gtest/gtest.h>

namespace
{

// The extremes catch arithmetic that would overflow before a value is checked.
constexpr int kLowest = std::numeric_limits<std::int32_t>::min();
constexpr int kHighest = std::numeric_limits<std::int32_t>::max();

} // namespace

TEST(Settings, WhateverAFileHoldsComesBackIntoItsRange)
{
    const SampleGame game;
    struct Case
    {
        // Position of the value in the settings, counted in 32-bit words.
        int word;
        std::int32_t stored;
        std::int32_t expected;
    };
    const Case cases[] = {
        {0, 7, 1},                                 // protected slot
        {126, 9, 0},                               // window size: no such number,
        {126, 720 << 16 | 1280, 720 << 16 | 1280}, // a size of its own,
        {126, kLowest, 0},                         // or nonsense
        {280, 10000, 500},                         // backlog
        {281, 4, 3},                               // history
        {282, 100, 128},                           // image cache
        {424, 3, 2},                               // mascots: the table has three
        {488, -1, 0},                              // window mode
        {517, 99, 32},                             // menu speed
        {507, 0, 1},                               // scrolling must move
        {546, kHighest, 8},                        // skip speed
        {576, kLowest, 0},                         // voice speed
        {597, 2, 1},                               // switch
        {700, 123456, 123456},                     // a word without a use
        {127, -4000, -4000},                       // the window may lie on another screen
    };
    for (const auto& [word, stored, expected] : cases)
    {
        // Fresh defaults for each case, so that one bad word cannot influence the next.
        Settings settings = DefaultSettings();
        *settings.FindWord(word) = stored;
        CheckSettings(settings);
        EXPECT_EQ(settings.Word(word), expected) << "word " << word;
    }

    Settings settings = DefaultSettings();
    settings.joypadMap[2] = 200;
    // This also overwrites the terminator, so CheckSettings has to put one back before strlen may
    // run. The length comes out even because each character takes two bytes.
    std::memset(settings.fontFace, 0x83, sizeof settings.fontFace); // half characters without an end
    CheckSettings(settings);
    EXPECT_EQ(settings.joypadMap[2], 31);
    EXPECT_EQ(std::strlen(settings.fontFace), 30u);

    EXPECT_EQ(settings.Word(-1), 0);
    // Words outside the settings read as 0 and have no address to write to.
    EXPECT_EQ(settings.Word(721), 0);
    EXPECT_EQ(settings.FindWord(721), nullptr);
}

TEST(Settings, DefaultsStayInsideTheirOwnRanges)
{
    const SampleGame game;
    const Settings settings = DefaultSettings();
    EXPECT_EQ(settings.windowMode, 2);
    EXPECT_EQ(settings.slotProtected[98], 0);
    EXPECT_EQ(settings.slotProtected[118], 1);
    EXPECT_EQ(settings.keyMap[8], 0x2C);
    EXPECT_EQ(settings.systemVoiceCharacter, 28);
    // This is -1920: a default position may be negative.
    EXPECT_EQ(settings.mascotX[31], 1280 - 3200);
    EXPECT_STREQ(settings.fontFace, "IPAゴシック");
}

TEST(Settings, AnotherGamesSettingsLeaveWhatBelongsToThisInstallation)
{
    const SampleGame game;
    g_settings = DefaultSettings();
    Settings other = DefaultSettings();
    // These values differ from the defaults, so any that slips through the import shows up below.
    // Window position, protected slots, cursor and mascots must stay behind; the message speed
    // must come over.
    other.windowX = 300;
    other.slotProtected[3] = 1;
    other.messageSpeed = 31;
    other.cursorShape = 3;
    other.mascots[0] = 2;
    // Revision 0 makes the import copy seVolume to battleSeVolume; afterwards the settings carry
    // the current revision, 3.
    other.revision = 0;
    other.seVolume = 5;
    ImportSettings(other);
    EXPECT_EQ(g_settings.messageSpeed, 31);
    EXPECT_EQ(g_settings.battleSeVolume, 5); // early revisions had one volume for both
    EXPECT_EQ(g_settings.revision, 3);
    EXPECT_EQ(g_settings.windowX, DefaultSettings().windowX);
    EXPECT_EQ(g_settings.slotProtected[3], 0);
    EXPECT_EQ(g_settings.cursorShape, 0);
    EXPECT_EQ(g_settings.mascots[0], -1);
}

TEST(Settings, RestoringTheDefaultsKeepsWhatIsNotATaste)
{
    const SampleGame game;
    g_settings = DefaultSettings();
    g_settings.slotProtected[3] = 1;
    g_settings.lastSavedSlot = 12;
    g_settings.windowX = 300;
    // The only change here that counts as a taste, so it alone goes back to its default, 16.
    g_settings.messageSpeed = 1;
    RestoreDefaultSettings();
    EXPECT_EQ(g_settings.slotProtected[3], 1);
    EXPECT_EQ(g_settings.lastSavedSlot, 12);
    EXPECT_EQ(g_settings.windowX, 300);
    EXPECT_EQ(g_settings.messageSpeed, 16);
}

TEST(PersistentTables, APlayersColorReachesAllTextsOfItsCharacters)
{
    // Color parts are sixteenths: 13, 14 and 15 become 0xD0, 0xE0 and 0xF0, and 16 is held at
    // 0xFF.
    LoadRows(g_gameTables.characterColors, "Storyteller\t?\t16\t16\t16\nTown\t?\t13\t14\t15\n");
    // Baker and Fisher, characters 0 and 2, share the town's color; the Storyteller uses row 0.
    LoadRows(g_gameTables.voiceCharacters, "Baker\t1\t-1\t1\nStoryteller\t0\t-1\t0\nFisher\t1\t-1\t1\n");
    g_systemData.defaultCharacter = 1;
    g_settings = {};
    g_persistentTables.Reset();
    EXPECT_EQ(GetCharTextColorNo(0), 0xD0E0F0u);
    EXPECT_EQ(GetCharTextColorNo(1), 0xFFFFFFu);
    // Numbers without a character come out white like character 1, the default one.
    EXPECT_EQ(GetCharTextColorNo(-1), 0xFFFFFFu);
    EXPECT_EQ(GetCharTextColorNo(3), 0xFFFFFFu);

    // Each color takes three numbers, so color 1 starts at 1 * 3 = 3. A red of 1 becomes 0x10, and
    // ApplyCharColor brings it to both characters of the town.
    g_persistentTables.colors.Set(3, 1); // the town's red
    ApplyCharColor(1);
    EXPECT_EQ(GetCharTextColorNo(0), 0x10E0F0u);
    EXPECT_EQ(GetCharTextColorNo(2), 0x10E0F0u);
    ResetCharColor(1);
    EXPECT_EQ(GetCharTextColorNo(2), 0xD0E0F0u);
    // One color for everybody: character 0 turns white in spite of its own color.
    g_settings.commonTextColor = 1;
    EXPECT_EQ(GetCharTextColorNo(0), 0xFFFFFFu);

    EXPECT_TRUE(IsColorNameKnown(0));
    EXPECT_FALSE(IsColorNameKnown(1)); // nobody of the town has said his name yet
    // Character 2 is the Fisher; one known name is enough for the color he shares with the Baker.
    g_persistentTables.nameKnown.Set(2, 1);
    EXPECT_TRUE(IsColorNameKnown(1));
}

TEST(PersistentTables, NumbersOutsideATableReadZeroAndAreNotWritten)
{
    CNumberTable table;
    table.Resize(3);
    // Three entries are numbered 0 to 2, so 3 and -1 are refused.
    EXPECT_FALSE(table.Set(3, 1));
    EXPECT_FALSE(table.Set(-1, 1));
    EXPECT_EQ(table.Get(3), 0);
    EXPECT_TRUE(table.Set(2, 1));
    EXPECT_FALSE(table.Set(2, 1)); // nothing new, nothing to save
}
