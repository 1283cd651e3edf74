// Starts the real program, in a small game folder from which something is missing.

#include "ProgramOutput.h"
#include "TempFolder.h"
#include "WebServer.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/Paths.h"
#include "host/Paths.h"
#include "host/Process.h"
#include "host/Text.h"
#include "sampledata/Definition.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/Settings.h"
#include "state/SystemData.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <memory>
#include <set>
#include <thread>
#include <zlib.h>

namespace
{

namespace fs = std::filesystem;
using namespace std::string_literals;

// Each name becomes a sound file in the sound archive, so "Cursor" is stored as
// "SystemSE_Cursor.wav".
constexpr const char* kSystemSounds[] = {"Cursor", "Select", "Cancel",  "Fail", "Menu",
                                         "Save",   "Mascot", "PowerUp", "Money"};

// A hundredth of a second of silence.
std::string MakeWave()
{
    // Unsigned 8-bit samples rest at 0x80, not at 0. 441 of them at 44100 a second last 0.01
    // seconds.
    const std::string samples(441, '\x80');
    // Writes the lowest byte first, as RIFF wants it. The product is formed before the shift, so
    // 441 (0x1B9) in four bytes becomes B9 01 00 00.
    const auto number = [](std::uint32_t value, int bytes) {
        std::string text;
        for (int i = 0; i < bytes; ++i)
            text += static_cast<char>(value >> 8 * i);
        return text;
    };
    // A format chunk of 16 bytes: PCM, one channel, 44100 samples and as many bytes a second, one
    // byte a sample, 8 bits.
    const std::string format = "fmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(44100, 4) +
                               number(44100, 4) + number(1, 2) + number(8, 2);
    // RIFF chunks begin at even offsets, so the odd 441 bytes are followed by one of padding,
    // which the chunk's own size leaves out.
    const std::string data = "data" + number(441, 4) + samples + '\0';
    // The outer size covers all that follows it, padding included: 4 for "WAVE", 24 for the format
    // and 450 for the data make 478.
    return "RIFF" + number(static_cast<std::uint32_t>(4 + format.size() + data.size()), 4) + "WAVE" + format + data;
}

// With the default, an empty name, no sound matches and the whole set is added.
void AddSystemSounds(sampledata::Content& content, std::string_view leftOut = {})
{
    for (const char* sound : kSystemSounds)
        if (sound != leftOut)
            content.Add(sampledata::archive::kSound, "SystemSE_"s + sound + ".wav", MakeWave());
}

// Only a game that hangs takes so long, whatever else the machine does.
constexpr int kSecondsToHang = 300;

// A save ends with the checksum of all before it.
bool HasGoodChecksum(const std::string& path)
{
    // The array read leaves the file at its last four bytes, which ReadDword then takes as the
    // stored checksum. The maximum keeps the subtraction from wrapping for files shorter than
    // that. A file without any byte before the checksum counts as bad.
    CFile file;
    file.Open(path);
    const auto bytes =
        file.ReadArray<std::uint8_t>(static_cast<std::uint32_t>(std::max<std::uint64_t>(file.GetSize(), 4) - 4));
    return !bytes.empty() && file.ReadDword() == crc32(0, bytes.data(), static_cast<uInt>(bytes.size()));
}

// Each test gets a player's folder of its own, but all share one game folder. A test that changes
// something in the game folder has to put it back, or the tests after it start a different game.
class StartUpTest : public testing::Test
{
protected:
    // Builds the game folder once for the whole suite: the sample definition, the system sounds
    // and a copy of the program from the folder of the test program.
    static void SetUpTestSuite()
    {
        s_game = std::make_unique<TempFolder>();
        sampledata::Content content;
        const sampledata::Sources sources("Sample");
        sampledata::WriteDefinition(sources, content);
        AddSystemSounds(content);
        // An empty text in each content archive makes sure that the archive exists, even if
        // nothing else is put there.
        for (const std::string_view archive : sampledata::archive::kContent)
            content.Add(archive, std::string(archive) + ".txt", "");
        content.Write(*s_game / ".");
        fs::copy_file(host::ToDiskPath(GetProgramFolder()) + "/Emberquill", *s_game / "Emberquill");
    }

    static void TearDownTestSuite() { s_game.reset(); }

