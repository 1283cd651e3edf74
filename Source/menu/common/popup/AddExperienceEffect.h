#pragma once

#include "menu/common/popup/PopupKit.h"
#include "ui/Object.h"

// The bar of an experience popup, which draws it as a part of itself.
struct CAddGaugeEffect
{
    static constexpr int kFullWidth = 318;

    void Draw(CAnime& sprite, CSurface& target, int x, int y) const;

    int value = 0;
    int maximum = 0;
    int width = kFullWidth;
    int gain = 0;
    int flash = 0; // added light
};

// A heroine's level and experience on a plate that slides in from the left. It counts what she is given into the
// party, one level at a time; however it ends, the rest is handed over. Made by CPopupEffectManager.
class CAddExperienceEffect final : public CObject
{
public:
    CAddExperienceEffect(int heroine, bool isPartner);

    void AddPending(int experience);
    // The rest at once.
    void Finish();
    bool IsFinished() const { return m_bFinished; }
    void SetRunning(bool isRunning) { m_bRunning = isRunning; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override;
    void Release() override;

private:
    void SeqSlideIn();
    void SeqWait();
    void SeqCountUp();
    void SeqLevelUp();
    void SeqSlideOut();

    void TakeLevel();
    void StartNextChunk();
    void DrawLevel(CSurface& target, int x, int y);

    void (CAddExperienceEffect::*m_pfnStep)() = &CAddExperienceEffect::SeqSlideIn;
    bool m_bFinished = false;
    bool m_bRunning = true;
    int m_nPending = 0;
    int m_nHeroine;

    // What it shows: a level with its two ends, and the experience that the running count started from.
    int m_nLevel = 0;
    int m_nLevelExperience = 0;
    int m_nNextExperience = 0;
    int m_nStartExperience = 0;

    int m_nWait = 0;
    CCounter m_slide;
    CCounter m_count;
    CCounter m_flash;
    popup::Sound m_countSound{"Menu_Zoom01.ogg"};
};
