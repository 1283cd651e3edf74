#pragma once

#include "menu/common/popup/PopupKit.h"
#include "reward/effect/PhaseEffect.h"

#include <array>

// A quest has come up: tapes shoot across the dimmed screen, and eleven letters meet on a banner, drift and part. The
// player cannot cut it short.
class CQuestHappenigEffect final : public CPhaseEffect
{
public:
    static constexpr int kLetters = 11;

    CQuestHappenigEffect();

    void Close() override;
    void Draw(CSurface& target, int x, int y) override;

private:
    enum class Phase
    {
        Opening,
        Hold,
        Closing,
    };

    void TakeInput() override {}
    void Step() override;
    void LayOutOpening();
    void LayOutDrift();
    void LayOutParting();
    void End();

    Phase m_phase = Phase::Opening;
    CCounter m_track; // of the phase
    float m_fade = 0;
    float m_bandOffset = 0;
    float m_tapeFactor = 0; // share of its width by which a tape is pulled back
    std::array<float, kLetters> m_letterOffsets{};
    popup::Sound m_sound{"K_KeepOut01.ogg"};
};
