#pragma once

#include "state/ControllerState.h"
#include "ui/ObjectPointer.h"
#include "ui/widgets/ButtonKind.h"

#include <memory>
#include <vector>

// What the menu manager and the system command know of a menu before it is opened.
struct MenuRow
{
    // What happens to a menu of this type that is open already.
    enum class Existing
    {
        Released,
        Kept,
        Ignored,
    };

    struct CharacterBar
    {
        bool isShown = false;
        int mode = 0;
        bool isActive = false;
    };

    int type; // MenuType
    int title = -1;           // animation of the title bar
    bool hasTabBars = true;
    bool hasBgmTitle = true;
    bool hasSound = true;
    Existing existing = Existing::Released;
    CharacterBar characterBar = {};
    int helpPage = -1; // shown at the first time

    // The focus among its buttons.
    ButtonKinds kinds;
    int* lastFocus = nullptr;    // button that had it last, kept while the program runs
    int* scrollPosition = nullptr; // likewise, of its list
    int scrollStep = 1;          // of one wheel notch, times the player's scroll amount
    bool followsFocus = false;   // the list scrolls so that the focused button can be seen
    bool staysInRow = false;     // left and right
    bool staysInColumn = false;  // up and down
};

// Null for a number that is no menu.
const MenuRow* FindMenuRow(int type);

// How the menus of the higher floors are made. The program lists them once at start-up.
struct MenuMaker
{
    int type;
    // Registers the menu and answers it; null when it cannot be opened. `argument` is OpenMenu's.
    CObject* (*make)(int argument);
    // A list menu's scroll bar: position, page and total, when it has one from the start.
    bool (*getScroll)(int& position, int& page, int& total) = nullptr;
    // A request for the party menu while this one is open; true when it only took a step back within itself.
    bool (*stepBack)() = nullptr;
    // It moves in or out, so input waits.
    bool (*isAnimating)() = nullptr;
};

extern std::vector<MenuMaker> g_menuMakers;

// The open menu of each type, which its list refreshes when it has scrolled.
CObjectPointer& GetMenuObject(int type);
