#pragma once

#include "ui/Object.h"

#include <memory>

class CWave;

struct BattleSeRequest
{
    CObject* source = nullptr; // volume and stereo position follow it; null: heard as it is
    bool isLooping = false;
    bool releasesItself = true; // when a sound that plays once has ended
    bool followsSlow = false;   // slow motion lowers its pitch
    int priority = 0;           // for voices: the lower, the more important
    int volume = 0;             // 0 to 32
    std::shared_ptr<CWave> wave;
};

// One playing sound effect or voice of a battle; it plays a copy of the sound. Releasing it stops it.
//
//     CBattleSE* sound = RegisterObject(std::make_unique<CBattleSE>(request));
//
// The answer is null for a sound that is too far away, or quieter than all others when the channels are used up.
class CBattleSE : public CObject
{
public:
    explicit CBattleSE(const BattleSeRequest& request);
    ~CBattleSE() override;

    void Update() override;
    void Release() override;

    bool IsPlaying() const;
    void Stop();
    int GetPriority() const { return m_nVoicePriority; }
    const CWave* GetWave() const { return m_wave.get(); }

    static void ReleaseAllOneShots();
    // The looping ones too.
    static void ReleaseAll();

private:
    bool TakeChannel();
    int MeasureAttenuation() const;
    void FollowSource();

    std::unique_ptr<CWave> m_wave;
    CObjectPointer m_source;
    const bool m_isLooping;
    const bool m_releasesItself;
    const bool m_followsSlow;
    const int m_nVoicePriority;
    const int m_nVolumeBase;
    int m_nBaseFrequency = 0;
    int m_nAttenuation = 256; // 256 at the camera
};

// What sound effects play at when nobody names a volume: silent while the state is being replayed.
int GetDefaultBattleVolume();

namespace CBattleCommon
{
// A sound of the sound-effect table; null when it does not play. A negative volume is the default one.
CBattleSE* PlayBattleSe(CObject* source, int group, int number, bool isLooping = false, bool releasesItself = true,
                        bool followsSlow = false, int volume = -1);
}
