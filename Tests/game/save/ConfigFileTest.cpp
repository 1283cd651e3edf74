/*
 * Saves and loads the configuration file in a sample game's folder and looks at the bytes on disk
 * as well as at the values that come back. Settings, persistent tables and the party's part are
 * global and go into one file, so a load replaces them together. A file that is refused is put
 * aside under a free .bak name before a new one is written. With g_loadsBesideGame set, marks made
 * in a scene are collected and written by another thread, and a direct save has to come after that
 * write.
 */
#include "state/SampleGame.h"

#include "GameFixture.h"
#include "engine/platform/file/File.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "game/party/BattleStatus.h"
#include "game/save/ConfigFile.h"
#include "game/save/ProgressFiles.h"
#include "game/save/ReadFlags.h"
#include "game/save/SaveParts.h"
#include "host/dialog/Dialogs.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "ui/widgets/Notices.h"

#include <chrono>
#include <cstring>
#include <iterator>
#include <thread>

#include <gmock/gmock.h>

namespace
{

// The sample game is a member and exists before the constructor's body runs. The party's part has
// to be registered before the load, which finds no file yet and leaves the defaults.
class ConfigFile : public GameFixture
{
protected:
    ConfigFile()
    {
        g_settingsParts = {g_partyConfigPart};
        LoadConfigFile();
    }

    // A file that does not exist gives an empty string, the same as an empty file.
    std::string Read(const std::string& name) const
    {
        std::ifstream file(game.GetUserFile(name), std::ios::binary);
        return {std::istreambuf_iterator(file), {}};
    }

    void Write(const std::string& content) const { game.folder.Write("User/Save/Config.dat", content); }

    SampleGame game;
};

// The settings block, wherever a file keeps it.
Settings Unpack(const std::string& content)
{
    // Skips the version and the title, which come before the compressed block. A block that cannot
    // be unpacked fails the test.
    std::vector<std::uint8_t> bytes(content.begin(), content.end());
    CFile file(bytes);
    Settings settings{};
    file.ReadInt();
    file.SkipString();
    EXPECT_TRUE(file.ReadCompressed(&settings, sizeof settings));
    return settings;
}

} // namespace

TEST_F(ConfigFile, ReadFlagsThatCannotBeReadAreKept)
{
    // The length is given because the text contains zero bytes and would otherwise end after the
    // first letter. The same 11 bytes have to turn up in the .bak file.
    game.folder.Write("User/Save/Script.dat", std::string("d\0\0\0\1\0\0\0cut", 11));
    g_readFlags.Load();
    EXPECT_TRUE(g_readFlags.Save());
    EXPECT_EQ(Read("Save/Script.bak").size(), 11u);
}

TEST_F(ConfigFile, FileThatCannotBePutAsideIsNotWrittenOver)
{
    Write("unreadable");
    const std::string blocked = game.GetUserFile("Save/Config.bak");
    std::filesystem::create_directory(blocked); // a file cannot take a folder's place
    // Takes the numbered names as well, so that no free one is left. Saving then has to fail, as
    // it would destroy the unreadable file; one free name is enough to let it through.
    for (int number = 2; number < 200; ++number)
        std::filesystem::create_directory(game.GetUserFile("Save/Config" + std::to_string(number) + ".bak"));
    EXPECT_FALSE(LoadConfigFile());
    EXPECT_FALSE(SaveConfigFile());
    EXPECT_EQ(Read("Save/Config.dat"), "unreadable");

    std::filesystem::remove(blocked);
    EXPECT_TRUE(SaveConfigFile());
    EXPECT_EQ(Read("Save/Config.bak"), "unreadable");
}

TEST_F(ConfigFile, WhatWasWrittenIsReadBack)
{
    g_settings.messageSpeed = 31;
    g_persistentTables.systemValues.Set(18, 1);
    g_persistentTables.bgmFlags.Set(2, 1);
    CBattleCommon::g_battleStatus.SetHelpSeen(66);
    CBattleCommon::g_battleStatus.statistics[PartyConfig::MainBattles].battles = 5;
    CBattleCommon::g_battleStatus.tables[0].maps = {{7, 8}};
    const Settings written = g_settings;
    ASSERT_TRUE(SaveConfigFile());
    const std::string content = Read("Save/Config.dat");
    // The letter n is 110, the version as a little-endian number of four bytes. The title follows
    // directly.
    EXPECT_EQ(content.substr(0, 4), std::string("n\0\0\0", 4));
    EXPECT_EQ(content.substr(4, g_systemData.title.size()), g_systemData.title);

    // Emptied first, so that equal bytes afterwards can only come from the file.
    g_settings = {};
    ASSERT_TRUE(LoadConfigFile());
    EXPECT_EQ(std::memcmp(&g_settings, &written, sizeof written), 0);
    EXPECT_EQ(GetSystemValue(18), 1);
    EXPECT_EQ(g_persistentTables.bgmFlags.Get(2), 1);
    EXPECT_TRUE(CBattleCommon::g_battleStatus.IsHelpSeen(66));
    EXPECT_FALSE(CBattleCommon::g_battleStatus.IsHelpSeen(65));
    EXPECT_EQ(CBattleCommon::g_battleStatus.statistics[PartyConfig::MainBattles].battles, 5u);
    EXPECT_EQ(CBattleCommon::g_battleStatus.tables[0].maps[0].steps, 8u);

    // Saving what was just loaded gives the same bytes, so nothing is lost or reordered on the
    // way.
    ASSERT_TRUE(SaveConfigFile());
    EXPECT_EQ(Read("Save/Config.dat"), content);
}