    static std::string InGame(const std::string& name) { return *s_game / name; }
    static void WriteInGame(const std::string& name, const std::string& bytes) { s_game->Write(name, bytes); }
    std::string GetSaved(const std::string& name) const { return player / ("Documents/Emberquill/Save/" + name); }

    // Kills the game so many microseconds after it has written a save.
    void PlayAndKill(const std::string& lines, const std::string& save, int microseconds = 0) const
    {
        // Written before the fork, so the child has nothing left to do but set its environment and
        // become the game.
        const std::string play = player.Write("killed.txt", lines);
        const pid_t game = fork();
        if (game == 0)
        {
            // Set in the child, so the test's own environment stays as it is.
            setenv("SDL_VIDEODRIVER", "offscreen", 1);
            const std::string program = InGame("Emberquill");
            execl(program.c_str(), program.c_str(), "--play", play.c_str(), (player / ".").c_str(), nullptr);
            // Reached only if execl fails. Unlike exit, _exit does not run the static destructors
            // of the copied test process, s_game among them.
            _exit(1);
        }
        // Looks once a millisecond and gives up after about 300 seconds. The game is killed then
        // too, so callers must check for themselves that the save is there.
        for (int i = 0; i < kSecondsToHang * 1000 && !fs::exists(GetSaved(save)); ++i)
            usleep(1000);
        usleep(microseconds);
        // SIGKILL cannot be caught, so the game gets no chance to tidy up. Waiting for it
        // afterwards makes sure that it has stopped writing before the test looks at the files.
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);
    }

    // What the program says on its way to the end.
    std::string Run(const std::string& arguments = {}, const std::string& environment = {}) const
    {
        // Starts from the root folder, so the game cannot find its data through the working
        // directory. The caller's environment comes after the defaults because env lets the later
        // value win: "SDL_AUDIODRIVER=none" replaces the dummy driver. The paths stand in single
        // quotes and so must not contain one.
        const std::string command =
            "cd / && env -u DISPLAY -u WAYLAND_DISPLAY SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy HOME='" +
            player / "." + "' XDG_CONFIG_HOME=/none XDG_RUNTIME_DIR='" + player / "." + "' " + environment +
            " timeout " + std::to_string(kSecondsToHang) + " '" + InGame("Emberquill") + "' " + arguments;
        // Stores the exit status in result, in the form that WEXITSTATUS takes apart, and converts
        // the text so that it can be compared with the literals here.
        return host::FromUtf8(GetProgramOutput(command, result));
    }

    // Plays some frames and ends.
    std::string Play(const std::string& lines = "5 expect state = Play") const
    {
        return Run("--play '" + player.Write("play.txt", lines) + "' '" + player / "." + "'");
    }

    // As the settings tool does it: what follows the settings in the file stays.
    void ChangeSettings(const std::function<void(Settings&)>& change) const
    {
        // The file holds a version, a title, the compressed settings and a rest. Settings is read
        // and written as raw memory, so its layout must be the same here and in the game.
        // Config.dat has to exist already, so a run that saves it comes first. A failed ASSERT
        // leaves this function but not the test that called it.
        const std::string path = host::FromDiskPath(GetSaved("Config.dat"));
        CFile file;
        ASSERT_TRUE(file.Open(path));
        const int version = file.ReadInt();
        const std::string title = file.GetString();
        Settings settings;
        ASSERT_TRUE(file.ReadCompressed(&settings, sizeof settings));
        // All of the rest is taken into memory before the same path is opened for writing.
        std::string rest(file.GetRemaining(), '\0');
        file.Read(rest.data(), static_cast<std::uint32_t>(rest.size()));

        change(settings);
        ASSERT_TRUE(file.Open(path, host::OpenMode::Write));
        file.WriteInt(version);
        file.WriteString(title);
        file.WriteCompressed(&settings, sizeof settings);
        file.Write(rest.data(), static_cast<std::uint32_t>(rest.size()));
    }

    TempFolder player;
    // Mutable because Run and Play are const and still report the exit status here.
    mutable int result = 0;

private:
    static std::unique_ptr<TempFolder> s_game;
};

std::unique_ptr<TempFolder> StartUpTest::s_game;

