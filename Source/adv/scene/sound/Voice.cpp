/*
 * Plays the story's spoken lines: one current line, and beside it kept ones that go on after it.
 * SpeakLine fades the current voice, registers a new one and only then marks it as kept; it does
 * not ask IsVoiceWanted itself. From then on Update ends a voice once its wave stops, and the end
 * of one that is not kept also ends those in g_keptVoices.
 */
#include "adv/scene/sound/Voice.h"

#include "adv/scene/message/TimeGauge.h"
#include "engine/platform/sound/WaveManager.h"
#include "state/ControllerState.h"
#include "state/DataTables.h"
#include "state/PersistentTables.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"

#include <algorithm>
#include <utility>

TObjectPointer<CVoice> g_currentVoice;
std::vector<TObjectPointer<CVoice>> g_keptVoices;

namespace
{

constexpr int kFadeTime = 20;

} // namespace

// The tempo is in tenths: a voiceSpeed of 5 gives 15, one and a half times the recorded speed.
CVoice::CVoice(const std::string& name, int character, int volume, int pan, int speed)
    : CSoundObject(&Settings::voiceVolume, 256), m_nTempo(10 + g_settings.voiceSpeed)
{
    m_nId = character;
    const std::shared_ptr<CWave> wave = LoadSoundOggOrWav(name, m_nTempo);
    if (!wave)
    {
        Release();
        return;
    }
    Begin(wave, 100, 0, volume, volume, pan, speed);
    if (g_settings.voiceGauge && g_nControllerState != ControllerState::Menu && !g_voiceGauge)
        g_voiceGauge = RegisterObject(std::make_unique<CTimeGauge>(CTimeGauge::Mode::Voice, GetLength()));
    wave->Play();
}

void CVoice::Update()
{
    CSoundObject::Update();
    if (m_wave->IsPlaying())
        return;
    // A line that has been replaced leaves the gauge alone.
    if (g_currentVoice == this && !IsReleased() && g_voiceGauge)
        g_voiceGauge->Fill();
    Release();
}

void CVoice::Release()
{
    if (IsReleased())
        return;
    // A kept voice only takes itself off the list. The other branch walks a copy, because Release
    // erases from g_keptVoices on the way.
    if (m_bKept)
        SetKeep(false);
    else
        for (const TObjectPointer<CVoice>& voice : std::vector(g_keptVoices))
            voice->Release();
    CSoundObject::Release();
}

void CVoice::FadeOut(int duration)
{
    if (!m_bKept && !IsFadingOut())
        CSoundObject::FadeOut(std::max(duration, 1));
}

void CVoice::SetKeep(bool keep)
{
    // An unchanged flag ends here, so a voice is in the list at most once.
    if (std::exchange(m_bKept, keep) == keep)
        return;
    if (keep)
        g_keptVoices.push_back(this);
    else
        std::erase(g_keptVoices, this);
}

int CVoice::ToMilliseconds(std::uint32_t bytes) const
{
    // The rate is in hundreds of samples. At 44100 Hz, 4 bytes a frame and tempo 15, 176400 bytes
    // are 44100 frames, which play for 1000 ms and count as 1500 ms of the recorded line.
    const int rate = m_wave->GetSamplesPerSec() / 100;
    const int frame = m_wave->GetBlockAlign();
    return rate <= 0 || frame <= 0 ? 0 : static_cast<int>(std::int64_t{bytes} / frame * 10 / rate * m_nTempo / 10);
}

int CVoice::GetPosition() const
{
    return m_wave ? ToMilliseconds(m_wave->GetPlayCursor()) : 0;
}

int CVoice::GetLength() const
{
    return m_wave ? ToMilliseconds(m_wave->GetBufferBytes()) : 0;
}

void CVoice::Seek(int position)
{
    // The reverse of ToMilliseconds, in steps of 10 ms of playing time: 1500 at tempo 15 becomes
    // 100 steps of 441 frames. Multiplying by the block size last keeps the cursor on a whole
    // frame.
    const std::int64_t frames = std::int64_t{position} * 10 / m_nTempo / 10 * (m_wave->GetSamplesPerSec() / 100);
    m_wave->SetPlayCursor(static_cast<std::uint32_t>(frames * m_wave->GetBlockAlign()));
}

int CVoice::GetLevel() const
{
    return m_wave ? m_wave->GetLevel() : 0;
}

void StopCurrentVoice()
{
    if (!g_currentVoice)
        return;
    // A kept voice ignores the fade and plays on, but is no longer the current one.
    g_currentVoice->FadeOut(kFadeTime);
    g_currentVoice = nullptr;
}

bool IsVoiceSwitchedOn(int character)
{
    const VoiceCharacterRow* const row = g_gameTables.voiceCharacters.Find(character);
    // A character without a row, or with a negative switch, cannot be turned off.
    return !row || row->voiceSwitch < 0 || g_persistentTables.voiceSwitches.Get(row->voiceSwitch);
}

bool AreVoicesSuppressed()
{
    const bool isHurrying = g_nSkipLevel > SkipLevel::None || g_bFastForward;
    return isHurrying && g_settings.noVoiceWhileSkipping && !g_systemData.timingLocked;
}

bool IsVoiceWanted(int character)
{
    return !AreVoicesSuppressed() && IsVoiceSwitchedOn(character);
}

void SpeakLine(const std::string& name, int character, int volume, int pan, int speed, bool keep)
{
    StopCurrentVoice();
    g_currentVoice = RegisterObject(std::make_unique<CVoice>(name, character, volume, pan, speed));
    if (g_currentVoice)
        g_currentVoice->SetKeep(keep);
}
