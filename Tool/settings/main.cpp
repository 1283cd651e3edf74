#include "engine/platform/file/Pack.h"
#include "engine/platform/file/Paths.h"
#include "engine/platform/window/MessageLoop.h"
#include "engine/platform/window/ProgramIcon.h"
#include "host/Paths.h"
#include "host/Process.h"
#include "host/dialog/Dialogs.h"
#include "settings/BrightgateDialog.h"
#include "state/GameData.h"

#include <csignal>
#include <cstdlib>

namespace
{

bool LoadDefinition()
{
    CPack pack;
    DataTable<PackRow> packs;
    const DefinitionError error = OpenDefinition(pack, "System.dat", g_systemData, packs);
    if (error == DefinitionError::NoDefinition)
        host::MessageBox("設定ファイルが見つかりませんでした。");
    else if (error == DefinitionError::NoPackList)
        host::MessageBox("データファイルが見つかりませんでした。");
    return error == DefinitionError::None;
}

// Game and settings tool would write over each other's settings, and so would two tools. The game's name comes first,
// as in the game.
bool IsOnlyOne(host::NamedLock& tool)
{
    const std::string name = "Vostrel " + g_systemData.titleId;
    const char* reason = nullptr;
    if (host::NamedLock game; !game.Await(name))
        reason = "ゲーム本体が既に起動中です。";
    else if (!tool.Acquire(name + " Brightgate"))
        reason = "多重起動はできません。";
    if (reason)
        host::MessageBox(reason, g_systemData.title);
    return !reason;
}

} // namespace

int main()
{
    std::signal(SIGXFSZ, SIG_IGN); // a file that may not grow any more is like a full disk
    host::SetWorkingFolder(GetProgramFolder());
    host::SetDialogIcon(GetProgramIcon);
    host::NamedLock lock;
    if (!LoadDefinition() || !IsOnlyOne(lock))
        return EXIT_FAILURE;
    CBrightgateDialog dialog(lock);
    if (!dialog.Create())
    {
        host::MessageBox("ウィンドウの作成に失敗しました", g_systemData.title);
        return EXIT_FAILURE;
    }
    GetMessageLoop().RunMessageLoop();
    return dialog.HasFailed() ? EXIT_FAILURE : EXIT_SUCCESS;
}