// Something of the game folder that is elsewhere while this lives.
class Missing
{
public:
    // The rename throws if there is nothing at the path, so a misspelt name fails the test instead
    // of testing nothing.
    explicit Missing(std::string path) : m_path(std::move(path)) { fs::rename(m_path, m_path + ".gone"); }
    ~Missing()
    {
        // A test may have put a substitute at the path. It is removed first, whether file or
        // folder, so that the original can take its name again; if there is none, nothing happens.
        fs::remove_all(m_path);
        fs::rename(m_path + ".gone", m_path);
    }

private:
    std::string m_path;
};

TEST_F(StartUpTest, StartsAndEndsCleanly)
{
    // A play reports an expectation that was not met with the word FAILED.
    EXPECT_EQ(Play().find("FAILED"), std::string::npos);
    EXPECT_EQ(result, 0);
    EXPECT_TRUE(fs::exists(GetSaved("Config.dat")));
}

TEST_F(StartUpTest, RefusesAPlayThatAsksForWhatNeverComes)
{
    for (const char* const mistake : {"wait = Mesage", "state = Play Menu", "battle = 3", "battle = fight"})
    {
        // The output must quote the faulty condition. Status 2 and the absent Config.dat show that
        // the play is turned down before the game begins, not when frame after frame has passed in
        // vain.
        EXPECT_NE(Play("5 expect state = Play\n+9 until "s + mistake).find("until "s + mistake), std::string::npos);
        EXPECT_EQ(WEXITSTATUS(result), 2) << mistake;
        EXPECT_FALSE(fs::exists(GetSaved("Config.dat"))) << "the game has begun";
    }
}

TEST_F(StartUpTest, SaysThatTheDefinitionIsMissing)
{
    const Missing definition(InGame("Config.pac"));
    // Compares the whole output, so nothing else may be said. No title stands before this message,
    // unlike those about the locks below.
    EXPECT_EQ(Run(), "設定ファイルの読み込みに失敗しました。\n");
}

TEST_F(StartUpTest, RefusesToRunBesideTheSettingsToolOrItself)
{
    // Run gives the game the same runtime folder. The test has to set it before it takes a lock,
    // or the two would look for the names in different places.
    setenv("XDG_RUNTIME_DIR", (player / ".").c_str(), 1);
    host::NamedLock lock;
    ASSERT_TRUE(lock.Acquire("Vostrel Emberquill Brightgate"));
    EXPECT_EQ(Run(), "灯りの消えた夜: 起動設定ツールが起動中です。\n");
    // The name taken before is that of the settings tool, this one is the game's own; each has its
    // own message.
    ASSERT_TRUE(lock.Acquire("Vostrel Emberquill"));
    EXPECT_EQ(Run(), "灯りの消えた夜: 多重起動はできません。\n");
    EXPECT_FALSE(fs::exists(GetSaved("Config.dat"))) << "the other one's settings are not touched";
}

TEST_F(StartUpTest, WaitsForAGameThatIsEnding)
{
    setenv("XDG_RUNTIME_DIR", (player / ".").c_str(), 1);
    host::NamedLock lock;
    ASSERT_TRUE(lock.Acquire("Vostrel Emberquill"));
    // Frees the name after a second, so the game must wait rather than refuse at once. The thread
    // is declared after the lock and joins when it is destroyed, so the reference to the lock
    // stays valid.
    const std::jthread end([&lock] {
        std::this_thread::sleep_for(std::chrono::seconds(1));
        lock.Release();
    });
    EXPECT_EQ(Play().find("多重起動"), std::string::npos);
    EXPECT_EQ(result, 0);
}

TEST_F(StartUpTest, KeepsSettingsThatItCannotRead)
{
    player.Write("Documents/Emberquill/Save/Config.dat", "something else");
    Run("-b");
    // "something else" has 14 bytes, so the unreadable file has been kept as the backup, while a
    // complete new Config.dat has taken its place.
    EXPECT_EQ(fs::file_size(GetSaved("Config.bak")), 14u);
    EXPECT_GT(fs::file_size(GetSaved("Config.dat")), 100u);
}

// A backup that is there at the start means that the game did not get to its end.
TEST_F(StartUpTest, DeletesBackupsOnlyAfterAGame)
{
    const std::string backup = player.Write("Documents/Emberquill/Save/Backup003.dat", "backup");
    Run("-b");
    // Without a sound device the game fails at the start. Neither this run nor the one before may
    // delete the backup; the play below, which reaches its end, does.
    Run({}, "SDL_AUDIODRIVER=none");
    EXPECT_EQ(WEXITSTATUS(result), EXIT_FAILURE);
    EXPECT_TRUE(fs::exists(backup));
    Play();
    EXPECT_FALSE(fs::exists(backup));
}

