#include "GameFixture.h"
#include "adv/menu/FocusMemory.h"
#include "adv/menu/MenuManager.h"
#include "adv/menu/SystemCommand.h"
#include "engine/graphics/SurfaceManager.h"
#include "engine/graphics/sprite/AnimeManager.h"
#include "engine/platform/window/Input.h"
#include "game/GameManager.h"
#include "game/MainWindow.h"
#include "host/window/Events.h"
#include "host/window/RecordedInput.h"
#include "sampledata/sprite/Sprite.h"
#include "scenes/SampleMenu.h"
#include "state/InputState.h"
#include "state/SampleGame.h"
#include "state/Settings.h"
#include "ui/widgets/ScrollBar.h"
#include "ui/widgets/TabBar.h"
#include "ui/widgets/TitleBar.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <initializer_list>
#include <map>
#include <string>

using scenes::CSampleMenu;

namespace
{

// The sample game's menus in its window, played with written-down input. The sprites have their sizes, but no
// pictures.
class Menu : public GameFixture
{
protected:
    Menu()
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
        for (std::uint8_t i = 0; i < buttons.size(); ++i)
            buttons[i] = i;
        g_input->CreateJoypad(0, buttons);
        g_bWindowActive = true;
        g_nWaitWord = WaitWord::Menu;
        g_menuMakers = {CSampleMenu::GetMaker()};
        Play("130 wheel 0"); // until the mouse rests
        CMenuManager::GetInstance().OpenMenu(MenuType::Settings);
        Play("");
    }

    ~Menu() override
    {
        CMenuManager::GetInstance().CloseAll();
        g_menuMakers.clear();
    }

    static CInput::KeyTable GetKeys()
    {
        CInput::KeyTable keys{};
        keys[0] = host::key::Up;
        keys[2] = host::key::Right;
        keys[4] = host::key::Down;
        keys[6] = host::key::Left;
        keys[8] = host::key::Enter;
        keys[9] = host::key::Escape;
        keys[11] = host::key::Tab;
        return keys;
    }

    void WriteSprite(const std::string& name)
    {
        const sampledata::Sources sources(m_source);
        const auto sheet = sampledata::ReadSprite([&](const std::string& file) { return sources.Read(file); },
                                                  "Sprites/" + name + ".txt");
        const std::vector<std::uint8_t> bytes = sheet.file.Write();
        std::ofstream(m_game.folder / (name + ".spm"), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    }

    // Runs the frames of the recording and a few more. Places in it are the game's: <x y>.
    static void Play(std::string text)
    {
        const Rect view = GetMainWindow().GetViewRect();
        for (std::size_t at; (at = text.find('<')) != std::string::npos;)
        {
            const std::size_t end = text.find('>', at);
            int x = 0;
            int y = 0;
            std::sscanf(text.c_str() + at, "<%d %d>", &x, &y);
            x = view.left + (x * view.Width() + g_nBaseScreenWidth - 1) / g_nBaseScreenWidth;
            y = view.top + (y * view.Height() + g_nBaseScreenHeight - 1) / g_nBaseScreenHeight;
            text.replace(at, end + 1 - at, std::to_string(x) + " " + std::to_string(y));
        }
        host::RecordedInput recording(text);
        for (int rest = 12; rest > 0; rest -= recording.IsFinished())
        {
            recording.Step({});
            while (host::DispatchEvent())
                ;
            GetGameManager().PollInput();
            CMenuManager::GetInstance().Update();
            GetSystemCommand().FollowMouse();
            GetSystemCommand().Update();
            g_objectManager->Update(0);
            g_objectManager->FlushNewObjects();
            g_objectManager->FlushDeadObjects();
        }
    }

    // `act` writes down how the device presses and releases a button.
    void PlayWithButtons(const std::function<std::string(const std::string& button, bool isDown)>& act)
    {
        const auto write = [&](std::initializer_list<const char*> buttons) {
            std::string text;
            for (const std::string button : buttons)
                text += "+3 " + act(button, true) + "\n+2 " + act(button, false) + "\n";
            return text;
        };
        const auto tap = [&](std::initializer_list<const char*> buttons) { Play(write(buttons)); };
        tap({"Up", "Up", "Right", "Enter"});
        ASSERT_TRUE(g_checkWindow);
        tap({"Left", "Enter"});
        EXPECT_FALSE(g_checkWindow);
        EXPECT_EQ(GetMenu().GetPurse(), 300);

        tap({"Up", "Up", "Enter"});
        EXPECT_EQ(GetMenu().GetChosenRow(), CSampleMenu::kRows - 1);
        tap({"Down", "Enter"});
        EXPECT_EQ(GetMenu().GetPurse(), 250);
        EXPECT_EQ(g_scrollBar->GetPosition(), 0);

        const int volume = g_settings.masterVolume;
        tap({"Down", "Down", "Down", "Down"});
        Play("0 " + act("Enter", true) + "\n" + write({"Right", "Right"}) + "+1 " + act("Enter", false));
        EXPECT_EQ(g_settings.masterVolume, volume + 2);

        tap({"Escape"});
        EXPECT_EQ(g_nControllerState, ControllerState::Play);
        EXPECT_FALSE(GetMenuObject(MenuType::Settings));
    }

    static CSampleMenu& GetMenu() { return static_cast<CSampleMenu&>(*GetMenuObject(MenuType::Settings)); }

    std::filesystem::path m_source = std::filesystem::current_path() / "Sample";
    SampleGame m_game;
};

} // namespace

// The same way through the menu with keys and with a pad: a question, the far end of the list and back, a purchase,
// the volume, and out.
TEST_F(Menu, IsPlayedWithKeysAlone)
{
    PlayWithButtons([](const std::string& button, bool isDown) { return (isDown ? "press " : "release ") + button; });
}

