#pragma once

#include "ui/ObjectPointer.h"

#include <memory>
#include <vector>

class CScript;
struct MenuRow;

// What else on screen makes room for menus: gauges, notices, the party's figures. The program lists them once at
// start-up, in the order in which they are asked.
struct MenuCompanion
{
    const char* name;
    // Either may be null.
    void (*menuOpened)(int type);        // MenuType
    void (*menusClosed)(bool keepsBase); // with `keepsBase` another menu follows at once
};

extern std::vector<MenuCompanion> g_menuCompanions;

// Shows a page of help when the player comes to something for the first time. Null in a game without help.
inline void (*g_unlockHelp)(int page) = nullptr;

// Opens, changes and closes all menus, and puts around them what they share: the dimmed scene, title, tabs, scroll bar,
// first-time help, and the scripts that the game runs before and after. How a menu is made is in its MenuMaker.
// Main thread only.
class CMenuManager
{
public:
    static CMenuManager& GetInstance();

    // `type`: MenuType. Save and load menus take the argument.
    void OpenMenu(int type, int argument = 0);
    // The same when the player leaves the running game for it: a notice that he still sees there would cover the menu.
    void OpenOverGame(int type);
    // From the open menu to another one. Menus can take the way to the party menu as a step back within themselves.
    void SwitchMenu(int type, int argument = 0);
    // With `keepsBase` the background, the title, the system bar and the menus that lie under others stay.
    void CloseAll(bool keepsBase = false);
    // The back button of the open menu.
    void GoBack();

    // Around every menu; the second where control goes back to the story.
    void OnMenuOpened();
    void OnMenuClosed();

    void ShowGameWindows();
    void HideGameWindows();

    // Something still moves in or out, so the player's input waits.
    bool IsMenuAnimating() const;

    // A popup lies over the open menu: the press that dismisses it does nothing else. (Back closes a quest's sheet.)
    bool IsUnderPopup() const;

    // A step of the frame, before the system command: menus take the input when they have opened, the story gets it
    // back when they have closed.
    void Update();

    // What scripts do when menus open and close: anew when another definition of the game is in use.
    void LoadScripts();

    // The next time all menus close, the story's texts are drawn anew and the settings are saved.
    bool m_bSettingsChanged = false;
    bool m_bOpenedByScript = false; // a command has opened a menu; nothing depends on it

private:
    CMenuManager();
    ~CMenuManager();

    void MakeMenu(const MenuRow& menu, int argument);
    void ShowBars(const MenuRow& menu);
    void ApplySettings();

    std::unique_ptr<CScript> m_openScript; // null: the game has none
    std::unique_ptr<CScript> m_closeScript;
    CObjectPointer m_background;
    bool m_bOverStory = false; // opened from what is being told, not from the camp
};

// The quest window that is open, if any, begins to close and counts as gone.
void CloseQuestWindow();
