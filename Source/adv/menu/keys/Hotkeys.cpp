/*
 * Looks once per update for a newly pressed hotkey and carries out the first one that applies, in
 * the fixed order of OnHotkey; UpdateHotkeys keeps in m_bHotkeyActed whether one did. Menu keys
 * are passed on as presses of their control bar button, the rest act directly. Fast mode comes
 * last and does not count as an action. Changes of the window mode go through g_settings first,
 * from where the game manager puts them into effect.
 */
#include "adv/menu/keys/Hotkeys.h"

#include "adv/menu/MenuManager.h"
#include "adv/menu/SystemCommand.h"
#include "adv/menu/bar/StoryBars.h"
#include "adv/scene/Movie.h"
#include "adv/scene/sound/Voice.h"
#include "engine/graphics/Draw.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/window/FrameTimer.h"
#include "engine/platform/window/Input.h"
#include "game/GameManager.h"
#include "game/MainWindow.h"
#include "host/Files.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/UserFiles.h"
#include "ui/ObjectSlots.h"
#include "ui/SystemSounds.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/Notices.h"

#include <cstdio>

namespace
{

constexpr int kLastScreenshot = 9999;

struct MenuKey
{
    std::int32_t Settings::*key;
    int button;
};

constexpr MenuKey kMenuKeys[] = {
    {&Settings::saveMenuKey, SystemButton::SaveMenu},
    {&Settings::loadMenuKey, SystemButton::LoadMenu},
    {&Settings::settingsMenuKey, SystemButton::SettingsMenu},
};

bool IsPressed(int key)
{
    return g_inputState.IsKeyPressed(static_cast<std::uint8_t>(key));
}

// A menu's key stands for its button on the control bar. Keys behind one that is not assigned do not count.
bool PressMenuButton()
{
    for (const auto& [key, id] : kMenuKeys)
    {
        if (g_settings.*key == host::key::None)
            return false;
        const CButton* const button = g_buttonList.Find(id);
        // Going on instead of returning gives another menu on the same key its turn when this
        // button is absent, hidden or not accepting input.
        if (!IsPressed(g_settings.*key) || !button || !g_stateMap.GetInt(key::MenuShown) || !button->AcceptsInput())
            continue;
        GetSystemCommand().ExecuteAction(id);
        if (!g_focus)
            CloseHelpChip();
        return true;
    }
    return false;
}

bool IsWindowModeKeyPressed()
{
    // While Alt is held, Enter takes the place of the configured key, which is then not looked at.
    const bool isAltHeld = g_inputState.IsKeyHeld(host::key::LeftAlt) || g_inputState.IsKeyHeld(host::key::RightAlt);
    return IsPressed(isAltHeld ? int{host::key::Enter} : g_settings.windowModeKey);
}

// The keyboard itself says whether the key is still down: frames whose input is ignored do not end it.
void UpdateFastMode()
{
    // Starting needs a new press in g_inputState; ending goes by the device.
    CFrameTimer& timer = GetFrameTimer();
    if (timer.IsPaced())
        timer.SetPaced(!IsPressed(g_settings.fastModeKey));
    else
        timer.SetPaced(!g_input->IsKeyHeld(static_cast<std::uint8_t>(g_settings.fastModeKey)));
}

// Empty when all numbers are taken.
std::string FindFreeScreenshotName(const std::string& folder)
{
    // The lowest free number wins, so a deleted 0003.bmp is filled again before higher numbers are
    // used.
    for (int number = 1; number <= kLastScreenshot; ++number)
    {
        char name[16];
        std::snprintf(name, sizeof name, "%04d.bmp", number);
        if (!host::GetFileInfo(folder + name))
            return name;
    }
    return {};
}

} // namespace

void CSystemCommand::UpdateHotkeys()
{
    // While the system is busy OnHotkey is not called at all, so fast mode also stays as it is.
    m_bHotkeyActed = !IsBusy() && OnHotkey();
}

bool CSystemCommand::OnHotkey()
{
    if (PressMenuButton())
        return true;
    if (IsWindowModeKeyPressed())
    {
        ToggleWindowMode();
        // Code that reads the input later in this frame must not take the Enter of Alt+Enter for a
        // decision.
        g_inputState.trigger = {};
        g_inputState.held = {};
        return true;
    }
    if (IsPressed(g_settings.panicKey) && !GetGameManager().IsInPanicMode() && !g_currentMovie)
    {
        GetGameManager().EnterPanicMode();
        return true;
    }
    if (IsPressed(g_settings.screenshotKey))
    {
        TakeScreenshot();
        return true;
    }
    if (IsPressed(g_settings.cheerVoiceKey) && PlayCheerVoice())
        return true;
    UpdateFastMode();
    return false;
}

void CSystemCommand::TakeScreenshot()
{
    const std::string folder = g_userDataFolder + "ScreenShot\\";
    host::CreateFolders(folder);
    const std::string name = FindFreeScreenshotName(folder);
    if (name.empty())
        return;
    // A running movie saves its own picture; otherwise the screen surface is written.
    auto* const movie = static_cast<CMovie*>(g_currentMovie.Get());
    if (movie ? movie->SaveScreenshot(folder + name) : g_screenSurface->SaveBmp(folder + name))
    {
        ShowInfoMessage(name + "に保存しました");
        return;
    }
    // Removes what a failed save may have left, so that the number stays free.
    host::RemoveFile(folder + name);
    PlaySystemSe(SystemSe::Fail);
}

void ToggleWindowMode()
{
    ChangeWindowMode(g_settings.windowMode == WindowMode::Window ? g_settings.fullScreenMode : WindowMode::Window);
}

void ChangeWindowMode(int mode)
{
    if (mode == g_settings.windowMode)
        return;
    // Must come before the mode changes, while the window still has its place.
    if (g_settings.windowMode == WindowMode::Window)
        GetMainWindow().RememberWindowPosition();
    g_settings.windowMode = mode;
    // Remembered for ToggleWindowMode, which returns to this mode from the window.
    if (mode != WindowMode::Window)
        g_settings.fullScreenMode = mode;
    GetGameManager().SetWindowMode();
}

bool PlayCheerVoice()
{
    // A negative number means that no character is chosen; the sound is then looked up by name,
    // and its absence is the one way to false.
    if (g_settings.systemVoiceCharacter >= 0)
        PlaySystemVoice(SystemVoiceLine::Cheer);
    else if (!PlaySystemVoice("Ganbare"))
        return false;
    // Comes after the lookup, so a missing sound does not cut off the voice that is playing.
    if (g_currentVoice)
        g_currentVoice->Release();
    return true;
}
