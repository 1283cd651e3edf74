#pragma once

#include "ui/Object.h"

class CStand;
class CVoice;

// Lets a stand's lips move with the next voice for some time, and then holds them in one shape.
//
// It waits for a voice, follows it, and ends when that has played for so long, has ended or has given way to another
// line. Whatever ends it, the mouth is fixed then.
class CLipsynch final : public CObject
{
public:
    // `end`: milliseconds into the voice.
    CLipsynch(CStand& stand, int mouth, int end);

    void Update() override;
    void Release() override;

private:
    TObjectPointer<CStand> m_stand;
    int m_nMouth;
    int m_nEnd;
    TObjectPointer<CVoice> m_voice;
    bool m_bFollowing = false;
};
