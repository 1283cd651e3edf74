/*
 * Loads the system's sound effects and plays them, or a spoken line, at the volumes of the
 * player's settings. Effects stay in their array until they are released; a voice is loaded at
 * each call and kept in g_systemVoice until the next one takes its place.
 */
#include "ui/SystemSounds.h"

#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "state/GlobalState.h"
#include "state/Settings.h"

#include <cstdio>

std::array<std::shared_ptr<CWave>, SystemSe::Count> g_systemSounds;
std::shared_ptr<CWave> g_systemVoice;
const GlobalState kState(g_systemSounds, g_systemVoice);

namespace
{

// In the order of the SystemSe enum, whose numbers index this list.
constexpr const char* kNames[SystemSe::Count] = {
    "SystemSE_Cursor", "SystemSE_Select", "SystemSE_Cancel",  "SystemSE_Fail",  "SystemSE_Menu",
    "SystemSE_Save",   "SystemSE_Mascot", "SystemSE_PowerUp", "SystemSE_Money",
};

void PlayAt(CWave& wave, int setting)
{
    wave.SetVolume(GetVolume(setting));
    wave.Play();
}

} // namespace

std::string LoadSystemSounds()
{
    for (int i = 0; i < SystemSe::Count; ++i)
    {
        g_systemSounds[i] = LoadSoundOggOrWav(kNames[i]);
        // Stops at the first gap, so the entries after it keep what they held before.
        if (!g_systemSounds[i])
            return kNames[i];
    }
    return {};
}

void ReleaseSystemSounds()
{
    g_systemSounds = {};
    g_systemVoice.reset();
}

void PlaySystemSe(int number)
{
    if (number >= 0 && number < SystemSe::Count)
        PlaySystemSe(g_systemSounds[number]);
}

void PlaySystemSe(const std::shared_ptr<CWave>& sound)
{
    if (sound)
        PlayAt(*sound, g_settings.systemSeVolume);
}

void PlaySystemVoice(int line, int character)
{
    if (character < 0)
        character = g_settings.systemVoiceCharacter;
    char name[40];
    std::snprintf(name, sizeof name, "SystemVoice%02d%02d", character, line);
    PlaySystemVoice(std::string(name));
}

bool PlaySystemVoice(const std::string& file)
{
    // Assigned even when the file is missing, so the voice before it is let go either way.
    g_systemVoice = LoadSoundOggOrWav(file);
    if (g_systemVoice)
        PlayAt(*g_systemVoice, g_settings.systemVoiceVolume);
    return g_systemVoice != nullptr;
}
