/*
 * Checks that the field list of SystemData matches its memory layout, and that LoadGameData fills
 * the global definition, tables and settings pack. SampleGame writes the sample files into a
 * temporary folder and loads them, so its constructor has to run before a test reads the globals.
 * Later loads work on the same globals, which a failed load must leave as they were.
 */
#include "state/SampleGame.h"

#include "engine/platform/file/Pack.h"

#include <gtest/gtest.h>

// A member that the list forgets would shift everything behind it in the file.
TEST(SystemData, TheFieldListNamesEveryMemberInOrder)
{
    SystemData data{};
    const char* end = reinterpret_cast<const char*>(&data);
    for (const SystemField& field : SystemFields(data))
    {
        // A field holds either texts or numbers; the empty span says which address to take.
        const char* begin = field.texts.empty() ? reinterpret_cast<const char*>(field.numbers.data())
                                                : reinterpret_cast<const char*>(field.texts.data());
        // Only padding may lie between two fields, so the gap is smaller than the strictest
        // alignment. A field listed too early gives a negative distance, which turns into a huge
        // unsigned number and fails too.
        const std::size_t gap = begin - end;
        EXPECT_LT(gap, alignof(std::string)) << "before " << field.name;
        end = begin + field.texts.size_bytes() + field.numbers.size_bytes();
    }
    // The same check behind the last field, so that a forgotten member at the end is noticed.
    EXPECT_LT(static_cast<std::size_t>(reinterpret_cast<const char*>(&data + 1) - end), alignof(std::string));
}

TEST(GameData, TheSampleGameLoadsWithItsTables)
{
    const SampleGame game;
    ASSERT_TRUE(game.isLoaded);
    EXPECT_EQ(g_systemData.title, "灯りの消えた夜");
    EXPECT_EQ(g_nBaseScreenWidth, 1280);
    EXPECT_EQ(g_systemData.windowSizes[5].y, 1080);
    EXPECT_EQ(g_systemData.colors[18].Rgb(), 0xFFC4B8u);
    EXPECT_EQ(g_systemData.keyNameTable, "KeyName.dat");

    EXPECT_EQ(g_gameTables.locations.Find(3)->name, "石守の森");
    EXPECT_EQ(g_gameTables.locations.Find(5)->levels[3], 25);
    EXPECT_EQ(g_gameTables.weapons.Find(18)->name, "まぐろハンマー");
    EXPECT_EQ(g_gameTables.weapons.Find(18)->owner, 1);
    EXPECT_EQ(g_gameTables.keyNames.Find(0x2C)->name, "Z");
    EXPECT_EQ(g_gameTables.events.Find(1)->characters[6], 34);
    // Numbers without a row give a null pointer, not a neighbouring row.
    EXPECT_EQ(g_gameTables.weapons.Find(66), nullptr);
    EXPECT_EQ(g_gameTables.weapons.Find(-1), nullptr);

    // Miruse stands in rows 54 to 377 of the characters.
    ASSERT_EQ(g_gameTables.voiceRanges.size(), 8u);
    EXPECT_EQ(g_gameTables.voiceRanges[1].character, 29);
    EXPECT_EQ(g_gameTables.voiceRanges[1].first, 54);
    EXPECT_EQ(g_gameTables.voiceRanges[1].last, 377);
}

TEST(GameData, ADefinitionThatCannotBeUsedLeavesTheOldOne)
{
    SampleGame game;
    SystemData flat = g_systemData;
    flat.title = "flat";
    flat.baseHeight = 0;
    game.AddDefinition("Flat.dat", flat);
    // This definition is sound in itself and fails only once its table is looked for, later than
    // the one without a height.
    SystemData lost = g_systemData;
    lost.characterTable = "Gone.dat";
    game.AddDefinition("Lost.dat", lost);
    game.AddDefinition("Good.dat", g_systemData);

    const int characters = g_gameTables.characters.GetCount();
    for (const char* file : {"Flat.dat", "Lost.dat", "None.dat"})
        EXPECT_FALSE(LoadGameData(file)) << file;
    EXPECT_EQ(g_systemData.title, "灯りの消えた夜");
    EXPECT_EQ(g_gameTables.characters.GetCount(), characters);
    // Without rows the comparison above would prove nothing.
    EXPECT_GT(characters, 0);
    EXPECT_TRUE(g_settingsPack->Exists("Weapon.dat"));
    // The unchanged definition under another name still loads after three failures.
    EXPECT_TRUE(LoadGameData("Good.dat"));
}

TEST(GameData, TheDefinitionOfAContentArchiveWins)
{
    const SampleGame game;
    SystemData other = g_systemData;
    other.title = "別の夜";
    // Same name as the definition in the config archive, but this one is found first.
    game.folder.Write("Picture/System.dat", sampledata::MakeDefinition(other));
    ASSERT_TRUE(LoadGameData("System.dat"));
    EXPECT_EQ(g_systemData.title, "別の夜");
}
