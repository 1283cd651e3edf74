#pragma once

#include "ui/Object.h"

#include <memory>

class CWave;

namespace fieldmap
{

// The field's sounds, in the order of their files.
enum class FieldSe
{
    Encount = 0,
    EnemyActive = 1,
    DefeatImpact = 2,
    DefeatSparks = 3,
    FirstDoor = 4, // one for each of six types
    PutWarpStone = 10,
    TakeWarpStone = 11,
    WarpOut = 13,
    OpenTreasure = 15,
    SecretLinkHint = 16,
    OpenSecretArea = 17,
    DamageFloor = 18,
    ForestBurst = 20,
    GrassBurst = 21,
    RockBurst = 23,
    SandBurst = 24,
    RuinsBurst = 27,
    SavePoint = 28,
    Count = 29,
};

// Null when its file is missing.
std::shared_ptr<CWave> LoadFieldSe(FieldSe sound);

// One playing sound of the field, as loud and as far to the side as its source is from the leader. It releases itself
// when it has ended or faded out.
class CSe final : public CObject
{
public:
    // Without a source it is heard everywhere alike.
    CSe(const CWave& sound, CObject* source, bool loops);
    ~CSe() override;

    void Update() override;
    void Release() override;

    void FadeOut(int frames) { m_fade.StartTo(CounterMode::Linear, frames, 0); }
    void SetBaseVolume(int volume);

private:
    void UpdateVolumeAndPan();

    std::unique_ptr<CWave> m_wave;
    CObjectPointer m_opSource;
    bool m_loops;
    CCounter m_fade{256};
    int m_baseVolume = 256;
};

// Through the field manager; null without it or the sound.
CSe* PlayFieldSe(FieldSe sound, CObject* source = nullptr, bool loops = false);

} // namespace fieldmap
