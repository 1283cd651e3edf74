#pragma once

#include "host/sound/SoundOutput.h"

#include <memory>
#include <string>

// The sound device and the mixer that all sounds play through.
//
// Start-up makes one, the end of the program releases it after the sound cache. Main thread only.
class CSoundDevice
{
public:
    ~CSoundDevice();

    // Opens the machine's device. On failure shows why and answers false.
    bool Initialize();

    // For tests and recorded play: no device; whoever calls host::SoundMixer::Mix() hears the game in his own time.
    void InitializeOnDemand();

    void Release();

private:
    host::SoundOutput m_output;
};

extern std::unique_ptr<CSoundDevice> g_soundDevice;

// Null without a device: sounds then load without samples, and every operation on them does nothing.
extern std::shared_ptr<host::SoundMixer> g_soundMixer;

// Told the file of every sound and music that starts, in lower case. Recorded play listens; null otherwise.
extern void (*g_soundListener)(const std::string& name);

// 0 to 256, on top of the volume of every sound; also holds for sounds that are made later.
void SetMasterVolume(int volume);

// Volumes of 0 to 256 and pans of -256 to 256 in hundredths of a decibel. Half as loud is -602.
int VolumeToDecibels(int volume);
int PanToDecibels(int pan);
