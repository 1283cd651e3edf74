/*
 * Registers the script commands for voices. PlayVoice takes its volume from the state map, where
 * SetVoiceVolume puts it, so a new volume counts from the next voice on. SetVoiceChar stores
 * characters there for the next voice and has to run before it. StopVoice and WaitVoice do nothing
 * without a current voice.
 */
#include "adv/command/SceneCommands.h"

#include "adv/command/PreloadCommands.h"
#include "adv/scene/sound/Voice.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <array>

namespace
{

void PlayVoice(int character, std::string file, bool keep)
{
    if (IsVoiceWanted(character))
        SpeakLine(file, character, g_stateMap.GetInt(key::VoiceVolume), 0, 100, keep);
}

void StopVoice()
{
    if (!g_currentVoice)
        return;
    g_currentVoice->SetKeep(false);
    StopCurrentVoice();
}

// Whose lips move with the next voice, besides the speaker's: the stands at these positions.
void SetVoiceChar(std::array<int, 8> positions)
{
    StopCurrentVoice();
    std::vector<std::uint8_t>& characters = g_stateMap.m_mapBinary[key::NextVoiceCharacters];
    // Emptied before the check for skipping, so that no list from an earlier line survives.
    characters.clear();
    if (g_nSkipLevel > SkipLevel::None || g_bFastForward)
        return;
    const int plane = GetCurrentPlane();
    for (const int position : positions)
    {
        if (!HasStand(plane, position))
            continue;
        // The stand's number is only the key into the table; the character found there is stored
        // as one byte.
        if (const CharacterRow* const row =
                g_gameTables.characters.Find(GetStandMap(plane, position).GetInt(key::Number)))
            characters.push_back(static_cast<std::uint8_t>(row->character));
    }
}

void SetVoiceVolume(int volume)
{
    g_stateMap.m_mapInt[key::VoiceVolume] = volume;
}

// `position` in hundredths of a second.
void WaitVoice(int position)
{
    if (!g_currentVoice)
        return;
    // Taken before BeginWait starts the new wait.
    g_wait.returnWord = g_nWaitWord;
    // Hundredths become milliseconds: 250 gives 2500.
    g_wait.voicePosition = position * 10;
    BeginWait(WaitWord::VoicePosition);
}

} // namespace

void AddVoiceCommands()
{
    AddCommands({
        {419, PlayVoice, preload::Voice},
        {420, StopVoice},
        {421, SetVoiceChar},
        {422, SetVoiceVolume},
        {423, WaitVoice},
    });
}
