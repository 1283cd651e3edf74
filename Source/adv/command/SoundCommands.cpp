// Commands for sound effects, loop voices and the sounds of the menus.

#include "adv/command/SceneCommands.h"

#include "adv/command/PreloadCommands.h"
#include "adv/scene/sound/SceneSound.h"
#include "adv/scene/sound/Voice.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/sound/Wave.h"
#include "engine/script/CommandTable.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "ui/SystemSounds.h"

namespace
{

// What effects and loop voices have in common

template <SoundTable& Sounds, const char* const& Key, void (CSoundObject::*Change)(int time, int value)>
void ChangeValue(int id, int time, int value)
{
    // The record takes the final value at once, while the time goes only to the live sound.
    // Without a record nothing happens even if a sound plays under that id, as with an effect that
    // plays once, whose record PlaySEFileEx removes.
    CMapData* const record = Sounds.FindRecord(id);
    if (!record)
        return;
    record->m_mapInt[Key] = value;
    if (CSceneSound* const sound = g_bStateReplay ? nullptr : Sounds.Find(id))
        (sound->*Change)(time, value);
}

// Below 0: all that are temporary.
template <SoundTable& Sounds>
void DeleteNow(int id)
{
    // An id below 0 leaves the records alone and only touches live sounds.
    if (id >= 0)
        Sounds.RemoveRecord(id);
    // The record is dealt with before this point, so a replay ends up with the right records
    // though it touches no live sound.
    if (g_bStateReplay)
        return;
    if (id < 0)
        Sounds.DeleteTemporary();
    else if (CSceneSound* const sound = Sounds.Find(id))
        sound->Release();
}

// Id names the field of g_wait that belongs to Word: effects fill seId, loop voices loopVoiceId. A
// new pair in the command table has to match in both, or the wait would look at the id of the
// other kind.
template <SoundTable& Sounds, int Word, int WaitDetails::*Id>
void WaitFor(int id)
{
    Sounds.SetKeep(true, id);
    g_wait.*Id = id;
    BeginWait(Word);
}

template <SoundTable& Sounds>
bool IsRecorded(int id)
{
    // This asks for the record and not for a sound that can be heard, so an effect started with
    // playsOnce answers false.
    return Sounds.FindRecord(id);
}

// Effects

void PlaySE(std::string file, int volume, int pan, int speed, bool wait)
{
    // While skipping at any level the effect is dropped before the wait as well, so the script
    // does not stop for it.
    if (g_nSkipLevel != SkipLevel::None)
        return;
    // With the id -1 and no record, a load does not bring this effect back. Volume is given twice,
    // as target and as start, and the time is 0, so there is no fade at the beginning.
    g_ses.Add(std::make_unique<CSe>(-1, SoundStart{file, 0, volume, volume, pan, speed}, wait, true));
    if (!wait)
        return;
    g_wait.seId = -1; // the player can cut it short, whatever was waited for before
    BeginWait(WaitWord::Se);
}

// Only one that repeats comes back with a load; while it is recorded, its id is taken.
void PlaySEFileEx(int id, std::string file, int time, int volume, int startVolume, int pan, int speed, bool playsOnce)
{
    const SoundStart start{file, time, volume, startVolume, pan, speed};
    // An effect that plays once clears the record of its id, so that a repeating one from before
    // does not return with a load. A repeating one whose id is recorded changes nothing, not even
    // volume or file; the script has to stop the old one first.
    if (playsOnce)
        g_ses.RemoveRecord(id);
    else if (g_ses.FindRecord(id))
        return;
    else
        g_ses.WriteRecord(id, start).m_mapInt[key::LoopDisabled] = 0;
    if (!g_bStateReplay)
        g_ses.Enter(std::make_unique<CSe>(id, start, false, playsOnce));
}

void PlaySEFile(int id, std::string file, int volume, int pan, int speed, bool playsOnce)
{
    PlaySEFileEx(id, file, 0, volume, volume, pan, speed, playsOnce);
}

// -1: all with an id; below that the temporary ones too.
void StopSE(int id, int time, bool wait)
{
    // With -1 the records go and FadeOut gets the -1; with -2 the same records go, but FadeOutAll
    // takes the temporary effects along.
    id < 0 ? g_ses.RemoveRecords() : g_ses.RemoveRecord(id);
    if (g_bStateReplay)
        return;
    id < -1 ? g_ses.FadeOutAll(time) : g_ses.FadeOut(id, time, wait);
    if (wait)
        BeginWait(WaitWord::Se);
}

// Sounds of the menus

void PlaySystemSE(int number)
{
    PlaySystemSe(number);
}

void StopSystemSE(int number)
{
    // Any number below 0 stops all of them, and one from SystemSe::Count upwards matches none.
    // Slots without a sound are passed over.
    for (int i = 0; i < SystemSe::Count; ++i)
        if (g_systemSounds[i] && (number < 0 || number == i))
            g_systemSounds[i]->Stop();
}

void WaitSystemSE(int number)
{
    // Menu sounds share seId with the effects; only the wait word tells which of the two the
    // number belongs to.
    g_wait.seId = number;
    BeginWait(WaitWord::SystemSe);
}

// Loop voices

void PlayLoopVoiceEx(int character, std::string file, int time, int volume, int startVolume, int pan, int speed)
{
    // The character's number is the key of the record, so each character has at most one loop
    // voice. A character whose voice is switched off gets no record either, and this is asked
    // during a replay too.
    if (g_loopVoices.FindRecord(character) || !IsVoiceSwitchedOn(character))
        return;
    const SoundStart start{file, time, volume, startVolume, pan, speed};
    g_loopVoices.WriteRecord(character, start);
    if (!g_bStateReplay)
        g_loopVoices.Enter(std::make_unique<CLoopVoice>(character, start));
}

void PlayLoopVoice(int character, std::string file, int volume, int pan, int speed)
{
    PlayLoopVoiceEx(character, file, 0, volume, volume, pan, speed);
}

void StopLoopVoice(int id, int time, bool wait)
{
    // An id without a record returns before the wait, so the script does not stop for a voice that
    // is not there.
    if (id >= 0 && !g_loopVoices.FindRecord(id))
        return;
    id < 0 ? g_loopVoices.RemoveRecords() : g_loopVoices.RemoveRecord(id);
    if (g_bStateReplay)
        return;
    g_loopVoices.FadeOut(id, time, wait);
    if (wait)
        BeginWait(WaitWord::LoopVoice);
}

} // namespace

