#pragma once

#include "host/sound/SoundVoice.h"

#include <cstdint>
#include <memory>
#include <string>

class CFile;
class CPack;
class CWaveData;

// A sound that is decoded as a whole before it plays: effects, voices, jingles.
//
// Comes from the sound cache (LoadWaveShared) and shares its samples with every other CWave of that name,
// so a sound can overlap itself. It may still be loading: what needs the samples waits for them, Stop,
// Pause and Resume do not. A sound that failed to load, or a game without a sound device, is silent and
// every operation does nothing. One thread at a time; never copies while it plays.
class CWave
{
public:
    CWave() = default;
    explicit CWave(std::shared_ptr<CWaveData> data);
    CWave(const CWave& source); // another voice of the same sound
    CWave& operator=(const CWave&) = delete;
    virtual ~CWave();

    // Reads a sound of its own. `speed` in tenths: 12 is 1.2 times as fast, as high as before.
    bool LoadFromPack(const CPack* pack, const std::string& name, int speed = 10);

    // Bytes that the decoded sound will take; 0 when it cannot be read.
    static std::uint32_t GetDecodedSize(const CPack* pack, const std::string& name);

    virtual void Release();

    virtual void Play(); // once, from the start
    virtual void PlayLoop();
    virtual void Stop();
    virtual void Pause();
    virtual void Resume(); // from where it stopped
    virtual bool IsPlaying() const;

    virtual void SetVolume(int volume); // 0 to 256
    void SetPan(int pan);               // -256 left to 256 right
    int GetVolume() const { return m_nVolume; }

    // Sample frames a second. Faster is higher, too.
    int GetFrequency() const;
    void SetFrequency(int frequency);

    // What is heard now and the whole length, in bytes of the samples.
    std::uint32_t GetPlayCursor() const;
    void SetPlayCursor(std::uint32_t bytes);
    std::uint32_t GetBufferBytes() const;

    int GetSamplesPerSec() const;
    int GetBlockAlign() const; // bytes of a sample frame

    // How loud it is right now, for moving lips.
    int GetLevel() const;

    // For a sound that is still loading: returns when it is there or has failed, or lets it be the next one.
    void WaitLoaded() const;
    void Prioritize();
    const std::shared_ptr<CWaveData>& GetData() const { return m_spData; }

protected:
    host::SoundVoice* GetVoice() const; // waits for the samples; null when the sound is silent

    mutable std::unique_ptr<host::SoundVoice> m_lpVoice; // null until it is needed
    int m_nVolume = 256;
    int m_nPan = 0;

private:
    void Start(bool loop);

    mutable std::shared_ptr<CWaveData> m_spData; // null in a sound that was never loaded, and in streams
    bool m_bLoop = false;
};
