#pragma once

#include <array>
#include <memory>
#include <string>

class CWave;

namespace SystemSe
{
enum : int
{
    Cursor,
    Select,
    Cancel,
    Fail,
    Menu,
    Save,
    Mascot,
    PowerUp,
    Money,
    Count,
};
}

// What the system voice says.
namespace SystemVoiceLine
{
enum : int
{
    Chosen = 0,       // as the system's voice
    FirstGallery = 4, // one for each of the five
    SaveMenu = 8,
    LoadMenu = 9,
    SettingsMenu = 10,
    ToTitle = 12,
    Quit = 13,
    Cheer = 15,
};
}

extern std::array<std::shared_ptr<CWave>, SystemSe::Count> g_systemSounds;

// The system voice that was played last; null without one.
extern std::shared_ptr<CWave> g_systemVoice;

// Loads all nine. Answers the name of the first that is missing; empty when they are there.
std::string LoadSystemSounds();
void ReleaseSystemSounds();

// Plays a system sound from its start, as loud as the player wants system sounds now.
void PlaySystemSe(int number);
// Any other sound in its place; nothing for one that is missing.
void PlaySystemSe(const std::shared_ptr<CWave>& sound);

// Plays a line of a character's system voice, or of the character that the player has chosen when it is
// negative. A line that was not recorded is silence.
void PlaySystemVoice(int line, int character = -1);
// Any other sound in its place. False when the game does not have it.
bool PlaySystemVoice(const std::string& file);
