/*
 * Opens SDL's default audio device and lets its thread pull samples from a mixer through
 * FillBuffer(). The device holds a bare pointer to the mixer, so m_mixer keeps it alive from
 * before opening until after closing.
 */
#include "host/sound/SoundOutput.h"

#include <SDL.h>

namespace host
{

namespace
{

// What sounds now is heard within two of these buffers.
constexpr int kBufferFrames = 1024;

void FillBuffer(void* mixer, Uint8* bytes, int size)
{
    // The size is in bytes: 1024 stereo frames are 8192 bytes, or 2048 floats.
    static_cast<SoundMixer*>(mixer)->Mix({reinterpret_cast<float*>(bytes), size / sizeof(float)});
}

} // namespace

SoundOutput::~SoundOutput()
{
    Close();
}

bool SoundOutput::Open(std::shared_ptr<SoundMixer> mixer)
{
    Close();
    m_error.clear();
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
    {
        m_error = SDL_GetError();
        return false;
    }
    m_mixer = std::move(mixer);

    SDL_AudioSpec spec{};
    spec.freq = m_mixer->GetRate();
    spec.format = AUDIO_F32SYS;
    spec.channels = 2;
    spec.samples = kBufferFrames;
    spec.callback = FillBuffer;
    spec.userdata = m_mixer.get();
    // The last 0 allows no other format, so SDL converts if the device wants one.
    m_device = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    if (m_device == 0)
    {
        m_error = SDL_GetError();
        m_mixer = nullptr;
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    // A device opens paused.
    SDL_PauseAudioDevice(m_device, 0);
    return true;
}

void SoundOutput::Close()
{
    if (m_device == 0)
        return;
    // Returns when the callback has ended, so the mixer may go afterwards.
    SDL_CloseAudioDevice(m_device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    m_device = 0;
    m_mixer = nullptr;
}

} // namespace host
