/*
 * Plays shared samples through a voice of its own, which is made only when an operation first
 * needs it. GetVoice is the gate: it waits for the data, creates the voice and hands it the volume
 * and pan set so far. Operations that use m_lpVoice directly neither wait nor create one, so
 * before the first use they do nothing or answer zero.
 */
#include "engine/platform/sound/Wave.h"

#include "engine/platform/file/File.h"
#include "engine/platform/sound/SoundDevice.h"
#include "engine/platform/sound/WaveData.h"
#include "engine/platform/sound/WaveDecode.h"
#include "engine/platform/thread/LoadsBesideGame.h"

#include <cstdlib>

CWave::CWave(std::shared_ptr<CWaveData> data) : m_spData(std::move(data)) {}

// Only the samples are shared: volume, pan and loop flag start at their defaults, and the copy
// makes its own voice when needed.
CWave::CWave(const CWave& source) : m_spData(source.m_spData) {}

CWave::~CWave() = default;

bool CWave::LoadFromPack(const CPack* pack, const std::string& name, int speed)
{
    Release();
    const auto data = std::make_shared<CWaveData>();
    if (!data->LoadFromPack(pack, name, speed))
        return false;
    // Attached only after success, so a failed load leaves an empty, silent sound behind rather
    // than the previous one.
    m_spData = data;
    return true;
}

std::uint32_t CWave::GetDecodedSize(const CPack* pack, const std::string& name)
{
    CFile file;
    if (!file.OpenFromPack(pack, name, host::OpenMode::Read, true))
        return 0;
    const std::unique_ptr<CWaveDecode> decoder = CWaveDecode::OpenByContent(file);
    return decoder ? decoder->GetTotalBytes() : 0;
}

void CWave::Release()
{
    m_lpVoice = nullptr;
    m_spData = nullptr;
}

void CWave::Play()
{
    Start(false);
}

void CWave::PlayLoop()
{
    Start(true);
}

// The loop flag is kept for Resume, which has no parameter to tell it. The listener hears only of
// sounds that have a voice.
void CWave::Start(bool loop)
{
    m_bLoop = loop;
    if (host::SoundVoice* const voice = GetVoice())
    {
        if (g_soundListener)
            g_soundListener(m_spData->GetName());
        voice->SetPosition(0);
        voice->Play(loop);
    }
}

void CWave::Stop()
{
    if (m_lpVoice)
        m_lpVoice->Stop();
}

void CWave::Pause()
{
    Stop();
}

void CWave::Resume()
{
    if (m_lpVoice)
        m_lpVoice->Play(m_bLoop);
}

bool CWave::IsPlaying() const
{
    return m_lpVoice && m_lpVoice->IsPlaying();
}

void CWave::SetVolume(int volume)
{
    // Remembered even without a voice, since GetVoice applies it to the one it makes later.
    m_nVolume = volume;
    if (m_lpVoice)
        m_lpVoice->SetVolume(VolumeToDecibels(volume));
}

void CWave::SetPan(int pan)
{
    m_nPan = pan;
    if (m_lpVoice)
        m_lpVoice->SetPan(PanToDecibels(pan));
}

int CWave::GetFrequency() const
{
    const host::SoundVoice* const voice = GetVoice();
    return voice ? voice->GetRate() : 0;
}

void CWave::SetFrequency(int frequency)
{
    if (host::SoundVoice* const voice = GetVoice())
        voice->SetRate(frequency);
}

std::uint32_t CWave::GetPlayCursor() const
{
    return m_lpVoice ? static_cast<std::uint32_t>(m_lpVoice->GetPosition()) : 0;
}

void CWave::SetPlayCursor(std::uint32_t bytes)
{
    if (host::SoundVoice* const voice = GetVoice())
        voice->SetPosition(bytes);
}

std::uint32_t CWave::GetBufferBytes() const
{
    const host::SoundVoice* const voice = GetVoice();
    return voice ? static_cast<std::uint32_t>(voice->GetSize()) : 0;
}

int CWave::GetSamplesPerSec() const
{
    const host::SoundVoice* const voice = GetVoice();
    return voice ? voice->GetFormat().rate : 0;
}

int CWave::GetBlockAlign() const
{
    const host::SoundVoice* const voice = GetVoice();
    return voice ? static_cast<int>(voice->GetFormat().FrameBytes()) : 0;
}

int CWave::GetLevel() const
{
    // Does not go through GetVoice, so asking for the level never waits. A voice exists only if
    // there were samples, which is why they are used below without a null check.
    if (!m_lpVoice || !m_spData)
        return 0;
    const host::SoundFormat& format = m_lpVoice->GetFormat();
    const std::vector<std::uint8_t>& samples = *m_spData->GetSamples();
    const std::size_t position = m_lpVoice->GetPosition();
    // A whole sample frame must lie ahead, or the loop would read past the end.
    if (position + format.FrameBytes() > samples.size())
        return 0;

    // The high byte is taken from the wrong end. The thresholds for moving lips are tuned to what comes out.
    int sum = 0;
    for (int channel = 0; channel < format.channels; ++channel)
    {
        // Channels alternate within a frame: in 16-bit stereo the second one starts 2 bytes in.
        // The bytes 1, 2 come out as 1 * 256 + 2 = 258.
        const std::uint8_t* const at = &samples[position + channel * format.bits / 8];
        sum += std::abs(format.bits == 8 ? static_cast<std::int8_t>(at[0]) * 256
                                         : static_cast<std::int16_t>(at[0] << 8 | at[1]));
    }
    return sum / format.channels;
}

void CWave::WaitLoaded() const
{
    if (m_spData)
        m_spData->FinishLoad();
}

void CWave::Prioritize()
{
    if (m_spData)
        m_spData->PrioritizeLoad();
}

host::SoundVoice* CWave::GetVoice() const
{
    if (m_lpVoice || !m_spData)
        return m_lpVoice.get();
    // When this answers false, the sound switches to data of its own that is loaded on the spot.
    // Other sounds that share the old data keep it.
    if (!FinishLoadSoon(*m_spData))
        m_spData = m_spData->LoadAnew();
    if (m_spData->GetSamples() && g_soundMixer)
    {
        m_lpVoice = std::make_unique<host::SoundVoice>(g_soundMixer, m_spData->GetFormat(), m_spData->GetSamples());
        m_lpVoice->SetName(m_spData->GetName());
        // Brings the new voice up to what SetVolume and SetPan were told before it existed.
        m_lpVoice->SetVolume(VolumeToDecibels(m_nVolume));
        m_lpVoice->SetPan(PanToDecibels(m_nPan));
    }
    return m_lpVoice.get();
}
