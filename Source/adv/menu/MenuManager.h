#pragma once

#include <memory>
#include <string>
#include <vector>

class CAnime;
class CScript;

// What else on screen makes room for menus: gauges, notices, countdowns, the character bar, the BGM title. The
// program lists them once at start-up, in this order.
struct MenuCompanion
{
    const char* name;
    void (*menuOpened)(int type);      // MenuType; may be null, like the others
    void (*menusClosed)(bool keepsBase); // with `keepsBase` another menu follows at once
};

extern std::vector<MenuCompanion> g_menuCompanions;

// Windows of the story that are hidden behind menus and when the player puts them away.
struct StoryWindow
{
    const char* name;
    void (*show)();
    void (*hide)();
};

extern std::vector<StoryWindow> g_storyWindows;

// Opens, changes and closes all menus, and puts around them what they share: the dimmed scene, title, tabs, scroll
// bar, first-time help and the scripts that the game runs before and after. Main thread only.
class CMenuManager
{
public:
    static CMenuManager& GetInstance();

    // `type`: MenuType. `argument` is for the save and load menus.
    void OpenMenu(int type, int argument = 0);
    // From the open menu to another one. Inside a part of the weapon or costume menu the way to the party menu is
    // only a step back.
    void SwitchMenu(int type, int argument = 0);
    // With `keepsBase` the background, the title, the system bar and menus of the types 12 to 14 stay.
    void CloseAll(bool keepsBase = false);

    // Around every menu; the second where control goes back to the story.
    void OnMenuOpened();
    void OnMenuClosed();

    void ShowGameWindows();
    void HideGameWindows();

    // A menu still moves in or out.
    bool IsMenuAnimating() const;

    // "WeaponMenuParts.spm"; null when the game has none.
    const std::shared_ptr<CAnime>& GetPartsSprite() const { return m_partsSprite; }

    // The next full close shows the story's texts anew and writes the settings file.
    bool m_bSettingsChanged = false;

private:
    CMenuManager();
    ~CMenuManager();

    std::unique_ptr<CScript> m_openScript;
    std::unique_ptr<CScript> m_closeScript;
    std::shared_ptr<CAnime> m_partsSprite;
};
