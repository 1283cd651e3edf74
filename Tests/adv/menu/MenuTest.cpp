#include "adv/menu/MenuFixture.h"
#include "adv/menu/SampleMenu.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/ScrollBar.h"
#include "ui/widgets/TabBar.h"
#include "ui/widgets/TitleBar.h"

#include <functional>
#include <initializer_list>
#include <map>

namespace
{

// A menu with one of everything.
class Menu : public MenuFixture
{
protected:
    Menu()
    {
        g_nWaitWord = WaitWord::Menu;
        g_menuMakers = {CSampleMenu::GetMaker()};
        CMenuManager::GetInstance().OpenMenu(MenuType::Settings);
        Play("");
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

    Play("0 click <780 198>; 4 click <650 232>; 8 click <722 272>");
    EXPECT_EQ(g_settings.fontBold, 1);
    EXPECT_EQ(g_settings.alternativeWindow, 1);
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

// Ids follow neither age nor priority: a button that comes back gets a new one.
TEST_F(Menu, AClickReachesWhatIsDrawnOnTop)
{
    class COld final : public CButton
    {
    public:
        COld() : CButton(ButtonKind::Party)
        {
            m_nPriority = DrawPriority::Button;
            SetPos(1180, 660);
            m_nWidth = m_nHeight = 60;
        }
    };
    COld* const old = RegisterObject(std::make_unique<COld>());
    CMenuManager::GetInstance().CloseAll();
    CMenuManager::GetInstance().OpenMenu(MenuType::Settings);
    Play("");
    old->AddToButtonList();
    Play("0 click <1208 688>"); // back
    EXPECT_FALSE(g_bMenuOpen);
}

TEST_F(Menu, PagingKeysAlsoLeadThroughMenusWithoutAScrollBar)
{
    g_scrollBar->Release();
    GetSystemCommand().SetFocus(SystemButton::MasterVolume);
    const int y = g_focus->GetY();
    Play("0 tap End");
    const int last = GetFocus();
    EXPECT_GT(g_focus->GetY(), y);
    Play("0 tap Home");
    EXPECT_LT(g_focus->GetY(), y);
    Play("0 tap PageDown");
    EXPECT_EQ(GetFocus(), last);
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
    EXPECT_EQ(g_currentMenuType, MenuType::Location);
    EXPECT_TRUE(place);
    menus.CloseAll();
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

// Not to be asked again means yes from then on, which nobody wants who says no.
TEST_F(Menu, ARefusedQuestionIsAskedAgain)
{
    for (const char* refusal : {"8 tap Escape", "8 tap Up; 12 tap Enter"})
    {
        AskFirst(CheckKind::DeleteSave, PendingConfirmation::DeleteSlot);
        Play(std::string("2 tap Down; 4 tap Enter; ") + refusal);
        EXPECT_FALSE(g_checkWindow || g_checkWindowAnswer);
        EXPECT_EQ(g_settings.confirmDelete, 1);
    }
}

// Whoever plays with keys goes on from where he was; the mouse has it where it points.
TEST_F(Menu, TheFocusComesBackAfterAQuestion)
{
    const std::pair<const char*, int> answers[] = {
        {"4 tap Left; 8 tap Enter", SystemButton::MasterVolume},
        {"4 tap Escape", SystemButton::MasterVolume},
        {"4 click <690 370>", -1},
        {"4 click <560 370>", -1},
    };
    for (const auto& [answer, focus] : answers)
    {
        GetSystemCommand().SetFocus(SystemButton::MasterVolume);
        AskFirst(CheckKind::DeleteSave, PendingConfirmation::DeleteSlot);
        Play(answer);
        EXPECT_FALSE(g_checkWindow) << answer;
        EXPECT_EQ(GetFocus(), focus) << answer;
        g_nControllerState = ControllerState::Menu;
    }
}

TEST_F(Menu, TheFourthButtonLeadsToTheTabsOnlyFromEntries)
{
    GetSystemCommand().SetFocus(SystemButton::MasterVolume);
    Play("0 tap Tab");
    EXPECT_EQ(GetFocus(), SystemButton::FirstSettingsTab);

    CMenuManager::GetInstance().SwitchMenu(MenuType::Help); // it has no buttons here
    Play("20 tap Tab");
    EXPECT_EQ(GetFocus(), -1);
}

// The bar outlives a change of the menu, and the definition may have changed by then.
TEST_F(Menu, TheSystemBarIsLaidOutForEachMenu)
{
    const CObjectPointer bar = g_systemBar;
    const int y = g_buttonList.Find(SystemButton::Back)->GetY();
    g_systemData.tabBarLine -= 20;
    CMenuManager::GetInstance().SwitchMenu(MenuType::Help);
    Play("");
    EXPECT_EQ(g_systemBar, bar);
    EXPECT_EQ(g_buttonList.Find(SystemButton::Back)->GetY(), y - 20);
}
