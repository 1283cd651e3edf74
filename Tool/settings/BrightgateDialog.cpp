/*
 * Runs a window with two tabs around the shared g_settings and one save file. Initialising builds
 * both pages, reads the file into g_settings and shows the window only if that worked. A button
 * press writes the setting page back to g_settings and the file, unless it is the leaving one,
 * then starts the game if asked and ends the message loop. Saving relies on the path, version and
 * tail that loading kept.
 */
#include "settings/BrightgateDialog.h"

#include "engine/platform/file/File.h"
#include "engine/platform/window/DialogObject.h"
#include "engine/platform/window/MessageLoop.h"
#include "host/Files.h"
#include "host/Paths.h"
#include "host/dialog/Dialogs.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "state/UserFiles.h"

namespace
{

using Kind = host::DialogItemKind;

constexpr int kStart = 1;
// Shares its value with Cancel, so a Cancel command also ends the tool without saving.
constexpr int kLeave = DialogButton::Cancel;
constexpr int kSave = 3;
constexpr int kTabs = 1014;

const host::DialogTemplate kLook{"起動設定ツール",
                                 600,
                                 0,
                                 {
                                     {Kind::Tabs, kTabs},
                                     {Kind::Row,
                                      0,
                                      {},
                                      {{Kind::Button, kStart, "起動(&E)"},
                                       {Kind::Space},
                                       {Kind::DefaultButton, kSave, "設定を保存して終了(&S)"},
                                       {Kind::Button, kLeave, "終了(&X)"}}},
                                 }};

std::string GetGameProgram()
{
    return host::ToDiskPath(host::GetFullPath(g_systemData.programFile));
}

} // namespace

bool CBrightgateDialog::Create()
{
    return CDialog::Create(kLook);
}

void CBrightgateDialog::OnInitDialog()
{
    SetTitle(g_systemData.title + " 起動設定ツール");
    CDialogObject tabs;
    tabs.AttachById(*this, kTabs, "IDC_TAB1");
    // The pages attach to the tab control, so it comes first; their controls must exist before
    // Load() fills them.
    m_settingPage.Create(tabs);
    m_systemInfoPage.Create(tabs);

    if (LoadConfig())
    {
        m_settingPage.Load(g_settings);
        Show();
    }
    else
    {
        m_hasFailed = true;
        host::MessageBox("設定ファイルのバージョンが違います。");
        GetMessageLoop().Quit();
    }
}

void CBrightgateDialog::OnCommand(int id)
{
    // Saving comes before the start, so that the new settings are in the file when the game is
    // launched.
    if (id != kLeave)
        SaveConfig();
    if (id == kStart)
        StartGame();
    GetMessageLoop().Quit();
}

// The game writes the first file; only it knows what belongs there.
bool CBrightgateDialog::LoadConfig()
{
    m_configPath = FindUserDataFolder() + "Save\\Config.dat";
    if (!host::GetFileInfo(m_configPath))
        host::RunProgram(GetGameProgram(), {"-b"}); // it may ask the player something

    CFile file;
    // The result of the run above is not looked at: whether the file opens now decides.
    if (!file.Open(m_configPath))
        return false;
    g_settings = {};
    m_version = file.ReadInt();
    file.SkipString();
    // Fills the struct byte for byte, so the layout of Settings is part of the file format.
    if (!file.ReadCompressed(&g_settings, sizeof g_settings) || file.HasFailed())
        return false;
    m_tail.resize(file.GetRemaining());
    return file.Read(m_tail.data(), static_cast<std::uint32_t>(m_tail.size())) == m_tail.size();
}

void CBrightgateDialog::SaveConfig()
{
    m_settingPage.Save(g_settings);
    // The whole file is put together in memory, in the order in which LoadConfig() reads it,
    // before anything goes to the disk.
    std::vector<std::uint8_t> bytes;
    CFile file(bytes);
    file.WriteInt(m_version);
    file.WriteString(g_systemData.title);
    file.WriteCompressed(&g_settings, sizeof g_settings);
    file.Write(m_tail.data(), static_cast<std::uint32_t>(m_tail.size()));
    if (!WriteFileSafely(m_configPath, bytes))
    {
        m_hasFailed = true;
        host::MessageBox("コンフィグファイルを作成できませんでした。");
    }
}

// Which refuses to run beside this tool.
void CBrightgateDialog::StartGame()
{
    m_lock.Release();
    if (!host::StartProgram(GetGameProgram(), {}))
    {
        m_hasFailed = true;
        host::MessageBox("ゲームを起動できませんでした。", g_systemData.title);
    }
}
