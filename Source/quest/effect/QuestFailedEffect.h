#pragma once

#include "menu/common/popup/PopupKit.h"
#include "reward/effect/PhaseEffect.h"

#include <vector>

// A quest has failed: the screen turns grey, a curtain drops, things fall and the title fades in. The script goes on
// when it begins to close.
class CQuestFailedEffect final : public CPhaseEffect
{
public:
    CQuestFailedEffect();

    void Close() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    struct Particle
    {
        PointF place;
        float speed;
        int angle;
        int pattern;
    };

    void ComposeTitle();
    void Step() override;
    void StepClock();
    void StepParticles();

    bool m_bClosing = false;
    CCounter m_clock;
    CCounter m_curtainLift; // pixels above its place
    CCounter m_backdropGap; // what its alpha still lacks, like the title's
    CCounter m_titleGap;
    CCounter m_slide;
    CCounter m_fadeOut;
    int m_nTitleTop = 0;
    int m_nFramesToParticle;
    std::vector<Particle> m_particles;
    popup::Sound m_sound{"k_fail01.ogg"};
};
