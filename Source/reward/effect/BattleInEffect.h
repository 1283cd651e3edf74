#pragma once

#include "reward/effect/PhaseEffect.h"

// The way into a battle on the field map: the scene swirls for half a second and turns black. The field map plays its
// sound.
class CBattleInEffect final : public CPhaseEffect
{
public:
    CBattleInEffect();

    void Draw(CSurface& target, int x, int y) override;
    // On to the fade; in the fade, to the end.
    void Close() override;

private:
    void Step() override;
    void Swirl();

    std::shared_ptr<CSurface> m_capture; // the scene at the first draw
    bool m_bCaptured = false;
    bool m_bFading = false;
    int m_nFrames = 0;
    CCounter m_zoom;
    CCounter m_fade;
};
