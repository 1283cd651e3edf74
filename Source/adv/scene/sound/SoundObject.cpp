/*
 * Drives the volume, pan and speed of a wave from counters that step once in each update. Begin()
 * hands over the wave and must come before Update(), as ApplyTracks() uses the wave without a
 * test. Only changed values are sent on, and a fade-out releases the object when its volume track
 * has ended.
 */
#include "adv/scene/sound/SoundObject.h"

#include "engine/platform/sound/Wave.h"
#include "state/ControllerState.h"
#include "ui/Units.h"

#include <algorithm>
#include <utility>

namespace
{

constexpr int kQuietFrames = 32;

void StartTrack(CCounter& track, int duration, int to)
{
    track.StartTo(CounterMode::Linear, HundredthsToFrames(duration), to);
}

// The value to send, when it is another one than the last.
bool HasChanged(int& sent, int value)
{
    return std::exchange(sent, value) != value;
}

} // namespace

CSoundObject::CSoundObject(std::int32_t Settings::*playerVolume, int quiet) : m_playerVolume(playerVolume)
{
    m_nLayer = Layer::Sound;
    // From 256, which changes nothing, to `quiet`: with 128 the sound drops to half within 32
    // frames.
    m_quiet.Start(CounterMode::Linear, kQuietFrames, 256, quiet);
}

void CSoundObject::Begin(std::shared_ptr<CWave> wave, int fullVolume, int duration, int volume, int startVolume,
                         int pan, int speed)
{
    m_wave = std::move(wave);
    m_fullVolume.SetValue(fullVolume);
    m_nFrequency = m_wave->GetFrequency();
    m_volume.SetValue(startVolume);
    StartTrack(m_volume, g_nSkipLevel == SkipLevel::Forced ? 0 : duration, volume);
    m_pan.SetValue(pan);
    m_speed.SetValue(speed);
    // Sent before the caller starts the wave, so that its first moment already has the right
    // volume.
    ApplyTracks();
}

void CSoundObject::Update()
{
    for (CCounter* track : {&m_fullVolume, &m_volume, &m_pan, &m_speed})
        g_nSkipLevel == SkipLevel::Forced ? track->Finish() : track->Increment();
    // Running the same track backwards lets an interrupted change turn round where it stands.
    StepsBack() ? m_quiet.Increment() : m_quiet.Decrement();
    ApplyTracks();
    if (m_bFadingOut && m_volume.IsAtEnd())
        Release();
}

void CSoundObject::Release()
{
    // There is no wave when the file could not be loaded.
    if (m_wave)
        m_wave->Stop();
    CObject::Release();
}

void CSoundObject::FadeOut(int duration)
{
    SetVolume(duration, 0);
    m_bFadingOut = true;
}

void CSoundObject::SetVolume(int duration, int volume)
{
    StartTrack(m_volume, duration, volume);
}

void CSoundObject::SetPan(int duration, int pan)
{
    StartTrack(m_pan, duration, pan);
}

void CSoundObject::SetSpeed(int duration, int speed)
{
    StartTrack(m_speed, duration, speed);
}

void CSoundObject::SetFullVolume(int duration, int volume)
{
    StartTrack(m_fullVolume, duration, volume);
}

// Two percentages, a level up to 256 and the player's volume are multiplied: 100 * 50 * 256 * 32 /
// 320000 = 128, half of the 256 that is sent at most.
void CSoundObject::ApplyTracks()
{
    // The player's volume ends at 32.
    const std::int64_t volume = std::int64_t{m_fullVolume.GetValue()} * m_volume.GetValue() * m_quiet.GetValue() *
                                (g_settings.*m_playerVolume) / (100 * 100 * 32);
    if (HasChanged(m_nSentVolume, static_cast<int>(std::clamp<std::int64_t>(volume, 0, 256))))
        m_wave->SetVolume(m_nSentVolume);
    if (HasChanged(m_nSentPan, m_pan.GetValue()))
        m_wave->SetPan(FromPercent(m_nSentPan));
    // At a speed of 150, 44100 Hz becomes 66150.
    if (HasChanged(m_nSentSpeed, m_speed.GetValue()))
        m_wave->SetFrequency(static_cast<int>(std::int64_t{m_nFrequency} * m_nSentSpeed / 100));
}
