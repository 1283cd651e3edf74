#pragma once

#include "ui/Object.h"

class CActionObject;

// The number that pops out of a unit that is hit: the more damage, the larger and the longer. It goes by itself.
class CDamageValue : public CObject
{
public:
    struct Look
    {
        int value; // 0: a mark that nothing was dealt
        int holdFrames;
        int size; // 256 = as it is drawn

        bool operator==(const Look&) const = default;
    };
    static Look GetLook(int damage);

    // `hit` is in map pixels.
    CDamageValue(CAnime& digits, Point hit, int damage);

    void Update() override;
    void Close() override;

private:
    enum class Step
    {
        Popping,
        Holding,
        Vanishing,
    };

    Look m_look;
    TObjectPointer<CActionObject> m_number;
    Step m_step = Step::Popping;
    int m_nHeld = 0;
};
