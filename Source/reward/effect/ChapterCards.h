#pragma once

#include "engine/graphics/ProjectQuad.h"
#include "reward/effect/PhaseEffect.h"

#include <vector>

// The card before a chapter, from "章タイトル.spm": number and title sweep in among drifting motes. Chapters count
// from 1.
class CChapterStartEffect final : public CPhaseEffect
{
public:
    explicit CChapterStartEffect(int chapter);

    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    enum class Phase
    {
        BackgroundIn,
        BandIn,
        Sweep,
        Hold,
        FadeTitle,
        FadeOut,
    };

    struct Particle
    {
        int pattern;
        int drift; // pixels a step
        int spin;
        Point place;
        Rotation rotation;
        int scale;
        CCounter alpha;
    };

    void Step() override;
    void StepParticles();
    void AddParticle();
    void StepPhase();
    void DrawTitle(CSurface& target, int x, int y, int alpha);

    const int m_nIndex;
    Phase m_phase = Phase::BackgroundIn;
    CCounter m_backgroundAlpha;
    CCounter m_bandAlpha;
    CCounter m_sweep;
    CCounter m_titleAlpha;
    int m_nHoldSteps = 0;
    int m_nStepsToParticle;
    std::vector<Particle> m_particles;
};

// The card after it, from "章エンド.spm".
class CChapterEndEffect final : public CPhaseEffect
{
public:
    explicit CChapterEndEffect(int chapter);

    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    enum class Phase
    {
        BackgroundIn,
        TitleIn,
        FirstBand,
        SecondBand,
        Hold,
        FadeTitle,
        FadeOut,
    };

    void Step() override;

    const int m_nIndex;
    Phase m_phase = Phase::BackgroundIn;
    CCounter m_backgroundAlpha;
    CCounter m_titleAlpha;
    CCounter m_bandAlpha{256};
    CCounter m_firstBandX{1280};
    CCounter m_secondBandX{-120};
    int m_nHoldSteps = 0;
};
