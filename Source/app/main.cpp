#include "app/IdleFrame.h"
#include "app/SignUp.h"
#include "app/UpdateCheck.h"
#include "app/play/RecordedPlay.h"
#include "engine/platform/file/Paths.h"
#include "engine/platform/window/MessageLoop.h"
#include "engine/platform/window/ProgramIcon.h"
#include "game/GameManager.h"
#include "game/save/ConfigFile.h"
#include "game/save/SaveSlots.h"
#include "game/save/SaveWriter.h"
#include "host/Paths.h"
#include "host/Process.h"
#include "host/dialog/DialogWindow.h"
#include "host/dialog/Dialogs.h"
#include "host/window/SystemEnd.h"
#include "menu/camp/Camp.h"
#include "state/ControllerState.h"
#include "state/GameData.h"
#include "state/SystemData.h"

#include <csignal>
#include <cstdlib>

namespace
{

// The arguments as one: a switch counts only when it stands alone.
std::string GetCommandLine(int argc, char** argv)
{
    std::string line;
    for (int i = 1; i < argc; ++i)
        line += (i > 1 ? " " : "") + std::string(argv[i]);
    return line;
}

bool AskForConfigStart()
{
    return host::MessageBox("インストール中にゲームの環境設定が可能です\nコンフィグメニューを開きますか？",
                            g_systemData.title, host::Buttons::YesNo) == host::Answer::Yes;
}

// Game and settings tool would write over each other's settings, and so would two games. Both programs take the game's
// name first: whoever has it is the only one to look at the tool's.
bool IsOnlyOne(host::NamedLock& game)
{
    const std::string name = "Vostrel " + g_systemData.titleId;
    const char* reason = nullptr;
    if (!game.Await(name))
        reason = "多重起動はできません。";
    else if (!host::NamedLock().Acquire(name + " Brightgate"))
        reason = "起動設定ツールが起動中です。";
    if (!reason)
        return true;
    game.Release(); // the tool may start a game while the player reads this
    host::MessageBox(reason, g_systemData.title);
    return false;
}

// What the player has read and set stays, also when the display has gone away under the game.
void KeepProgress()
{
    g_saveWriter.Finish();
    SaveConfigFile();
    GetGameManager().SaveReadFlags();
}

} // namespace

int main(int argc, char** argv)
{
    std::signal(SIGXFSZ, SIG_IGN); // a file that may not grow any more is like a full disk
    RecordedPlay::Begin(argc, argv);
    const std::string commandLine = GetCommandLine(argc, argv);
    host::SetWorkingFolder(GetProgramFolder());
    host::SetDialogIcon(GetProgramIcon);
    SignUp();
    if (!LoadGameData("System.dat"))
    {
        host::MessageBox("設定ファイルの読み込みに失敗しました。");
        return EXIT_FAILURE;
    }
    CGameManager& game = GetGameManager();
    if (commandLine == "-b")
    {
        game.Initialize(commandLine, true);
        return EXIT_SUCCESS;
    }
    if (!RecordedPlay::IsOn() || RecordedPlay::IsWatched())
        host::WatchSystemEnd(KeepProgress);
    g_bConfigStart = commandLine == "-c";
    if (g_bConfigStart && !AskForConfigStart())
        return EXIT_SUCCESS;

    host::NamedLock lock;
    if (!IsOnlyOne(lock))
        return EXIT_FAILURE;
    const bool isStarted = game.Initialize(commandLine, false);
    if (isStarted && !GetMessageLoop().RunMessageLoop(RecordedPlay::IsOn() ? RecordedPlay::OnFrame : OnIdleFrame) &&
        !g_bQuitting)
        SaveLeftGame();
    game.Finalize();
    if (!isStarted)
        return HasStartedUpdate() ? EXIT_SUCCESS : EXIT_FAILURE;
    SettleBackups(); // those that are there at the next start come from a game that did not get this far
    return RecordedPlay::GetResult();
}
