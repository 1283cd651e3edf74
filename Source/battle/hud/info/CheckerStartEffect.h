#pragma once

#include "ui/Object.h"

#include <array>

class CActionObject;
class CWave;

// The banner that a stage of the stage challenge begins with: a band unfolds, eleven letters flip in, and after two
// seconds it all folds away and goes.
class CCheckerStartEffect : public CObject
{
public:
    CCheckerStartEffect();

    void Update() override;
    void Close() override;

private:
    void MakeLetter(int number);

    TObjectPointer<CActionObject> m_title;
    std::array<TObjectPointer<CActionObject>, 11> m_letters;
    std::shared_ptr<CWave> m_mainSound;
    std::shared_ptr<CWave> m_tickSound;
    int m_nFrames = 0;
    bool m_bClosing = false;
};
