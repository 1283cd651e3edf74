/*
 * Passes what a text asks for on to the scene's voice and to the speaker's expression, eyes and
 * mouth. A first voice must pass IsVoiceWanted and may be kept; a replay goes straight to Speak
 * and is not kept.
 */
#include "adv/scene/message/SceneTextEvents.h"

#include "adv/scene/sound/Voice.h"
#include "adv/scene/stand/Expression.h"
#include "engine/script/LookaheadThread.h"
#include "ui/ObjectManager.h"

namespace
{

void Speak(const TextVoice& voice, bool keep)
{
    SpeakLine(voice.name, voice.isNobodys ? -1 : voice.character, voice.volume, voice.pan, voice.speed, keep);
}

} // namespace

bool CSceneTextEvents::StartVoice(const TextVoice& voice)
{
    if (!IsVoiceWanted(voice.character))
        return false;
    Speak(voice, voice.isKept);
    // Speak returns nothing, so g_currentVoice is the answer to whether a voice is there.
    return IsVoicePlaying();
}

void CSceneTextEvents::ReplayVoice(const TextVoice& voice, bool isRecast)
{
    if (isRecast)
    {
        // Every sound in the cache was loaded for the voice speed of before.
        if (g_currentVoice)
            g_currentVoice->Release();
        // The released voice has to be destroyed before the cache is emptied, so that it no longer
        // holds a sound loaded for the old speed.
        g_objectManager->FlushDeadObjects();
        ReleaseCachedSounds();
    }
    Speak(voice, false);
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

void CSceneTextEvents::ChangeExpression(const std::string& name, bool withStands)
{
    ::ChangeExpression(name, withStands);
}

void CSceneTextEvents::SetBlink(int number)
{
    SetSpeakerEyes(number);
}

void CSceneTextEvents::SetLipsync(int number)
{
    SetSpeakerMouth(number);
}