TEST_F(Menu, IsPlayedWithAPadAlone)
{
    PlayWithButtons([](const std::string& button, bool isDown) -> std::string {
        static const std::map<std::string, std::string> angles = {
            {"Up", "0"}, {"Right", "9000"}, {"Down", "18000"}, {"Left", "27000"}};
        if (const auto angle = angles.find(button); angle != angles.end())
            return "pad 0 hat " + (isDown ? angle->second : "-1");
        return std::string("pad 0 ") + (isDown ? "press " : "release ") + (button == "Enter" ? "0" : "1");
    });
}

TEST_F(Menu, IsPlayedWithTheMouseAlone)
{
    Play("0 click <780 86>"); // a question
    ASSERT_TRUE(g_checkWindow);
    Play("0 move <560 391>; 2 click <560 600>"); // yes was under the pointer, but it has left
    EXPECT_TRUE(g_checkWindow);
    Play("0 click <560 391>");
    EXPECT_EQ(GetMenu().GetPurse(), 300);

    Play("0 move <1270 43>; 1 mouse press left; 3 move <1270 640>; 5 mouse release left"); // the thumb to the end
    EXPECT_EQ(g_scrollBar->GetPosition(), g_scrollBar->GetLastPosition());
    Play("0 click <900 615>");
    EXPECT_EQ(GetMenu().GetChosenRow(), CSampleMenu::kRows - 1);
    Play("0 move <900 400>; 1 wheel 2");
    EXPECT_EQ(g_scrollBar->GetPosition(), g_scrollBar->GetLastPosition() - 2 * 40 * g_settings.scrollAmount);
    Play("0 move <1270 606>; 1 mouse press left; 3 move <1270 20>; 5 mouse release left");
    EXPECT_EQ(g_scrollBar->GetPosition(), 0);

    Play("0 click <780 198>; 4 click <650 232>; 8 click <704 272>");
    EXPECT_EQ(g_settings.windowMode, 1);
    EXPECT_EQ(g_settings.confineCursor, 1);
    EXPECT_EQ(g_settings.masterVolume, 10);
    Play("0 click <1208 688>");
    EXPECT_EQ(g_nControllerState, ControllerState::Play);
    EXPECT_FALSE(g_titleBar || g_tabBar || g_systemBar || g_scrollBar || GetMenuObject(MenuType::Settings));
}

// A click counts where the pointer rests, however long it has been resting and wherever the keys have been.
TEST_F(Menu, ARestingMouseClicksWhatItPointsAt)
{
    Play("0 move <600 86>; 10 tap Down; 200 click <600 86>");
    EXPECT_EQ(GetMenu().GetPurse(), 750);
}

// A place that was chosen from lies under the menus that follow; a menu opened twice begins anew.
TEST_F(Menu, ChangesToAnother)
{
    class CPlain final : public CObject
    {
        void Close() override { Release(); }
    };
    const auto make = [](int) -> CObject* { return RegisterObject(std::make_unique<CPlain>()); };
    static bool staysInside = true;
    g_menuMakers = {{MenuType::Location, make},
                    {MenuType::Party, make},
                    {.type = MenuType::Weapon, .make = make, .stepBack = [] { return staysInside; }}};
    CMenuManager& menus = CMenuManager::GetInstance();
    menus.CloseAll();
    menus.OpenMenu(MenuType::Location);
    const CObjectPointer place = GetMenuObject(MenuType::Location);
    menus.OpenMenu(MenuType::Location);
    EXPECT_TRUE(place);

    menus.SwitchMenu(MenuType::Weapon);
    EXPECT_TRUE(place);
    const CObjectPointer weapons = GetMenuObject(MenuType::Weapon);
    menus.SwitchMenu(MenuType::Party); // only out of a part of the menu
    EXPECT_EQ(g_currentMenuType, MenuType::Weapon);
    EXPECT_TRUE(weapons);
    staysInside = false;
    menus.GoBack();
    EXPECT_EQ(g_currentMenuType, MenuType::Party);
    EXPECT_FALSE(weapons);

    const CObjectPointer party = GetMenuObject(MenuType::Party);
    menus.OpenMenu(MenuType::Party);
    EXPECT_FALSE(party);
    menus.GoBack();
    EXPECT_EQ(g_currentMenuType, MenuType::None);
    EXPECT_FALSE(place);
}

// What the player has switched off counts as agreed.
TEST_F(Menu, QuestionsCanBeSwitchedOff)
{
    g_checkWindowAnswer = false;
    AskFirst(CheckKind::ToTitle, PendingConfirmation::ToTitle);
    ASSERT_TRUE(g_checkWindow);
    Play("0 click <600 410>; 4 click <560 370>"); // not again; yes
    EXPECT_FALSE(g_checkWindow);
    EXPECT_TRUE(g_checkWindowAnswer);
    EXPECT_EQ(g_settings.confirmTitle, 0);

    g_checkWindowAnswer = false;
    AskFirst(CheckKind::ToTitle, PendingConfirmation::ToTitle);
    EXPECT_FALSE(g_checkWindow);
    EXPECT_TRUE(g_checkWindowAnswer);

    AskFirst(CheckKind::Quit, PendingConfirmation::Quit);
    Play("2 tap Down; 4 tap Enter; 8 tap Up; 12 tap Left; 16 tap Enter"); // the same with keys
    EXPECT_FALSE(g_checkWindow);
    EXPECT_TRUE(g_checkWindowAnswer);
    EXPECT_EQ(g_settings.confirmExit, 0);
}
