#pragma once

#include <vector>

// What the system's buttons do, by button id. The program lists the rows of all floors once at start-up; the first
// that holds the id counts. A button without a row has only its own Execute.
struct SystemAction
{
    enum class Sound
    {
        Select, // after the action when it was carried out
        Own,
    };

    int firstButton;
    int lastButton;
    bool (*run)(int button); // false when it was refused; it has told the player why
    Sound sound = Sound::Select;
};

extern std::vector<SystemAction> g_systemActions;
