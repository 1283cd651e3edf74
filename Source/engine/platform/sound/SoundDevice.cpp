/*
 * Ties the mixer that sounds play through to the state of the output: both ways of starting up
 * release the old one first. The conversions below turn linear volumes and pans into the
 * logarithmic values that the mixer and the voices take.
 */
#include "engine/platform/sound/SoundDevice.h"

#include "host/dialog/Dialogs.h"

#include <algorithm>
#include <cmath>

std::unique_ptr<CSoundDevice> g_soundDevice;
std::shared_ptr<host::SoundMixer> g_soundMixer;
void (*g_soundListener)(const std::string& name) = nullptr;

CSoundDevice::~CSoundDevice()
{
    Release();
}

bool CSoundDevice::Initialize()
{
    Release();
    const auto mixer = std::make_shared<host::SoundMixer>(host::SoundMixer::Pace::RealTime);
    if (!m_output.Open(mixer))
    {
        host::MessageBox(
            "DirectSoundの初期化に失敗しました\nお手数ですが、以下のエラーコードをサポートまでお送りください\n\n"
            "【DirectSoundCreate8】" +
                m_output.GetError(),
            {}, host::Buttons::Ok, host::Icon::Error);
        return false;
    }
    // Published only once the output is open; after a failure it stays null.
    g_soundMixer = mixer;
    return true;
}

void CSoundDevice::InitializeOnDemand()
{
    Release();
    g_soundMixer = std::make_shared<host::SoundMixer>(host::SoundMixer::Pace::OnDemand);
}

void CSoundDevice::Release()
{
    m_output.Close();
    g_soundMixer = nullptr;
}

void SetMasterVolume(int volume)
{
    if (g_soundMixer)
        g_soundMixer->SetMasterVolume(VolumeToDecibels(volume));
}

int VolumeToDecibels(int volume)
{
    // Zero has no logarithm and is handled apart. 64 gives 2000 * log10(0.25), which is -1204.
    return volume <= 0 ? host::kSilence : static_cast<int>(2000 * std::log10(std::min(volume, 256) / 256.0));
}

int PanToDecibels(int pan)
{
    // The sign tells the side: -128 gives -602, 128 gives 602.
    const int quieter = VolumeToDecibels(256 - std::min(std::abs(pan), 256));
    return pan < 0 ? quieter : -quieter;
}
