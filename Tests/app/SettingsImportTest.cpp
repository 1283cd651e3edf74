/*
 * Lays out folders of neighbouring games and lets ImportSettings look for settings to take over.
 * Answers and dialog actions are queued before the call and used up in order, and the messages
 * that were shown are read afterwards. ImportSettings returns true once it has found a game to
 * offer, even if nothing is imported in the end.
 */
#include "app/SettingsImport.h"

#include "GameFixture.h"
#include "TempFolder.h"
#include "engine/platform/file/File.h"
#include "host/Paths.h"
#include "host/dialog/DialogWindow.h"
#include "host/dialog/Dialogs.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"

#include <gmock/gmock.h>

namespace
{

using testing::ElementsAre;
using testing::HasSubstr;

class SettingsImportTest : public GameFixture
{
protected:
    SettingsImportTest()
    {
        g_systemData.cursorShape = 2;
        g_settings = DefaultSettings();
        g_settings.windowX = 77;
        // The game's own folder is one of those in documents, so the others are its neighbours.
        g_userDataFolder = host::FromDiskPath(documents / "Mine") + '\\';
        host::TakeAnsweredMessages();
    }

    // Writes the version, the title and then the compressed settings, in the order in which a
    // configuration file holds them. The values for window and cursor differ from those of the
    // running game, so a test can see whether they were copied.
    void AddGame(const std::string& folder, const std::string& title, int bgmVolume, int version = 110)
    {
        Settings settings = DefaultSettings();
        settings.bgmVolume = bgmVolume;
        settings.windowX = 5;
        settings.cursorShape = 1;
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        file.WriteInt(version);
        file.WriteString(title);
        file.WriteCompressed(&settings, sizeof settings);
        documents.Write(folder + "/Save/Config.dat", {bytes.begin(), bytes.end()});
    }

    TempFolder documents;
};

TEST_F(SettingsImportTest, FindsNothingBesideItself)
{
    // Four reasons to be passed over: the game's own folder, a hidden one, an older version, and a
    // folder without settings.
    AddGame("Mine", "これ", 3);
    AddGame(".hidden", "隠れた", 3);
    AddGame("Older", "古い", 3, 109);
    documents.Write("Notes/text", "");
    EXPECT_FALSE(ImportSettings());
    EXPECT_TRUE(host::TakeAnsweredMessages().empty());
}

TEST_F(SettingsImportTest, TakesOverWhatThePlayerChooses)
{
    AddGame("A", "一つ目", 1);
    AddGame("B", "二つ目", 2);
    AddGame("Mine", "これ", 3);
    host::AnswerNextMessageBox(host::Answer::Yes);
    // Return without a choice brings the request to select, answered with Ok. The first game is
    // then refused with No, and the second, double-clicked, is accepted with Yes.
    for (const char* action : {"press Return", // nothing is chosen yet
                               "click 1021 0", "press Return", "doubleclick 1021 1"})
        host::ActInNextDialog(action);
    for (const host::Answer answer : {host::Answer::Ok, host::Answer::No, host::Answer::Yes})
        host::AnswerNextMessageBox(answer);
    EXPECT_TRUE(ImportSettings());
    EXPECT_THAT(host::TakeAnsweredMessages(),
                ElementsAre(HasSubstr("一覧を表示してインポートしますか？"), "インポートするゲームを選択して下さい",
                            "一つ目のコンフィグデータをインポートしますか？",
                            "二つ目のコンフィグデータをインポートしますか？"));
    EXPECT_EQ(g_settings.bgmVolume, 2);
    EXPECT_EQ(g_settings.windowX, 77) << "belongs to this game";
    EXPECT_EQ(g_settings.cursorShape, 2) << "likewise";
}

TEST_F(SettingsImportTest, ChangesNothingWithoutAChoiceOrWithADamagedFile)
{
    AddGame("A", "一つ目", 1);
    const int before = g_settings.bgmVolume;
    host::AnswerNextMessageBox(host::Answer::Yes);
    EXPECT_TRUE(ImportSettings()) << "the dialog is closed";

    // Cuts into the settings but leaves the title readable, so the game is still listed and the
    // failure comes only after the player has confirmed.
    std::filesystem::resize_file(documents / "A/Save/Config.dat", 60);
    host::TakeAnsweredMessages();
    host::ActInNextDialog("doubleclick 1021 0");
    for (int i = 0; i < 2; ++i)
        host::AnswerNextMessageBox(host::Answer::Yes);
    EXPECT_TRUE(ImportSettings());
    EXPECT_EQ(host::TakeAnsweredMessages().back(), "インポート元のデータの読み込みに失敗しました");
    EXPECT_EQ(g_settings.bgmVolume, before);
}

} // namespace
