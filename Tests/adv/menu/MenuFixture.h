/*
 * Sets up the sample game with sprites, settings, window and input, so that tests can play its
 * menus. Play takes a written recording and runs it frame by frame through the same globals as the
 * game: window events, input, hotkeys, menus, then the script. The constructor's order matters, as
 * the sprite files must be written before the folder is opened and loaded from. Afterwards the
 * menus are closed and their makers forgotten.
 */
#pragma once

#include "GameFixture.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemCommand.h"
#include "game/GameManager.h"
#include "game/MainWindow.h"
#include "host/window/Events.h"
#include "host/window/RecordedInput.h"
#include "sampledata/sprite/Sprite.h"
#include "state/SampleGame.h"
#include "state/Settings.h"
#include "ui/SystemSprites.h"
#include "ui/widgets/Button.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

// The sample game's menus in its window, played with written-down input. The sprites have their sizes, but no
// pictures.
class MenuFixture : public GameFixture
{
protected:
    MenuFixture()
    {
        for (const char* name : {"System", "Window", "AnimeButton", "TitleBar"})
            WriteSprite(name);
        g_settings = DefaultSettings();
        g_contentPack->OpenFolder(m_game.folder / "");
        LoadSystemSprites();
        GetMainWindow().Create();
        g_input = std::make_unique<CInput>();
        g_input->SetKeyAssign(0, 0, GetKeys());
        for (int bit = 0; bit < CInput::kBits; ++bit)
            g_input->SetRepeatDelay(bit, 0);
        CInput::ButtonMap buttons{};
        // Every joypad button is mapped to the input bit of its own number.
        for (std::uint8_t i = 0; i < buttons.size(); ++i)
            buttons[i] = i;
        g_input->CreateJoypad(0, buttons);
        g_bWindowActive = true;
        Play("0 move 0 0; 130 wheel 0"); // until the mouse rests, wherever the last test has left it
    }

    ~MenuFixture() override
    {
        // The menu manager is shared and outlives the fixture, so open menus would reach the next
        // test.
        CMenuManager::GetInstance().CloseAll();
        g_menuMakers.clear();
    }

    static CInput::KeyTable GetKeys()
    {
        // The index is the input bit. The directions take the even bits from 0 to 6, clockwise
        // from up, and bits not named here have no key.
        CInput::KeyTable keys{};
        keys[0] = host::key::Up;
        keys[2] = host::key::Right;
        keys[4] = host::key::Down;
        keys[6] = host::key::Left;
        keys[8] = host::key::Enter;
        keys[9] = host::key::Escape;
        keys[10] = host::key::C;
        keys[11] = host::key::Tab;
        return keys;
    }

    void WriteSprite(const std::string& name)
    {
        const sampledata::Sources sources(m_source);
        const auto sheet = sampledata::ReadSprite([&](const std::string& file) { return sources.Read(file); },
                                                  "Sprites/" + name + ".txt");
        const std::vector<std::uint8_t> bytes = sheet.file.Write();
        // The stream is a temporary, so the file is closed and complete at the end of this
        // statement.
        std::ofstream(m_game.folder / (name + ".spm"), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    }

    // Runs the frames of the recording and a few more. Places in it are the game's: <x y>.
    static void Play(std::string text, int rest = 12)
    {
        const Rect view = GetMainWindow().GetViewRect();
        for (std::size_t at; (at = text.find('<')) != std::string::npos;)
        {
            const std::size_t end = text.find('>', at);
            int x = 0;
            int y = 0;
            std::sscanf(text.c_str() + at, "<%d %d>", &x, &y);
            // Rounded up, so that the window's pixel lies within the game's. With 1280 shown on
            // 1920, x = 3 gives 4.5 and so 5, which is still in game pixel 3; 4 would belong to
            // pixel 2.
            x = view.left + (x * view.Width() + g_nBaseScreenWidth - 1) / g_nBaseScreenWidth;
            y = view.top + (y * view.Height() + g_nBaseScreenHeight - 1) / g_nBaseScreenHeight;
            text.replace(at, end + 1 - at, std::to_string(x) + " " + std::to_string(y));
        }
        host::RecordedInput recording(text);
        // The rest counts down only in frames where the recording is finished, so by default about
        // 12 frames follow for menus to react.
        for (; rest > 0; rest -= recording.IsFinished())
        {
            recording.Step({});
            // All events of this step are handed out before the input is polled, so the menus see
            // them in the same frame.
            while (host::DispatchEvent())
                ;
            GetGameManager().PollInput();
            GetSystemCommand().UpdateHotkeys();
            CMenuManager::GetInstance().Update();
            GetSystemCommand().FollowMouse();
            GetSystemCommand().Update();
            if (g_mainScript)
                UpdateScript();
            RunFrames(1);
        }
    }

    // -1 means that nothing has the focus.
    static int GetFocus() { return g_focus ? g_focus->m_nId : -1; }

    // Taken from the working directory, so the tests must be started where Sample lies.
    std::filesystem::path m_source = std::filesystem::current_path() / "Sample";
    SampleGame m_game;
};
