// The real dialog, by keyboard and without a screen, and the real game that writes the first settings.

#include "settings/BrightgateDialog.h"

#include "TempFolder.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Paths.h"
#include "engine/platform/window/MessageLoop.h"
#include "host/Paths.h"
#include "host/dialog/Dialogs.h"
#include "sampledata/Definition.h"
#include "state/Settings.h"
#include "state/SystemData.h"

#include <gmock/gmock.h>

#include <iterator>

namespace
{

using testing::ElementsAre;
using testing::IsEmpty;

// Below the temporary folder that serves as the player's home.
constexpr const char* kConfig = "Documents/Emberquill/Save/Config.dat";
constexpr const char* kUnreadable = "設定ファイルのバージョンが違います。";

// Each test gets its own home folder and works the dialog through its host window. Messages are
// answered without a screen and collected, to be read with TakeAnsweredMessages.
class BrightgateDialogTest : public testing::Test
{
protected:
    BrightgateDialogTest()
    {
        // Both variables are turned away from the real home, so no settings of whoever runs the
        // tests are read or overwritten.
        setenv("HOME", (player / ".").c_str(), 1);
        setenv("XDG_CONFIG_HOME", "/none", 1);
        g_systemData = sampledata::ParseDefinition(sampledata::Sources("Sample").Read("Tables/System.txt"));
        g_systemData.programFile = host::FromDiskPath(player / "Game");
        // Throws away messages left over from an earlier test.
        host::TakeAnsweredMessages();
    }

    // Builds a file in the order the dialog reads it: version, title, packed settings, and then
    // whatever else the game keeps there.
    std::string MakeFile(const Settings& settings, const std::string& rest, int version = 110) const
    {
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        file.WriteInt(version);
        file.WriteString("another title");
        file.WriteCompressed(&settings, sizeof settings);
        return std::string(bytes.begin(), bytes.end()) + rest;
    }

    std::string ReadFile() const
    {
        std::ifstream file(player / kConfig, std::ios::binary);
        return {std::istreambuf_iterator(file), {}};
    }

    // Opens the tool and presses keys, of which the last one ends it.
    void Run(std::initializer_list<const char*> keys)
    {
        CBrightgateDialog dialog(lock);
        ASSERT_TRUE(dialog.Create());
        for (const char* key : keys)
        {
            // Ending before its last key would mean that the dialog closed too early. With no keys
            // at all, Create itself has to end it.
            EXPECT_FALSE(GetMessageLoop().IsQuitting()) << key;
            EXPECT_TRUE(dialog.GetHostWindow().Act(std::string("press ") + key)) << key;
        }
        ASSERT_TRUE(GetMessageLoop().IsQuitting());
        GetMessageLoop().RunMessageLoop();
        hasFailed = dialog.HasFailed();
    }