TEST_F(StartUpTest, AKilledGameGoesOnWhereItWas)
{
    // Marker 1 sets a flag, saves and then waits practically for ever, which leaves time for the
    // kill. Marker 2 continues from a save and never sets flag 1 itself.
    const std::string story = "marker 1\n    SetScriptFlag(1, 7)\n    AutoSave(1)\n    Wait(1000000, 2)\n"
                              "marker 2\n    SetScriptFlag(2, HasSaveData())\n    Continue()";
    sampledata::Content content;
    for (const auto& [name, bytes] : sampledata::CompileScripts({{"Night.txt", host::ToUtf8(story)}}))
        content.Add(sampledata::archive::kScript, name, std::string(bytes.begin(), bytes.end()));
    content.Write(player / "with");
    // Must come before the copy: it moves the real archive away, and at the end removes the copy
    // and brings the archive back.
    const Missing scripts(InGame("Script.pac"));
    fs::copy_file(player / "with/Script.pac", InGame("Script.pac"));

    PlayAndKill("5 start Night 1\n+1000000 expect state = Play", "Backup000.dat");
    ASSERT_TRUE(fs::exists(GetSaved("Backup000.dat")));

    // With this save gone, the game has to go on from what else the killed run left, such as
    // Backup000.dat.
    fs::remove(GetSaved("Save099.dat"));
    // The value 7 in flag 1 can only come from the save, and the wait for time shows that the
    // story stands in its long wait again.
    EXPECT_EQ(Play("5 start Night 2\n+0 until flag 1 = 7\n+0 expect flag 2 = 0\n+2 expect wait = Time").find("FAILED"),
              std::string::npos);
    EXPECT_EQ(result, 0);
    EXPECT_FALSE(fs::exists(GetSaved("Backup000.dat")));
}

TEST_F(StartUpTest, AKillAtAnyMomentOfASaveLosesNothing)
{
    for (int round = 0; round < 5; ++round)
    {
        // Saves of the round before would end the wait in PlayAndKill at once.
        fs::remove_all(player / "Documents");
        // Saves in every frame and is killed 0, 3, 6, 9 or 12 milliseconds after Save102.dat has
        // appeared, so the kills fall at different points of the saves that follow.
        PlayAndKill("repeat 100000\n +1 autosave\ndone", "Save102.dat", round * 3000);
        std::set<std::string> files;
        for (const auto& file : fs::directory_iterator(GetSaved("")))
            if (const std::string name = file.path().filename();
                name.ends_with(".dat") && name != "Config.dat" && name != "Script.dat")
            {
                EXPECT_TRUE(HasGoodChecksum(file.path())) << name << " in round " << round;
                files.insert(name);
            }
        EXPECT_TRUE(files.contains("Save099.dat") && files.contains("Save100.dat") && files.contains("Save101.dat"));
        // One of the two is enough, since the kill may come while the other is being replaced.
        EXPECT_TRUE(files.contains("Backup000.dat") || files.contains("Backup001.dat")) << "in round " << round;
    }
}

TEST_F(StartUpTest, AsksBeforeItOnlyChangesSettings)
{
    EXPECT_NE(Run("-c").find("コンフィグメニューを開きますか？"), std::string::npos);
    EXPECT_FALSE(fs::exists(GetSaved("Config.dat")));
}

TEST_F(StartUpTest, LooksForSettingsOfOtherGamesWhenAsked)
{
    const std::string nothing = "インポート可能な設定ファイルが見つかりませんでした";
    // Both calls are the same, so only what the first leaves in the player's folder makes the
    // second differ. Without a video driver each run ends when the window is to be made.
    EXPECT_EQ(Run("-i", "SDL_VIDEODRIVER=none").find(nothing), std::string::npos) << "a new player is asked anyway";
    EXPECT_NE(Run("-i", "SDL_VIDEODRIVER=none").find(nothing), std::string::npos);
}

