/*
 * Plays sound effects and loop voices, and lets scripts find, fade and wait for them by id. Each
 * table lists the sounds that exist and, apart from these, the one entered under each id; a fade
 * frees the id while the sound lives on until it is silent. The records in g_stateMap are separate
 * from both: Enter and FadeOut do not touch them, and RebuildSceneSounds makes the entered sounds
 * anew from them.
 */
#include "adv/scene/sound/SceneSound.h"

#include "adv/scene/sound/Voice.h"
#include "engine/platform/Trace.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/sound/WaveManager.h"
#include "game/SceneSteps.h"
#include "game/ScriptWait.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <cstdlib>

SoundTable g_ses(key::Se);
SoundTable g_loopVoices(key::LoopVoices);

namespace
{

// Defined after both tables because it takes them, and the objects of one file are constructed in
// order.
const GlobalState kState(g_ses, g_loopVoices);

// Records hold no fade, so restored sounds rise from silence over this time, in hundredths of a
// second.
constexpr int kRestoreFadeTime = 50;

template <class Function>
void ForEachRecord(const char* kind, Function function)
{
    const CMapData* const records = g_stateMap.FindChild(kind);
    if (!records)
        return;
    for (const auto& [id, record] : records->m_mapChild)
    {
        const SoundStart start{.file = record.GetString(key::FileName),
                               .fadeIn = kRestoreFadeTime,
                               .volume = record.GetInt(key::Volume),
                               .pan = record.GetInt(key::Pan),
                               .speed = record.GetInt(key::Speed)};
        function(std::atoi(id.c_str()), start, record);
    }
}

bool HasWaitEnded(SoundTable& sounds, int id)
{
    if (id < 0 && IsCutShortByInput())
        sounds.DeleteTemporary();
    // Any kept sound in the table holds the wait up, not only the one with this id.
    return !sounds.IsAnyKept();
}

} // namespace

bool CSceneSound::Open(const SoundStart& start)
{
    std::shared_ptr<CWave> wave = LoadSoundOggOrWav(start.file);
    if (!wave)
    {
        // After false the caller must not touch m_wave, since Begin() has not set it.
        Release();
        return false;
    }
    Begin(std::move(wave), 100, start.fadeIn, start.volume, start.startVolume, start.pan, start.speed);
    return true;
}

void CSceneSound::FadeOut(int duration, bool keep)
{
    CSoundObject::FadeOut(duration);
    m_bKept = keep;
}

void CSceneSound::EndKeepWithVolume()
{
    m_bKept = m_bKept && IsVolumeChanging();
}

CSe::CSe(int id, SoundStart start, bool keep, bool playsOnce) : CSceneSound(&Settings::seVolume, 128)
{
    m_nId = id;
    if (IsTemporary())
    {
        // A temporary sound sets in without a fade. For one with an id, `keep` is ignored.
        start.fadeIn = 0;
        m_bKept = keep;
    }
    if (!Open(start))
        Trace("SE(%s)の初期化に失敗しました", start.file.c_str());
    else if (IsTemporary() || playsOnce)
        m_wave->Play();
    else
        m_wave->PlayLoop();
}

void CSe::Update()
{
    CSoundObject::Update();
    // With an id, the script's wait ends when the volume stands still; a temporary sound ends it
    // by going away, after it has played or in a forced skip.
    if (!IsTemporary())
        EndKeepWithVolume();
    else if (g_nSkipLevel == SkipLevel::Forced || !m_wave->IsPlaying())
        Release();
}

bool CSe::StepsBack() const
{
    return g_currentVoice && g_settings.voiceLowersSe;
}

CLoopVoice::CLoopVoice(int id, const SoundStart& start) : CSceneSound(&Settings::loopVoiceVolume, 0)
{
    m_nId = id;
    if (Open(start))
        m_wave->PlayLoop();
    else
        Trace("ループボイス(%s)の初期化に失敗しました", start.file.c_str());
}

void CLoopVoice::Update()
{
    CSoundObject::Update();
    EndKeepWithVolume();
}

bool CLoopVoice::StepsBack() const
{
    // The quiet level given to the constructor is 0, so either case silences the voice fully.
    return (g_currentVoice && g_currentVoice->GetCharacter() == m_nId) || g_currentMenuType == MenuType::Backlog;
}