    TempFolder player;
    host::NamedLock lock;
    bool hasFailed = false;
};

TEST_F(BrightgateDialogTest, SavesWhatWasChosenByKeyboardAndKeepsTheRest)
{
    Settings settings = DefaultSettings();
    settings.bgmVolume = 5;
    // The length is given because the second byte is a zero, which would otherwise end the text: 2
    // + 23 + 1 bytes.
    const std::string rest("\x03\x00records of a newer game\xFF", 26);
    player.Write(kConfig, MakeFile(settings, rest, 111));

    // From the tabs over the drawing mode to the window mode.
    Run({"Tab", "Tab", "Up", "Alt+S"});
    const std::string written = ReadFile();
    EXPECT_TRUE(written.ends_with(rest));
    CFile file;
    ASSERT_TRUE(file.Open(host::FromDiskPath(player / kConfig)));
    // The newer version number stays, while the title is replaced by that of the system data.
    EXPECT_EQ(file.ReadInt(), 111);
    EXPECT_EQ(file.GetString(), g_systemData.title);
    Settings saved{};
    EXPECT_TRUE(file.ReadCompressed(&saved, sizeof saved));
    EXPECT_EQ(file.GetRemaining(), rest.size());
    EXPECT_EQ(saved.windowMode, WindowMode::CoverScreen);
    EXPECT_EQ(saved.bgmVolume, 5);
}

TEST_F(BrightgateDialogTest, LeavingChangesNothing)
{
    const std::string before = MakeFile(DefaultSettings(), "rest");
    player.Write(kConfig, before);
    // The window mode is changed first, so an unwanted save would show in the bytes.
    Run({"Tab", "Tab", "Up", "Alt+X"});
    EXPECT_EQ(ReadFile(), before);
    Run({"Tab", "Tab", "Up", "Esc"});
    EXPECT_EQ(ReadFile(), before);
}

TEST_F(BrightgateDialogTest, RefusesFilesThatItCannotRead)
{
    const std::string good = MakeFile(DefaultSettings(), "");
    std::string damaged = good;
    damaged[damaged.size() / 2] ^= 0x55;
    std::string otherSize = good;
    // Four bytes of version and 14 for the title of 13 letters come first, so this changes the
    // first byte of the packed block, where its size begins.
    otherSize[4 + 14] ^= 0x01;
    for (const std::string& bytes : {std::string(), std::string("no settings"), good.substr(0, 60), damaged, otherSize})
    {
        player.Write(kConfig, bytes);
        Run({});
        EXPECT_THAT(host::TakeAnsweredMessages(), ElementsAre(kUnreadable));
        EXPECT_TRUE(hasFailed);
        // A refused file is left as it was, not replaced by default settings.
        EXPECT_EQ(ReadFile(), bytes);
    }
}

TEST_F(BrightgateDialogTest, LetsTheGameWriteTheFirstSettings)
{
    Run({});
    EXPECT_THAT(host::TakeAnsweredMessages(), ElementsAre(kUnreadable)) << "there is no game";

    sampledata::Content content;
    sampledata::WriteDefinition(sampledata::Sources("Sample"), content);
    content.Write(player / ".");
    // The real program is put where programFile points, so this time it can be run and writes its
    // settings before the dialog reads them.
    std::filesystem::copy_file(host::ToDiskPath(GetProgramFolder()) + "/Emberquill", player / "Game");
    Run({"Return"});
    EXPECT_THAT(host::TakeAnsweredMessages(), IsEmpty());
    EXPECT_EQ(g_settings.backlogSize, 200);
    EXPECT_FALSE(ReadFile().empty());
}

TEST_F(BrightgateDialogTest, SavesGivesTheLockBackAndStartsTheGame)
{
    const std::string before = MakeFile(DefaultSettings(), "");
    player.Write(kConfig, before);
    // The folder's name makes the lock this test's own, so runs side by side do not block each
    // other.
    ASSERT_TRUE(lock.Acquire("Brightgate test " + player / "x"));
    Run({"Alt+E"});
    EXPECT_THAT(host::TakeAnsweredMessages(), ElementsAre("ゲームを起動できませんでした。"));
    EXPECT_TRUE(hasFailed);
    // The lock is given back although the start fails.
    EXPECT_FALSE(lock.IsHeld());
    // Saving comes before starting. At the least the title differs, since MakeFile writes another
    // one.
    EXPECT_NE(ReadFile(), before) << "saved all the same";

    // A script stands in for the game. The name of the file it leaves tells how many arguments it
    // was given, which must be none.
    player.Write("Game", "#!/bin/sh\ntouch \"$HOME/started with $#\"\n");
    std::filesystem::permissions(player / "Game", std::filesystem::perms::owner_all);
    Run({"Alt+E"});
    // The program runs on its own, so its file may come later; this waits up to five seconds.
    for (int i = 0; i < 500 && !std::filesystem::exists(player / "started with 0"); ++i)
        usleep(10'000);
    EXPECT_TRUE(std::filesystem::exists(player / "started with 0"));
    EXPECT_FALSE(hasFailed);
    EXPECT_THAT(host::TakeAnsweredMessages(), IsEmpty());
}

TEST_F(BrightgateDialogTest, SaysThatItCannotSave)
{
    player.Write(kConfig, MakeFile(DefaultSettings(), ""));
    // A folder with something in it occupies the name of the temporary file, so that file cannot
    // be created.
    std::filesystem::create_directory(player / "Documents/Emberquill/Save/Config.tmp");
    player.Write("Documents/Emberquill/Save/Config.tmp/in the way", "");
    Run({"Alt+S"});
    EXPECT_THAT(host::TakeAnsweredMessages(), ElementsAre("コンフィグファイルを作成できませんでした。"));
    EXPECT_TRUE(hasFailed);
    // The old settings survive a failed save byte for byte.
    EXPECT_EQ(ReadFile(), MakeFile(DefaultSettings(), ""));
}

} // namespace