TEST_F(StartUpTest, LooksForUpdatesWhenThePlayerWantsThem)
{
    // The answer is no version number, so a check that does take place ends in the network error
    // and not in an offer.
    const WebServer server({{"/", WebServer::Ok("no version")}});
    SystemData definition = sampledata::ParseDefinition(sampledata::Sources("Sample").Read("Tables/System.txt"));
    definition.offerUpdates = 1;
    definition.updateUrls[0] = server.Url("/");
    definition.updateQuestion = "調べますか？";
    const Missing movies(InGame("Movie.pac"));
    // With the archive away, the game takes its definition from this loose file. Missing brings
    // back only Movie.pac, so the folder has to be removed at the end of the test.
    WriteInGame("Movie/System.dat", sampledata::MakeDefinition(definition));

    EXPECT_NE(Run("-b").find("調べますか？"), std::string::npos);
    Play();
    // The question has been put but nobody has agreed, so the server must not have been asked.
    EXPECT_TRUE(server.GetRequests().empty());

    ChangeSettings([](Settings& settings) { settings.autoUpdate = 1; });
    EXPECT_NE(Play().find("ネットワーク接続時にエラーが発生しました"), std::string::npos);
    EXPECT_EQ(result, 0) << "and the game starts";
    Run("-u", "SDL_VIDEODRIVER=none");
    // The count covers the whole test: the play with autoUpdate made the one request, and the run
    // with -u added none.
    EXPECT_EQ(server.GetRequests().size(), 1u);
    fs::remove_all(InGame("Movie"));
}

TEST_F(StartUpTest, SaysThatThereIsNoSoundDevice)
{
    EXPECT_NE(Run({}, "SDL_AUDIODRIVER=none").find("\nDirectSoundの初期化に失敗しました\n"), std::string::npos);
}

TEST_F(StartUpTest, SaysThatThereIsNoWindow)
{
    EXPECT_NE(Run({}, "SDL_VIDEODRIVER=none").find("ウィンドウの作成に失敗しました"), std::string::npos);
}

TEST_F(StartUpTest, SaysThatNothingCanDrawItsScreen)
{
    SystemData definition = sampledata::ParseDefinition(sampledata::Sources("Sample").Read("Tables/System.txt"));
    // So wide a screen is more than the drawing engine can set up, while the rest of the
    // definition stays valid.
    definition.baseWidth = 20'000;
    const Missing movies(InGame("Movie.pac"));
    WriteInGame("Movie/System.dat", sampledata::MakeDefinition(definition));
    EXPECT_NE(Run().find("描画エンジンの初期化に失敗しました"), std::string::npos);
    fs::remove_all(InGame("Movie"));
}

TEST_F(StartUpTest, AsksForMissingContent)
{
    const Missing sounds(InGame("Sound.pac"));
    EXPECT_NE(Run().find("灯りの消えた夜: ゲームのデータが見つかりません。"), std::string::npos);
}

TEST_F(StartUpTest, TellsOfAFullDiskWhenNoFrameIsLeftForIt)
{
    // Acts like a full disk: a folder that is not empty has the name of the temporary file, so the
    // settings cannot be written.
    player.Write("Documents/Emberquill/Save/Config.tmp/in the way", "");
    const std::string loss = "灯りの消えた夜: ディスクに書き込めず、記録が残りません\n";
    // A play that ends at frame 0 leaves no time to show the notice on the screen, so it has to
    // appear in the output. After 200 frames it has been shown and is not repeated.
    EXPECT_NE(Play("0 expect state = Play").find(loss), std::string::npos);
    EXPECT_EQ(Play("200 expect state = Play").find(loss), std::string::npos) << "the notice has gone";
    const Missing sounds(InGame("Sound.pac"));
    EXPECT_TRUE(Run().ends_with("データのある場所を用意してください。\n"))
        << "a game that has not begun has no notices";
}

TEST_F(StartUpTest, NamesTheSystemSoundThatIsMissing)
{
    sampledata::Content content;
    // The archive is complete but for one sound, so the message must name just this one.
    AddSystemSounds(content, "Mascot");
    content.Write(player / "without");
    const Missing sounds(InGame("Sound.pac"));
    fs::copy_file(player / "without/Sound.pac", InGame("Sound.pac"));
    EXPECT_NE(Run().find("システムSE(SystemSE_Mascot)の初期化に失敗しました"), std::string::npos);
}

} // namespace