// The number at preload::Sound equals the count of parameters behind the file name: PlaySEFile has
// volume, pan, speed and playsOnce, hence 4. It has to follow when a parameter is added.
void AddSoundCommands()
{
    AddCommands({
        {406, PlaySE, preload::SoundWithoutId},
        {407, PlaySEFile, preload::Sound<4>},
        {408, PlaySEFileEx, preload::Sound<6>},
        {409, StopSE},
        {410, ChangeValue<g_ses, key::Volume, &CSoundObject::SetVolume>},
        {411, ChangeValue<g_ses, key::Pan, &CSoundObject::SetPan>},
        {412, ChangeValue<g_ses, key::Speed, &CSoundObject::SetSpeed>},
        {413, DeleteNow<g_ses>},
        {414, WaitFor<g_ses, WaitWord::Se, &WaitDetails::seId>},
        {415, IsRecorded<g_ses>},
        {416, PlaySystemSE},
        {417, StopSystemSE},
        {418, WaitSystemSE},
        {424, PlayLoopVoice, preload::Sound<3>},
        {425, PlayLoopVoiceEx, preload::Sound<5>},
        {426, StopLoopVoice},
        {427, ChangeValue<g_loopVoices, key::Volume, &CSoundObject::SetVolume>},
        {428, ChangeValue<g_loopVoices, key::Pan, &CSoundObject::SetPan>},
        {429, ChangeValue<g_loopVoices, key::Speed, &CSoundObject::SetSpeed>},
        {430, DeleteNow<g_loopVoices>},
        {431, WaitFor<g_loopVoices, WaitWord::LoopVoice, &WaitDetails::loopVoiceId>},
        {432, IsRecorded<g_loopVoices>},
    });
}
