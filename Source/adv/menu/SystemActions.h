#pragma once

// What the system's buttons do, by button id.
struct SystemAction
{
    enum class Sound
    {
        Select, // after an action that was carried out
        Own,
    };

    int firstButton;
    int lastButton;
    bool (*run)(int button); // false when it was refused; the player has been told why
    Sound sound = Sound::Select;
};

// Null for buttons that only have their own Execute.
const SystemAction* FindSystemAction(int button);

// All that plain buttons do: write their value into their setting, or turn it on or off.
bool ChooseSetting(int button);
bool ToggleSetting(int button);

// A slider has changed its setting: what the player hears and sees follows at once.
void OnSliderMoved(int button);

// A setting has changed how texts look: the settings menu shows it at once, the story when the menus close.
void RefreshSettingsEntries();
