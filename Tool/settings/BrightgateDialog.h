#pragma once

#include "engine/platform/window/Dialog.h"
#include "host/Process.h"
#include "settings/SettingPage.h"
#include "settings/SystemInfoPage.h"

#include <cstdint>
#include <string>
#include <vector>

// The window of the settings tool: its two pages, and the buttons that start the game, save or only leave.
//
// Of "Save\Config.dat" it knows the settings alone. Everything behind them goes back into the file as it was.
// All buttons end the message loop. g_systemData must be there.
class CBrightgateDialog : public CDialog
{
public:
    // The lock that keeps the game and other copies of the tool away. It is given back when the game starts.
    explicit CBrightgateDialog(host::NamedLock& lock) : m_lock(lock) {}

    // Shows the settings. When there are none that can be read, the player is told and the message loop ends.
    // False without a display.
    bool Create();

    // The settings could not be read or written, or the game not be started. The player knows.
    bool HasFailed() const { return m_hasFailed; }

private:
    void OnInitDialog() override;
    void OnCommand(int id) override;

    bool LoadConfig();
    void SaveConfig();
    void StartGame();

    host::NamedLock& m_lock;
    CSettingPage m_settingPage;
    CSystemInfoPage m_systemInfoPage;

    std::string m_configPath;
    bool m_hasFailed = false;
    std::int32_t m_version = 0;
    std::vector<std::uint8_t> m_tail; // what the file holds behind the settings
};
