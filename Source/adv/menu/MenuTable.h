#pragma once

#include "state/ControllerState.h"
#include "ui/ObjectPointer.h"
#include "ui/widgets/ButtonKind.h"

#include <vector>

// What the menus share needs to know of each of them.
struct MenuRow
{
    // What becomes of a menu of this type that is open already.
    enum class Existing
    {
        Released,
        Closed, // it moves out while the new one moves in
        Kept,
        Ignored, // it is there all the time
    };

    struct CharacterBar
    {
        bool isShown = false;
        int mode = 0;
        bool isActive = false;
    };

    int type = MenuType::None;
    Existing existing = Existing::Released;
    int title = -1; // animation of the title bar
    bool hasTabs = true;
    bool hasBgmTitle = true;
    bool hasSound = true;
    CharacterBar characterBar = {};
    int helpPage = -1; // shown at the first time

    // The focus among its buttons.
    ButtonKinds kinds = {};
    int* lastFocus = nullptr;
    int* scroll = nullptr;      // position of its list
    int scrollStep = 1;         // of one wheel notch, times the player's scroll amount
    bool followsFocus = false;  // the list scrolls so that the focused button can be seen
    bool staysInRow = false;    // left and right
    bool staysInColumn = false; // up and down
    bool staysInKind = false;   // up and down, among the buttons of the focused one's kind
};

// Null when there is no such menu.
const MenuRow* FindMenuRow(int type);

// How a menu is made. The program lists the makers of all floors once at start-up.
struct MenuMaker
{
    struct Scroll
    {
        int position = -1; // below 0: it has no list, or makes the scroll bar itself
        int page = 0;
        int total = 0;
    };

    int type; // MenuType
    // Registers the menu, or opens one that is always there. `argument` is OpenMenu's.
    CObject* (*make)(int argument);

    Scroll (*getScroll)() = nullptr;
    bool (*isAnimating)() = nullptr; // it moves in or out, so the player's input waits
    // On the way to the party menu: true when it only left a part of itself, or is busy.
    bool (*stepBack)() = nullptr;
    // Back leads from it out of the menus. When the script waits for the menu, it has to answer, or stays open.
    void (*leave)(bool isAwaited) = nullptr;
};

extern std::vector<MenuMaker> g_menuMakers;

const MenuMaker* FindMenuMaker(int type);

// The open menu of a type. Its list is refreshed when it has scrolled.
CObjectPointer& GetMenuObject(int type);
