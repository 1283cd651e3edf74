#pragma once

#include "engine/graphics/ProjectQuad.h"
#include "reward/effect/PhaseEffect.h"

#include <vector>

// What the two cards of a chapter share: the background appears, number and title come in, stay for a while and fade,
// and the background goes. Chapters count from 1.
class CChapterCard : public CPhaseEffect
{
public:
    void Close() override;

protected:
    enum class Phase
    {
        BackgroundIn,
        Entrance,
        Hold,
        FadeTitle,
        FadeOut,
    };

    struct Course
    {
        int holdSteps;
        int titleFadeFrames;
        Phase deafPhase; // in which Close changes nothing
    };

    CChapterCard(int chapter, const char* sprite, const Course& course);

    void Step() override;
    // One step of number, title and bands; true when they stand.
    virtual bool StepEntrance() = 0;

    const int m_nIndex; // of the chapter's patterns
    Phase m_phase = Phase::BackgroundIn;
    CCounter m_backgroundAlpha;
    CCounter m_bandAlpha;
    CCounter m_titleAlpha;

private:
    const Course m_course;
    int m_nHoldSteps = 0;
};

// The card before a chapter, from "章タイトル.spm": number and title sweep in among drifting motes.
class CChapterStartEffect final : public CChapterCard
{
public:
    explicit CChapterStartEffect(int chapter);

    void Draw(CSurface& target, int x, int y) override;

private:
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
    bool StepEntrance() override;
    void StepParticles();
    void AddParticle();
    void DrawTitle(CSurface& target, int x, int y, int alpha);

    CCounter m_sweep;
    int m_nStepsToParticle;
    std::vector<Particle> m_particles;
};

// The card after it, from "章エンド.spm": two bands run in below the title.
class CChapterEndEffect final : public CChapterCard
{
public:
    explicit CChapterEndEffect(int chapter);

    void Draw(CSurface& target, int x, int y) override;

private:
    enum class Entrance
    {
        Title,
        FirstBand,
        SecondBand,
    };

    bool StepEntrance() override;

    Entrance m_entrance = Entrance::Title;
    CCounter m_firstBandX{1280};
    CCounter m_secondBandX{-120};
};
