// Starts the real tool without a display, so it tells what it would show.

#include "ProgramOutput.h"
#include "TempFolder.h"
#include "engine/platform/file/Paths.h"
#include "host/Paths.h"
#include "host/Process.h"
#include "host/Text.h"
#include "sampledata/Definition.h"
#include "state/SystemData.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace
{

// Copies the tool into a temporary folder of its own. The tool finds its data beside itself and
// not in the working folder: Run starts it from the root, and still the files each test puts into
// the folder decide the answer.
class SettingsStartUpTest : public testing::Test
{
protected:
    std::string Run() const
    {
        int result = 0;
        // Without the display variables no window can open. XDG_RUNTIME_DIR keeps the locks inside
        // the test's folder, and a tool that hangs is ended by timeout with status 124, which
        // fails the check below.
        const std::string output =
            GetProgramOutput("cd / && env -u DISPLAY -u WAYLAND_DISPLAY -u QT_QPA_PLATFORM XDG_RUNTIME_DIR='" +
                                 folder / "." + "' timeout 300 '" + folder / "Brightgate" + "'",
                             result);
        EXPECT_EQ(WEXITSTATUS(result), EXIT_FAILURE) << "none of these runs can start";
        return host::FromUtf8(output);
    }

    SettingsStartUpTest()
    {
        std::filesystem::copy_file(host::ToDiskPath(GetProgramFolder()) + "/Brightgate", folder / "Brightgate");
    }

    void WriteDefinition() const
    {
        sampledata::Content content;
        sampledata::WriteDefinition(sampledata::Sources("Sample"), content);
        content.Write(folder / ".");
    }

    TempFolder folder;
};

TEST_F(SettingsStartUpTest, SaysWhatIsMissing)
{
    // Each run gets one step further: no definition, then a definition whose table is missing,
    // then complete data, where only the window fails.
    EXPECT_EQ(Run(), "設定ファイルが見つかりませんでした。\n");
    SystemData definition;
    definition.packTable = "None.dat";
    folder.Write("Config/System.dat", sampledata::MakeDefinition(definition));
    EXPECT_EQ(Run(), "データファイルが見つかりませんでした。\n");
    WriteDefinition();
    EXPECT_EQ(Run(), "灯りの消えた夜: ウィンドウの作成に失敗しました\n");
}

TEST_F(SettingsStartUpTest, RefusesToRunBesideTheGameOrItself)
{
    WriteDefinition();
    // This process must use the same runtime folder as Run, or the tool would not see the lock
    // taken here.
    setenv("XDG_RUNTIME_DIR", (folder / ".").c_str(), 1);
    host::NamedLock lock;
    ASSERT_TRUE(lock.Acquire("Vostrel Emberquill"));
    EXPECT_EQ(Run(), "灯りの消えた夜: ゲーム本体が既に起動中です。\n");
    ASSERT_TRUE(lock.Acquire("Vostrel Emberquill Brightgate"));
    EXPECT_EQ(Run(), "灯りの消えた夜: 多重起動はできません。\n");
}

TEST_F(SettingsStartUpTest, WaitsForAGameThatIsEnding)
{
    WriteDefinition();
    setenv("XDG_RUNTIME_DIR", (folder / ".").c_str(), 1);
    host::NamedLock lock;
    ASSERT_TRUE(lock.Acquire("Vostrel Emberquill"));
    // The lock is let go while Run is under way, so the tool must wait for it instead of refusing
    // at once. The thread is declared after the lock and so joins before the lock is destroyed.
    const std::jthread end([&lock] {
        std::this_thread::sleep_for(std::chrono::seconds(1));
        lock.Release();
    });
    EXPECT_EQ(Run(), "灯りの消えた夜: ウィンドウの作成に失敗しました\n");
}

} // namespace
