#pragma once

#include "ui/ObjectPointer.h"

class CMeka;

// One stock of the excite gauge and of the force gauge.
inline constexpr int kGaugeStock = 10000;

// A unit's excite gauge: spent by special moves and evasions, filled by hitting, and drifting back to a
// resting level when it is left alone. Shared by the unit and the gauge that shows it.
class CExciteGaugeData
{
public:
    // Hundredths of a frame that the gauge waits after a loss, and after a gain.
    static constexpr int kRegenerationDelay = 12000;
    static constexpr int kDecayDelay = 30000;

    explicit CExciteGaugeData(CMeka* owner);

    void Add(int amount);
    void Set(int value);
    // Keeps the gauge from sinking for a while, as a gain does.
    void Hold() { m_nDecayDelay = kDecayDelay; }
    void ResetTimers();
    void Reset();
    // Once a move frame.
    void Tick();

    TObjectPointer<CMeka> m_opOwner;
    int m_nCurrent = 0;
    int m_nMaximum = 8 * kGaugeStock;
    int m_nRestingLevel = 3 * kGaugeStock;
    int m_nRate = 100;
    int m_nRegenerationDelay = kRegenerationDelay;
    int m_nDecayDelay = kDecayDelay;
};
