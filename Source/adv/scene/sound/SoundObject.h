#pragma once

#include "state/Settings.h"
#include "ui/Object.h"

#include <cstdint>
#include <memory>

class CWave;

// A sound of the story: music, a voice, an effect. Nothing draws it, and it goes on whatever else stands still.
//
// Volume, pan and speed are percent and run evenly to new values; durations are ease words of which only the
// time counts. While the player skips, every change ends at once. The player's own volume and the one for
// "somebody is speaking" lie on top, and are followed from frame to frame.
class CSoundObject : public CObject
{
public:
    void Update() override;
    void Release() override; // silent from now on

    // Ends it as soon as it is silent.
    void FadeOut(int duration);
    bool IsFadingOut() const { return m_bFadingOut; }

    void SetVolume(int duration, int volume);
    int GetVolume() const { return m_volume.GetValue(); } // now
    bool IsVolumeChanging() const { return !m_volume.IsAtEnd(); }
    // Of 256, with the player's volume and whatever makes it step back.
    int GetHeardVolume() const { return m_nSentVolume; }
    void SetPan(int duration, int pan);     // -100 left to 100 right
    void SetSpeed(int duration, int speed); // 100 as it was recorded; faster is higher, too

protected:
    // `playerVolume` is the setting that the kind of sound follows; `quiet` is what remains, of 256, while it
    // steps back.
    CSoundObject(std::int32_t Settings::*playerVolume, int quiet);

    // Takes over a sound that does not play yet. `fullVolume` in percent.
    void Begin(std::shared_ptr<CWave> wave, int fullVolume, int duration, int volume, int startVolume, int pan,
               int speed);
    // What the sound itself was recorded for, when another one takes its place.
    void SetFullVolume(int duration, int volume);

    // Whether it makes room for another sound now.
    virtual bool StepsBack() const { return false; }

    std::shared_ptr<CWave> m_wave; // null when the file is missing

private:
    void ApplyTracks();

    std::int32_t Settings::*const m_playerVolume;
    int m_nFrequency = 0; // of the file

    CCounter m_fullVolume{100};
    CCounter m_volume;
    CCounter m_quiet;
    CCounter m_pan;
    CCounter m_speed{100};
    int m_nSentVolume = -1;
    int m_nSentPan = 0;
    int m_nSentSpeed = 100;
    bool m_bFadingOut = false;
};
