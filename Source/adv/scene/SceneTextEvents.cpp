/*
 * Passes the voice requests of text on to the scene's voice. The playing voice is g_currentVoice,
 * which is null when none plays, so pan changes then do nothing.
 */
#include "adv/scene/SceneTextEvents.h"

#include "adv/scene/Voice.h"
#include "engine/platform/WaveManager.h"
#include "ui/ObjectManager.h"

bool CSceneTextEvents::StartVoice(const TextVoice& voice)
{
    if (!IsVoiceWanted(voice.character))
        return false;
    SpeakLine(voice.name, voice.character, voice.volume, voice.pan, voice.speed, voice.isKept);
    // The answer comes from the voice itself: a wanted line that did not start gives false, too.
    return IsVoicePlaying();
}

void CSceneTextEvents::ReplayVoice(const TextVoice& voice, bool isRecast)
{
    if (isRecast)
    {
        // Every sound in the cache was loaded for the voice speed of before.
        if (g_currentVoice)
            g_currentVoice->Release();
        // The released voice has to be gone before the cache of sounds is emptied.
        g_objectManager->FlushDeadObjects();
        g_waveManager->ReleaseAll();
    }
    SpeakLine(voice.name, voice.character, voice.volume, voice.pan, voice.speed, false);
}

void CSceneTextEvents::SetVoicePan(int pan)
{
    if (g_currentVoice)
        g_currentVoice->SetPan(0, pan);
}

bool CSceneTextEvents::IsVoicePlaying() const
{
    return bool(g_currentVoice);
}
