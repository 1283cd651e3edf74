#pragma once

#include "ui/Counter.h"

#include <cstdint>

class CBattleObject;
class CFile;

// The numbers are those of scripts and saves.
enum class Phase
{
    Normal = 1,
    Appear = 2, // in a light with streaks
    Vanish = 3,
    Translucent = 4, // its duration is the percent; lasts until the next phase
    YellowBlink = 5,
    RedPulse = 6,
    FadeAway = 7, // turns grey and freezes; lasts until the next phase
    BluePulse = 8,
    AppearInSparks = 9,
};

// An effect that changes for a while how a whole battle object is drawn. The object owns it and steps it on every tick.
class CBattleObjectPhase
{
public:
    // What the object is drawn with; mode 0 leaves it its own.
    struct Look
    {
        std::uint32_t mode = 0;
        int param = 256;
        int jitter = 0;      // pixels by which the rows of a sprite jump
        int secondAlpha = 0; // above 0: drawn once more on top, at this opacity
    };

    explicit CBattleObjectPhase(CBattleObject& owner) : m_owner(owner) {}

    // A number that is no phase counts as Normal.
    void SetPhase(Phase phase, int duration = 0, int parameter = 0);
    void Step();

    Phase GetPhase() const { return m_phase; }
    bool IsNormal() const { return m_phase == Phase::Normal; }
    // False while it is in that phase, a blink or blue pulse, and has been for `minimum` frames.
    bool IsDone(Phase phase, int minimum) const;
    // False until fading away is through.
    bool IsFinished() const;
    Look GetLook() const;

    void Save(CFile& file) const;
    void Load(CFile& file);

private:
    void Enter();
    void RunPhase();
    void RunAppear();
    void RunVanish();
    void RunTranslucent();
    void RunBlink();
    void RunFadeAway();
    void BackToNormal();
    void SetLightColor();
    int GetOpacity() const; // percent

    CBattleObject& m_owner;
    Phase m_phase = Phase::Normal;
    int m_nSubStep = 0;
    int m_nDuration = 0;
    int m_nParameter = 0;
    CCounter m_main;
    CCounter m_second;
    int m_nFrames = 0;
    std::uint32_t m_nDrawMode = 0;
    int m_nColor = 256;
};