TEST_F(ConfigFile, ADummyThatNobodyHasToldToLeaveStandsUpAgain)
{
    PartyConfig& party = CBattleCommon::g_battleStatus;
    ASSERT_FALSE(LoadConfigFile());
    EXPECT_EQ(party.practiceHpMode, PracticeHp::WhenDown);

    // Revision 0 marks a file whose Normal was not a choice, and it is replaced by WhenDown at
    // loading. With revision 1 the stored Normal counts.
    for (const auto& [revision, expected] : {std::pair{0, PracticeHp::WhenDown}, {1, PracticeHp::Normal}})
    {
        party.practiceHpMode = PracticeHp::Normal;
        party.practiceRevision = revision;
        ASSERT_TRUE(SaveConfigFile());
        ASSERT_TRUE(LoadConfigFile());
        EXPECT_EQ(party.practiceHpMode, expected) << revision;
    }
}

TEST_F(ConfigFile, ChangingOneSettingKeepsAllOthers)
{
    *g_settings.FindWord(700) = 123456; // a word that this version does not know
    ASSERT_TRUE(SaveConfigFile());
    const Settings before = Unpack(Read("Save/Config.dat"));
    ASSERT_TRUE(LoadConfigFile());
    g_settings.bgmVolume = 3;
    ASSERT_TRUE(SaveConfigFile());
    const Settings after = Unpack(Read("Save/Config.dat"));
    // Word 568 is the music volume. The others, with the unknown word 700 among them, have to pass
    // through a load and a save unchanged.
    for (int word = 0; word < Settings::kWordCount; ++word)
        EXPECT_EQ(after.Word(word), word == 568 ? 3 : before.Word(word)) << "word " << word;
}

TEST_F(ConfigFile, AFileThatIsRefusedIsKept)
{
    g_persistentTables.systemValues.Set(18, 1);
    ASSERT_TRUE(SaveConfigFile());
    const std::string good = Read("Save/Config.dat");
    // Where the packed settings begin: four bytes of version, the title and its closing zero.
    const std::size_t block = 4 + g_systemData.title.size() + 1;

    std::string otherVersion = good;
    otherVersion[0] = 'm';
    std::string otherGame = good;
    otherGame[4] ^= 1;
    std::string otherSize = good;
    otherSize[block] ^= 1;
    std::string damaged = good;
    damaged[block + 100] ^= 0x55;
    const std::string cut = good.substr(0, good.size() - 3);

    // Two of them show what happened: those whose settings cannot be read.
    host::AnswerNextMessageBox(host::Answer::Ok);
    host::AnswerNextMessageBox(host::Answer::Ok);
    std::vector<std::string> kept;
    for (const std::string& refused : {otherVersion, otherGame, otherSize, damaged, cut})
    {
        Write(refused);
        EXPECT_FALSE(LoadConfigFile());
        // A refused file leaves defaults, not the value 1 that was set before the first save.
        EXPECT_EQ(GetSystemValue(18), 0);
        EXPECT_EQ(g_settings.messageSpeed, 16);
        ASSERT_TRUE(SaveConfigFile()); // defaults, in a file of their own
        kept.push_back(refused);
    }
    EXPECT_EQ(Read("Save/Config.bak"), kept[0]);
    // The first refused file takes Config.bak and the next ones count from 2, so Config2.bak holds
    // kept[1] and Config5.bak holds kept[4].
    for (int number = 2; number <= 5; ++number)
        EXPECT_EQ(Read("Save/Config" + std::to_string(number) + ".bak"), kept[number - 1]);

    const std::string message = "設定ファイルのバージョンが違います。初期化されます。";
    EXPECT_THAT(host::TakeAnsweredMessages(), testing::ElementsAre(message, message));
}

