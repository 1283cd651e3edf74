#pragma once

#include "ui/Object.h"

// Where and when a scene plays: a bar of light slides in at the upper left, the caption is uncovered, stays for five
// seconds and fades. Made by CPopupEffectManager.
class CPlaceTimeEffect final : public CObject
{
public:
    // Frames of "Time&Place01.spm"; one that it does not have leaves its plate empty.
    CPlaceTimeEffect(int place, int time);

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;

private:
    void Compose(int placePattern, int timePattern);
    void StartWait(int frames);

    void SeqSlide();
    void SeqWait();
    void SeqReveal();
    void SeqFade();

    void (CPlaceTimeEffect::*m_pfnStep)() = &CPlaceTimeEffect::SeqSlide;
    CCounter m_slide;
    CCounter m_reveal;
    CCounter m_fade;
    int m_nWait = 0;
};