CSceneSound* SoundTable::Add(std::unique_ptr<CSceneSound> sound)
{
    // Sounds that are gone have left null pointers; dropping them here keeps the list from
    // growing.
    std::erase(m_live, nullptr);
    return m_live.emplace_back(RegisterObject(std::move(sound))).Get();
}

void SoundTable::Enter(std::unique_ptr<CSceneSound> sound)
{
    // The id is read before the sound is moved. The reference stays good, because Add() changes
    // only m_live. The sound that had the id is cut off without a fade.
    TObjectPointer<CSceneSound>& entry = m_entered[sound->m_nId];
    if (entry)
        entry->Release();
    entry = Add(std::move(sound));
}

CSceneSound* SoundTable::Find(int id) const
{
    const auto found = m_entered.find(id);
    return found != m_entered.end() ? found->second.Get() : nullptr;
}

void SoundTable::FadeOut(int id, int duration, bool keep)
{
    for (auto& [own, sound] : m_entered)
    {
        if (!sound || (id >= 0 && own != id))
            continue;
        sound->FadeOut(duration, keep);
        // Set to null and not erased, which would break the loop; Find() then returns null for
        // this id.
        sound = nullptr;
    }
}

void SoundTable::FadeOutAll(int duration)
{
    // Goes through m_live, so sounds that are already fading start a new fade with this duration,
    // and none stays kept.
    for (const TObjectPointer<CSceneSound>& sound : m_live)
        if (sound)
            sound->FadeOut(duration, false);
    m_entered.clear();
}

void SoundTable::DeleteTemporary()
{
    for (const TObjectPointer<CSceneSound>& sound : m_live)
        if (sound && sound->IsTemporary())
            sound->Release();
}

void SoundTable::SetKeep(bool keep, int id)
{
    // Several sounds can share an id here, such as an old one fading out beside its successor; all
    // of them get the flag.
    for (const TObjectPointer<CSceneSound>& sound : m_live)
        if (sound && (id < 0 || sound->m_nId == id))
            sound->m_bKept = keep;
}

bool SoundTable::IsAnyKept() const
{
    return std::ranges::any_of(m_live, [](const auto& sound) { return sound && sound->m_bKept; });
}

CMapData* SoundTable::FindRecord(int id) const
{
    CMapData* const records = g_stateMap.FindChild(m_records);
    return records ? records->FindChild(std::to_string(id)) : nullptr;
}

CMapData& SoundTable::WriteRecord(int id, const SoundStart& start) const
{
    CMapData& record = g_stateMap.m_mapChild[m_records].m_mapChild[std::to_string(id)];
    record.m_mapString[key::FileName] = start.file;
    record.m_mapInt[key::Volume] = start.volume;
    record.m_mapInt[key::Pan] = start.pan;
    record.m_mapInt[key::Speed] = start.speed;
    return record;
}

void SoundTable::RemoveRecord(int id) const
{
    if (CMapData* const records = g_stateMap.FindChild(m_records))
        records->m_mapChild.erase(std::to_string(id));
}

void SoundTable::RemoveRecords() const
{
    g_stateMap.m_mapChild.erase(m_records);
}

void FadeOutSceneSounds(const SceneReset& reset)
{
    if (!reset.fadeSounds)
        return;
    g_ses.FadeOutAll(reset.duration);
    g_loopVoices.FadeOutAll(reset.duration);
}

void RebuildSceneSounds()
{
    ForEachRecord(key::Se, [](int id, const SoundStart& start, const CMapData& record) {
        g_ses.Enter(std::make_unique<CSe>(id, start, false, record.GetInt(key::LoopDisabled)));
    });
    ForEachRecord(key::LoopVoices, [](int id, const SoundStart& start, const CMapData&) {
        g_loopVoices.Enter(std::make_unique<CLoopVoice>(id, start));
    });
}

bool HasSeWaitEnded()
{
    return HasWaitEnded(g_ses, g_wait.seId);
}

bool HasLoopVoiceWaitEnded()
{
    return HasWaitEnded(g_loopVoices, g_wait.loopVoiceId);
}
