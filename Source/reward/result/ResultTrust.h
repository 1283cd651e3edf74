#pragma once

#include "ui/Object.h"

// The trust between leader and partner on the result screen: rank, level and a gauge.
class CBattleResultTrust final : public CObject
{
public:
    CBattleResultTrust(int x, int y);

    // A threshold of 0 hides the gauge.
    void SetValues(int level, int threshold, int value);
    // What has been counted since.
    void SetGain(int gain) { m_nGain = gain; }
    // The level glows from now on.
    void MarkLevelUp() { m_bLevelUp = true; }

    void Update() override;
    void Draw(CSurface& target, int x, int y) override;
    void Close() override { m_bClosing = true; }

private:
    void DrawLevel(CSurface& target, int x, int y);

    int m_nLevel = 0;
    int m_nThreshold = 0;
    int m_nValue = 0;
    int m_nGain = 0;
    int m_nRankPattern = -1;
    bool m_bLevelUp = false;
    bool m_bClosing = false;
    CCounter m_pulse;
};
