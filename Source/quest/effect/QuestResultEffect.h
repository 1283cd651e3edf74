#pragma once

#include "ui/Object.h"

#include <array>

// The backdrop before which the party's experience is shown after a quest: moving grids, floating things, two panels.
// Its window watches it and closes it when it is done.
class CQuestResultEffect final : public CObject
{
public:
    explicit CQuestResultEffect(int priority);

    // The player has confirmed, and it has faded out.
    bool IsDone() const { return m_phase == Phase::Done; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override { Release(); }
    void Release() override;

private:
    enum class Phase
    {
        Intro,
        WaitForPopups,
        WaitForPlayer,
        Closing,
        Done,
    };

    struct Particle
    {
        Point place;
        Point velocity;
        int angle = 0;
        int spin = 0;
        int scale = 0;
        int life = 0; // frames that it takes to appear, and as many to vanish
        CCounter alpha;

        void BeBorn();
        void Step();
    };

    void StepPhase();
    void BeginClosing();
    void DrawTiles(CSurface& target, int pattern, Point pitch, Point origin);

    Phase m_phase = Phase::Intro;
    int m_nFrame = 0;
    std::array<Particle, 10> m_particles;
};
