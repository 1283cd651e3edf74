#pragma once

#include "ui/Object.h"

#include <memory>

class CWave;

// A band that opens across the screen, shows a heroine's face, lets it shine, and closes again. It runs through all of
// that by itself; Close goes straight to the end.
class CCutInEffect final : public CObject
{
public:
    static constexpr int KindCount = 7;

    // `kind`: the heroine. Slot 0 lies above slot 1.
    CCutInEffect(int kind, int slot);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

    bool IsClosing() const { return m_phase == Closing; }

private:
    enum Phase
    {
        Opening,
        CharacterIn,
        Shine,
        Closing,
    };

    void Enter(Phase phase);
    void DrawBand(CSurface& target, int scaleX, int scaleY);
    void DrawCharacter(CSurface& target, int anime, int scaleX, int scaleY, std::uint32_t mode, int param);

    const int m_nKind;
    std::shared_ptr<CAnime> m_characters;
    std::shared_ptr<CWave> m_startSound;
    std::shared_ptr<CWave> m_shineSound;
    std::shared_ptr<CWave> m_endSound;
    Phase m_phase = Opening;
    int m_nHoldFrames = 0; // left after the counter has ended
};
