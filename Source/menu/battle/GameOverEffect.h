#pragma once

#include "ui/Object.h"

#include <vector>

// The picture of a lost battle: the screen turns red, cracks run down it until it is dark, and the letters rise and
// make room for the buttons of CGameOverMenu. It stays until it is closed.
class CGameOverEffect final : public CObject
{
public:
    CGameOverEffect();

    // On to the finished picture.
    void Skip();
    // The letters have arrived at the top.
    bool HasLifted() const { return m_lift.IsAtEnd(); }
    // They would shine through a menu that lies over them.
    void ShowLetters(bool isShown) { m_bShowsLetters = isShown; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    enum class Phase
    {
        Rise,
        Lift,
        Vanish,
    };

    enum class CrackKind
    {
        Root,
        Forking, // runs down after it has branched
        Down,
        DownLeft,
        DownRight,
    };

    struct Crack
    {
        CrackKind kind;
        Point place;
        int branchesLeft;
        int life; // ticks
        int framesToTick;
    };

    void SpawnRoots();
    void StepCracks();
    // False when it has ended.
    static bool Tick(Crack& crack, std::vector<Crack>& branches);
    void FinishRise();

    void DrawCracks(CSurface& target);
    void DrawLetters(CSurface& target, int x, int y);

    Phase m_phase = Phase::Rise;
    bool m_bShowsLetters = true;
    std::vector<Crack> m_cracks;
    int m_nRootX;
    int m_nFramesToRoot = 0;
    CCounter m_elapsed;
    CCounter m_red;    // 255 to 0 while the red comes
    CCounter m_vanish; // 255 to 0
    CCounter m_sweep;
    CCounter m_liftWait;
    CCounter m_lift;
};
