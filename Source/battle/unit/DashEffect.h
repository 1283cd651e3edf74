#pragma once

class CMeka;

// The dust that a running unit throws up at its feet. The unit owns it. Units that are drawn as a model make none.
class CDashEffect
{
public:
    explicit CDashEffect(CMeka& unit) : m_unit(unit) {}

    // Once a frame.
    void Update();

private:
    bool IsRunning() const;
    // False when no foot is on the ground in this frame of its sprite.
    bool ChooseFoot();
    void ThrowDust();

    CMeka& m_unit;
    int m_nFoot = 0;
};
