#pragma once

#include "battle/motion/Motion.h"

class CFile;

// A free animation of the model between two frames, for scripts. Whoever enters it fills the fields afterwards.
class CMotionSprite : public CMotion
{
public:
    static constexpr int kNo = MotionNo::Sprite;

    using CMotion::CMotion;

    void Enter() override;
    void Reset() override;
    void Update() override;
    void UpdateScripted() override;
    void OnMoveEnd() override;
    void GetDisplayClip(DisplayClip& clip) override;

    // Below 1: the end of the motion.
    void SetEndFrame(int frame);
    void SetSpriteMotion(std::shared_ptr<CDressUpMotion> motion);
    void SaveSprite(CFile& file) const;
    void LoadSprite(CFile& file);

    int m_nSpriteTime = 0; // frames times 1024
    int m_nRepeat = 0;
    int m_nClipLength = 0;
    bool m_bPlaying = false;
    int m_nRepeatLimit = 1; // negative: for ever
    int m_nStartFrame = 0;
    int m_nEndFrame = 0;
};