TEST_F(ConfigFile, WhatIsSeenInASceneIsWrittenBesideTheGame)
{
    // Without the other thread the mark is on disk as soon as the call returns.
    MarkAsKnown(g_persistentTables.bgmFlags, 1);
    const std::string atOnce = Read("Save/Config.dat");
    EXPECT_FALSE(atOnce.empty()) << "where everything has to be the same each time";

    g_loadsBesideGame = true;
    MarkAsKnown(g_persistentTables.bgmFlags, 2);
    MarkAsKnown(g_persistentTables.bgmFlags, 3);
    // Marks alone write nothing now; they wait until WriteDueConfigFile is called.
    EXPECT_EQ(Read("Save/Config.dat"), atOnce);
    WriteDueConfigFile();
    // The write ends at a time of its own, so the file is watched for up to 20,000 waits of a
    // millisecond instead of being read once.
    for (int i = 0; i < 20'000 && Read("Save/Config.dat") == atOnce; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    const std::string inTheScene = Read("Save/Config.dat");

    // Whoever saves now comes last.
    for (int number = 4; number < 30; ++number)
    {
        MarkAsKnown(g_persistentTables.bgmFlags, number);
        WriteDueConfigFile();
        // Every fifth round saves directly while a write may still be under way. The volume read
        // back straight afterwards shows that the older content did not land on top of it.
        if (number % 5 == 0)
        {
            g_settings.bgmVolume = number;
            ASSERT_TRUE(SaveConfigFile());
            EXPECT_EQ(Unpack(Read("Save/Config.dat")).bgmVolume, number);
        }
    }
    // Waits for the other thread before the test puts its own content in the file, which a late
    // write would replace.
    ASSERT_TRUE(SaveConfigFile());
    g_loadsBesideGame = false;
    Write(inTheScene);
    ASSERT_TRUE(LoadConfigFile());
    // The file holds what was known when it was written: both waiting marks, but not number 4,
    // which came later.
    EXPECT_EQ(g_persistentTables.bgmFlags.Get(3), 1);
    EXPECT_EQ(g_persistentTables.bgmFlags.Get(4), 0);
}

TEST_F(ConfigFile, AFullDiskIsToldOnceUntilAFileIsWritten)
{
    // Runs 200 frames after looking, so that a notice has gone before the next question and is not
    // counted twice.
    const auto isTold = [] {
        TellRefusedFiles();
        const bool isShown = !GetShownLoss().empty();
        RunFrames(200);
        return isShown;
    };
    g_readFlags.Load();
    // A folder with something in it stands where the temporary file would be made, so the write
    // fails much as on a full disk.
    game.folder.Write("User/Save/Config.tmp/full", "");
    g_loadsBesideGame = true;
    SaveConfigFileSoon();
    WriteDueConfigFile();
    EXPECT_FALSE(SaveConfigFile()); // once the other has ended
    EXPECT_TRUE(isTold());
    EXPECT_FALSE(SaveConfigFile());
    EXPECT_FALSE(isTold());

    // Any file that is written ends the silence, not just the one that failed. The next failure is
    // told again, even if another file succeeds before anyone asks.
    EXPECT_TRUE(g_readFlags.Save());
    EXPECT_FALSE(isTold());
    EXPECT_FALSE(SaveConfigFile());
    EXPECT_TRUE(g_readFlags.Save());
    EXPECT_TRUE(isTold()) << "of the one before";
    g_loadsBesideGame = false;
}

TEST_F(ConfigFile, TablesThatHaveGrownKeepTheirDefaultsBehindTheStoredValues)
{
    // Only two switches are stored. After loading, index 1 has the stored 0, while index 2 and
    // those behind it exist again with their default of 1.
    g_persistentTables.voiceSwitches.Resize(2);
    ASSERT_TRUE(SaveConfigFile());
    ASSERT_TRUE(LoadConfigFile());
    EXPECT_EQ(g_persistentTables.voiceSwitches.GetCount(), 38);
    EXPECT_EQ(g_persistentTables.voiceSwitches.Get(1), 0);
    EXPECT_EQ(g_persistentTables.voiceSwitches.Get(2), 1);
}

TEST_F(ConfigFile, CharactersWriteInTheColorThatTheyHaveNow)
{
    constexpr int character = 28;
    const std::uint32_t color = GetCharTextColorNo(character);
    g_persistentTables.characterColors.Set(character, 0x123456);
    ASSERT_TRUE(SaveConfigFile());
    ASSERT_TRUE(LoadConfigFile());
    // The stored color is not taken over: the character's present one wins at loading.
    EXPECT_EQ(GetCharTextColorNo(character), color);
}
